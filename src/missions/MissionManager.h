// All missions, and which of them is played.
#pragma once

#include "core/Singleton.h"

namespace vantrel {

class Mission;

class MissionManager : public Singleton<MissionManager> {
    COMPONENT(MissionManager, Singleton<MissionManager>)
public:
    std::vector<Ref<Mission>> mainMissions;

    // Makes the current main mission and goes on to the title.
    static void Load();

protected:
    void OnCreated() override;

private:
    // Where scores and best distances are kept.
    void CreateRecords();
};

} // namespace vantrel
