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

// Any of them.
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

} // namespace vantrel
