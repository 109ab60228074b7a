// The hero on all kinds of slope.
#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "missions/Mission.h"
#include "player/Actor_Skier.h"
#include "player/Player.h"
#include "player/contacts/Hazard.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/ModelRenderer.h"
#include "world/Location.h"
#include "world/Terrain.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class RideTest : public TestGame {
protected:
    static void Begin(const char* location)
    {
        Instantiate(Content::Load<Object>("demo/Slopes"));
        RunFrames(60);
        Location::Load(Content::Load<Location>(location));
        RunFrames(10);
        Mission::Instance()->Begin();
        RunFrames(160);
    }
    static Actor& Hero() { return Player::Instance()->GetActor(); }
    static Vec2 Place() { return Hero().GetTransform().WorldPosition().XY(); }
    static float Distance() { return Place().x - Location::Instance()->AccumulatedOriginOffset().x; }

    static std::string Piece()
    {
        for (const Terrain::ChunkInfo& info : Terrain::Instance()->Chunks())
            if (info.chunk && Place().x >= info.position.x && Place().x < info.position.x + info.variant->length)
                return info.chunk->Name();
        return "nothing";
    }

    static size_t CountObjects()
    {
        size_t count = 0;
        for (Object* root : Object::Roots())
            count += root->GetComponentsInChildren<Component>(true).size();
        return count;
    }

    // The hero is in the air. He meets the eagle 6 above its own place, and is carried off.
    static void MeetEagle()
    {
        Pool::Spawn(Content::Load<Object>("creatures/Eagle"), Vec3(Place() + Vec2{3, -6}));
        RunFrames(10);
        ASSERT_EQ(Player::Instance()->category, "eagle");
    }

    struct Flight {
        float seconds = 0;
        float turn = 0;
        float landingSpeed = 0;
        // Degrees between the board and the slope.
        float landingAngle = 0;
    };
    // A jump with the key held for this many seconds, from the press to the next ground.
    static Flight Jump(float pressed)
    {
        Flight flight;
        float before = Hero().Rotation();
        Input::PressKey(Key::Space, true);
        for (int i = 0; i < 300 && (i < 10 || !Hero().OnGround()); i++) {
            if (float(i) / 60 >= pressed)
                Input::PressKey(Key::Space, false);
            flight.seconds = float(i) / 60;
            flight.turn = Hero().Rotation() - before;
            RunFrames(1);
        }
        Input::PressKey(Key::Space, false);
        flight.landingSpeed = Hero().LastGroundContactNormalSpeed();
        Vec2 normal = Hero().LastGroundContactNormal();
        flight.landingAngle = std::acos(Clamp(Dot(normal, Hero().Up()), -1.0f, 1.0f)) * RadToDeg;
        RunFrames(40);
        return flight;
    }
};

} // namespace

TEST_F(RideTest, AHeldJumpTurnsOneFlipAndLandsOnTheSlope)
{
    Begin("test/Slope");
    ASSERT_EQ(Player::Instance()->Name(), "Hero");
    EXPECT_GT(Hero().Velocity().Length(), 35);
    int flips = 0;
    Player::Backflipped.Add([&](Player&) { flips++; });
    for (int i = 0; i < 3; i++) {
        Flight flight = Jump(9);
        EXPECT_GT(flight.seconds, 1.0f);
        EXPECT_LT(flight.seconds, 2.0f);
        EXPECT_NEAR(flight.turn, 350, 60);
        EXPECT_LT(flight.landingAngle, 60);
        EXPECT_LT(flight.landingSpeed, 35);
        EXPECT_EQ(Player::Instance()->Name(), "Hero");
    }
    EXPECT_EQ(flips, 3);
    // A tap is a hop that keeps the board below.
    Flight hop = Jump(0.05f);
    EXPECT_LT(std::fabs(hop.turn), 100);
}

TEST_F(RideTest, TheToyRocketIsFasterOnFire)
{
    Begin("test/Slope");
    // He catches fire in the air, as after a trick, and lands burning.
    auto rideBurning = [] {
        Hero().ApplyJumpImpulse({0, 30});
        RunFrames(20);
        float from = Distance();
        Player::Instance()->Ignite();
        RunFrames(150);
        EXPECT_EQ(Player::Instance()->IgnitionLevel(), Player::Level::Yellow);
        float metres = Distance() - from;
        RunFrames(240);
        return metres;
    };
    float usual = rideBurning();
    Instantiate(Content::Load<Object>("items/boards/BoardRocket"));
    RunFrames();
    EXPECT_GT(rideBurning(), usual * 1.03f);
}

TEST_F(RideTest, HePassesThoseWhoWalkThere)
{
    Begin("test/Slope");
    for (const char* walker : {"creatures/GoatWalking", "props/vehicles/empty/Sled"}) {
        float ahead = Place().x + 15;
        float ground = PhysicsManager::Instance()->GetGroundHeight(ahead).value_or(0);
        // Physics doesn't know that the walker stands further back than the hero rides.
        Ref<Object> one = Pool::Spawn(Content::Load<Object>(walker), {ahead, ground + 1.1f, 8});
        float slowest = 100;
        for (int i = 0; i < 90; i++) {
            RunFrames();
            slowest = std::min(slowest, Hero().Velocity().Length());
        }
        EXPECT_GT(slowest, 30) << walker;
        EXPECT_TRUE(!one || one->WorldPosition().x < Place().x) << walker;
    }
}

TEST_F(RideTest, AnEagleFliesOnWithAHeroWhoIsTurningOver)
{
    Begin("test/Slope");
    for (float turned : {90.0f, 150.0f, 250.0f}) {
        Hero().ApplyJumpImpulse({0, 30});
        RunFrames(20);
        Hero().SetRotation(turned);
        MeetEagle();
        for (int i = 0; i < 60; i++) {
            RunFrames();
            ASSERT_GT(Hero().Velocity().Length(), 25) << turned;
        }
        Player::Instance()->Dismount({});
        RunFrames(120);
    }
}

TEST_F(RideTest, TheHeroLeavesAnEagleFromItsBack)
{
    Begin("test/Slope");
    Hero().ApplyJumpImpulse({0, 30});
    RunFrames(20);
    MeetEagle();
    RunFrames(30);
    float eagle = Place().y;
    Player::Instance()->Dismount({});
    EXPECT_GT(Place().y, eagle + 2);
}

TEST_F(RideTest, AnEagleClimbsThenFollowsTheSlopeForAsLongAsThePlayerHolds)
{
    Begin("test/Slope");
    Hero().ApplyJumpImpulse({0, 30});
    RunFrames(20);
    MeetEagle();
    Input::PressKey(Key::Space, true);
    float lowest = Infinity, highest = 0;
    for (int i = 0; i < 390; i++) {
        RunFrames();
        // An eagle lets the hero go when it stands on its tail or flies too high.
        ASSERT_EQ(Player::Instance()->category, "eagle") << i;
        ASSERT_GT(Hero().Velocity().x, 20) << i;
        if (i < 120)
            continue;
        float height = Place().y - PhysicsManager::Instance()->GetGroundHeight(Place().x).value_or(0);
        lowest = std::min(lowest, height);
        highest = std::max(highest, height);
    }
    EXPECT_GT(lowest, 15);
    EXPECT_LT(highest, 35);
}

TEST_F(RideTest, APlayerWhoHeldOnToFlyLandsOnHisFeet)
{
    Begin("test/Slope");
    for (const char* body : {"player/HeroOnEagle", "player/HeroSecondChance"}) {
        const Transform& place = Hero().GetTransform();
        Player::Instance()->Mount(Content::Load<Player>(body), place.WorldPosition(), place.WorldRotation(), false, {},
                                  nullptr, false);
        RunFrames();
        Input::PressKey(Key::Space, true);
        for (int i = 0; i < 600 && Player::Instance()->category != "hero"; i++)
            RunFrames();
        // He notices late that he flies no more.
        RunFrames(40);
        Input::PressKey(Key::Space, false);
        for (int i = 0; i < 180; i++) {
            RunFrames();
            ASSERT_EQ(Player::Instance()->category, "hero") << body;
        }
    }
}

TEST_F(RideTest, AnEagleLetsHimGoWhereItFliesAgainstRock)
{
    Begin("test/Slope");
    Hero().ApplyJumpImpulse({0, 30});
    RunFrames(20);
    MeetEagle();
    // Rock, as above the mouth of a cave.
    Vec2 foot = Place() + Vec2{30, 0};
    foot.y = PhysicsManager::Instance()->GetGroundHeight(foot.x).value_or(0) + 6;
    Object& rock = Object::Create("Rock");
    rock.SetLayer(Layers::Number("Ceiling"));
    rock.AddComponent<EdgeCollider2D>().SetPoints({foot, foot + Vec2{-8, 80}});
    // With the key held for this long the eagle flies level into the rock.
    Input::PressKey(Key::Space, true);
    RunFrames(20);
    Input::PressKey(Key::Space, false);
    RunFrames(40);
    EXPECT_EQ(Player::Instance()->category, "hero");
    RunFrames(120);
    EXPECT_GT(Place().x, foot.x + 20);
}

TEST_F(RideTest, AnEagleByHimselfBreaksNothingOverTheWay)
{
    Begin("test/Slope");
    Vec2 foot = Place() + Vec2{60, 0};
    foot.y = PhysicsManager::Instance()->GetGroundHeight(foot.x).value_or(0);
    Object* curtain = Pool::Spawn(Content::Load<Object>("obstacles/mountain/Curtain"), Vec3(foot));
    Object* eagle = Pool::Spawn(Content::Load<Object>("creatures/EagleFlying"), Vec3(foot + Vec2{-12, 10}));
    for (int i = 0; i < 60 && eagle->WorldPosition().x < foot.x + 10; i++)
        RunFrames();
    EXPECT_GT(eagle->WorldPosition().x, foot.x + 10);
    EXPECT_TRUE(curtain->GetComponentInChildren<Hazard>()) << "the ice is gone";
}

TEST_F(RideTest, HisHeadStaysOutOfTheSnow)
{
    Begin("test/Slope");
    struct Case {
        const char* what;
        float lean, fall, height;
    };
    for (const Case& test :
         {Case{"askew", 110, 20, 4}, Case{"backwards", -110, 20, 4}, Case{"slowly on his head", 170, 0, 1.1f}}) {
        ASSERT_EQ(Player::Instance()->Name(), "Hero") << test.what;
        Actor& hero = Hero();
        Vec2 normal = hero.LastGroundContactNormal();
        hero.ApplyJumpImpulse(normal);
        hero.GetRigidbody().SetPosition(Place() + normal * test.height);
        hero.SetRotation(GeometryUtils::RotationFromUp(normal) + test.lean);
        hero.SetVelocity(GeometryUtils::RotateRight(normal) * 30 - normal * test.fall);
        float lowest = 10;
        for (int i = 0; i < 90 && Player::Instance()->Name() == "Hero"; i++) {
            RunFrames(1);
            Vec2 neck = Hero().model->FindNode("head", false)->WorldPosition().XY();
            lowest = std::min(lowest, neck.y - PhysicsManager::Instance()->GetGroundHeight(neck.x).value_or(-1000));
        }
        // The cap reaches 1.2 beyond the neck, and has to stay out of the snow, too.
        EXPECT_GT(lowest, 1.2f) << test.what;
        RunFrames(60);
    }
}

TEST_F(RideTest, TenMinutesGoByWithoutATrap)
{
    Begin("demo/slopes/World");
    float before = 0;
    size_t objects = 0;
    for (int second = 1; second <= 600; second++) {
        // Jumps of all lengths, some of them fatal.
        Input::PressKey(Key::Space, second % 4 == 0 || second % 31 < 2);
        RunFrames(60);
        ASSERT_TRUE(Player::Instance());
        ASSERT_TRUE(std::isfinite(Place().x + Place().y + Hero().Rotation())) << "after " << second;
        auto ground = PhysicsManager::Instance()->GetGroundHeight(Place().x);
        ASSERT_TRUE(!ground || Place().y > *ground - 1) << "fell through after " << second;
        if (second % 20 == 0) {
            ASSERT_GT(Distance(), before + 60) << "stuck on " << Piece() << " after " << second;
            before = Distance();
        }
        if (second == 300)
            objects = CountObjects();
    }
    Input::PressKey(Key::Space, false);
    EXPECT_GT(before, 15000);
    EXPECT_LT(CountObjects(), objects + objects / 2);
}

// What is seen moves evenly, however often it is drawn: in steps that differ by less than half a pixel.
TEST_F(RideTest, TheWorldGlidesBy)
{
    Begin("test/Slope");
    RunFrames(600);
    const Camera& camera = MainCamera::Instance()->GetCamera();
    struct Case {
        const char* what;
        double frame;
        float timeScale;
        bool shifts;
    };
    for (const Case& test : {Case{"60 a second", 1.0 / 60, 1, false}, Case{"75 a second", 1.0 / 75, 1, false},
                             Case{"144 a second", 1.0 / 144, 1, false}, Case{"slowly", 1.0 / 60, 0.15f, false},
                             Case{"while the world shifts", 1.0 / 60, 1, true}}) {
        TimeScaleManager::SetTimeScale("test", test.timeScale);
        RunFrames(400, test.frame);
        Vec2 ground = Place();
        Vec2 lastHero, lastGround, heroStep, groundStep;
        float worst = 0;
        for (int i = 0; i < 60; i++) {
            if (test.shifts && i == 30) {
                Vec2 before = Location::Instance()->AccumulatedOriginOffset();
                Location::Instance()->RecentreOrigin();
                ground += Location::Instance()->AccumulatedOriginOffset() - before;
            }
            RunFrames(1, test.frame);
            Vec2 hero = camera.WorldToScreen(Vec3(Place())).XY(), place = camera.WorldToScreen(Vec3(ground)).XY();
            if (i > 1)
                worst = std::max(
                    {worst, Vec2(hero - lastHero - heroStep).Length(), Vec2(place - lastGround - groundStep).Length()});
            heroStep = hero - lastHero;
            groundStep = place - lastGround;
            lastHero = hero;
            lastGround = place;
        }
        EXPECT_LT(worst, 0.5f) << test.what;
    }
}
