// The player's figure, his rank and how hard he rides; on the other page his next goals and all that brings stars.
#pragma once

#include "presentation/audio/SoundKinds.h"
#include "ui/hub/HubPieces.h"
#include "ui/hub/HubTabs.h"

namespace vantrel {

class GUIElementList;
class GUITouchInteraction;
class Item;
class ModelRenderer;
class PrefabReference;

class GUIScreen_HubProfile : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubProfile, GUIScreen_HubPlace)
public:
    // Set on this device once the player has tried the hard difficulty. Until then a hint points to it.
    static constexpr const char* ShownDifficultyHintKey = "shown_difficulty_hint";

    struct ProfileTab : HubTab {
        RECORD(ProfileTab)
        // As wide as the rank's name and its stars ask for.
        Needed<Widget> window;
        int windowNamePadding = 100;
        int windowStarsPadding = 20;
        Needed<Label> playerRankLabel;
        Needed<Label> playerRankNameLabel;
        Needed<Object> starsObject;
        Needed<GUIElementList> starsList;
        // When there are no more stars to win.
        Needed<Object> allRanksCompleteObject;
        int allRanksCompleteWindowMinWidth = 1148;
        Needed<GUIButton> easyDifficultyButton;
        Needed<Label> easyDifficultyLabel;
        Ref<Sound> easyDifficultySound;
        GUITransitions difficultyHintTransitions;
        Needed<GUIButton> hardDifficultyButton;
        Needed<Label> hardDifficultyLabel;
        Ref<Sound> hardDifficultySound;
        GUITransitions hardDifficultyTransitions;
        int enabledDifficultyLabelSize = 140;
        Needed<GUILabelTheme> enabledDifficultyLabelTheme;
        int disabledDifficultyLabelSize = 120;
        Needed<GUILabelTheme> disabledDifficultyLabelTheme;
        Needed<GUITransition> comboTransition;
        Needed<Label> comboMaxLabel;
        std::vector<Ref<Widget>> comboFillRenderers;
        Color easyComboFillColour = Color::Hex(0xff7a2f);
        Color hardComboFillColour = Color::Hex(0xff3b5c);
        Needed<Transform> comboPunchPivot;
        float comboPunchDuration = 0.35f;
        float comboPunchScale = 1.2f;
    };
    struct ChallengesTab : HubTab {
        RECORD(ChallengesTab)
        // The next goals of the present mission.
        Needed<GUIElementList> challengesList;
        Needed<Object> noChallengesObject;
        Needed<Object> allChallengesCompleteObject;
        // Worlds and things with stars.
        Needed<GUIElementList> itemList;
        Ref<Widget> itemListBackground;
        int itemListBackgroundBaseHeight = 0;
        // Holds a GUIElement_CommonStar: the stars of the whole list.
        Needed<PrefabReference> starRef;
    };

    // The figure's head follows the finger.
    bool modelLookAtEnabled = false;
    Needed<GUITouchInteraction> touchInteraction;
    Needed<GUITransition> playerModelTransition;
    Ref<ModelRenderer> playerModel;
    ProfileTab profileTab;
    ChallengesTab challengesTab;
    Needed<GUIButton> photosButton;

    // For the next opening.
    void SetCurrentTab(HubTab& tab) { m_tabs.SetCurrent(tab); }
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    void OnProfileTabSelected();
    void OnProfileTabDeselected() { profileTab.comboTransition->Hide(); }
    void OnChallengesTabSelected();
    void UpdateDifficulty();
    void UpdateMaxCombo();
    void ShowGoals();
    void AddProgress(Item& item, int& current, int& most);

    void OnDifficultyButtonClicked(GUIButton& button);
    void OnPhotosButtonClicked(GUIButton&);
    void OnHubItemProgressButtonClicked(GUIButton& button);

    HubTabs m_tabs;
};

} // namespace vantrel
