// Bodies that hold the hero until something lets him go: ice, sleep, a snowball, and the flight out of the snow.
#include "core/AssetManager.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Content.h"
#include "player/Actor_Snowball.h"
#include "player/PlayerManager.h"
#include "player/Player_Frozen.h"
#include "player/Player_SecondChance.h"
#include "player/Player_Snowball.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/effects/FXTrail.h"
#include "ui/missions/Mission_Escape.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

class BodiesTest : public SlopeGame {
protected:
    BodiesTest()
    {
        Object::Create("AssetManager").AddComponent<AssetManager>();
        Object::Create("TimeScaleManager").AddComponent<TimeScaleManager>();
        mission = &Object::Create("mission").AddComponent<Mission_Escape>();
        mission->location = {"test/Place"};
        mission->OnInstantiated();
        auto& reference = Object::Create("reference", nullptr, false).AddComponent<PlayerReference>();
        reference.playerPrefab = &Template<Player_Skier>("hero");
        mission->playerReference = &reference;
        Line({{-100, 0}, {3000, 0}});
    }
    template <class Kind, class Movement = Actor_Skier>
    Kind& Template(const char* name)
    {
        Kind& player = Body<Movement>(name).GetObject().template AddComponent<Kind>();
        player.category = name;
        player.invulnerabilitySettings.initialInvulnerabilityTime = 0;
        return player;
    }
    template <class Kind>
    static Kind& Spawn(Kind& prefab, Vec2 velocity = {})
    {
        Player* player = PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, {0, 1.02f, 0}, {});
        player->GetActor().SetVelocity(velocity);
        return *player->As<Kind>();
    }
    static std::string NameOfNow() { return Player::Instance() ? Player::Instance()->Name() : "nobody"; }
    static Object& Effect() { return Object::Create("shards", nullptr, false); }
    // Seconds until the hero is himself again, or -1.
    static float FreeAfter(float most)
    {
        for (int step = 0; float(step) * Time::FixedStep < most; step++) {
            if (NameOfNow() == "hero")
                return float(step) * Time::FixedStep;
            RunFrames(2);
        }
        return -1;
    }

    Mission_Escape* mission;
};

} // namespace

TEST_F(BodiesTest, IceBreaksByItselfByTapsByHitsAndByFire)
{
    auto& frozen = Template<Player_Frozen>("frozen");
    frozen.freezeTime = 2;
    frozen.breakOutEffect = &Effect();
    struct Way {
        const char* name;
        std::function<void(Player&)> act;
        float atLeast, atMost;
    };
    const Way ways[] = {
        {"time", [](Player&) {}, 1.9f, 2.1f},
        {"hit", [](Player& player) { player.TakeDamage(Player::NoDamageFlags); }, 0, 0.01f},
        {"fire", [](Player& player) { EXPECT_TRUE(player.Ignite()); }, 0, 0.01f},
    };
    int freed = 0;
    Player_Frozen::OnPlayerBreakOut.Add([&](Player& player) {
        freed++;
        EXPECT_EQ(player.Name(), "hero");
        EXPECT_EQ(player.LiftInput(), 1);
    });
    for (const Way& way : ways) {
        SCOPED_TRACE(way.name);
        Player& body = Spawn(frozen, {30, 0});
        EXPECT_TRUE(body.IsFrozen());
        way.act(body);
        float seconds = FreeAfter(3);
        EXPECT_GE(seconds, way.atLeast);
        EXPECT_LE(seconds, way.atMost);
        EXPECT_GT(Player::Instance()->GetActor().Velocity().x, 30);
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
        RunFrames(2);
    }
    EXPECT_EQ(freed, 3);

    // Only new presses count, and one in 0.2 s at most: each takes 0.1 s off.
    Spawn(frozen);
    float seconds = 0;
    for (int step = 0; NameOfNow() == "frozen" && step < 100; step++, seconds += Time::FixedStep) {
        Player::Instance()->SetLiftInput(step % 2 == 0 ? 1 : 0);
        if (NameOfNow() == "frozen")
            RunFrames(2);
    }
    EXPECT_NEAR(seconds, 2 / 1.5f, 0.15f);
}

TEST_F(BodiesTest, WithoutAHeroToBecomeNobodyLosesHisRiders)
{
    mission->playerReference = nullptr;
    auto& frozen = Template<Player_Frozen>("frozen");
    frozen.freezeTime = 0.1f;
    frozen.breakOutEffect = &Effect();
    AttachmentSeat seat;
    auto& node = Object::Create("back", &frozen.GetObject()).AddComponent<AttachNode>();
    node.allowedCategories = {"penguin"};
    seat.nodes = {&node};
    frozen.attachmentSettings.seats = {seat};
    auto& penguin = Object::Create("penguin", nullptr, false).AddComponent<Attachment>();
    penguin.attachmentCategory = "penguin";
    Player& body = Spawn(frozen);
    ASSERT_TRUE(body.TryAttach(penguin, Player::Arrival::ComesAlong));
    RunFrames(30);
    EXPECT_EQ(NameOfNow(), "frozen");
    EXPECT_EQ(body.GetAttachmentCount(), 1);
    EXPECT_EQ(TakeErrors(), "No player attachment\nNo default player template: mission\n");
}

// A mount nods and rears by itself, which turns nobody over.
TEST_F(BodiesTest, RearingOnAWaveThrowsNobodyOff)
{
    auto& yeti = *Content::Load<Object>("player/HeroOnYeti")->GetComponent<Player_Skier>();
    Player_Skier& rider = Spawn(yeti, {60, -20});
    // Until the hero can be hurt.
    RunFrames(70);
    ASSERT_EQ(Player::Instance(), &rider);
    rider.GetTransform().SetWorldRotation(Quat::Euler(0, 0, 40));
    constexpr float slope = -12;
    rider.OnPreEnterWater({}, {-Sin(slope), Cos(slope)});
    EXPECT_EQ(Player::Instance(), &rider);
}

TEST_F(BodiesTest, NobodyIsGivenAFlipForAFall)
{
    int flips = 0;
    Player::Backflipped.Add([&](Player&) { flips++; });
    Player& fallen = Spawn(*Content::Load<Object>("player/HeroTumble")->GetComponent<Player>(), {5, -10});
    fallen.GetTransform().SetWorldPose({0, 4, 0}, Quat::Euler(0, 0, 220));
    RunFrames(60);
    EXPECT_TRUE(fallen.GetActor().OnGround());
    EXPECT_EQ(flips, 0);
}

TEST_F(BodiesTest, OnlyABumpWakesTheSleeper)
{
    auto& asleep = Template<Player_Sleeping>("asleep");
    asleep.delayBeforeWake = 0.1f;
    asleep.breakOutEffect = &Effect();
    Player& body = Spawn(asleep, {20, 0});
    EXPECT_EQ(FreeAfter(2), -1);
    body.TakeDamage(Player::NoDamageFlags);
    EXPECT_EQ(NameOfNow(), "hero");
}

TEST_F(BodiesTest, SnowballsBurstByAgeSlownessAndWhatTheyPass)
{
    auto& ball = Template<Player_Snowball, Actor_Snowball>("snowball");
    ball.breakSettings.lifeTime = 3;
    ball.breakSettings.breakOnPassCategories = {"hut"};
    ball.breakSettings.breakOnPassRadius = 1.5f;
    auto& movement = static_cast<Actor_Snowball&>(ball.GetActor());
    movement.scaleNode = &Object::Create("scale", &ball.GetObject()).GetTransform();
    int collisions = 0;
    Player_Snowball::BreakOnCollision.Add([&](Player_Snowball&) { collisions++; });

    Spawn(ball, {30, 0});
    EXPECT_NEAR(FreeAfter(5), 3, 0.1f);
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);

    movement.groundAcceleration = 0;
    Spawn(ball, {5, 0});
    EXPECT_NEAR(FreeAfter(5), ball.breakSettings.minLifeTime, 0.1f);
    EXPECT_EQ(collisions, 0);
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);

    auto& hut = Object::Create("hut", nullptr, false).AddComponent<InteractionTrigger>();
    hut.category = "hut";
    Player& rolling = Spawn(ball, {30, 0});
    InteractionTrigger::Passed.Raise(hut, rolling);
    EXPECT_EQ(NameOfNow(), "snowball") << "still small";
    static_cast<Actor_Snowball&>(rolling.GetActor()).Grow(0.6f);
    InteractionTrigger::Passed.Raise(hut, rolling);
    EXPECT_EQ(NameOfNow(), "hero");
    EXPECT_EQ(collisions, 1);
}

TEST_F(BodiesTest, ASnowballMarksOnlyTheGroundAndThrowsItUpWhereItLands)
{
    Line({{-100, 1}, {3000, 1}}).material = Content::Load<PhysicsMaterial2D>("surfaces/Snow");
    Player& ball = Spawn(*Content::Load<Object>("player/HeroSnowball")->GetComponent<Player>(), {30, 0});
    ball.GetTransform().SetWorldPosition({0, 2.02f, 0});
    const Object& furrow = ball.GetObject().GetComponentInChildren<FXTrail>()->GetObject();
    // Twice, as the ball rolls on where it has landed.
    for (int jump = 0; jump < 2; jump++) {
        RunFrames(60);
        EXPECT_TRUE(furrow.IsActive());
        EXPECT_FALSE(Object::Find("SnowLanding"));
        ball.SetLiftInput(1);
        RunFrames(30);
        EXPECT_FALSE(furrow.IsActive());
        ball.SetLiftInput(0);
        for (int i = 0; i < 60 && !ball.GetActor().OnGround(); i++)
            RunFrames();
        RunFrames(2);
        EXPECT_TRUE(furrow.IsActive());
        EXPECT_TRUE(Object::Find("SnowLanding"));
    }
}

TEST_F(BodiesTest, WhateverCarriesHimThroughAHoleInTheIceSplashes)
{
    for (const char* address : {"player/Hero", "player/HeroOnGoat", "player/HeroSnowball"}) {
        SCOPED_TRACE(address);
        // The pool lies so low that it only just freezes him.
        Object& pool = *Instantiate(Content::Load<Object>("props/ice/Pool"), Vec3{50, -0.2f, 0});
        pool.GetTransform().SetScale({0.45f, 0.5f, 1});
        Spawn(*Content::Load<Object>(address)->GetComponent<Player>(), {30, 0});
        bool splashes = false;
        for (int i = 0; i < 90; i++) {
            RunFrames();
            splashes |= Object::Find("PoolSplash") != nullptr;
        }
        EXPECT_TRUE(splashes);
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
        DestroyNow(&pool);
        RunFrames(90);
    }
}

TEST_F(BodiesTest, TheSecondChanceFliesAboveTheGroundAndLetsGoInTime)
{
    auto& flight = Template<Player_SecondChance, Actor>("flight");
    flight.lifetime = 4;
    flight.timeTransitionDuration = 1;
    flight.rotationPivot = &Object::Create("tilt", &flight.GetObject());
    // Time was slowed for the fall, which ends before the first step of the flight.
    TimeScaleManager::SetTimeScale("fall", 0);
    Player_SecondChance& body = Spawn(flight, {10, 0});
    TimeScaleManager::SetTimeScale("fall", 1);
    EXPECT_NEAR(Time::Scale(), 0.15f, 0.01f);
    RunFrames(30);
    EXPECT_GT(Time::Scale(), 0.4f);
    RunFrames(40);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FALSE(body.Ignite(FlamePowerup::Level::Blue));
    EXPECT_FALSE(body.CanDieByAvalanche());
    // Without terrain the ground counts that lies below him.
    body.SetLiftInput(0);
    RunFrames(90);
    EXPECT_NEAR(body.GetTransform().WorldPosition().y, flight.targetHeightAboveGround, 3);
    float low = body.GetTransform().WorldPosition().y;
    body.SetLiftInput(1);
    RunFrames(60);
    EXPECT_GT(body.GetTransform().WorldPosition().y, low + 5);
    EXPECT_GE(FreeAfter(3), 0);
    auto tilt = [&] { return std::fabs(DeltaAngle(0, body.rotationPivot->GetTransform().EulerAngles().z)); };
    EXPECT_GT(tilt(), 5);
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    RunFrames();

    TimeScaleManager::SetTimeScale("fall", 0.2f);
    EXPECT_EQ(&Spawn(flight), &body);
    EXPECT_EQ(tilt(), 0) << "the next one begins upright";
    TimeScaleManager::SetTimeScale("fall", 1);
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    EXPECT_EQ(Time::Scale(), 1) << "a flight that ends early leaves no slow motion";
}
