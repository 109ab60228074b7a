#include "save/SaveGame.h"

#include "core/GZip.h"
#include "engine/system/Files.h"

#include "tests/TestGame.h"

#include <nlohmann/json.hpp>

using namespace vantrel;

namespace {

// A small save, byte for byte, up to the zeros at its end. It must be read and written like this for ever.
constexpr std::string_view Golden =
    "66624fe94472674957334248bd34850735b8f2d510060542b52c1028a891eccac6ad9d5e799a0a09c11f91c5b37bf7d67ad8baa3261f"
    "1ab69037febbc10717d03d011cfca6265edfff2e759564b6f15a6505ff065627b682c26a072d463c6a10789a21032fde50b780af016d"
    "63727720028ae7bd0fe2906bb64913a8f1202baefde3b8c4f3395ef6a6460505dca2ebbc192046b5e8a9101df51c30f406be4a3dbe5d"
    "6c2fb339e8bcb19cd61ad32a2c0725dee98b247c9066f9d57ab3dd7dfa2cf6558d0dc7b5f342575872c22e014e47bbb47a32f6203b4a"
    "f3a64346984ecf093456a2ae23f25057d402e207d397fe05cb66f4238338428783a7c42cc92f37891e957a9ee6a64a95b5f0dc254ff3"
    "ed2addacd2ec294b8b94ff8ccc631f987f30c207e2490fe22881f194ed83c457beb2204c712f9d934647747b74beac651c118a4feb74"
    "66e25a0d8e7a281435dabd11b6e60ea83d8d169fd6b26964352aff1e7ae29bb734a617f498c155462f24dd9b3708aabb71df4bef4fc0"
    "9db3794d3425e0aaa04f96a7814c67ac97ba8d6257c42b5f68462d3dabfb8d9ce181e7c29a6afee5fcc1a81afe756020818a5a116b1e"
    "c1e2cf515a5cc02dc69d4db9a6c2444e4040a61bb53fe9f0a8f0ff0e61b0e9999b90c9391b7406741b22f4d2e22bb139972109cb8acb"
    "42c1d60ef7998c6879828ac2194d81ef427717397bcd0aed44e549c5e04a9a4677ab3c386cb06640821b7792e6425f52aca513efd5c4"
    "f588445f9e301f40de18aacc0230e5a4b26e23c40e495f20cf12286a2d29dd0b5ef06cb7db6d53fe7db0058fd58bfefd0b03124e8d5d"
    "08e2360b79cb96e467439cadf82a4b170f66d7f9cdd597f5edecf585a8ec9ca7e0fe2999356965e3570ceae6eeeefe642f7392e40f42"
    "c03dc2b204";
constexpr size_t GoldenSize = 1024;

std::string GoldenBytes()
{
    std::string bytes;
    for (size_t i = 0; i < Golden.size(); i += 2)
        bytes += char(std::stoi(std::string(Golden.substr(i, 2)), nullptr, 16));
    bytes.resize(GoldenSize);
    return bytes;
}

std::string PackSave(const std::string& json)
{
    std::string bytes = CompressionUtils::CompressBinaryGzip(json);
    SaveGame::MixUpData(bytes);
    return bytes;
}

nlohmann::json Unpack(std::string bytes)
{
    SaveGame::UnmixUpData(bytes);
    return nlohmann::json::parse(CompressionUtils::DecompressTextGzip(bytes).value());
}

} // namespace

class SaveGameTest : public TestGame {
protected:
    // How the game writes what it has read from this.
    nlohmann::json Reread(const std::string& json)
    {
        EXPECT_TRUE(game.LoadBytes(PackSave(json))) << json;
        return Unpack(game.ToBytes());
    }

    SaveGame game;
};

TEST_F(SaveGameTest, ReadsAndWritesTheSameBytesForEver)
{
    ASSERT_TRUE(game.LoadBytes(GoldenBytes()));
    EXPECT_EQ(game.ToBytes(), GoldenBytes());

    EXPECT_EQ(game.InstallDate(), "2026-05-01T10:00:00");
    EXPECT_EQ(game.TimePlayed(), 61);
    EXPECT_EQ(game.Coins(), 150);
    EXPECT_EQ(game.Tokens(), 2);
    EXPECT_TRUE(game.HasTransaction("gift-0000BEEF"));
    EXPECT_EQ(game.GetString("theme"), "Schn\u00e9e");
    EXPECT_EQ(game.GetItem("Goat").Count, 1);
    EXPECT_EQ(game.GetItem("Goat").ChallengesViewedCount, 2);
    EXPECT_TRUE(game.GetChallengeWasCompletedBefore("Flip5"));
    EXPECT_FALSE(game.GetChallengeIsNew("Flip5"));
    EXPECT_EQ(game.GetBestDistance("Alps"), 840);
    EXPECT_EQ(game.GetMissionRating("Alps"), 4);
    EXPECT_TRUE(game.GetMedalIsFinalised("Alps", "Gold"));
    auto best = game.GetLeaderboard("Alps")->GetEntry(0);
    EXPECT_EQ(best->PlayerName(), "Ada");
    EXPECT_EQ(best->GetDifficulty(), Difficulty::Hard);
    EXPECT_EQ(game.RecentPlayerNames(), (std::vector<std::string>{"Bo", "Ada"}));
    EXPECT_EQ(game.GetPendingRewards()[0].reason, "Rank 2");
    EXPECT_FALSE(game.IsModified());
}

TEST_F(SaveGameTest, TellsDevelopersWhatItHolds)
{
    ASSERT_TRUE(game.LoadBytes(GoldenBytes()));
    std::string text = game.ToString();
    for (const char* line : {"1A2B3C4D, -100 coins, Goat 1\n", "gift-0000BEEF, 2 tokens\n", "Goat: count: 1 (2) \n",
                             "Flip5: 3\n", "0: Fox, \"Ada\", 1200, Hard, false\n", "  Gold *\n",
                             "[Rating] 4 (not yet submitted)\n", "rank-2, coins 50, Rank 2\n"})
        EXPECT_NE(text.find(line), text.npos) << line << "is missing in\n" << text;
}

TEST_F(SaveGameTest, ScramblingUndoesItselfAtAnyLength)
{
    std::string all(130, 'x');
    for (size_t i = 0; i < all.size(); i++)
        all[i] = char(i);
    for (size_t size = 0; size <= all.size(); size++) {
        std::string bytes = all.substr(0, size);
        SaveGame::MixUpData(bytes);
        EXPECT_EQ(bytes == all.substr(0, size), size == 0);
        SaveGame::UnmixUpData(bytes);
        EXPECT_EQ(bytes, all.substr(0, size));
    }
}

TEST_F(SaveGameTest, KeepsWhatItDoesNotKnow)
{
    auto written = Reread(R"({"transactions": [{"id": "a", "coins": 5, "later": [1]}, {"id": "a", "coins": 7}],
                              "missions": [{"id": "Alps", "leaderboard": {"entries": [], "fog": true}}], "later": 1})");
    EXPECT_EQ(written["transactions"], nlohmann::json::parse(R"([{"id": "a", "coins": 5, "later": [1]}])"));
    EXPECT_EQ(written["missions"][0]["leaderboard"]["fog"], true);
    EXPECT_EQ(written["later"], 1);
    EXPECT_EQ(game.Coins(), 5);
    // Plain gzip will do as well, and an empty document is an empty game.
    EXPECT_TRUE(game.LoadBytes(CompressionUtils::CompressBinaryGzip(R"({"time_played": 5000})")));
    EXPECT_EQ(game.TimePlayed(), 5);
    EXPECT_TRUE(game.LoadBytes(PackSave("{}")));
    EXPECT_EQ(game.TimePlayed(), 0);
}

TEST_F(SaveGameTest, ReadsValuesAsTheyCome)
{
    Reread(R"({"time_played": "2000", "install_date": 12, "items": {"Goat": {"viewed": "True", "chal": 2.9}},
               "properties": {"cut": -2.9, "huge": 1e20}, "news": [null, "", "n"], "strings": {},
               "missions": [{"id": "Alps", "leaderboard": {"entries": [{"difficulty": 7}], "units": "mEtRe"}}]})");
    EXPECT_EQ(game.TimePlayed(), 2);
    EXPECT_EQ(game.InstallDate(), "12");
    EXPECT_TRUE(game.GetItem("Goat").HasBeenViewed);
    EXPECT_EQ(game.GetItem("Goat").ChallengesViewedCount, 2);
    EXPECT_EQ(game.GetProperty("cut"), -2);
    EXPECT_EQ(game.GetProperty("huge"), INT_MAX);
    EXPECT_EQ(game.ViewedNewsItemIds(), std::vector<std::string>{"n"});
    EXPECT_EQ(game.GetLeaderboard("Alps")->Units(), LeaderboardUnits::Metre);
    EXPECT_EQ(game.GetLeaderboard("Alps")->GetEntry(0)->GetDifficulty(), Difficulty::Easy);
}

TEST_F(SaveGameTest, RefusesWhatCanNotBeASave)
{
    for (const char* json :
         {"", "[]", "5", "{", R"({"properties": {"a": "5"}})", R"({"news": [5]})", R"({"transactions": [5]})",
          R"({"items": {"Goat": 5}})", R"({"missions": [{"id": "Alps"}]})",
          R"({"missions": [{"leaderboard": {"entries": []}, "medals": [{"id": "Gold"}]}]})"})
        EXPECT_FALSE(SaveGame().LoadBytes(PackSave(json))) << json;
    EXPECT_FALSE(SaveGame().LoadBytes(""));
    EXPECT_FALSE(SaveGame().LoadBytes("no gzip in either form"));
    EXPECT_FALSE(SaveGame().Load(Files::InData("missing")));
}

// Each value in the file in turn is of another kind. Whatever loads can be merged, written and read again.
TEST_F(SaveGameTest, AnyValueMayBeOfAnotherKind)
{
    const auto whole = Unpack(GoldenBytes()).flatten();
    const nlohmann::json others[] = {nullptr, true, -1e300, uint64_t(-1), "text", "-5", {"list"}, {{"a", {{"b", 1}}}}};
    int loaded = 0;
    for (auto& [path, value] : whole.items())
        for (const auto& other : others)
            // The value itself is exchanged, then the table or list that it stands in, up to the whole.
            for (nlohmann::json::json_pointer place(path); !place.empty(); place = place.parent_pointer()) {
                auto changed = whole.unflatten();
                changed[place] = other;
                SaveGame copy;
                if (!copy.LoadBytes(PackSave(changed.dump())))
                    continue;
                loaded++;
                game.Merge(copy);
                ASSERT_TRUE(SaveGame().LoadBytes(copy.ToBytes())) << place << ": " << other;
            }
    EXPECT_TRUE(SaveGame().LoadBytes(game.ToBytes()));
    EXPECT_GT(loaded, 100);
}
