// The hut between the rides. The player flies in from the title, looks about, and presses the things that stand there;
// what they are stands in GUIWorldHub.
#pragma once

#include "ui/core/CameraSway.h"
#include "ui/core/GUIScreen.h"

namespace engine {
class AnimationClip;
}

namespace vantrel {

class GUIButton;
class GUITouchInteraction;

class GUIScreen_Hub : public GUIScreen {
    COMPONENT(GUIScreen_Hub, GUIScreen)
public:
    // Set on this device once the player has been in the hut.
    static constexpr const char* HasEnteredHubKey = "gui_entered_hub";

    // Moves the camera's CameraTransitionHelper from the title's view through the door.
    Needed<AnimationClip> cameraTransitionAnim;
    float cameraTransitionAnimSpeed = 1.5f;
    // Seconds from wherever the camera was into the clip.
    float cameraTransitionBlendDuration = 0.25f;
    // From this share of the clip on, what lies beyond the hut can open.
    float cameraTransitionFinishedRatio = 0.8f;
    std::vector<Ref<Sound>> cameraTransitionSounds;
    // Where the camera stands in the room, as seen from the start of the ride.
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::SineInOut;
    float cameraEaseDuration = 0.5f;
    // Degrees that have to be seen from side to side for the room to fit in.
    float leastWidth = 0;
    // The same in windows that are higher than wide.
    float uprightWidth = 0;
    FloatRange cameraIdlePeriod{2, 4};
    Vector3Range cameraIdleOffset{{-0.25f, -0.15f, -20}, {0.25f, 0.15f, -20}};
    Vector3Range cameraIdleRotation;
    // Seconds from the beginning of the flight until the buttons come.
    float goButtonTransitionDelay = 2;
    Needed<GUITouchInteraction> touchInteraction;
    Needed<GUITransition> backButtonTransition;

    // The hut, if it is in use and stands in this world.
    static GUIScreen_Hub* Find();
    // Flies in, and on to one of the hut's places. Null stays in the hut. False when there is no hut.
    static bool TransitionFromTitle(GUIScreen* subScreen, const std::string& backgroundName);
    // The player flies to one of the places, and can't go to another.
    static bool IsTransitioningFromTitleToScreen();

    // Not before "Ride!" shows: keys begin there, or where the player was before he went to one of the places.
    bool AutoSelectButtons() const override;
    bool OnBack() override;
    void OnGesture(GUIGestureType gesture) override;
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // Leaving for a ride takes as long as from the title: the camera has to be outside again by then.
    float ClosingDuration(const GUIScreen* next) const override;

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnClosing() override;
    void OnUpdate() override;
    void OnClosingUpdate() override { KeepLabels(); }

private:
    void ShowButtons();
    void OnGoClicked(GUIButton& button);
    static void KeepLabels();
    float WidthScale() const;

    CameraSway m_sway;
    bool m_hasUpdatedCameraSinceClosing = false;
    bool m_isTransitioningFromTitle = false;
    Ref<GUIScreen> m_subScreenToShow;
    std::string m_subScreenBackgroundName;
    Ref<Object> m_lastSelected;
};

// Straight into the hut, from behind a cover, as soon as there is a world for it.
class GUIScreen_HubLoad : public GUIScreen {
    COMPONENT(GUIScreen_HubLoad, GUIScreen)
public:
    bool OnBack() override { return false; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;

protected:
    void OnUpdate() override;
};

} // namespace vantrel
