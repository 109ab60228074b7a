#include "bench/Bench.h"

#include "core/GZip.h"
#include "engine/system/Text.h"
#include "save/SaveGame.h"

#include <nlohmann/json.hpp>

using namespace vantrel;

namespace {

// The save of somebody who has played for months. The letter tells one such player's purchases from another's.
std::string LongGame(char letter)
{
    SaveGame game;
    game.AddCoinsToCurrentDevice(1000000);
    for (int i = 0; i < 500; i++) {
        std::string item = Concat("Item", i);
        game.BuyItem(i, item, 2, Concat(letter, "buy-", i));
        game.AddTokens(1, Concat(letter, "gift-", i));
        game.GetItem(item).HasBeenViewed = true;
    }
    for (int i = 0; i < 100; i++) {
        std::string mission = Concat("Mission", i);
        game.CreateMission(mission, LeaderboardUnits::Point, LeaderboardSorting::Descending);
        for (int score = 0; score < 10; score++)
            game.AddLeaderboardEntry(mission, std::make_shared<SaveGameLeaderboardEntry>(
                                                  "Fox", "Ada", score * 1000 + letter, Difficulty::Easy, "10-0-0"));
        for (const char* medal : {"Bronze", "Silver", "Gold"})
            game.CreateMedal(mission, medal);
        game.UpdateBestDistance(mission, i + letter);
    }
    return game.ToBytes();
}

void Load(SaveGame& game, const std::string& bytes)
{
    if (!game.LoadBytes(bytes))
        std::abort();
}

const Bench s_load{"loading a long game's save : parsing its JSON", [] {
                       BeginBenchGame();
                       std::string bytes = LongGame('a'), unmixed = bytes;
                       SaveGame::UnmixUpData(unmixed);
                       std::string json = CompressionUtils::DecompressTextGzip(unmixed).value();
                       BenchRatio result{Fastest([&] {
                                             SaveGame game;
                                             Load(game, bytes);
                                         }),
                                         Fastest([&] { Use(nlohmann::json::parse(json)); }), 4};
                       EndBenchGame();
                       return result;
                   }};

const Bench s_merge{"merging two long games : loading one", [] {
                        BeginBenchGame();
                        std::string bytes = LongGame('a');
                        SaveGame other;
                        Load(other, LongGame('b'));
                        constexpr int runs = 30;
                        std::vector<SaveGame> games(runs);
                        for (SaveGame& game : games)
                            Load(game, bytes);
                        auto next = games.begin();
                        BenchRatio result{Fastest([&] { (next++)->Merge(other); }, runs), Fastest([&] {
                                              SaveGame game;
                                              Load(game, bytes);
                                          }),
                                          4};
                        EndBenchGame();
                        return result;
                    }};

} // namespace
