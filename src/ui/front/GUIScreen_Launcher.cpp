#include "ui/front/GUIScreen_Launcher.h"

#include "core/AnalyticsManager.h"
#include "core/AppInfo.h"
#include "core/LoggerModule.h"
#include "engine/content/Fields.h"
#include "engine/system/Options.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "save/online/SaveGameMigrationHelper.h"
#include "scoring/RankManager.h"
#include "ui/front/LauncherScene.h"

namespace vantrel {

FIELDS(GUIScreen_Launcher, scene, logo, logoDisableTime)

static Option<bool> s_atTitle{"--at-title",
                              "begin on the title, without intro, first questions or pages that explain the game"};

bool GUIScreen_Launcher::BeginsAtTitle() { return s_atTitle.Get(); }
void GUIScreen_Launcher::SetBeginsAtTitle(bool atTitle) { s_atTitle.Set(atTitle); }

void GUIScreen_Launcher::OnCreated()
{
    Super::OnCreated();
    Debug::Log("Set all logs enabled: ", Debug::IsOn());
    AllLogs::SetEnabled(Debug::IsOn());
}

void GUIScreen_Launcher::OnOpening()
{
    Super::OnOpening();
    AnalyticsManager::SendEvent("launch", "platform", PlatformUtils::TargetPlatform, "tv",
                                PlatformUtils::IsTV() ? "True" : "False", "version", AppInfo::Version());
    StartRoutine(Start());
}

void GUIScreen_Launcher::HideLogo()
{
    if (logo)
        logo->SetActive(false);
}

Routine GUIScreen_Launcher::Start()
{
    if (scene && !BeginsAtTitle()) {
        // Its first pictures are as white as the cover before it, so that nobody sees the empty sky.
        scene->GetObject().SetActive(true);
        co_await WaitForFrames(3);
        scene->StartAnimating();
        Invoke(&GUIScreen_Launcher::HideLogo, logoDisableTime);
        while (!scene->IsDone())
            co_await NextFrame();
        scene->GetObject().SetActive(false);
    }
    co_await LoadGame();
}

Routine GUIScreen_Launcher::LoadGame()
{
    // Signing in may bring progress from another computer. An account that doesn't answer isn't waited for.
    constexpr double longestWait = 10;
    double start = Time::RealSinceStart();
    while (OnlineAccount::Instance() && OnlineAccount::Instance()->IsProcessing() &&
           Time::RealSinceStart() - start <= longestWait)
        co_await NextFrame();
    SaveGameManager::Load();
    co_await SaveGameMigrationHelper::Begin();
    SaveGameMigrationHelper::MergeOutstandingSaveGames();
    LeaderboardManager::EnterUnsigned();
    Debug::Log("Launcher finishing...");
    RankManager::Instance()->Load();
    ItemManager::Instance()->Load(false);
    ItemManager::Instance()->RefreshCurrentCosts();
    MissionManager::Load();
}

} // namespace vantrel
