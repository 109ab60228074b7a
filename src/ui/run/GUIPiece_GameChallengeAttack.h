// Challenges against the clock, one after the other: what to do now, the time that is left, and what it brought.
#pragma once

#include "ui/core/GUIPiece.h"

namespace engine {
class Label;
class Sprite;
} // namespace engine

namespace vantrel {

class Challenge;
class GUIElement_GameChallenge;

class GUIPiece_GameChallengeAttack : public GUIPiece {
    COMPONENT(GUIPiece_GameChallengeAttack, GUIPiece)
public:
    Needed<GUIElement_GameChallenge> challengeElement;
    Needed<GUITransition> challengeTransition;
    // Points out that a new challenge has come.
    Needed<GUITransition> attentionTransition;
    // Game seconds.
    float attentionShowDuration = 3;
    // Only in the pause.
    Needed<GUITransition> pauseTransition;
    Needed<Sprite> timerSprite, timerFailSprite;
    // Grows through the row when the time is up.
    Needed<Sprite> failStrikeoutSprite;
    int failStrikeoutWidth = 1200;
    float failStrikeoutDuration = 0.25f;
    Needed<Label> scoreLabel;

    void SetChallenge(Challenge& challenge);
    void ShowChallengePoints(int points);
    void HideChallenge();
    void HideAttention();
    // The share of the time that is left.
    void UpdateTimer(float ratio);

protected:
    void OnHiding() override { HideChallenge(); }
    void OnUpdate() override;
};

} // namespace vantrel
