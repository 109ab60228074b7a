#include "scoring/challenges/LineChallenges.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "threats/obstacles/Hurdle.h"

namespace vantrel {

FIELDS(Challenge_LineContact::LineContactRequirements, lineColliderCategory, playerCategory, allowTakeoff, resetOnLand,
       insideCave, ignitionLevel)
FIELDS(Challenge_LineContact, lineContactRequirements)
FIELDS(Challenge_BreakLine::BreakLineRequirements, lineColliderCategory, chain, playerCategory, ignitionLevel,
       performTrick)
FIELDS(Challenge_BreakLine, breakLineRequirements)
FIELDS(Challenge_TouchCollision, physicsMaterial)
FIELDS(Challenge_Hurdle::HurdleRequirements, hurdleCategory, playerCategory, insideCave, performTrick)
FIELDS(Challenge_Hurdle, hurdleRequirements)

void Challenge_LineContact::OnEnabled()
{
    Super::OnEnabled();
    m_lastCollisionHandler = nullptr;
    Listen(Player::Collided, &Challenge_LineContact::OnCollided);
    Listen(Player::LeftGround, &Challenge_LineContact::OnLeftGround);
}

bool Challenge_LineContact::IsOnLine(Player& player, const Actor::ContactInfo& contact) const
{
    const LineContactRequirements& needed = lineContactRequirements;
    return contact.collisionHandler && contact.collisionHandler->category == needed.lineColliderCategory &&
           (!player.As<Player_Tumble>() || needed.playerCategory == "tumble") && contact.normal.y > 0 &&
           CheckPlayerCategory(player, needed.playerCategory) &&
           (!needed.insideCave || PhysicsManager::Instance()->IsPointInCave(contact.position)) &&
           player.IgnitionLevel() >= needed.ignitionLevel;
}

void Challenge_LineContact::OnCollided(Player& player, const Actor::ContactInfo& contact)
{
    if (m_lastCollisionHandler && contact.collisionHandler == m_lastCollisionHandler)
        return;
    if (IsOnLine(player, contact)) {
        m_lastCollisionHandler = contact.collisionHandler;
        return;
    }
    bool wasOnLine = std::exchange(m_lastCollisionHandler, nullptr) != nullptr;
    if (!lineContactRequirements.resetOnLand) {
        if (wasOnLine)
            IncrementCount();
    } else if (countRequirements.persistentMode == PersistentMode::SingleRun) {
        ResetCount();
    }
}

void Challenge_LineContact::OnLeftGround(Player& player)
{
    if (std::exchange(m_lastCollisionHandler, nullptr) && lineContactRequirements.allowTakeoff &&
        CheckPlayerCategory(player, lineContactRequirements.playerCategory))
        IncrementCount();
}

void Challenge_BreakLine::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::AbortedCollision, [this](Player& player, CollisionHandler& line) {
        const BreakLineRequirements& needed = breakLineRequirements;
        return line.category == needed.lineColliderCategory && CheckPlayerCategory(player, needed.playerCategory) &&
               player.IgnitionLevel() >= needed.ignitionLevel && (!needed.performTrick || player.IsPerformingTrick());
    });
    if (breakLineRequirements.chain)
        Listen(Player::Collided, [this](Player&, const Actor::ContactInfo&) { ResetCount(); });
}

void Challenge_TouchCollision::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::Collided, [this](Player& player, const Actor::ContactInfo& contact) {
        return contact.collider && contact.collider->material == physicsMaterial && !player.IsCaught();
    });
}

void Challenge_Hurdle::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::Landed, [this](Player&) { FailAll(); });
    Listen(Player::DamageTaken, [this](Player&, Player&) { FailAll(); });
    if (hurdleRequirements.performTrick)
        Listen(Player::TrickFinished, &Challenge_Hurdle::OnTrickFinished);
}

void Challenge_Hurdle::FailAll()
{
    m_activeHurdles.clear();
    m_pendingTrickHurdles.clear();
    m_lastPos.reset();
}

void Challenge_Hurdle::OnFixedStep()
{
    Ref<Player> player = Player::Instance();
    if (!player || player->GetActor().OnGround() || !CheckPlayerCategory(*player, hurdleRequirements.playerCategory)) {
        FailAll();
        return;
    }
    Vec3 position = player->GetTransform().WorldPosition();
    Vec3 from = std::exchange(m_lastPos, position).value_or(position);
    if (position.x <= from.x)
        return;
    int cleared = 0;
    for (Hurdle* hurdle : Hurdle::Instances())
        cleared += Cross(*hurdle, *player, from.XY(), position.XY());
    for (auto* hurdles : {&m_activeHurdles, &m_pendingTrickHurdles})
        std::erase_if(*hurdles,
                      [](const Ref<Hurdle>& hurdle) { return !hurdle || !hurdle->GetObject().IsActiveInHierarchy(); });
    // Last of all: it may complete the challenge.
    while (cleared-- > 0)
        IncrementCount();
}

bool Challenge_Hurdle::Cross(Hurdle& hurdle, const Player& player, Vec2 from, Vec2 to)
{
    const std::vector<WorldPoint>& points = hurdle.GetWorldPoints();
    auto crosses = [&](size_t line) {
        Vec2 where;
        return GeometryUtils::LineLineIntersection2D(from, to, points[line].XY(), points[line + 1].XY(), where);
    };
    if (Contains(m_activeHurdles, &hurdle))
        return crosses(2) && Clear(hurdle, player);
    if (!IsSought(hurdle, player, points[0]) || !crosses(0))
        return false;
    // The pool lays the same hurdles again: this one may remember a trick from the last time.
    hurdle.HasPlayerPerformedTrick = false;
    m_activeHurdles.push_back(&hurdle);
    return !hurdle.useLine2 && Clear(hurdle, player);
}

bool Challenge_Hurdle::IsSought(const Hurdle& hurdle, const Player& player, Vec3 start) const
{
    if (!Accepts(hurdleRequirements.hurdleCategory, hurdle.category))
        return false;
    if (!hurdle.checkPlayerIsInsideCave)
        return !hurdleRequirements.insideCave;
    return IsInCave(player) == PhysicsManager::Instance()->IsPointInCave(start.XY());
}

bool Challenge_Hurdle::Clear(Hurdle& hurdle, const Player& player)
{
    std::erase(m_activeHurdles, &hurdle);
    if (!hurdleRequirements.performTrick || hurdle.HasPlayerPerformedTrick)
        return true;
    if (player.IsPerformingTrick())
        m_pendingTrickHurdles.push_back(&hurdle);
    return false;
}

void Challenge_Hurdle::OnTrickFinished(Player&, const Player::Trick&, bool)
{
    for (const Ref<Hurdle>& hurdle : m_activeHurdles)
        if (hurdle)
            hurdle->HasPlayerPerformedTrick = true;
    // The last of them may complete the challenge, which then forgets its hurdles.
    for (size_t cleared = std::exchange(m_pendingTrickHurdles, {}).size(); cleared > 0; cleared--)
        IncrementCount();
}

} // namespace vantrel
