#include "ui/run/GUIScreen_GameLoad.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "missions/StartingMount.h"
#include "presentation/camera/ScreenTransitionManager.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(GUIScreen_GameLoad, cameraTargetSettings, cameraEaseType, cameraEaseDuration, loadFrameWaitCount)

void GUIScreen_GameLoad::OnOpening()
{
    Super::OnOpening();
    m_hasLoaded = false;
}

void GUIScreen_GameLoad::OnUpdate()
{
    if (m_hasLoaded || IsTransitioning() || !Location::Instance())
        return;
    m_hasLoaded = true;
    m_loading = StartRoutine(RunGameLoadedCallback());
}

Routine GUIScreen_GameLoad::RunGameLoadedCallback()
{
    co_await WaitForFrames(loadFrameWaitCount);
    ScreenTransitionManager::FadeIn();
    GameLoaded.Raise();
}

void GUIScreen_GameLoad::OnClosing()
{
    Super::OnClosing();
    StopRoutine(m_loading);
}

bool GUIScreen_GameLoad::UpdateCameraTarget(float, float elapsedTime, const CameraTarget& initialTarget,
                                            CameraTarget& currentTarget)
{
    const Mission* mission = Mission::Instance();
    if (!mission)
        return false;
    Vec3 aim = mission->StartPos();
    if (!m_hasLoaded || mission->IsMultiplayer())
        aim += Vec3(mission->initialCameraOffset);
    // With a mount to be brought there is time to look around.
    Ref<StartingMount> mount = mission->GetCurrentStartingMount();
    float duration = mount && mount->playerSpawnDelay > 0 ? mount->playerSpawnDelay : cameraEaseDuration;
    currentTarget = initialTarget;
    currentTarget.EaseToSettings(cameraTargetSettings, cameraEaseType, elapsedTime, duration);
    currentTarget.pos = MathUtils::Ease(initialTarget.pos, aim, cameraEaseType, elapsedTime, duration);
    return true;
}

} // namespace vantrel
