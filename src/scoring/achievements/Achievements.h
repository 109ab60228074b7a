// What can be achieved, once each for an account.
#pragma once

#include "save/online/OnlineAchievement.h"

#include <vector>

namespace vantrel {

class Mission;

class OnlineAchievement_AttainRank : public OnlineAchievement {
    COMPONENT(OnlineAchievement_AttainRank, OnlineAchievement)
public:
    int requiredRank = 0;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void Check();
};

// Reached by playing any of these missions.
class OnlineAchievement_PlayMission : public OnlineAchievement {
    COMPONENT(OnlineAchievement_PlayMission, OnlineAchievement)
public:
    std::vector<Ref<Mission>> missions;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnMissionStarted(Mission& mission);
};

// Reached when the player has this many of the main missions that cost something.
class OnlineAchievement_PurchasedMissionCount : public OnlineAchievement {
    COMPONENT(OnlineAchievement_PurchasedMissionCount, OnlineAchievement)
public:
    int purchasedCount = 1;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnItemBought(const std::string&, int) { Check(); }
    void Check();
};

// Reached with this many items of a set, without those that everybody has from the start.
class OnlineAchievement_UnlockedItemCount : public OnlineAchievement {
    COMPONENT(OnlineAchievement_UnlockedItemCount, OnlineAchievement)
public:
    std::string itemSetName;
    int total = 1;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnItemBought(const std::string&, int) { Check(); }
    void Check();
};

class OnlineAchievement_UsedItemCount : public OnlineAchievement {
    COMPONENT(OnlineAchievement_UsedItemCount, OnlineAchievement)
public:
    std::string itemSetName;
    int total = 1;

protected:
    void DoLoad() override;
    void DoUnload() override;

private:
    void OnMissionStarted(Mission&) { Check(); }
    void Check();
};

} // namespace vantrel
