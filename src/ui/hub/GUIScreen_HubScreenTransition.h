// The one way into the places of the hut. It lies below each of them on the stack and shows nothing itself: while the
// backdrop changes it waits, then it opens the place, and once that has closed it leads back to where the player came
// from.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

// Where a place leads once it has closed: to the title, or to whatever is open now.
enum class HubReturn { ToTitle, ToHere };

class GUIScreen_HubScreenTransition : public GUIScreen {
    COMPONENT(GUIScreen_HubScreenTransition, GUIScreen)
public:
    // False when it is refused: while the stack is blocked, and for a place where the player is already.
    static bool TransitionTo(GUIScreen* screen, const std::string& backgroundName, HubReturn back = HubReturn::ToTitle);
    template <class T>
    static bool TransitionTo(const std::string& backgroundName, HubReturn back = HubReturn::ToTitle)
    {
        return TransitionTo(GUIScreen::Get<T>(), backgroundName, back);
    }
    // The same behind a cover: the place is there at once.
    static bool SnapTo(GUIScreen* screen, const std::string& backgroundName);

    // Looks as the place does that is about to open, or has just closed.
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool OnBack() override { return false; }

protected:
    void OnUpdate() override;

private:
    // Null when TransitionTo has to refuse.
    static GUIScreen_HubScreenTransition* FindWayTo(const GUIScreen* screen);
    void Begin(GUIScreen& screen, const std::string& backgroundName, HubReturn back);
    std::vector<GUIScreen*> StackBelow(GUIScreen* top) const;

    Ref<GUIScreen> m_nextScreen;
    Ref<GUIScreen> m_lastScreen;
    std::string m_backgroundName;
    // The place from which the player went on to another one, and to which he comes back.
    Ref<GUIScreen> m_poppedScreen;
    std::string m_poppedBackgroundName;
};

// Leads to one of the places.
class GUIButton_PushHubScreen : public GUIButton {
    COMPONENT(GUIButton_PushHubScreen, GUIButton)
public:
    Needed<GUIScreen> screen;
    std::string backgroundName = "overlay";
    bool preserveScreenStack = false;

private:
    void DoClick() override;
};

} // namespace vantrel
