// A cover over the whole screen, behind which worlds are exchanged. All times are real ones: the game often stands
// still meanwhile.
#pragma once

#include "core/Singleton.h"
#include "engine/object/Delegate.h"

namespace vantrel {

class ScreenTransitionManager : public Singleton<ScreenTransitionManager> {
    COMPONENT(ScreenTransitionManager, Singleton<ScreenTransitionManager>)
public:
    // Frames between FadeIn and the moment when the cover goes, so that what is new can settle.
    int loadFrameWaitCount = 6;
    // Seconds since the screen was covered.
    float minWaitDuration = 0.25f;
    float maxWaitDuration = 5;

    // Covers the screen, then calls. The name is that of the pictures on the cover; without one they stay as they were.
    // Where there is no cover, it calls at once.
    static void FadeOut(Delegate<void()> callback, const std::string& transitionName);
    // The caller is done: the screen may be seen again.
    static void FadeIn();
    static bool IsRunning() { return Instance() && Instance()->m_isRunning; }
    static bool IsReadyToFadeIn();

private:
    void Start(Delegate<void()> callback, const std::string& transitionName);
    Routine Cover(std::string transitionName);
    Routine Uncover();

    bool m_isRunning = false;
    bool m_hasFadedOut = false;
    bool m_isReadyToFadeIn = false;
    std::vector<Delegate<void()>> m_fadedOutCallbacks;
};

} // namespace vantrel
