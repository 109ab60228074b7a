// The shop from its tabs to what the hero wears on the next ride, and the way there and back.
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/Products.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "save/ProgressRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubProfile.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/HubCounters.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/hub/ShopRows.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_Rank.h"

#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class ShopTest : public PlayedGame {
protected:
    using State = GUIScreen_HubShop::State;

    ShopTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        shop = GUIScreen::Get<GUIScreen_HubShop>();
        pedestal = shop->itemPedestal;
    }

    static Item* GetItem(const char* name) { return ItemManager::Instance()->GetItem(name); }
    static std::string Worn() { return ItemManager::Instance()->GetItemSet("costume")->EquippedItem()->Name(); }
    bool IsReady() const
    {
        return IsOn<GUIScreen_HubShop>() && shop->CurrentState() == State::TabVisible && pedestal->IsItemVisible();
    }
    // Opens the shop at this item by keys, until it stands on the pedestal.
    void Show(const char* item, ControlScheme scheme = ControlScheme::Controller)
    {
        Controls::SetScheme(scheme);
        GUIScreen_HubShop::OpenAt(*GetItem(item));
        ASSERT_TRUE(RunUntil([&] { return IsReady() && pedestal->CurrentItem() == GetItem(item); })) << item;
        RunFrames(60);
    }

    GUIScreen_HubShop* shop;
    GUIShopItemPedestal* pedestal;
};

class Goods : public Item {
    COMPONENT(Goods, Item)
    bool ShouldBeDiscounted() const override { return discount.cost > 0; }
};
FIELDS(Goods)

} // namespace

TEST_F(ShopTest, AnItemReachedByMouseIsNotBoughtWithTheNextKey)
{
    SaveGameManager::AddCoins(150, "start");
    for (Key key : {Key::Return, Key::Space}) {
        Show("CostumeSailor", ControlScheme::Touch);
        Press(key);
        RunFrames(60);
        EXPECT_EQ(SaveGameManager::Coins(), 150);
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    }
}

TEST_F(ShopTest, WhatIsBoughtIsWornOnTheNextRide)
{
    SaveGameManager::AddCoins(150, "start");
    SaveGameManager::Save();
    Show("CostumeSailor");
    // The button that buys it is selected already.
    Press(Key::Return);
    std::string path = Files::InData("saves/default");
    ASSERT_TRUE(pedestal->LockUserInput());
    Press(Key::Escape);
    EXPECT_TRUE(RunUntil([&] {
        // If the game were killed now, the costume would be paid for, his and worn.
        SaveGame saved;
        EXPECT_TRUE(saved.Load(path));
        EXPECT_EQ(saved.Coins(), 150 - 120 * saved.GetItem("CostumeSailor").Count);
        EXPECT_NE(Files::Read(Files::InData("preferences"))->find("CostumeSailor"), std::string::npos);
        return IsReady();
    }));
    EXPECT_EQ(SaveGameManager::Coins(), 30);
    EXPECT_EQ(Worn(), "CostumeSailor");
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    Mission::Instance()->Begin();
    ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
    auto worn = [] { return ItemManager::Instance()->GetItemSet("costume")->LiveItem()->Name(); };
    EXPECT_EQ(worn(), "CostumeSailor");
    // A progress without the costume takes the place of this one: the hero keeps it for as long as he rides.
    SaveGameManager::CurrentSaveGame().ClearTransactions();
    SaveGameManager::ProgressReplaced.Raise();
    EXPECT_EQ(worn(), "CostumeSailor");
    Mission::Instance()->Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_NE(worn(), "CostumeSailor");
}

TEST_F(ShopTest, ClosingTheWindowBeforeTheIceHasBrokenStillPutsOnWhatHeHasBought)
{
    SaveGameManager::AddCoins(120, "start");
    Show("CostumeSailor");
    Press(Key::Return);
    ASSERT_TRUE(pedestal->LockUserInput());
    Game::End();
    Game::Begin();
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_EQ(Worn(), "CostumeSailor");
}

TEST_F(ShopTest, APriceCountsFromTheMomentItIsSeen)
{
    SaveGameManager::AddCoins(150, "start");
    for (bool hasChangedHisMind : {true, false}) {
        Show("CostumeTorvik");
        pedestal->SelectItem(*GetItem("CostumeSailor"));
        ASSERT_TRUE(RunUntil([&] { return pedestal->buyButton->GetObject().IsActiveInHierarchy(); }, 1));
        ASSERT_FALSE(pedestal->IsItemVisible());
        Tap(pedestal->buyButton);
        if (hasChangedHisMind)
            pedestal->SelectItem(*GetItem("CostumeTorvik"));
        RunFrames(60);
        EXPECT_EQ(SaveGameManager::Coins(), hasChangedHisMind ? 150 : 30);
    }
}

TEST_F(ShopTest, WhatIsNotHisStandsInItsIceEachTime)
{
    Show("CostumeSailor");
    Vec3 ice = pedestal->modelExtrasScaleNode->Scale();
    Press(Key::Escape);
    EXPECT_EQ(pedestal->lockedParticles->Count(), 0) << "the frost stays behind";
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    RunFrames(60);
    GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_HubShop>("shop");
    ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
    EXPECT_LT(Distance(pedestal->modelExtrasScaleNode->Scale(), ice), 0.1f);
    EXPECT_GT(ice.y, 1);

    auto breathes = [this] {
        const Transform& body = *pedestal->GetComponentInChildren<Animator>()->GetTransform().Find("Hips/Torso");
        Vec3 before = body.EulerAngles();
        RunFrames(30);
        return body.EulerAngles() != before;
    };
    EXPECT_FALSE(breathes());
    Show("CostumeTorvik");
    EXPECT_TRUE(breathes());
}

TEST_F(ShopTest, WhatIsHisAndCantBeWornSaysSo)
{
    // Packs of coins are never sold.
    Show("CoinPack");
    EXPECT_FALSE(pedestal->ownedContainer->IsActive());
    for (const char* name : {"CoinDoubler", "Item_Collection_Kitchen"}) {
        SCOPED_TRACE(name);
        Show(name);
        EXPECT_FALSE(pedestal->ownedContainer->IsActive());
        Show("CostumeTorvik");
        EXPECT_FALSE(pedestal->ownedContainer->IsActive());
        SaveGameManager::BuyItem(0, name, 1, "");
        Show(name);
        EXPECT_TRUE(pedestal->ownedContainer->IsActive());
        EXPECT_FALSE(pedestal->lockedContainer->IsActive());
    }
}

TEST_F(ShopTest, OnlyWhatHasMoreToSayOffersIt)
{
    Controls::SetScheme(ControlScheme::Controller);
    const Object& info = pedestal->infoButton->GetObject();
    for (auto [item, hasMore] : {std::pair("CostumeSailor", true), {"BoosterMagnet", false}, {"CostumeSailor", true}}) {
        SCOPED_TRACE(item);
        Show(item);
        EXPECT_EQ(info.IsActiveInHierarchy(), hasMore);
        const Object* button = pedestal->GetActiveButton();
        ASSERT_EQ(Interface::Selected(), button);
        Press(Key::Right);
        EXPECT_EQ(Interface::Selected(), hasMore ? &info : button);
        for (bool isOpen : {true, false}) {
            // Not as fast as a double click.
            RunFrames(30);
            if (hasMore)
                Press(Key::Return);
            EXPECT_EQ(pedestal->infoTransition->IsShowing(), hasMore && isOpen);
        }
    }
    // A pack of coins has no button at all.
    Show("CoinPack");
    const Object* card = Interface::Selected();
    ASSERT_TRUE(card && card->GetComponent<GUIElement_ShopItem>());
    Press(Key::Right);
    Press(Key::Right);
    EXPECT_TRUE(Interface::Selected());
}

TEST_F(ShopTest, ASetAndItsPartsAreHisTogether)
{
    SaveGameManager::AddCoins(1000, "start");
    // Whether its card has a padlock on any shelf.
    auto isLocked = [this](const char* item) {
        bool hasPadlock = false;
        shop->itemSetList->ForEachElement<GUIElement_ShopItemSet>([&](const GUIElement_ShopItemSet& set) {
            const GUIElement_ShopItem* card = set.FindItemElement(GetItem(item));
            hasPadlock |= card && card->lockedWidget->IsActive();
        });
        return hasPadlock;
    };
    auto& kitchen = *GetItem("Item_Collection_Kitchen")->As<Item_Collection>();
    kitchen.requirements.rank = 0;
    Show("Item_Collection_Kitchen");
    EXPECT_TRUE(isLocked("CostumeCook"));
    Tap(pedestal->buyButton);
    ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
    EXPECT_FALSE(isLocked("CostumeCook"));

    // A player who has bought all parts one by one has the set, too.
    SaveGameManager::CurrentSaveGame().ClearTransactions();
    Show("CostumeTorvik");
    for (const Ref<Item>& part : kitchen.items)
        SaveGameManager::BuyForGood(0, part->Name());
    Show("Item_Collection_Kitchen");
    EXPECT_EQ(kitchen.Count(), 0);
    EXPECT_TRUE(pedestal->ownedContainer->IsActive());
}

TEST_F(ShopTest, AStarThatSkipsAGoalCountsForTheRank)
{
    SaveGameManager::AddCoins(GetItem("ChallengeStar1")->cost, "start");
    SaveGameManager::Save();
    Ref<Challenge> goal = Mission::Instance()->GenerateChallengeList()[0];
    ASSERT_FALSE(goal->IsComplete());
    GUIScreen_HubScreenTransition::TransitionTo(shop, "shop");
    ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
    Show("ChallengeStar1");
    Tap(*pedestal->buyButton);
    Controls::SetScheme(ControlScheme::Controller);
    EXPECT_TRUE(goal->IsComplete());
    EXPECT_EQ(SaveGameManager::Coins(), 0);
    EXPECT_FALSE(SaveGameManager::IsModified()) << "both are saved, and saved together";
    auto* rank = GUIScreen::Get<GUIScreen_Rank>();
    ASSERT_TRUE(RunUntil([&] { return IsOn<GUIScreen_Rank>() && RankManager::Rank() == 2; }));
    // From his new rank he comes back to the shop.
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    EXPECT_TRUE(RunUntil(
        [&] {
            if (Interface::Selected() == &gifts->giftButton->GetObject() ||
                gifts->continueButtonTransition->IsShown() || rank->homeButtonTransition->IsShown())
                Press(Key::Return);
            return IsReady();
        },
        60));
}

TEST_F(ShopTest, PresentsWaitUntilTheIceIsBroken)
{
    SaveGameManager::AddCoins(120, "start");
    Show("CostumeSailor");
    Press(Key::Return);
    ASSERT_TRUE(pedestal->LockUserInput());
    SaveGameManager::AddPendingReward("sent-1", "coins", 500, "From the mountain");
    SaveGameManager::AddPendingReward("sent-2", "Goat", 1, "");
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubGift>));
    EXPECT_EQ(Worn(), "CostumeSailor");
    // A present that this game doesn't know is dropped.
    EXPECT_NE(TakeErrors().find("Could not generate reward - sent-2, Goat"), std::string::npos);
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    ASSERT_TRUE(RunUntil([&] {
        if (Interface::Selected() == &gifts->giftButton->GetObject() || gifts->continueButtonTransition->IsShown())
            Press(Key::Return);
        return IsReady();
    }));
    EXPECT_EQ(SaveGameManager::Coins(), 500);
    EXPECT_FALSE(SaveGameManager::HasPendingRewards());
}

TEST_F(ShopTest, WhatCannotBeBoughtSaysWhy)
{
    SaveGameManager::AddCoins(100, "start");
    struct Case {
        const char* item;
        State notice;
    };
    GetItem("CostumeMiner")->requirements.item = GetItem("CostumeCook");
    // The last two are too dear as well, but the notice first names an item that he lacks, and then his rank.
    for (const Case& test : {Case{"CostumeSailor", State::GetCoins}, Case{"CostumeFox", State::NeedRank},
                             Case{"CostumeMiner", State::NeedItem}}) {
        SCOPED_TRACE(test.item);
        Show(test.item);
        Tap(*pedestal->buyButton);
        EXPECT_EQ(shop->CurrentState(), test.notice);
        RunFrames(60);
        Press(Key::Escape);
        EXPECT_EQ(shop->CurrentState(), State::TabVisible);
        RunFrames(60);
        EXPECT_EQ(SaveGameManager::Coins(), 100);
        EXPECT_EQ(GetItem(test.item)->Count(), 0);
    }
    // The notices lead to what is missing.
    Tap(*pedestal->buyButton);
    RunFrames(60);
    Press(Key::Return);
    EXPECT_TRUE(RunUntil([&] { return IsReady() && pedestal->CurrentItem() == GetItem("CostumeCook"); }));
    Show("CostumeSailor");
    Tap(*pedestal->buyButton);
    RunFrames(60);
    Press(Key::Return);
    EXPECT_TRUE(RunUntil([&] { return IsReady() && pedestal->CurrentItem() == GetItem("CoinPack"); }));
}

TEST_F(ShopTest, NobodySpeaksBehindANotice)
{
    auto speaks = [&] {
        return RunUntil([] { return GUIPiece::Get<GUIPiece_Commentator>()->IsShowing(); },
                        shop->noInteractionCommentTime + 1);
    };
    Show("CostumeSailor");
    Tap(*pedestal->buyButton);
    ASSERT_EQ(shop->CurrentState(), State::GetCoins);
    EXPECT_FALSE(speaks());
    Press(Key::Escape);
    EXPECT_TRUE(speaks());
}

TEST_F(ShopTest, KeysReachEveryCardAndComeBackFromANotice)
{
    Show("CostumeTorvik");
    Controls::SetScheme(ControlScheme::Controller);
    const GUIElementList& sets = *shop->itemSetList;
    auto& first = *sets.GetElementAt<GUIElement_ShopItemSet>(0);
    Interface::Select(&first.FindItemElement(GetItem("CostumeTorvik"))->button->GetObject());
    // Keys go down to the next group of cards, though the tabs stand nearer.
    const Item* last = nullptr;
    for (int i = 0; i < 50; i++) {
        Object* selected = Interface::Selected();
        auto* card = selected ? selected->GetComponent<GUIElement_ShopItem>() : nullptr;
        if (!card || card->GetItem() == last)
            break;
        last = card->GetItem();
        Press(Key::Down);
        RunFrames(40);
    }
    const GUIElementList& groups = *sets.GetElementAt<GUIElement_ShopItemSet>(sets.ElementCount() - 1)->categoryList;
    const GUIElementList& lowest =
        *groups.GetElementAt<GUIElement_ShopItemSetCategory>(groups.ElementCount() - 1)->itemList;
    EXPECT_TRUE(lowest.FindElement<GUIElement_ShopItem>([&](const GUIElement_ShopItem& card) {
        return card.GetItem() == last;
    })) << last->Name();

    for (const char* item : {"CostumeSailor", "CostumeCourier"}) {
        Show(item);
        Interface::Select(pedestal->GetActiveButton());
        Press(Key::Return);
        ASSERT_NE(shop->CurrentState(), State::TabVisible) << item;
        RunFrames(60);
        // "Later" stands below what leads to the coins.
        if (shop->CurrentState() == State::GetCoins)
            Press(Key::Down);
        Press(Key::Return);
        RunFrames(60);
        EXPECT_EQ(shop->CurrentState(), State::TabVisible) << item;
        EXPECT_EQ(Interface::Selected(), pedestal->GetActiveButton()) << item;
    }
}

TEST_F(ShopTest, BoostersPileUpUntilTheBagIsFull)
{
    SaveGameManager::AddCoins(10000, "start");
    auto& magnet = *GetItem("BoosterMagnet")->As<Item_Booster>();
    int coins = SaveGameManager::Coins();
    GUIScreen_HubShop::OpenAt(magnet);
    ASSERT_TRUE(RunUntil([&] { return IsReady() && pedestal->CurrentItem() == &magnet; }));
    Tap(*pedestal->buyButton);
    EXPECT_EQ(SaveGameManager::Coins(), coins) << "he only pressed once more on his way in";
    Show("BoosterMagnet");
    Tap(*pedestal->buyButton);
    Tap(*pedestal->buyButton);
    EXPECT_EQ(magnet.CurrentCount(), 1) << "a double click";
    // It counts also while the item is still on its way to the pedestal.
    for (Item* item : {GetItem("BoosterGoat"), GetItem("BoosterMagnet")}) {
        shop->SelectItem(item);
        ASSERT_TRUE(RunUntil([&] { return pedestal->CurrentItem() == item; }));
    }
    Tap(*pedestal->buyButton);
    Tap(*pedestal->buyButton);
    ASSERT_TRUE(RunUntil([&] { return pedestal->IsItemVisible(); }));
    EXPECT_EQ(magnet.CurrentCount(), 2);
    // At three clicks a second every other one buys.
    for (int i = 0; i < 2 * magnet.maxCount + 2; i++) {
        RunFrames(16);
        Tap(*pedestal->buyButton);
    }
    EXPECT_EQ(magnet.CurrentCount(), magnet.maxCount);
    EXPECT_EQ(SaveGameManager::Coins(), coins - magnet.maxCount * magnet.CurrentCost());
    EXPECT_TRUE(pedestal->boosterFullContainer->IsActive());
}

TEST_F(ShopTest, CardsStandInTheirOrder)
{
    // Free cards stand first, then those on sale, then the others by price; groups by what they need.
    struct Card {
        const char* name;
        int cost;
        int sale;
        int rank;
        bool needsHat;
    };
    const Card cards[] = {{"dear", 90, 0, 0, false},   {"cheap", 10, 0, 0, false},    {"sale", 50, 40, 0, false},
                          {"free", 0, 0, 0, false},    {"late", 10, 0, 9, false},     {"early", 10, 0, 3, false},
                          {"feather", 10, 0, 5, true}, {"bargain", 30, 20, 20, false}};
    ItemSet set;
    set.name = set.displayName = "set";
    for (const Card& card : cards) {
        auto& item = Object::Create(card.name).AddComponent<Goods>();
        item.cost = card.cost;
        item.discount.cost = card.sale;
        item.requirements.rank = card.rank;
        if (card.needsHat)
            item.requirements.item = GetItem("CostumeTorvik");
        item.RefreshCurrentCost();
        set.items.push_back(&item);
    }
    auto& shelf =
        *Instantiate(Content::Load<Object>("interface/rows/ShopItemSet"))->GetComponent<GUIElement_ShopItemSet>();
    shelf.Setup(set, {});
    std::string order;
    shelf.categoryList->ForEachElement<GUIElement_ShopItemSetCategory>([&](GUIElement_ShopItemSetCategory& group) {
        group.itemList->ForEachElement<GUIElement_ShopItem>(
            [&](GUIElement_ShopItem& card) { order += card.GetItem()->Name() + " "; });
        order += "| ";
    });
    EXPECT_EQ(order, "free sale cheap dear | bargain | feather | early | late | ");
}

TEST_F(ShopTest, EachPlaceLeadsBackToTheOneBefore)
{
    using Transition = GUIScreen_HubScreenTransition;
    auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>();
    std::string shown;
    backdrop->BackgroundShowing.Add({backdrop, [&](const std::string& name) { shown += name + " "; }});
    ASSERT_TRUE(Transition::TransitionTo<GUIScreen_HubProfile>("profile"));
    EXPECT_FALSE(Transition::TransitionTo<GUIScreen_HubShop>("shop")) << "while the stack is blocked";
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    RunFrames(60);
    EXPECT_FALSE(MainCamera::Instance()->IsDrawingEnabled());
    EXPECT_FALSE(Transition::TransitionTo<GUIScreen_HubProfile>("map")) << "he is there";
    ASSERT_TRUE(Transition::TransitionTo<GUIScreen_HubShop>("shop"));
    ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    EXPECT_EQ(shown, "profile shop profile ");
    RunFrames(60);
    // On his way out to the hut he goes to the shop after all.
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<Transition>));
    ASSERT_TRUE(Transition::TransitionTo<GUIScreen_HubShop>("shop"));
    ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    EXPECT_TRUE(RunUntil([&] { return !backdrop->GetObject().IsActive(); }));
    EXPECT_TRUE(MainCamera::Instance()->IsDrawingEnabled());
    // The way back also knows a place that was opened without a transition.
    ASSERT_TRUE(Transition::SnapTo(GUIScreen::Get<GUIScreen_HubProfile>(), "photos"));
    EXPECT_FALSE(MainCamera::Instance()->IsDrawingEnabled());
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    ASSERT_TRUE(Transition::TransitionTo<GUIScreen_HubShop>("shop"));
    ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
    shown.clear();
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    EXPECT_EQ(shown, "photos ");
}

TEST_F(ShopTest, BackByMouseHeRidesWithTheNextKey)
{
    for (bool byMouse : {true, false}) {
        SCOPED_TRACE(byMouse);
        RunFrames(120);
        Tap(*GUIScreen::Get<GUIScreen_Title>()->shopButton);
        ASSERT_TRUE(RunUntil([&] { return IsReady(); }));
        Controls::SetScheme(byMouse ? ControlScheme::Touch : ControlScheme::Controller);
        for (int i = 0; i < 2; i++) {
            GUIScreenManager::OnBack();
            RunFrames(120);
        }
        ASSERT_TRUE(IsOn<GUIScreen_Title>());
        Press(Key::Space);
        RunFrames(60);
        EXPECT_EQ(Mission::Instance()->IsRunning(), byMouse);
        if (byMouse) {
            Mission::Instance()->Abort();
            ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        }
    }
}

TEST_F(ShopTest, TheProfileTellsHowHeRidesAndWhatBringsStars)
{
    auto& profile = *GUIScreen::Get<GUIScreen_HubProfile>();
    auto& rank = profile.profileTab;
    RankManager::Instance()->SetCurrentDifficulty(Difficulty::Easy);
    Preferences::DeleteKey(GUIScreen_HubProfile::ShownDifficultyHintKey);
    GUIScreen_HubScreenTransition::TransitionTo(&profile, "profile");
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    RunFrames(60);
    EXPECT_TRUE(GUITransitionUtils::AreAnyShowing(rank.difficultyHintTransitions));
    int combo = StuntManager::Instance()->MaxCombo();
    Tap(*rank.hardDifficultyButton);
    EXPECT_EQ(RankManager::CurrentDifficulty(), Difficulty::Hard);
    EXPECT_EQ(rank.comboMaxLabel->GetText(), Concat(4 * combo));
    Tap(*rank.easyDifficultyButton);
    // A player who has chosen has seen the hint.
    EXPECT_FALSE(GUITransitionUtils::AreAnyShowing(rank.difficultyHintTransitions));

    Tap(*profile.challengesTab.tabButton);
    RunFrames(60);
    auto* row = profile.challengesTab.itemList->FindElement<GUIElement_HubItemProgress>(
        [](const GUIElement_HubItemProgress& one) { return one.GetItem() == GetItem("CostumeSailor"); });
    ASSERT_TRUE(row);
    // The next time the list begins at its start as well.
    float place = row->GetTransform().WorldPosition().y;
    GUIScreenManager::OnBack();
    RunFrames(90);
    GUIScreen_HubScreenTransition::TransitionTo(&profile, "profile");
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    RunFrames(60);
    EXPECT_NEAR(row->GetTransform().WorldPosition().y, place, 0.01f);
    // By keys he begins each time at the tab of the page that is open.
    Controls::SetScheme(ControlScheme::Controller);
    for (GUIButton* tab : {profile.challengesTab.tabButton.Get(), rank.tabButton.Get(), rank.tabButton.Get()}) {
        tab->OnPress(true);
        tab->OnPress(false);
        Press(Key::Escape);
        RunFrames(90);
        GUIScreen_HubScreenTransition::TransitionTo(&profile, "profile");
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
        RunFrames(60);
        EXPECT_EQ(Interface::Selected(), &tab->GetObject());
    }
    Tap(*profile.challengesTab.tabButton);
    RunFrames(60);

    row->button->OnPress(true);
    row->button->OnPress(false);
    EXPECT_TRUE(RunUntil([&] { return IsReady() && pedestal->CurrentItem() == GetItem("CostumeSailor"); }));
}

TEST_F(ShopTest, NoCoinsRainOnceTheirCountHasGone)
{
    auto* coinCount = GUIPiece::Get<GUIPiece_HubCoinCount>();
    coinCount->Show();
    coinCount->RainCoins(300, 5);
    RunFrames(150);
    EXPECT_EQ(coinCount->coinCountLabel->GetText(), "150");
    EXPECT_TRUE(coinCount->coinRainParticles->IsEmitting());
    coinCount->Hide();
    EXPECT_FALSE(coinCount->coinRainParticles->IsEmitting());
    RunFrames(60);
    coinCount->Show();
    EXPECT_EQ(coinCount->coinCountLabel->GetText(), "0");
}

TEST_F(ShopTest, AFigureThatIsHeldStillStaysSo)
{
    Show("CostumeCook");
    Vec2 place = GUIButton::GetCenter(pedestal->modelDragProxy->GetObject());
    auto ahead = [&] { return pedestal->modelRotationNode->Rotation() * Vec3::Forward; };
    for (bool isHeldStill : {true, false}) {
        Input::BeginTouch(Touch::Mouse, place);
        for (int i = 1; i <= 10; i++) {
            RunFrames();
            Input::MoveTouch(Touch::Mouse, place + Vec2{float(i) * 15, 0});
        }
        RunFrames(isHeldStill ? 60 : 1);
        Vec3 before = ahead();
        Input::EndTouch(Touch::Mouse);
        RunFrames(60);
        EXPECT_EQ((ahead() - before).Length() < 0.1f, isHeldStill);
    }
}
