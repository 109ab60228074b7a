#include "ui/hub/GUIScreen_HubProfile.h"

#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "engine/system/Preferences.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/ModelRenderer.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/run/GUIMaxCombo.h"

namespace vantrel {

using ProfileTab = GUIScreen_HubProfile::ProfileTab;
using ChallengesTab = GUIScreen_HubProfile::ChallengesTab;
FIELDS(ProfileTab, title, tabButton, transition, window, windowNamePadding, windowStarsPadding, playerRankLabel,
       playerRankNameLabel, starsObject, starsList, allRanksCompleteObject, allRanksCompleteWindowMinWidth,
       easyDifficultyButton, easyDifficultyLabel, easyDifficultySound, difficultyHintTransitions, hardDifficultyButton,
       hardDifficultyLabel, hardDifficultySound, hardDifficultyTransitions, enabledDifficultyLabelSize,
       enabledDifficultyLabelTheme, disabledDifficultyLabelSize, disabledDifficultyLabelTheme, comboTransition,
       comboMaxLabel, comboFillRenderers, easyComboFillColour, hardComboFillColour, comboPunchPivot, comboPunchDuration,
       comboPunchScale)
FIELDS(ChallengesTab, title, tabButton, transition, challengesList, noChallengesObject, allChallengesCompleteObject,
       itemList, itemListBackground, itemListBackgroundBaseHeight, starRef)
FIELDS(GUIScreen_HubProfile, modelLookAtEnabled, touchInteraction, playerModelTransition, playerModel, profileTab,
       challengesTab, photosButton)

void GUIScreen_HubProfile::OnCreated()
{
    Super::OnCreated();
    profileTab.Selected = {this, &GUIScreen_HubProfile::OnProfileTabSelected};
    profileTab.Deselected = {this, &GUIScreen_HubProfile::OnProfileTabDeselected};
    challengesTab.Selected = {this, &GUIScreen_HubProfile::OnChallengesTabSelected};
    m_tabs.Add(*this, profileTab);
    m_tabs.Add(*this, challengesTab);
    ListenForLife(profileTab.easyDifficultyButton->Clicked, &GUIScreen_HubProfile::OnDifficultyButtonClicked);
    ListenForLife(profileTab.hardDifficultyButton->Clicked, &GUIScreen_HubProfile::OnDifficultyButtonClicked);
    ListenForLife(photosButton->Clicked, &GUIScreen_HubProfile::OnPhotosButtonClicked);
}

void GUIScreen_HubProfile::OnOpening()
{
    Super::OnOpening();
    MainCamera::LetModelsLook(modelLookAtEnabled);
    // Only where the hut has a place for photos.
    photosButton->GetObject().SetActive(GUIScreen::Find("HubPhotos"));
    m_tabs.Open();
}

void GUIScreen_HubProfile::OnClosing()
{
    Super::OnClosing();
    if (MainCamera* camera = MainCamera::Instance()) {
        camera->SetEnableModelLookAt(false);
        camera->ClearModelLookAtFixed();
    }
    Tween::KillAll(*profileTab.comboPunchPivot);
    profileTab.comboPunchPivot->SetScale(1);
}

bool GUIScreen_HubProfile::OnBack() { return GUIScreenManager::PopScreen(); }

void GUIScreen_HubProfile::OnUpdate()
{
    Super::OnUpdate();
    if (!playerModelTransition->IsShowing()) {
        playerModelTransition->Show();
        const Item_Equipment* equipment = MissionLoadout::GetCurrentEquipment();
        if (equipment && playerModel)
            playerModel->SetBool(equipment->modelBooleanName, true);
    }
    MainCamera* camera = MainCamera::Instance();
    const Camera* interface = Interface::GetCamera();
    if (!camera || !interface)
        return;
    bool isHeld = touchInteraction->IsHeld();
    camera->SetEnableModelLookAt(isHeld);
    if (isHeld) {
        Vec2 touch = touchInteraction->LastTouchCenter();
        camera->SetModelLookAtFixed(
            interface->ScreenToWorld({touch.x, touch.y, -interface->GetTransform().WorldPosition().z}));
    } else {
        camera->ClearModelLookAtFixed();
    }
}

void GUIScreen_HubProfile::OnProfileTabSelected()
{
    const RankManager& ranks = *RankManager::Instance();
    const auto& rank = *ranks.CurrentRankDescriptor();
    profileTab.playerRankLabel->SetText(Concat(ranks.CurrentRank()));
    profileTab.playerRankNameLabel->SetTerm(rank.name);
    GUIElementList& stars = *profileTab.starsList;
    stars.ClearElements();
    auto placeOf = [this](const Component& one) { // across the window, from its left edge
        return one.GetTransform().Position().x - profileTab.window->GetTransform().Position().x;
    };
    float width = placeOf(*profileTab.playerRankNameLabel) + profileTab.playerRankNameLabel->PrintedSize().x +
                  float(profileTab.windowNamePadding);
    bool hasAll = ChallengeManager::Instance()->HasAllStars();
    if (!hasAll) {
        for (int i = 0; i < rank.starsToComplete; i++)
            stars.AddElement<GUIElement_CommonStar>()->Setup(i < ranks.StarsForCurrentRank(), true);
        stars.UpdateElementPositions();
    }
    float starsWidth = placeOf(stars) + stars.AccumulatedSizeOffset().x * stars.GetTransform().Scale().x +
                       float(profileTab.windowStarsPadding);
    profileTab.starsObject->SetActive(!hasAll);
    profileTab.allRanksCompleteObject->SetActive(hasAll);
    profileTab.window->SetWidth(
        int(std::max(width, hasAll ? float(profileTab.allRanksCompleteWindowMinWidth) : starsWidth)));
    UpdateDifficulty();
    UpdateMaxCombo();
}

void GUIScreen_HubProfile::UpdateDifficulty()
{
    bool isEasy = RankManager::CurrentDifficulty() == Difficulty::Easy;
    auto show = [this](GUIButton& button, Label& label, bool isChosen) {
        button.SetSelected(isChosen);
        (isChosen ? profileTab.enabledDifficultyLabelTheme : profileTab.disabledDifficultyLabelTheme)
            ->ApplyToLabel(label);
        label.SetFontSize(
            float(isChosen ? profileTab.enabledDifficultyLabelSize : profileTab.disabledDifficultyLabelSize));
    };
    show(*profileTab.easyDifficultyButton, *profileTab.easyDifficultyLabel, isEasy);
    show(*profileTab.hardDifficultyButton, *profileTab.hardDifficultyLabel, !isEasy);
    if (!isEasy)
        Preferences::SetInt(ShownDifficultyHintKey, 1);
    GUITransitionUtils::SetVisibleAll(profileTab.difficultyHintTransitions,
                                      Preferences::GetInt(ShownDifficultyHintKey) == 0);
    GUITransitionUtils::SetVisibleAll(profileTab.hardDifficultyTransitions, !isEasy);
}

void GUIScreen_HubProfile::UpdateMaxCombo()
{
    Ref<StuntManager> stunts = StuntManager::Instance();
    if (!stunts || stunts->MaxCombo() < stunts->minCombo)
        return;
    ComboGauge::ShowMost(*profileTab.comboMaxLabel, profileTab.comboFillRenderers, profileTab.easyComboFillColour,
                         profileTab.hardComboFillColour);
    profileTab.comboTransition->Show();
}

void GUIScreen_HubProfile::OnDifficultyButtonClicked(GUIButton& button)
{
    bool isEasy = &button == profileTab.easyDifficultyButton;
    Difficulty chosen = isEasy ? Difficulty::Easy : Difficulty::Hard;
    if (RankManager::CurrentDifficulty() == chosen) {
        button.SetSelected(true);
        return;
    }
    RankManager::Instance()->SetCurrentDifficulty(chosen);
    SoundManager::PlaySound(isEasy ? profileTab.easyDifficultySound : profileTab.hardDifficultySound, SoundGroup::UI);
    UpdateDifficulty();
    UpdateMaxCombo();
    Punch(*profileTab.comboPunchPivot, profileTab.comboPunchScale, profileTab.comboPunchDuration);
}

void GUIScreen_HubProfile::OnChallengesTabSelected()
{
    int current = 0, most = 0;
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
        AddProgress(*mission, current, most);
    ShowGoals();
    if (auto* shop = GUIScreen::Get<GUIScreen_HubShop>())
        for (const auto& tab : shop->tabs)
            for (const std::string& name : tab.itemSetNames)
                if (const ItemSet* set = ItemManager::Instance()->GetItemSet(name))
                    for (const Ref<Item>& item : set->items)
                        if (item->IsAvailable())
                            AddProgress(*item, current, most);
    GUIElementList& list = *challengesTab.itemList;
    list.UpdateElementPositions();
    if (challengesTab.itemListBackground)
        challengesTab.itemListBackground->SetHeight(challengesTab.itemListBackgroundBaseHeight -
                                                    int(list.AccumulatedSizeOffset().y));
    challengesTab.starRef->GetInstance<GUIElement_CommonStar>()->Setup(current, most);
}

// Rows are made once and stay: from then on they are only brought up to date.
void GUIScreen_HubProfile::AddProgress(Item& item, int& current, int& most)
{
    if (item.MaxStars() == 0)
        return;
    using Row = GUIElement_HubItemProgress;
    auto* row = challengesTab.itemList->FindElement<Row>([&](const Row& one) { return one.GetItem() == &item; });
    if (!row) {
        row = challengesTab.itemList->AddElement<Row>();
        row->button->Clicked.Set({this, &GUIScreen_HubProfile::OnHubItemProgressButtonClicked});
    }
    row->SetItem(&item);
    current += item.CurrentStars();
    most += item.MaxStars();
}

void GUIScreen_HubProfile::ShowGoals()
{
    GUIElementList& list = *challengesTab.challengesList;
    list.ClearElements();
    if (Mission::Instance())
        for (const Ref<Challenge>& challenge : Mission::Instance()->GenerateChallengeList()) {
            auto* row = list.AddElement<GUIElement_HubChallenge>();
            row->SetObjective(challenge);
            // Goals are skipped in the shop.
            row->skipButton->GetObject().SetActive(false);
        }
    list.UpdateElementPositions();
    bool hasGoals = list.ElementCount() > 0, hasAll = ChallengeManager::Instance()->HasAllStars();
    challengesTab.noChallengesObject->SetActive(!hasGoals && !hasAll);
    challengesTab.allChallengesCompleteObject->SetActive(!hasGoals && hasAll);
}

void GUIScreen_HubProfile::OnHubItemProgressButtonClicked(GUIButton& button)
{
    using Row = GUIElement_HubItemProgress;
    auto* row = challengesTab.itemList->FindElement<Row>([&](const Row& one) { return one.button.Get() == &button; });
    if (!row)
        return;
    if (auto* mission = row->GetItem()->As<Mission>())
        GUIScreen_HubMainMissions::OpenAt(mission);
    else
        GUIScreen_HubShop::OpenAt(*row->GetItem());
}

void GUIScreen_HubProfile::OnPhotosButtonClicked(GUIButton&)
{
    GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Find("HubPhotos"), "photos");
}

} // namespace vantrel
