// Files that aren't saves, or no longer. The game says so, keeps them and begins a new one, with little memory and
// time.
#include "core/GZip.h"
#include "engine/system/Files.h"
#include "save/SaveGame.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"

#include "tests/TestGame.h"

#include <atomic>
#include <ctime>
#include <nlohmann/json.hpp>
#include <random>

using namespace vantrel;

// From the sanitizer's allocator; null in builds without it.
extern "C" {
[[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, size_t),
                                                            void (*onFree)(const volatile void*));
[[gnu::weak]] size_t __sanitizer_get_allocated_size(const volatile void*);
}

namespace {

constexpr int64_t MostMemory = int64_t(64) << 20;
constexpr double MostSeconds = 20;
constexpr size_t Long = 4 << 20;

std::atomic<int64_t> s_memory, s_mostMemory;

void WatchMemory()
{
    static bool isWatching = false;
    if (!std::exchange(isWatching, true) && __sanitizer_install_malloc_and_free_hooks)
        __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, size_t size) {
                s_mostMemory = std::max(s_mostMemory.load(), s_memory += int64_t(size));
            },
            [](const volatile void* memory) {
                s_memory -= memory ? int64_t(__sanitizer_get_allocated_size(memory)) : 0;
            });
    s_memory = 0;
    s_mostMemory = 0;
}

std::string Pack(const std::string& json)
{
    std::string bytes = CompressionUtils::CompressBinaryGzip(json);
    SaveGame::MixUpData(bytes);
    return bytes;
}

// A JSON text of at least this size: the element again and again, with its number in the place of the #.
std::string Numbered(const std::string& before, const std::string& element, const std::string& after, size_t size)
{
    std::string json = before;
    size_t place = element.find('#');
    for (int i = 0; json.size() < size; i++)
        json +=
            (i > 0 ? "," : "") + (place == element.npos ? element : std::string(element).replace(place, 1, Concat(i)));
    return json + after;
}

} // namespace

class DamageTest : public TestGame {
protected:
    static std::string Path() { return Files::InData("saves/default"); }

    // Starts the game with this file. True when it was taken as a save game.
    static bool Start(const std::string& bytes)
    {
        Game::End();
        for (const std::string& name : Files::List(Files::InData("saves")))
            Files::Remove(Files::InData("saves/") + name);
        Game::Begin();
        Object::Create("SaveGameManager").AddComponent<SaveGameManager>();
        EXPECT_TRUE(Files::Write(Path(), bytes));
        // Seconds of processor time, as the machine may be busy.
        std::clock_t start = std::clock();
        WatchMemory();
        SaveGameManager::Load();
        int64_t memory = s_mostMemory;
        EXPECT_LE(memory, MostMemory);
        EXPECT_LE(double(std::clock() - start) / CLOCKS_PER_SEC, MostSeconds);

        std::string aside = Files::InData("saves/.default.damaged1");
        if (!Files::Exists(aside))
            return true;
        EXPECT_EQ(Files::Read(aside), bytes);
        EXPECT_NE(TakeErrors(), "");
        // The new save that takes its place is sound.
        SaveGame now;
        EXPECT_TRUE(now.Load(Path()));
        return false;
    }

    static void RefuseEach(std::initializer_list<std::string> texts)
    {
        for (const std::string& json : texts) {
            SCOPED_TRACE(json.substr(0, 60));
            EXPECT_FALSE(Start(Pack(json)));
        }
    }
};

TEST_F(DamageTest, DamagedFilesAreKeptAside)
{
    SaveGame game;
    game.AddCoins(5, "gift");
    for (int i = 0; i < 20; i++)
        game.SetProperty(Concat("property", i), i * 1000);
    std::string whole = game.ToBytes();
    size_t end = whole.find_last_not_of('\0') + 1;
    EXPECT_TRUE(Start(whole));
    for (size_t size = 0; size < end; size += 1 + end / 40)
        EXPECT_FALSE(Start(whole.substr(0, size))) << size;

    std::mt19937 random(1);
    for (int i = 0; i < 100; i++) {
        std::string bytes = whole;
        // The damage lies behind the header, of which some bytes mean nothing.
        for (int flips = 0; flips < 3; flips++)
            bytes[16 + random() % (end - 16)] ^= char(1 + random() % 255);
        EXPECT_FALSE(Start(bytes)) << i;
    }
}

TEST_F(DamageTest, WhatWasReadBeforeTheFaultCounts)
{
    EXPECT_FALSE(Start(Pack(R"({"transactions":[{"id":"gift","coins":5}],"properties":{"level":"two"}})")));
    EXPECT_EQ(SaveGameManager::Coins(), 5);
}

TEST_F(DamageTest, NothingIsWrittenThatCannotBeRead)
{
    SaveGame game;
    for (int i = 0; i < 350000; i++)
        game.SetProperty(Concat(i), i);
    EXPECT_THROW(game.ToBytes(), std::exception);
}

// Copies come from folders and servers: somebody may have put anything into them.
TEST_F(DamageTest, HostileCopiesLeaveOnesOwnAlone)
{
    auto play = [](SaveGame& game, const char* who) {
        game.AddCoinsToCurrentDevice(500);
        game.AddCoins(70, Concat(who, 1));
        game.BuyItem(60, "Goat", 2, Concat(who, 2));
        game.SetChallengeValue("Flips", 3);
        game.SetProperty("level", 2);
        game.SetString("music", "Snow");
        game.AddPendingReward(Concat(who, 3), "Fox", 1, "gift");
        game.CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
        game.AddLeaderboardEntry("Alps",
                                 SaveGameManager::GenerateLeaderboardEntry("Fox", who, 900, Difficulty::Easy, ""));
    };
    SaveGame other;
    play(other, "other");
    const Hashtable sound = other.ToHashtable();
    std::mt19937 random(1);
    auto junk = [&]() -> Hashtable {
        switch (random() % 9) {
        case 0: return nullptr;
        case 1: return -1;
        case 2: return INT_MIN;
        case 3: return 1e300;
        case 4: return "9999999999";
        case 5: return std::string(3000, '\xff');
        case 6: return Hashtable::array({nullptr, 1, Hashtable::object()});
        case 7: return Hashtable::parse(std::string(60, '[') + std::string(60, ']'));
        default: return Hashtable::object({{"id", 5}, {"coins", "x"}});
        }
    };
    int taken = 0;
    for (int i = 0; i < 3000; i++) {
        Hashtable document = sound;
        for (int faults = 1 + int(random() % 3); faults > 0; faults--) {
            Hashtable* place = &document;
            while (place->is_structured() && !place->empty() && (place == &document || random() % 4 > 0))
                place = &*std::next(place->begin(), ptrdiff_t(random() % place->size()));
            *place = junk();
        }
        SaveGame own, copy;
        play(own, "own");
        if (!copy.LoadBytes(Pack(HashtableUtils::Encode(document))))
            continue;
        taken++;
        own.Merge(copy);
        ASSERT_TRUE(own.HasTransaction("own1") && own.HasTransaction("own2")) << document;
        ASSERT_GE(own.GetChallengeValue("Flips"), 3) << document;
        ASSERT_GE(own.GetLeaderboard("Alps")->GetEntry(0)->Score(), 900) << document;
        SaveGame again;
        ASSERT_TRUE(again.LoadBytes(own.ToBytes())) << document;
    }
    EXPECT_GT(taken, 300);
}

TEST_F(DamageTest, HostileFilesFindLittleMemory)
{
    RefuseEach({
        std::string(size_t(100) << 20, ' '),
        std::string(Long, '['),
        Numbered("{\"a\":[", "{}", "]}", Long),
        Numbered("{\"missions\":[{\"leaderboard\":{\"entries\":[", "{}", "]}}]}", Long),
        Numbered("{\"items\":{", "\"#\":{}", "}}", Long),
        Numbered("{\"properties\":{", "\"#\":0", "}}", Long),
    });
    EXPECT_FALSE(Start(std::string(size_t(20) << 20, 'x')));
}

TEST_F(DamageTest, HostileLedgersFindLittleMemory)
{
    RefuseEach({
        Numbered("{\"transactions\":[", "{\"id\":\"#\"}", "]}", Long),
        Numbered("{\"transactions\":[", "{\"id\":\"#\",\"a\":0}", "]}", Long),
    });
}

TEST_F(DamageTest, EvenTheLongestLedgersAreRead)
{
    std::string entry = "{\"coins\":1,\"id\":\"1A#\",\"item_count\":1,\"item_name\":\"Goat\"}";
    EXPECT_TRUE(Start(Pack(Numbered("{\"transactions\":[", entry, "]}", 11 << 20))));
    EXPECT_GT(SaveGameManager::Coins(), 180000);
}
