// What the first mountain is for players of different skill. tools/ride tells the same more exactly.
#include "engine/system/Files.h"
#include "engine/system/Time.h"

#include "tests/TestGame.h"
#include "tools/riders/Ride.h"
#include "tools/riders/Rider.h"

#include <filesystem>

using namespace vantrel;

namespace {

class RidersTest : public TestGame {
protected:
    static RideRecord MiddleRide(const char* rider, double mostSeconds, uint32_t seeds = 5)
    {
        std::vector<RideRecord> rides;
        for (uint32_t seed = 1; seed <= seeds; seed++) {
            if (seed > 1) {
                Game::End();
                // No rider profits from the ride before his.
                std::filesystem::remove_all(Folder());
                Files::UseDataFolder(Folder());
                Game::Begin();
            }
            rides.push_back(Ride(*FindSkill(rider), seed, {"missions/WorldMountain", mostSeconds}));
            EXPECT_EQ(rides.back().stuckOn, "");
        }
        std::sort(rides.begin(), rides.end(), [](auto& a, auto& b) { return a.seconds < b.seconds; });
        return rides[seeds / 2];
    }
};

} // namespace

TEST_F(RidersTest, ASleeperIsCaughtSoon)
{
    // A rider who runs into a goat rides on it, so some live for longer though they never press.
    RideRecord sleeper = MiddleRide("never", 120, 11);
    EXPECT_TRUE(sleeper.isCaught);
    EXPECT_GT(sleeper.seconds, 15);
    EXPECT_LT(sleeper.seconds, 60);
}

TEST_F(RidersTest, ARiderWhoLooksLivesForMinutes)
{
    RideRecord fair = MiddleRide("fair", 90);
    EXPECT_GT(fair.seconds, 70);
    EXPECT_GT(fair.metres, 2000);
    EXPECT_GT(fair.coins, 20);
}
