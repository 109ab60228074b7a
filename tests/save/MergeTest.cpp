#include "engine/system/Preferences.h"
#include "save/RecordFields.h"
#include "save/SaveGame.h"

#include "tests/TestGame.h"

#include <random>
#include <set>

using namespace vantrel;

namespace {

constexpr auto None = MergeResult::None;
constexpr auto Mine = MergeResult::AcceptMine;
constexpr auto Other = MergeResult::AcceptOther;

std::unique_ptr<SaveGame> CopyOf(SaveGame& game)
{
    auto copy = std::make_unique<SaveGame>();
    EXPECT_TRUE(copy->LoadBytes(game.ToBytes()));
    return copy;
}

// Installs that play on their own and now and then see a copy of another one. Together they never spend more than all
// of them have.
class Installs {
public:
    explicit Installs(uint32_t seed) : m_random(seed)
    {
        for (int i = 0; i < Count; i++) {
            m_games.push_back(std::make_unique<SaveGame>());
            m_games.back()->SetInstallDate("2026-05-01T10:00:00");
        }
    }

    void Play(int moves)
    {
        for (int i = 0; i < moves; i++)
            Move();
    }

    // Everybody sees everybody, in an order of chance.
    void ExchangeAll()
    {
        for (int round = 0; round < 2; round++) {
            std::vector<std::pair<int, int>> pairs;
            for (int to = 0; to < Count; to++)
                for (int from = 0; from < Count; from++)
                    pairs.emplace_back(to, from);
            std::shuffle(pairs.begin(), pairs.end(), m_random);
            for (auto [to, from] : pairs)
                MergeInto(to, from);
        }
    }

    // Nobody gains anything any more. Otherwise two that both stand on their title would write to each other for ever.
    bool AreAtRest()
    {
        for (int to = 0; to < Count; to++)
            for (int from = 0; from < Count; from++) {
                auto copy = CopyOf(UseInstall(from));
                if (UseInstall(to).GainsFrom(*copy))
                    return false;
            }
        return true;
    }

    // All that counts, told by each install, first as it stands and then after a restart.
    std::set<std::string> Stories()
    {
        std::set<std::string> stories;
        for (int i = 0; i < Count; i++) {
            stories.insert(StoryOf(UseInstall(i)));
            stories.insert(StoryOf(*CopyOf(UseInstall(i))));
        }
        return stories;
    }
    std::string ExpectedStory() const
    {
        std::string story = Concat(m_coins, " coins, ", m_tokens, " tokens");
        for (int count : m_items)
            story += Concat(", ", count);
        return story + Concat(", best ", m_best);
    }

    SaveGame& UseInstall(int i)
    {
        Preferences::SetInt("device_instance_id", i + 1);
        return *m_games[size_t(i)];
    }

private:
    static constexpr int Count = 4;
    static constexpr int Items = 3;

    int Chance(int count) { return int(m_random() % uint32_t(count)); }
    static std::string ItemName(int item) { return Concat("item", item); }

    void MergeInto(int to, int from)
    {
        auto copy = CopyOf(UseInstall(from));
        UseInstall(to).Merge(*copy);
        std::string before = StoryOf(UseInstall(to));
        UseInstall(to).Merge(*copy);
        EXPECT_EQ(StoryOf(UseInstall(to)), before);
    }

    void Move()
    {
        int install = Chance(Count), item = Chance(Items), amount = 1 + Chance(100);
        SaveGame& game = UseInstall(install);
        std::string name = ItemName(item);
        switch (Chance(9)) {
        case 0:
            game.AddCoinsToCurrentDevice(amount);
            m_coins += amount;
            break;
        case 1:
            game.AddTokensToCurrentDevice(amount);
            m_tokens += amount;
            break;
        case 2: {
            // A gift that is claimed on two installs is still one gift.
            std::string gift = Concat("gift", Chance(20));
            game.AddCoins(50, gift);
            m_coins += m_gifts.insert(gift).second ? 50 : 0;
            break;
        }
        case 3:
            if (amount <= std::min(m_coins, game.Coins())) {
                game.BuyItem(amount, name, 2, "");
                m_coins -= amount;
                m_items[item] += 2;
            }
            break;
        case 4:
            if (std::min(m_items[item], game.GetItem(name).Count) > 0) {
                game.ConsumeItem(name, 1);
                m_items[item]--;
            }
            break;
        case 5:
            if (amount <= std::min(m_tokens, game.Tokens())) {
                game.RemoveTokens(amount);
                m_tokens -= amount;
            }
            break;
        case 6:
            game.CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
            game.UpdateBestDistance("Alps", amount);
            m_best = std::max(m_best, amount);
            break;
        case 7: MergeInto(install, Chance(Count)); break;
        case 8: game.AddRecentPlayerName(Concat("player", amount)); break;
        }
    }

    static std::string StoryOf(SaveGame& game)
    {
        std::string story = Concat(game.Coins(), " coins, ", game.Tokens(), " tokens");
        for (int item = 0; item < Items; item++)
            story += Concat(", ", game.GetItem(ItemName(item)).Count);
        return story + Concat(", best ", game.GetBestDistance("Alps"));
    }

    std::mt19937 m_random;
    std::vector<std::unique_ptr<SaveGame>> m_games;
    std::set<std::string> m_gifts;
    int m_coins = 0, m_tokens = 0, m_best = 0;
    int m_items[Items]{};
};

} // namespace

class MergeTest : public TestGame {
protected:
    SaveGame mine, other;
};

TEST_F(MergeTest, AnyOrderOfExchangesEndsWithTheSameProgress)
{
    for (uint32_t seed = 0; seed < 25; seed++) {
        Installs installs(seed);
        installs.Play(150);
        installs.ExchangeAll();
        ASSERT_EQ(installs.Stories(), std::set<std::string>{installs.ExpectedStory()}) << "seed " << seed;
        ASSERT_TRUE(installs.AreAtRest()) << "seed " << seed;
    }
}

TEST_F(MergeTest, ACopyOfItselfBringsNothing)
{
    Installs installs(1);
    installs.Play(200);
    for (int i = 0; i < 2; i++) {
        auto copy = CopyOf(installs.UseInstall(i)), same = CopyOf(*copy);
        std::string before = copy->ToBytes();
        EXPECT_EQ(copy->Merge(*same), None);
        EXPECT_FALSE(copy->IsModified());
        EXPECT_EQ(copy->ToBytes(), before);
    }
}

TEST_F(MergeTest, AnOldCopyOfThisInstallIsOfNoUse)
{
    mine.AddCoinsToCurrentDevice(10);
    auto old = CopyOf(mine);
    mine.AddCoinsToCurrentDevice(5);
    mine.ClearIsModified();
    auto late = CopyOf(mine);
    EXPECT_EQ(mine.Merge(*old), Mine);
    EXPECT_EQ(mine.Coins(), 15);
    EXPECT_FALSE(mine.IsModified());
    EXPECT_TRUE(MergeUtils::Contains(old->Merge(*late), Other));
    EXPECT_EQ(old->Coins(), 15);
}

TEST_F(MergeTest, ASpendBeforeItsGrantIsStillPaid)
{
    for (SaveGame* game : {&mine, &other})
        game->AddCoinsToCurrentDevice(100);
    mine.RemoveCoins(100);
    other.BuyItem(100, "Goat", 1, "");
    other.AddCoins(100, "gift");
    mine.Merge(other);
    EXPECT_EQ(mine.Coins(), 0);
    EXPECT_EQ(mine.GetItem("Goat").Count, 1);
}

TEST_F(MergeTest, AnItemWhosePurchaseWasRefusedIsNotFree)
{
    other.AddCoins(100, "gift");
    other.BuyItem(100, "Goat", 1, "");
    mine.AddCoins(0, "gift");
    mine.ClearIsModified();
    MergeResult result = mine.Merge(other);
    EXPECT_EQ(mine.GetItem("Goat").Count, 0);
    EXPECT_TRUE(MergeUtils::Contains(result, Mine));
    EXPECT_TRUE(mine.IsModified());
}

TEST_F(MergeTest, WhatBothHaveBoughtForGoodIsPaidOnce)
{
    for (SaveGame* game : {&mine, &other}) {
        game->AddCoins(300, "gift");
        game->BuyForGood(100, "Goat");
    }
    mine.Merge(other);
    EXPECT_EQ(mine.Coins(), 200);
    EXPECT_EQ(mine.GetItem("Goat").Count, 1);
    // What was too dear can be bought later.
    mine.BuyForGood(900, "Bed");
    EXPECT_EQ(mine.GetItem("Bed").Count, 0);
    mine.AddCoins(700, "more");
    mine.BuyForGood(900, "Bed");
    EXPECT_EQ(mine.GetItem("Bed").Count, 1);
    EXPECT_EQ(mine.Coins(), 0);
    // What he has bought is paid once, however rich he becomes.
    mine.AddCoinsToCurrentDevice(2000);
    auto later = CopyOf(mine);
    EXPECT_EQ(later->GetItem("Bed").Count, 1);
    EXPECT_EQ(later->Coins(), 2000);
}

TEST_F(MergeTest, EachKindOfValueHasItsRule)
{
    mine.SetInstallDate("2021-01-01T00:00:00");
    other.SetInstallDate("2019-05-01T10:00:00");
    mine.SetProperty("a", 3);
    other.SetProperty("a", 5);
    other.SetProperty("zero", 0);
    mine.SetString("text", "older");
    Time::AdvanceManualClock(2);
    other.SetString("text", "newer");
    mine.SetChallengeValue("Flip5", 5);
    other.SetChallengeValue("Flip5", 7);
    other.SetChallengeIsNew("Flip5", false);
    for (const char* name : {"B", "A"})
        mine.AddRecentPlayerName(name);
    for (const char* name : {"A", "C"})
        other.AddRecentPlayerName(name);
    for (SaveGame* game : {&mine, &other}) {
        game->CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
        game->SetMissionRating("Alps", game == &mine ? 4 : 5);
    }
    other.SetMissionRatingSubmitted("Alps", 5);
    EXPECT_TRUE(MergeUtils::Contains(mine.Merge(other), Other));
    EXPECT_EQ(mine.InstallDate(), "2019-05-01T10:00:00");
    EXPECT_EQ(mine.GetProperty("a"), 5);
    EXPECT_FALSE(mine.HasProperty("zero"));
    EXPECT_EQ(mine.GetString("text"), "newer");
    EXPECT_EQ(mine.GetChallengeValue("Flip5"), 7);
    EXPECT_FALSE(mine.GetChallengeIsNew("Flip5"));
    EXPECT_EQ(mine.RecentPlayerNames(), (std::vector<std::string>{"A", "B", "C"}));
    EXPECT_EQ(mine.GetMissionRating("Alps"), 5);
    EXPECT_FALSE(mine.GetMission("Alps")->RatingRequiresSubmit());
}

TEST_F(MergeTest, BoardsKeepTheBestOfBoth)
{
    auto add = [](SaveGame& game, int score, Difficulty difficulty) {
        auto entry = std::make_shared<SaveGameLeaderboardEntry>("Fox", "Ada", score, difficulty, "");
        game.AddLeaderboardEntry("Race", entry);
        return entry;
    };
    mine.CreateMission("Race", LeaderboardUnits::Point, LeaderboardSorting::Descending);
    other.CreateMission("Race", LeaderboardUnits::Second, LeaderboardSorting::Ascending);
    for (int score = 1; score <= 8; score++) {
        add(mine, score, Difficulty::Easy);
        add(other, score + 5, Difficulty::Hard)->SetIsSubmitted(true);
    }
    // The board takes over the other's order, the fastest first, and has room for ten: cut by its own order it would
    // lose the fastest runs.
    EXPECT_EQ(mine.Merge(other), Mine | Other);
    auto board = mine.GetLeaderboard("Race");
    ASSERT_EQ(board->EntryCount(), 10);
    EXPECT_EQ(board->GetEntry(0)->Score(), 1);
    EXPECT_EQ(board->GetEntry(9)->Score(), 10);
    EXPECT_EQ(board->GetEntry(6)->GetDifficulty(), Difficulty::Hard);
    // The other copy keeps its own rows.
    EXPECT_EQ(other.GetLeaderboard("Race")->EntryCount(), 8);
}

TEST_F(MergeTest, RecordsKeepTheirKeys)
{
    SaveGamePendingReward reward, other;
    reward.FromHashtable(*HashtableUtils::Decode(R"({"transaction_id": "a", "item_name": "Goat", "later": 1})"));
    other.transactionId = "a";
    other.ToHashtable();
    EXPECT_EQ(reward.Merge(other), Mine | Other);
    EXPECT_EQ(reward.itemName, "");
    // A field that isn't written any more keeps its last value in the file.
    EXPECT_EQ(HashtableUtils::Encode(reward.ToHashtable()), R"({"item_name":"Goat","later":1,"transaction_id":"a"})");

    // A record that was never written yet takes over the keys of one that was.
    SaveGameItem fresh, written;
    written.ToHashtable();
    EXPECT_EQ(fresh.Merge(written), Other);
    EXPECT_EQ(fresh.Merge(written), None);
    EXPECT_EQ(SaveGamePendingReward(reward).ToHashtable().size(), 1);
}
