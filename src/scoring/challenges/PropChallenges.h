// What stands and lies on the slope: things to collect, to pass, to set off and to smash.
#pragma once

#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class ElectricityTrigger;

// One for each, whatever it is worth.
class Challenge_Collect : public Challenge_Count {
    COMPONENT(Challenge_Collect, Challenge_Count)
public:
    struct CollectRequirements {
        RECORD(CollectRequirements)
        std::string collectableCategory;
        std::string playerCategory;
        std::string attachmentCategory;
        // One of the two above is enough.
        bool eitherMountOrAttachment = true;
        // Drawn to the hero by a magnet.
        bool attracted = false;
        bool performTrick = false;
    };
    CollectRequirements collectRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_CollectChain : public Challenge_Count {
    COMPONENT(Challenge_CollectChain, Challenge_Count)
public:
    struct CollectChainRequirements {
        RECORD(CollectChainRequirements)
        std::string collectableCategory;
        std::string chainCategory;
        std::string playerCategory;
    };
    CollectChainRequirements collectChainRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Destroy : public Challenge_Count {
    COMPONENT(Challenge_Destroy, Challenge_Count)
public:
    struct DestroyRequirements {
        RECORD(DestroyRequirements)
        std::string category;
        std::string playerCategory;
    };
    DestroyRequirements destroyRequirements;

protected:
    void OnEnabled() override;
};

// Into a cave and out of it on the same mount.
class Challenge_PassThroughCave : public Challenge_Count {
    COMPONENT(Challenge_PassThroughCave, Challenge_Count)
public:
    struct PassThroughCaveRequirements {
        RECORD(PassThroughCaveRequirements)
        std::string playerCategory;
    };
    PassThroughCaveRequirements passThroughCaveRequirements;

protected:
    void OnFixedStep() override;

private:
    bool m_wasInCave = false;
    bool m_wasOnCorrectMount = false;
};

class Challenge_PassThroughDoor : public Challenge_Count {
    COMPONENT(Challenge_PassThroughDoor, Challenge_Count)
public:
    // Metres from the start. Those who begin in a house go through its door anyway.
    static constexpr int MinDistance = 10;

    struct PassThroughDoorRequirements {
        RECORD(PassThroughDoorRequirements)
        std::string playerCategory;
        std::string doorCategory;
    };
    PassThroughDoorRequirements passThroughDoorRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_TriggerDestroy : public Challenge_Count {
    COMPONENT(Challenge_TriggerDestroy, Challenge_Count)
public:
    struct TriggerDestroyRequirements {
        RECORD(TriggerDestroyRequirements)
        std::string triggerCategory;
        std::string playerCategory;
    };
    TriggerDestroyRequirements triggerDestroyRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_TriggerEffect : public Challenge_Count {
    COMPONENT(Challenge_TriggerEffect, Challenge_Count)
public:
    struct TriggerEffectRequirements {
        RECORD(TriggerEffectRequirements)
        std::string effectCategory;
        std::string playerCategory;
        std::string attachmentCategory;
        // One of the two above is enough.
        bool eitherMountOrAttachment = true;
        bool performTrick = false;
    };
    TriggerEffectRequirements triggerEffectRequirements;

protected:
    void OnEnabled() override;

private:
    bool Fits(const Player& player, const std::string& category) const;
};

class Challenge_TriggerPass : public Challenge_Count {
    COMPONENT(Challenge_TriggerPass, Challenge_Count)
public:
    struct TriggerPassRequirements {
        RECORD(TriggerPassRequirements)
        std::string interactionCategory;
        std::string playerCategory;
        bool performTrick = false;
        Player::Level ignitionLevel = Player::Level::None;
    };
    TriggerPassRequirements triggerPassRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_TriggerTumble : public Challenge_Count {
    COMPONENT(Challenge_TriggerTumble, Challenge_Count)
public:
    struct TriggerTumbleRequirements {
        RECORD(TriggerTumbleRequirements)
        std::string interactionCategory;
        std::string playerCategory;
    };
    TriggerTumbleRequirements triggerTumbleRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_UseBoostTrigger : public Challenge_Count {
    COMPONENT(Challenge_UseBoostTrigger, Challenge_Count)
public:
    struct BoostTriggerRequirements {
        RECORD(BoostTriggerRequirements)
        std::string playerCategory;
        Categories attachmentCategories;
        Player::Level minIgnitionLevel = Player::Level::Yellow;
        // Seconds in which no other boost counts, as the same stretch boosts the hero several times.
        float minTimeBetweenTriggers = 3;
    };
    BoostTriggerRequirements boostTriggerRequirements;

protected:
    void OnEnabled() override;

private:
    void OnBoosted();

    // 0 for never.
    double m_lastTriggerTime = 0;
};

class Challenge_ZapCount : public Challenge_Count {
    COMPONENT(Challenge_ZapCount, Challenge_Count)
public:
    struct ZapRequirements {
        RECORD(ZapRequirements)
        std::string playerCategory;
        // This many zaps in one jump count as one, each from another place than the one before.
        int airChainCount = 1;
    };
    ZapRequirements zapRequirements;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;

private:
    void OnPlayerZapBegin(Player& player, ElectricityTrigger* trigger);
    void OnTriggerDisabled(ElectricityTrigger& trigger);

    int m_airChainCount = 0;
    Ref<ElectricityTrigger> m_prevTrigger;
};

class Challenge_SpawnGhost : public Challenge_Count {
    COMPONENT(Challenge_SpawnGhost, Challenge_Count)
public:
    struct SpawnGhostRequirements {
        RECORD(SpawnGhostRequirements)
        Categories playerCategories;
        Player::Level ignitionLevel = Player::Level::None;
    };
    SpawnGhostRequirements spawnGhostRequirements;

protected:
    void OnEnabled() override;
};

// Birds that take off because the hero hits their rope.
class Challenge_InteractRopeNPC : public Challenge_Count {
    COMPONENT(Challenge_InteractRopeNPC, Challenge_Count)
protected:
    void OnEnabled() override;
};

} // namespace vantrel
