#include "threats/obstacles/EffectTrigger.h"

#include "core/ParticleSystemUtils.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "player/Chaser.h"
#include "player/PlayerManager.h"
#include "player/contacts/Obstacle.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelLookNode.h"

namespace vantrel {

FIELDS(EffectTrigger, effectCategory, effectPrefab, disableOnTrigger)
FIELDS(OwlTrigger, anim, sleepAnimClip, wakeAnimClip, wakeAnimSpeed, modelLookNode, headNode)
FIELDS(SpinEffectTrigger, rotationSpeedRange, playerTriggerSpeedRange)
FIELDS(MultiEffectTrigger::TriggerSpawnData, spawnPrefab, spawnTransform)
FIELDS(MultiEffectTrigger, category, spawnOnTrigger, enableOnTrigger, disableOnTrigger, disableEmissionOnTrigger,
       findParticleSystemsRoot)
FIELDS(DestroyTrigger, category, allowedPlayerCategories, destroyEffectPrefab, target)
FIELDS(VOTrigger, voEvent, excludePlayer)

static void SpawnAt(const Ref<Object>& prefab, const Transform& place)
{
    Pool::Spawn(prefab.Get(), place.WorldPosition(), place.WorldRotation());
}

void EffectTrigger::OnCreated()
{
    if (!disableOnTrigger)
        return;
    for (Collider2D* collider : GetObject().GetComponentsInChildren<Collider2D>())
        m_colliders.push_back(collider);
}

void EffectTrigger::OnEnabled()
{
    m_triggered = m_handled = false;
    if (disableOnTrigger)
        Obstacle::SwitchParts(GetObject(), m_colliders, true);
}

void EffectTrigger::OnTriggerEnter(Collider2D& other)
{
    if (other.GetComponent<Player>())
        m_triggered = true;
}

void EffectTrigger::OnFixedStep()
{
    if (!m_triggered || m_handled)
        return;
    m_handled = true;
    OnTriggered();
}

void EffectTrigger::OnTriggered()
{
    SpawnAt(effectPrefab, GetTransform());
    if (disableOnTrigger)
        Obstacle::SwitchParts(GetObject(), m_colliders, false);
    if (Player* player = PlayerManager::LivingPlayer())
        OnPlayerTriggerEffect.Raise(*player, *this);
}

void OwlTrigger::SetLookAt(bool enabled)
{
    if (modelLookNode)
        modelLookNode->IsLookAtEnabled = enabled;
}

void OwlTrigger::OnEnabled()
{
    Super::OnEnabled();
    if (anim && sleepAnimClip) {
        anim->speed = 1;
        anim->PlayClip(*sleepAnimClip);
    }
    SetLookAt(false);
}

void OwlTrigger::OnTriggered()
{
    Super::OnTriggered();
    if (anim && wakeAnimClip) {
        anim->speed = wakeAnimSpeed;
        anim->PlayClip(*wakeAnimClip);
    }
    SetLookAt(true);
}

void OwlTrigger::OnFrame()
{
    if (IsTriggered())
        return;
    if (headNode)
        headNode->SetRotation({});
    SetLookAt(false);
}

void SpinEffectTrigger::OnTriggered()
{
    Super::OnTriggered();
    Player* player = Player::Instance();
    if (!player)
        return;
    float speed = player->GetActor().Velocity().x;
    float spin = rotationSpeedRange.GetValue(playerTriggerSpeedRange.GetNormalisedValue(std::abs(speed)));
    m_rotationVelocity = {0, speed > 0 ? spin : -spin, 0};
}

void SpinEffectTrigger::OnLateFrame()
{
    if (IsTriggered())
        GetTransform().Rotate(m_rotationVelocity * Time::Delta());
}

void MultiEffectTrigger::OnStarted()
{
    if (!disableEmissionOnTrigger || !findParticleSystemsRoot)
        return;
    for (ParticleSystem* system : findParticleSystemsRoot->GetComponentsInChildren<ParticleSystem>(true))
        m_particleSystems.push_back(system);
}

void MultiEffectTrigger::ShowTriggered(bool isTriggered)
{
    m_isTriggered = isTriggered;
    for (const Ref<Object>& object : enableOnTrigger)
        if (object)
            object->SetActive(isTriggered);
    for (const Ref<Object>& object : disableOnTrigger)
        if (object)
            object->SetActive(!isTriggered);
    for (const Ref<ParticleSystem>& system : m_particleSystems)
        if (system)
            ParticleSystemUtils::SetEmissionEnabled(*system, !isTriggered);
}

void MultiEffectTrigger::OnEnabled() { ShowTriggered(false); }

void MultiEffectTrigger::OnTriggerEnter(Collider2D& other)
{
    // What the threat reaches doesn't count, or the hero would be credited with what he has left standing.
    if (other.GetComponentInParents<Chaser>() || std::exchange(m_isTriggered, true))
        return;
    for (const TriggerSpawnData& data : spawnOnTrigger)
        SpawnAt(data.spawnPrefab, data.spawnTransform ? *data.spawnTransform : GetTransform());
    ShowTriggered(true);
    if (Player* player = PlayerManager::LivingPlayer())
        PlayerTriggeredMultiEffect.Raise(*player, *this);
}

void DestroyTrigger::OnEnabled()
{
    m_triggered = m_handled = false;
    if (target)
        target->GetObject().SetActive(true);
}

void DestroyTrigger::OnTriggerEnter(Collider2D& other)
{
    auto* player = other.GetComponent<Player>();
    if (player && Contains(allowedPlayerCategories, player->category))
        m_triggered = true;
}

void DestroyTrigger::OnFixedStep()
{
    if (!m_triggered || m_handled)
        return;
    m_handled = true;
    if (target) {
        SpawnAt(destroyEffectPrefab, *target);
        target->GetObject().SetActive(false);
    }
    if (Player* player = Player::Instance())
        Triggered.Raise(*player, *this);
}

void VOTrigger::OnTriggerEnter(Collider2D& other)
{
    auto* actor = other.GetComponent<Actor>();
    if (actor && !(excludePlayer && other.GetComponent<Player>()))
        actor->SendVOEvent(voEvent);
}

} // namespace vantrel
