#include "world/life/SleepingTrigger.h"

#include "core/ParticleSystemUtils.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "player/Player.h"
#include "presentation/audio/SoundEffect.h"
#include "presentation/models/ModelRenderer.h"
#include "world/Ride.h"

namespace vantrel {

FIELDS(SleepingTrigger, model, stirAnimationBool, stirDelay, stirDuration, particles, sounds)
FIELDS(DisableOnGameStart, particles, sounds)

static void SetEmitting(const std::vector<Ref<ParticleSystem>>& particles, bool isEmitting)
{
    for (const Ref<ParticleSystem>& system : particles)
        if (system)
            ParticleSystemUtils::SetEmissionEnabled(*system, isEmitting);
}

static void StopSounds(const std::vector<Ref<SoundEffect>>& sounds)
{
    for (const Ref<SoundEffect>& sound : sounds)
        if (sound)
            sound->StopSound();
}

void SleepingTrigger::OnEnabled()
{
    Listen(ScreenEvents::LoadOpened, &SleepingTrigger::OnLoadScreenOpened);
    Listen(Ride::PlayerSpawned, &SleepingTrigger::OnPlayerSpawned);
    m_isTriggered = m_isAboutToStart = false;
    StartRoutine(UpdateSleeping());
}

void SleepingTrigger::OnDisabled() { StopRoutines(); }

void SleepingTrigger::Stir(bool isStirring)
{
    SetEmitting(particles, !isStirring);
    StopSounds(sounds);
    if (model)
        model->SetBool(stirAnimationBool, isStirring);
}

Routine SleepingTrigger::UpdateSleeping()
{
    for (;;) {
        while (!m_isTriggered && !m_isAboutToStart)
            co_await NextFrame();
        co_await WaitForSeconds(stirDelay);
        Stir(true);
        // When the run begins he stays awake until he goes.
        if (m_isAboutToStart)
            co_return;
        co_await WaitForSeconds(stirDuration);
        Stir(false);
        m_isTriggered = false;
    }
}

void SleepingTrigger::OnPlayerSpawned(Player&) { Invoke(&SleepingTrigger::Deactivate, 0); }
void SleepingTrigger::Deactivate() { GetObject().SetActive(false); }

void DisableOnGameStart::OnEnabled()
{
    SetEmitting(particles, true);
    Listen(ScreenEvents::LoadOpened, &DisableOnGameStart::OnLoadScreenOpened);
    Listen(Ride::PlayerSpawned, &DisableOnGameStart::OnPlayerSpawned);
}

void DisableOnGameStart::OnLoadScreenOpened()
{
    SetEmitting(particles, false);
    StopSounds(sounds);
}

void DisableOnGameStart::OnPlayerSpawned(Player&) { Invoke(&DisableOnGameStart::Deactivate, 0); }
void DisableOnGameStart::Deactivate() { GetObject().SetActive(false); }

} // namespace vantrel
