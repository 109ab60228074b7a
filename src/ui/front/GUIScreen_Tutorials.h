// Pages that show how things go, and before the very first ride three questions: who rides, on what, how hard.
//
// A page flies in, can be dragged about and thrown away, and flies out again. At their end the camera goes back to the
// title; after the questions the first ride begins from there.
#pragma once

#include "core/SimpleStateMachine.h"
#include "engine/content/Content.h"
#include "engine/tween/Tween.h"
#include "presentation/models/ModelRenderer.h"
#include "save/Leaderboard.h"
#include "scoring/tutorials/TutorialManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIInput.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class Hover;
enum class HubReturn;

class GUIScreen_Tutorials : public GUIScreen {
    COMPONENT(GUIScreen_Tutorials, GUIScreen)
public:
    enum class State {
        Opening,
        LoadingPage,
        ShowingPage,
        HidingPage,
        LoadingCostumes,
        ChoosingCostume,
        HidingCostumes,
        LoadingEquipment,
        ChoosingEquipment,
        HidingEquipment,
        ChoosingDifficulty,
        HidingDifficulty,
        ReturningToTitle,
        StartingMission
    };
    static constexpr const char* HasShownIntroKey = "has_shown_intro";

    Needed<Transform> pagePivot;
    Needed<GUITouchInteraction> pageTouchInteraction;
    // The page's picture hangs here.
    Needed<Transform> pagePicture;
    Needed<Label> pageDescriptionLabel;
    // Rests while the page is held.
    Ref<Hover> pageHover;
    Needed<Transform> pageEnterNode, pageShowNode, pageExitNode;
    Ref<Sound> pageShowSound, pageHideSound;
    Needed<GUIButton> nextButton, prevButton, continueButton;
    Needed<GUITransition> nextButtonTransition, prevButtonTransition, continueButtonTransition;
    // Leads to what the page speaks of.
    Needed<GUIButton> pageButton;
    Needed<Label> pageButtonLabel;
    GUITransitions pageButtonTransitions;
    // In real time, like all delays here.
    float firstPageShowDelay = 1;
    // Names of page sets that a player who opens the pages himself finds first, seen or not.
    std::vector<std::string> basicPageSets;
    float pageCommentaryDelay = 1;
    float pageEnterScale = 0.8f;
    float pageEnterDuration = 0.35f;
    Ease pageEnterEaseType = Ease::QuintOut;
    float pageExitScale = 0.1f;
    float pageExitDuration = 0.35f;
    Ease pageExitEaseType = Ease::QuintIn;
    Ease pageSwipeExitEaseType = Ease::QuintOut;
    // A page that is dragged this far to the side, or let go this fast, is turned over.
    float pageChangeDistance = 600;
    float pageChangeSpeed = 2000;

    Needed<GUITransition> chooseCostumeTransition;
    Needed<GUIButton> maleButton, femaleButton;
    Needed<Item> maleCostume, maleAvatar, femaleCostume, femaleAvatar;
    Ref<ModelRenderer> maleModel, femaleModel;
    std::vector<CommentMessage> chooseCostumeComments;
    Needed<GUITransition> chooseEquipmentTransition;
    Needed<GUIButton> skisButton, snowboardButton;
    Needed<Item> defaultSkis, defaultSnowboard;
    std::vector<CommentMessage> chooseEquipmentComments;
    Needed<GUITransition> chooseDifficultyTransition;
    Needed<GUIButton> easyButton, hardButton;
    std::vector<CommentMessage> chooseDifficultyComments;

    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::QuintOut;
    float cameraEaseDuration = 0.5f;
    float returnToTitleDuration = 1;
    Ease returnToTitleCameraEaseType = Ease::CubicInOut;

    // Whether the first questions were answered, ever.
    static bool HasShownIntro();
    static void SetHasShownIntro(bool hasShown);
    static bool HasNewTutorials();

    State CurrentState() const { return m_state.State(); }
    bool ShouldLookAtUICamera() const override { return true; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;

private:
    using Page = TutorialManager::Page;

    void OnStateUpdated(State state, float realTime, float gameTime);

    void ShowFirstPage();
    // Null before the first page and after the last one.
    const Page* PageAt(size_t set, int page) const;
    const Page* PageAfter() const;
    const Page* PageBefore() const;
    void NextPage();
    void PreviousPage();
    void EndPages();
    void LoadPage(const Page& page, Transform& from, float scale, bool withComments);
    void ShowLoadedPage();
    void UpdatePage(float realTime);
    void TurnPage(bool forwards, Ease easeType);
    Tween FlyOut(bool forwards, Ease easeType);
    void OnPageHidden();
    void OnPageButtonClicked(GUIButton& button);
    void FollowPage();
    static bool OpenPlace(TutorialButtonAction place, HubReturn back);

    // These stand in FirstChoices.cpp.
    void Ask(GUITransition& question, const std::vector<CommentMessage>& comments, State state);
    bool IsAnswering(State question) const;
    void AskForCostume();
    void ChooseCostume(Item& costume, Item& avatar, ModelRenderer* model);
    void ChooseEquipment(Item& equipment);
    void ChooseDifficulty(Difficulty difficulty);
    void UpdateChoices(State state);

    void ReturnToTitle();

    SimpleStateMachine<State> m_state;
    HandsAtRest m_hands;
    TutorialManager::PageSetList m_pageSets;
    size_t m_pageSet = 0;
    int m_page = -1;
    const Page* m_currentPage = nullptr;
    Loading<Object> m_loading;
    bool m_isCommentDue = false;
    // The player has followed a page to another place, and more pages wait for him.
    bool m_isReturning = false;
    bool m_turnsForwards = true;
    // One drag turns one page. A drag that began before this page was in place counts no longer, though the hand may
    // still move, as when a key has turned the page halfway.
    bool m_isDragOver = false;
};

} // namespace vantrel
