#include "ui/front/GUIScreen_Launcher.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "save/online/SaveGameMigrationHelper.h"
#include "scoring/RankManager.h"

namespace vantrel {

FIELDS(GUIScreen_Launcher)

void GUIScreen_Launcher::OnOpened()
{
    Super::OnOpened();
    StartRoutine(LoadGame());
}

Routine GUIScreen_Launcher::LoadGame()
{
    // It may bring progress along. Who doesn't answer is not waited for.
    constexpr double longestWait = 10;
    double start = Time::RealSinceStart();
    while (OnlineAccount::Instance() && OnlineAccount::Instance()->IsProcessing() &&
           Time::RealSinceStart() - start <= longestWait)
        co_await NextFrame();
    SaveGameManager::Load();
    co_await SaveGameMigrationHelper::Begin();
    SaveGameMigrationHelper::MergeOutstandingSaveGames();
    RankManager::Instance()->Load();
    ItemManager::Instance()->Load(false);
    ItemManager::Instance()->RefreshCurrentCosts();
    MissionManager::Load();
}

} // namespace vantrel
