#include "core/BundleManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/system/Preferences.h"
#include "missions/Boosters.h"
#include "missions/Equipment.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/Products.h"
#include "missions/Rewards.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/BasicChallenges.h"
#include "tests/TestGame.h"
#include "world/Location.h"
#include "world/SpawnModifiers.h"
#include "world/SpawnParams.h"

#include <set>

using namespace vantrel;

namespace {

constexpr double Day = 24 * 60 * 60;

class ItemsTest : public TestGame {
protected:
    ItemsTest()
    {
        Object::Create("Bundles").AddComponent<BundleManager>();
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
        manager = &Object::Create("Items").AddComponent<ItemManager>();
    }
    ~ItemsTest() override { ItemManager::ItemEquipped.Clear(); }

    // As a template is: never active.
    template <class T = Item>
    static T& Template(const char* name)
    {
        Object& object = Object::Create(name);
        object.SetActive(false);
        return object.AddComponent<T>();
    }
    ItemSet& Set(std::vector<Ref<Item>> items)
    {
        ItemSet& set = manager->itemSets.emplace_back();
        set.name = "hats";
        set.items = std::move(items);
        return set;
    }
    static void Buy(const Item& item, int count = 1) { SaveGameManager::BuyItem(0, item.Name(), count, ""); }

    Ref<ItemManager> manager;
};

TEST_F(ItemsTest, IsOwnedByPurchaseBySetOrByWhatItBelongsTo)
{
    auto& plain = Template("plain");
    auto& hat = Template("hat");
    auto& boots = Template("boots");
    auto& collection = Template<Item_Collection>("Item_Collection_Winter");
    hat.mustBeOwned = boots.mustBeOwned = true;
    hat.cost = 50;
    boots.requirements.item = &hat;
    EXPECT_TRUE(plain.Unlocked());
    EXPECT_FALSE(hat.Unlocked());
    EXPECT_FALSE(boots.Unlocked());
    Buy(hat);
    EXPECT_TRUE(hat.Unlocked());
    EXPECT_TRUE(boots.Unlocked());

    auto& scarf = Template("scarf");
    scarf.mustBeOwned = true;
    scarf.collections = {&collection};
    collection.items = {&scarf};
    EXPECT_FALSE(scarf.Unlocked());
    EXPECT_FALSE(collection.Unlocked());
    collection.Init();
    collection.OnPurchase("one");
    collection.OnPurchase("one");
    EXPECT_EQ(collection.Count(), 1);
    EXPECT_TRUE(scarf.Unlocked());
    EXPECT_EQ(collection.PromoNotificationId(), "promo-winter");
}

TEST_F(ItemsTest, ASetCostsNoMoreThanWhatIsMissing)
{
    auto& bed = Template("bed");
    auto& lamp = Template("lamp");
    auto& bedroom = Template<Item_Collection>("Item_Collection_Bedroom");
    bed.mustBeOwned = lamp.mustBeOwned = true;
    bed.cost = 100;
    lamp.cost = 20;
    bedroom.cost = 90;
    bed.collections = lamp.collections = {&bedroom};
    bedroom.items = {&bed, &lamp};
    Set({&bed, &lamp});
    bedroom.RefreshCurrentCost();
    EXPECT_EQ(bedroom.CurrentCost(), 90);
    Buy(bed);
    EXPECT_EQ(bedroom.CurrentCost(), 20);
    // The lamp isn't sold by itself.
    lamp.cost = 0;
    bedroom.RefreshCurrentCost();
    EXPECT_EQ(bedroom.CurrentCost(), 90);
}

TEST_F(ItemsTest, IsNewAgainWhenGoalsAreAdded)
{
    auto& hat = Template("hat");
    auto& goal = Template<Challenge_Count>("goal");
    goal.rewardStars = 2;
    EXPECT_TRUE(hat.IsNew());
    hat.SetIsNew(false);
    EXPECT_FALSE(hat.IsNew());
    hat.challenges = {&goal};
    EXPECT_TRUE(hat.IsNew());

    std::vector<IObjective*> objectives;
    EXPECT_EQ(hat.PendingStars(), 0);
    goal.Complete();
    EXPECT_EQ(hat.PendingStars(), 2);
    hat.hidden = true;
    hat.GetAllUnfinalisedObjectives(objectives);
    EXPECT_TRUE(objectives.empty());
    hat.hidden = false;
    hat.GetAllUnfinalisedObjectives(objectives);
    EXPECT_EQ(objectives, std::vector<IObjective*>{&goal});
    goal.SetIsFinalised(true);
    EXPECT_EQ(hat.CurrentStars(), 2);
    EXPECT_EQ(hat.PendingStars(), 0);
}

TEST_F(ItemsTest, WhatIsEquippedLivesWhileSomebodyRefersToItsSet)
{
    auto& cap = Template("cap");
    auto& hat = Template("hat");
    ItemSet& set = Set({&cap, &hat});
    std::vector<std::string> equipped;
    ItemManager::ItemEquipped.Add(
        Delegate<void(Item*)>([&](Item* item) { equipped.push_back(item ? item->Name() : "none"); }));
    manager->Load(false);
    EXPECT_EQ(set.EquippedItem(), &cap);
    set.EquipItem("hat");
    EXPECT_TRUE(equipped.empty());
    set.AddReference(*manager, "test");
    ASSERT_TRUE(set.LiveItem());
    EXPECT_NE(set.LiveItem(), &hat);
    EXPECT_EQ(set.LiveItem()->Name(), "hat");
    set.EquipItem(-1);
    EXPECT_EQ(equipped, (std::vector<std::string>{"hat", "none"}));
    EXPECT_FALSE(set.LiveItem());
    set.EquipItem("hat");
    set.RemoveReference(*manager, "test");
    EXPECT_FALSE(set.LiveItem());

    // A choice that is no longer owned gives way to the default.
    manager->Load(false);
    EXPECT_EQ(set.EquippedItem(), &hat);
    hat.mustBeOwned = true;
    manager->Load(false);
    EXPECT_EQ(set.EquippedItem(), &cap);
}

TEST_F(ItemsTest, AnotherBoardTakesThePlaceOfTheLast)
{
    Object& shelf = Object::Create("shelf", nullptr, false);
    ItemSet& set = Set({&Object::Create("red", &shelf).AddComponent<Item_Equipment>(),
                        &Object::Create("blue", &shelf).AddComponent<Item_Equipment>()});
    set.onlyLoadIfReferenced = false;
    manager->Load(false);
    set.EquipItem("blue");
    RunFrames(2);
    ASSERT_TRUE(Item_Equipment::Instance());
    EXPECT_EQ(Item_Equipment::Instance()->Name(), "blue");
    set.EquipItem(-1);
    RunFrames(2);
    EXPECT_FALSE(Item_Equipment::Instance());
}

TEST_F(ItemsTest, EachLureBringsMoreOnTheFirstMountain)
{
    // Only what comes on its own counts here: animals of a herd or a sled come more often when that does, not when they
    // stand closer together.
    std::set<std::string> onTheWay;
    for (const Ref<SpawnParams>& entry : Content::Load<Location>("world/FirstMountain")->spawnSettings.spawnParams)
        onTheWay.insert(entry->category);
    for (const Ref<Item>& lure : Content::Load<ItemManager>("items/ItemManager")->GetItemSet("lure")->items) {
        bool bringsMore = false;
        for (auto* modifier : lure->GetObject().GetComponents<Modifier_SpawnParamsSeparationMultiplier>())
            bringsMore |= onTheWay.contains(modifier->category);
        EXPECT_TRUE(bringsMore) << lure->Name();
    }
}

TEST_F(ItemsTest, SalesComeOnSingleDaysAndAreMadeUpFor)
{
    auto& hat = Template("hat");
    hat.cost = 50;
    hat.discount = {30, "sale"};
    Set({&hat});
    manager->dailyFlags = {{"hats", "sale", {2, 2}, {5, 5}}};
    auto costAfter = [&](int days) {
        Time::AdvanceManualClock(days * Day);
        manager->CheckDailyFlags();
        manager->RefreshCurrentCosts();
        return hat.CurrentCost();
    };
    EXPECT_EQ(costAfter(0), 50);
    // The sale was due yesterday, when nobody played: it is today.
    EXPECT_EQ(costAfter(3), 30);
    EXPECT_EQ(costAfter(1), 50);
    EXPECT_EQ(costAfter(4), 50);
    EXPECT_EQ(costAfter(1), 30);
    // A wrong clock has written a date that is far ahead.
    SaveGameManager::SetString("day_promo_hats", "01/01/2093");
    EXPECT_EQ(costAfter(1), 50);
    EXPECT_EQ(costAfter(2), 30);
    // The player's other computer still knows that he has seen the last sale, and merging keeps the higher number: the
    // next sale comes all the same.
    int seen = SaveGameManager::GetProperty("day_promo_hats");
    EXPECT_EQ(costAfter(1), 50);
    SaveGameManager::SetProperty("day_promo_hats", seen);
    EXPECT_EQ(costAfter(6), 30);
}

TEST_F(ItemsTest, PursesCountOnceAndTheDoublerAtOnce)
{
    auto& purse = Template<Item_CoinPack>("purse");
    int before = SaveGameManager::Coins();
    purse.OnPurchase("gift");
    purse.OnPurchase("gift");
    EXPECT_EQ(SaveGameManager::Coins(), before + 10000);

    auto& doubler = Template<Item_CoinDoubler>("doubler");
    Set({&doubler});
    manager->Load(false);
    EXPECT_EQ(Item_CoinDoubler::CoinMultiplier(), 1);
    Buy(doubler);
    EXPECT_EQ(Item_CoinDoubler::CoinMultiplier(), 2);
}

TEST_F(ItemsTest, BoostersAreSpentAndGoWhenTheirTimeIsOver)
{
    Object::Create("Pool").AddComponent<Pool>();
    auto& magnet = Template<Item_CoinMagnet>("magnet");
    magnet.duration = 0.5f;
    Buy(magnet, 5);
    EXPECT_FALSE(magnet.Purchasable());
    // What is used is a copy, which is active only if its template is.
    magnet.GetObject().SetActive(true);
    magnet.Use();
    EXPECT_EQ(magnet.CurrentCount(), 4);
    EXPECT_TRUE(Item_Booster::Instance());
    RunFrames(40);
    EXPECT_FALSE(Item_Booster::Instance());
}

TEST_F(ItemsTest, PresentsAreFoundByNameAndLookLikeTheNextSmallerOnes)
{
    auto& gifts = Object::Create("Gifts").AddComponent<GiftManager>();
    for (int coins : {100, 500, 1000}) {
        auto& reward = Template<Reward_Coins>("coins");
        reward.coins = coins;
        reward.bundles.resize(size_t(coins / 100));
        gifts.coinRewards.push_back(&reward);
    }
    EXPECT_EQ(gifts.FindReward("coins", 500), gifts.coinRewards[1].Get());
    EXPECT_EQ(gifts.FindReward("coins", 750)->Bundles().size(), 5u);
    EXPECT_EQ(gifts.FindReward("coins", 50)->Bundles().size(), 1u);
    EXPECT_EQ(gifts.FindReward("nothing", 1), nullptr);

    // The first present is always an item, the next ones aren't for some hours.
    auto& hat = Template("hat");
    hat.mustBeOwned = true;
    hat.cost = 10;
    Set({&hat});
    manager->RefreshCurrentCosts();
    Reward* reward = gifts.GetRandomReward();
    ASSERT_TRUE(reward && reward->As<Reward_Item>());
    int answers = 0;
    gifts.ClaimReward(*reward, "one", "", [&](bool isGiven) { answers += isGiven; });
    EXPECT_EQ(answers, 1);
    EXPECT_TRUE(hat.Unlocked());
    EXPECT_TRUE(gifts.GetRandomReward()->As<Reward_Coins>());
}

} // namespace
