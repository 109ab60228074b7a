#include "threats/Hazard.h"

#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Log.h"
#include "player/Player.h"

namespace vantrel {

FIELDS(Hazard, category, hitEffect, onHit, onHitAnimation, count, replacementObject, ignoreInvulnerability,
       isCeilingHazard)
FIELDS(Hazard_Rect, width, height)
FIELDS(Hazard_Circle, radius)
FIELDS(FreezeTrigger)
FIELDS(SnowballTrigger)

std::string Hazard::FindFault() const
{
    return onHit == OnHitBehaviour::PlayAnimation && !onHitAnimation ? "PlayAnimation needs an onHitAnimation" : "";
}

void Hazard::OnStarted()
{
    for (Collider2D* collider : GetObject().GetComponents<Collider2D>())
        m_colliders.push_back(collider);
    if (m_colliders.empty() && onHit == OnHitBehaviour::DisableCollidersAndChildren)
        Log::Error("Expected a collider on hazard that is set to disable on hit: ",
                   TransformUtils::GetPath(GetTransform()));
}

void Hazard::OnEnabled()
{
    m_isHit = false;
    if (replacementObject)
        replacementObject->SetActive(false);
    if (onHitAnimation) {
        onHitAnimation->SetNormalisedTime(0);
        onHitAnimation->Sample();
        onHitAnimation->Stop();
    }
    if (onHit == OnHitBehaviour::DisableCollidersAndChildren)
        SwitchParts(true);
}

void Hazard::SwitchParts(bool on)
{
    for (const Ref<Collider2D>& collider : m_colliders)
        if (collider)
            collider->SetEnabled(on);
    for (Object* child : std::vector<Object*>(GetObject().Children()))
        child->SetActive(on);
}

void Hazard::OnHit(bool wasDamageDone)
{
    if (std::exchange(m_isHit, true))
        return;
    OnHitCallback.Raise(wasDamageDone);
    if (hitEffect)
        TransformUtils::Instantiate(hitEffect.Get(), &GetTransform(), false, true);
    switch (onHit) {
    case OnHitBehaviour::PlayAnimation: onHitAnimation->Play(); break;
    case OnHitBehaviour::Despawn: Pool::Despawn(this); break;
    case OnHitBehaviour::DisableCollidersAndChildren: SwitchParts(false); break;
    case OnHitBehaviour::Nothing: break;
    }
    if (replacementObject)
        replacementObject->SetActive(true);
}

void Hazard_Rect::HitPlayer(Player& player) { player.Hit(*this); }

void FreezeTrigger::HitPlayer(Player& player) { player.Freeze(); }

void SnowballTrigger::HitPlayer(Player& player)
{
    if (!player.Snowball(*this))
        Super::HitPlayer(player);
}

} // namespace vantrel
