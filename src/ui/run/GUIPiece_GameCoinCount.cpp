#include "ui/run/GUIPiece_GameCoinCount.h"

#include "core/GUIUtils.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/tween/Tween.h"
#include "missions/Mission.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIWidgets.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"

namespace vantrel {

FIELDS(GUIPiece_GameCoinCount, autoHideDelay, transition, coinsContainer, coinCountText, tokensContainer,
       tokenCountText, cycleTransitionDuration, cycleHideEaseType, cycleShowEaseType, cycleHideScale, addedCoinsPivot,
       addedCoinsContainer, addedCoinsStartOffset, addedCoinsContainerAngleMax, addedCoinCountText,
       addedCoinsScaleUpDuration, addedCoinsEndScale, addedCoinsEndAlpha, addedCoinsShowDuration,
       addedCoinsShowEaseType)

void GUIPiece_GameCoinCount::OnCreated()
{
    Super::OnCreated();
    m_stateMachine.SetState(State::Hidden);
    ListenForLife(m_stateMachine.StateEntered, &GUIPiece_GameCoinCount::OnStateEntered);
    ListenForLife(m_stateMachine.StateExited, &GUIPiece_GameCoinCount::OnStateExited);
    ListenForLife(m_stateMachine.StateUpdated, &GUIPiece_GameCoinCount::OnStateUpdated);
    ListenForLife(RunPurse::Changed, &GUIPiece_GameCoinCount::OnPurseChanged);
    ListenForLife(RunPurse::CoinsAdded, &GUIPiece_GameCoinCount::ShowAddedCoinCount);
}

bool GUIPiece_GameCoinCount::ShouldCycle() const
{
    return GUIScreen::IsOpen<GUIScreen_GamePause>() || GUIScreen::IsOpen<GUIScreen_GameOver>();
}

void GUIPiece_GameCoinCount::OnShowing()
{
    Super::OnShowing();
    // When it was hidden it was left in whatever state it was.
    m_stateMachine.SetState(State::Hidden);
    if (SaveGameManager::IsLoaded()) {
        // With what the run has brought so far.
        Ref<Mission> mission = Mission::Instance();
        m_lastCoinCount = SaveGameManager::Coins() + (mission ? mission->Purse().PendingCoins() : 0);
        m_lastTokenCount = SaveGameManager::Tokens() + (mission ? mission->Purse().PendingTokens() : 0);
    }
    coinCountText->SetText(Language::Number(m_lastCoinCount));
    tokenCountText->SetText(Language::Number(m_lastTokenCount));
    m_hasCoinCountChanged = false;
    m_hasTokenCountChanged = false;
    m_hasAddedCoins = false;
    addedCoinsContainer->GetObject().SetActive(false);
}

void GUIPiece_GameCoinCount::OnUpdate()
{
    Super::OnUpdate();
    // The count stands above the result's board, which is on the right in mirrored rides, too. Set in every frame, as
    // parts that appear later mirror themselves.
    if (*ScreenEvents::IsResultOpen)
        for (GUIMirrorFlip* flip : GetObject().GetComponentsInChildren<GUIMirrorFlip>())
            flip->UpdateFlip(false);
    if (BlockAutoShow && !ShouldCycle())
        m_stateMachine.SetState(State::Hidden);
    m_stateMachine.UpdateState();
}

void GUIPiece_GameCoinCount::OnPurseChanged(int coins, int tokens)
{
    SetCoinCount(coins);
    SetTokenCount(tokens);
}

void GUIPiece_GameCoinCount::SetCoinCount(int coinCount)
{
    if (std::exchange(m_lastCoinCount, coinCount) == coinCount)
        return;
    coinCountText->SetText(Language::Number(coinCount));
    m_hasCoinCountChanged = true;
}

void GUIPiece_GameCoinCount::SetTokenCount(int tokenCount)
{
    if (std::exchange(m_lastTokenCount, tokenCount) == tokenCount)
        return;
    tokenCountText->SetText(Language::Number(tokenCount));
    m_hasTokenCountChanged = true;
}

void GUIPiece_GameCoinCount::ScaleBlock(Transform& block, Vec3 scale, Ease ease)
{
    Tween::KillAll(block);
    Tween::Scale(block, scale, cycleTransitionDuration).SetEase(ease);
}

void GUIPiece_GameCoinCount::OnStateEntered(State state)
{
    bool coins = state == State::ShowingCoins;
    if (state == State::Hidden) {
        transition->Hide();
    } else if (coins || state == State::ShowingTokens) {
        // The full time, however often the other count was renewed.
        m_autoHideTime = autoHideDelay;
        transition->Show();
        coinsContainer->GetObject().SetActive(coins);
        tokensContainer->GetObject().SetActive(!coins);
        Transform& block = coins ? *coinsContainer : *tokensContainer;
        block.SetScale(cycleHideScale);
        ScaleBlock(block, Vec3::One, cycleShowEaseType);
    } else {
        ScaleBlock(state == State::HideCoinsToShowTokens ? *coinsContainer : *tokensContainer, cycleHideScale,
                   cycleHideEaseType);
    }
}

void GUIPiece_GameCoinCount::OnStateExited(State state, State)
{
    if (state == State::HideCoinsToShowTokens)
        coinsContainer->GetObject().SetActive(false);
    else if (state == State::HideTokensToShowCoins)
        tokensContainer->GetObject().SetActive(false);
}

void GUIPiece_GameCoinCount::OnStateUpdated(State state, float realTime, float)
{
    bool cycles = ShouldCycle();
    // After the pause the ride goes on with the coins, whatever was shown last.
    bool hasCycled = std::exchange(m_wasCycling, cycles) && !cycles;
    auto go = [this](State next) { m_stateMachine.SetState(next); };
    switch (state) {
    case State::Hidden:
        if (cycles)
            go(State::ShowingCoins);
        else if (BlockAutoShow)
            return;
        else if (m_hasTokenCountChanged)
            go(State::ShowingTokens);
        else if (m_hasCoinCountChanged || m_hasAddedCoins)
            go(State::ShowingCoins);
        break;
    case State::ShowingCoins:
        if (m_hasCoinCountChanged || m_hasAddedCoins) {
            m_hasCoinCountChanged = false;
            m_hasAddedCoins = false;
            // Coins that keep coming don't put off a token that waits.
            if (!m_hasTokenCountChanged)
                m_autoHideTime = realTime + autoHideDelay;
        } else if (realTime >= m_autoHideTime) {
            go(cycles || m_hasTokenCountChanged ? State::HideCoinsToShowTokens : State::Hidden);
        }
        break;
    case State::ShowingTokens:
        if (m_hasAddedCoins || (hasCycled && !m_hasTokenCountChanged)) {
            go(State::HideTokensToShowCoins);
        } else if (m_hasTokenCountChanged) {
            m_hasTokenCountChanged = false;
            m_autoHideTime = realTime + autoHideDelay;
        } else if (realTime >= m_autoHideTime) {
            go(cycles || m_hasCoinCountChanged ? State::HideTokensToShowCoins : State::Hidden);
        }
        break;
    case State::HideCoinsToShowTokens:
        if (hasCycled || realTime >= cycleTransitionDuration)
            go(hasCycled && !m_hasTokenCountChanged ? State::ShowingCoins : State::ShowingTokens);
        break;
    case State::HideTokensToShowCoins:
        if (realTime >= cycleTransitionDuration)
            go(State::ShowingCoins);
        break;
    }
}

void GUIPiece_GameCoinCount::ShowAddedCoinCount(Vec3 worldPosition, int addedCoinCount)
{
    Transform& burst = *addedCoinsContainer;
    Tween::KillAll(burst);
    Tween::KillAll(*addedCoinCountText);
    addedCoinCountText->SetText("+" + Language::Number(addedCoinCount));
    addedCoinCountText->SetAlpha(1);
    burst.SetPosition(GUIUtils::WorldToLocalPosition(worldPosition, *addedCoinsPivot) + addedCoinsStartOffset);
    burst.SetRotation(Quat::Euler(0, 0, Random::Range(-addedCoinsContainerAngleMax, addedCoinsContainerAngleMax)));
    burst.SetScale({});
    burst.GetObject().SetActive(true);
    Tween::Scale(burst, Vec3::One, addedCoinsScaleUpDuration)
        .SetEase(Ease::BackOut)
        .OnDone(this, &GUIPiece_GameCoinCount::ShrinkAddedCoins);
    Tween::Position(burst, {}, addedCoinsShowDuration)
        .SetEase(addedCoinsShowEaseType)
        .OnDone(this, &GUIPiece_GameCoinCount::HideAddedCoins);
    m_hasAddedCoins = true;
}

void GUIPiece_GameCoinCount::ShrinkAddedCoins()
{
    float duration = addedCoinsShowDuration - addedCoinsScaleUpDuration;
    Tween::Scale(*addedCoinsContainer, Vec3::One * addedCoinsEndScale, duration).SetEase(addedCoinsShowEaseType);
    Tween::Value(*addedCoinCountText, &Label::Alpha, &Label::SetAlpha, addedCoinsEndAlpha, duration)
        .SetEase(addedCoinsShowEaseType);
}

void GUIPiece_GameCoinCount::HideAddedCoins() { addedCoinsContainer->GetObject().SetActive(false); }

} // namespace vantrel
