#include "threats/obstacles/Zones.h"

#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/physics/BoxVolume.h"
#include "player/Actor_Flyer.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(SlowMotionTrigger, slowTimeAmount, innerHalfWidth, outerHalfWidth, halfHeight, beginSlowMotionSound)
FIELDS(Water, width, height)
FIELDS(Updraft, speed)

// Each zone has a request of its own.
void SlowMotionTrigger::OnCreated() { m_timeScaleRequestId = Name() + "_" + std::to_string(Id()); }

float SlowMotionTrigger::WantedTimeScale() const
{
    Player* player = PlayerManager::LivingPlayer();
    if (!player)
        return 1;
    Vec3 away = player->GetTransform().WorldPosition() - GetTransform().WorldPosition();
    float aside = std::abs(away.x);
    if (std::abs(away.y) >= halfHeight || aside >= outerHalfWidth)
        return 1;
    return aside > innerHalfWidth
               ? Lerp(slowTimeAmount, 1.0f, (aside - innerHalfWidth) / (outerHalfWidth - innerHalfWidth))
               : slowTimeAmount;
}

void SlowMotionTrigger::OnFrame()
{
    float timeScale = WantedTimeScale();
    if (timeScale == m_previousTimeScale)
        return;
    if (m_previousTimeScale == 1)
        SoundManager::PlaySound(beginSlowMotionSound, SoundGroup::UI);
    TimeScaleManager::SetTimeScale(m_timeScaleRequestId, timeScale);
    m_previousTimeScale = timeScale;
}

void SlowMotionTrigger::OnDisabled()
{
    if (std::exchange(m_previousTimeScale, 1.0f) != 1)
        TimeScaleManager::SetTimeScale(m_timeScaleRequestId, 1);
}

void Water::OnFrame()
{
    Player* player = PlayerManager::LivingPlayer();
    if (!player)
        return;
    Vec3 away = GetTransform().WorldPosition() - player->GetTransform().WorldPosition();
    if (std::abs(away.x) <= width / 2 && std::abs(away.y) <= height / 2)
        player->Freeze();
}

void Updraft::OnStarted()
{
    m_volume = GetComponent<BoxVolume>();
    if (!m_volume)
        return;
    Vec3 scale = GetTransform().WorldScale();
    m_height = m_volume->size.y * scale.y;
    m_halfWidth = m_volume->size.x * scale.x / 2;
}

void Updraft::OnFixedStep()
{
    if (!m_volume)
        return;
    for (Actor* actor : Actor::AllActors()) {
        auto* flyer = actor->As<Actor_Flyer>();
        Vec3 position = actor->GetTransform().WorldPosition();
        if (!flyer || !m_volume->Contains(position))
            continue;
        Vec3 away = position - GetTransform().WorldPosition();
        float strength = (1 - std::abs(away.x) / m_halfWidth) * (1 - away.y / m_height);
        flyer->SetUpdraftSpeed(std::min(1.0f, strength) * speed);
    }
}

} // namespace vantrel
