// Fixed for ever: with other values here the saves of today can't be read.
#pragma once

namespace vantrel {

struct SaveGameFormat {
    // Bytes that change places. Each place of a group stands in exactly one pair.
    static constexpr int SwapsWithin8[4][2] = {{0, 5}, {1, 3}, {2, 7}, {4, 6}};
    static constexpr int SwapsWithin16[4][2] = {{8, 13}, {9, 10}, {11, 15}, {12, 14}};
    // Laid over the first bytes of a save. It keeps the curious out and protects no secret. The template of the save
    // game's manager may bring another one.
    static constexpr const char* MixHeadersData = "fbObDmgA9VAxa4NT9DgUwieyNDmc2VIMdd0Vu7G2CzXPW6uSEper943oyYEc"
                                                  "BCD4MgdxLcvZEkrPuXdFSyWJigWoJcOzpna5eLq7mgHcxUpPkGU4UYsmTK91";

    // For the check value in the text that goes with a score to an online board.
    static constexpr int ScoreDivisor = 7;
    static constexpr int DistanceModulus = 13;
    static constexpr int CoinsModulus = 11;
    static constexpr int ScoreModulus = 10007;
};

} // namespace vantrel
