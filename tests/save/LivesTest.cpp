// Somebody rides, buys, opens presents and takes photos, and at any moment his window is closed or the power fails.
// What he has seen as his is there at the next start.
//
// tools/lives tries many.
#include "engine/content/Content.h"
#include "engine/system/Files.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "save/ProgressRecords.h"
#include "save/SaveGameManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/photos/ScreenshotManager.h"

#include "tests/ui/PlayedGame.h"

#include <filesystem>
#include <map>
#include <random>

using namespace vantrel;
namespace fs = std::filesystem;

namespace {

// The moment has come.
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
        m_framesLeft = 60 + Chance(1500);
        try {
            ReachTitle();
            for (;;)
                switch (Chance(4)) {
                case 0: Ride(); break;
                case 1: Buy(); break;
                case 2: OpenPresent(); break;
                case 3: TakePhoto(); break;
                }
        } catch (EndOfLife) {
        }
        See(!isKilled);
        const GUIScreen* screen = GUIScreenManager::CurrentScreen();
        Ends[Concat(isKilled ? "killed in " : "closed in ", screen ? screen->Name() : "no screen")]++;
        std::string folder = Folder();
        if (isKilled)
            fs::copy(folder, folder + ".kept", fs::copy_options::recursive);
        Game::End();
        if (isKilled) {
            fs::remove_all(folder);
            fs::rename(folder + ".kept", folder);
            Files::UseDataFolder(folder);
        }
        Game::Begin();
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil([] { return SaveGameManager::IsLoaded() && ItemManager::Instance()->IsLoaded(); }));
        ExpectAll(isKilled);
        EXPECT_EQ(TakeErrors(), "");
    }

    std::map<std::string, int> Ends;

private:
    void Frames(int count)
    {
        for (int i = 0; i < count; i++) {
            if (m_framesLeft-- <= 0)
                throw EndOfLife();
            RunFrames();
            See(false);
        }
    }
    void Tell(Key key)
    {
        Input::PressKey(key, true);
        Frames(2);
        Input::PressKey(key, false);
        Frames(2);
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

    void OpenPresent()
    {
        ReachTitle();
        auto* screen = GUIScreen::Get<GUIScreen_HubGift>();
        std::string id = SaveGameManager::GenerateUniqueTransactionId("life-");
        screen->SetFreeReward(*GiftManager::Instance()->FindReward("coins", 50), id);
        m_presents.push_back(id);
        GUIScreen_HubScreenTransition::TransitionTo(screen, "gift", false, true);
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
        // What he collects on the way is his when the ride ends, or when he closes the window.
        if (!isRiding || isOrderly)
            m_coins = SaveGameManager::Coins() + (isRiding ? ride->PendingCoins() : 0);
        m_items = Items();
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
    // After a kill he may have more: what he used up last comes back.
    void ExpectAll(bool isKilled)
    {
        auto expect = [&](const std::string& what, int now, int seen) {
            EXPECT_TRUE(isKilled ? now >= seen : now == seen) << what << ": " << now << ", not " << seen;
        };
        expect("coins", SaveGameManager::Coins(), m_coins);
        for (auto& [name, count] : Items())
            expect(name, count, m_items[name]);
        EXPECT_GE(ScreenshotManager::Instance()->ScreenshotCount(), m_photos);
        for (const std::string& id : m_presents)
            EXPECT_TRUE(SaveGameManager::HasTransaction(id) || SaveGameManager::HasPendingReward(id)) << id;
    }

    std::mt19937 m_random;
    int m_framesLeft = 0;
    int m_coins = 0, m_photos = 0;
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
    SaveGameManager::Save();
    for (unsigned i = 0; i < (count ? unsigned(std::atoi(count)) : 6) && !HasFailure(); i++)
        Live(first + i);
    for (auto& [where, times] : Ends)
        if (count)
            std::printf("%4d %s\n", times, where.c_str());
}
