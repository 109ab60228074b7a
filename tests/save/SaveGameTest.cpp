#include "save/SaveGame.h"

#include "core/GZip.h"
#include "engine/system/Files.h"

#include "tests/TestGame.h"

#include <nlohmann/json.hpp>

using namespace vantrel;

namespace {

// A small save, byte for byte, up to the zeros at its end. It must be read and written like this for ever.
constexpr std::string_view Golden =
    "66624fe94472674957334248bd34850735b8f2d710060542b50c1028a8f2de53ee42a7f47d3bea7f78f83d99c2d238d1c04fcdade82b"
    "1846a0b02bd89ac00067a9170200c8892f72c0d13757b0498ad34f4f2be22558178ea7eb46322758333e4051a7675925f17bacad822e"
    "564f601641cea0f9841090985ab64913a8f1202baefde3b8c4f3395ef6a6460505dca2ebbc192046b5e8a9101df51c30f406be483dbe"
    "7ed85e6473d0796339ad35a655580e4abcd11749f820cdf2cbf566bbbbfa28f6558d0dc7b5f342575872c22e014e47bbb47a34f6203b"
    "4af3a64346984e4f093456a2ae23f25057d402e207d397fe19cb66f4238338428783a7c42cc92f36891e957a9ae6a64a95b5f0dc254f"
    "f3ed2addacd2ec314b8b94ff8ccc631f98ff2ebac03bc9411425309e927d90f8c257d68319eea573d2e8086e8fce97b58c134271b54e"
    "6722aed5e0a8854251a3dd1b616bee80dad364f1692d9b4656a3f26fa127be7a4b537a418f195b65f4c2d1bd798520ba1bf7bdf4fe04"
    "dc3999d7c45202ae0af264791ab874c67aa9dba87545b4f28566d4d2b3b85fc9181e782eaca9e65fca3f1b55c3bf060c2450512b62cd"
    "2358fc394a8b0bb8c5b7b327d75498c80908c873a3f6271d1e14fedf210c363d7113f2386783ce806e43845e5a7c2136e732a4605971"
    "5928d8d9e13e93111d4f505138a329f04de8ee43ce56b3423b517952319892a6d1dd2a0f061bac1990e0c695a4b9d097146be9c46b35"
    "713d22d19727cc079037862ab3004c39a9acdb08b143d217c8b2048a5a4b4af782f73bdbed76db947fef6cc143f5ac7fffc280845363"
    "1782b8cd42deb224f9d910671bbecad2c583d9757e73f9697d3b5b7d212a3be789cd3f25b324ad6cfc8a31dddcdddd9f6c654e8afc01"
    "3b8e3badb004";
constexpr size_t GoldenSize = 1024;

std::string GoldenBytes()
{
    std::string bytes;
    for (size_t i = 0; i < Golden.size(); i += 2)
        bytes += char(std::stoi(std::string(Golden.substr(i, 2)), nullptr, 16));
    bytes.resize(GoldenSize);
    return bytes;
}

std::string Pack(const std::string& json)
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
    // What a record looks like after it was read from this.
    nlohmann::json Reread(const std::string& json)
    {
        EXPECT_TRUE(game.LoadBytes(Pack(json))) << json;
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
    EXPECT_TRUE(game.LoadBytes(Pack("{}")));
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
        EXPECT_FALSE(SaveGame().LoadBytes(Pack(json))) << json;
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
            // The value itself, then the table or list that it stands in, up to the whole.
            for (nlohmann::json::json_pointer place(path); !place.empty(); place = place.parent_pointer()) {
                auto changed = whole.unflatten();
                changed[place] = other;
                SaveGame copy;
                if (!copy.LoadBytes(Pack(changed.dump())))
                    continue;
                loaded++;
                game.Merge(copy);
                ASSERT_TRUE(SaveGame().LoadBytes(copy.ToBytes())) << place << ": " << other;
            }
    EXPECT_TRUE(SaveGame().LoadBytes(game.ToBytes()));
    EXPECT_GT(loaded, 100);
}
