// What the player has reached, one goal after the other: each gives its star to his rank, or its present. A full row of
// stars is a new rank. Then come the next goals.
//
// A goal is ticked off together with all that it brings, so a player who leaves in the middle has lost nothing: the
// stars and boxes only show what is his already.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class GUIElement_RankUpObjective;
class IObjective;
class PrefabReference;

class GUIScreen_Rank : public GUIScreen {
    COMPONENT(GUIScreen_Rank, GUIScreen)
public:
    CameraTargetSettings cameraTargetSettings;
    Needed<GUITransition> mainWindowTransition;
    // The rank's number, which shakes and fades as a whole.
    Needed<Panel> rankWidget;
    // Its name, its stars and what they are for, which fade with it.
    Needed<Panel> rankDetails;
    Needed<Label> rankNumberLabel;
    Needed<Label> rankNameLabel;
    Color rankNameNormalColour;
    Color rankNameHighlightColour{1, 0.92156863f, 0.015686275f};
    // For the current rank.
    Needed<GUIElementList> currentStarsList;
    // At the end of their row, where a present waits there.
    Ref<Object> presentObject;

    Needed<GUITransition> objectivesWindowTransition;
    Needed<Widget> objectivesWindow;
    Needed<GUIElementList> objectiveList;
    // How many goals are shown at once.
    int maxObjectives = 8;
    // The window's height without rows, and for each of them.
    int objectivesWindowBaseHeight = 226;
    int objectivesWindowItemSize = 172;

    // The last page lists the next goals. If there are no more than this, what else brings stars stands below them.
    int minObjectivesForMoreHints = 1;
    Needed<Object> moreObjectivesHintObject;
    int moreObjectivesHintListOffset = 45;
    Needed<Object> equipItemsObject;
    int equipItemsWindowIncrease = 300;
    Needed<Object> switchDirectionObject;
    Needed<Label> switchDirectionDescriptionLabel;
    std::string switchDirectionDescriptionTerm = "CHALLENGES_SWITCH_DIRECTIONS";
    Needed<Sprite> currentDirectionSprite;
    Needed<Sprite> switchedDirectionSprite;
    Needed<Label> switchedDirectionLabel;
    // Holds a GUIElement_CommonStar.
    Needed<PrefabReference> switchDirectionStarRef;
    std::string normalDirectionTerm = "DIRECTION_NORMAL";
    std::string mirrorDirectionTerm = "DIRECTION_MIRROR";
    int switchDirectionWindowIncrease = 548;
    Needed<GUIButton> switchDirectionButton;
    Needed<Object> allChallengesCompleteObject;
    Ref<Sound> allChallengesCompleteSound;
    int allChallengsCompleteWindowHeight = 680;
    Ref<Sound> showNextObjectivesWindowSound;
    // One for each row; the last one for all further ones.
    std::vector<Ref<Sound>> showNextObjectiveSounds;

    Ref<Sound> addStarMoveSound;
    // In this order; the first two also for presents.
    Ref<Object> addStarPreDetachEffect;
    Ref<Object> addStarDetachEffect;
    Ref<Object> addStarHoverEffect;
    Ref<Object> addStarSpinEffect;
    Ref<Object> addStarLandEffect;
    Ref<Object> rankUpStarLandEffect;
    Ref<Sound> changeRankSound;
    Ref<Sound> changeRankCheerSound;
    Ref<Object> changeRankEffect;
    Ref<Sound> rewardMoveSound;
    Ref<Object> giftSwapEffect;

    // Behind the buttons of narrow windows.
    Ref<GUITransition> buttonShowTransition;
    Needed<GUIButton> homeButton;
    Needed<GUITransition> homeButtonTransition;
    Needed<GUIButton> restartButton;
    Needed<GUITransition> restartButtonTransition;
    // The same where a ride costs tokens.
    Needed<GUIButton> tokenRestartButton;
    Needed<GUITransition> tokenRestartButtonTransition;
    Needed<Label> tokenRestartCostLabel;
    Needed<Object> tokenRestartFreeObject;
    Ref<Sound> tokenRestartClickedSound;
    // The large way on where there is no ride to repeat.
    Needed<GUIButton> continueButton;
    Needed<GUITransition> continueButtonTransition;
    // The hero is removed once he is this far beyond the edges of the picture.
    float cullPlayerOffScreenThreshold = 10;

    // True when nothing waits to be ticked off or opened.
    static bool CanSkipScreen();
    // Opens above the title. With wantsHome keys and pads begin at the button that leads there.
    static void Show(bool wantsHome = false);

    bool ShouldLookAtUICamera() const override { return true; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // There is nothing to go back to: shows which button leads on, as the result does.
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosing() override;
    void OnUpdate() override;
    void OnDisabled() override;

private:
    using Effects = std::vector<Ref<Object>>;

    std::array<GUIButton*, 5> Buttons() const;
    void OnButtonClick(GUIButton& button);
    void OnFinishedShowingGifts() { m_finishedShowingGifts = true; }
    void DespawnEffects();

    void ShowRank();
    void RestBadge();
    void UpdateStarDisplay(int starCount, int starsOwned);
    GUIElement_RankUpObjective* AddRow(IObjective& objective);

    Routine AnimateCompletedObjectives();
    void ShowBatch(std::vector<IObjective*>& pending);
    Routine AnimateObjectiveCompletion(GUIElement_RankUpObjective& row);
    Routine AnimateObjectiveStar(GUIElement_RankUpObjective& row);
    Routine AnimateObjectiveReward(GUIElement_RankUpObjective& row);
    Routine AnimateRankUp();
    Routine AnimateStarsIntoNumber();
    Routine AnimateNewRank();
    Routine ShowUnopenedRewards();
    void ShakeBadge();

    bool SetupNextObjectives();
    int SetupMoreHints();
    Routine ShowNextObjectives();
    void FinishReveal();

    // Effects that may play on until the screen closes. Those of a new rank end with the next one.
    Effects m_activeMainWindowEffects;
    Effects m_activeRankUpEffects;
    bool m_finishedShowingGifts = false;
    bool m_wantsHome = false;
    HandsAtRest m_hands;
    Vec3 m_badgePlace;
};

} // namespace vantrel
