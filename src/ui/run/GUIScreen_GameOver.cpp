#include "ui/run/GUIScreen_GameOver.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/input/Controls.h"
#include "missions/Mission.h"
#include "player/PhysicsManager.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/FXEffects.h"
#include "save/SaveGameManager.h"
#include "threats/Threat.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIScreen_GameRestart.h"
#include "ui/run/GUIScreen_Rank.h"

namespace vantrel {

FIELDS(GUIScreen_GameOver, scoreLabel, scoreUnitsLabel, bestScoreTransition, bestScoreLabel, homeButton, restartButton,
       cameraTargetSettings, cameraEaseType, cameraEaseDuration, threatCameraVerticalOffset,
       cullPlayerOffScreenThreshold)

void GUIScreen_GameOver::Setup(int score, int bestScore)
{
    LeaderboardUnits units = Mission::Instance()->Units();
    bool isTime = units == LeaderboardUnits::Second;
    scoreLabel->SetText(isTime ? Language::Number(score / 1000.0, 2) : Language::Number(score));
    const char* terms[][2] = {{"POINT", "POINTS"}, {"SECOND", "SECONDS"}, {"METRE", "METRES"}};
    scoreUnitsLabel->SetTerm(terms[int(units)][score != (isTime ? 1000 : 1)]);
    // All boards put the higher score first.
    bool isBest = score > bestScore;
    bestScoreTransition->SetVisible(isBest, false);
    bestScoreLabel->GetObject().SetActive(!isBest);
    bestScoreLabel->SetTerm("BEST_SO_FAR", {FormatValue(bestScore)});
}

void GUIScreen_GameOver::SetupFail(const std::string& reason)
{
    scoreLabel->SetText("");
    scoreUnitsLabel->SetTerm(reason);
    bestScoreTransition->SetVisible(false, true);
    bestScoreLabel->GetObject().SetActive(false);
}

Vec3 GUIScreen_GameOver::ThreatTarget() const
{
    Vec3 target = Threat::Instance()->GetCameraTarget();
    if (auto ground = PhysicsManager::Instance()->GetGroundHeightBelow(target.XY() + Vec2{0, 1}))
        target.y = std::max(*ground, target.y) + threatCameraVerticalOffset;
    return target;
}

void GUIScreen_GameOver::OnOpening()
{
    Super::OnOpening();
    if (Threat* threat = Threat::Instance()) {
        m_filteredThreatTargetPos = ThreatTarget();
        if (threat->cameraShake)
            threat->cameraShake->SetEnabled(false);
    }
    m_isMusicLowpassApplied = false;
    for (GUIButton* button : {homeButton.Get(), restartButton.Get()})
        Listen(button->Clicked, &GUIScreen_GameOver::OnContinueButtonClicked);
}

void GUIScreen_GameOver::OnOpened()
{
    Super::OnOpened();
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
}

// Who can't wait presses what he rides with, anywhere. With a pad that presses the selected button already.
void GUIScreen_GameOver::RestartByJump()
{
    if (!Controls::WentDown(Actions::Jump) || Controls::WentDown(Actions::Submit) || restartButton->IsDisabled() ||
        !restartButton->GetObject().IsActiveInHierarchy())
        return;
    restartButton->OnPress(true);
    restartButton->OnPress(false);
}

void GUIScreen_GameOver::OnUpdate()
{
    RestartByJump();
    if (const Player* player = Player::Instance()) {
        const MainCamera& camera = *MainCamera::Instance();
        float x = player->GetTransform().WorldPosition().x;
        if (x < float(camera.GetCameraLeftPosX(0)) - cullPlayerOffScreenThreshold ||
            x > float(camera.GetCameraRightPosX(0)) + cullPlayerOffScreenThreshold)
            PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    }
    if (!m_isMusicLowpassApplied && SoundManager::Instance() && !SoundManager::Instance()->IsPlayingSting()) {
        m_isMusicLowpassApplied = true;
        SoundManager::SetMusicLowpass(Name(), true, true);
    }
}

void GUIScreen_GameOver::OnClosing()
{
    Super::OnClosing();
    SoundManager::SetMusicLowpass(Name(), false);
    if (SaveGameManager::IsLoaded())
        SaveGameManager::Save();
    for (GUIButton* button : {homeButton.Get(), restartButton.Get()})
        Unlisten(button->Clicked, &GUIScreen_GameOver::OnContinueButtonClicked);
}

void GUIScreen_GameOver::OnContinueButtonClicked(GUIButton& button)
{
    if (!GUIScreen_Rank::CanSkipScreen())
        GUIScreenManager::PushScreen<GUIScreen_Rank>();
    else if (&button == restartButton)
        Mission::Instance()->Begin();
    else
        GUIScreenManager::PushScreen<GUIScreen_GameRestart>();
}

bool GUIScreen_GameOver::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                            CameraTarget& currentTarget)
{
    Vec3 goal = currentTarget.pos;
    if (Threat::Instance()) {
        m_filteredThreatTargetPos = Lerp(m_filteredThreatTargetPos, ThreatTarget(), 5 * deltaTime);
        goal = m_filteredThreatTargetPos;
    } else if (Player::Instance()) {
        goal = Player::Instance()->GetTransform().WorldPosition();
    }
    goal.z = 0;
    currentTarget = initialTarget;
    currentTarget.EaseToSettings(cameraTargetSettings, cameraEaseType, elapsedTime, cameraEaseDuration);
    currentTarget.pos = MathUtils::Ease(initialTarget.pos, goal, cameraEaseType, elapsedTime, cameraEaseDuration);
    return true;
}

} // namespace vantrel
