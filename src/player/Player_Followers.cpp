// Leaders, and those who come along their trail.
#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "player/Follower.h"
#include "player/Player.h"
#include "player/PlayerManager.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

void Player::PushFollowers(const FollowerList& followers)
{
    if (m_followers.empty() && !followers.empty())
        m_harnessNode = model ? model->FindNode("harness", false) : &GetTransform();
    m_followers.insert(m_followers.end(), followers.begin(), followers.end());
}

Player* Player::TryFollow(InteractionTrigger& interactionTrigger, const Transform& sourceTransform)
{
    if (m_life.isMounting || m_life.attachTimer > 0)
        return nullptr;
    for (const Ref<Player>& leaderPrefab : interactionTrigger.followConfig.leaderPrefabs)
        if (Player* leader = TryFollow(leaderPrefab, sourceTransform)) {
            leader->SendVOEvent(VOEvent::Mount);
            return leader;
        }
    return nullptr;
}

Player* Player::TryFollow(Player* leaderPrefab, const Transform& sourceTransform)
{
    const auto& allowed = followSettings.allowedLeaders;
    if (!followSettings.followerPrefab || !leaderPrefab || !Contains(allowed, Ref<Player>(leaderPrefab)) ||
        !PlayerManager::CanReplace(*this, leaderPrefab))
        return nullptr;
    // The old body becomes the first one behind.
    Vec3 position = GetTransform().WorldPosition();
    Ref<Follower> first = Pool::Spawn(followSettings.followerPrefab.Get(), position, GetTransform().WorldRotation());
    // The leader's trail begins where the hero is seen, a little behind his body. A place ahead of that would lead his
    // followers back and forth.
    Vec3 seenAt = position + Vec3(GetActor().GetRigidbody().DrawnBehind());
    ChangeOfBody change(*this);
    change.followers = PopFollowers();
    change.followers.insert(change.followers.begin(), first);
    Player* leader = change.To(leaderPrefab, sourceTransform.WorldPosition(), sourceTransform.WorldRotation(),
                               GetActor().Velocity(), IgnitionLevel());

    // A leader that begins behind the hero's old body can't have the last metres of its trail: they would lead the
    // followers back and forth, and turn them over.
    Vec3 begin = leader->GetTransform().WorldPosition() + Vec3(leader->GetActor().GetRigidbody().DrawnBehind());
    bool isBehind = begin.x < seenAt.x;
    float trailEnd = isBehind ? begin.x - 2 * std::abs(seenAt.y - begin.y) : Infinity;
    if (first)
        first->BeginAt(isBehind ? 0 : Distance(leader->GetTransform().WorldPosition(), position));
    for (const Ref<Follower>& follower : change.followers)
        if (follower && isBehind)
            follower->ChangeTrail(follower == first ? seenAt : follower->GetTransform().WorldPosition());
    int room = int(leader->m_positionHistory.size()) - 1;
    for (int age = std::min(room, m_life.positionHistoryCount) - 1; age >= 0; age--)
        if (HistoryPosition(age).x < trailEnd)
            leader->AddPositionToHistory(HistoryPosition(age));
    if (!isBehind)
        leader->AddPositionToHistory(seenAt);

    leader->GetActor().ForceInitialStep();
    LeaderFollowed.Raise(*leader);
    return leader;
}

Player* Player::TryLoseLeader()
{
    Ref<Follower> first = m_followers.empty() ? nullptr : m_followers[0];
    if (!first || !PlayerManager::CanReplace(*this, first->leaderPrefab))
        return nullptr;
    PlaceFollowers();
    ChangeOfBody change(*this);
    change.followers = PopFollowers();
    change.followers.erase(change.followers.begin());
    OnDespawnAsLeader();
    Player* newPlayer = change.To(first->leaderPrefab, first->GetTransform().WorldPosition(),
                                  first->GetTransform().WorldRotation(), GetActor().Velocity(), Level::None);
    SendVOEvent(VOEvent::Detach, newPlayer->VO());
    Pool::Despawn(first.Get());
    newPlayer->m_life.attachTimer = attachmentSettings.reattachDelay;
    newPlayer->m_life.invulnerabilityTimer = attachmentSettings.reattachDelay;
    newPlayer->GetActor().ForceInitialStep();
    return newPlayer;
}

void Player::DropAllFollowers()
{
    for (const Ref<Follower>& follower : PopFollowers())
        if (follower) {
            const Transform& place = follower->GetTransform();
            Pool::Spawn(follower->detachedPrefab.Get(), place.WorldPosition(), place.WorldRotation());
            Pool::Despawn(follower.Get());
        }
}

void Player::AddPositionToHistory(Vec3 position)
{
    int length = int(m_positionHistory.size());
    if (length == 0)
        return;
    m_life.positionHistoryIndex = (m_life.positionHistoryIndex + 1) % length;
    m_positionHistory[size_t(m_life.positionHistoryIndex)] = position;
    m_life.positionHistoryCount = std::min(m_life.positionHistoryCount + 1, length);
}

Vec3 Player::HistoryPosition(int age) const
{
    int length = int(m_positionHistory.size());
    return m_positionHistory[size_t((m_life.positionHistoryIndex - age + length) % length)];
}

void Player::OnLocationOriginChanged(Vec3 offset)
{
    for (Vec3& position : m_positionHistory)
        position += offset;
}

void Player::UpdatePositionHistory()
{
    int length = int(m_positionHistory.size());
    if (length == 0)
        return;
    Vec3 position = GetTransform().WorldPosition();
    if (m_life.positionHistoryCount == 0) {
        // The trail of a new leader runs through the followers that it has already.
        int known = std::min(int(m_followers.size()), length - 1);
        for (int i = known - 1; i >= 0; i--)
            if (const Ref<Follower>& follower = m_followers[size_t(i)])
                AddPositionToHistory(follower->GetTransform().WorldPosition());
        AddPositionToHistory(position);
    } else if (Distance(position, HistoryPosition(0)) >= followSettings.minPositionHistorySeparation) {
        AddPositionToHistory(position);
    }
    PlaceFollowers();
}

// Each at its distance behind the one before it, exactly where the leader went. Within a step they are still where the
// last frame showed them: a hero who begins there would stand still for a frame.
void Player::PlaceFollowers()
{
    Vec3 current = GetTransform().WorldPosition();
    int age = 0;
    Transform* harness = m_harnessNode;
    for (const Ref<Follower>& follower : m_followers) {
        if (!follower)
            continue;
        float walked = 0;
        for (; age < m_life.positionHistoryCount; age++) {
            Vec3 next = HistoryPosition(age);
            float distance = Distance(current, next);
            if (distance > 0 && walked + distance >= follower->CurrentDistance()) {
                Vec3 ahead = (current - next) / distance;
                current = Lerp(current, next, std::max(0.0f, (follower->CurrentDistance() - walked) / distance));
                follower->PlaceAt(current, GeometryUtils::QuaternionFromUp(-GeometryUtils::RotateRight(ahead.XY())),
                                  Vec3(GetActor().Velocity()) * Time::Delta());
                break;
            }
            walked += distance;
            current = next;
        }
        follower->RunAs(GetActor());
        // The harness between two of them is stretched from one to the other.
        Transform* own = follower->HarnessNode();
        if (harness && own) {
            Vec3 way = own->WorldPosition() - harness->WorldPosition();
            float size = harness->Parent() ? harness->Parent()->WorldScale().z : 1;
            harness->SetScale({harness->Scale().x, harness->Scale().y, size > 0 ? way.Length() / size : 0});
            if (way.Length() > 0)
                harness->LookAt(own->WorldPosition());
        }
        harness = own;
    }
}

} // namespace vantrel
