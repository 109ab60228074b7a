// What has to go on for a while: seconds or metres that count only as long as nothing spoils them, and a snowball that
// has to grow.
#pragma once

#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class Actor_Snowball;
class ElectricityTrigger;

// Seconds without a hit. They count also while there is no hero.
class Challenge_AvoidHazards : public Challenge_Time {
    COMPONENT(Challenge_AvoidHazards, Challenge_Time)
public:
    // Without any nothing spoils it.
    Categories hazardCategories;
    bool requireDamageDone = false;

protected:
    void OnEnabled() override;
    void OnFrame() override;
};

// Seconds on the hero's own feet.
class Challenge_AvoidMounts : public Challenge_Time {
    COMPONENT(Challenge_AvoidMounts, Challenge_Time)
public:
    std::string desiredCategory = "skier";

protected:
    void OnFrame() override;
};

class Challenge_TravelTime : public Challenge_Time {
    COMPONENT(Challenge_TravelTime, Challenge_Time)
public:
    // Exactly this one; an empty one doesn't fit all.
    std::string playerCategory;
    bool resetOnCategoryMismatch = true;
    Player::Level minIgnitionLevel = Player::Level::None;

protected:
    void OnFrame() override;
};

class Challenge_TumbleTime : public Challenge_Time {
    COMPONENT(Challenge_TumbleTime, Challenge_Time)
protected:
    void OnFrame() override;
};

class Challenge_ZapTime : public Challenge_Time {
    COMPONENT(Challenge_ZapTime, Challenge_Time)
public:
    struct ZapRequirements {
        RECORD(ZapRequirements)
        std::string playerCategory;
        bool resetOnZapEnd = false;
    };
    ZapRequirements zapRequirements;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    void OnPlayerZapBegin(Player& player, ElectricityTrigger*) { m_currentZappedPlayer = &player; }
    void OnPlayerZapEnd(Player& player, ElectricityTrigger*);

    Ref<Player> m_currentZappedPlayer;
};

class Challenge_AvoidCollect : public Challenge_Distance {
    COMPONENT(Challenge_AvoidCollect, Challenge_Distance)
public:
    Categories collectableCategories;

protected:
    void OnEnabled() override;
};

class Challenge_AvoidTriggerEffect : public Challenge_Distance {
    COMPONENT(Challenge_AvoidTriggerEffect, Challenge_Distance)
public:
    Categories effectCategories;

protected:
    void OnEnabled() override;
};

// Hands off: each press is a break.
class Challenge_NoInputDistance : public Challenge_Distance {
    COMPONENT(Challenge_NoInputDistance, Challenge_Distance)
protected:
    void OnEnabled() override;
};

class Challenge_GrowSnowball : public Challenge {
    COMPONENT(Challenge_GrowSnowball, Challenge)
public:
    // Fully grown.
    static constexpr int COMPLETION_PERCENT = 100;

    struct GrowRequirements {
        RECORD(GrowRequirements)
        std::string category;
        int targetGrowthPercent = 100;
    };
    GrowRequirements growRequirements;

    float CompletionRatio() const override { return float(m_currentPercentage) / COMPLETION_PERCENT; }
    float BestCompletionRatio() const override { return float(m_bestPercentage) / COMPLETION_PERCENT; }
    bool IsComplete() const override { return StoredValue() >= COMPLETION_PERCENT; }
    std::string FindFault() const override;

protected:
    void OnComplete() override { m_currentPercentage = COMPLETION_PERCENT; }
    void OnLoad() override { m_bestPercentage = StoredValue(); }
    void OnSave() override { StoreValue(std::max(m_currentPercentage, m_bestPercentage)); }

    void OnEnabled() override;

private:
    void OnGrown(Actor_Snowball&, float currentGrowthPercent);
    void ClearProgress();

    int m_currentPercentage = 0;
    int m_bestPercentage = 0;
};

} // namespace vantrel
