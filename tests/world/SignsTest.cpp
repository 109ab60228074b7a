// Signs tell where in the run they stand.
#include "engine/content/Content.h"
#include "engine/gui/WorldText.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

class SignsTest : public TestGame {};

TEST_F(SignsTest, SignsStandWhereTheySay)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    SaveGameManager::UpdateBestDistance(Mission::Instance()->MissionId(), 120);
    Mission::Instance()->Begin();
    RunFrames(120);
    auto distanceOf = [](const char* name) {
        Object* sign = Object::Find(name);
        return sign ? sign->WorldPosition().x - Location::Instance()->AccumulatedOriginOffset().x : 0;
    };
    EXPECT_NEAR(distanceOf("BestDistanceSign"), 120, 1);
    EXPECT_EQ(Object::Find("BestDistanceSign")->GetComponentInChildren<WorldText>()->GetText(), "120");
    // Signs are right also when the world was shifted meanwhile.
    Location::Instance()->RecentreOrigin();
    for (int second = 0; second < 30 && !Object::Find("DistanceSign"); second++)
        RunFrames(60);
    EXPECT_NEAR(distanceOf("DistanceSign"), 500, 1);
    EXPECT_EQ(Object::Find("DistanceSign")->GetComponentInChildren<WorldText>()->GetText(), "500");
}
