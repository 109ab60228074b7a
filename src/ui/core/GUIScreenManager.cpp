#include "ui/core/GUIScreenManager.h"

#include "core/AdManager.h"
#include "core/AppInfo.h"
#include "core/GUIUtils.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "ui/core/GUIInput.h"

namespace vantrel {

FIELDS(GUIScreenManager, uiCamera, initialScreen, gestureSpeed, gestureDistance)

namespace {

std::string TextOf(const GUIScreen* screen) { return screen ? screen->ToString() : ""; }

template <class... Parts>
bool Refuse(const Parts&... parts)
{
    Log::Warning(parts...);
    return false;
}

// An exception in a screen's hook is only logged: the transition has to end, or the stack stays blocked.
void Tell(GUIScreen& screen, void (GUIScreen::*hook)())
{
    try {
        (screen.*hook)();
    } catch (...) {
        LogException(screen.Name().c_str(), std::current_exception());
    }
}

} // namespace

bool GUIScreenManager::IsBlocked()
{
    return (Instance() && Instance()->m_transitionsRunning > 0) || AdManager::IsShowingAd();
}

int GUIScreenManager::ScreenCount() { return Instance() ? int(Instance()->m_screenStack.size()) : 0; }

GUIScreen* GUIScreenManager::GetScreen(int index)
{
    return Instance()->m_screenStack.at(size_t(ScreenCount() - 1 - index));
}

bool GUIScreenManager::IsScreenInStack(const GUIScreen* screen)
{
    return Instance() && Contains(Instance()->m_screenStack, screen);
}

GUIScreen* GUIScreenManager::GetScreenInstance(GUIScreen* screen)
{
    if (!screen)
        return nullptr;
    if (GUIScreen* living = GUIScreen::Find(screen->Name()))
        return living;
    Log::Error("Creating screen ", screen->Name(),
               " at run time: it should be added to the screen manager's list of screens");
    return Instantiate(screen, &GetObject());
}

bool GUIScreenManager::PushScreen(GUIScreen* pushScreen)
{
    GUIScreenManager* manager = Instance();
    if (!pushScreen || !manager) {
        Log::Error("Cannot push null screen");
        return false;
    }
    GUIScreen* screen = manager->GetScreenInstance(pushScreen);
    if (CurrentScreen() == screen)
        return true;
    if (IsBlocked())
        return Refuse("Cannot push: ", TextOf(screen), ", stack is blocked");
    GUIScreen* from = CurrentScreen();
    manager->m_screenStack.push_back(screen);
    manager->Transition(from);
    return true;
}

bool GUIScreenManager::PushScreen(const Type& type)
{
    if (GUIScreen* screen = GUIScreen::Find(type))
        return PushScreen(screen);
    Log::Error("Cannot push null screen: no list of interface/Screens has a ", type.Name());
    return false;
}

bool GUIScreenManager::PopScreen()
{
    if (IsBlocked())
        return Refuse("Cannot pop, stack is blocked");
    GUIScreen* from = CurrentScreen();
    if (!from) {
        Refuse("Cannot pop, stack is empty");
        return true;
    }
    Instance()->m_screenStack.pop_back();
    Instance()->Transition(from);
    return true;
}

bool GUIScreenManager::PopToScreen(GUIScreen* popToScreen)
{
    GUIScreenManager* manager = Instance();
    if (!manager)
        return false;
    GUIScreen* screen = manager->GetScreenInstance(popToScreen);
    GUIScreen* from = CurrentScreen();
    if (from == screen)
        return true;
    if (IsBlocked())
        return Refuse("Cannot pop to: ", TextOf(screen), ", stack is blocked");
    auto& stack = manager->m_screenStack;
    if (screen && stack.empty())
        return Refuse("Cannot pop to: ", TextOf(screen), ", stack is empty");
    if (screen && !Contains(stack, screen))
        return Refuse("Stack does not contain screen to pop to: ", TextOf(screen));
    while (!stack.empty() && stack.back().Get() != screen)
        stack.pop_back();
    manager->Transition(from);
    return true;
}

bool GUIScreenManager::PopAndPushScreen(GUIScreen* pushScreen)
{
    GUIScreenManager* manager = Instance();
    if (!pushScreen || !manager) {
        Log::Error("Cannot push null screen");
        return false;
    }
    if (IsBlocked())
        return Refuse("Cannot pop and push: ", TextOf(pushScreen), ", stack is blocked");
    auto& stack = manager->m_screenStack;
    GUIScreen* screen = manager->GetScreenInstance(pushScreen);
    GUIScreen* from = CurrentScreen();
    if (!from)
        Refuse("Cannot pop for pop and push: ", TextOf(pushScreen), ", stack is empty");
    if (Contains(stack, screen))
        return Refuse("Cannot pop and push: ", screen->Name(), ", already exists on stack");
    if (from)
        stack.pop_back();
    stack.push_back(screen);
    manager->Transition(from);
    return true;
}

bool GUIScreenManager::PopToAndPushScreen(GUIScreen* popToScreen, GUIScreen* pushScreen)
{
    GUIScreenManager* manager = Instance();
    if (!popToScreen || !pushScreen || !manager) {
        Log::Error("Cannot push null screen");
        return false;
    }
    if (IsBlocked())
        return Refuse("Cannot pop to: ", TextOf(popToScreen), " and push: ", TextOf(pushScreen), ", stack is blocked");
    auto& stack = manager->m_screenStack;
    GUIScreen* popTo = manager->GetScreenInstance(popToScreen);
    GUIScreen* push = manager->GetScreenInstance(pushScreen);
    if (stack.empty())
        Refuse("Cannot pop for pop to: ", TextOf(popTo), " and push: ", TextOf(push), ", stack is empty");
    if (!Contains(stack, popTo))
        return Refuse("Cannot pop to: ", TextOf(popTo), " and push: ", push->Name(),
                      ", pop to screen doesn't exist on stack");
    if (Contains(stack, push))
        return Refuse("Cannot pop to: ", TextOf(popTo), " and push: ", push->Name(), ", already exists on stack");
    GUIScreen* from = CurrentScreen();
    while (stack.back().Get() != popTo)
        stack.pop_back();
    stack.push_back(push);
    manager->Transition(from);
    return true;
}

bool GUIScreenManager::PopAllAndPushScreen(GUIScreen* pushScreen)
{
    GUIScreenManager* manager = Instance();
    if (!pushScreen || !manager) {
        Log::Error("Cannot push null screen");
        return false;
    }
    GUIScreen* screen = manager->GetScreenInstance(pushScreen);
    GUIScreen* from = CurrentScreen();
    if (from != screen && IsBlocked())
        return Refuse("Cannot pop all and push: ", TextOf(screen), ", stack is blocked");
    manager->m_screenStack = {screen};
    if (from != screen)
        manager->Transition(from);
    return true;
}

bool GUIScreenManager::SetScreens(const std::vector<GUIScreen*>& screens, bool force)
{
    GUIScreenManager* manager = Instance();
    if (!manager || screens.empty() || Contains(screens, nullptr)) {
        Log::Error("Tried to set screens to nothing");
        return false;
    }
    if (IsBlocked() && !force)
        return Refuse("Cannot set screens, stack is blocked [", TextOf(manager->m_transitionFromScreen), " to ",
                      TextOf(manager->m_transitionToScreen), "]");
    GUIScreen* from = CurrentScreen();
    std::vector<Ref<GUIScreen>> stack;
    for (size_t i = screens.size(); i-- > 1;)
        stack.push_back(manager->GetScreenInstance(screens[i]));
    bool stays = from && from->Name() == screens[0]->Name();
    stack.push_back(stays ? from : screens[0]);
    manager->m_screenStack = stack;
    if (!stays)
        manager->Transition(from);
    return true;
}

void GUIScreenManager::Transition(GUIScreen* from)
{
    m_transitionFromScreen = from;
    m_transitionToScreen = CurrentScreen();
    StartRoutine(DoTransition(from, CurrentScreen()));
}

namespace {
// Counted in real time, so that menus open while the game is paused.
struct Countdown : Wait {
    explicit Countdown(float seconds) : end(Time::RealSinceStart() + seconds) {}
    bool IsOver() override { return Time::RealSinceStart() >= end - 0.0001; }
    double end;
};
} // namespace

Routine GUIScreenManager::DoTransition(Ref<GUIScreen> from, Ref<GUIScreen> to)
{
    m_transitionsRunning++;
    BundleManager* manager = BundleManager::Instance();
    BundleList unload = from ? from->bundles : BundleList();
    BundleList load = to ? to->bundles : BundleList();
    // Bundles that both screens need stay loaded.
    std::erase_if(load, [&](auto& bundle) { return from && Contains(from->bundles, bundle); });
    std::erase_if(unload, [&](auto& bundle) { return to && Contains(to->bundles, bundle); });
    if (manager && !load.empty())
        manager->AddReference(load, Name());

    float remaining = from ? StartTransitionFrom(*from, to) : 0;
    bool isClosed = !from;
    if (from && !unload.empty()) {
        co_await Countdown(remaining);
        remaining = 0;
        if (manager)
            manager->RemoveReference(unload, Name());
        co_await NextFrame();
        if (from)
            Tell(*from, &GUIScreen::OnClosed);
        isClosed = true;
    }
    if (to && manager && !load.empty()) {
        Log::Info("Waiting for bundles to load: ", load.size());
        double started = Time::RealSinceStart();
        while (!manager->IsLoaded(load) && Time::RealSinceStart() - started <= 5)
            co_await NextFrame();
        if (!manager->IsLoaded(load)) {
            Log::Warning("Still waiting on bundles to load!");
            for (const Ref<Bundle>& bundle : load)
                if (BundleReference* reference = manager->FindBundle(bundle); reference && !reference->IsLoaded())
                    Log::Info("Bundle not loaded: ", bundle->Name(), ", ", bundle->library.AssetGUID);
        }
        manager->ForceLink(load);
        co_await NextFrame();
    }
    if (to)
        remaining = std::max(remaining, StartTransitionTo(from, *to));
    co_await Countdown(remaining);
    if (!isClosed && from)
        Tell(*from, &GUIScreen::OnClosed);
    if (to)
        Tell(*to, &GUIScreen::OnOpened);

    m_transitionsRunning--;
    m_transitionFromScreen = nullptr;
    m_transitionToScreen = nullptr;
    FinishedTransitionToScreen.Raise(CurrentScreen());
}

float GUIScreenManager::StartTransitionFrom(GUIScreen& from, GUIScreen* to)
{
    float duration = from.ClosingDuration(to);
    Tell(from, &GUIScreen::OnClosing);
    duration = std::max(duration, GUITransitionUtils::HideAll(from.m_localTransitions));
    for (const Ref<GUIPiece>& piece : from.pieces) {
        if (!piece || (to && Contains(to->pieces, piece)))
            continue;
        if (GUIPiece* living = GUIPiece::Find(piece->Name()))
            duration = std::max(duration, living->Hide());
        else
            Log::Error("Failed to find piece to hide: ", piece->Name());
    }
    return duration;
}

float GUIScreenManager::StartTransitionTo(GUIScreen* from, GUIScreen& to)
{
    float duration = to.minTransitionDuration;
    Tell(to, &GUIScreen::OnOpening);
    duration = std::max(duration, GUITransitionUtils::AutoShowAll(to.m_localTransitions));
    for (const Ref<GUIPiece>& piece : to.pieces) {
        if (!piece || (from && Contains(from->pieces, piece)))
            continue;
        if (GUIPiece* living = GUIPiece::Find(piece->Name()))
            duration = std::max(duration, living->Show());
        else
            Log::Error("Failed to find piece to show: ", piece->Name());
    }
    return duration;
}

void GUIScreenManager::OnBack()
{
    if (!IsBlocked() && CurrentScreen() && CurrentScreen()->OnBack())
        SoundManager::PlaySound(SoundManager::GetButtonReleaseSound(ButtonSoundType::Back), SoundGroup::UI);
}

bool GUIScreenManager::Navigate(GUINavigationDir navigationDir, bool isRepeat)
{
    if (isRepeat || navigationDir == GUINavigationDir::None)
        return false;
    RegisterGesture(navigationDir == GUINavigationDir::Up     ? GUIGestureType::SwipeUp
                    : navigationDir == GUINavigationDir::Down ? GUIGestureType::SwipeDown
                    : navigationDir == GUINavigationDir::Left ? GUIGestureType::SwipeLeft
                                                              : GUIGestureType::SwipeRight);
    return true;
}

void GUIScreenManager::RegisterGesture(GUIGestureType gesture)
{
    m_gestureDetected = true;
    if (CurrentScreen())
        CurrentScreen()->OnGesture(gesture);
}

void GUIScreenManager::OnPress(bool isPressed)
{
    if (isPressed) {
        m_gestureStartTime = Time::Now();
        m_gestureDelta = {};
        m_gestureDetected = false;
    }
    if (CurrentScreen())
        CurrentScreen()->OnPress(isPressed);
}

void GUIScreenManager::OnDrag(Vec2 delta)
{
    if (m_gestureDetected)
        return;
    m_gestureDelta += delta;
    auto elapsed = float(Time::Now() - m_gestureStartTime);
    if (elapsed <= 0)
        return;
    Vec2 inches = m_gestureDelta / GUIUtils::ScreenDPI();
    if (inches.Length() / elapsed < gestureSpeed) {
        m_gestureDelta = {};
        m_gestureStartTime = Time::Now();
        return;
    }
    if (std::fabs(inches.x) > gestureDistance)
        RegisterGesture(inches.x > 0 ? GUIGestureType::SwipeRight : GUIGestureType::SwipeLeft);
    else if (std::fabs(inches.y) > gestureDistance)
        RegisterGesture(inches.y > 0 ? GUIGestureType::SwipeUp : GUIGestureType::SwipeDown);
}

void GUIScreenManager::OnLocationOriginChanged(Vec3 offset)
{
    for (int i = 0; i < ScreenCount(); i++)
        GetScreen(i)->OnLocationOriginChanged(offset);
}

// In a run keys and pads steer the hero, also when the mouse rests on a button.
void GUIScreenManager::OnSchemeChanged(ControlScheme scheme)
{
    bool steers = CurrentScreen() && !CurrentScreen()->AutoSelectButtons();
    if (scheme == ControlScheme::Controller && (steers || !GUICustomInput::Selected()))
        Interface::Select(nullptr);
}

void GUIScreenManager::OnCreated()
{
    Super::OnCreated();
    Controls::SetScheme(PlatformUtils::IsGamepadEnabledByDefault() ? ControlScheme::Controller : ControlScheme::Touch);
    MainCamera::GetDirector = [](int index) -> CameraDirector* {
        return index < ScreenCount() ? GetScreen(index) : nullptr;
    };
    ListenForLife(WorldEvents::OriginChanged, &GUIScreenManager::OnLocationOriginChanged);
    ListenForLife(Controls::SchemeChanged, &GUIScreenManager::OnSchemeChanged);
}

void GUIScreenManager::OnStarted()
{
    PushScreen(initialScreen);
    Interface::SetFallThrough(&GetObject());
}

} // namespace vantrel
