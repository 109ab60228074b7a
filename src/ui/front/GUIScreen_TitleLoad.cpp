#include "ui/front/GUIScreen_TitleLoad.h"

#include "core/AdManager.h"
#include "core/GameManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "missions/GiftManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/tutorials/TutorialManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/NotificationManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_Launcher.h"
#include "ui/front/GUIScreen_Notifications.h"
#include "ui/front/GUIScreen_Rating.h"
#include "ui/front/GUIScreen_SaveGameConflict.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_Tutorials.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/HubPieces.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_Rank.h"
#include "world/Location.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_TitleLoad, tutorialShowDelay)

static bool IsInMatch()
{
    NetClient* client = NetClient::Instance();
    return client && client->IsConnected() && client->GetClientBlackboard()->IsInGame();
}

void GUIScreen_TitleLoad::OnCreated()
{
    Super::OnCreated();
    ListenForLife(ChallengeManager::DebugRefreshed, [] { GUIScreenManager::SetScreen<GUIScreen_TitleLoad>(); });
}

void GUIScreen_TitleLoad::OnOpening()
{
    Super::OnOpening();
    if (MainCamera* camera = MainCamera::Instance()) {
        camera->SetDrawingEnabled(true);
        camera->SetAudioListenerEnabled(true);
    }
    if (IsInMatch()) {
        GUIPiece::Show<GUIPiece_GameNetPoints>();
        Title::Hide();
    } else {
        Title::Show(true);
    }
    if (SaveGameManager::IsLoaded() &&
        (GUIScreen_Launcher::BeginsAtTitle() || Preferences::GetInt(GUIScreen_Tutorials::HasShownIntroKey) != 0))
        GUIScreen_Tutorials::SetHasShownIntro(true);
    m_transitionTimer = 0;
    m_beginsAfterFadeIn = false;
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    if (GiftManager::Instance() && title)
        GiftManager::Instance()->CacheGiftAd(title->adZoneId);
}

// The camera already waits where the title wants it.
bool GUIScreen_TitleLoad::UpdateCameraTarget(float, float, const CameraTarget&, CameraTarget& currentTarget)
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    if (!Mission::Instance() || !title)
        return false;
    currentTarget.pos = Mission::Instance()->StartPos();
    currentTarget.ApplySettings(title->cameraTargetSettings);
    return true;
}

float GUIScreen_TitleLoad::ClosingDuration(const GUIScreen* next) const
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    // "Again" begins behind the cover, and at once.
    bool isRideSeen = next && next == GUIScreen::Get<GUIScreen_GameLoad>() && !ScreenTransitionManager::IsRunning();
    return title && isRideSeen ? title->rideDuration : Super::ClosingDuration(next);
}

bool GUIScreen_TitleLoad::CanChoose() const
{
    auto* gift = GUIPiece::Get<GUIPiece_Gift>();
    // Nothing begins while the player is in another window, except in a match, where the others wait for him.
    return (GameManager::ApplicationHasFocus() || IsInMatch()) && !IsTransitioning() && Location::Instance() &&
           !AdManager::IsShowingAd() && !(gift && gift->IsShowing());
}

void GUIScreen_TitleLoad::OnUpdate()
{
    if (CanChoose() && ChooseNext())
        ScreenTransitionManager::FadeIn();
}

bool GUIScreen_TitleLoad::ShouldShowCredits()
{
    const ChallengeManager* goals = ChallengeManager::Instance();
    const MissionManager* missions = MissionManager::Instance();
    return goals && missions && missions->creditsMission && goals->HasAllStars() &&
           SaveGameManager::GetProperty(CreditsShownForStarsKey) < goals->TotalMaxStars();
}

void GUIScreen_TitleLoad::BeginAutomatically()
{
    auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>();
    if (!m_beginsAfterFadeIn && backdrop && backdrop->IsShowing()) {
        m_beginsAfterFadeIn = true;
        backdrop->SnapHide();
        // The ride begins at once: no name of the game before it.
        Title::Hide();
        ScreenTransitionManager::FadeIn();
    }
    if (!m_beginsAfterFadeIn || !ScreenTransitionManager::IsRunning())
        Mission::Instance()->Begin();
}

// Opens the first of these that is due. If the screen manager refuses, the next frame chooses again.
bool GUIScreen_TitleLoad::ChooseNext()
{
    if (Mission::Instance() && Mission::Instance()->StartAutomatically()) {
        BeginAutomatically();
        return true;
    }
    // Without a saved game none of the others can be decided.
    if (!SaveGameManager::IsLoaded()) {
        GUIScreenManager::SetScreen<GUIScreen_Title>();
        return true;
    }
    if (TutorialManager* tutorials = TutorialManager::Instance())
        tutorials->UpdateSkippedPageSets();
    // A ride's music has ended with it. Already the stars and presents that come before the title have the title's
    // music. The credits have their own, but a present comes before them.
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    if (title && (GUIScreen_HubGift::HasPendingRewards() || !ShouldShowCredits()))
        SoundManager::PlayMusic(title->music, false);

    if (NotificationManager::CanOpenDeepLink()) {
        NotificationManager::OpenNextDeepLink();
    } else if (GUIScreen_HubGift::HasPendingRewards()) {
        GUIScreen_HubGift::ShowPendingRewards();
    } else if (GUIScreen_SaveGameConflict::ShouldShow() && GUIScreen::Get<GUIScreen_SaveGameConflict>()) {
        GUIScreenManager::PushScreen<GUIScreen_SaveGameConflict>();
        return false;
    } else if (GUIScreen::Get<GUIScreen_Tutorials>() && !GUIScreen_Launcher::BeginsAtTitle() &&
               GUIScreen_Tutorials::HasNewTutorials()) {
        m_transitionTimer += Time::Delta();
        if (m_transitionTimer > tutorialShowDelay)
            GUIScreenManager::PushScreen<GUIScreen_Tutorials>();
    } else if (GUIScreen::Get<GUIScreen_Rank>() && !GUIScreen_Rank::CanSkipScreen()) {
        GUIScreen_Rank::Show();
    } else if (GUIScreen_Notifications::ShouldShow()) {
        GUIScreen_Notifications::Show();
    } else if (GUIScreen_Rating::ShouldShow()) {
        GUIScreen_Rating::Show();
    } else if (ShouldShowCredits()) {
        SaveGameManager::SetProperty(CreditsShownForStarsKey, ChallengeManager::Instance()->TotalMaxStars());
        MissionManager::Instance()->StartTemporaryMission(*MissionManager::Instance()->creditsMission);
    } else {
        GUIScreenManager::SetScreen<GUIScreen_Title>();
    }
    return true;
}

} // namespace vantrel
