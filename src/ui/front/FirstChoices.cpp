// The first questions of GUIScreen_Tutorials. What the player answers is what his first ride begins with.
#include "core/AnalyticsManager.h"
#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "missions/ItemManager.h"
#include "presentation/audio/SoundKinds.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/comments/CommentManager.h"
#include "ui/front/GUIScreen_Tutorials.h"

namespace vantrel {

// All changes of bundles within the action take effect together, so that one costume takes the place of another without
// a gap.
template <class Action>
static void InReferenceScope(const std::string& name, Action action)
{
    BundleManager::Instance()->BeginReferenceScope(name);
    action(*BundleManager::Instance());
    BundleManager::Instance()->EndReferenceScope(name);
}

static void Equip(const char* setName, const Item& item)
{
    if (ItemSet* set = ItemManager::Instance()->GetItemSet(setName))
        set->EquipItem(item.Name());
}

// The first answer is selected: a player who simply presses on takes it.
void GUIScreen_Tutorials::Ask(GUITransition& question, const std::vector<CommentMessage>& comments, State state)
{
    question.Show();
    CommentManager::ShowMessages(comments, true);
    GUIButton::SelectDefault();
    m_state.SetState(state);
    m_hands.Begin();
}

// Presses that still belong to the intro answer nothing.
bool GUIScreen_Tutorials::IsAnswering(State question) const { return CurrentState() == question && m_hands.IsAnswer(); }

void GUIScreen_Tutorials::AskForCostume()
{
    InReferenceScope(Name(), [this](BundleManager& bundles) {
        bundles.AddReference(maleCostume->previewBundles, "choose_male_costume");
        bundles.AddReference(femaleCostume->previewBundles, "choose_female_costume");
    });
    m_state.SetState(State::LoadingCostumes);
}

void GUIScreen_Tutorials::ChooseCostume(Item& costume, Item& avatar, ModelRenderer* model)
{
    if (!IsAnswering(State::ChoosingCostume))
        return;
    m_state.SetState(State::HidingCostumes);
    InReferenceScope(Name(), [&](BundleManager&) {
        Equip("costume", costume);
        Equip("avatar", avatar);
    });
    if (model)
        model->SendVOEvent2D(VOEvent::Select, true);
    SaveGameManager::SetLocalPlayerName(GUIUtils::GetTermTranslation(costume.displayName));
    SaveGameManager::SetLocalPlayerAvatar(avatar);
    chooseCostumeTransition->Hide();
    CommentManager::Hide();
    MainCamera::LetModelsLook(false);
}

void GUIScreen_Tutorials::ChooseEquipment(Item& equipment)
{
    if (!IsAnswering(State::ChoosingEquipment))
        return;
    m_state.SetState(State::HidingEquipment);
    InReferenceScope(Name(), [&](BundleManager&) { Equip("equipment", equipment); });
    chooseEquipmentTransition->Hide();
}

void GUIScreen_Tutorials::ChooseDifficulty(Difficulty difficulty)
{
    if (!IsAnswering(State::ChoosingDifficulty))
        return;
    m_state.SetState(State::HidingDifficulty);
    RankManager::Instance()->SetCurrentDifficulty(difficulty);
    chooseDifficultyTransition->Hide();
}

void GUIScreen_Tutorials::UpdateChoices(State state)
{
    // What can't be loaded isn't waited for.
    bool isLoading = BundleManager::Instance()->IsLoading();
    if (state == State::LoadingCostumes && !isLoading) {
        BundleManager::Instance()->ForceLink(maleCostume->previewBundles);
        Ask(*chooseCostumeTransition, chooseCostumeComments, State::ChoosingCostume);
        MainCamera::LetModelsLook(true);
    } else if (state == State::HidingCostumes && chooseCostumeTransition->IsHidden()) {
        InReferenceScope(Name(), [this](BundleManager& bundles) {
            bundles.RemoveReference(maleCostume->previewBundles, "choose_male_costume");
            bundles.RemoveReference(femaleCostume->previewBundles, "choose_female_costume");
            bundles.AddReference(defaultSkis->previewBundles, Name());
            bundles.AddReference(defaultSnowboard->previewBundles, Name());
        });
        m_state.SetState(State::LoadingEquipment);
    } else if (state == State::LoadingEquipment && !isLoading) {
        Ask(*chooseEquipmentTransition, chooseEquipmentComments, State::ChoosingEquipment);
    } else if (state == State::HidingEquipment && chooseEquipmentTransition->IsHidden()) {
        InReferenceScope(Name(), [this](BundleManager& bundles) {
            bundles.RemoveReference(defaultSkis->previewBundles, Name());
            bundles.RemoveReference(defaultSnowboard->previewBundles, Name());
        });
        Ask(*chooseDifficultyTransition, chooseDifficultyComments, State::ChoosingDifficulty);
    } else if (state == State::HidingDifficulty && chooseDifficultyTransition->IsHidden()) {
        CommentManager::Hide();
        auto equipped = [](const char* setName) {
            const ItemSet* set = ItemManager::Instance()->GetItemSet(setName);
            return set && set->EquippedItem() ? set->EquippedItem()->Name() : std::string();
        };
        AnalyticsManager::SendEvent("intro_choices", "costume", equipped("costume"), "equipment", equipped("equipment"),
                                    "difficulty", RankManager::CurrentDifficulty());
        m_state.SetState(State::ReturningToTitle);
    }
}

} // namespace vantrel
