#include "player/contacts/InteractionTrigger.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/Attachment.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/Obstacle.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(InteractionTrigger::PrefabOverride, sources, prefab)
FIELDS(InteractionTrigger::MountConfig, prefab, prefabOverrides, effect, spawnDirectionOverride, velocityOverride,
       usePlayerPosition, usePlayerRotation, startIgnited, instantMount, randomAttachments, numInitialRandomAttachments)
FIELDS(InteractionTrigger::FollowConfig, leaderPrefabs)
FIELDS(InteractionTrigger::AttachConfig, prefab, effect)
FIELDS(InteractionTrigger::TumbleConfig, prefab, categories, kickVelocity, effect, modelEvent)
FIELDS(InteractionTrigger::PassConfig, effect, disableOnPass)
FIELDS(InteractionTrigger, radius, category, initialDelay, mountConfig, followConfig, attachConfig, tumbleConfig,
       passConfig, disableOnTrigger, owner, destroyableOwner)

void InteractionTrigger::OnCreated()
{
    if (GetComponent<Collider2D>())
        return;
    auto& circle = GetObject().AddComponent<CircleCollider2D>();
    circle.SetTrigger(true);
    circle.SetRadius(radius);
}

void InteractionTrigger::OnStarted()
{
    if (GetObject().Parent())
        m_actor = GetObject().Parent()->GetComponent<Actor>();
    if (!disableOnTrigger)
        return;
    for (Collider2D* collider : GetObject().GetComponents<Collider2D>())
        m_colliders.push_back(collider);
    if (m_colliders.empty())
        Log::Error("Expected a collider on interaction trigger that is set to disable on trigger: ",
                   TransformUtils::GetPath(GetTransform()));
}

void InteractionTrigger::OnEnabled()
{
    m_startTime = Time::Now();
    if (disableOnTrigger)
        Obstacle::SwitchParts(GetObject(), m_colliders, true);
}

Actor* InteractionTrigger::GetActor() const { return m_actor; }

bool InteractionTrigger::IsMountable(const Player&) const
{
    return IsEnabled() && Time::Now() - m_startTime >= initialDelay;
}

void InteractionTrigger::SpawnHere(const Ref<Object>& effect) const
{
    Pool::Spawn(effect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
}

void InteractionTrigger::OnTriggerEnter(Collider2D& other)
{
    if (auto* player = other.GetComponent<Player>())
        HandlePlayerTrigger(*player);
}

// Tries what the hero can do with it, and stops at the first that works.
void InteractionTrigger::HandlePlayerTrigger(Player& player)
{
    if (Time::Now() - m_startTime < initialDelay)
        return;
    if (mountConfig.prefab && player.TryMount(*this, true)) {
        SpawnHere(mountConfig.effect);
        return;
    }
    if (!IsEnabled())
        return;
    if (attachConfig.prefab && player.TryAttach(*attachConfig.prefab, Player::Arrival::JumpsOn)) {
        SpawnHere(attachConfig.effect);
        Disable(player);
    } else if (player.TryFollow(*this, GetTransform())) {
        Disable(player);
    } else if (CausesTumble(player)) {
        Tumble(player);
    } else {
        if (!player.IsCaught())
            Passed.Raise(*this, player);
        SpawnHere(passConfig.effect);
        if (passConfig.disableOnPass)
            Disable(player);
    }
}

bool InteractionTrigger::CausesTumble(const Player& player) const
{
    return Contains(tumbleConfig.categories, player.category);
}

void InteractionTrigger::Tumble(Player& player)
{
    Object* knockedOver = &GetObject();
    if (tumbleConfig.prefab) {
        knockedOver =
            Pool::Spawn(tumbleConfig.prefab.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
        Pool::Despawn(m_actor ? &m_actor->GetObject() : &GetObject());
    }
    if (auto* actor = knockedOver ? knockedOver->GetComponent<Actor>() : nullptr) {
        actor->SetVelocity(tumbleConfig.kickVelocity.XY());
        actor->SendVOEvent(VOEvent::KnockOver);
        if (actor->model)
            actor->model->SendEvents({tumbleConfig.modelEvent});
    }
    SpawnHere(tumbleConfig.effect);
    Tumbled.Raise(*this, player);
}

Player* InteractionTrigger::Mount(Player& current, bool sendEvents, bool interactionIsPrefab)
{
    const MountConfig& config = mountConfig;
    const Transform& rotationFrom =
        config.usePlayerRotation || interactionIsPrefab ? current.GetTransform() : GetTransform();
    Quat rotation = rotationFrom.WorldRotation();
    if (config.spawnDirectionOverride != Vec3())
        rotation =
            GeometryUtils::QuaternionFromUp(Cross(config.spawnDirectionOverride, -Vec3::Forward).Normalized().XY());

    Player* prefab = config.prefab;
    for (const PrefabOverride& entry : config.prefabOverrides)
        if (std::any_of(entry.sources.begin(), entry.sources.end(),
                        [&](const Ref<Player>& source) { return source && source->Name() == current.Name(); })) {
            prefab = entry.prefab;
            Log::Info("Mounting ", current.Name(), " on ", prefab ? prefab->Name() : "nothing");
            break;
        }

    const Transform& positionFrom =
        config.usePlayerPosition || interactionIsPrefab ? current.GetTransform() : GetTransform();
    Player* newPlayer = current.Mount(prefab, positionFrom.WorldPosition(), rotation, config.startIgnited,
                                      config.velocityOverride.XY(), m_actor, sendEvents);
    if (newPlayer == &current)
        return nullptr;
    newPlayer->SendVOEvent(VOEvent::Mount);
    if (!interactionIsPrefab)
        Disable(current);
    newPlayer->AttachRandomly(config.randomAttachments, config.numInitialRandomAttachments,
                              sendEvents ? Player::Arrival::JumpsOn : Player::Arrival::WaitsThere);
    return newPlayer;
}

void InteractionTrigger::Disable(Player& player)
{
    if (disableOnTrigger)
        Obstacle::SwitchParts(GetObject(), m_colliders, false);
    else if (destroyableOwner)
        destroyableOwner->Destroy(&player);
    else if (owner)
        Pool::Despawn(owner.Get());
    else
        Pool::Despawn(m_actor ? &m_actor->GetObject() : &GetObject());
}

} // namespace vantrel
