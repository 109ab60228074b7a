#include "missions/Item.h"

#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/Products.h"
#include "save/ProgressRecords.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/Comment.h"
#include "ui/core/GUIModel.h"

namespace vantrel {

FIELDS(Item::Discount, cost, onlineFlag)
FIELDS(Item::Requirements, rank, item, targetBuild)
FIELDS(Item, cost, collections, hidden, mustBeOwned, categoryDisplayName, subcategoryDisplayName, displayName, iconName,
       model, description, flavourText, unlockText, statLines, negativeStatLines, giftChance, discount, requirements,
       challenges, comments, challengeFlags, previewBundles, bundles)

std::string Item::Description() const { return GUIUtils::GetTermTranslation(description); }

bool Item::Unlocked() const
{
    if (!mustBeOwned || Count() > 0)
        return true;
    for (const Ref<Item_Collection>& collection : collections)
        if (collection && collection->Count() > 0)
            return true;
    return cost == 0 && requirements.item && requirements.item->Unlocked();
}

int Item::MaxStars() const
{
    int stars = 0;
    for (const Ref<Challenge>& challenge : challenges)
        stars += challenge->rewardStars;
    return stars;
}

int Item::CurrentStars() const
{
    int stars = 0;
    for (const Ref<Challenge>& challenge : challenges)
        stars += challenge->IsFinalised() ? challenge->rewardStars : 0;
    return stars;
}

int Item::PendingStars() const
{
    int stars = 0;
    for (const Ref<Challenge>& challenge : challenges)
        stars += challenge->IsComplete() && !challenge->IsFinalised() ? challenge->rewardStars : 0;
    return stars;
}

void Item::GetAllUnfinalisedObjectives(std::vector<IObjective*>& objectives) const
{
    if (!IsAvailable())
        return;
    for (const Ref<Challenge>& challenge : challenges)
        if (challenge->IsComplete() && !challenge->IsFinalised())
            objectives.push_back(challenge);
}

bool Item::ShouldBeDiscounted() const { return discount.cost > 0 && ItemManager::IsFlagActive(discount.onlineFlag); }

void Item::LoadAssets()
{
    if (Ref<BundleManager> manager = BundleManager::Instance())
        manager->AddReference(bundles, Name());
}

void Item::UnloadAssets()
{
    if (Ref<BundleManager> manager = BundleManager::Instance())
        manager->RemoveReference(bundles, Name());
}

static int CostNow(const Item& item) { return item.ShouldBeDiscounted() ? item.discount.cost : item.cost; }

// What the player still lacks of a set costs no more in the set than item by item. If any of it isn't sold by itself,
// the set keeps its own price.
static int CostOfSet(const Item_Collection& set)
{
    int missing = 0;
    for (const Ref<Item>& item : set.items) {
        if (item->Unlocked())
            continue;
        if (item->cost <= 0)
            return CostNow(set);
        missing += CostNow(*item);
    }
    return missing > 0 ? std::min(missing, CostNow(set)) : CostNow(set);
}

void Item::RefreshCurrentCost()
{
    auto* set = As<Item_Collection>();
    m_isDiscounted = ShouldBeDiscounted();
    m_currentCost = set ? CostOfSet(*set) : CostNow(*this);
    OnCurrentCostRefreshed();
}

bool Item::IsNew() const
{
    const SaveGameItem& record = SaveGameManager::GetItem(Name());
    return !record.HasBeenViewed || record.ChallengesViewedCount < int(challenges.size());
}

void Item::SetIsNew(bool isNew)
{
    SaveGameItem& record = SaveGameManager::GetItem(Name());
    int viewedCount = isNew ? 0 : int(challenges.size());
    if (record.HasBeenViewed == !isNew && record.ChallengesViewedCount == viewedCount)
        return;
    record.HasBeenViewed = !isNew;
    record.ChallengesViewedCount = viewedCount;
    SaveGameManager::AddExternalModification();
}

bool Item::HasBeenUsed() const { return SaveGameManager::GetItem(Name()).HasBeenUsed; }

void Item::SetHasBeenUsed(bool hasBeenUsed)
{
    SaveGameItem& record = SaveGameManager::GetItem(Name());
    if (record.HasBeenUsed == hasBeenUsed)
        return;
    record.HasBeenUsed = hasBeenUsed;
    SaveGameManager::AddExternalModification();
}

int Item::Count() const { return SaveGameManager::IsLoaded() ? SaveGameManager::GetItem(Name()).Count : 0; }

} // namespace vantrel
