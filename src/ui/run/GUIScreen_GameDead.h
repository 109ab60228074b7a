// Lies over the run when the threat has caught the hero: time nearly stops, and for a moment a booster may bring him
// back. Otherwise time goes on to the end.
#pragma once

#include "core/ScreenEvents.h"
#include "core/SimpleStateMachine.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class GUIElementList;
class Item_Booster;
enum class AdType;

class GUIScreen_GameDead : public GUIScreen {
    COMPONENT(GUIScreen_GameDead, GUIScreen)
public:
    enum class State {
        SlowingDown,
        WaitingForSecondChance,
        WaitingToBuySecondChance,
        WatchingVideoForSecondChance,
        WaitingForABit,
        SpeedingUp,
        Finishing,
    };

    float timeScale = 0.15f;
    // Real seconds.
    float slowDownDuration = 1;
    float waitDuration = 1;
    float speedUpDuration = 1;
    float finishDuration = 1;

    // Below this rank no player is bothered with boosters that he has never seen.
    int minRankForSecondChance = 2;
    float secondChanceDuration = 3;
    // On Easy it waits for those who need a while to see what it is.
    float easySecondChanceDuration = 5;
    Needed<GUITransition> secondChanceTransition;
    Needed<GUIElementList> boosterList;
    // One booster stands in the ring. Several stand below a smaller one.
    Needed<Transform> timer;
    Vec3 severalTimerPosition;
    float severalTimerScale = 0.6f;
    Vec3 severalBoostersPosition;
    float severalBoostersScale = 1;
    // Trembles while the offer stands: degrees, and units each way.
    Needed<Transform> timerPivot;
    float timerShakeAngle = 7;
    float timerShakeOffset = 5;
    Needed<Sprite> fillSprite;

    // The window in which the player can get a booster that he hasn't got.
    Needed<GUITransition> buyPopupTransition;
    Needed<Sprite> boosterIconSprite;
    Needed<Label> boosterNameLabel, boosterDescriptionLabel, boosterCostLabel;
    // The player's coins.
    Needed<Label> coinCountLabel;
    Needed<GUIButton> watchVideoButton, playGameButton, buyBoosterButton, cancelButton;
    std::string adZoneId = "second_chance";
    // Only reported: an advert always brings one booster.
    int giftBoosterCount = 1;
    // Where the first button stands, and how far below it the next one.
    Needed<Transform> buttonBaseNode;
    int buttonOffset = 278;
    Needed<Widget> window;
    int windowBaseHeight = 582;

    // Raised once, as soon as other screens can follow.
    Event<> Finished;
    // Raised with the booster that has brought the hero back: the run goes on, and Finished doesn't follow.
    static constexpr auto& SecondChanceUsed = ScreenEvents::SecondChanceUsed;

    bool AllowFlipCommentatorHorizontal() const override { return true; }
    bool UseCameraShake() const override;
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // Declines, as a press beside the offer does, and the key that jumps. There is no way back from here.
    bool OnBack() override;
    // Keys that are still pressed for the ride neither take the offer nor buy.
    bool HeedsKeys() const override { return !IsAsking() || m_hands.HaveRested(); }
    void CacheSecondChanceAd() const;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosed() override;

private:
    void OnStateUpdated(State state, float realTime, float gameTime);
    void OfferSecondChance();
    float OfferLasts() const;
    bool IsOffered(const Item_Booster& booster) const;
    void ArrangeOffer();
    void ShakeTimer();
    void Finish();
    void OnBoosterButtonClicked(GUIButton& button);
    void OpenBuyPopup(Item_Booster& booster);
    void OnAdButtonClicked(GUIButton& button);
    void OnAdFinished(bool wasShown);
    void OnBuyBoosterButtonClicked(GUIButton& button);
    void OnCancelButtonClicked(GUIButton& button);
    void UseSecondChance(Item_Booster& booster);
    // The offer is there, or the window that sells.
    bool IsAsking() const;
    // Declining spends nothing, and so is possible sooner than taking the offer.
    bool MayDecline() const;
    bool IsPressedBeside() const;
    void Decline();

    SimpleStateMachine<State> m_stateMachine;
    HandsAtRest m_hands;
    Ref<Item_Booster> m_selectedBoosterItem;
    AdType m_adType{};
    bool m_canShowVideoAd = false;
    bool m_canShowPlayableAd = false;
    bool m_isRevived = false;
    bool m_hasFinished = false;
    Vec3 m_singleTimerPosition, m_singleTimerScale, m_singleBoosterPosition, m_singleBoosterScale;
};

} // namespace vantrel
