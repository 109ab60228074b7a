#include "threats/PocketRocket.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/Player_Skier.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(PocketRocket, launchDelay, unfoldSound, playerSkier, effects, speed)

// Its rider can't push it faster than this before it burns.
static constexpr float MaxSpeedBeforeLaunch = 10;

void PocketRocket::OnEnabled()
{
    m_playedUnfoldSound = false;
    m_launchTimer = launchDelay;
    playerSkier->pushAccelerationSettings.maxSpeedForAirPush = MaxSpeedBeforeLaunch;
    if (effects)
        effects->SetActive(false);
    Listen(SoundManager::StopSFX, &PocketRocket::OnStopSFX);
}

void PocketRocket::OnFixedStep()
{
    m_audio = GetComponent<AudioSource>();
    if (m_audio && unfoldSound && !std::exchange(m_playedUnfoldSound, true))
        m_audio->PlayOneShot(unfoldSound);
    if (m_launchTimer <= 0)
        return;
    m_launchTimer -= Time::Delta();
    if (m_launchTimer <= 0)
        Launch();
}

void PocketRocket::Launch()
{
    Actor& actor = playerSkier->GetActor();
    Vec2 direction = actor.Velocity().Normalized();
    actor.SetVelocity((direction != Vec2() ? direction : actor.Right()) * speed);
    playerSkier->pushAccelerationSettings.maxSpeedForAirPush = speed;
    if (effects)
        GameObjectUtils::SetActiveRecursively(*effects, true);
}

void PocketRocket::OnStopSFX()
{
    if (m_audio)
        m_audio->StopAll();
}

} // namespace vantrel
