// Days of play on two computers whose account lies in a folder that something else keeps the same: late, or not at all
// for days, and where several have changed it one of them wins. Some days end with a kill, some clocks are wrong, now
// and then somebody begins anew, or takes a copy of all his files to a third computer. In the end all show what was
// reached on any since he last began anew, once.
//
// tools/histories tries many.
#include "save/ProgressRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameLeaderboard.h"

#include "tests/save/TwoComputers.h"

#include <random>
#include <set>

using namespace vantrel;
namespace fs = std::filesystem;

namespace {

constexpr int Kinds = 4;

// What a player loses when he begins anew.
struct Reached {
    int distance = 0;
    int goals[Kinds]{};
    bool hasMedal[Kinds]{};
    std::set<int, std::greater<>> scores;
};

// All that counts of a player's progress.
struct Story {
    int coins = 0, tokens = 0;
    int items[Kinds]{};
    // By how often he had begun anew when he reached it.
    std::map<int, Reached> reached;

    static std::string Name(const char* what, int kind) { return Concat(what, kind); }

    std::string Tell() const
    {
        auto& [resets, last] = *reached.rbegin();
        std::string text =
            Concat(coins, " coins, ", tokens, " tokens, ", last.distance, " m, begun anew ", resets, " times");
        for (int i = 0; i < Kinds; i++)
            text += Concat("; ", items[i], " ", last.goals[i], last.hasMedal[i] ? " medal" : "");
        int place = 0;
        for (int score : last.scores)
            text += ++place <= SaveGameLeaderboard::MaxEntries ? Concat(", ", score) : "";
        return text;
    }

    static int Resets() { return SaveGameManager::GetProperty(SaveGame::ResetProgressKey); }

    static Story Now()
    {
        Story now;
        Reached& last = now.reached[Resets()];
        now.coins = SaveGameManager::Coins();
        now.tokens = SaveGameManager::Tokens();
        last.distance = SaveGameManager::GetBestDistance("Alps");
        for (int i = 0; i < Kinds; i++) {
            now.items[i] = SaveGameManager::GetItem(Name("item", i)).Count;
            last.goals[i] = SaveGameManager::GetChallengeValue(Name("goal", i));
            last.hasMedal[i] = SaveGameManager::GetMedalIsFinalised("Alps", Name("medal", i));
        }
        auto board = SaveGameManager::GetLeaderboard("Alps");
        for (int i = 0; i < board->EntryCount(); i++)
            EXPECT_TRUE(last.scores.insert(board->GetEntry(i)->Score()).second);
        return now;
    }
};

class HistoryTest : public TwoComputersTest {
protected:
    static std::string FolderOn(const std::string& computer) { return Folder() + "/cloud-" + computer; }

    int Chance(int of) { return int(m_random() % unsigned(of)); }

    static void OpenMissions()
    {
        SaveGameManager::CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
        for (int i = 0; i < Kinds; i++)
            SaveGameManager::CreateMedal("Alps", Story::Name("medal", i));
    }

    void SitDown(const std::string& computer)
    {
        Start(computer, FolderOn(computer));
        OpenMissions();
        SaveGameManager::ProgressReset.Add(OpenMissions);
        SaveGameManager::ProgressReplaced.Add(OpenMissions);
        m_known.reached[Story::Resets()];
        SaveGameManager::BuyItem(0, "chair " + computer, 1, "chair " + computer);
    }

    // A new beginning takes nothing from a computer that it hasn't heard of.
    static bool HasHeardOfBoth()
    {
        return SaveGameManager::GetItem("chair a").Count > 0 && SaveGameManager::GetItem("chair b").Count > 0;
    }

    const std::string& AnyComputer() { return m_computers[size_t(Chance(int(m_computers.size())))]; }

    // Whatever keeps the folders the same has its turn.
    void Exchange()
    {
        std::set<std::string> names;
        for (const std::string& computer : m_computers)
            if (fs::exists(FolderOn(computer)))
                for (const auto& one : fs::recursive_directory_iterator(FolderOn(computer)))
                    if (one.is_regular_file())
                        names.insert(fs::relative(one.path(), FolderOn(computer)));
        for (const std::string& name : names) {
            std::string& before = m_exchanged[name];
            std::vector<std::string> changed;
            for (const std::string& computer : m_computers)
                if (auto bytes = Files::Read(FolderOn(computer) + "/" + name); bytes && *bytes != before)
                    changed.push_back(*bytes);
            if (!changed.empty())
                before = changed[size_t(Chance(int(changed.size())))];
            for (const std::string& computer : m_computers) {
                std::string path = FolderOn(computer) + "/" + name;
                fs::create_directories(fs::path(path).parent_path());
                Files::Write(path, before);
            }
        }
    }

    // He moves to a new computer with all his files, and goes on playing on both.
    void CopyAll(const std::string& computer)
    {
        m_computers.push_back("c");
        fs::copy(Folder() + "/" + computer, Folder() + "/c", fs::copy_options::recursive);
        fs::copy(FolderOn(computer), FolderOn("c"), fs::copy_options::recursive);
    }

    // A killed game writes nothing at its end, so all is put back as it was before.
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
        // When the power has failed the account's copy may be torn: nobody waits for the disk to take it.
        std::string copy = FolderOn(computer) + "/snapshots/default";
        if (auto bytes = Files::Read(copy); bytes && !bytes->empty() && Chance(3) == 0) {
            Files::Write(copy, bytes->substr(0, size_t(Chance(int(bytes->size())))));
            m_isTorn = true;
        }
    }

    void Ride()
    {
        int kind = Chance(Kinds), earned = Chance(200);
        SaveGameManager::AddCoinsToCurrentDevice(earned);
        m_known.coins += earned;
        SaveGameManager::AddTokensToCurrentDevice(1);
        m_known.tokens++;
        Reached& known = m_known.reached[Story::Resets()];
        int distance = Chance(9000), score = ++m_number + 1000 * Chance(100);
        SaveGameManager::UpdateBestDistance("Alps", distance);
        known.distance = std::max(known.distance, distance);
        SaveGameManager::AddLeaderboardEntry(
            "Alps", SaveGameManager::GenerateLeaderboardEntry("Fox", "Ada", score, Difficulty::Easy, ""));
        known.scores.insert(score);
        int flips = SaveGameManager::GetChallengeValue(Story::Name("goal", kind)) + 1;
        SaveGameManager::SetChallengeValue(Story::Name("goal", kind), flips);
        known.goals[kind] = std::max(known.goals[kind], flips);
        if (Chance(6) == 0) {
            SaveGameManager::SetMedalIsFinalised("Alps", Story::Name("medal", kind), true);
            known.hasMedal[kind] = true;
        }
    }

    void Shop()
    {
        int kind = Chance(Kinds), cost = Chance(150);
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
        std::string computer = AnyComputer();
        SitDown(computer);
        // The clock is wrong: by an empty battery, or a year that somebody typed.
        if (Chance(4) == 0)
            Time::UseManualClock(Chance(2) ? 100 : Time::WallClock() + 86400.0 * Chance(5000));
        Story saved = m_known;
        for (int i = Chance(5); i >= 0; i--) {
            Ride();
            if (Chance(3) == 0)
                Shop();
            SaveGameManager::SetString("hat", Concat(++m_number));
            if (Chance(25) == 0 && HasHeardOfBoth()) {
                SaveGameManager::ResetProgress();
                m_known.reached[Story::Resets()];
                saved = m_known;
            }
            if (Chance(2)) {
                SaveGameManager::Save();
                saved = m_known;
            }
            if (Chance(4) == 0)
                Exchange();
            RunFrames(Chance(3));
            if (Chance(3) == 0) {
                // This saves as well.
                SaveGameManager::Synchronise();
                saved = m_known;
            }
        }
        if (Chance(4) == 0) {
            Kill(computer);
            m_known = saved;
        }
        Leave();
        if (m_computers.size() == 2 && Chance(15) == 0)
            CopyAll(computer);
        if (Chance(3))
            Exchange();
    }

    void Live(unsigned seed)
    {
        SCOPED_TRACE(seed);
        m_random.seed(seed);
        Leave();
        for (const char* computer : {"a", "b", "c"})
            for (const std::string& folder : {Folder() + "/" + computer, FolderOn(computer)})
                fs::remove_all(folder);
        m_computers = {"a", "b"};
        m_known = {};
        m_exchanged.clear();
        m_isTorn = false;
        for (int day = 0; day < 10; day++)
            LiveADay();
        // Enough to pay for all that was bought here and there with the same coins.
        SitDown("a");
        SaveGameManager::AddCoins(100000, "enough");
        m_known.coins += 100000;
        for (int i = 0; i < 4; i++)
            for (const std::string& computer : m_computers) {
                SitDown(computer);
                // Whatever the clocks have said: the last choice counts.
                if (i == 2 && computer == "b")
                    SaveGameManager::SetString("hat", "last");
                SaveGameManager::Save();
                Leave();
                Exchange();
            }
        for (const std::string& computer : m_computers) {
            SitDown(computer);
            EXPECT_EQ(Story::Now().Tell(), m_known.Tell()) << computer;
            EXPECT_EQ(SaveGameManager::GetString("hat"), "last") << computer;
        }
        std::string errors = TakeErrors();
        EXPECT_TRUE(errors.empty() || (m_isTorn && errors.find("copy of the save game is damaged") < 50)) << errors;
    }

private:
    std::mt19937 m_random;
    int m_number = 0;
    // What all computers should show in the end.
    Story m_known;
    std::vector<std::string> m_computers;
    std::map<std::string, std::string> m_exchanged;
    bool m_isTorn = false;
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

TEST_F(HistoryTest, EachComputerKeepsWhatItBoughtWithTheSameCoins)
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
