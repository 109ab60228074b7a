// The player's coins, or his tokens: comes in when one of them changes and goes by itself. Menus of the run show both
// in turn.
#pragma once

#include "core/SimpleStateMachine.h"
#include "engine/gui/Label.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUIPiece_GameCoinCount : public GUIPiece {
    COMPONENT(GUIPiece_GameCoinCount, GUIPiece)
public:
    enum class State { Hidden, ShowingCoins, HideCoinsToShowTokens, ShowingTokens, HideTokensToShowCoins };

    // Real seconds after the last change.
    float autoHideDelay = 2;
    Needed<GUITransition> transition;
    Needed<Transform> coinsContainer;
    Needed<Label> coinCountText;
    Needed<Transform> tokensContainer;
    Needed<Label> tokenCountText;
    float cycleTransitionDuration = 0.3f;
    Ease cycleHideEaseType = Ease::QuintOut;
    Ease cycleShowEaseType = Ease::QuintOut;
    Vec3 cycleHideScale{1, 0, 1};
    // "+25", from the coin to the count.
    Needed<Transform> addedCoinsPivot;
    Needed<Transform> addedCoinsContainer;
    Vec3 addedCoinsStartOffset{0, 150, 0};
    float addedCoinsContainerAngleMax = 20;
    Needed<Label> addedCoinCountText;
    float addedCoinsScaleUpDuration = 0.5f;
    float addedCoinsEndScale = 0.5f;
    float addedCoinsEndAlpha = 0.25f;
    float addedCoinsShowDuration = 1;
    Ease addedCoinsShowEaseType = Ease::QuintIn;

    // Set while others need its corner.
    bool BlockAutoShow = false;

    void SetCoinCount(int coinCount);
    void SetTokenCount(int tokenCount);
    void ShowAddedCoinCount(Vec3 worldPosition, int addedCoinCount);
    bool IsShowingCoinsOrTokens() const { return m_stateMachine.State() != State::Hidden; }
    bool ShouldCycle() const;

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnUpdate() override;

private:
    void OnPurseChanged(int coins, int tokens);
    void OnStateEntered(State state);
    void OnStateExited(State state, State next);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void ScaleBlock(Transform& block, Vec3 scale, Ease ease);
    void ShrinkAddedCoins();
    void HideAddedCoins();

    SimpleStateMachine<State> m_stateMachine;
    int m_lastCoinCount = 0;
    int m_lastTokenCount = 0;
    float m_autoHideTime = 0;
    bool m_hasCoinCountChanged = false;
    bool m_hasAddedCoins = false;
    bool m_hasTokenCountChanged = false;
    bool m_wasCycling = false;
};

} // namespace vantrel
