// The title's panel of goals: what is to be reached in this world, and where else there are stars.
#include "engine/content/Fields.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/ObjectiveRows.h"

namespace vantrel {

using Challenges = GUIScreen_Title::Challenges;
FIELDS(Challenges, button, transition, challengeList, itemList, noChallengesObject, toggleMirrorModeObject,
       allChallengesCompleteObject, mirrorModeSprite, worldMapButton, worldMapMissionIconSprite, itemListBackground,
       itemListBackgroundBaseHeight, starCountLabel)

void Challenges::Refresh()
{
    ListChallenges();
    ListItems();
    starCountLabel->SetText(ChallengeManager::Instance()->StarsText());
}

const GUIButton* Challenges::LastButton() const
{
    return m_lastButton && m_lastButton->GetObject().IsActiveInHierarchy() ? m_lastButton.Get() : nullptr;
}

// Worlds are sold on the map, everything else in the shop.
static void OpenShopAt(Item& item)
{
    if (GUIScreenManager::CurrentScreen() != GUIScreen::Get<GUIScreen_Title>())
        return;
    if (auto* mission = item.As<Mission>())
        GUIScreen_HubMainMissions::OpenAt(mission);
    else
        GUIScreen_HubShop::OpenAt(item);
}

// The button of a row leads to where its item is sold. A player who comes back to the panel goes on there.
void Challenges::Wire(GUIButton& button, Item* sold)
{
    button.Focused.Set({[this](GUIButton& one, bool isFocused) {
        if (isFocused && transition->IsShowing())
            m_lastButton = &one;
    }});
    button.Clicked.Set({[sold = Ref<Item>(sold)](GUIButton&) {
        if (sold)
            OpenShopAt(*sold);
    }});
}

void Challenges::AddChallenge(IObjective& objective, Item* star)
{
    auto* row = challengeList->AddElement<GUIElement_HubChallenge>();
    row->SetObjective(&objective);
    row->ChallengeStar = star ? star->As<Item_ChallengeStar>() : nullptr;
    Wire(*row->skipButton, star);
}

void Challenges::ListChallenges()
{
    const Mission& mission = *Mission::Instance();
    challengeList->ClearElements();
    // The shop sells a star for each goal, in the same order.
    const ItemSet* stars = ItemManager::Instance()->GetItemSet("challenge_star");
    size_t next = 0;
    for (const Ref<Challenge>& challenge : mission.GenerateChallengeList()) {
        AddChallenge(*challenge, stars && next < stars->items.size() ? stars->items[next].Get() : nullptr);
        next++;
    }
    if (MissionMedal* medal = mission.Scores().GetNextTargetMedal())
        AddChallenge(*medal, nullptr);
    challengeList->UpdateElementPositions();

    bool isEmpty = challengeList->ElementCount() == 0;
    bool hasAllStars = ChallengeManager::Instance()->HasAllStars();
    bool isMirrored = mission.Loadout().MirrorMode();
    bool hasOthers =
        std::any_of(mission.challenges.begin(), mission.challenges.end(), [&](const Ref<Challenge>& challenge) {
            return !challenge->IsComplete() && challenge->mirrorMode != isMirrored;
        });
    noChallengesObject->SetActive(isEmpty && !hasAllStars && !hasOthers);
    toggleMirrorModeObject->SetActive(isEmpty && !hasAllStars && hasOthers);
    allChallengesCompleteObject->SetActive(isEmpty && hasAllStars);
    mirrorModeSprite->SetSpriteName(mission.iconName);
    mirrorModeSprite->SetMirrored(!isMirrored);
    worldMapButton->GetObject().SetActive(isEmpty && !hasAllStars);
    worldMapMissionIconSprite->SetSpriteName(mission.iconName);
}

// Worlds, then what one can wear and ride.
void Challenges::ListItems()
{
    auto add = [this](Item& item) {
        if (!item.IsAvailable() || item.MaxStars() == 0)
            return;
        auto* row = itemList->FindElement<GUIElement_HubItemProgress>(
            [&](GUIElement_HubItemProgress& one) { return one.GetItem() == &item; });
        if (!row)
            row = itemList->AddElement<GUIElement_HubItemProgress>();
        row->SetItem(&item);
        Wire(*row->button, &item);
    };
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
        add(*mission);
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        for (const Ref<Item>& item : set.items)
            add(*item);
    itemList->UpdateElementPositions();
    itemListBackground->SetHeight(itemListBackgroundBaseHeight - int(itemList->AccumulatedSizeOffset().y));
}

} // namespace vantrel
