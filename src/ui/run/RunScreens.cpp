// The way of a run, in its order:
//
//     title, hut or result -> GameLoad -> Game, with GamePause and GamePhoto
//     caught               -> GameDead -> GameOver -> Rank, where something was reached
//     GameRestart          -> TitleLoad, which begins the next run or opens the title
//
// The mission calls these functions as the run goes on, and asks what it has to know at once. By Follow it hears what
// the player does on the screens.
#include "ui/run/RunScreens.h"

#include "engine/content/Fields.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/HubPieces.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/GUIScreen_GameRestart.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

FIELDS(RunScreens)

void RunScreens::OnCreated() { s_instance = this; }
void RunScreens::OnDestroyed() { s_instance = nullptr; }

void RunScreens::Follow(Mission& mission)
{
    auto& load = *GUIScreen::Get<GUIScreen_GameLoad>();
    auto& game = *GUIScreen::Get<GUIScreen_Game>();
    auto& pause = *GUIScreen::Get<GUIScreen_GamePause>();
    auto& photo = *GUIScreen::Get<GUIScreen_GamePhoto>();
    auto& dead = *GUIScreen::Get<GUIScreen_GameDead>();
    auto& restart = *GUIScreen::Get<GUIScreen_GameRestart>();

    load.GameLoaded.Add(&mission, &Mission::OnGameLoaded);
    game.Opening.Add(&mission, &Mission::OnGameScreenOpening);
    game.Closing.Add(&mission, &Mission::OnGameScreenClosing);
    pause.Opening.Add(&mission, &Mission::OnPauseScreenOpening);
    pause.Closing.Add(&mission, &Mission::OnPauseScreenClosing);
    photo.Opening.Add(&mission, &Mission::OnTrickShotScreenOpening);
    photo.Closing.Add(&mission, &Mission::OnTrickShotScreenClosing);
    TrickShotManager::PhotoTaken.Add(&mission, &Mission::OnPhotoTaken);
    dead.Opening.Add(&mission, &Mission::OnGameDeadScreenOpening);
    dead.SecondChanceUsed.Add(&mission, &Mission::OnSecondChanceUsed);
    dead.Finished.Add(&mission, &Mission::OnDeadScreenFinished);
    restart.ReadyToRestart.Add(&mission, &Mission::OnReadyToRestart);
}

// The player has chosen another world, a match or the credits, and it is there.
void RunScreens::OnMissionLoaded(bool beginsNow)
{
    GUIScreen::Get<GUIScreen_Title>()->ClearAutoSelectButton();
    if (beginsNow)
        return;
    GUIPiece::Get<GUIPiece_HubScreenBackground>()->Hide();
    OpenTitle();
}

// The player wants to ride. From elsewhere the way leads over TitleLoad, which begins as soon as the world is there.
bool RunScreens::AllowsBegin()
{
    if (GUIScreen::IsOpen<GUIScreen_TitleLoad>() || GUIScreen::IsOpen<GUIScreen_Title>() ||
        GUIScreen::IsOpen<GUIScreen_Hub>() || GUIScreen::IsOpen<GUIScreen_GameOver>())
        return true;
    // Forced, whatever the player has pressed meanwhile: nobody asks again, and the screen may be covered.
    GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
    return false;
}

// The camera glides to the start, and the player may take a booster along.
bool RunScreens::Load()
{
    // After the ride keys begin at the next one, wherever the player was before.
    GUIScreen::Get<GUIScreen_Title>()->ClearAutoSelectButton();
    GUIScreenManager::ForceSetScreen<GUIScreen_GameLoad>();
    return true;
}

// All is there: the mission has let the hero appear.
void RunScreens::Ride() { GUIScreenManager::ForceSetScreen<GUIScreen_Game>(); }

void RunScreens::Pause()
{
    if (GUIScreen::IsOpen<GUIScreen_Game>())
        GUIScreenManager::PushScreen<GUIScreen_GamePause>();
}

void RunScreens::Resume()
{
    if (IsPaused())
        GUIScreenManager::PopScreen();
}

bool RunScreens::IsPaused() const { return GUIScreen::IsOpen<GUIScreen_GamePause>(); }

// Not while the screens change: the next one would be refused.
bool RunScreens::AllowsDeath() const
{
    return !GUIScreen::IsOpen<GUIScreen_GameDead>() && !GUIScreenManager::IsBlocked();
}

// The threat has caught the hero. A photo that is just being taken comes first, and leads on to the same screen.
bool RunScreens::OfferSecondChance()
{
    Ref<TrickShotManager> photos = TrickShotManager::Instance();
    if (!photos || !photos->TakeOverDeathScreen())
        GUIScreenManager::PushScreen<GUIScreen_GameDead>();
    return true;
}

bool RunScreens::MayOfferSecondChance() const
{
    Ref<TrickShotManager> photos = TrickShotManager::Instance();
    return !GUIScreen::IsOpen<GUIScreen_Game>() || GUIScreenManager::IsBlocked() ||
           (photos && photos->OwesDeathScreen());
}

// Nobody has brought the hero back. The result leads on to a new run, to the player's rank or to the title.
void RunScreens::ShowResult(const Mission& mission, int score, std::shared_ptr<SaveGameLeaderboardEntry> entry)
{
    GUIScreenManager::ForceSetScreen<GUIScreen_GameOver>();
    GUIScreen::Get<GUIScreen_GameOver>()->Setup(score, mission.MissionId(), std::move(entry),
                                                mission.badScoreThreshold);
}

void RunScreens::ShowFailure(const std::string& reason)
{
    GUIScreenManager::ForceSetScreen<GUIScreen_GameOver>();
    GUIScreen::Get<GUIScreen_GameOver>()->SetupFail(reason);
}

void RunScreens::ShowRank() { GUIScreenManager::PushScreen<GUIScreen_Rank>(); }
void RunScreens::GoHome() { GUIScreenManager::PushScreen<GUIScreen_GameRestart>(); }

// The rank screen may also have come up above the title, which then lies below it.
void RunScreens::ReturnToTitle()
{
    if (Mission::Instance() && Mission::Instance()->IsRunningOrStopped())
        GUIScreenManager::SetScreen<GUIScreen_GameRestart>();
    else
        GUIScreenManager::PopScreen();
}

// The player has given up in the middle of the run.
void RunScreens::Leave(bool wantsHome)
{
    if (HasRankToShow())
        GUIScreen_Rank::Show(wantsHome);
    else
        GUIScreenManager::ForceSetScreen<GUIScreen_GameRestart>();
}

bool RunScreens::HasRankToShow() const { return !GUIScreen_Rank::CanSkipScreen(); }

// Everything is covered, and behind the cover the mission has its world made anew.
bool RunScreens::Restart()
{
    GUIScreenManager::SetScreen<GUIScreen_GameRestart>();
    return true;
}

// TitleLoad begins the next run, or leads on to whatever else waits for the player, at last to the title.
void RunScreens::OpenTitle()
{
    if (GUIScreenManager::CurrentScreen() != GUIScreen::Get<GUIScreen_TitleLoad>())
        GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
}

} // namespace vantrel
