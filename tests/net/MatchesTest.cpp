// The whole game in a process for each player, from the title to the podium.
#include "tools/riders/Matches.h"
#include "tests/net/MatchGame.h"

using namespace vantrel;

TEST(MatchesTest, TwoRideAgainstEachOtherAndOneComesBackToHisPoints)
{
    MatchTrial trial;
    trial.players = 2;
    trial.missions = {"MatchSnowDares"};
    trial.address = MatchDevice::OwnAddress();
    trial.riders = "fair";
    trial.cutsLine = true;
    trial.secondsToTrouble = 12;
    trial.gameDuration = 20;
    auto records = PlayMatches(trial);
    ASSERT_EQ(FindDifference(trial, records), "");
    // How many points Mira has when her line is cut differs with how busy the computer is.
    const std::string& comeback = records[1][0].comeback;
    int before = 0, after = 0;
    ASSERT_EQ(std::sscanf(comeback.c_str(), "Mira %d -> %d", &before, &after), 2) << comeback;
    EXPECT_GT(before, 0);
    EXPECT_EQ(after, before);
}
