#include "missions/MissionManager.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "missions/Mission.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_TitleLoad.h"

namespace vantrel {

FIELDS(MissionManager, mainMissions)

static Option<std::string> s_mission{"--mission", "ADDRESS", "ride this one, like missions/EmberGorge"};

void MissionManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(SaveGameManager::ProgressReset, &MissionManager::CreateRecords);
    ListenForLife(SaveGameManager::ProgressReplaced, &MissionManager::CreateRecords);
}

void MissionManager::CreateRecords()
{
    for (const Ref<Mission>& mission : mainMissions)
        SaveGameManager::CreateMission(mission->MissionId(), mission->Units(), mission->Sorting());
}

void MissionManager::Load()
{
    if (!Instance() || Instance()->mainMissions.empty()) {
        Log::Error("There is no mission to load");
        return;
    }
    if (SaveGameManager::IsLoaded())
        Instance()->CreateRecords();
    if (Mission::Instance())
        Mission::Instance()->Destroy();
    Mission* chosen = s_mission.IsGiven() ? Content::Load<Mission>(s_mission.Get()) : nullptr;
    Instantiate(chosen ? chosen : Instance()->mainMissions[0].Get(), &Instance()->GetObject())->OnInstantiated();
    GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
}

} // namespace vantrel
