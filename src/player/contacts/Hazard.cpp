#include "player/contacts/Hazard.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Log.h"
#include "player/PlayerManager.h"
#include "player/contacts/Obstacle.h"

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
    if (m_colliders.empty() && onHit == OnHitBehaviour::DisableCollidersAndChildren && !As<Hazard_Rect>())
        Log::Error("Expected a collider on hazard that is set to disable on hit: ",
                   TransformUtils::GetPath(GetTransform()));
}

void Hazard::OnEnabled()
{
    m_isHit = false;
    if (onHitAnimation) {
        onHitAnimation->SetNormalisedTime(0);
        onHitAnimation->Sample();
        onHitAnimation->Stop();
    }
    if (onHit == OnHitBehaviour::DisableCollidersAndChildren)
        Obstacle::SwitchParts(GetObject(), m_colliders, true);
    // After the parts, as it may be one of them.
    if (replacementObject)
        replacementObject->SetActive(false);
}

void Hazard::OnHit(bool wasDamageDone)
{
    if (std::exchange(m_isHit, true))
        return;
    OnHitCallback.Raise(wasDamageDone);
    if (hitEffect)
        TransformUtils::SpawnAt(hitEffect.Get(), &GetTransform());
    switch (onHit) {
    case OnHitBehaviour::PlayAnimation: onHitAnimation->Play(); break;
    case OnHitBehaviour::Despawn: Pool::Despawn(this); break;
    case OnHitBehaviour::DisableCollidersAndChildren: Obstacle::SwitchParts(GetObject(), m_colliders, false); break;
    case OnHitBehaviour::Nothing: break;
    }
    if (replacementObject)
        replacementObject->SetActive(true);
}

bool Hazard::CanHurt(const Player& player) const
{
    return !player.IsImmuneToHazard(*this) && player.IgnitionLevel() != Player::Level::SuperBlue &&
           (ignoreInvulnerability || !player.IsInvulnerable());
}

static bool IsInside(Vec2 point, Vec2 half) { return std::abs(point.x) <= half.x && std::abs(point.y) <= half.y; }

// Whatever crosses a rectangle crosses one of its diagonals.
static bool Crosses(Vec2 from, Vec2 to, Vec2 half)
{
    Vec2 met;
    return GeometryUtils::LineLineIntersection2D(from, to, -half, half, met) ||
           GeometryUtils::LineLineIntersection2D(from, to, {-half.x, half.y}, {half.x, -half.y}, met);
}

void Hazard_Rect::OnEnabled()
{
    Super::OnEnabled();
    m_lastPlayerPoint.reset();
    m_isPlayerInside = false;
}

// A fast hero is on one side in one step and on the other in the next, so his whole way counts.
void Hazard_Rect::OnFixedStep()
{
    Player* player = PlayerManager::LivingPlayer();
    if (!player || IsUsedUp()) {
        m_lastPlayerPoint.reset();
        m_isPlayerInside = false;
        return;
    }
    // In the rectangle's own space, so that neither its movement nor a shift of the world counts as the hero's.
    Vec2 point = GetTransform().FromWorld(player->GetTransform().WorldPosition()).XY();
    Vec2 last = std::exchange(m_lastPlayerPoint, point).value_or(point);
    Vec2 half{width / 2, height / 2};
    bool isInside = IsInside(point, half);
    bool hasEntered = !std::exchange(m_isPlayerInside, isInside) && (isInside || Crosses(last, point, half));
    if (hasEntered)
        HitPlayer(*player);
}

void Hazard_Rect::HitPlayer(Player& player) { player.Hit(*this); }

void FreezeTrigger::HitPlayer(Player& player) { player.Freeze(); }

void SnowballTrigger::HitPlayer(Player& player)
{
    if (!player.Snowball(*this))
        Super::HitPlayer(player);
}

} // namespace vantrel
