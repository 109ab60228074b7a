// What is counted for an account.
#pragma once

#include "save/online/OnlineAchievement.h"

namespace vantrel {

class Actor;
class Collectable;
class EffectTrigger;
class ElectricityTrigger;
class Item_Booster;
class MultiEffectTrigger;
class Player;

class OnlineStatistic_BoostersUsed : public OnlineStatistic {
    COMPONENT(OnlineStatistic_BoostersUsed, OnlineStatistic)
protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnUsed(Item_Booster&) { HandleIncremented(1); }
};

class OnlineStatistic_CoinsPurchased : public OnlineStatistic {
    COMPONENT(OnlineStatistic_CoinsPurchased, OnlineStatistic)
protected:
    void DoLoad() override;
    void DoUnload() override;
};

class OnlineStatistic_CoinsCollectedInWorld : public OnlineStatistic {
    COMPONENT(OnlineStatistic_CoinsCollectedInWorld, OnlineStatistic)
protected:
    void DoLoad() override;
    void DoUnload() override;
};

class OnlineStatistic_CoinsSpentOnItems : public OnlineStatistic {
    COMPONENT(OnlineStatistic_CoinsSpentOnItems, OnlineStatistic)
protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnItemBought(const std::string&, int coinCost) { HandleIncremented(coinCost); }
};

class OnlineStatistic_CollectableCollected : public OnlineStatistic {
    COMPONENT(OnlineStatistic_CollectableCollected, OnlineStatistic)
public:
    std::string collectableCategory = "present";

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnCollected(Player& player, Collectable& collectable);
};

class OnlineStatistic_EasterEggsCollected : public OnlineStatistic {
    COMPONENT(OnlineStatistic_EasterEggsCollected, OnlineStatistic)
protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnCollected() { HandleIncremented(1); }
};

// How often the hero begins on such a mount, or gets on one.
class OnlineStatistic_Mount : public OnlineStatistic {
    COMPONENT(OnlineStatistic_Mount, OnlineStatistic)
public:
    std::string category;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnSpawned(Player& player);
    void OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool wasDamageDone);
};

// How often the hero sets something off. An empty category fits all.
class OnlineStatistic_TriggerEffect : public OnlineStatistic {
    COMPONENT(OnlineStatistic_TriggerEffect, OnlineStatistic)
public:
    std::string effectCategory;
    std::string playerCategory;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnTriggered(Player& player, EffectTrigger& trigger);
    void OnMultiTriggered(Player& player, MultiEffectTrigger& trigger);
    void Count(const Player& player, const std::string& category);
};

// The current lets go of the hero and catches him again; that is still the same zap.
class OnlineStatistic_Zap : public OnlineStatistic {
    COMPONENT(OnlineStatistic_Zap, OnlineStatistic)
protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnZapBegin(Player&, ElectricityTrigger* trigger);
    void OnTriggerDisabled(ElectricityTrigger& trigger);

    Ref<ElectricityTrigger> m_prevTrigger;
};

} // namespace vantrel
