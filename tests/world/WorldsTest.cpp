// Every world can be ridden.
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

class WorldsTest : public TestGame, public testing::WithParamInterface<const char*> {};

TEST_P(WorldsTest, IsRiddenForAMinute)
{
    auto* mission = Content::Load<Mission>(Concat("missions/", GetParam()));
    Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {mission};
    EXPECT_EQ(Object::FindComponent<Location>(), nullptr);
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    ASSERT_TRUE(Mission::Instance() && Location::Instance());
    // It would catch who rides as blindly as this.
    Location::Instance()->spawnSettings.threatPrefab = nullptr;
    Mission::Instance()->Begin();
    RunFrames(120);
    EXPECT_NE(TakeErrors().find("doesn't have a threat"), std::string::npos);
    for (int second = 0; second < 60; second++) {
        Input::PressKey(Key::Space, second % 3 == 0);
        RunFrames(60);
    }
    EXPECT_GT(Mission::Instance()->CurrentDistance(), 1000);
}

INSTANTIATE_TEST_SUITE_P(All, WorldsTest,
                         testing::Values("WorldMountain", "WorldDunes", "WorldGorge", "WorldIce", "WorldCoast",
                                         "WorldMoonlight", "WorldTown"),
                         [](auto& info) { return std::string(info.param); });
