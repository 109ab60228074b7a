// The end of a match: the place of each player, in front of the threat that chased them.
#pragma once

#include "core/WorldPoint.h"
#include "presentation/camera/CameraTarget.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"

namespace engine {
class Label;
}

namespace vantrel {

class BlackboardPlayer;
class GUILabelTheme;
class Player;

class GUIElement_GameNetPodiumPlacement : public GUIElement_Base {
    COMPONENT(GUIElement_GameNetPodiumPlacement, GUIElement_Base)
public:
    Needed<Label> nameLabel;
    Needed<GUILabelTheme> localNameLabelTheme, remoteNameLabelTheme, disconnectedNameLabelTheme;
    Needed<Sprite> costumeSprite;
    // Around one's own face.
    Needed<Sprite> rimSprite;
    Needed<Sprite> backSprite;
    Needed<Sprite> placementSprite;
    // For the first place, the second and so on.
    std::vector<std::string> placementSpriteNames;
    // Behind the winner's place.
    Needed<Object> winnerObject;
    Needed<GUITransition> transition;

    int Placement() const { return m_placement; }
    void Setup(const BlackboardPlayer& player);

private:
    int m_placement = 0;
};

class GUIScreen_GameNetPodium : public GUIScreen {
    COMPONENT(GUIScreen_GameNetPodium, GUIScreen)
public:
    // Seconds between two rows. The winner comes last.
    static constexpr float RowDelay = 0.25f;

    // Its height follows the number of rows.
    Needed<Widget> background;
    int backgroundPadding = 90;
    Needed<GUIElementList> playerPlacementList;
    Needed<GUIButton> homeButton;
    CameraTargetSettings cameraTargetSettings;
    // Its `centre` in upright windows, where the sheet leaves no room beside it.
    Vec2 uprightCentre{0.5f, 0.5f};
    Ease cameraEaseType = Ease::QuintOut;
    float cameraEaseDuration = 2;
    // Seconds. The camera doesn't turn to a threat that comes later.
    float cameraFollowThreatDelay = 3;
    float threatCameraVerticalOffset = 5;
    // Once he is this many metres beyond the picture the hero is taken away.
    float cullPlayerOffScreenThreshold = 10;
    // Heard before the screen's music.
    Ref<Sound> sting;

    Event<> FinishedShowingPodium;

    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool UseCameraShake() const override { return false; }
    bool OnBack() override { return false; }
    bool HeedsKeys() const override { return m_hands.HaveRested(); }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    Vec3 FollowPoint(float deltaTime);

    WorldPoint m_filteredThreatTargetPos;
    WorldPoint m_previousCameraTarget;
    bool m_isFollowingThreat = false;
    // It has been too far behind to be looked at.
    bool m_isThreatFar = false;
    // The body that is looked at. A new one stands elsewhere: the view eases over.
    Ref<Player> m_body;
    Vec3 m_bodyChangeOffset;
    HandsAtRest m_hands;
};

} // namespace vantrel
