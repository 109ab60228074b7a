#include "scoring/tutorials/TutorialManager.h"

#include "core/AppInfo.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

FIELDS(TutorialCondition, alwaysShow, disableOnAppleTV, disableOnAndroidTV, minRank, minStarCount, equippedItems,
       ownedItems, canBuyItems, completedChallenges, missionStartingMounts)
FIELDS(TutorialManager::Page, textureName, description, gamepadDescription, appleTvDescription, buttonAction,
       buttonText, commentMessages)
FIELDS(TutorialManager::PageSet, name, condition, skipCondition, hubScreen, pages)
FIELDS(TutorialManager, pageSets)

template <class List, class Predicate>
static bool Any(const List& list, Predicate predicate)
{
    return std::any_of(list.begin(), list.end(), [&](const auto& one) { return one && predicate(*one); });
}

static bool IsOwned(const Item& item)
{
    auto* booster = item.As<Item_Booster>();
    return booster ? booster->CurrentCount() > 0 : item.Unlocked();
}

static bool HasEarnedStartingMount(const Mission& mission)
{
    return Any(mission.startingMounts,
               [](const MissionStartingMount& mount) { return mount.requiredStars > 0 && mount.IsFinalised(); });
}

bool TutorialCondition::IsMet() const
{
    if (disableOnAndroidTV && PlatformUtils::IsAndroidTV())
        return false;
    return alwaysShow || (minRank >= 1 && RankManager::Rank() >= minRank) ||
           (minStarCount >= 1 && ChallengeManager::Instance()->TotalCurrentStars() >= minStarCount) ||
           Any(equippedItems, [](const Item& item) { return ItemManager::Instance()->IsItemEquipped(&item); }) ||
           Any(ownedItems, IsOwned) ||
           Any(canBuyItems, [](const Item& item) { return SaveGameManager::Coins() >= item.CurrentCost(); }) ||
           Any(completedChallenges, [](const Challenge& challenge) { return challenge.IsFinalised(); }) ||
           Any(missionStartingMounts, HasEarnedStartingMount);
}

const std::string& TutorialManager::Page::Description() const
{
    return !gamepadDescription.empty() && PlatformUtils::IsAndroidTV() ? gamepadDescription : description;
}

void TutorialManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(SaveGameManager::ProgressReset, &TutorialManager::ResetViewedPageSets);
}

std::string TutorialManager::FindFault() const
{
    Term term;
    for (const PageSet& set : pageSets)
        for (const Page& page : set.pages)
            for (const std::string& text : {page.description, page.gamepadDescription, page.buttonText})
                if (!Term::FromText(text, term))
                    return Concat("The page set ", set.name, ": expected ", Term::Expected, ", found \"", text, "\"");
    return {};
}

bool TutorialManager::HasUnviewedPageSets() const
{
    return std::any_of(pageSets.begin(), pageSets.end(), [](const PageSet& set) { return ShouldShowPageSet(set); });
}

const TutorialManager::PageSet* TutorialManager::GetPageSet(std::string_view pageSetName) const
{
    for (const PageSet& set : pageSets)
        if (set.name == pageSetName)
            return &set;
    return nullptr;
}

bool TutorialManager::ShouldShowPageSet(std::string_view pageSetName) const
{
    if (const PageSet* set = GetPageSet(pageSetName))
        return ShouldShowPageSet(*set);
    Log::Error("Could not find page set: ", pageSetName);
    return false;
}

bool TutorialManager::ShouldShowPageSet(const PageSet& pageSet)
{
    return !HasPageSetBeenViewed(pageSet) && pageSet.condition.IsMet() && !pageSet.skipCondition.IsMet();
}

TutorialManager::PageSetList TutorialManager::FindPageSets(bool (*fits)(const PageSet&)) const
{
    PageSetList found;
    for (const PageSet& set : pageSets)
        if (fits(set))
            found.push_back(&set);
    return found;
}

TutorialManager::PageSetList TutorialManager::GetPageSetsToShow() const
{
    PageSetList sets = FindPageSets(ShouldShowPageSet);
    if (sets.empty())
        Log::Info("No page sets that should be shown right now");
    return sets;
}

TutorialManager::PageSetList TutorialManager::GetViewedPageSets() const { return FindPageSets(HasPageSetBeenViewed); }

void TutorialManager::UpdateSkippedPageSets()
{
    for (const PageSet& set : pageSets)
        if (!HasPageSetBeenViewed(set) && set.condition.IsMet() && set.skipCondition.IsMet())
            MarkPageSetViewed(set);
}

bool TutorialManager::HasPageSetBeenViewed(const PageSet& pageSet)
{
    return SaveGameManager::GetProperty(GetPageSetKey(pageSet)) != 0;
}

void TutorialManager::MarkPageSetViewed(const PageSet& pageSet)
{
    SaveGameManager::SetProperty(GetPageSetKey(pageSet), 1);
}

void TutorialManager::ResetViewedPageSets()
{
    for (const PageSet& set : pageSets)
        SaveGameManager::DeleteProperty(GetPageSetKey(set));
}

} // namespace vantrel
