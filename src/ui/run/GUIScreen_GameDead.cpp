#include "ui/run/GUIScreen_GameDead.h"

#include "core/AdManager.h"
#include "core/AnalyticsManager.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/system/Random.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIElement_GameBooster.h"

namespace vantrel {

FIELDS(GUIScreen_GameDead, timeScale, slowDownDuration, waitDuration, speedUpDuration, finishDuration,
       minRankForSecondChance, secondChanceDuration, easySecondChanceDuration, secondChanceTransition, boosterList,
       timer, severalTimerPosition, severalTimerScale, severalBoostersPosition, severalBoostersScale, timerPivot,
       timerShakeAngle, timerShakeOffset, fillSprite, buyPopupTransition, boosterIconSprite, boosterNameLabel,
       boosterDescriptionLabel, boosterCostLabel, coinCountLabel, watchVideoButton, playGameButton, buyBoosterButton,
       cancelButton, adZoneId, giftBoosterCount, buttonBaseNode, buttonOffset, window, windowBaseHeight)

// A player who jumps in a steady rhythm presses once more before he has seen the offer. That press doesn't decline it.
static constexpr double SecondsToSeeOffer = 0.4;
// A player who still hammers after this long has seen the offer, too, and wants to go on.
static constexpr double SecondsToStopHammering = 1.2;

static void SlowTo(float scale) { TimeScaleManager::SetTimeScale("game_dead", scale); }

static bool HasChance(const Mission* mission)
{
    return mission && mission->AllowSecondChanceItem() && !mission->HasUsedSecondChance() &&
           !mission->secondChanceBoosters.empty() && SaveGameManager::IsLoaded();
}

void GUIScreen_GameDead::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_GameDead::OnStateUpdated);
    ListenForLife(watchVideoButton->Clicked, &GUIScreen_GameDead::OnAdButtonClicked);
    ListenForLife(playGameButton->Clicked, &GUIScreen_GameDead::OnAdButtonClicked);
    ListenForLife(buyBoosterButton->Clicked, &GUIScreen_GameDead::OnBuyBoosterButtonClicked);
    ListenForLife(cancelButton->Clicked, &GUIScreen_GameDead::OnCancelButtonClicked);
    // A new body comes a moment after its booster is used. Time is held until then, so that a flight can ease it back.
    ListenForLife(PlayerManager::PlayerAdded, [](Player&, Player*) { SlowTo(1); });
    m_singleTimerPosition = timer->Position();
    m_singleTimerScale = timer->Scale();
    m_singleBoosterPosition = boosterList->GetTransform().Position();
    m_singleBoosterScale = boosterList->GetTransform().Scale();
}

void GUIScreen_GameDead::OnOpening()
{
    Super::OnOpening();
    m_isRevived = false;
    m_hasFinished = false;
    m_stateMachine.SetState(State::SlowingDown, true);
}

// However it was closed, time goes on.
void GUIScreen_GameDead::OnClosed()
{
    Super::OnClosed();
    SlowTo(1);
}

// The run's own screen frames the hero as long as there is something of him.
bool GUIScreen_GameDead::UpdateCameraTarget(float, float, const CameraTarget&, CameraTarget&)
{
    return !Player::Instance();
}

bool GUIScreen_GameDead::UseCameraShake() const
{
    State state = m_stateMachine.State();
    return state != State::WaitingToBuySecondChance && state != State::WatchingVideoForSecondChance;
}

// The next of many jumps comes too soon to be an answer.
static bool IsStillJumping(const HandsAtRest& hands)
{
    constexpr double SecondsToAnswer = 0.9, LongestRhythm = 1;
    return hands.Seconds() < SecondsToAnswer && GUICustomInput::RestBeforePress() < LongestRhythm;
}

void GUIScreen_GameDead::OnUpdate()
{
    if (MayDecline() && IsPressedBeside() && !IsStillJumping(m_hands))
        Decline();
    // Both questions wait while the player has turned to another window, and the press that brings him back isn't his
    // answer.
    if (IsAsking() && !App::HasFocus())
        m_hands.Begin(SecondsToSeeOffer);
    // The world waits, too: the threat would carry the hero on for as long as the player is away.
    if (m_stateMachine.State() == State::WaitingForSecondChance) {
        SlowTo(App::HasFocus() ? timeScale : 0);
        if (!App::HasFocus())
            m_stateMachine.SetState(State::WaitingForSecondChance, true);
    }
    m_hands.Update();
    m_stateMachine.UpdateState();
}

bool GUIScreen_GameDead::IsAsking() const
{
    State state = m_stateMachine.State();
    return state == State::WaitingForSecondChance || state == State::WaitingToBuySecondChance;
}

bool GUIScreen_GameDead::MayDecline() const
{
    return IsAsking() && (m_hands.HaveRested() || m_hands.Seconds() >= SecondsToStopHammering);
}

// A press on the ring of the offer, or on the window that sells, isn't beside the question.
bool GUIScreen_GameDead::IsPressedBeside() const
{
    if (m_stateMachine.State() == State::WaitingForSecondChance && Controls::WentDown(Actions::JumpKey))
        return true;
    const Widget& question = m_stateMachine.State() == State::WaitingForSecondChance ? *fillSprite : *window;
    auto area = Interface::AreaOf(question.GetObject());
    const auto& touches = Input::Touches();
    return std::any_of(touches.begin(), touches.end(), [&](const Touch& touch) {
        Object* pressed = Interface::FindAt(touch.position);
        return touch.hasBegun && !(area && area->Contains(touch.position)) &&
               !(pressed && pressed->GetComponent<GUIButton>());
    });
}

bool GUIScreen_GameDead::OnBack()
{
    if (!MayDecline())
        return false;
    Decline();
    return true;
}

void GUIScreen_GameDead::Decline()
{
    secondChanceTransition->Hide();
    buyPopupTransition->Hide();
    m_stateMachine.SetState(State::SpeedingUp);
}

void GUIScreen_GameDead::CacheSecondChanceAd() const
{
    if (!HasChance(Mission::Instance()) || RankManager::Rank() < minRankForSecondChance)
        return;
    AdManager::CacheAd(adZoneId, AdType::Video);
    AdManager::CacheAd(adZoneId, AdType::Playable);
}

void GUIScreen_GameDead::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::SlowingDown) {
        SlowTo(realTime < slowDownDuration ? Lerp(1, timeScale, realTime / slowDownDuration) : timeScale);
        if (realTime >= slowDownDuration)
            OfferSecondChance();
    } else if (state == State::WaitingForSecondChance) {
        fillSprite->SetFillAmount(realTime < OfferLasts() ? 1 - realTime / OfferLasts() : 1);
        ShakeTimer();
        if (realTime >= OfferLasts()) {
            secondChanceTransition->Hide();
            m_stateMachine.SetState(State::WaitingForABit);
        }
    } else if (state == State::WaitingForABit) {
        if (realTime >= waitDuration)
            m_stateMachine.SetState(State::SpeedingUp);
    } else if (state == State::SpeedingUp) {
        SlowTo(realTime < speedUpDuration ? Lerp(timeScale, 1, realTime / speedUpDuration) : 1);
        if (realTime >= speedUpDuration)
            m_stateMachine.SetState(State::Finishing);
    } else if (state == State::Finishing && (m_isRevived || realTime >= finishDuration)) {
        Finish();
    }
}

// While another screen or an advert is on its way this is tried again in the next frame.
void GUIScreen_GameDead::Finish()
{
    if (m_hasFinished || GUIScreenManager::IsBlocked())
        return;
    m_hasFinished = true;
    if (m_isRevived)
        GUIScreenManager::PopScreen();
    else
        Finished.Raise();
}

void GUIScreen_GameDead::OfferSecondChance()
{
    boosterList->ClearElements();
    Ref<Mission> mission = Mission::Instance();
    if (HasChance(mission)) {
        mission->CommitCoinsAndTokens();
        m_canShowVideoAd = AdManager::CanShowAd(adZoneId, AdType::Video);
        m_canShowPlayableAd = AdManager::CanShowAd(adZoneId, AdType::Playable);
        for (const Ref<Item_Booster>& booster : mission->secondChanceBoosters)
            if (booster->CanUse() && IsOffered(*booster))
                boosterList->AddElement<GUIElement_GameBooster>()->Setup(
                    *booster, {this, &GUIScreen_GameDead::OnBoosterButtonClicked});
    }
    if (boosterList->ElementCount() == 0) {
        m_stateMachine.SetState(State::WaitingForABit);
        return;
    }
    // Nobody could press it while screens still change.
    if (GUIScreenManager::IsBlocked())
        return;
    ArrangeOffer();
    fillSprite->SetFillAmount(1);
    secondChanceTransition->Show();
    m_hands.Begin(SecondsToSeeOffer);
    m_stateMachine.SetState(State::WaitingForSecondChance);
}

float GUIScreen_GameDead::OfferLasts() const
{
    return RankManager::CurrentDifficulty() == Difficulty::Easy ? easySecondChanceDuration : secondChanceDuration;
}

bool GUIScreen_GameDead::IsOffered(const Item_Booster& booster) const
{
    if (booster.CurrentCount() > 0)
        return true;
    bool isKnown = RankManager::Rank() >= minRankForSecondChance || !booster.IsNew();
    return isKnown && (m_canShowVideoAd || m_canShowPlayableAd || SaveGameManager::Coins() >= booster.CurrentCost());
}

void GUIScreen_GameDead::ArrangeOffer()
{
    boosterList->UpdateElementPositions();
    bool isSingle = boosterList->ElementCount() == 1;
    Transform& boosters = boosterList->GetTransform();
    timer->SetPosition(isSingle ? m_singleTimerPosition : severalTimerPosition);
    timer->SetScale(isSingle ? m_singleTimerScale : Vec3::One * severalTimerScale);
    boosters.SetPosition(isSingle ? m_singleBoosterPosition : severalBoostersPosition);
    boosters.SetScale(isSingle ? m_singleBoosterScale : Vec3::One * severalBoostersScale);
}

void GUIScreen_GameDead::ShakeTimer()
{
    timerPivot->SetRotation(Quat::Euler(0, 0, Random::Range(-timerShakeAngle, timerShakeAngle)));
    timerPivot->SetPosition(
        {Random::Range(-timerShakeOffset, timerShakeOffset), Random::Range(-timerShakeOffset, timerShakeOffset), 0});
}

void GUIScreen_GameDead::OnBoosterButtonClicked(GUIButton& button)
{
    // The ride's last taps may lie where the offer comes.
    if (m_stateMachine.State() != State::WaitingForSecondChance || !m_hands.MaySpend())
        return;
    auto* element = boosterList->FindElement<GUIElement_GameBooster>(
        [&](GUIElement_GameBooster& one) { return one.button == &button; });
    if (!element)
        return;
    Item_Booster& booster = *element->BoosterItem();
    if (booster.CurrentCount() > 0)
        UseSecondChance(booster);
    else
        OpenBuyPopup(booster);
}

void GUIScreen_GameDead::OpenBuyPopup(Item_Booster& booster)
{
    SlowTo(0);
    m_selectedBoosterItem = &booster;
    boosterNameLabel->SetTerm(booster.displayName);
    boosterDescriptionLabel->SetTerm(booster.description);
    boosterIconSprite->SetSpriteName(booster.iconName);
    boosterCostLabel->SetText(Language::Number(booster.CurrentCost()));
    coinCountLabel->SetText(Language::Number(SaveGameManager::Coins()));
    const std::pair<GUIButton*, bool> buttons[] = {
        {watchVideoButton, m_canShowVideoAd},
        {playGameButton, m_canShowPlayableAd},
        {buyBoosterButton, SaveGameManager::Coins() >= booster.CurrentCost()},
    };
    int shown = 0;
    for (auto [button, isShown] : buttons) {
        button->GetObject().SetActive(isShown);
        if (isShown)
            button->GetTransform().SetPosition(buttonBaseNode->Position() - Vec3(0, float(shown++ * buttonOffset), 0));
    }
    window->SetHeight(windowBaseHeight + buttonOffset * shown);
    buyPopupTransition->Show();
    secondChanceTransition->Hide();
    m_hands.Begin();
    GUIButton& best = m_canShowVideoAd ? *watchVideoButton : m_canShowPlayableAd ? *playGameButton : *buyBoosterButton;
    if (Controls::Scheme() == ControlScheme::Controller)
        Interface::Select(&best.GetObject());
    m_stateMachine.SetState(State::WaitingToBuySecondChance);
}

void GUIScreen_GameDead::OnAdButtonClicked(GUIButton& button)
{
    if (m_stateMachine.State() != State::WaitingToBuySecondChance)
        return;
    buyPopupTransition->Hide();
    m_stateMachine.SetState(State::WatchingVideoForSecondChance);
    m_adType = &button == watchVideoButton ? AdType::Video : AdType::Playable;
    AdManager::ShowAd(adZoneId, m_adType, {this, &GUIScreen_GameDead::OnAdFinished});
}

void GUIScreen_GameDead::OnAdFinished(bool wasShown)
{
    if (m_stateMachine.State() != State::WatchingVideoForSecondChance || !IsOpen())
        return;
    if (!wasShown) {
        m_stateMachine.SetState(State::SpeedingUp);
        return;
    }
    Item_Booster& booster = *m_selectedBoosterItem;
    AnalyticsManager::SendEvent("ad_gift", "zone", adZoneId, "ad_type", m_adType, "reward",
                                Concat(booster.Name(), "+", giftBoosterCount));
    SaveGameManager::BuyItem(0, booster.Name(), 1, SaveGameManager::GenerateUniqueTransactionId("ad-"));
    UseSecondChance(booster);
}

void GUIScreen_GameDead::OnBuyBoosterButtonClicked(GUIButton&)
{
    if (m_stateMachine.State() != State::WaitingToBuySecondChance || !m_hands.MaySpend() ||
        SaveGameManager::Coins() < m_selectedBoosterItem->CurrentCost())
        return;
    buyPopupTransition->Hide();
    SaveGameManager::BuyItem(m_selectedBoosterItem->CurrentCost(), m_selectedBoosterItem->Name(), 1, "");
    UseSecondChance(*m_selectedBoosterItem);
}

void GUIScreen_GameDead::OnCancelButtonClicked(GUIButton&)
{
    if (m_stateMachine.State() == State::WaitingToBuySecondChance)
        Decline();
}

void GUIScreen_GameDead::UseSecondChance(Item_Booster& booster)
{
    m_isRevived = true;
    booster.Use();
    SecondChanceUsed.Raise(booster);
    m_stateMachine.SetState(State::Finishing);
    Finish();
}

} // namespace vantrel
