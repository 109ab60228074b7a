// Days of play on two computers whose account lies in a folder that something else keeps the same: late, or not at all
// for days, and where both have changed it one of the two is lost. Some days end with a kill. In the end both computers
// show what was reached on either, once.
//
// tools/histories tries many.
#include "save/ProgressRecords.h"
#include "save/SaveGameLeaderboard.h"

#include "tests/save/TwoComputers.h"

#include <random>
#include <set>

using namespace vantrel;
namespace fs = std::filesystem;

namespace {

// All that counts of a player's progress.
struct Story {
    static constexpr int Kinds = 4;

    int coins = 0, tokens = 0, distance = 0;
    int items[Kinds]{}, goals[Kinds]{};
    bool hasMedal[Kinds]{};
    std::set<int, std::greater<>> scores;

    static std::string Name(const char* what, int kind) { return Concat(what, kind); }

    std::string Tell() const
    {
        std::string text = Concat(coins, " coins, ", tokens, " tokens, ", distance, " m");
        for (int i = 0; i < Kinds; i++)
            text += Concat("; ", items[i], " ", goals[i], hasMedal[i] ? " medal" : "");
        int place = 0;
        for (int score : scores)
            text += ++place <= SaveGameLeaderboard::MaxEntries ? Concat(", ", score) : "";
        return text;
    }

    static Story Now()
    {
        Story now;
        now.coins = SaveGameManager::Coins();
        now.tokens = SaveGameManager::Tokens();
        now.distance = SaveGameManager::GetBestDistance("Alps");
        for (int i = 0; i < Kinds; i++) {
            now.items[i] = SaveGameManager::GetItem(Name("item", i)).Count;
            now.goals[i] = SaveGameManager::GetChallengeValue(Name("goal", i));
            now.hasMedal[i] = SaveGameManager::GetMedalIsFinalised("Alps", Name("medal", i));
        }
        auto board = SaveGameManager::GetLeaderboard("Alps");
        for (int i = 0; i < board->EntryCount(); i++)
            EXPECT_TRUE(now.scores.insert(board->GetEntry(i)->Score()).second);
        return now;
    }
};

class HistoryTest : public TwoComputersTest {
protected:
    static std::string FolderOn(const std::string& computer) { return Folder() + "/cloud-" + computer; }

    int Chance(int of) { return int(m_random() % unsigned(of)); }

    void SitDown(const std::string& computer)
    {
        Start(computer, FolderOn(computer));
        SaveGameManager::CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
        for (int i = 0; i < Story::Kinds; i++)
            SaveGameManager::CreateMedal("Alps", Story::Name("medal", i));
    }

    // What keeps the folders the same comes by.
    void Exchange()
    {
        std::string a = FolderOn("a") + "/", b = FolderOn("b") + "/";
        std::set<std::string> names;
        for (const std::string& folder : {a, b})
            if (fs::exists(folder))
                for (const auto& one : fs::recursive_directory_iterator(folder))
                    if (one.is_regular_file())
                        names.insert(fs::relative(one.path(), folder));
        for (const std::string& name : names) {
            auto inA = Files::Read(a + name), inB = Files::Read(b + name);
            std::string& before = m_exchanged[name];
            bool takesA = inA && (!inB || *inB == before || (*inA != before && Chance(2)));
            before = takesA ? *inA : *inB;
            for (const std::string& folder : {a, b}) {
                fs::create_directories(fs::path(folder + name).parent_path());
                Files::Write(folder + name, before);
            }
        }
    }

    // Nothing of what the end of a game writes may count.
    void Kill(const std::string& computer)
    {
        std::string folders[] = {Files::DataFolder(), FolderOn(computer)};
        for (const std::string& folder : folders)
            fs::copy(folder, folder + ".kept", fs::copy_options::recursive);
        Leave();
        for (const std::string& folder : folders) {
            fs::remove_all(folder);
            fs::rename(folder + ".kept", folder);
        }
    }

    void Ride()
    {
        int kind = Chance(Story::Kinds), earned = Chance(200);
        SaveGameManager::AddCoinsToCurrentDevice(earned);
        m_known.coins += earned;
        SaveGameManager::AddTokensToCurrentDevice(1);
        m_known.tokens++;
        int distance = Chance(9000), score = ++m_number + 1000 * Chance(100);
        SaveGameManager::UpdateBestDistance("Alps", distance);
        m_known.distance = std::max(m_known.distance, distance);
        SaveGameManager::AddLeaderboardEntry(
            "Alps", SaveGameManager::GenerateLeaderboardEntry("Fox", "Ada", score, Difficulty::Easy, ""));
        m_known.scores.insert(score);
        int flips = SaveGameManager::GetChallengeValue(Story::Name("goal", kind)) + 1;
        SaveGameManager::SetChallengeValue(Story::Name("goal", kind), flips);
        m_known.goals[kind] = std::max(m_known.goals[kind], flips);
        if (Chance(6) == 0) {
            SaveGameManager::SetMedalIsFinalised("Alps", Story::Name("medal", kind), true);
            m_known.hasMedal[kind] = true;
        }
    }

    void Shop()
    {
        int kind = Chance(Story::Kinds), cost = Chance(150);
        std::string item = Story::Name("item", kind), gift = Concat("gift", ++m_number);
        // On the other computer the same coins may be spent already.
        if (SaveGameManager::Coins() >= cost) {
            SaveGameManager::BuyItem(cost, item, 2, "");
            m_known.coins -= cost;
            m_known.items[kind] += 2;
            if (Chance(2)) {
                SaveGameManager::ConsumeItem(item, 1);
                m_known.items[kind]--;
            }
        }
        for (int i = 0; i < 2; i++)
            SaveGameManager::AddCoins(5, gift);
        m_known.coins += 5;
    }

    void LiveADay()
    {
        std::string computer = Chance(2) ? "a" : "b";
        SitDown(computer);
        Story saved = m_known;
        for (int i = Chance(5); i >= 0; i--) {
            Ride();
            if (Chance(3) == 0)
                Shop();
            if (Chance(2)) {
                SaveGameManager::Save();
                saved = m_known;
            }
            if (Chance(4) == 0)
                Exchange();
            RunFrames(Chance(3));
            if (Chance(3) == 0) {
                // Writes what has changed.
                SaveGameManager::Synchronise();
                saved = m_known;
            }
        }
        if (Chance(4) == 0) {
            Kill(computer);
            m_known = saved;
        }
        Leave();
        if (Chance(3))
            Exchange();
    }

    void Live(unsigned seed)
    {
        SCOPED_TRACE(seed);
        m_random.seed(seed);
        Leave();
        for (const std::string& folder : {Folder() + "/a", Folder() + "/b", FolderOn("a"), FolderOn("b")})
            fs::remove_all(folder);
        m_known = {};
        m_exchanged.clear();
        for (int day = 0; day < 10; day++)
            LiveADay();
        // Enough for all that was bought with the same coins here and there.
        SitDown("a");
        SaveGameManager::AddCoins(100000, "enough");
        m_known.coins += 100000;
        for (int i = 0; i < 6; i++) {
            SitDown(i % 2 ? "b" : "a");
            SaveGameManager::Save();
            Leave();
            Exchange();
        }
        for (const char* computer : {"a", "b"}) {
            SitDown(computer);
            EXPECT_EQ(Story::Now().Tell(), m_known.Tell()) << computer;
        }
        EXPECT_EQ(TakeErrors(), "");
    }

private:
    std::mt19937 m_random;
    int m_number = 0;
    // What should be there.
    Story m_known;
    std::map<std::string, std::string> m_exchanged;
};

} // namespace

TEST_F(HistoryTest, NothingIsLostOrCountedTwice)
{
    const char* count = std::getenv("VANTREL_HISTORIES");
    const char* seed = std::getenv("VANTREL_SEED");
    unsigned first = seed ? unsigned(std::atoi(seed)) : 1;
    for (unsigned i = 0; i < (count ? unsigned(std::atoi(count)) : 8) && !HasFailure(); i++)
        Live(first + i);
}

TEST_F(HistoryTest, WhoSpentTheSameCoinsKeepsHisOwn)
{
    Start("a");
    SaveGameManager::AddCoins(100, "first");
    SaveGameManager::Save();
    Start("b");
    std::string away = Folder() + "/away/shared";
    for (const char* computer : {"a", "b"}) {
        Start(computer, away);
        TakeErrors();
        EXPECT_EQ(SaveGameManager::Coins(), 100);
        SaveGameManager::BuyItem(100, Concat("from ", computer), 1, "");
    }
    auto owned = [&] {
        std::string items;
        for (const char* computer : {"a", "b", "a", "b"}) {
            Start(computer);
            EXPECT_GE(SaveGameManager::Coins(), 0);
            items += Concat(SaveGameManager::GetItem("from a").Count, SaveGameManager::GetItem("from b").Count, " ");
            SaveGameManager::Save();
        }
        return items;
    };
    EXPECT_EQ(owned(), "10 01 10 01 ");
    Start("a");
    SaveGameManager::AddCoins(100, "second");
    EXPECT_TRUE(owned().ends_with("11 11 "));
    EXPECT_EQ(SaveGameManager::Coins(), 0);
}
