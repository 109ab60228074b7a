#include "missions/modifiers/FireModifiers.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "player/Actor_Skier.h"
#include "player/PlayerManager.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/InteractionTrigger.h"
#include "world/life/GhostBehaviour.h"

namespace vantrel {

FIELDS(Modifier_PlayerFlameMaxSpeed, yellowSpeedToAdd, redSpeedToAdd, blueSpeedToAdd)
FIELDS(Modifier_PlayerFlameMinSpeed)
FIELDS(Modifier_PlayerFlameDuration, level, durationToAdd)
FIELDS(Modifier_PlayerBurnIgnite)
FIELDS(Modifier_PlayerBurnImmunity)
FIELDS(Modifier_PlayerAbortCollisionIgnite, collisionCategory, minLevel)
FIELDS(Modifier_PlayerSlideIgnite, collisionCategory, minLevel)
FIELDS(Modifier_PlayerTriggerTrickIgnite, interactionTriggerCategory, ignitionLevel, stuntPoints, stuntDescription)
FIELDS(Modifier_PlayerDismountIgnite, dismountPlayerCategory, ignitionLevel, extraKickVelocity)
FIELDS(Modifier_PlayerSpawnGhostIgnite, minLevel)
FIELDS(Modifier_Ignition, ignitionLevel)
FIELDS(Modifier_PlayerFlameDelay, playerCategories, level, delayToAdd)

using Level = FlamePowerup::Level;

ModifiableFloat* Modifier_PlayerFlameMaxSpeed::SpeedOf(Player& player) const
{
    return &player.GetActor().basePhysics.maxSpeed;
}

ModifiableFloat* Modifier_PlayerFlameMinSpeed::SpeedOf(Player& player) const
{
    auto* skier = player.GetActor().As<Actor_Skier>();
    return skier ? &skier->groundPhysics.minSpeed : nullptr;
}

void Modifier_PlayerFlameMaxSpeed::Hook(Player& player, bool on)
{
    if (ModifiableFloat* speed = SpeedOf(player))
        Super::Hook(speed->addCallback, this, &Modifier_PlayerFlameMaxSpeed::ModifySpeed, on);
}

void Modifier_PlayerFlameMaxSpeed::ModifySpeed(float& value)
{
    Ref<Player> player = Player::Instance();
    switch (player ? player->IgnitionLevel() : Level::None) {
    case Level::None: return;
    case Level::Yellow: value += yellowSpeedToAdd; return;
    case Level::Red: value += redSpeedToAdd; return;
    case Level::Blue:
    case Level::SuperBlue: value += blueSpeedToAdd; return;
    }
}

void Modifier_PlayerFlameDuration::Hook(Player& player, bool on)
{
    FlamePowerup* powerup = player.GetFlamePowerup();
    if (FlamePowerup::Flame* flame = powerup ? powerup->GetFlame(level) : nullptr)
        Super::Hook(flame->duration.addCallback, this, &Modifier_PlayerFlameDuration::ModifyDuration, on);
}

void Modifier_PlayerBurnIgnite::Hook(Player& player, bool on)
{
    Super::Hook(player.burnSettings.igniteOnBurn.callback, this, &Modifier_PlayerBurnIgnite::ModifyIgniteOnBurn, on);
}

void Modifier_PlayerBurnImmunity::Hook(Player& player, bool on)
{
    Super::Hook(player.GetActor().burnSettings.immuneToBurn.callback, this,
                &Modifier_PlayerBurnImmunity::ModifyImmuneToBurn, on);
}

void Modifier_PlayerAbortCollisionIgnite::HearEvents(bool on)
{
    if (on)
        Listen(Player::AbortedCollision, &Modifier_PlayerAbortCollisionIgnite::OnAbortedCollision);
    else
        Unlisten(Player::AbortedCollision, &Modifier_PlayerAbortCollisionIgnite::OnAbortedCollision);
}

void Modifier_PlayerAbortCollisionIgnite::OnAbortedCollision(Player& player, CollisionHandler& handler)
{
    if (handler.category == collisionCategory)
        player.Ignite(minLevel);
}

void Modifier_PlayerSlideIgnite::HearEvents(bool on)
{
    if (on) {
        m_isSliding = false;
        Listen(Player::Collided, &Modifier_PlayerSlideIgnite::OnCollided);
        Listen(Player::LeftGround, &Modifier_PlayerSlideIgnite::OnLeftGround);
    } else {
        Unlisten(Player::Collided, &Modifier_PlayerSlideIgnite::OnCollided);
        Unlisten(Player::LeftGround, &Modifier_PlayerSlideIgnite::OnLeftGround);
    }
}

void Modifier_PlayerSlideIgnite::OnCollided(Player&, const Actor::ContactInfo& contact)
{
    if (contact.collisionHandler && contact.collisionHandler->category == collisionCategory)
        m_isSliding = true;
}

void Modifier_PlayerSlideIgnite::OnLeftGround(Player& player)
{
    if (std::exchange(m_isSliding, false))
        player.Ignite(minLevel);
}

void Modifier_PlayerTriggerTrickIgnite::HearEvents(bool on)
{
    if (on)
        Listen(InteractionTrigger::Passed, &Modifier_PlayerTriggerTrickIgnite::OnPassed);
    else
        Unlisten(InteractionTrigger::Passed, &Modifier_PlayerTriggerTrickIgnite::OnPassed);
}

void Modifier_PlayerTriggerTrickIgnite::OnPassed(InteractionTrigger& trigger, Player& player)
{
    if (trigger.category != interactionTriggerCategory || !player.IsPerformingTrick())
        return;
    player.Ignite(ignitionLevel);
    if (StuntManager* stunts = StuntManager::Instance())
        stunts->AddScore(stuntPoints, stuntDescription, 1, ignitionLevel != Level::None);
}

void Modifier_PlayerDismountIgnite::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::Dismounted, &Modifier_PlayerDismountIgnite::OnDismounted);
}

void Modifier_PlayerDismountIgnite::OnDismounted(Player& previousPlayer, Player& player)
{
    if (!Contains(dismountPlayerCategory, previousPlayer.category) || !ShouldModifyPlayer(player))
        return;
    player.Ignite(ignitionLevel);
    player.GetActor().SetVelocity(player.GetActor().Velocity() + extraKickVelocity);
}

void Modifier_PlayerSpawnGhostIgnite::OnEnabled()
{
    Super::OnEnabled();
    Listen(GhostBehaviour::GhostSpawned, &Modifier_PlayerSpawnGhostIgnite::OnGhostSpawned);
}

void Modifier_PlayerSpawnGhostIgnite::OnGhostSpawned(GhostBehaviour&)
{
    Ref<Player> player = Player::Instance();
    if (player && ShouldModifyPlayer(*player))
        player->Ignite(minLevel);
}

// An equipped item keeps this modifier over many runs. A new run has begun when there is a body that follows no other.
void Modifier_Ignition::OnEnabled()
{
    m_hasTriggered = false;
    Listen(PlayerManager::PlayerAdded, [this](Player&, Player* oldPlayer) {
        if (!oldPlayer)
            m_hasTriggered = false;
    });
}

void Modifier_Ignition::OnFrame()
{
    Ref<Player> player = Player::Instance();
    if (m_hasTriggered || !player)
        return;
    m_hasTriggered = true;
    player->Ignite(ignitionLevel);
}

Stunt_Glide::GlideLevel* Modifier_PlayerFlameDelay::GetGlideLevel(const std::string& playerCategory) const
{
    if (!Stunt_Glide::Instance())
        return nullptr;
    for (Stunt_Glide::GlideDescriptor& descriptor : Stunt_Glide::Instance()->descriptors)
        if (descriptor.category == playerCategory)
            return size_t(level) < descriptor.glideLevels.size() ? &descriptor.glideLevels[size_t(level)] : nullptr;
    return nullptr;
}

void Modifier_PlayerFlameDelay::OnEnabled()
{
    for (const std::string& category : playerCategories)
        if (Stunt_Glide::GlideLevel* glide = GetGlideLevel(category))
            glide->minGlideDuration.addCallback.Add(this, &Modifier_PlayerFlameDelay::ModifyGlideDelay);
}

// At the end of the game the stunt may have gone first.
void Modifier_PlayerFlameDelay::OnDisabled()
{
    for (const std::string& category : playerCategories)
        if (Stunt_Glide::GlideLevel* glide = GetGlideLevel(category))
            glide->minGlideDuration.addCallback.Remove(this, &Modifier_PlayerFlameDelay::ModifyGlideDelay);
}

} // namespace vantrel
