// Somebody rides, buys, opens presents and takes photos, and at any moment his window is closed or the power fails.
// What he has seen as his is there at the next start.
//
// tools/lives tries many.
#include "engine/content/Content.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "missions/Boosters.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "player/Player.h"
#include "save/LedgerRecords.h"
#include "save/ProgressRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/GUIScreen_HubEventMissions.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/GUIElement_GameBooster.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_Rank.h"

#include "tests/ui/PlayedGame.h"

#include <filesystem>
#include <map>
#include <random>

using namespace vantrel;
namespace fs = std::filesystem;

namespace {

// The window closes, or the power fails.
struct EndOfLife {};

class LivesTest : public PlayedGame {
protected:
    int Chance(int of) { return int(m_random() % unsigned(of)); }

    void Live(unsigned seed)
    {
        SCOPED_TRACE(seed);
        m_random.seed(seed);
        Random::Seed(seed);
        bool isKilled = seed % 2;
        m_tokens = m_tokensBefore = SaveGameManager::Tokens();
        Mission::PlayerSpawned.Add([this](Player&) { m_tokens -= std::exchange(m_price, 0); });
        m_price = 0;
        m_framesLeft = 60 + Chance(1500);
        try {
            ReachTitle();
            for (;;)
                switch (Chance(6)) {
                case 0: Ride(); break;
                case 1: Buy(); break;
                case 2: OpenPresent(); break;
                case 3: TakePhoto(); break;
                case 4: RideEvent(); break;
                case 5: BuyFree(); break;
                }
        } catch (EndOfLife) {
        }
        See(!isKilled);
        const GUIScreen* screen = GUIScreenManager::CurrentScreen();
        std::string end = Concat(isKilled ? "killed in " : "closed in ", screen ? screen->Name() : "no screen");
        SCOPED_TRACE(end);
        Ends[end]++;
        if (isKilled)
            Keep();
        StartAgain(isKilled);
        ExpectAll(isKilled);
        EXPECT_EQ(TakeErrors(), "");
    }

    static void StartAgain(bool withKept)
    {
        Game::End();
        if (withKept) {
            fs::remove_all(Folder());
            fs::rename(Kept(), Folder());
            Files::UseDataFolder(Folder());
        }
        Game::Begin();
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil([] { return SaveGameManager::IsLoaded() && ItemManager::Instance()->IsLoaded(); }));
    }

    std::map<std::string, int> Ends;

private:
    void Frames(int count)
    {
        for (int i = 0; i < count; i++) {
            if (m_framesLeft-- <= 0)
                throw EndOfLife();
            RunFrames();
            if (Chance(300) == 0)
                PlayElsewhere();
            See(false);
        }
    }
    // With the same account: he opens the presents there as well.
    void PlayElsewhere()
    {
        std::string path = Files::InData("account/snapshots/default");
        SaveGame other;
        if (!other.Load(path))
            return;
        auto win = [&](const std::string& id, int coins) {
            other.AddCoins(coins, id);
            m_wonElsewhere[id] = coins;
        };
        for (const SaveGamePendingReward& present : std::vector(other.GetPendingRewards())) {
            other.RemovePendingReward(present.transactionId);
            win(present.transactionId, present.itemCount);
        }
        win(other.GenerateUniqueTransactionId("elsewhere-"), 7);
        Files::Write(path, other.ToBytes());
    }
    void Tell(Key key)
    {
        Input::PressKey(key, true);
        Frames(2);
        Input::PressKey(key, false);
        Frames(2);
    }
    // What is paid for comes a moment later, and that is when games like to end.
    void Pay(GUIButton& button)
    {
        if (Chance(2))
            m_framesLeft = std::min(m_framesLeft, Chance(400));
        button.OnPress(true);
        button.OnPress(false);
    }
    // In menus Escape leads back, in a ride to its pause.
    void ReachTitle()
    {
        while (!IsOn<GUIScreen_Title>()) {
            Tell(Chance(3) ? Key::Return : Key::Escape);
            Frames(20);
        }
    }

    void Ride()
    {
        ReachTitle();
        Mission::Instance()->Begin();
        for (int i = Chance(40); i >= 0; i--) {
            Tell(Key::Space);
            Frames(Chance(60));
            if (Player::Instance() && Mission::Instance()->IsRunning())
                Mission::Instance()->AddCoins(1 + Chance(5));
        }
        if (Chance(2))
            Tell(Key::Escape);
        Frames(Chance(60));
    }

    void Buy()
    {
        ReachTitle();
        std::vector<Ref<Item>> goods;
        for (const char* set : {"costume", "booster"})
            for (const Ref<Item>& one : ItemManager::Instance()->GetItemSet(set)->items)
                if (one->Purchasable() && one->IsAvailable() && one->CurrentCost() > 0)
                    goods.push_back(one);
        const Ref<Item>& item = goods[size_t(Chance(int(goods.size())))];
        GUIScreen_HubShop::OpenAt(*item);
        auto& pedestal = *GUIScreen::Get<GUIScreen_HubShop>()->itemPedestal;
        while (!IsOn<GUIScreen_HubShop>() || pedestal.LockUserInput() || pedestal.CurrentItem() != item)
            Frames(1);
        Tell(Key::Return);
        Frames(Chance(120));
    }

    // An event costs a token, and perhaps more to begin it again.
    void RideEvent()
    {
        ReachTitle();
        auto* arcade = GUIScreen::Get<GUIScreen_HubEventMissions>();
        GUIScreen_HubScreenTransition::TransitionTo(arcade, "profile");
        while (!IsOn<GUIScreen_HubEventMissions>() ||
               arcade->CurrentState() != GUIScreen_HubEventMissions::State::ShowingEvent)
            Frames(1);
        m_price = 1;
        Pay(*arcade->goButton);
        for (bool goesOn = true; goesOn; goesOn = Chance(2)) {
            WaitForRide();
            Frames(Chance(60));
            // Beginning again is free as long as he has reached nothing.
            if (auto* ride = Mission::Instance()->As<Mission_Singleplayer>(); Chance(4))
                ride->AddScore(100000, false);
            Mission::Instance()->Pause();
            while (!IsOn<GUIScreen_GamePause>())
                Frames(1);
            m_price = Mission::Instance()->TokensToRestart();
            Pay(*GUIScreen::Get<GUIScreen_GamePause>()->tokenRestartButton);
        }
        WaitForRide();
        if (Chance(2))
            return Mission::Instance()->Abort();
        // This many points bring a medal, and that a present.
        Mission::Instance()->As<Mission_Singleplayer>()->AddScore(1000000, false);
        Mission::Instance()->Finish();
        Frames(Chance(600));
    }
    void WaitForRide()
    {
        while (IsOn<GUIScreen_GamePause>() || !IsOn<GUIScreen_Game>() || !Player::Instance())
            Frames(1);
    }

    // He takes a booster along, stands still until he is caught, and buys himself free.
    void BuyFree()
    {
        ReachTitle();
        Mission& ride = *Mission::Instance();
        ride.As<Mission_Escape>()->threatStartDistance = -45;
        ride.Begin();
        ride.SelectStartingBooster(ride.startingBoosters[0]);
        WaitForRide();
        auto* dead = GUIScreen::Get<GUIScreen_GameDead>();
        while (!dead->secondChanceTransition->IsShown()) {
            if (Player* player = Player::Instance(); player && !dead->IsOpen())
                player->GetActor().SetVelocity({});
            Frames(1);
        }
        Frames(40);
        Pay(*dead->boosterList->GetElementAt<GUIElement_GameBooster>(0)->button);
        Frames(40);
        if (dead->buyPopupTransition->IsShowing())
            Pay(*dead->buyBoosterButton);
        Frames(Chance(300));
    }

    void OpenPresent()
    {
        ReachTitle();
        auto* screen = GUIScreen::Get<GUIScreen_HubGift>();
        std::string id = SaveGameManager::GenerateUniqueTransactionId("life-");
        screen->SetFreeReward(*GiftManager::Instance()->FindReward("coins", 50), id);
        m_presents.push_back(id);
        GUIScreen_HubScreenTransition::TransitionTo(screen, "gift", HubReturn::ToHere);
        Frames(Chance(200));
        Tell(Key::Return);
        Frames(Chance(100));
    }

    void TakePhoto()
    {
        constexpr Key Photo{19};
        Ride();
        Tell(Photo);
        Frames(60);
        Tell(Key::Return);
        Frames(Chance(60));
    }

    void See(bool isOrderly)
    {
        if (!SaveGameManager::IsLoaded() || !ItemManager::Instance() || !ItemManager::Instance()->IsLoaded())
            return;
        Ref<Mission> ride = Mission::Instance();
        bool isRiding = ride && ride->IsRunning();
        int coins = SaveGameManager::Coins(), tokens = SaveGameManager::Tokens();
        // What he collects on the way is his when the ride ends, or when he closes the window. What he spends is gone.
        if (!isRiding || isOrderly)
            m_coins = coins + (isRiding ? ride->Purse().PendingCoins() : 0);
        else
            m_coins -= std::max(0, m_coinsBefore - coins);
        m_coinsBefore = coins;
        // Tokens that he wins are counted here; what he pays, when his ride begins.
        m_tokens += std::max(0, tokens - std::exchange(m_tokensBefore, tokens));
        m_items = Items();
        m_medals = EventMedals();
        m_coinsToCome = 0;
        for (auto& [id, won] : m_wonElsewhere)
            m_coinsToCome += SaveGameManager::HasTransaction(id) ? 0 : won;
        if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
            m_photos = photos->ScreenshotCount();
    }
    static std::map<std::string, int> Items()
    {
        std::map<std::string, int> owned;
        for (const ItemSet& set : ItemManager::Instance()->itemSets)
            for (const Ref<Item>& item : set.items)
                owned[item->Name()] = SaveGameManager::GetItem(item->Name()).Count;
        return owned;
    }
    // Each must have brought its present.
    static int EventMedals()
    {
        int count = 0;
        for (const Ref<Mission>& event : MissionManager::Instance()->eventMissions)
            for (const Ref<MissionMedal>& medal : event->medals)
                if (medal->IsFinalised()) {
                    EXPECT_TRUE(SaveGameManager::HasTransaction(medal->UniqueId())) << medal->UniqueId();
                    count++;
                }
        return count;
    }
    // After a kill the player may have more: what he used up last comes back.
    void ExpectAll(bool isKilled)
    {
        auto expect = [&](const std::string& what, int now, int seen) {
            EXPECT_TRUE(isKilled ? now >= seen : now == seen) << what << ": " << now << ", not " << seen;
        };
        expect("coins", SaveGameManager::Coins(), m_coins + m_coinsToCome);
        expect("medals", EventMedals(), m_medals);
        // Nobody pays for a ride that never came, and nobody rides for nothing.
        EXPECT_EQ(SaveGameManager::Tokens(), m_tokens);
        for (auto& [name, count] : Items())
            expect(name, count, m_items[name]);
        EXPECT_GE(ScreenshotManager::Instance()->ScreenshotCount(), m_photos);
        for (const std::string& id : m_presents)
            EXPECT_TRUE(SaveGameManager::HasTransaction(id) || SaveGameManager::HasPendingReward(id)) << id;
    }

    std::mt19937 m_random;
    int m_framesLeft = 0;
    int m_coins = 0, m_photos = 0, m_tokens = 0, m_coinsBefore = 0, m_tokensBefore = 0;
    // What the ride costs that is about to begin.
    int m_price = 0;
    int m_medals = 0;
    std::map<std::string, int> m_wonElsewhere;
    int m_coinsToCome = 0;
    std::map<std::string, int> m_items;
    std::vector<std::string> m_presents;
};

} // namespace

TEST_F(LivesTest, NothingSeenIsLost)
{
    const char* count = std::getenv("VANTREL_LIVES");
    const char* seed = std::getenv("VANTREL_SEED");
    unsigned first = seed ? unsigned(std::atoi(seed)) : 1;
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil([] { return SaveGameManager::IsLoaded(); }));
    SaveGameManager::AddCoins(2000000, "purse");
    SaveGameManager::AddTokens(10000, "tokens");
    SaveGameManager::Save();
    for (unsigned i = 0; i < (count ? unsigned(std::atoi(count)) : 6) && !HasFailure(); i++)
        Live(first + i);
    for (auto& [where, times] : Ends)
        if (count)
            std::printf("%4d %s\n", times, where.c_str());
}

TEST_F(LivesTest, AResultThatWaitsForANameIsEnteredOnce)
{
    for (bool isSigned : {false, true}) {
        SCOPED_TRACE(isSigned);
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Title>() || (Press(Key::Return), false); }));
        Mission::Instance()->Begin();
        ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
        auto& ride = *Mission::Instance()->As<Mission_Singleplayer>();
        ride.AddScore(70000 + isSigned - ride.Score(), false);
        ride.Finish();
        auto* result = GUIScreen::Get<GUIScreen_GameOver>();
        ASSERT_TRUE(RunUntil([&] { return IsOn<GUIScreen_GameOver>() && result->submitButtonTransition->IsShown(); }));
        Preferences::Save();
        std::string name = SaveGameManager::LocalPlayerName();
        if (isSigned) {
            name = "Ada";
            result->playerName->NameChanged.Raise(name);
            RunFrames(60);
            Tap(*result->submitButton);
            ASSERT_FALSE(result->submitButtonTransition->IsShowing());
        }
        Keep();
        StartAgain(true);
        auto board = SaveGameManager::GetLeaderboard("WorldMountain");
        ASSERT_EQ(board->EntryCount(), 1 + isSigned);
        EXPECT_EQ(board->BestEntry()->Score(), 70000 + isSigned);
        EXPECT_EQ(board->BestEntry()->PlayerName(), name);
        // The first result has won medals, which wait for him at the next start.
        EXPECT_TRUE(isSigned || RunUntil(IsOn<GUIScreen_Rank>));
        StartAgain(false);
        EXPECT_EQ(SaveGameManager::GetLeaderboard("WorldMountain")->EntryCount(), 1 + isSigned);
        Game::End();
        Game::Begin();
    }
}
