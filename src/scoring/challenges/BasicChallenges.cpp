#include "scoring/challenges/BasicChallenges.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "world/life/GhostBehaviour.h"

namespace vantrel {

FIELDS(Challenge_Count::CountRequirements, persistentMode, count)
FIELDS(Challenge_Count, countRequirements)
FIELDS(Challenge_Time::TimeRequirements, time, persistentMode)
FIELDS(Challenge_Time, timeRequirements)
FIELDS(Challenge_Distance::DistanceRequirements, distance, persistentMode, travelMode, groundLayerMask, physicsMaterial,
       playerCategory, attachmentCategory, attachmentCount, maxAttachmentCount, followerCount, frozen, resetOnMount,
       resetOnBurn, ghostCount)
FIELDS(Challenge_Distance, distanceRequirements)
FIELDS(Challenge_Depth::DepthRequirements, depth, playerCategory, attachmentCategory, frozen, resetOnMount)
FIELDS(Challenge_Depth, depthRequirements)
FIELDS(Challenge_Height::HeightRequirements, height, playerCategory)
FIELDS(Challenge_Height, heightRequirements)

std::string Challenge_Count::FindFault() const { return FaultOfTarget("count", countRequirements.count); }
std::string Challenge_Time::FindFault() const { return FaultOfTarget("time", timeRequirements.time); }
std::string Challenge_Distance::FindFault() const { return FaultOfTarget("distance", distanceRequirements.distance); }
std::string Challenge_Depth::FindFault() const { return FaultOfTarget("depth", depthRequirements.depth); }
std::string Challenge_Height::FindFault() const { return FaultOfTarget("height", heightRequirements.height); }

void Challenge_Count::OnLoad()
{
    m_bestCount = StoredValue();
    m_count = countRequirements.persistentMode == PersistentMode::MultipleRuns ? m_bestCount : 0;
}

void Challenge_Count::IncrementCount(int amount)
{
    if (m_count >= countRequirements.count)
        return;
    m_count += amount;
    m_bestCount = std::max(m_bestCount, m_count);
    OnChallengeIncrement.Raise(*this);
    if (m_count >= countRequirements.count)
        Complete();
    else
        Save();
}

void Challenge_Time::OnLoad()
{
    m_bestTime = float(StoredValue());
    m_currentTime = timeRequirements.persistentMode == PersistentMode::MultipleRuns ? m_bestTime : 0;
}

void Challenge_Time::Increment(float amount)
{
    m_currentTime += amount;
    if (m_currentTime >= float(timeRequirements.time)) {
        m_bestTime = float(timeRequirements.time);
        Complete();
    } else {
        m_bestTime = std::max(m_bestTime, m_currentTime);
        Save();
    }
}

void Challenge_Distance::OnLoad()
{
    m_bestDistance = float(StoredValue());
    m_lastPositionValid = false;
    m_currentDistance = distanceRequirements.persistentMode == PersistentMode::MultipleRuns ? m_bestDistance : 0;
}

void Challenge_Distance::OnEnabled()
{
    Super::OnEnabled();
    if (distanceRequirements.resetOnMount)
        Listen(Player::Mounted, &Challenge_Distance::OnMount);
    if (distanceRequirements.resetOnBurn)
        Listen(Player::Burned, &Challenge_Distance::OnBurned);
}

void Challenge_Distance::OnFixedStep()
{
    Ref<Player> player = Player::Instance();
    if (!player || !IsTravelling(*player))
        ClearDistance();
    else if (player->IsCaught())
        // Once caught, the hero is carried on by the threat, and that doesn't count. After a second chance he goes on
        // from what he had.
        m_lastPositionValid = false;
    else
        IncrementDistance(player->GetTransform().WorldPosition());
}

bool Challenge_Distance::IsTravelling(Player& player) const
{
    const DistanceRequirements& needed = distanceRequirements;
    int attachmentCount = player.GetAttachmentCount();
    if (!Accepts(needed.playerCategory, player.category) ||
        !CheckAttachmentCategory(player, needed.attachmentCategory) || attachmentCount < needed.attachmentCount ||
        (needed.maxAttachmentCount >= 0 && attachmentCount > needed.maxAttachmentCount) ||
        int(player.Followers().size()) < needed.followerCount || (needed.frozen && !player.IsFrozen()) ||
        int(GhostBehaviour::Instances().size()) < needed.ghostCount)
        return false;

    bool isOnGround = player.GetActor().OnGround();
    Vec3 position = player.GetTransform().WorldPosition();
    PhysicsManager& physics = *PhysicsManager::Instance();
    switch (needed.travelMode) {
    case TravelMode::Any: return true;
    case TravelMode::Ground: return isOnGround && IsOnRightGround(player);
    case TravelMode::Air: return !isOnGround || !IsOnRightGround(player);
    case TravelMode::InsideCave: return physics.IsPointInCave(position.XY());
    case TravelMode::AboveCave: return physics.IsPointAboveCave(position);
    case TravelMode::AirInsideCave: return !isOnGround && physics.IsPointInCave(position.XY());
    }
    return false;
}

bool Challenge_Distance::IsOnRightGround(Player& player) const
{
    const Actor& actor = player.GetActor();
    Collider2D* ground = actor.LastGroundContactCollider();
    return ground && distanceRequirements.groundLayerMask.Contains(ground->GetObject().Layer()) &&
           (!distanceRequirements.physicsMaterial ||
            actor.LastGroundContactMaterial() == distanceRequirements.physicsMaterial);
}

// The first step after a break only marks the place.
void Challenge_Distance::IncrementDistance(Vec3 position)
{
    bool isFirst = !std::exchange(m_lastPositionValid, true);
    float way = Distance(std::exchange(m_lastPosition, position), position);
    if (isFirst)
        return;
    m_currentDistance += way;
    if (m_currentDistance >= float(distanceRequirements.distance)) {
        m_bestDistance = float(distanceRequirements.distance);
        Complete();
    } else {
        Save();
    }
}

void Challenge_Distance::ClearDistance()
{
    m_lastPositionValid = false;
    if (distanceRequirements.persistentMode != PersistentMode::None)
        return;
    m_bestDistance = std::max(m_bestDistance, m_currentDistance);
    m_currentDistance = 0;
}

int Challenge_Depth::SavedValue() const { return SaveGameManager::GetProperty(Name()); }
void Challenge_Depth::SaveValue(int value) { SaveGameManager::SetProperty(Name(), value); }

void Challenge_Depth::OnComplete()
{
    m_bestDepth = std::max(m_bestDepth, float(depthRequirements.depth));
    // With hideRepeatProgress what is less than the player's best isn't shown.
    m_currentDepth = m_bestDepth;
}

void Challenge_Depth::OnEnabled()
{
    Super::OnEnabled();
    if (depthRequirements.resetOnMount)
        Listen(Player::Mounted, &Challenge_Depth::OnMount);
}

void Challenge_Depth::OnFixedStep()
{
    Ref<Player> player = Player::Instance();
    bool isDiving = player && CheckPlayerCategory(*player, depthRequirements.playerCategory) &&
                    CheckAttachmentCategory(*player, depthRequirements.attachmentCategory) &&
                    (!depthRequirements.frozen || player->IsFrozen());
    m_currentDepth = isDiving ? player->GetActor().LastWaterDepth() : 0;
    if (m_currentDepth <= m_bestDepth)
        return;
    m_bestDepth = m_currentDepth;
    if (m_bestDepth >= float(depthRequirements.depth))
        Complete();
    else
        Save();
}

void Challenge_Height::OnFixedStep()
{
    Ref<Player> player = Player::Instance();
    m_currentHeight = 0;
    // Over a gap without a ground nobody knows how high the hero is.
    if (player && CheckPlayerCategory(*player, heightRequirements.playerCategory) &&
        player->GetActor().LastGroundRaycastResult().collider)
        m_currentHeight = player->GetActor().HeightAboveGround();
    if (m_currentHeight <= m_bestHeight)
        return;
    m_bestHeight = m_currentHeight;
    if (m_bestHeight >= float(heightRequirements.height))
        Complete();
    else
        Save();
}

} // namespace vantrel
