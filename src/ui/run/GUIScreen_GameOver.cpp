// What the result shows. How it looks at the world stands in GameOverView.cpp.
#include "ui/run/GUIScreen_GameOver.h"

#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/object/App.h"
#include "engine/tween/Tween.h"
#include "missions/GiftManager.h"
#include "missions/Leaderboards.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/comments/Comment.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUILeaderboard.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/hub/HubPieces.h"
#include "ui/missions/Mission_Singleplayer.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/RunScreens.h"
#include "ui/run/TokenRestart.h"

namespace vantrel {

FIELDS(GUIScreen_GameOver::Photo, texture, pivot)
FIELDS(GUIScreen_GameOver, missionTitleTransition, missionIconSprite, missionNameLabel, scoreRoot, caughtTransition,
       scoreLabel, scoreUnitsLabel, scoreCountDuration, difficultySprite, bestScoreTransition, bestScoreLabel,
       bestScoreSting, highScoreWindowTransition, highScoreLabel, playerName, submitButton, submitButtonTransition,
       leaderboardTransition, leaderboardRef, goodScoreComments, badScoreComments, failWindowTransition,
       failDescriptionLabel, nextButton, nextButtonTransition, homeButton, restartButton, tokenRestartButton,
       homeButtonTransition, restartButtonTransition, tokenRestartButtonTransition, tokenRestartCostLabel,
       tokenRestartFreeObject, tokenRestartClickedSound, adButton, adTransition, adZoneId, photos, photosButton,
       photosButtonTransition, buttonShowTransition, cameraTargetSettings, mirroredCameraOffset, uprightCameraOffset,
       cameraEaseType, cameraEaseDuration, threatCameraVerticalOffset, cullPlayerOffScreenThreshold)

static constexpr int PlacesForHighScores = 10;
// Until the buttons have come, and the player has seen that the ride is over.
static constexpr double SecondsToSee = 0.4;
// A player who still hammers signs after the first of these, and goes on after the second, when he has read what the
// run has brought.
static constexpr double SecondsToSign = 1.5;
static constexpr double SecondsToRead = 3;

void GUIScreen_GameOver::OnCreated()
{
    Super::OnCreated();
    ListenForLife(submitButton->Clicked, &GUIScreen_GameOver::OnSubmitButtonClicked);
    ListenForLife(adButton->Clicked, &GUIScreen_GameOver::OnAdButtonClicked);
    ListenForLife(photosButton->Clicked, &GUIScreen_GameOver::OnPhotosButtonClicked);
    ListenForLife(playerName->AvatarChanged, &GUIScreen_GameOver::OnAvatarChanged);
    ListenForLife(playerName->NameChanged, &GUIScreen_GameOver::OnNameChanged);
    // After writing his name the player signs with the next press, unless he has just pressed on his face.
    ListenForLife(playerName->EditStopped, [this] {
        if (playerName->avatarEditButton->CurrentState() != GUIButton::State::Pressed)
            Interface::Select(&submitButton->GetObject());
    });
    ListenForLife(App::Quitting, &GUIScreen_GameOver::EnterScore);
}

void GUIScreen_GameOver::Setup(int score, const std::string& leaderboardId,
                               std::shared_ptr<SaveGameLeaderboardEntry> leaderboardEntry, int badScoreThreshold)
{
    m_result = {};
    m_result.entry = std::move(leaderboardEntry);
    m_result.group = LeaderboardManager::Instance()->GetLeaderboardGroup(leaderboardId);
    if (!m_result.group) {
        SetupFail("GAME_OVER");
        return;
    }
    LeaderboardGroup& group = *m_result.group;
    ShowScore(score, group.Units(), group.PersonalBestScore());
    const ILeaderboard& board = group.GetLocalLeaderboard();
    int& place = m_result.place;
    while (place < board.EntryCount() &&
           !LeaderboardUtils::IsScoreBetter(group.Sorting(), score, board.GetEntry(place)->Score()))
        place++;
    m_result.isBadScore = badScoreThreshold != 0 && place >= PlacesForHighScores &&
                          LeaderboardUtils::IsScoreBetter(group.Sorting(), badScoreThreshold, score);
    m_result.isHighScore = LeaderboardUtils::IsHighScore(board, score, PlacesForHighScores);
    ShowResult();
}

void GUIScreen_GameOver::SetupFail(const std::string& reason)
{
    m_result = {};
    m_result.isFail = true;
    scoreRoot->SetActive(false);
    failDescriptionLabel->SetTerm(reason);
    ShowResult();
}

void GUIScreen_GameOver::ShowScore(int score, LeaderboardUnits units, int personalBest)
{
    scoreRoot->SetActive(true);
    const Player* player = Player::Instance();
    m_result.wasCaught = player && player->IsCaught();
    m_hands.Begin(SecondsToSee, HandsAtRest::ShortRest);
    Tween::KillAll(*scoreLabel);
    Tween::Custom(*scoreLabel, scoreCountDuration, [this, score, units](float ratio) {
        int shown = ratio < 1 ? int(float(score) * ratio) : score;
        scoreLabel->SetText(LeaderboardUnitsExtensions::FormatScore(units, shown));
    }).SetEase(Ease::QuadOut);
    scoreUnitsLabel->SetText(LeaderboardManager::Instance()->GetUnitsString(units, score));
    difficultySprite->GetObject().SetActive(RankManager::CurrentDifficulty() == Difficulty::Hard);
    // All boards put the higher score first.
    m_result.isPersonalBest = score > personalBest;
    if (m_result.isPersonalBest && SoundManager::Instance())
        SoundManager::Instance()->PlaySting(bestScoreSting, false);
    bestScoreLabel->GetObject().SetActive(!m_result.isPersonalBest);
    bestScoreLabel->SetTerm("BEST_SO_FAR", {LeaderboardUnitsExtensions::FormatScore(units, personalBest)});
}

void GUIScreen_GameOver::ShowResult()
{
    caughtTransition->SetVisible(m_result.wasCaught);
    bestScoreTransition->SetVisible(m_result.isPersonalBest);
    if (m_result.isFail) {
        failWindowTransition->Show();
        ShowNormalButtons();
        if (badScoreComments)
            badScoreComments->Speak();
        return;
    }
    missionTitleTransition->Show();
    if (m_result.isHighScore) {
        LeaderboardManager::KeepUnsigned(m_result.group->MissionId(), *m_result.entry);
        highScoreLabel->SetTerm(m_result.isPersonalBest ? "HIGH_SCORE" : "HIGH_SCORE_PLACE",
                                {Language::Number(m_result.place + 1)});
        highScoreWindowTransition->Show();
        submitButtonTransition->Show();
        GUIButton::SelectDefault();
    } else {
        ShowLeaderboard();
    }
}

void GUIScreen_GameOver::ShowLeaderboard()
{
    leaderboardTransition->Show();
    m_result.group->ClearCachedData();
    leaderboardRef->GetInstance<GUILeaderboard>()->Setup(m_result.group, LeaderboardScope::Local, m_result.entry);
    ShowNormalButtons();
    ShowGiftButton();
    CommentMessageBag* comments = m_result.isPersonalBest ? goodScoreComments.Get()
                                  : m_result.isBadScore   ? badScoreComments.Get()
                                                          : nullptr;
    if (comments)
        comments->Speak();
}

void GUIScreen_GameOver::ShowNormalButtons()
{
    const Mission& mission = *Mission::Instance();
    if (!GUIScreen_Rank::CanSkipScreen()) {
        nextButtonTransition->Show();
    } else {
        if (mission.AllowRestart() && mission.tokensToPlay <= 0) {
            restartButtonTransition->Show();
        } else if (mission.AllowRestart()) {
            TokenRestart::ShowCost(*tokenRestartButton, *tokenRestartCostLabel, *tokenRestartFreeObject);
            tokenRestartButtonTransition->Show();
            // This button costs tokens, and stands where the player has just signed.
            m_hands.Begin();
        }
        homeButtonTransition->Show();
        ShowPhotos();
    }
    // Keys begin at a button that can be pressed.
    if (tokenRestartButtonTransition->IsShowing() && tokenRestartButton->IsDisabled())
        Interface::Select(&homeButton->GetObject());
    else
        GUIButton::SelectDefault();
    if (buttonShowTransition && float(GUIUtils::UIWidth()) <= NarrowAspect * float(GUIUtils::UIHeight()))
        buttonShowTransition->Show();
}

void GUIScreen_GameOver::ShowGiftButton()
{
    const GiftManager* gifts = GiftManager::Instance();
    if (leaderboardTransition->IsShowing() && gifts && gifts->IsGiftAdAvailable(adZoneId))
        adTransition->Show();
}

void GUIScreen_GameOver::OnAdButtonClicked(GUIButton&)
{
    auto* gift = GUIScreen::Get<GUIScreen_HubGift>();
    if (GUIScreenManager::IsBlocked() || !gift)
        return;
    gift->SetZoneId(adZoneId);
    CoverWith(gift, "gift");
}

void GUIScreen_GameOver::CoverWith(GUIScreen* screen, const std::string& backgroundName)
{
    m_isCovered = true;
    auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>();
    if (backdrop && !backgroundName.empty())
        backdrop->ShowBackground(backgroundName);
    GUIScreenManager::PushScreen(screen);
}

void GUIScreen_GameOver::ShowPhotos()
{
    UnloadPhotos();
    Ref<ScreenshotManager> store = ScreenshotManager::Instance();
    if (!store)
        return;
    // Some may have been thrown away by now.
    std::vector<int> taken = Mission::Instance()->ScreenshotIds();
    std::erase_if(taken, [&](int id) { return !store->IsScreenshotReady(id); });
    for (size_t i = 0; i < std::min(photos.size(), taken.size()); i++) {
        m_shownPhotos.push_back(taken[taken.size() - 1 - i]);
        store->LoadThumbnailImage(*photos[i].texture, m_shownPhotos[i]);
    }
    for (size_t i = 0; i < photos.size(); i++)
        photos[i].pivot->GetObject().SetActive(i < m_shownPhotos.size());
    photosButtonTransition->SetVisible(!m_shownPhotos.empty());
}

void GUIScreen_GameOver::UnloadPhotos()
{
    std::vector<int> shown = std::exchange(m_shownPhotos, {});
    if (Ref<ScreenshotManager> store = ScreenshotManager::Instance())
        for (size_t i = 0; i < shown.size(); i++)
            store->UnloadThumbnailImage(*photos[i].texture, shown[i]);
}

void GUIScreen_GameOver::OnPhotosButtonClicked(GUIButton&)
{
    if (!GUIScreenManager::IsBlocked())
        CoverWith(GUIScreen::Get<GUIScreen_HubPhotos>(), "photos");
}

// A player who leaves without signing keeps his best run all the same.
void GUIScreen_GameOver::EnterScore()
{
    if (!std::exchange(m_result.isHighScore, false))
        return;
    playerName->StopEditing();
    SaveGameManager::AddLeaderboardEntry(m_result.group->MissionId(), m_result.entry);
    Save();
    if (m_saveError == SaveError::None)
        LeaderboardManager::ForgetUnsigned();
}

void GUIScreen_GameOver::Save()
{
    if (!SaveGameManager::IsLoaded())
        return;
    if (SaveGameManager::Save() || !SaveGameManager::IsModified())
        m_saveError = SaveError::None;
    else if (m_saveError == SaveError::None)
        m_saveError = SaveError::New;
}

void GUIScreen_GameOver::OnAvatarChanged(Item& avatar)
{
    if (m_result.entry)
        m_result.entry->SetIconName(avatar.iconName);
}

void GUIScreen_GameOver::OnNameChanged(const std::string& newName)
{
    if (m_result.entry)
        m_result.entry->SetPlayerName(newName);
}

void GUIScreen_GameOver::OnSubmitButtonClicked(GUIButton&)
{
    if (!m_result.isHighScore || (!m_hands.DoesTouchCount() && !HasHammeredOn()))
        return;
    EnterScore();
    highScoreWindowTransition->Hide();
    submitButtonTransition->Hide();
    ShowLeaderboard();
}

// A player who has hammered for this long means it, but never to pay.
bool GUIScreen_GameOver::HasHammeredOn() const
{
    return !tokenRestartButtonTransition->IsShowing() &&
           m_hands.Seconds() >= (m_result.isHighScore ? SecondsToSign : SecondsToRead);
}

std::array<GUIButton*, 4> GUIScreen_GameOver::ContinueButtons() const
{
    return {nextButton, restartButton, tokenRestartButton, homeButton};
}

void GUIScreen_GameOver::OnContinueButtonClicked(GUIButton& button)
{
    if (!m_hands.DoesTouchCount() && !HasHammeredOn())
        return;
    if (&button == nextButton)
        RunScreens::ShowRank();
    else if (&button == homeButton)
        RunScreens::GoHome();
    else if (&button == restartButton || TokenRestart::Pay(tokenRestartClickedSound))
        Mission::Instance()->Begin();
}

bool GUIScreen_GameOver::OnBack()
{
    if (playerName->IsEditing()) {
        playerName->StopEditing();
        return true;
    }
    // There is nothing to go back to, so the key that goes back shows which button leads on.
    for (auto [button, transition] :
         {std::pair(homeButton, homeButtonTransition), std::pair(nextButton, nextButtonTransition),
          std::pair(submitButton, submitButtonTransition)})
        if (transition->IsShowing()) {
            Controls::SetScheme(ControlScheme::Controller);
            Interface::Select(&button->GetObject());
        }
    return false;
}

} // namespace vantrel
