#include "ui/net/OnlineScreens.h"

#include "core/DataUtils.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "platform/AccountService.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIPlayerName.h"

#include <ctime>

namespace vantrel {

using platform::AccountService;

FIELDS(GUIElement_OnlineAchievement, nameLabel, textLabel, medalSprite, progressRoot, progressFill, progressLabel,
       doneObject)
FIELDS(GUIScreen_OnlineAchievements, list, countLabel)
FIELDS(GUIElement_OnlineBoard, button, iconSprite, nameLabel)
FIELDS(GUIElement_OnlineScore, placeLabel, iconSprite, nameLabel, scoreLabel)
FIELDS(GUIScreen_OnlineLeaderboards, boardList, scoreList, emptyLabel)
FIELDS(GUIElement_OnlineSaveGame, iconSprite, nameLabel, dateLabel, starsLabel, coinsLabel, timeLabel)
FIELDS(GUIScreen_OnlineSaveGames, list, emptyLabel)

void GUIElement_OnlineAchievement::Setup(const std::string& id, double progress)
{
    bool isDone = progress >= 100;
    GUIUtils::SetTerm(*nameLabel, id);
    GUIUtils::SetTerm(*textLabel, id + "_TEXT");
    medalSprite->SetAlpha(isDone ? 1 : 0.35f);
    progressRoot->SetActive(!isDone);
    progressFill->SetFillAmount(float(progress / 100));
    progressLabel->SetText(Format("{0:P0}", progress / 100));
    doneObject->SetActive(isDone);
}

bool GUIScreen_OnlineAchievements::OnBack() { return GUIScreenManager::PopScreen(); }

void GUIScreen_OnlineAchievements::OnOpening()
{
    Super::OnOpening();
    list->ClearElements();
    int done = 0, all = 0;
    if (Ref<OnlineAccount> account = OnlineAccount::Instance()) {
        auto progress = AccountService::Achievements();
        for (const auto& one : account->achievements) {
            list->AddElement<GUIElement_OnlineAchievement>()->Setup(one.id, progress[one.id]);
            done += progress[one.id] >= 100;
            all++;
        }
    }
    list->UpdateElementPositions();
    countLabel->SetText(Concat(done, " / ", all));
}

bool GUIScreen_OnlineLeaderboards::OnBack() { return GUIScreenManager::PopScreen(); }

void GUIScreen_OnlineLeaderboards::OnOpening()
{
    Super::OnOpening();
    boardList->ClearElements();
    std::string shown = std::exchange(LeaderboardId, {});
    if (Ref<OnlineAccount> account = OnlineAccount::Instance(); account && MissionManager::Instance())
        for (const auto& one : account->leaderboards) {
            Ref<Mission> mission = ListUtils::FindByName(MissionManager::Instance()->mainMissions, one.missionId);
            // There are many events: only those that somebody has played.
            if (!mission && !AccountService::Scores(one.leaderboardId).empty())
                mission = ListUtils::FindByName(MissionManager::Instance()->eventMissions, one.missionId);
            if (!mission)
                continue;
            auto* element = boardList->AddElement<GUIElement_OnlineBoard>();
            element->LeaderboardId = one.leaderboardId;
            element->Units = mission->Units();
            element->iconSprite->SetSpriteName(mission->iconName);
            GUIUtils::SetTerm(*element->nameLabel, mission->displayName);
            element->button->Clicked.Set({this, &GUIScreen_OnlineLeaderboards::OnBoardClicked});
            if (shown.empty())
                shown = one.leaderboardId;
        }
    boardList->UpdateElementPositions();
    ShowBoard(shown);
}

void GUIScreen_OnlineLeaderboards::OnBoardClicked(GUIButton& button)
{
    ShowBoard(button.GetComponentInParents<GUIElement_OnlineBoard>()->LeaderboardId);
}

void GUIScreen_OnlineLeaderboards::ShowBoard(const std::string& leaderboardId)
{
    LeaderboardUnits units = LeaderboardUnits::Point;
    boardList->ForEachElement<GUIElement_OnlineBoard>([&](GUIElement_OnlineBoard& one) {
        bool isShown = one.LeaderboardId == leaderboardId;
        one.button->SetSelected(isShown);
        if (isShown)
            units = one.Units;
    });
    scoreList->ClearElements();
    int place = 0;
    std::string player = SaveGameManager::LocalPlayerName();
    for (const AccountService::Score& score : AccountService::Scores(leaderboardId)) {
        auto* element = scoreList->AddElement<GUIElement_OnlineScore>();
        element->placeLabel->SetText(Concat(++place));
        element->nameLabel->SetText(GUIPlayerName::Shown(score.playerName));
        element->scoreLabel->SetText(LeaderboardUnitsExtensions::FormatScore(units, score.score));
        if (Item* avatar = ItemManager::LocalPlayerAvatar(); avatar && score.playerName == player)
            element->iconSprite->SetSpriteName(avatar->iconName);
    }
    scoreList->UpdateElementPositions();
    emptyLabel->GetObject().SetActive(place == 0);
}

bool GUIScreen_OnlineSaveGames::OnBack() { return GUIScreenManager::PopScreen(); }

// As the title counts them: medals bring stars, too.
static int StarCount(SaveGame& saveGame)
{
    int count = saveGame.FinalisedChallengeCount();
    if (MissionManager* missions = MissionManager::Instance())
        for (const Ref<Mission>& mission : missions->mainMissions)
            for (const Ref<MissionMedal>& medal : mission->medals)
                count += saveGame.GetMedalIsFinalised(mission->Name(), medal->Name()) ? medal->rewardStars : 0;
    return count;
}

void GUIScreen_OnlineSaveGames::OnOpening()
{
    Super::OnOpening();
    list->ClearElements();
    auto snapshot = AccountService::FindSnapshot(SaveGameManager::SaveGameId);
    SaveGame saveGame;
    bool isThere = snapshot && saveGame.LoadBytes(snapshot->bytes);
    if (isThere) {
        auto* element = list->AddElement<GUIElement_OnlineSaveGame>();
        auto date = time_t(snapshot->date);
        tm local{};
        char text[32]{};
        strftime(text, sizeof text, "%d.%m.%Y, %H:%M", localtime_r(&date, &local));
        int minutes = int(saveGame.TimePlayed() / 60);
        element->nameLabel->SetText(
            GUIPlayerName::Shown(saveGame.GetString("last_account_name", SaveGameManager::LocalPlayerName())));
        if (const Item* avatar = ItemManager::LocalPlayerAvatar())
            element->iconSprite->SetSpriteName(avatar->iconName);
        element->dateLabel->SetText(text);
        element->starsLabel->SetText(Language::Number(StarCount(saveGame)));
        element->coinsLabel->SetText(Language::Number(saveGame.Coins()));
        element->timeLabel->SetText(Format("{0}:{1:00}", minutes / 60, minutes % 60));
    }
    list->UpdateElementPositions();
    emptyLabel->GetObject().SetActive(!isThere);
}

} // namespace vantrel
