#include "ui/missions/Mission_Singleplayer.h"

#include "core/AnalyticsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "player/Modifier.h"
#include "player/PlayerManager.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/HUDPieces.h"

namespace vantrel {

FIELDS(Mission_Singleplayer, easyModeModifiers, hardModeModifiers)

void Mission_Singleplayer::OnStartMission()
{
    m_score = 0;
    m_scoreToAdd = 0;
    AnalyticsManager::SendEvent("mission_started", "id", MissionId());
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->SetScore(0, false);
    if (auto* piece = GUIPiece::Get<GUIPiece_GameEvent>(); piece && tokensToPlay > 0)
        piece->Show();
    if (AllowStuntPoints() && StuntManager::Instance()) {
        Listen(StuntManager::Instance()->ComboBroken, &Mission_Singleplayer::OnStuntComboBroken);
        Listen(StuntManager::Instance()->PointsAdded, &Mission_Singleplayer::OnStuntPointsAdded);
    }
    bool isHard = RankManager::CurrentDifficulty() == Difficulty::Hard;
    for (const Ref<Modifier>& modifier : isHard ? hardModeModifiers : easyModeModifiers)
        m_modifiers.push_back(TransformUtils::Instantiate(modifier.Get(), &GetTransform()));
}

void Mission_Singleplayer::OnStopMission(StopMissionResult result)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>())
        piece->Hide();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameEvent>())
        piece->Hide();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->Hide();
    if (StuntManager::Instance()) {
        Unlisten(StuntManager::Instance()->ComboBroken, &Mission_Singleplayer::OnStuntComboBroken);
        Unlisten(StuntManager::Instance()->PointsAdded, &Mission_Singleplayer::OnStuntPointsAdded);
    }
    Super::OnStopMission(result);
}

void Mission_Singleplayer::OnGameLoaded()
{
    ShowNotifications();
    InvokeSpawnPlayer();
}

void Mission_Singleplayer::ShowNotifications() const
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>()) {
        piece->ShowForGame();
        piece->SetScore(m_score);
    }
}

// A photo that the game takes by itself takes but a moment, for which nothing is hidden.
void Mission_Singleplayer::OnTrickShotScreenOpening(GUIScreen& screen)
{
    Super::OnTrickShotScreenOpening(screen);
    if (static_cast<GUIScreen_GamePhoto&>(screen).IsAutomaticPhoto())
        return;
    for (GUIPiece* piece : {static_cast<GUIPiece*>(GUIPiece::Get<GUIPiece_GamePauseToggle>()),
                            static_cast<GUIPiece*>(GUIPiece::Get<GUIPiece_GameScore>()),
                            static_cast<GUIPiece*>(GUIPiece::Get<GUIPiece_GameEvent>()),
                            static_cast<GUIPiece*>(GUIPiece::Get<GUIPiece_GameNotification>()),
                            static_cast<GUIPiece*>(GUIPiece::Get<GUIPiece_GameBooster>())})
        if (piece)
            piece->Hide();
    SetTaskVisible(false);
}

void Mission_Singleplayer::OnTrickShotScreenClosing(GUIScreen& screen)
{
    Super::OnTrickShotScreenClosing(screen);
    if (!IsRunning() || !PlayerManager::LivingPlayer())
        return;
    // If the player has paused, the button stays away: the pause has buttons of its own, and wouldn't hide this one.
    auto* toggle = GUIPiece::Get<GUIPiece_GamePauseToggle>();
    if (toggle && GUIScreenManager::CurrentScreen() != GUIScreen::Get<GUIScreen_GamePause>())
        toggle->Show();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->Show();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameEvent>(); piece && tokensToPlay > 0)
        piece->Show();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameBooster>())
        piece->ShowIfNeeded();
    SetTaskVisible(true);
}

void Mission_Singleplayer::OnGameDeadScreenOpening(GUIScreen& screen)
{
    Super::OnGameDeadScreenOpening(screen);
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>())
        piece->Hide();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameBooster>())
        piece->Hide();
}

void Mission_Singleplayer::OnGameScreenOpening(GUIScreen& screen)
{
    Super::OnGameScreenOpening(screen);
    ShowNotifications();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->Show();
}

void Mission_Singleplayer::OnReadyToRestart()
{
    DestroyModifiers();
    Super::OnReadyToRestart();
}

void Mission_Singleplayer::OnDestroyed()
{
    Super::OnDestroyed();
    DestroyModifiers();
}

void Mission_Singleplayer::DestroyModifiers()
{
    for (const Ref<Modifier>& modifier : std::exchange(m_modifiers, {}))
        if (modifier)
            engine::Destroy(&modifier->GetObject());
}

void Mission_Singleplayer::AddScore(int scoreToAdd, bool highlight)
{
    m_score += scoreToAdd;
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->SetScore(m_score, highlight);
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>())
        piece->SetScore(m_score);
}

void Mission_Singleplayer::AddScoreFloat(float scoreToAdd)
{
    m_scoreToAdd += scoreToAdd;
    if (int whole = int(std::floor(m_scoreToAdd)); whole > 0) {
        m_scoreToAdd -= float(whole);
        AddScore(whole, false);
    }
}

void Mission_Singleplayer::AddStuntPoints(int points, int combo, const std::string& description, bool ignited)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->AddStuntPoints(points, combo, description, ignited,
                              {this, &Mission_Singleplayer::OnStuntPointsFinishAdded});
    else
        OnStuntPointsFinishAdded(points, combo);
}

void Mission_Singleplayer::OnStuntPointsAdded(int points, int combo, const std::string& description, bool ignited)
{
    AddStuntPoints(points, combo, description, ignited);
}

void Mission_Singleplayer::OnStuntPointsFinishAdded(int points, int combo)
{
    AddScore(points * std::max(1, combo), true);
}

void Mission_Singleplayer::OnStuntComboBroken()
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameScore>())
        piece->BreakCombo();
}

} // namespace vantrel
