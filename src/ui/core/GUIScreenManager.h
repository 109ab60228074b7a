// The stack of screens. The one on top is seen and gets what the player does; every change of it is one transition,
// during which the stack is blocked.
#pragma once

#include "core/Singleton.h"
#include "engine/gui/Interface.h"
#include "engine/input/Controls.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreenManager : public Singleton<GUIScreenManager>, public IGUINavigatable, public TouchReceiver {
    COMPONENT(GUIScreenManager, Singleton<GUIScreenManager>)
public:
    Needed<Camera> uiCamera;
    Ref<GUIScreen> initialScreen;
    // The least speed and length of a swipe, in inches a second and in inches.
    float gestureSpeed = 4;
    float gestureDistance = 0.3f;

    // The screen on top when a transition ends, or null.
    static inline StaticEvent<GUIScreen*> FinishedTransitionToScreen;

    static bool IsInitialised() { return Instance() && ScreenCount() > 0; }
    static bool IsBlocked();
    static int ScreenCount();
    static GUIScreen* CurrentScreen() { return ScreenCount() > 0 ? GetScreen(0) : nullptr; }
    // 0 is the top.
    static GUIScreen* GetScreen(int index);
    static bool IsScreenInStack(const GUIScreen* screen);

    // Each gives false when it is refused. Templates stand for the living screens of their names.
    static bool PushScreen(GUIScreen* pushScreen);
    template <class T>
    static bool PushScreen()
    {
        return PushScreen(T::StaticType());
    }
    static bool PushScreen(const Type& type);
    static bool PopScreen();
    // Null empties the stack.
    static bool PopToScreen(GUIScreen* popToScreen);
    static bool PopAndPushScreen(GUIScreen* pushScreen);
    static bool PopToAndPushScreen(GUIScreen* popToScreen, GUIScreen* pushScreen);
    static bool PopAllAndPushScreen(GUIScreen* pushScreen);
    // The first becomes the top, the others lie below it in this order.
    static bool SetScreens(const std::vector<GUIScreen*>& screens, bool force = false);
    template <class T>
    static bool SetScreen()
    {
        return SetScreens({GUIScreen::Get<T>()});
    }
    template <class T>
    static bool ForceSetScreen()
    {
        return SetScreens({GUIScreen::Get<T>()}, true);
    }

    static void OnBack();
    bool Navigate(GUINavigationDir navigationDir, bool isRepeat) override;
    void RegisterGesture(GUIGestureType gesture);

    // Presses and drags that no widget has taken.
    void OnPress(bool isPressed) override;
    void OnDrag(Vec2 delta) override;

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    GUIScreen* GetScreenInstance(GUIScreen* screen);
    void Transition(GUIScreen* from);
    Routine DoTransition(Ref<GUIScreen> from, Ref<GUIScreen> to);
    float StartTransitionFrom(GUIScreen& from, GUIScreen* to);
    float StartTransitionTo(GUIScreen* from, GUIScreen& to);
    void OnLocationOriginChanged(Vec3 offset);
    void OnSchemeChanged(ControlScheme scheme);

    // The last is the top.
    std::vector<Ref<GUIScreen>> m_screenStack;
    Ref<GUIScreen> m_transitionFromScreen;
    Ref<GUIScreen> m_transitionToScreen;
    // More than one when a forced change runs beside another.
    int m_transitionsRunning = 0;

    double m_gestureStartTime = 0;
    Vec2 m_gestureDelta;
    bool m_gestureDetected = false;
};

} // namespace vantrel
