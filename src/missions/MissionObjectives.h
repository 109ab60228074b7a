// What a mission has to reach besides its challenges. Whether it is reached is worked out each time; that the player
// has seen it stands in the save game, below the mission's name.
#pragma once

#include "core/AssetReference.h"
#include "engine/content/Unused.h"
#include "missions/IObjective.h"
#include "missions/Rewards.h"
#include "save/Leaderboard.h"

namespace vantrel {

class Mission;
class Model;
enum class VOEvent;

// Won by a score that beats the medal's own.
class MissionMedal : public Component, public IObjective {
    COMPONENT(MissionMedal, Component)
public:
    Needed<Mission> mission;
    // In the mission's units.
    int score = 0;
    std::string iconName;
    // A term.
    std::string description;
    int rewardStars = 1;
    // For medals without stars, as those of events.
    Ref<Reward> reward;

    std::string IconName() const override { return iconName; }
    std::string Description() const override;
    int RewardStars() const override { return rewardStars; }
    Reward* GetReward() const override { return reward; }
    bool IsComplete() const override;
    // Whether the player has it, also if its score was raised since.
    bool IsWon() const { return IsComplete() || IsFinalised(); }
    bool IsFinalised() const override;
    void SetIsFinalised(bool isFinalised) override;
    std::string UniqueId() const override;
    virtual int Score() const { return score; }
    virtual LeaderboardUnits ScoreUnits() const;
};

// Something to begin on, for those who have enough stars of the mission. Given as a reward, it is chosen at once.
class MissionStartingMount : public Reward, public IObjective {
    COMPONENT(MissionStartingMount, Reward)
public:
    // The set whose equipped item lends the mount its icon in menus. May be empty.
    std::string itemSetName;
    Needed<Mission> mission;
    // Terms.
    std::string displayName;
    std::string selectTitle;
    // 0 for those that everybody has.
    int requiredStars = 0;
    // The address of a StartingMount.
    AssetReference startingMountAssetRef;
    // For statistics.
    std::string startingMountName;
    Ref<GUIModel> model;
    std::vector<Ref<Bundle>> bundles;
    // On the map of the world.
    Ref<Model> signModel;
    Unused<int> signMapOffset;
    std::vector<Ref<Bundle>> signBundles;

    GUIModel* GetModel() const override;
    std::vector<Ref<Bundle>> Bundles() const override { return bundles; }
    std::string AnalyticsDescription() const override;
    void GiveToPlayer(const std::string& transactionId) override;

    std::string IconName() const override;
    std::string Description() const override { return {}; }
    int RewardStars() const override { return 0; }
    Reward* GetReward() const override { return const_cast<MissionStartingMount*>(this); }
    bool IsComplete() const override;
    bool IsFinalised() const override;
    void SetIsFinalised(bool isFinalised) override;
    std::string UniqueId() const override;
    virtual int Score() const { return 0; }
    virtual LeaderboardUnits ScoreUnits() const { return LeaderboardUnits::Point; }

    std::string SelectionIconName() const;
    // Whichever event is asked for, the model speaks its line for being chosen.
    void SendVOEvent2D(VOEvent voEvent);
};

} // namespace vantrel
