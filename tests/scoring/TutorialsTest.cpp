// Which pages are due between runs.
#include "core/BundleManager.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/BasicChallenges.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/tutorials/TutorialManager.h"
#include "tests/TestGame.h"
#include "ui/missions/Mission_Escape.h"

using namespace vantrel;

namespace {

class TutorialsTest : public TestGame {
protected:
    TutorialsTest()
    {
        Object::Create("Bundles").AddComponent<BundleManager>();
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
        items = &Object::Create("Items").AddComponent<ItemManager>();
        Object::Create("Missions").AddComponent<MissionManager>();
        Object::Create("Challenges").AddComponent<ChallengeManager>();
        ranks = &Object::Create("Ranks").AddComponent<RankManager>();
        manager = &Object::Create("Tutorials").AddComponent<TutorialManager>();
    }
    template <class T>
    static T& Template(const char* name)
    {
        return Object::Create(name, nullptr, false).AddComponent<T>();
    }
    TutorialManager::PageSet& AddSet(const char* name)
    {
        TutorialManager::PageSet& set = manager->pageSets.emplace_back();
        set.name = name;
        set.condition.alwaysShow = true;
        return set;
    }
    static std::string NamesOf(const TutorialManager::PageSetList& sets)
    {
        std::string names;
        for (const auto* set : sets)
            names += set->name + " ";
        return names;
    }

    Ref<ItemManager> items;
    Ref<RankManager> ranks;
    Ref<TutorialManager> manager;
};

} // namespace

TEST_F(TutorialsTest, EachConditionIsMetByWhatItAsksFor)
{
    TutorialCondition condition;
    EXPECT_FALSE(condition.IsMet()) << "nothing is asked for";

    auto becomesMet = [](const TutorialCondition& asked, const std::function<void()>& reach) {
        bool before = asked.IsMet();
        reach();
        return !before && asked.IsMet();
    };
    EXPECT_TRUE(becomesMet({.minRank = 3}, [&] { ranks->SetCurrentRank(3); }));

    auto& hat = Template<Item>("hat");
    auto& cap = Template<Item>("cap");
    cap.mustBeOwned = true;
    cap.cost = 900;
    auto& magnet = Template<Item_CoinMagnet>("magnet");
    ItemSet& set = items->itemSets.emplace_back();
    set.name = "hats";
    set.items = {&cap, &hat, &magnet};
    items->Load(true);
    items->RefreshCurrentCosts();
    EXPECT_TRUE(becomesMet({.equippedItems = {&hat}}, [&] { items->EquipItem(&hat); }));
    EXPECT_TRUE(becomesMet({.ownedItems = {&magnet}}, [] { SaveGameManager::BuyItem(0, "magnet", 1, ""); }));
    EXPECT_TRUE(becomesMet({.canBuyItems = {&cap}}, [] { SaveGameManager::AddCoins(900, "gift"); }));
    EXPECT_TRUE(becomesMet({.ownedItems = {&cap}}, [] { SaveGameManager::BuyItem(0, "cap", 1, ""); }));

    auto& flip = Template<Challenge_Count>("flip");
    hat.challenges = {&flip};
    EXPECT_TRUE(becomesMet({.completedChallenges = {&flip}}, [&] { flip.SetIsFinalised(true); }));
    EXPECT_TRUE(becomesMet({.minStarCount = 1}, [] { ChallengeManager::Instance()->CountStars(); }));

    auto& mission = Template<Mission_Escape>("mission");
    auto& feet = Template<MissionStartingMount>("feet");
    auto& goat = Template<MissionStartingMount>("goat");
    feet.mission = goat.mission = &mission;
    goat.requiredStars = 2;
    mission.startingMounts = {&feet, &goat};
    SaveGameManager::CreateMission("mission", LeaderboardUnits::Point, LeaderboardSorting::Descending);
    feet.SetIsFinalised(true);
    EXPECT_TRUE(becomesMet({.missionStartingMounts = {&mission}}, [&] { goat.SetIsFinalised(true); }));
}

TEST_F(TutorialsTest, ASetIsShownOnceUnlessItIsNeedless)
{
    AddSet("Stars");
    AddSet("Later").condition.alwaysShow = false;
    AddSet("Needless").skipCondition.alwaysShow = true;
    AddSet("Worlds");
    EXPECT_TRUE(manager->HasUnviewedPageSets());
    EXPECT_EQ(NamesOf(manager->GetPageSetsToShow()), "Stars Worlds ");
    EXPECT_EQ(NamesOf(manager->GetViewedPageSets()), "");

    manager->UpdateSkippedPageSets();
    TutorialManager::MarkPageSetViewed(*manager->GetPageSet("Stars"));
    EXPECT_EQ(SaveGameManager::GetProperty("Tutorial-Stars"), 1);
    EXPECT_EQ(NamesOf(manager->GetPageSetsToShow()), "Worlds ");
    EXPECT_EQ(NamesOf(manager->GetViewedPageSets()), "Stars Needless ");
    EXPECT_FALSE(manager->ShouldShowPageSet("Stars"));
    EXPECT_FALSE(manager->ShouldShowPageSet("Nonsense"));
    EXPECT_EQ(TakeErrors(), "Could not find page set: Nonsense\n");

    SaveGameManager::ProgressReset.Raise();
    EXPECT_EQ(NamesOf(manager->GetPageSetsToShow()), "Stars Worlds ");
}
