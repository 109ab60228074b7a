#include "scoring/challenges/PropChallenges.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/InteractionTrigger.h"
#include "threats/Collectable.h"
#include "threats/CollectableChain.h"
#include "threats/obstacles/BoostTrigger.h"
#include "threats/obstacles/DoorTrigger.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/ElectricityTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"
#include "world/life/Ghosts.h"
#include "world/life/RopeGuests.h"

namespace vantrel {

FIELDS(Challenge_Collect::CollectRequirements, collectableCategory, playerCategory, attachmentCategory,
       eitherMountOrAttachment, attracted, performTrick)
FIELDS(Challenge_Collect, collectRequirements)
FIELDS(Challenge_CollectChain::CollectChainRequirements, collectableCategory, chainCategory, playerCategory)
FIELDS(Challenge_CollectChain, collectChainRequirements)
FIELDS(Challenge_Destroy::DestroyRequirements, category, playerCategory)
FIELDS(Challenge_Destroy, destroyRequirements)
FIELDS(Challenge_PassThroughCave::PassThroughCaveRequirements, playerCategory)
FIELDS(Challenge_PassThroughCave, passThroughCaveRequirements)
FIELDS(Challenge_PassThroughDoor::PassThroughDoorRequirements, playerCategory, doorCategory)
FIELDS(Challenge_PassThroughDoor, passThroughDoorRequirements)
FIELDS(Challenge_TriggerDestroy::TriggerDestroyRequirements, triggerCategory, playerCategory)
FIELDS(Challenge_TriggerDestroy, triggerDestroyRequirements)
FIELDS(Challenge_TriggerEffect::TriggerEffectRequirements, effectCategory, playerCategory, attachmentCategory,
       eitherMountOrAttachment, performTrick)
FIELDS(Challenge_TriggerEffect, triggerEffectRequirements)
FIELDS(Challenge_TriggerPass::TriggerPassRequirements, interactionCategory, playerCategory, performTrick, ignitionLevel)
FIELDS(Challenge_TriggerPass, triggerPassRequirements)
FIELDS(Challenge_TriggerTumble::TriggerTumbleRequirements, interactionCategory, playerCategory)
FIELDS(Challenge_TriggerTumble, triggerTumbleRequirements)
FIELDS(Challenge_UseBoostTrigger::BoostTriggerRequirements, playerCategory, attachmentCategories, minIgnitionLevel,
       minTimeBetweenTriggers)
FIELDS(Challenge_UseBoostTrigger, boostTriggerRequirements)
FIELDS(Challenge_ZapCount::ZapRequirements, playerCategory, airChainCount)
FIELDS(Challenge_ZapCount, zapRequirements)
FIELDS(Challenge_SpawnGhost::SpawnGhostRequirements, playerCategories, ignitionLevel)
FIELDS(Challenge_SpawnGhost, spawnGhostRequirements)
FIELDS(Challenge_InteractRopeNPC)

void Challenge_Collect::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Collectable::OnPlayerCollect, [this](Player& player, Collectable& collectable) {
        const CollectRequirements& needed = collectRequirements;
        return Accepts(needed.collectableCategory, collectable.category) &&
               (!needed.attracted || collectable.IsAttractedToPlayer()) &&
               (!needed.performTrick || player.IsPerformingTrick()) &&
               CheckMountAndAttachment(player, needed.playerCategory, needed.attachmentCategory,
                                       needed.eitherMountOrAttachment);
    });
}

void Challenge_CollectChain::OnEnabled()
{
    Super::OnEnabled();
    CountOn(CollectableChain::ChainCollected,
            [this](Player& player, const std::string& collectableCategory, const std::string& chainCategory) {
                return Accepts(collectChainRequirements.collectableCategory, collectableCategory) &&
                       Accepts(collectChainRequirements.chainCategory, chainCategory) &&
                       CheckPlayerCategory(player, collectChainRequirements.playerCategory);
            });
}

void Challenge_Destroy::OnEnabled()
{
    Super::OnEnabled();
    CountOn(AvalancheDestroyable::DestroyedByPlayer, [this](AvalancheDestroyable& prop, Player& player) {
        return Accepts(destroyRequirements.category, prop.category) &&
               CheckPlayerCategory(player, destroyRequirements.playerCategory);
    });
}

void Challenge_PassThroughCave::OnFixedStep()
{
    Ref<Player> player = Player::Instance();
    bool isOnCorrectMount = player && CheckPlayerCategory(*player, passThroughCaveRequirements.playerCategory);
    if (player && IsInCave(*player)) {
        if (!std::exchange(m_wasInCave, true))
            m_wasOnCorrectMount = isOnCorrectMount;
        return;
    }
    m_wasInCave = false;
    if (std::exchange(m_wasOnCorrectMount, false) && isOnCorrectMount)
        IncrementCount();
}

void Challenge_PassThroughDoor::OnEnabled()
{
    Super::OnEnabled();
    CountOn(DoorTrigger::OnPlayerOpenDoor, [this](Player& player, DoorTrigger& door) {
        return HasRidden(MinDistance) && CheckPlayerCategory(player, passThroughDoorRequirements.playerCategory) &&
               Accepts(passThroughDoorRequirements.doorCategory, door.doorCategory);
    });
}

void Challenge_TriggerDestroy::OnEnabled()
{
    Super::OnEnabled();
    CountOn(DestroyTrigger::Triggered, [this](Player& player, DestroyTrigger& trigger) {
        return Accepts(triggerDestroyRequirements.triggerCategory, trigger.category) &&
               CheckPlayerCategory(player, triggerDestroyRequirements.playerCategory);
    });
}

void Challenge_TriggerEffect::OnEnabled()
{
    Super::OnEnabled();
    CountOn(EffectTrigger::OnPlayerTriggerEffect,
            [this](Player& player, EffectTrigger& trigger) { return Fits(player, trigger.effectCategory); });
    CountOn(MultiEffectTrigger::PlayerTriggeredMultiEffect,
            [this](Player& player, MultiEffectTrigger& trigger) { return Fits(player, trigger.category); });
}

bool Challenge_TriggerEffect::Fits(const Player& player, const std::string& category) const
{
    const TriggerEffectRequirements& needed = triggerEffectRequirements;
    return Accepts(needed.effectCategory, category) && (!needed.performTrick || player.IsPerformingTrick()) &&
           CheckMountAndAttachment(player, needed.playerCategory, needed.attachmentCategory,
                                   needed.eitherMountOrAttachment);
}

void Challenge_TriggerPass::OnEnabled()
{
    Super::OnEnabled();
    CountOn(InteractionTrigger::Passed, [this](InteractionTrigger& trigger, Player& player) {
        const TriggerPassRequirements& needed = triggerPassRequirements;
        return Accepts(needed.interactionCategory, trigger.category) &&
               CheckPlayerCategory(player, needed.playerCategory) &&
               (!needed.performTrick || player.IsPerformingTrick()) && player.IgnitionLevel() >= needed.ignitionLevel;
    });
}

void Challenge_TriggerTumble::OnEnabled()
{
    Super::OnEnabled();
    CountOn(InteractionTrigger::Tumbled, [this](InteractionTrigger& trigger, Player& player) {
        return Accepts(triggerTumbleRequirements.interactionCategory, trigger.category) &&
               CheckPlayerCategory(player, triggerTumbleRequirements.playerCategory);
    });
}

void Challenge_UseBoostTrigger::OnEnabled()
{
    Super::OnEnabled();
    m_lastTriggerTime = 0;
    Listen(BoostTrigger::Boosted, &Challenge_UseBoostTrigger::OnBoosted);
}

void Challenge_UseBoostTrigger::OnBoosted()
{
    const BoostTriggerRequirements& needed = boostTriggerRequirements;
    Ref<Player> player = Player::Instance();
    if (!player || !CheckPlayerCategory(*player, needed.playerCategory))
        return;
    const FlamePowerup* flame = player->GetFlamePowerup();
    if ((flame ? flame->IgnitionLevel() : Player::Level::None) < needed.minIgnitionLevel ||
        !CheckAttachmentCategories(*player, needed.attachmentCategories) ||
        (m_lastTriggerTime != 0 && Time::Now() < m_lastTriggerTime + needed.minTimeBetweenTriggers))
        return;
    m_lastTriggerTime = Time::Now();
    IncrementCount();
}

std::string Challenge_ZapCount::FindFault() const
{
    std::string fault = FaultOfTarget("airChainCount", zapRequirements.airChainCount);
    return fault.empty() ? Super::FindFault() : fault;
}

void Challenge_ZapCount::OnEnabled()
{
    Super::OnEnabled();
    m_airChainCount = 0;
    m_prevTrigger = nullptr;
    Listen(Player::Collided, [this](Player&, const Actor::ContactInfo&) { m_airChainCount = 0; });
    Listen(FXElectricityArc::PlayerZapBegin, &Challenge_ZapCount::OnPlayerZapBegin);
    Listen(ElectricityTrigger::Disabled, &Challenge_ZapCount::OnTriggerDisabled);
}

void Challenge_ZapCount::OnPlayerZapBegin(Player& player, ElectricityTrigger* trigger)
{
    if (m_prevTrigger && m_prevTrigger == trigger)
        return;
    m_prevTrigger = trigger;
    if (++m_airChainCount < zapRequirements.airChainCount ||
        !CheckPlayerCategory(player, zapRequirements.playerCategory))
        return;
    m_airChainCount = 0;
    IncrementCount();
}

void Challenge_ZapCount::OnTriggerDisabled(ElectricityTrigger& trigger)
{
    if (m_prevTrigger == &trigger)
        m_prevTrigger = nullptr;
}

void Challenge_SpawnGhost::OnEnabled()
{
    Super::OnEnabled();
    CountOn(GhostSpawner::Spawned, [this] {
        Ref<Player> player = Player::Instance();
        return player && CheckPlayerCategories(*player, spawnGhostRequirements.playerCategories) &&
               player->IgnitionLevel() >= spawnGhostRequirements.ignitionLevel;
    });
}

void Challenge_InteractRopeNPC::OnEnabled()
{
    Super::OnEnabled();
    CountOn(RopeNPC::PlayerInteracted, [] { return true; });
}

} // namespace vantrel
