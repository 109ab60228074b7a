// Two computers, each with a data folder of its own, and the folder of the account that both have.
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount_GooglePlayGames.h"
#include "save/online/OnlineAccount_Test.h"
#include "save/online/OnlineAchievement.h"
#include "save/online/SaveGameMigrationHelper.h"

#include "ui/net/GUINotice.h"

#include "tests/TestGame.h"

#include <filesystem>
#include <random>

using namespace vantrel;
using platform::AccountService;
namespace fs = std::filesystem;

namespace {

class AccountTest : public TestGame {
protected:
    AccountTest() { Game::End(); }
    ~AccountTest() override
    {
        if (!isOn)
            Game::Begin();
        Files::UseDataFolder(Folder());
    }

    static std::string Shared() { return Folder() + "/shared"; }
    static std::string Snapshot() { return Shared() + "/snapshots/default"; }

    // Sits down at one of the computers. Without the network its disk isn't there.
    void Start(const std::string& computer, bool isOnline = true)
    {
        Leave();
        fs::create_directories(Folder() + "/" + computer);
        Files::UseDataFolder(Folder() + "/" + computer);
        Game::Begin();
        isOn = true;
        Preferences::SetString("account_folder", isOnline ? Shared() : Folder() + "/away/shared");
        Object::Create("SaveGameManager").AddComponent<SaveGameManager>();
        account = &Object::Create("Account").AddComponent<OnlineAccount_GooglePlayGames>();
        // The launcher waits as well.
        for (int i = 0; i < 10 && account->IsProcessing(); i++)
            RunFrames();
        SaveGameManager::Load();
    }
    void Leave()
    {
        if (std::exchange(isOn, false))
            Game::End();
    }
    void Kill()
    {
        // Nothing of what the end of a game writes may count.
        std::string data = Files::DataFolder();
        for (const std::string& folder : {data, Shared()})
            if (fs::exists(folder))
                fs::copy(folder, folder + ".kept", fs::copy_options::recursive);
        Leave();
        for (const std::string& folder : {data, Shared()})
            if (fs::exists(folder + ".kept")) {
                fs::remove_all(folder);
                fs::rename(folder + ".kept", folder);
            }
    }

    bool isOn = false;
    OnlineAccount_GooglePlayGames* account = nullptr;
};

} // namespace

TEST_F(AccountTest, ProgressGoesFromOneToTheOther)
{
    Start("a");
    EXPECT_TRUE(account->IsAuthenticated());
    std::string id = account->AccountId();
    SaveGameManager::AddCoinsToCurrentDevice(100);
    SaveGameManager::Save();
    Start("b");
    EXPECT_EQ(account->AccountId(), id);
    EXPECT_EQ(SaveGameManager::Coins(), 100);
    SaveGameManager::BuyItem(60, "Yak", 1, "");
    SaveGameManager::Save();
    Start("a");
    EXPECT_EQ(SaveGameManager::Coins(), 40);
    EXPECT_EQ(SaveGameManager::GetItem("Yak").Count, 1);
}

TEST_F(AccountTest, WhatAnotherHasWrittenMeanwhileStays)
{
    Start("a");
    SaveGameManager::AddCoins(1, "a");
    SaveGameManager::Save();
    RunFrames();
    SaveGame other;
    other.AddCoins(10, "b");
    Files::Write(Snapshot(), other.ToBytes());
    SaveGameManager::AddCoins(100, "c");
    SaveGameManager::Save();
    RunFrames();
    EXPECT_EQ(Files::Read(Snapshot()), other.ToBytes());
    SaveGameManager::Synchronise();
    EXPECT_EQ(SaveGameManager::Coins(), 111);
    SaveGameManager::Save();
    SaveGame now;
    EXPECT_TRUE(now.Load(Snapshot()));
    EXPECT_EQ(now.Coins(), 111);
}

TEST_F(AccountTest, ADamagedCopyIsKeptBeforeAnythingTakesItsPlace)
{
    Start("a");
    Leave();
    Files::Write(Snapshot(), "torn");
    Start("a");
    EXPECT_NE(TakeErrors().find("is damaged"), std::string::npos);
    SaveGameManager::AddCoins(5, "");
    SaveGameManager::Save();
    EXPECT_EQ(Files::Read(Files::InData("saves/.account.damaged1")), "torn");
    EXPECT_NE(Files::Read(Snapshot()), "torn");
}

TEST_F(AccountTest, AchievementsAreToldOnce)
{
    Start("a");
    static std::string told;
    told.clear();
    auto reach = [&](const char* id) {
        AccountService::AchievementUnlocked.Add([](const std::string& unlocked) { told += unlocked + " "; });
        AccountService::ReportProgress(id, 50);
        AccountService::ReportProgress(id, 100);
        AccountService::ReportProgress(id, 100);
    };
    reach("ACH_ZOO");
    AccountService::ReportScore("World", "Ada", 10);
    Start("b");
    reach("ACH_ZOO");
    reach("ACH_ATLAS");
    AccountService::ReportScore("World", "Ada", 30);
    AccountService::ReportScore("World", "Bo\tb", 20);
    EXPECT_EQ(told, "ACH_ZOO ACH_ATLAS ");
    auto scores = AccountService::Scores("World");
    ASSERT_EQ(scores.size(), 2u);
    EXPECT_EQ(scores[0].score, 30);
    EXPECT_EQ(scores[1].playerName, "Bo b");
}

TEST_F(AccountTest, AnAchievementIsNoticedForAMoment)
{
    Start("a");
    Instantiate(Content::Load<Object>("interface/Interface"));
    auto& notice = *Instantiate(Content::Load<GUINotice>("interface/pieces/Notice"));
    RunFrames(2);
    AccountService::ReportProgress("ACH_ZOO", 100);
    AccountService::ReportProgress("ACH_ATLAS", 100);
    std::string seen;
    for (int i = 0; i < 60; i++) {
        RunFrames(12);
        std::string now = notice.transition->IsShown() ? notice.titleLabel->GetText() : "-";
        if (!seen.ends_with(now))
            seen += now;
    }
    EXPECT_EQ(seen, Concat("-", Language::Translate("ACH_ZOO"), "-", Language::Translate("ACH_ATLAS"), "-"));
}

TEST_F(AccountTest, SigningInIsRemembered)
{
    Start("a", false);
    EXPECT_FALSE(account->IsAuthenticated());
    EXPECT_TRUE(account->HasError());
    account->ClearError();
    EXPECT_FALSE(account->HasError());
    Start("a");
    static int signedOut;
    signedOut = 0;
    OnlineAccount::Deauthenticated.Add([](OnlineAccount&) { signedOut++; });
    account->Deauthenticate();
    EXPECT_EQ(signedOut, 1);
    Preferences::SetInt(OnlineAccount_GooglePlayGames::AuthCancelledKey, 1);
    Start("a");
    EXPECT_FALSE(account->IsAuthenticated());
    account->Authenticate();
    EXPECT_TRUE(account->IsProcessing());
    RunFrames(3);
    EXPECT_TRUE(account->IsAuthenticated());
    EXPECT_FALSE(Preferences::HasKey(OnlineAccount_GooglePlayGames::AuthCancelledKey));
    // A second account does nothing.
    auto& second = Object::Create("second").AddComponent<OnlineAccount_Test>();
    EXPECT_EQ(OnlineAccount::Instance(), account);
    EXPECT_FALSE(second.IsProcessing());
}

TEST_F(AccountTest, WhatAnEarlierEditionLeftComesInOnce)
{
    Start("a");
    Leave();
    SaveGame old;
    old.AddCoins(70, "old");
    std::string path = Folder() + "/a/default.savegame";
    Files::Write(path, old.ToBytes());
    for (int i = 0; i < 2; i++) {
        Start("a");
        SaveGameMigrationHelper::TryLoadOldSaveGame();
        SaveGameManager::Synchronise();
        EXPECT_EQ(SaveGameManager::Coins(), 70);
        EXPECT_FALSE(Files::Exists(path));
        EXPECT_EQ(Files::Read(path + ".bak"), old.ToBytes());
    }
    for (const char* id : {"", "default", "../x", ".x", "a/b", "a\nb"})
        EXPECT_FALSE(SaveGameMigrationHelper::IsSafeId(id)) << id;
    EXPECT_TRUE(SaveGameMigrationHelper::IsSafeId("g1234 5"));
}

// Days of play on both, some without the network, some that end with a kill. In the end both show what was earned and
// bought on either, once.
class HistoryTest : public AccountTest {
protected:
    struct Known {
        int coins = 0;
        std::map<std::string, int> items;
    };

    void Live(unsigned seed)
    {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        auto chance = [&](int of) { return int(random() % unsigned(of)); };
        Leave();
        for (const char* folder : {"a", "b", "shared"})
            fs::remove_all(Folder() + "/" + folder);
        Known known;
        int number = 0;
        for (int day = 0; day < 8; day++) {
            Start(chance(2) ? "a" : "b", chance(3) > 0);
            Known saved = known;
            for (int run = chance(4); run >= 0; run--) {
                int earned = chance(200);
                SaveGameManager::AddCoinsToCurrentDevice(earned);
                known.coins += earned;
                int cost = chance(80);
                if (chance(3) == 0 && SaveGameManager::Coins() >= cost) {
                    std::string item = Concat("item", chance(4));
                    SaveGameManager::BuyItem(cost, item, 1, "");
                    known.coins -= cost;
                    known.items[item]++;
                }
                if (chance(4) == 0) {
                    std::string gift = Concat("gift", ++number);
                    SaveGameManager::AddCoins(5, gift);
                    SaveGameManager::AddCoins(5, gift);
                    known.coins += 5;
                }
                if (chance(2) == 0) {
                    SaveGameManager::Save();
                    saved = known;
                }
                RunFrames(chance(3));
                if (chance(3) == 0) {
                    // Writes what has changed.
                    SaveGameManager::Synchronise();
                    saved = known;
                }
            }
            if (chance(4) == 0) {
                Kill();
                known = saved;
            }
            TakeErrors();
        }
        // Both have spent the same coins here and there: enough for everything.
        Start("a");
        SaveGameManager::AddCoins(100000, "enough");
        known.coins += 100000;
        for (int i = 0; i < 3; i++)
            for (const char* computer : {"a", "b"}) {
                Start(computer);
                SaveGameManager::Save();
            }
        for (const char* computer : {"a", "b"}) {
            Start(computer);
            EXPECT_EQ(SaveGameManager::Coins(), known.coins) << computer;
            for (auto& [item, count] : known.items)
                EXPECT_EQ(SaveGameManager::GetItem(item).Count, count) << computer << " " << item;
        }
        TakeErrors();
    }
};

TEST_F(HistoryTest, NothingIsLostOrCountedTwice)
{
    for (unsigned seed = 1; seed <= 8; seed++)
        Live(seed);
}

// Takes minutes: --gtest_also_run_disabled_tests --gtest_filter=*ThreeHundred*
TEST_F(HistoryTest, DISABLED_InThreeHundredHistoriesNeither)
{
    for (unsigned seed = 1000; seed < 1300 && !HasFailure(); seed++)
        Live(seed);
}
