#include "threats/Collectable.h"

#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "threats/CollectableChain.h"
#include "threats/CollectableManager.h"

namespace vantrel {

FIELDS(Collectable, category, requiredOnlineFlag, attractSpeed, affectedByMagnet, collectEffect)
FIELDS(Collectable_Coin, coinCount)
FIELDS(Collectable_EasterEgg)
FIELDS(Collectable_Token, tokenCount)
FIELDS(Collectable_Point)
FIELDS(Collectable_RandomPowerup)
FIELDS(Collectable_Time, time)
FIELDS(Collectable_TrickShot)

CollectableChain* Collectable::Chain() const { return m_chain; }
void Collectable::SetChain(CollectableChain* chain) { m_chain = chain; }

bool Collectable::CanSpawn() const
{
    return requiredOnlineFlag.empty() || (*IsFlagActive && (*IsFlagActive)(requiredOnlineFlag));
}

void Collectable::OnCreated() { m_collider = GetComponent<Collider2D>(); }

void Collectable::OnEnabled()
{
    m_chain = nullptr;
    m_disallowCollect = false;
    m_isAttractedToPlayer = false;
    if (m_collider)
        m_collider->SetEnabled(true);
}

void Collectable::OnTriggerEnter(Collider2D& other)
{
    Player* player = m_disallowCollect ? nullptr : other.GetComponent<Player>();
    if (player && !player->IsCaught())
        Collect(*player);
}

void Collectable::Collect(Player& player)
{
    Pool::Spawn(collectEffect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    OnCollect(player);
    OnPlayerCollect.Raise(player, *this);
    if (m_chain)
        m_chain->OnPlayerCollect(player, *this);
    Pool::Despawn(this);
}

void Collectable::AttractToPlayer()
{
    m_disallowCollect = false;
    m_isAttractedToPlayer = true;
    if (m_collider)
        m_collider->SetEnabled(false);
}

void Collectable::OnLateFrame()
{
    Player* player = m_isAttractedToPlayer ? Player::Instance() : nullptr;
    if (!player)
        return;
    Vec3 position = GetTransform().WorldPosition();
    Vec2 way = (player->GetTransform().WorldPosition() - position).XY();
    float distance = way.Length();
    if (distance == 0)
        return;
    Vec2 direction = way / distance;
    float flight = std::max(0.0f, Dot(direction, player->GetActor().Velocity()));
    float step = (flight + attractSpeed) * Time::Delta();
    if (step >= distance)
        Collect(*player);
    else
        GetTransform().SetWorldPosition(position + Vec3(direction * step));
}

void Collectable::OnDespawn()
{
    if (m_chain)
        m_chain->OnCollectableDespawn(*this);
}

void Collectable_EasterEgg::OnCollect(Player& player)
{
    Super::OnCollect(player);
    EasterEggCollected.Raise();
}

void Collectable_RandomPowerup::OnCollect(Player&) { Collected.Raise(*this); }

static constexpr const char* DisabledKey = "disable_automatic_photos";

bool Collectable_TrickShot::AreDisabled() { return Preferences::GetInt(DisabledKey) == 1; }

void Collectable_TrickShot::SetAreDisabled(bool disabled)
{
    Preferences::SetInt(DisabledKey, disabled);
    if (CollectableManager* manager = CollectableManager::Instance())
        manager->RefreshCanSpawnStates();
}

bool Collectable_TrickShot::CanSpawn() const { return Super::CanSpawn() && !AreDisabled(); }

} // namespace vantrel
