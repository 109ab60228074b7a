#include "ui/run/GUIPiece_GameChallengeAttack.h"

#include "engine/content/Fields.h"
#include "engine/tween/Tween.h"
#include "ui/hub/HubPieces.h"
#include "ui/run/GUIElement_GameChallenge.h"
#include "ui/run/GUIScreen_GamePause.h"

namespace vantrel {

FIELDS(GUIPiece_GameChallengeAttack, challengeElement, challengeTransition, attentionTransition, attentionShowDuration,
       pauseTransition, timerSprite, timerFailSprite, failStrikeoutSprite, failStrikeoutWidth, failStrikeoutDuration,
       scoreLabel)

void GUIPiece_GameChallengeAttack::SetChallenge(Challenge& challenge)
{
    challengeElement->SetChallenge(&challenge);
    challengeTransition->Show();
    scoreLabel->GetObject().SetActive(false);
    failStrikeoutSprite->GetObject().SetActive(false);
    UpdateTimer(1);
    attentionTransition->Show();
    CancelInvoke(&GUIPiece_GameChallengeAttack::HideAttention);
    Invoke(&GUIPiece_GameChallengeAttack::HideAttention, attentionShowDuration);
}

void GUIPiece_GameChallengeAttack::ShowChallengePoints(int points)
{
    // The last state of the challenge, before the mission takes it away.
    challengeElement->UpdateCompletion();
    // The points stand where "New!" was.
    HideAttention();
    scoreLabel->SetText("+" + Language::Number(points));
    scoreLabel->GetObject().SetActive(true);
    Punch(scoreLabel->GetTransform(), 1.25f, 0.5f);
}

void GUIPiece_GameChallengeAttack::HideChallenge() { challengeTransition->Hide(); }

void GUIPiece_GameChallengeAttack::HideAttention()
{
    CancelInvoke(&GUIPiece_GameChallengeAttack::HideAttention);
    attentionTransition->Hide();
}

void GUIPiece_GameChallengeAttack::UpdateTimer(float ratio)
{
    bool isOver = ratio <= 0;
    timerFailSprite->GetObject().SetActive(isOver);
    timerSprite->GetObject().SetActive(!isOver);
    if (!isOver)
        timerSprite->SetFillAmount(ratio);
    Object& strikeout = failStrikeoutSprite->GetObject();
    if (!isOver || strikeout.IsActive())
        return;
    strikeout.SetActive(true);
    failStrikeoutSprite->SetWidth(failStrikeoutSprite->minWidth);
    Tween::KillAll(*failStrikeoutSprite);
    Tween::Value(*failStrikeoutSprite, &Sprite::Width, &Sprite::SetWidth, failStrikeoutWidth, failStrikeoutDuration);
}

void GUIPiece_GameChallengeAttack::OnUpdate() { pauseTransition->SetVisible(GUIScreen::IsOpen<GUIScreen_GamePause>()); }

} // namespace vantrel
