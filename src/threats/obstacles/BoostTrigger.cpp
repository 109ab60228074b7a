#include "threats/obstacles/BoostTrigger.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"

namespace vantrel {

FIELDS(BoostTrigger, ignitionLevel, contactTimeBeforeBoost, timeBetweenBoosts)
FIELDS(BurnTrigger, contactTimeBeforeBurn)

void BoostTrigger::OnEnabled()
{
    m_state = {};
    Listen(PlayerManager::PlayerRemoved, &BoostTrigger::OnPlayerRemoved);
}

void BoostTrigger::CollisionEnter(Actor& actor, const Actor::ContactInfo& contact)
{
    Super::CollisionEnter(actor, contact);
    if (auto* player = actor.GetComponent<Player>()) {
        m_state.collidedPlayer = player;
        m_state.collisionStartTime = Time::Now();
    }
}

void BoostTrigger::CollisionStay(Actor& actor, const Actor::ContactInfo& contact)
{
    Super::CollisionStay(actor, contact);
    if (auto* player = actor.GetComponent<Player>())
        m_state.collidedPlayer = player;
}

void BoostTrigger::OnFixedStep()
{
    // Contacts are told after each step: a player who is still on it is set again by then.
    Ref<Player> player = std::exchange(m_state.collidedPlayer, nullptr);
    double now = Time::Now();
    if (!player || player->IsCaught() || now < m_state.collisionStartTime + contactTimeBeforeBoost ||
        now < m_state.lastBoostTime + timeBetweenBoosts)
        return;
    m_state.lastBoostTime = now;
    player->Ignite(ignitionLevel);
    Boosted.Raise();
}

void BurnTrigger::CollisionEnter(Actor& actor, const Actor::ContactInfo& contact)
{
    Super::CollisionEnter(actor, contact);
    uint64_t serial = Pool::SpawnSerial(&actor.GetObject());
    if (std::none_of(m_collidingActors.begin(), m_collidingActors.end(),
                     [&](const CollidingActor& one) { return one.actor == &actor && one.spawnSerial == serial; }))
        m_collidingActors.push_back({Time::Now(), &actor, serial});
}

void BurnTrigger::OnFixedStep()
{
    for (size_t i = 0; i < m_collidingActors.size();) {
        CollidingActor one = m_collidingActors[i];
        bool isThere = one.actor && Pool::SpawnSerial(&one.actor->GetObject()) == one.spawnSerial;
        if (isThere && Time::Now() < one.collisionStartTime + contactTimeBeforeBurn) {
            i++;
            continue;
        }
        m_collidingActors.erase(m_collidingActors.begin() + std::ptrdiff_t(i));
        if (isThere)
            one.actor->Burn();
    }
}

} // namespace vantrel
