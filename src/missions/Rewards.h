// What ranks, objectives and presents give. Each goes to the player under the name of a transaction, so that the save
// game's ledger refuses to give it twice.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Bundle;
class GUIModel;
class Item;
class Item_Booster;

class Reward : public Component {
    COMPONENT(Reward, Component)
public:
    std::string iconName;
    // The rank gives this reward no more. A player who got it there before can still open its box.
    bool isPast = false;

    // What is shown when it is given, and what has to be loaded for that.
    virtual GUIModel* GetModel() const = 0;
    virtual std::vector<Ref<Bundle>> Bundles() const = 0;
    virtual std::string AnalyticsDescription() const = 0;
    virtual void GiveToPlayer(const std::string& transactionId) = 0;
    // False for what the player has already and couldn't have twice.
    virtual bool IsNew() const { return true; }
};

// A reward that the save game holds for the player until he has opened it.
struct PendingReward {
    Ref<Reward> reward;
    std::string transactionId;
    std::string reason;
};

// Rewards that name the model that is seen in their box.
class Reward_Shown : public Reward {
    COMPONENT(Reward_Shown, Reward)
public:
    Ref<GUIModel> model;
    std::vector<Ref<Bundle>> bundles;

    GUIModel* GetModel() const override;
    std::vector<Ref<Bundle>> Bundles() const override { return bundles; }
};

class Reward_Coins : public Reward_Shown {
    COMPONENT(Reward_Coins, Reward_Shown)
public:
    int coins = 100;

    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;
};

class Reward_Tokens : public Reward_Shown {
    COMPONENT(Reward_Tokens, Reward_Shown)
public:
    int tokens = 10;

    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;
};

class Reward_Booster : public Reward_Shown {
    COMPONENT(Reward_Booster, Reward_Shown)
public:
    Ref<Item_Booster> boosterItem;
    int boosterCount = 1;

    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;
};

class Reward_Item : public Reward {
    COMPONENT(Reward_Item, Reward)
public:
    Ref<Item> item;

    GUIModel* GetModel() const override;
    std::vector<Ref<Bundle>> Bundles() const override;
    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;
    bool IsNew() const override;
};

// A switch in the save game. It is a state rather than a gift: every load of the rank sets it again.
class Reward_Key : public Reward_Shown {
    COMPONENT(Reward_Key, Reward_Shown)
public:
    std::string title = "Tricks";
    std::string keyName = "key_name_goes_here";
    int keyValue = 1;

    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;
    bool IsNew() const override;
};

class Reward_MaxCombo : public Reward_Shown {
    COMPONENT(Reward_MaxCombo, Reward_Shown)
public:
    int maxCombo = 2;

    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;
    bool IsNew() const override;
};

} // namespace vantrel
