#include "ui/core/ScreenTransitionManager.h"

#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "engine/picture/Material.h"
#include "engine/system/Time.h"
#include "ui/core/GUIPiece_ScreenOverlay.h"

#include <malloc.h>

namespace vantrel {

FIELDS(ScreenTransitionManager, loadFrameWaitCount, minWaitDuration, maxWaitDuration)

void ScreenTransitionManager::FadeOut(Delegate<void()> callback, const std::string& transitionName)
{
    if (Instance() && GUIPiece::Get<GUIPiece_ScreenOverlay>())
        Instance()->Start(std::move(callback), transitionName);
    else if (callback)
        callback();
}

void ScreenTransitionManager::FadeIn()
{
    if (Instance())
        Instance()->m_isReadyToFadeIn = true;
}

bool ScreenTransitionManager::IsReadyToFadeIn()
{
    return !IsRunning() || GUIPiece::Get<GUIPiece_ScreenOverlay>()->ReadyToHide();
}

void ScreenTransitionManager::Start(Delegate<void()> callback, const std::string& transitionName)
{
    if (m_isRunning && m_hasFadedOut && !m_isReadyToFadeIn) {
        if (callback)
            callback();
        return;
    }
    // One at a time: the new one also takes care of those who still wait.
    StopRoutines();
    if (callback)
        m_fadedOutCallbacks.push_back(std::move(callback));
    m_hasFadedOut = false;
    m_isReadyToFadeIn = false;
    StartRoutine(Cover(transitionName));
}

Routine ScreenTransitionManager::Cover(std::string transitionName)
{
    m_isRunning = true;
    auto& overlay = *GUIPiece::Get<GUIPiece_ScreenOverlay>();
    if (!transitionName.empty())
        overlay.SetIcon(transitionName);
    overlay.Show();
    while (!overlay.IsShown())
        co_await NextFrame();
    m_hasFadedOut = true;
    StartRoutine(Uncover());
    // Last, and each only once: a callback may begin the next transition.
    for (Delegate<void()>& callback : std::exchange(m_fadedOutCallbacks, {}))
        callback();
}

Routine ScreenTransitionManager::Uncover()
{
    double start = Time::RealSinceStart();
    auto covered = [start] { return float(Time::RealSinceStart() - start); };
    while (!m_isReadyToFadeIn || covered() < minWaitDuration)
        co_await NextFrame();
    // The player waits here anyway. In a ride each new program would hold up the picture.
    Shader::BuildNew();
    co_await WaitForFrames(loadFrameWaitCount);
    auto& overlay = *GUIPiece::Get<GUIPiece_ScreenOverlay>();
    while (!overlay.ReadyToHide() && covered() < maxWaitDuration)
        co_await NextFrame();
    // What loading has used goes back to the system. It takes as long as some frames, which nobody sees here.
    malloc_trim(0);
    overlay.Hide();
    while (overlay.IsHiding())
        co_await NextFrame();
    m_isRunning = false;
}

} // namespace vantrel
