#include "engine/system/Preferences.h"
#include "save/SaveGame.h"

#include "tests/TestGame.h"

using namespace vantrel;

class LedgerTest : public TestGame {
protected:
    // As after the next start of the game.
    void Reload()
    {
        std::string bytes = game.ToBytes();
        ASSERT_TRUE(game.LoadBytes(bytes));
    }

    SaveGame game;
};

TEST_F(LedgerTest, PurchasesCountOnce)
{
    game.AddCoins(250, "gift");
    game.BuyItem(100, "Goat", 1, "");
    EXPECT_EQ(game.Coins(), 150);
    EXPECT_EQ(game.GetItem("Goat").Count, 1);

    // Each of these is refused and leaves no trace.
    game.ClearIsModified();
    game.AddCoins(250, "gift");
    game.AddCoins(-1, "");
    game.BuyItem(1, "Goat", 1, "gift");
    game.BuyItem(-1, "Goat", 1, "");
    game.BuyItem(1, "", 1, "");
    game.BuyItem(1, "Goat", 0, "");
    game.ConsumeItem("Goat", 0);
    game.RemoveCoins(151);
    game.RemoveTokens(1);
    EXPECT_FALSE(game.IsModified());
    EXPECT_EQ(game.Coins(), 150);

    // Using more than there are is written down, and has no effect either.
    game.ConsumeItem("Goat", 2);
    EXPECT_TRUE(game.IsModified());
    Reload();
    EXPECT_EQ(game.Coins(), 150);
    EXPECT_EQ(game.GetItem("Goat").Count, 1);
}

TEST_F(LedgerTest, APurchaseThatWasTooDearCountsOnceThereIsEnough)
{
    game.BuyItem(100, "Goat", 1, "");
    game.AddCoinsToCurrentDevice(130);
    EXPECT_EQ(game.Coins(), 130);
    EXPECT_EQ(game.GetItem("Goat").Count, 0);
    Reload();
    EXPECT_EQ(game.Coins(), 30);
    EXPECT_EQ(game.GetItem("Goat").Count, 1);
}

TEST_F(LedgerTest, EachInstallHasItsOwnEarnings)
{
    game.AddCoinsToCurrentDevice(10);
    int first = Preferences::GetInt("device_instance_id");
    EXPECT_GT(first, 0);
    Preferences::DeleteKey("device_instance_id");
    game.AddCoinsToCurrentDevice(5);
    EXPECT_NE(&game.GetOrCreateCurrentDevice(), &game.GetOrCreateDevice(game.GetOrCreateCurrentDevice().id, first));
    Reload();
    EXPECT_EQ(game.Coins(), 15);
}

TEST_F(LedgerTest, NumbersStayWithinTheirLimits)
{
    game.AddCoins(INT_MAX, "");
    game.AddCoins(INT_MAX, "");
    game.AddCoinsToCurrentDevice(INT_MAX);
    game.AddCoinsToCurrentDevice(INT_MAX);
    game.BuyItem(0, "Goat", INT_MIN, "");
    Reload();
    EXPECT_EQ(game.Coins(), INT_MAX);
    EXPECT_EQ(game.GetItem("Goat").Count, 0);
}

TEST_F(LedgerTest, PendingRewardsWaitUntilClaimed)
{
    game.AddPendingReward("rank-2", "coins", 50, "Rank 2");
    game.AddPendingReward("rank-2", "coins", 90, "");
    game.AddPendingReward("", "coins", 90, "");
    Reload();
    ASSERT_EQ(game.GetPendingRewards().size(), 1);
    EXPECT_EQ(game.GetPendingRewards()[0].itemCount, 50);
    game.RemovePendingReward("rank-2");
    EXPECT_FALSE(game.HasPendingRewards());
}

TEST_F(LedgerTest, OnlyRealChangesCount)
{
    auto changes = [&](auto change) {
        game.ClearIsModified();
        change();
        return game.IsModified();
    };
    EXPECT_TRUE(changes([&] { game.SetProperty("zero", 0); }));
    EXPECT_FALSE(changes([&] { game.SetProperty("zero", 0); }));
    EXPECT_TRUE(changes([&] { game.SetString("b", "1"); }));
    EXPECT_FALSE(changes([&] { game.SetString("b", "1"); }));
    EXPECT_FALSE(changes([&] { game.GetChallengeIsNew("Flip5"); }));
    EXPECT_TRUE(changes([&] { game.SetChallengeIsNew("Flip5", false); }));
    EXPECT_FALSE(changes([&] { game.UpdateBestDistance("Alps", 5); }));
    EXPECT_FALSE(changes([&] { game.SetStartingMountIsFinalised("Alps", "Sled", true); }));
    EXPECT_TRUE(changes([&] { game.CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending); }));
    EXPECT_FALSE(changes([&] { game.CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending); }));
    EXPECT_TRUE(changes([&] { game.UpdateBestDistance("Alps", 5); }));
    EXPECT_TRUE(changes([&] { game.GetStartingMountIsFinalised("Alps", "Sled"); }));
    EXPECT_FALSE(changes([&] { game.SetMedalIsFinalised("Alps", "Gold", true); }));
    EXPECT_TRUE(changes([&] { game.CreateMedal("Alps", "Gold"); }));
    EXPECT_TRUE(changes([&] { game.SetMissionRating("Alps", 4); }));
    EXPECT_TRUE(changes([&] { game.SetMissionRatingSubmitted("Alps", 4); }));
    EXPECT_FALSE(changes([&] { game.SetMissionRating("Alps", 4); }));
    EXPECT_TRUE(changes([&] { game.MarkNewsItemViewed("n"); }));
    EXPECT_FALSE(changes([&] { game.MarkNewsItemViewed("n"); }));
}

TEST_F(LedgerTest, TheBoardKeepsTheTenBestRuns)
{
    auto entry = [](int score) {
        return std::make_shared<SaveGameLeaderboardEntry>("Fox", "Ada", score, Difficulty::Easy, "");
    };
    EXPECT_FALSE(game.AddLeaderboardEntry("Race", entry(1)));
    game.CreateMission("Race", LeaderboardUnits::Second, LeaderboardSorting::Ascending);
    auto best = entry(5);
    game.AddLeaderboardEntry("Race", best);
    for (int score = 20; score > 8; score--)
        game.AddLeaderboardEntry("Race", entry(score));
    auto board = game.GetLeaderboard("Race");
    EXPECT_EQ(board->EntryCount(), 10);
    EXPECT_EQ(board->GetEntry(9)->Score(), 17);
    EXPECT_LT(best->CompareTo(*entry(4)), 0);
    // The player types a name after the run has been added.
    best->SetPlayerName("Bo");
    EXPECT_EQ(board->GetEntry(0)->PlayerName(), "Bo");
    game.SetHighScoreSubmitted("Race", 9);
    EXPECT_FALSE(best->IsSubmitted());
    game.SetHighScoreSubmitted("Race", 5);
    EXPECT_TRUE(best->IsSubmitted());
}

TEST_F(LedgerTest, NamesAreRememberedLatestFirst)
{
    for (const char* name : {"A", "B", "C", "D\xF0\x9F\x98\x80", "E", "F", "C"})
        game.AddRecentPlayerName(name);
    EXPECT_EQ(game.RecentPlayerNames(), (std::vector<std::string>{"C", "F", "E", "D", "B"}));
}

TEST_F(LedgerTest, ANewBeginningKeepsCoinsAndItems)
{
    game.AddCoins(100, "");
    game.BuyItem(40, "Goat", 2, "");
    game.GetItem("Goat").HasBeenViewed = true;
    game.SetChallengeValue("Flip5", 5);
    game.SetChallengeIsFinalised("Flip5", true);
    game.SetProperty("Flip5", 5);
    game.SetProperty("Runs", 9);
    game.CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
    game.ResetProgress();
    EXPECT_EQ(game.Coins(), 60);
    EXPECT_EQ(game.GetItem("Goat").Count, 2);
    EXPECT_FALSE(game.GetItem("Goat").HasBeenViewed);
    EXPECT_EQ(game.GetChallengeValue("Flip5"), 0);
    EXPECT_TRUE(game.GetChallengeIsNew("Flip5"));
    EXPECT_FALSE(game.GetChallengeIsFinalised("Flip5"));
    EXPECT_TRUE(game.GetChallengeWasCompletedBefore("Flip5"));
    EXPECT_FALSE(game.GetMission("Alps"));
    EXPECT_EQ(game.GetProperty("Flip5"), 0);
    EXPECT_EQ(game.GetProperty("Runs"), 9);
    EXPECT_EQ(game.GetProperty(SaveGame::ResetProgressKey), 1);
}
