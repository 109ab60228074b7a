// What the account keeps, and for whom.
#include "core/ScreenEvents.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "platform/Device.h"
#include "platform/WorkAside.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount_Test.h"
#include "save/online/OnlineAchievement.h"
#include "save/online/SaveGameMigrationHelper.h"
#include "ui/net/OnlineAccount_GooglePlayGames.h"

#include "ui/net/GUINotice.h"

#include "tests/save/TwoComputers.h"

#include <chrono>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using namespace vantrel;
using platform::AccountService;

using AccountTest = TwoComputersTest;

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
    SaveGameManager::BuyItem(60, "Goat", 1, "");
    SaveGameManager::Save();
    Start("a");
    EXPECT_EQ(SaveGameManager::Coins(), 40);
    EXPECT_EQ(SaveGameManager::GetItem("Goat").Count, 1);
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
    // The player rides on and on without coming to the title. Each save brings the account all that both computers have
    // won, for wherever he sits down next.
    int coins = 11;
    for (const char* ride : {"c", "d", "e"}) {
        coins += 100;
        SaveGameManager::AddCoins(100, ride);
        SaveGameManager::Save();
        RunFrames();
        SaveGame now;
        EXPECT_TRUE(now.Load(Snapshot()));
        EXPECT_EQ(now.Coins(), coins);
        EXPECT_EQ(SaveGameManager::Coins(), coins - 10);
    }
    SaveGameManager::Synchronise();
    EXPECT_EQ(SaveGameManager::Coins(), coins);
}

// From the title the player may ride at once, and no later screen takes in what he has won elsewhere.
TEST_F(AccountTest, TheTitleTakesInWhatWasWonElsewhere)
{
    Start("a");
    account->Deauthenticate();
    ScreenEvents::IsTitleOpen = true;
    SaveGame elsewhere;
    elsewhere.AddCoins(70, "first");
    Files::Write(Snapshot(), elsewhere.ToBytes());
    account->Authenticate();
    RunFrames(3);
    EXPECT_EQ(SaveGameManager::Coins(), 70);
    // The title is left open while he plays on another computer.
    SaveGameManager::AddCoins(5, "here");
    elsewhere.AddCoins(30, "second");
    Files::Write(Snapshot(), elsewhere.ToBytes());
    RunFrames(70);
    EXPECT_EQ(SaveGameManager::Coins(), 105);
    // There it is also known what he has won here, though this window never closes.
    SaveGame now;
    EXPECT_TRUE(now.Load(Snapshot()));
    EXPECT_EQ(now.Coins(), 105);
    static int replaced;
    replaced = 0;
    SaveGameManager::ProgressReplaced.Add([] { replaced++; });
    RunFrames(200);
    EXPECT_EQ(replaced, 0);
}

// Otherwise two open titles would answer each other for ever, and tell each time that something was won.
TEST_F(AccountTest, TheTitleAnswersOnlyWhatLacksSomething)
{
    Start("a");
    ScreenEvents::IsTitleOpen = true;
    for (const char* name : {"Mira", "Ada", "Tom", "Leo", "Ida"})
        SaveGameManager::AddRecentPlayerName(name);
    SaveGameManager::AddCoins(5, "here");
    SaveGameManager::Save();
    static int told;
    told = 0;
    SaveGameManager::Synchronised.Add([] { told++; });
    SaveGame elsewhere;
    EXPECT_TRUE(elsewhere.Load(Snapshot()));
    int instance = 0;
    auto expectToldOnce = [&] {
        // Each computer writes who it is, which is nothing to answer.
        elsewhere.SetProperty("last_device_instance_id", ++instance);
        std::string written = elsewhere.ToBytes();
        Files::Write(Snapshot(), written);
        RunFrames(70);
        EXPECT_EQ(SaveGameManager::Coins(), elsewhere.Coins());
        EXPECT_TRUE(Files::Read(Snapshot()) == written);
        EXPECT_EQ(told, 1);
    };
    elsewhere.AddCoins(70, "first");
    expectToldOnce();
    // Only the last five names are kept.
    elsewhere.AddRecentPlayerName("Max");
    expectToldOnce();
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

// The player may close his window in the middle of a ride, and go on at the other computer.
TEST_F(AccountTest, TheLastSaveOfAGameGoesAlongAsWell)
{
    Start("a");
    SaveGameManager::AddCoins(1, "before");
    SaveGameManager::Save();
    SaveGame other;
    other.AddCoins(10, "elsewhere");
    Files::Write(Snapshot(), other.ToBytes());
    for (const char* id : {"first", "second"}) {
        SaveGameManager::AddCoins(100, id);
        SaveGameManager::Save();
        RunFrames(2);
    }
    // What the other computer writes last is seen only when this game ends.
    other.AddCoins(1000, "late");
    Files::Write(Snapshot(), other.ToBytes());
    Start("b");
    EXPECT_EQ(SaveGameManager::Coins(), 1211);
}

TEST_F(AccountTest, TwoSavesAtOnceTakeNothingFromAnother)
{
    Start("a");
    SaveGame other;
    other.AddCoins(10, "elsewhere");
    Files::Write(Snapshot(), other.ToBytes());
    for (const char* id : {"first", "second"}) {
        SaveGameManager::AddCoins(100, id);
        SaveGameManager::Save();
        // If the game were killed now, this would be left.
        SaveGame now;
        EXPECT_TRUE(now.Load(Snapshot()));
        EXPECT_EQ(now.Coins(), 10);
    }
    RunFrames(2);
    SaveGame now;
    EXPECT_TRUE(now.Load(Snapshot()));
    EXPECT_EQ(now.Coins(), 210);
}

// The folder may be away for a while, as a disk of another computer is.
TEST_F(AccountTest, WhatCouldNotBeWrittenReachesTheAccountWithTheNextTitle)
{
    Start("a");
    SaveGame other;
    other.AddCoins(10, "elsewhere");
    Files::Write(Snapshot(), other.ToBytes());
    SaveGameManager::AddCoins(100, "first");
    SaveGameManager::Save();
    RunFrames(2);
    std::string folder = Shared() + "/snapshots";
    std::filesystem::rename(folder, folder + " away");
    SaveGameManager::AddCoins(1000, "second");
    SaveGameManager::Save();
    RunFrames(2);
    std::filesystem::rename(folder + " away", folder);
    EXPECT_NE(TakeErrors(), "");
    ScreenEvents::IsTitleOpen = true;
    SaveGameManager::SynchroniseOnTitle();
    SaveGame now;
    EXPECT_TRUE(now.Load(Snapshot()));
    EXPECT_EQ(now.Coins(), 1110);
}

// The folder is only as trustworthy as everybody who can write into it.
TEST_F(AccountTest, NobodyElseTakesAnythingAway)
{
    Start("a");
    SaveGameManager::AddCoins(5000, "start");
    SaveGameManager::SetChallengeValue("Flips", 7);
    SaveGameManager::SetString("diary", std::string(5000, 'a'));
    SaveGameManager::Save();
    std::string writer = platform::Device::UniqueId();
    Leave();
    std::string precious = Folder() + "/precious";
    Files::Write(precious, "my letters");
    for (const char* name : {"/snapshots/.default.", "/snapshots/.default.played."})
        std::filesystem::create_symlink(precious, Concat(Shared(), name, writer, ".new"));
    ASSERT_EQ(mkfifo((Shared() + "/achievements/x").c_str(), 0600), 0);

    SaveGame poor;
    poor.GetOrCreateDevice("x", 1).coins = -2000000000;
    poor.SetProperty(SaveGame::ResetProgressKey, INT_MAX);
    // A save that keeps to the limits, but no longer does so when it is merged with another one.
    SaveGame endless;
    endless.AddCoins(1, std::string((size_t(12) << 20) - 3000, 'x'));
    for (SaveGame* hostile : {&poor, &endless}) {
        Files::Write(Snapshot(), hostile->ToBytes());
        Start("a");
        EXPECT_EQ(SaveGameManager::Coins(), 5000);
        EXPECT_EQ(SaveGameManager::GetChallengeValue("Flips"), 7);
        SaveGameManager::SetString("bought", "in this session");
        SaveGameManager::AddCoins(10, "later");
        SaveGameManager::RemoveCoins(10);
        EXPECT_TRUE(SaveGameManager::Save());
        RunFrames();
        // The hostile copy may also come in the middle of a ride.
        int coins = SaveGameManager::Coins();
        Files::Write(Snapshot(), hostile->ToBytes());
        SaveGameManager::SetString("bought", "later");
        EXPECT_TRUE(SaveGameManager::Save());
        RunFrames(2);
        SaveGameManager::Synchronise();
        EXPECT_EQ(SaveGameManager::Coins(), coins);
        EXPECT_EQ(SaveGameManager::GetChallengeValue("Flips"), 7);
        Leave();
    }
    EXPECT_NE(TakeErrors().find("can't be taken in"), std::string::npos);
    EXPECT_EQ(Files::Read(precious), "my letters");
    Start("a");
    SaveGameManager::ResetProgress();
    EXPECT_EQ(SaveGameManager::GetProperty(SaveGame::ResetProgressKey), 1);
}

TEST_F(AccountTest, ANewBeginningIsMadeEverywhere)
{
    auto meet = [&] {
        std::string seen;
        for (const char* computer : {"a", "b", "a"}) {
            Start(computer);
            seen += Concat(SaveGameManager::GetChallengeValue("Flips"), SaveGameManager::Coins(), "-",
                           AccountService::Scores("World").size(), " ");
            SaveGameManager::Save();
        }
        return seen;
    };
    for (const char* computer : {"a", "b"}) {
        Start(computer);
        SaveGameManager::SetChallengeValue("Flips", 7);
        SaveGameManager::AddCoinsToCurrentDevice(1);
        AccountService::ReportScore("World", computer, 10);
        SaveGameManager::Save();
    }
    EXPECT_EQ(meet(), "72-2 72-2 72-2 ");
    SaveGameManager::ResetProgress();
    EXPECT_EQ(meet(), "02-0 02-0 02-0 ");
}

// Whichever of the two computers opens the account.
TEST_F(AccountTest, ANewBeginningTakesNothingFromAComputerThatJoinsLater)
{
    for (std::string order : {"aba", "bab"}) {
        std::string shared = Concat(Folder(), "/shared ", order);
        auto sitDown = [&](char computer, const std::string& account) {
            Start(Concat(order, std::string(1, computer)), account);
        };
        for (char computer : {'a', 'b'}) {
            sitDown(computer, Concat(shared, std::string(1, computer)));
            SaveGameManager::SetChallengeValue(std::string(1, computer), 7);
            if (computer == 'a')
                SaveGameManager::ResetProgress();
            SaveGameManager::Save();
        }
        for (char computer : order) {
            sitDown(computer, shared);
            SaveGameManager::Save();
        }
        EXPECT_EQ(SaveGameManager::GetChallengeValue("a"), 0);
        EXPECT_EQ(SaveGameManager::GetChallengeValue("b"), 7) << order;
    }
}

// Somebody moves to a new computer with all his files, and plays on with both.
TEST_F(AccountTest, ACopiedFolderIsAnotherDevice)
{
    auto play = [&](const char* computer, int coins) {
        Start(computer, Folder() + "/away/shared");
        SaveGameManager::AddCoinsToCurrentDevice(coins);
        SaveGameManager::Save();
        Leave();
        TakeErrors();
    };
    play("a", 100);
    std::filesystem::copy(Folder() + "/a", Folder() + "/b", std::filesystem::copy_options::recursive);
    play("a", 500);
    play("b", 300);
    for (const char* computer : {"a", "b", "a"}) {
        Start(computer);
        SaveGameManager::Save();
    }
    EXPECT_EQ(SaveGameManager::Coins(), 900);
}

TEST_F(AccountTest, ARunIsReportedUnderTheNameThatItIsSignedWith)
{
    Start("a");
    account->leaderboards = {{.missionId = "Alps", .leaderboardId = "World"}};
    SaveGameManager::CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
    SaveGameManager::SetLocalPlayerName("Bo");
    SaveGameManager::AddLeaderboardEntry(
        "Alps", SaveGameManager::GenerateLeaderboardEntry("Fox", "Ada", 1359, Difficulty::Easy, ""));
    auto scores = AccountService::Scores("World");
    ASSERT_EQ(scores.size(), 1u);
    EXPECT_EQ(scores[0].playerName, "Ada");
}

TEST_F(AccountTest, SigningInBringsAllHisBestScores)
{
    Start("a");
    account->leaderboards = {{.missionId = "Alps", .leaderboardId = "Alps"},
                             {.missionId = "Town", .leaderboardId = "Town"}};
    account->Deauthenticate();
    for (const char* mission : {"Alps", "Town"}) {
        SaveGameManager::CreateMission(mission, LeaderboardUnits::Point, LeaderboardSorting::Descending);
        for (int score : {900, 1359})
            SaveGameManager::AddLeaderboardEntry(
                mission, SaveGameManager::GenerateLeaderboardEntry("Fox", "Ada", score, Difficulty::Easy, ""));
    }
    account->Authenticate();
    RunFrames(10);
    ASSERT_TRUE(account->IsAuthenticated());
    for (const char* board : {"Alps", "Town"}) {
        auto scores = AccountService::Scores(board);
        ASSERT_EQ(scores.size(), 1u) << board;
        EXPECT_EQ(scores[0].score, 1359);
    }
    // After a new beginning a lower score counts.
    AccountService::ForgetScores(true);
    AccountService::ReportScore("Town", "Ada", 10);
    RunFrames(10);
    ASSERT_EQ(AccountService::Scores("Town").size(), 1u);
    EXPECT_EQ(AccountService::Scores("Town")[0].score, 10);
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
        AccountService::ReportProgress(id, 133);
    };
    reach("ACH_ZOO");
    AccountService::ReportScore("World", "Ada", 10);
    Start("b");
    reach("ACH_ZOO");
    reach("ACH_ATLAS");
    AccountService::ReportScore("World", "Ada", 30);
    AccountService::ReportScore("World", "Bo\tb", 20);
    Start("b", Folder() + "/new");
    reach("ACH_ZOO");
    EXPECT_EQ(told, "ACH_ZOO ACH_ATLAS ");
    Start("b");
    auto scores = AccountService::Scores("World");
    ASSERT_EQ(scores.size(), 2u);
    EXPECT_EQ(scores[0].score, 30);
    EXPECT_EQ(scores[1].playerName, "Bo b");
}

// The list may lie on the disk of another computer, which comes and goes.
TEST_F(AccountTest, AListThatCannotBeReadJustNowStays)
{
    Start("a");
    AccountService::ReportScore("World", "Ada", 10);
    std::string list = Concat(Shared(), "/scores/", platform::Device::UniqueId());
    constexpr size_t tooLong = size_t(2) << 20;
    std::filesystem::resize_file(list, tooLong);
    AccountService::ReportScore("World", "Bo", 20);
    EXPECT_EQ(std::filesystem::file_size(list), tooLong);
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

// Every step on this disk takes 20 ms. The game leaves it to another thread, as it does with a window.
class SlowDiskTest : public TwoComputersTest {
protected:
    SlowDiskTest()
    {
        static std::thread::id game;
        game = std::this_thread::get_id();
        platform::WorkAside::isAlwaysAside = true;
        Files::betweenSteps = [](const char*) {
            if (std::this_thread::get_id() != game)
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
        };
        Start("a");
        EXPECT_TRUE(PlayUntil([&] { return account->IsAuthenticated(); }));
    }
    ~SlowDiskTest() override
    {
        Leave();
        Files::betweenSteps = nullptr;
        platform::WorkAside::isAlwaysAside = false;
    }

    template <class Condition>
    static bool PlayUntil(Condition isDone)
    {
        for (int i = 0; i < 500 && !isDone(); i++) {
            RunFrames();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return isDone();
    }
};

TEST_F(SlowDiskTest, NoPictureWaits)
{
    SaveGameManager::AddCoinsToCurrentDevice(100);
    SaveGameManager::Save();
    auto start = std::chrono::steady_clock::now();
    for (const char* id : {"ACH_ZOO", "ACH_ATLAS", "ACH_ISLANDS"})
        AccountService::ReportProgress(id, 100);
    AccountService::ReportScore("World", "Ada", 10);
    // The board of best scores may open as soon as he has signed.
    EXPECT_EQ(AccountService::Scores("World").size(), 1u);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(20));
    // He leaves at once, and finds everything on the other computer.
    Start("b");
    EXPECT_TRUE(PlayUntil([] {
        SaveGameManager::Synchronise();
        return SaveGameManager::Coins() == 100;
    }));
    EXPECT_EQ(AccountService::Achievements().size(), 3u);
    EXPECT_EQ(AccountService::Scores("World").size(), 1u);
}

TEST_F(SlowDiskTest, NoListFallsBehindWhatHeHasReached)
{
    for (const char* board : {"World", "Town"})
        AccountService::ReportScore(board, "Ada", 10);
    AccountService::ReportProgress("ACH_ZOO", 100);
    for (int i = 0; i < 60; i++) {
        RunFrames();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        ASSERT_EQ(AccountService::Scores("Town").size(), 1u);
        ASSERT_EQ(AccountService::Achievements().size(), 1u);
    }
}

// Lists open with what was last read, and wait for no disk.
TEST_F(SlowDiskTest, AListFromAnotherComputerIsThereBeforeItOpens)
{
    Files::Write(Shared() + "/scores/other", "10\tWorld\tAda\n");
    // On the title the game looks for changes all the time.
    for (int i = 0; i < 100; i++) {
        AccountService::HasChange(SaveGameManager::SaveGameId);
        RunFrames();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(AccountService::Scores("World").size(), 1u);
}

// After a ride at the other computer the player closes the window that he had left open here.
TEST_F(SlowDiskTest, TheEndTakesInWhatNobodyHasSeen)
{
    SaveGameManager::AddCoins(100, "here");
    SaveGame other;
    other.AddCoins(10, "elsewhere");
    Files::Write(Snapshot(), other.ToBytes());
    Leave();
    SaveGame now;
    EXPECT_TRUE(now.Load(Snapshot()));
    EXPECT_EQ(now.Coins(), 110);
}

TEST_F(SlowDiskTest, SigningOutAndInAgainLosesNothing)
{
    SaveGameManager::AddCoins(100, "before");
    SaveGameManager::Save();
    account->Deauthenticate();
    account->Authenticate();
    SaveGameManager::AddCoins(10, "meanwhile");
    SaveGameManager::Save();
    EXPECT_TRUE(PlayUntil([&] { return account->IsAuthenticated(); }));
    Leave();
    SaveGame now;
    EXPECT_TRUE(now.Load(Snapshot()));
    EXPECT_EQ(now.Coins(), 110);
}

TEST_F(AccountTest, AFolderThatTakesNothingIsNoAccount)
{
    Start("a");
    std::string probe = Shared() + "/." + platform::Device::UniqueId();
    std::filesystem::create_directories(probe + "/taken");
    Start("a");
    EXPECT_FALSE(account->IsAuthenticated());
    EXPECT_TRUE(account->HasError());
    EXPECT_NE(TakeErrors(), "");
}

// Some disks tell the time to two seconds only.
TEST_F(AccountTest, TwoChangesAtOneMomentAreBothFound)
{
    Start("a");
    std::string written = "save";
    Files::Write(Snapshot(), written);
    int file = open(Snapshot().c_str(), O_RDWR | O_CLOEXEC);
    auto* letters = static_cast<char*>(mmap(nullptr, written.size(), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0));
    ASSERT_NE(letters, MAP_FAILED);
    // Written through mapped memory, the file tells the time of the first letter only.
    for (size_t i = 0; i < written.size(); i++) {
        written[i] = letters[i] = 'x';
        EXPECT_TRUE(AccountService::HasChange(SaveGameManager::SaveGameId));
        EXPECT_EQ(AccountService::FindChange(SaveGameManager::SaveGameId), written);
        EXPECT_FALSE(AccountService::HasChange(SaveGameManager::SaveGameId));
    }
    munmap(letters, written.size());
    close(file);
}

TEST_F(AccountTest, OneRideElsewhereIsToldOnce)
{
    Start("a");
    Instantiate(Content::Load<Object>("interface/Interface"));
    auto& notice = *Instantiate(Content::Load<GUINotice>("interface/pieces/Notice"));
    int told = 0;
    auto winElsewhere = [&](int seconds) {
        SaveGameManager::Synchronised.Raise();
        for (int i = 0; i < seconds; i++) {
            bool wasHidden = notice.transition->IsHidden();
            RunFrames(10, 0.1);
            told += wasHidden && !notice.transition->IsHidden();
        }
    };
    for (int save = 0; save < 4; save++)
        winElsewhere(20);
    EXPECT_EQ(told, 1);
    winElsewhere(70);
    EXPECT_EQ(told, 1);
    winElsewhere(10);
    EXPECT_EQ(told, 2);
}

TEST_F(AccountTest, SigningInIsRemembered)
{
    Start("a", Folder() + "/away/shared");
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
