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
    trial.rider = "fair";
    trial.cutsLine = true;
    trial.secondsToTrouble = 12;
    trial.gameDuration = 20;
    auto records = PlayMatches(trial);
    ASSERT_EQ(FindDifference(trial, records), "");
    EXPECT_EQ(records[1][0].comeback, "Mira 3 -> 3");
}
