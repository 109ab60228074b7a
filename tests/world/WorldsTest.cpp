// Every world can be ridden.
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Mixing.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "presentation/camera/MainCamera.h"
#include "threats/obstacles/LowGravity.h"
#include "world/Location.h"
#include "world/SpawnManager.h"
#include "world/SpawnParams.h"
#include "world/scenery/Ocean.h"
#include "world/scenery/SkyObjects.h"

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
    // The threat would catch a rider as blind as this.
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

class NextWorldTest : public TestGame {
protected:
    static void Ride(const char* mission)
    {
        Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {Content::Load<Mission>(mission)};
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunFrames(90);
        Mission::Instance()->Begin();
    }
};

TEST_F(NextWorldTest, TheBayHasItsSeaAfterALongRideElsewhere)
{
    auto* mountain = Content::Load<Mission>("missions/WorldMountain");
    auto* coast = Content::Load<Mission>("missions/WorldCoast");
    Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {mountain, coast};
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    ASSERT_TRUE(Mission::Instance());
    Mission::Instance()->Begin();
    for (int second = 0; second < 30; second++) {
        Input::PressKey(Key::Space, second % 3 == 0);
        RunFrames(60);
    }
    ASSERT_GT(Mission::Instance()->CurrentDistance(), 500);
    MissionManager::Instance()->SelectMainMission(*coast, false);
    RunFrames(240);
    ASSERT_TRUE(Ocean::Instance());
    float eye = MainCamera::Instance()->GetTransform().WorldPosition().x;
    for (float x : {-40.0f, 0.0f, 40.0f})
        EXPECT_TRUE(Ocean::Instance()->GetHeight(eye + x)) << x;
}

TEST_F(NextWorldTest, ItSnowsInAllOfAnUprightWindow)
{
    Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {
        Content::Load<Mission>("missions/WorldIce")};
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    Camera& camera = MainCamera::Instance()->GetCamera();
    camera.viewport = {0.36f, 0, 0.28f, 1};
    Mission::Instance()->Begin();
    RunFrames(480);
    auto* air = Object::FindComponent<SkyParticles>()->GetObject().GetComponentInChildren<ParticleSystem>();
    int seen = 0, high = 0;
    for (int second = 0; second < 6; second++) {
        RunFrames(60);
        for (const Particle& flake : air->Particles()) {
            Vec3 place = camera.WorldToViewport(flake.position);
            seen += place.y > 0 && place.y < 1;
            high += place.y > 0.7f && place.y < 1;
        }
    }
    EXPECT_GT(high, seen / 6);
}

TEST_F(NextWorldTest, NothingFloatsOverTheResult)
{
    Ride("missions/WorldMoonlight");
    ASSERT_TRUE(LowGravity::Instance());
    RunFrames(240);
    LowGravity::Instance()->Activate();
    RunFrames(10);
    EXPECT_TRUE(LowGravity::Instance()->IsActive());
    Mission::Instance()->Finish();
    RunFrames(10);
    EXPECT_FALSE(LowGravity::Instance()->IsActive());
}

// The result takes away the caught hero, and he would vanish halfway up the saucer's light.
TEST_F(NextWorldTest, TheSaucerHasTakenHimInBeforeTheResult)
{
    Ride("missions/WorldMoonlight");
    const auto& sound = Content::Load<AudioClip>("sounds/BeamUp.wav")->Samples();
    auto isTakenIn = [&] {
        return std::ranges::find(Mixing::Get().voices, sound, &Voice::samples) != Mixing::Get().voices.end();
    };
    // A player who never presses is caught within a minute or two.
    for (int frame = 0; frame < 150 * 60 && !isTakenIn(); frame++)
        RunFrames();
    EXPECT_TRUE(isTakenIn());
}

// The bottle shoots a cork after the hero, and may be out of the picture and buried before that reaches him.
TEST_F(NextWorldTest, TheBottlesCorkReachesAHeroWhoRidesOn)
{
    Ride("missions/WorldMountain");
    RunFrames(240);
    Vec3 place = Player::Instance()->GetTransform().WorldPosition();
    Object* bottle = SpawnManager::GetInstance(SpawnLayer::Game)
                         ->ManualSpawn(*Content::Load<SpawnParams>("world/spawns/mountain/Launchers"), place, {},
                                       SpawnManager::SpawnFlags::IgnoreAll);
    ASSERT_TRUE(bottle);
    for (int frame = 0; frame < 180 && Player::Instance()->category != "cork"; frame++) {
        Player::Instance()->GetActor().SetVelocity({58, Player::Instance()->GetActor().Velocity().y});
        RunFrames();
        if (frame == 60)
            bottle->EachInChildren<AvalancheDestroyable>([](auto& part) { part.Destroy(nullptr); });
    }
    EXPECT_EQ(Player::Instance()->category, "cork");
}
