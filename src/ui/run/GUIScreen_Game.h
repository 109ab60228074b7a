// The run: a camera that leads the hero along the way that he will fly, and the player's hands on him.
#pragma once

#include "core/ScreenEvents.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Range.h"
#include "presentation/camera/RideFraming.h"
#include "ui/core/GUIScreen.h"

#include <optional>

namespace vantrel {

class CameraSettings;

class GUIScreen_Game : public GUIScreen {
    COMPONENT(GUIScreen_Game, GUIScreen)
public:
    // Where the commentator stands in matches, and while all goals are listed or an event says what it is about.
    Ref<Transform> multiplayerCommentatorPosition;
    Ref<Transform> commentatorPositionBelowGoals;
    // In matches, while another player has turned the view upside down.
    Ref<Transform> upsideDownCommentatorPosition;
    Ease cameraEaseType = Ease::SineInOut;
    float cameraEaseDuration = 0.5f;
    // How fast the view follows, a second.
    float positionYFilter = 4;
    float offsetFilter = 4;
    float centreFilter = 4;
    float zoomFilter = 4;
    float playerChangeOffsetFilter = 4;
    // Wide screens need less distance.
    FloatRange aspectRatioRange{4 / 3.0f, 16 / 9.0f};
    FloatRange zoomRatioRange{1, 0.85f};
    RideFraming framing;
    // How far the hero is seen from his usual place, in shares of the picture, while the name of an event stands there,
    // a dare, or only the players of a match.
    Vec2 eventCameraCentreOffset;
    Vec2 multiplayerChallengeCameraCentreOffset;
    Vec2 multiplayerScoresOnlyCameraCentreOffset;

    // Each press and swipe that the hero gets to feel.
    static constexpr auto& PlayerInput = ScreenEvents::PlayerInput;

    Transform* CurrentCommentatorPosition() const override;
    bool AllowFlipCommentatorHorizontal() const override { return true; }
    bool AutoSelectButtons() const override { return false; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool OnBack() override;
    void OnGesture(GUIGestureType gesture) override;
    void OnLocationOriginChanged(Vec3 offset) override;

    void SnapNextCameraUpdate() { m_snapNextCameraUpdate = true; }
    // Looks at the hero in the caller's way; null for the usual one.
    void SetOverrideCameraTarget(const std::optional<CameraTarget>& target) { m_overrideCameraTarget = target; }
    // A new body of the hero stands elsewhere than the one before: the view eases over.
    void AddPlayerChangeOffset(Vec3 offset) { m_playerChangeOffset -= offset; }
    void UpdatePlayerInput();
    // For a pause or a photo that the player asks for while screens still change: it begins as soon as it can.
    void PauseSoon() { m_isPauseDue = true; }
    void PhotographSoon() { m_isPhotoDue = true; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    // A match goes on without a hero who was caught: his player watches the threat that has taken him.
    static bool IsLeftBehind();
    void UpdateExtraInput();
    void DoWhatIsDue();
    void UpdateJumpInput();
    void UpdateTrickInput();

    // RideCamera.cpp
    void UpdateHeightAboveFloor(float gameDelta);
    Vec2 PredictFlight(Vec2 position) const;
    void UpdateFilteredCameraTarget(float deltaTime, float gameDelta);
    CameraTargetSettings FollowPlayer(float deltaTime, float gameDelta);
    void FollowThreat(Vec3 place, float deltaTime, float gameDelta);
    Vec2 CentreOffset() const;

    Ref<CameraSettings> m_cameraSettings;
    float m_filteredHeightAboveFloor = 0;
    float m_filteredThreatDistance = 0;
    bool m_snapNextCameraUpdate = true;
    bool m_isPauseDue = false;
    bool m_isPhotoDue = false;
    double m_openingTime = 0;
    CameraTarget m_cameraTarget;
    CameraTarget m_filteredCameraTarget;
    std::optional<CameraTarget> m_overrideCameraTarget;
    Vec3 m_playerChangeOffset;
    bool m_isFollowingThreat = false;
};

} // namespace vantrel
