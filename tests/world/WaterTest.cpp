// The sea over a slope that sinks below it, and rivers.
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "missions/Mission.h"
#include "player/Actor_Skier.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "threats/chasers/Tsunami.h"
#include "world/Location.h"
#include "world/Terrain.h"
#include "world/scenery/Buoy.h"
#include "world/scenery/Ocean.h"
#include "world/scenery/River.h"
#include "world/scenery/WaterContact.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class WaterTest : public TestGame {
protected:
    WaterTest()
    {
        Instantiate(Content::Load<Object>("demo/Slopes"));
        RunFrames(60);
        Location::Load(Content::Load<Location>("test/Slope"));
        RunFrames(10);
    }

    // Waves of one kind: 20 long, 2 high in shallow water and 8 in deep.
    static Ocean& MakeSea(float speed = 5)
    {
        Object& object = Object::Create("Sea", &Location::Instance()->GetObject(), false);
        auto& waves = Object::Create("Waves", &object).AddComponent<OceanWaveParams>();
        waves.lengthMin = waves.lengthMax = 20;
        waves.amplitudeMin = waves.amplitudeMax = 4;
        auto& ocean = object.AddComponent<Ocean>();
        ocean.waveParamsList = {&waves};
        ocean.initialSpeed = speed;
        object.SetActive(true);
        return ocean;
    }
    // From now on the test moves the camera.
    static void Look(float x)
    {
        MainCamera::Instance()->SetEnabled(false);
        MainCamera::Instance()->GetTransform().SetWorldPosition({x, 10, -90});
        RunFrames(1);
    }
    static float Highest(const Ocean& ocean, float from, float to)
    {
        float highest = -Infinity;
        for (float x = from; x <= to; x += 0.5f)
            highest = std::max(highest, ocean.GetHeight(x).value_or(Infinity));
        return highest;
    }
    static void Begin()
    {
        Mission::Instance()->Begin();
        RunFrames(160);
    }
};

// A channel that falls from 20 to the sea.
class WetTerrain : public Terrain {
    COMPONENT(WetTerrain, Terrain)
public:
    bool GetMinWaterHeight(float posX, float, float& height, Vec3& normal, float& depth) const override
    {
        height = 20 - posX / 10;
        normal = Vec3::Up;
        depth = 0.5f;
        return true;
    }
};
FIELDS(WetTerrain)

} // namespace

TEST_F(WaterTest, WavesAreAsHighAsTheWaterAllows)
{
    Ocean& ocean = MakeSea();
    Look(400);
    EXPECT_NEAR(Highest(ocean, 350, 450), 8, 0.2f) << "a hundred deep";
    EXPECT_FALSE(ocean.GetHeight(0)) << "far behind the view";

    ocean.AddDepthLimiter(330, 130, 20, 2);
    RunFrames(120);
    EXPECT_NEAR(Highest(ocean, 370, 410), 3, 0.1f) << "1 in any water, and a quarter of its depth, up and down";
    float height = 0;
    Vec2 normal;
    ASSERT_TRUE(ocean.GetHeightAndNormal(390, height, normal));
    float next = ocean.GetHeight(390.01f).value();
    EXPECT_NEAR(-normal.x / normal.y, (next - height) / 0.01f, 0.05f);
    auto depth = ocean.Raycast({390, 50, 0}, {390, -50, 0}, {390, -50, 0}, {391, 50, 0});
    EXPECT_NEAR(depth.value(), 50 - height, 0.01f);
}

TEST_F(WaterTest, TheSeaIsTheSameAfterAWait)
{
    Ocean& ocean = MakeSea();
    Look(400);
    RunFrames(200 * 60);
    EXPECT_NEAR(Highest(ocean, 350, 450), 8, 0.2f);
    // New waves come in on the right as soon as the view goes on.
    ocean.waveParamsList[0]->amplitudeMax = ocean.waveParamsList[0]->amplitudeMin = 0.5f;
    for (float x = 400; x < 1000; x += 1)
        Look(x);
    EXPECT_NEAR(Highest(ocean, 950, 1050), 1, 0.2f);
}

TEST_F(WaterTest, TheSeaGoesAlongWithItsWorld)
{
    Ocean& ocean = MakeSea();
    auto& buoy = Object::Create("Buoy").AddComponent<Buoy>();
    Look(400);
    buoy.GetTransform().SetWorldPosition({400, 0});
    buoy.SetEnabled(false);
    buoy.SetEnabled(true);
    ocean.AddDepthLimiter(380, 50, 10, 2);
    RunFrames(60);
    std::vector<float> before;
    for (float x = 320; x < 480; x += 1)
        before.push_back(ocean.GetHeight(x).value());
    float afloat = buoy.GetTransform().WorldPosition().y;

    Location::Instance()->RecentreOrigin();
    Vec2 offset = Location::Instance()->AccumulatedOriginOffset();
    ASSERT_NE(offset.y, 0);
    EXPECT_EQ(ocean.SeaLevel(), offset.y);
    // Time stands still, so that a frame changes nothing but where things are counted from.
    for (bool isNextFrame : {false, true}) {
        for (size_t i = 0; i < before.size(); i++)
            EXPECT_NEAR(ocean.GetHeight(320 + float(i) + offset.x).value(), before[i] + offset.y, 0.02f) << i;
        RunFrames(int(isNextFrame == false), 0);
    }
    RunFrames(2);
    EXPECT_NEAR(buoy.GetTransform().WorldPosition().y, afloat + offset.y, 0.6f);
    EXPECT_NEAR(buoy.GetTransform().WorldPosition().x, 400 + offset.x, 0.01f);

    // The same world begins anew.
    Location::Instance()->Reload();
    RunFrames(2);
    EXPECT_TRUE(ocean.GetHeight(0));
    EXPECT_EQ(ocean.SeaLevel(), 0);
    EXPECT_GT(Highest(ocean, 20, 60), 1);
}

TEST_F(WaterTest, BuoysKeepToTheSurfaceAndOffTheLand)
{
    Ocean& ocean = MakeSea(0);
    Look(400);
    float crest = 390;
    for (float x = crest; x < 410; x += 0.5f)
        if (ocean.GetHeight(x) > ocean.GetHeight(crest))
            crest = x;
    struct Case {
        Vec3 place;
        bool isShown;
        // Of the wave's height there.
        float share;
    };
    // Behind the way the surface sinks to the level of the sea.
    for (const Case& one : {Case{{crest, 0, 0}, true, 1}, Case{{crest, 0, 16.25f}, true, 0.5f},
                            Case{{crest, 0, 40}, true, 0}, Case{{-60, 0, 0}, false, 0}}) {
        Object& buoy = Object::Create("Buoy", nullptr, false);
        Object& look = Object::Create("Look", &buoy);
        buoy.AddComponent<Buoy>();
        buoy.GetTransform().SetWorldPosition(one.place);
        buoy.SetActive(true);
        RunFrames(4);
        EXPECT_EQ(look.IsActive(), one.isShown) << one.place.x;
        if (one.isShown) {
            EXPECT_NEAR(buoy.WorldPosition().y, ocean.GetHeight(crest).value() * one.share, 0.05f) << one.place.z;
        }
    }
}

TEST_F(WaterTest, KindsOfWavesWaitForTheirDistance)
{
    Ocean& ocean = MakeSea();
    ocean.waveParamsList[0]->requiredDistance = 500;
    Look(0);
    RunFrames(2);
    EXPECT_NE(TakeErrors().find("Too many iterations"), std::string::npos) << "there is none for the start";
    auto& calm = Object::Create("Calm").AddComponent<OceanWaveParams>();
    calm.amplitudeMin = calm.amplitudeMax = 0;
    ocean.waveParamsList.push_back(&calm);
    RunFrames(2);
    TakeErrors();
    EXPECT_NEAR(Highest(ocean, 20, 60), 0, 0.01f);
    // Waves that need 500 m come there, however far the world has been shifted.
    for (float x = 0; x <= 900; x += 20)
        Look(x);
    Location::Instance()->RecentreOrigin();
    RunFrames(120);
    Look(100);
    EXPECT_GT(Highest(ocean, 100, 300) - ocean.SeaLevel(), 7);
}

TEST_F(WaterTest, BehindTheFrontOfATsunamiAllOfItStandsHigh)
{
    Ocean& ocean = MakeSea();
    auto& tsunami = Object::Create("Tsunami").AddComponent<Tsunami>();
    tsunami.initialHeight = 15;
    tsunami.maxHeightAboveOcean = 15;
    tsunami.closeSpeed = tsunami.farSpeed = 0;
    tsunami.GetTransform().SetWorldPosition({400, 0});
    Look(400);
    RunFrames(2);
    EXPECT_NEAR(ocean.GetHeight(330).value(), 15, 0.1f);
    EXPECT_LT(Highest(ocean, 402, 404), 2) << "calm right before it";
    EXPECT_GT(Highest(ocean, 430, 500), 7);
    Destroy(&tsunami.GetObject());
    RunFrames(2);
    EXPECT_LT(ocean.GetHeight(330).value(), 9);
}

TEST_F(WaterTest, ContentThatWouldNeverEndIsLeftOut)
{
    for (float width : {0.0f, -1.0f}) {
        Object& object = Object::Create("Sea", nullptr, false);
        object.AddComponent<Ocean>().segmentWidth = width;
        object.AddComponent<River>().segmentWidth = width;
        object.SetActive(true);
        Look(50);
    }
}

// The hero begins far below the surface.
TEST_F(WaterTest, ABodyComesUpFloatsAndLeapsOut)
{
    Begin();
    Object& sea = MakeSea(0).GetObject();
    Ocean::Instance()->waveParamsList[0]->amplitudeMax = Ocean::Instance()->waveParamsList[0]->amplitudeMin = 0.1f;
    sea.AddComponent<WaterContact>();
    RunFrames(1);
    Player::Instance()->GetActor().SetVelocity({30, 0});
    RunFrames(60 * 12);
    auto& hero = Player::Instance()->GetActor();
    auto foot = [&] { return hero.GetTransform().WorldPosition().y - hero.MinHeightAboveGround(); };
    ASSERT_TRUE(hero.InWater());
    for (int i = 0; i < 120; i++) {
        RunFrames(1);
        ASSERT_TRUE(hero.InWater());
        ASSERT_NEAR(foot(), 0, 0.8f);
    }
    EXPECT_GT(hero.Velocity().x, 15);

    int entries = 0;
    float highest = 0;
    Input::PressKey(Key::Space, true);
    for (int i = 0; i < 90; i++) {
        bool wasInWater = hero.InWater();
        RunFrames(1);
        Input::PressKey(Key::Space, false);
        entries += !wasInWater && hero.InWater();
        highest = std::max(highest, foot());
    }
    EXPECT_GT(highest, 3);
    EXPECT_EQ(entries, 1) << "when he comes down again";
}

TEST_F(WaterTest, ARiverStandsAsTheGroundSaysAndEndsAtTheSea)
{
    Ocean& ocean = MakeSea();
    Object::Create("Wet").AddComponent<WetTerrain>().SetEnabled(false);
    Object& object = Object::Create("River", nullptr, false);
    object.GetTransform().SetWorldPosition({-300, 0});
    auto& river = object.AddComponent<River>();
    object.SetActive(true);
    Look(0);
    EXPECT_NEAR(river.GetHeight(50.5f).value(), 20 - 5.05f, 0.01f);
    EXPECT_EQ(ocean.GetHeight(50.5f), river.GetHeight(50.5f));
    float before = river.GetHeight(50).value();
    Location::Instance()->RecentreOrigin();
    Vec2 offset = Location::Instance()->AccumulatedOriginOffset();
    EXPECT_NEAR(river.GetHeight(50 + offset.x).value(), before + offset.y, 0.01f);
    for (float x = 0; x < 600; x += 50)
        Look(x + offset.x);
    EXPECT_NEAR(river.GetTransform().WorldPosition().x - offset.x, 200 - 254, 2) << "its right end lies at the sea";
    EXPECT_NE(ocean.GetHeight(590 + offset.x), std::nullopt);

    // The same world begins anew.
    Location::Instance()->Reload();
    Look(0);
    EXPECT_EQ(river.GetTransform().WorldPosition().y, 0);
    MainCamera::Instance()->GetCamera().viewport = {0.1f, 0, 0.8f, 1};
    RunFrames(1);
    EXPECT_NEAR(river.GetHeight(50).value(), before, 0.01f) << "in a narrower window";
}
