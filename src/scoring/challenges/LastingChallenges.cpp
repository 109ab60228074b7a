#include "scoring/challenges/LastingChallenges.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "player/Actor_Snowball.h"
#include "player/Player_Snowball.h"
#include "player/Player_Tumble.h"
#include "player/contacts/Hazard.h"
#include "threats/Collectable.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"

namespace vantrel {

FIELDS(Challenge_AvoidHazards, hazardCategories, requireDamageDone)
FIELDS(Challenge_AvoidMounts, desiredCategory)
FIELDS(Challenge_TravelTime, playerCategory, resetOnCategoryMismatch, minIgnitionLevel)
FIELDS(Challenge_TumbleTime)
FIELDS(Challenge_ZapTime::ZapRequirements, playerCategory, resetOnZapEnd)
FIELDS(Challenge_ZapTime, zapRequirements)
FIELDS(Challenge_AvoidCollect, collectableCategories)
FIELDS(Challenge_AvoidTriggerEffect, effectCategories)
FIELDS(Challenge_NoInputDistance)
FIELDS(Challenge_GrowSnowball::GrowRequirements, category, targetGrowthPercent)
FIELDS(Challenge_GrowSnowball, growRequirements)

void Challenge_AvoidHazards::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::HitHazard, [this](Player&, Hazard& hazard, const Player::HitHazardInfo& info) {
        if ((!requireDamageDone || info.wasDamageDone) && Contains(hazardCategories, hazard.category))
            ResetTime();
    });
}

void Challenge_AvoidHazards::OnFrame()
{
    Super::OnFrame();
    // After a catch the hero meets no more hazards, so that time isn't earned.
    Ref<Player> player = Player::Instance();
    if (!player || !player->IsCaught())
        Increment(Time::Delta());
}

void Challenge_AvoidMounts::OnFrame()
{
    Super::OnFrame();
    Ref<Player> player = Player::Instance();
    if (player && player->category == desiredCategory)
        Increment(Time::Delta());
    else
        ResetTime();
}

void Challenge_TravelTime::OnFrame()
{
    Super::OnFrame();
    Ref<Player> player = Player::Instance();
    if (player && player->category == playerCategory && player->IgnitionLevel() >= minIgnitionLevel)
        Increment(Time::Delta());
    else if (resetOnCategoryMismatch)
        ResetTime();
}

void Challenge_TumbleTime::OnFrame()
{
    Super::OnFrame();
    Ref<Player> player = Player::Instance();
    auto* tumbling = player ? player->As<Player_Tumble>() : nullptr;
    if (tumbling && tumbling->IsTumbling())
        Increment(Time::Delta());
}

void Challenge_ZapTime::OnEnabled()
{
    Super::OnEnabled();
    m_currentZappedPlayer = nullptr;
    Listen(FXElectricityArc::PlayerZapBegin, &Challenge_ZapTime::OnPlayerZapBegin);
    Listen(FXElectricityArc::PlayerZapEnd, &Challenge_ZapTime::OnPlayerZapEnd);
}

void Challenge_ZapTime::OnPlayerZapEnd(Player& player, ElectricityTrigger*)
{
    if (m_currentZappedPlayer == &player)
        m_currentZappedPlayer = nullptr;
}

void Challenge_ZapTime::OnFrame()
{
    Super::OnFrame();
    if (m_currentZappedPlayer && m_currentZappedPlayer == Player::Instance() &&
        CheckPlayerCategory(*m_currentZappedPlayer, zapRequirements.playerCategory))
        Increment(Time::Delta());
    else if (zapRequirements.resetOnZapEnd)
        ResetTime();
}

void Challenge_AvoidCollect::OnEnabled()
{
    Super::OnEnabled();
    Listen(Collectable::OnPlayerCollect, [this](Player&, Collectable& collectable) {
        if (Contains(collectableCategories, collectable.category))
            ClearDistance();
    });
}

void Challenge_AvoidTriggerEffect::OnEnabled()
{
    Super::OnEnabled();
    Listen(EffectTrigger::OnPlayerTriggerEffect, [this](Player&, EffectTrigger& trigger) {
        if (Contains(effectCategories, trigger.effectCategory))
            ClearDistance();
    });
}

void Challenge_NoInputDistance::OnEnabled()
{
    Super::OnEnabled();
    Listen(ScreenEvents::PlayerInput, [this] { ClearDistance(); });
}

std::string Challenge_GrowSnowball::FindFault() const
{
    return FaultOfTarget("targetGrowthPercent", growRequirements.targetGrowthPercent);
}

void Challenge_GrowSnowball::OnEnabled()
{
    Super::OnEnabled();
    Listen(Actor_Snowball::Grown, &Challenge_GrowSnowball::OnGrown);
    Listen(Player_Snowball::BreakOnCollision, [this](Player_Snowball&) { ClearProgress(); });
}

void Challenge_GrowSnowball::OnGrown(Actor_Snowball&, float currentGrowthPercent)
{
    Ref<Player> player = Player::Instance();
    if (!player || !CheckPlayerCategory(*player, growRequirements.category)) {
        ClearProgress();
        return;
    }
    m_currentPercentage = int(COMPLETION_PERCENT * currentGrowthPercent);
    if (m_currentPercentage < growRequirements.targetGrowthPercent)
        return;
    m_bestPercentage = growRequirements.targetGrowthPercent;
    Complete();
}

void Challenge_GrowSnowball::ClearProgress()
{
    m_bestPercentage = std::max(m_bestPercentage, m_currentPercentage);
    m_currentPercentage = 0;
}

} // namespace vantrel
