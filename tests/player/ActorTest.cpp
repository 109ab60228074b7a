// Bodies in motion: the step, contacts, obstacles that let through, and the kinds of movement.
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/sound/Mixing.h"
#include "player/Actor_Flyer.h"
#include "player/Actor_Skier.h"
#include "player/Actor_Snowball.h"
#include "player/FlamePowerup.h"
#include "player/Player.h"
#include "player/contacts/CollisionHandler.h"
#include "player/effects/ActorEffects.h"
#include "player/effects/FXWaterEffects.h"
#include "presentation/models/ModelRenderer.h"
#include "threats/obstacles/DoorTrigger.h"
#include "world/GroundLine.h"
#include "world/Terrain.h"
#include "world/life/AI.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

constexpr float Step = Time::FixedStep;

class Booster : public Component {
    COMPONENT(Booster, Component)
public:
    void Add(float& value) { value += 5; }
    void Double(float& value) { value *= 2; }
};
FIELDS(Booster)

class ActorTest : public SlopeGame {
protected:
    // Weightless: only the test moves it.
    template <class Kind>
    Kind& Floating(Vec2 position = {})
    {
        Kind& actor = Body<Kind>("floating");
        actor.basePhysics.gravityScale = 0;
        return Place(actor, position);
    }
    static Vec2 Leaning(float degrees) { return {-Sin(degrees), Cos(degrees)}; }
    // The files of a sound: "Jump" has Jump1 to Jump4.
    static std::vector<const AudioClip*> TakesOf(const char* name)
    {
        std::vector<const AudioClip*> takes;
        for (const std::string& address : Content::Addresses("sounds/"))
            if (address.starts_with(Concat("sounds/", name)) && address.ends_with(".wav") &&
                address.size() <= std::strlen(name) + std::strlen("sounds/1.wav"))
                takes.push_back(Content::Load<AudioClip>(address));
        return takes;
    }
};

TEST_F(ActorTest, AStepAppliesWritesGravityAndTheLimitOfSpeed)
{
    Actor& light = Place(Body<Actor>("light"), {0, 0});
    Actor& heavy = Place(Body<Actor>("heavy"), {50, 0});
    heavy.GetRigidbody().SetMass(2);
    light.SetVelocity({5, 0});
    EXPECT_EQ(light.Velocity().x, 5);
    light.SetVelocity({7, 0});
    light.SetVelocity(light.Velocity() + Vec2{1, 0});
    light.SetRotation(400);
    EXPECT_EQ(light.GetRigidbody().Velocity().x, 0);
    RunSteps(1);
    EXPECT_NEAR(light.GetRigidbody().Velocity().x, 8, 1e-4f);
    EXPECT_NEAR(light.Rotation(), 400, 0.01f);
    EXPECT_NEAR(light.Velocity().y, -50 * Step, 1e-4f);
    EXPECT_NEAR(heavy.Velocity().y, -25 * Step, 1e-4f);

    Actor& fast = Floating<Actor>({100, 0});
    fast.SetVelocity({300, 400});
    RunSteps(1);
    EXPECT_NEAR(fast.Velocity().x, 60, 0.01f);
    EXPECT_NEAR(fast.Velocity().y, 80, 0.01f);
    // From the pool a body comes as new.
    fast.GetObject().SetActive(false);
    fast.basePhysics.initialVelocity = {3, 0};
    fast.GetObject().SetActive(true);
    EXPECT_EQ(fast.Velocity(), Vec2(3, 0));
}

TEST_F(ActorTest, TheGroundCountsForAMomentAndNotAfterAJump)
{
    Collider2D& other = Line({{900, 0}, {901, 0}});
    Actor& actor = Floating<Actor>();
    int collided = 0;
    actor.Collided.Add([&](const Actor::ContactInfo&) { collided++; });
    Touch(actor, other, {0, 1});
    EXPECT_TRUE(actor.OnGroundRightNow());
    RunSteps(4);
    EXPECT_FALSE(actor.OnGroundRightNow());
    EXPECT_TRUE(actor.OnGround());
    RunSteps(1);
    EXPECT_FALSE(actor.OnGround());

    Touch(actor, other, {0, 1});
    actor.ApplyJumpImpulse({0, 10});
    EXPECT_FALSE(actor.OnGround());
    RunSteps(2);
    Touch(actor, other, {0, 1});
    EXPECT_FALSE(actor.OnGround());
    RunSteps(2);
    Touch(actor, other, {0, 1});
    EXPECT_TRUE(actor.OnGround());

    // A wall isn't ground.
    EXPECT_FALSE(actor.OnCeiling());
    Touch(actor, other, {-1, 0});
    EXPECT_TRUE(actor.OnCeiling());
    EXPECT_EQ(collided, 5);

    // An edge that falls away doesn't turn the ground as long as another one holds; one that rises does.
    RunSteps(1);
    Touch(actor, other, Leaning(-40));
    EXPECT_EQ(actor.LastGroundContactNormal(), Vec2(0, 1));
    Touch(actor, other, Leaning(40));
    EXPECT_EQ(actor.LastGroundContactNormal(), Leaning(40));
    RunSteps(2);
    Touch(actor, other, Leaning(-40));
    EXPECT_EQ(actor.LastGroundContactNormal(), Leaning(-40));
}

TEST_F(ActorTest, FireLaunchesAndFades)
{
    Actor& actor = Floating<Actor>();
    int burned = 0;
    actor.Burned.Add([&] { burned++; });
    actor.SetVelocity({50, -20});
    actor.Burn();
    EXPECT_EQ(actor.Velocity(), Vec2(45, 30));
    actor.Burn();
    EXPECT_NEAR(actor.basePhysics.maxSpeed, 115, 0.01f);
    RunSteps(15);
    EXPECT_NEAR(actor.basePhysics.maxSpeed, 107.5f, 0.01f);
    // The fire goes out also where somebody has become immune meanwhile.
    actor.burnSettings.immuneToBurn = true;
    RunSteps(16);
    EXPECT_EQ(actor.basePhysics.maxSpeed, 100);
    actor.Burn();
    EXPECT_FALSE(actor.IsBurning());
    EXPECT_EQ(burned, 3);
}

TEST_F(ActorTest, ABodyBelowTheGroundIsPutOnIt)
{
    Line({{-50, 10}, {50, 10}});
    Actor& actor = Floating<Actor>({0, 2});
    RunSteps(1);
    EXPECT_NEAR(actor.GetTransform().Position().y, 11.1f, 0.01f);
    EXPECT_EQ(actor.HeightAboveGround(), 0);
    actor.GetTransform().SetPosition({0, 16, 0});
    RunSteps(1);
    EXPECT_NEAR(actor.HeightAboveGround(), 5, 0.01f);
}

TEST_F(ActorTest, ObstaclesLetThroughAndAreSolidAgain)
{
    auto& obstacle = Line({{-50, 0}, {50, 0}}, "Rope").GetObject();
    obstacle.SetActive(false);
    auto& handler = obstacle.AddComponent<PassableCollisionHandler>();
    handler.maxNormalSpeed = 20;
    obstacle.SetActive(true);
    // The last one is so fast that no step ends on the line.
    for (auto [sweeps, speed] : {std::pair{false, 30.0f}, {true, 30.0f}, {true, 90.0f}}) {
        Actor& actor = Body<Actor>("actor");
        actor.basePhysics.gravityScale = 0;
        actor.basePhysics.sweepTestLayerMask = sweeps ? Layers::Mask("Rope") : LayerMask();
        Place(actor, {0, 4.4f});
        std::string log;
        actor.Collided.Add([&](const Actor::ContactInfo&) { log += "hit "; });
        actor.AbortedCollision.Add([&](const Actor::ContactInfo&) { log += "passed "; });
        // The line takes the speed that leads into it. A body that is let through gets it back.
        actor.SetVelocity({10, -speed});
        RunSteps(10);
        EXPECT_LT(actor.GetRigidbody().Position().y, -3);
        EXPECT_NEAR(Distance(actor.Velocity(), {10, -speed}), 0, 0.01f) << sweeps << speed;
        actor.GetRigidbody().SetPosition({0, 2});
        actor.SetVelocity({0, -15});
        RunSteps(10);
        EXPECT_NEAR(actor.GetRigidbody().Position().y, 1, 0.1f);
        EXPECT_EQ(log, "passed hit ");
        DestroyNow(&actor.GetObject());
    }
    // Rails are only for those who ride them.
    handler.isRail = true;
    Actor& actor = Floating<Actor>();
    EXPECT_FALSE(handler.CollisionTest(actor, {.normal = {0, 1}}));
    actor.basePhysics.collideWithRails = true;
    EXPECT_TRUE(handler.CollisionTest(actor, {.normal = {0, 1}}));
    handler.maxNormalAngle = 80;
    for (float lean : {120, -120})
        EXPECT_FALSE(handler.CollisionTest(actor, {.normal = Leaning(lean)}));
}

TEST_F(ActorTest, ObstaclesBreakWhenHitTooFastOrTooSteeply)
{
    Line({{-50, 0}, {50, 0}});
    Object& effect = Object::Create("splinters", nullptr, false);
    auto& obstacle = Line({{900, 0}, {901, 0}});
    auto& handler = obstacle.GetObject().AddComponent<BreakableCollisionHandler>();
    handler.category = "rock";
    handler.breakEffect = &effect;
    Actor& actor = Floating<Actor>();
    auto holds = [&](float speed, float lean) {
        return handler.CollisionTest(actor, {.normal = Leaning(lean), .normalSpeed = speed});
    };
    EXPECT_TRUE(holds(40, 20));
    EXPECT_FALSE(holds(60, 0));
    EXPECT_FALSE(holds(5, 40));
    // Things that hang are hit from below, and break from either side.
    EXPECT_FALSE(holds(5, 120));
    EXPECT_FALSE(holds(5, -120));
    // So does what hangs over a falling slope.
    obstacle.GetTransform().SetEulerAngles({0, 0, -20});
    EXPECT_FALSE(holds(5, 180));
    EXPECT_TRUE(holds(5, 5));
    EXPECT_FALSE(holds(5, 15)) << "steeper than it looks";
    obstacle.GetTransform().SetEulerAngles({});
    actor.basePhysics.breakOnTouchCategories = {"rock"};
    actor.basePhysics.breakOnTouchNormalAngleThreshold = 10;
    EXPECT_TRUE(holds(5, 5));
    EXPECT_FALSE(holds(5, 20));
    handler.airCollisionOnly = true;
    Touch(actor, *Object::Find("line")->GetComponent<Collider2D>(), {0, 1});
    EXPECT_TRUE(holds(60, 40));

    handler.CollisionIgnore(actor, {.position = {3, 4}, .normal = {-1, 0}});
    EXPECT_TRUE(actor.GetCollider()->IsIgnoring(obstacle));
    Object* splinters = Object::Find("splinters");
    ASSERT_TRUE(splinters);
    EXPECT_EQ(splinters->GetTransform().Position(), Vec3(3, 4, 0));
    EXPECT_NEAR(splinters->GetTransform().WorldUp().x, -1, 1e-4f);

    Object& pad = Object::Create("pad");
    pad.GetTransform().SetEulerAngles({0, 0, 90});
    pad.AddComponent<JumpPad>().OnTriggerEnter(*actor.GetCollider());
    EXPECT_NEAR(actor.Velocity().x, -10, 1e-3f);
}

TEST_F(ActorTest, OneWayObstaclesHoldFromAbove)
{
    auto& rope = Line({{-50, -20}, {50, 20}}, "Rope").GetObject();
    rope.SetActive(false);
    rope.AddComponent<PassableCollisionHandler>().oneWay = true;
    rope.SetActive(true);
    Actor& actor = Place(Body<Actor>("actor"), {-10, -8});
    std::string log;
    actor.Collided.Add([&](const Actor::ContactInfo& contact) { log += contact.normal.y > 0 ? "above " : "below "; });
    actor.SetVelocity({10, 30});
    RunSteps(35);
    EXPECT_EQ(log, "above ");
    EXPECT_TRUE(actor.OnGround());
}

TEST_F(ActorTest, AnimalsSteerByWhatTheyFeel)
{
    Object::Create("terrain").AddComponent<Terrain>();
    Line({{-500, 0}, {500, 0}});
    Line({{300, 12}, {500, 12}});
    auto fly = [&](Vec2 place, float rotation) -> Actor& {
        auto& flyer = Body<Actor_Flyer>("bird");
        flyer.basePhysics.gravityScale = 0;
        auto& mind = flyer.GetObject().AddComponent<AI_Flyer>();
        mind.whiskerLayerMask = Ground();
        mind.randomTakeOffChance = 0;
        flyer.GetTransform().SetEulerAngles({0, 0, rotation});
        Place(flyer, place);
        RunSteps(1);
        return flyer;
    };
    // The nearer the ground the more a bird pulls up; a roof ahead holds it back.
    EXPECT_NEAR(fly({0, 5}, 0).LiftInput(), Step / 0.2f, 0.01f);
    EXPECT_EQ(fly({0, 100}, 0).LiftInput(), 0);
    EXPECT_EQ(fly({400, 6}, 0).LiftInput(), 0);
    // A bird that points down too steeply is turned back at once.
    Actor& steep = fly({0, 100}, -85);
    EXPECT_EQ(steep.LiftInput(), 0.5f);
    EXPECT_GT(steep.Rotation(), -80);

    Object& wagon = Object::Create("wagon", nullptr, false);
    auto& train = wagon.AddComponent<Train>();
    Body2D& body = wagon.AddComponent<Body2D>();
    body.SetGravityScale(0);
    train.initialVelocity = {60, 0};
    wagon.SetActive(true);
    EXPECT_EQ(body.Velocity().x, 60);
    RunSteps(1);
    EXPECT_NEAR(body.Velocity().x, 40, 0.01f);
}

TEST_F(ActorTest, ModifiersAddBeforeTheyMultiply)
{
    ModifiableFloat value = 10;
    auto& booster = Object::Create("booster").AddComponent<Booster>();
    value.multiplyCallback.Add(&booster, &Booster::Double);
    value.addCallback.Add(&booster, &Booster::Add);
    value.addCallback.Add(&booster, &Booster::Add);
    EXPECT_EQ(value, 40);
    value.addCallback.Remove(&booster, &Booster::Add);
    EXPECT_EQ(value, 30);
    EXPECT_EQ(ModifiableFloat(value), 10);
    DestroyNow(&booster.GetObject());
    EXPECT_EQ(value, 10);
}

TEST_F(ActorTest, SkiersJumpOncePerPress)
{
    Collider2D& other = Line({{900, 0}, {901, 0}});
    Actor_Skier& skier = Floating<Actor_Skier>();
    auto jumpFrom = [&](Vec2 normal, Vec2 velocity) {
        RunSteps(10);
        skier.SetRotation(0);
        skier.SetVelocity(velocity);
        RunSteps(1);
        Touch(skier, other, normal);
        skier.SetLiftInput(1);
        RunSteps(1);
        return skier.Velocity() - velocity;
    };
    // A jump leads straight up from even and rising ground, along the normal where it falls away ahead.
    EXPECT_NEAR(jumpFrom({0, 1}, {50, 0}).y, 15, 0.1f);
    EXPECT_FALSE(skier.OnGround());
    EXPECT_LT(jumpFrom({0, 1}, {50, 0}).y, 3) << "still pressed";
    skier.SetLiftInput(0);
    Vec2 kick = jumpFrom(Leaning(-30), {50, 0});
    EXPECT_NEAR(kick.x, 7.5f, 0.1f);
    EXPECT_NEAR(kick.y, 13, 0.1f);
    // In the air a press does nothing, and is forgotten.
    skier.SetLiftInput(0);
    RunSteps(10);
    skier.SetLiftInput(1);
    float before = skier.Velocity().y;
    RunSteps(1);
    Touch(skier, other, {0, 1});
    RunSteps(1);
    EXPECT_NEAR(skier.Velocity().y, before, 0.1f);

    skier.Jump(0.5f, 10, 20, true);
    EXPECT_NEAR(skier.Velocity().y, 15, 0.1f);
}

// What the hero does next must not cut a sound short: he leaves the ground right after each deed, and then his body is
// changed.
TEST_F(ActorTest, EachDeedIsHeardForAsLongAsItsSoundLasts)
{
    struct {
        const char* sound;
        const char* surface;
        void (*deed)(Actor&);
    } const cases[] = {
        {"Jump", "surfaces/Snow", [](Actor& hero) { hero.Effects()->Jump(); }},
        {"JumpHard", "surfaces/Ice", [](Actor& hero) { hero.Effects()->Jump(); }},
        {"LandSnow", "surfaces/Snow",
         [](Actor& hero) {
             hero.ApplyJumpImpulse({0, 20});
             RunFrames(20);
             for (int i = 0; i < 60 && !hero.OnGround(); i++)
                 RunFrames();
             RunFrames(2);
         }},
        {"IgniteYellow", "surfaces/Snow",
         [](Actor& hero) {
             auto& flame = *Instantiate(Content::Load<FlamePowerup>("scoring/Flame"), &hero.GetObject());
             flame.Ignite(FlamePowerup::Level::Yellow);
             RunFrames(2);
             flame.Douse();
         }},
        {"Skim", "surfaces/Snow",
         [](Actor& hero) {
             auto& water = *Instantiate(Content::Load<FXWaterEffects>("effects/water/Water"), &hero.GetObject());
             water.SetActor(hero);
             hero.TouchWater({}, {0, 1}, 0.2f, 0);
             RunFrames(2);
             water.Skim({}, {0, 1});
         }},
        // Somebody inside complains over the sound of the door.
        {"DoorOpen", "surfaces/Snow",
         [](Actor&) {
             Object& cabin = *Instantiate(Content::Load<Object>("obstacles/town/Cabin"), Vec3{900, 0});
             auto& door = *cabin.GetComponentInChildren<DoorTrigger>();
             door.randomSoundChance = 1;
             door.OpenDoor();
         }},
    };
    Instantiate(Content::Load<Object>("core/SoundManager"));
    Collider2D& line = Line({{-50, 0}, {5000, 0}});
    for (auto& [name, surface, deed] : cases) {
        SCOPED_TRACE(name);
        std::vector<const AudioClip*> takes = TakesOf(name);
        line.material = Content::Load<PhysicsMaterial2D>(surface);
        auto& hero = *Instantiate(Content::Load<Object>("player/Hero"), Vec3{0, 1})->GetComponent<Actor>();
        RunFrames(60);
        float heard = 0, length = 0;
        auto listen = [&] {
            auto lock = Mixing::Get().Lock();
            for (const Voice& voice : Mixing::Get().voices)
                for (const AudioClip* take : takes)
                    if (voice.samples == take->Samples() && !voice.isEnding) {
                        heard = float(voice.position) / AudioSamples::Rate;
                        length = take->Length();
                    }
        };
        deed(hero);
        hero.ApplyJumpImpulse({0, 15});
        for (int i = 0; i < 90; i++) {
            listen();
            RunFrames();
            if (i == 6)
                hero.GetObject().SetActive(false);
        }
        EXPECT_GT(length, 0.1f);
        EXPECT_NEAR(heard, length, 0.03f);
        DestroyNow(&hero.GetObject());
    }
}

TEST_F(ActorTest, WhateverCarriesHimIsHeardOnTheGround)
{
    Instantiate(Content::Load<Object>("core/SoundManager"));
    Line({{-50, 0}, {5000, 0}}).material = Content::Load<PhysicsMaterial2D>("surfaces/Snow");
    std::vector<const AudioClip*> takes;
    for (const char* name : {"BoardSnow", "StepSnow1", "StepSnow2", "StepSnow3", "SnowballRumble"})
        takes.push_back(Content::Load<AudioClip>(Concat("sounds/", name, ".wav")));
    for (const std::string& address : Content::Addresses("player/")) {
        auto* prefab = dynamic_cast<Object*>(Content::LoadThing(address));
        // The second chance flies, and stuck in the snow he doesn't move.
        if (!prefab || !prefab->GetComponent<Player>() || address == "player/HeroSecondChance" ||
            address == "player/HeroPiledrive")
            continue;
        SCOPED_TRACE(address);
        Object& body = *Instantiate(prefab, Vec3{0, 1.02f});
        RunFrames(30);
        bool isHeard = false;
        for (int i = 0; i < 60; i++) {
            RunFrames();
            auto lock = Mixing::Get().Lock();
            for (const Voice& voice : Mixing::Get().voices)
                for (const AudioClip* take : takes)
                    isHeard |= voice.samples == take->Samples() && !voice.isEnding;
        }
        EXPECT_TRUE(isHeard);
        DestroyNow(&body);
        RunFrames(30);
    }
}

// A low step that the hero only rolls over is neither heard nor seen.
TEST_F(ActorTest, JumpsStepsAndRoofsAreHeardAndSeen)
{
    struct {
        const char* body;
        const char* surface;
        bool jumps;
        // How high the step is that the ground has at 80.
        float step;
        const char* sound;
        const char* effect;
        int count;
    } const cases[] = {
        {"player/HeroOnGoat", "surfaces/Snow", true, 0, "Jump", "SnowPush", 1},
        {"player/ReindeerTeam", "surfaces/Ice", true, 0, "JumpHard", "IcePush", 1},
        {"player/Hero", "surfaces/Sand", true, 0, "Jump", "SandPush", 1},
        {"player/Hero", "surfaces/Snow", false, 4, "LandSnow", "SnowPush", 1},
        {"player/Hero", "surfaces/Snow", false, 0.3f, "LandSnow", "SnowPush", 0},
        // He jumps against a roof of rock.
        {"player/Hero", "surfaces/Snow", true, 0, "LandRock", "RockPush", 1},
    };
    Instantiate(Content::Load<Object>("core/SoundManager"));
    for (auto& one : cases) {
        SCOPED_TRACE(Concat(one.body, " ", one.sound));
        Collider2D& ground = Line({{-50, 0}, {80, 0}, {82, one.step}, {5000, one.step}});
        ground.material = Content::Load<PhysicsMaterial2D>(one.surface);
        Collider2D& roof = Line({{5000, 5}, {-50, 5}}, "Ceiling");
        roof.material = Content::Load<PhysicsMaterial2D>("surfaces/Rock");
        roof.GetObject().SetActive(std::string_view(one.sound) == "LandRock");
        auto& actor = *Instantiate(Content::Load<Object>(one.body), Vec3{0, 1})->GetComponent<Actor>();
        RunFrames(60);
        std::vector<const AudioClip*> takes = TakesOf(one.sound);
        int heard = 0, seen = 0;
        bool wasHeard = false, wasSeen = false;
        if (one.jumps)
            actor.SetLiftInput(1);
        for (int i = 0; i < (one.jumps ? 20 : 240) && actor.GetTransform().WorldPosition().x < 83; i++) {
            RunFrames();
            auto lock = Mixing::Get().Lock();
            bool isHeard =
                std::any_of(Mixing::Get().voices.begin(), Mixing::Get().voices.end(), [&](const Voice& voice) {
                    return std::any_of(takes.begin(), takes.end(),
                                       [&](auto* take) { return voice.samples == take->Samples(); });
                });
            Object* effect = Object::Find(one.effect);
            bool isSeen = effect && effect->IsActiveInHierarchy();
            heard += isHeard && !std::exchange(wasHeard, isHeard);
            seen += isSeen && !std::exchange(wasSeen, isSeen);
        }
        EXPECT_EQ(heard, one.count);
        EXPECT_EQ(seen, one.count);
        for (Object* object : {&actor.GetObject(), &ground.GetObject(), &roof.GetObject()})
            DestroyNow(object);
        RunFrames(120);
    }
}

TEST_F(ActorTest, SkiersTurnInTheAirAndFollowTheSlope)
{
    Collider2D& other = Line({{900, 0}, {901, 0}});
    Actor_Skier& skier = Floating<Actor_Skier>();
    auto turn = [&] {
        float before = skier.Rotation();
        RunSteps(1);
        return (skier.Rotation() - before) / Step;
    };
    // In the air the skier's nose sinks until it points down.
    EXPECT_NEAR(turn(), -90, 0.1f);
    RunSteps(40);
    EXPECT_NEAR(skier.Rotation(), -91.5f, 1.6f);
    // While jump is held he turns faster and faster for half a second, and then on and on.
    skier.SetLiftInput(1);
    EXPECT_NEAR(turn(), 90 + 90 * Step / 0.5f, 0.1f);
    RunSteps(6);
    EXPECT_NEAR(turn(), 90 + 90 * 8 * Step / 0.5f, 0.1f);
    RunSteps(90);
    EXPECT_NEAR(turn(), 180, 0.1f);
    EXPECT_GT(skier.Rotation(), 360);
    // A mount never turns over, though it may have begun upside down and come round the other way.
    skier.airPhysics.maxInputRotation = 40;
    skier.SetRotation(345);
    RunSteps(60);
    EXPECT_NEAR(skier.Rotation(), 400, 7);
    skier.airPhysics.maxInputRotation = 360;
    skier.SetLiftInput(0);

    skier.groundPhysics.minSpeed = 12;
    skier.groundPhysics.suction = 100;
    skier.SetVelocity({5, 0});
    for (int i = 0; i < 12; i++) {
        Touch(skier, other, Leaning(-30));
        RunSteps(1);
        EXPECT_NEAR(skier.CurrentGroundSuction(), std::min(1.0f, float(i) * Step * 4) * 100, 0.1f);
        EXPECT_NEAR(Dot(skier.Velocity(), {Cos(30), -Sin(30)}), 12, 0.1f);
    }
    EXPECT_LT(Dot(skier.Velocity(), Leaning(-30)), -1) << "it holds him";
    for (int i = 0; i < 60; i++) {
        Touch(skier, other, Leaning(-30));
        RunSteps(1);
    }
    EXPECT_NEAR(DeltaAngle(skier.Rotation(), -25), 0, 0.1f);
    // The ground doesn't hold one who wants to jump.
    skier.SetLiftInput(1);
    for (int i = 0; i < 12; i++) {
        Touch(skier, other, Leaning(-30));
        RunSteps(1);
        EXPECT_EQ(skier.CurrentGroundSuction(), 0);
    }
}

TEST_F(ActorTest, GlidingTakesAwayOnlyTheFall)
{
    Actor_Skier& skier = Floating<Actor_Skier>();
    skier.airPhysics.minGravityRotation = 180;
    skier.SetVelocity({30, -10});
    RunSteps(1);
    EXPECT_NEAR(skier.Velocity().x, 30, 0.01f);
    EXPECT_NEAR(skier.Velocity().y, -10 + (5 + 45 * 0.3f) * Step, 0.01f);
    EXPECT_FALSE(skier.IsGliding());
    RunSteps(12);
    EXPECT_TRUE(skier.IsGliding());
    skier.SetVelocity({30, 10});
    RunSteps(1);
    EXPECT_NEAR(skier.Velocity().y, 10, 0.01f);
}

TEST_F(ActorTest, WaterIsSkimmedDivedIntoOrSplashed)
{
    struct Case {
        const char* name;
        float facing, fall, speed;
        float fallAfter, speedAfter;
        int skims;
    };
    for (const Case& one : {
             Case{"like a stone", 0, 20, 120, -20, 120, 1},
             Case{"too slow for it", 0, 20, 90, 20, 90, 0},
             Case{"nose first", -80, 20, 120, 20, 120, 0},
             Case{"flat", 0, 60, 60, 46.81f, 43.84f, 0},
         }) {
        Actor_Skier& skier = Floating<Actor_Skier>();
        skier.basePhysics.maxSpeed = 200;
        int skims = 0;
        skier.Skimmed.Add([&] { skims++; });
        skier.GetTransform().SetEulerAngles({0, 0, one.facing});
        skier.SetVelocity(Vec2{Cos(one.fall), -Sin(one.fall)} * one.speed);
        skier.TouchWater({}, {0, 1}, 0.1f, 1);
        Vec2 velocity = skier.Velocity();
        EXPECT_NEAR(velocity.Length(), one.speedAfter, 0.1f) << one.name;
        EXPECT_NEAR(std::atan2(-velocity.y, velocity.x) * RadToDeg, one.fallAfter, 0.1f) << one.name;
        EXPECT_EQ(skims, one.skims) << one.name;
        DestroyNow(&skier.GetObject());
    }
    // The deeper he is in it, the more the water lifts him.
    auto lift = [&](float depth) {
        Actor_Skier& skier = Floating<Actor_Skier>();
        skier.TouchWater({}, {0, 1}, depth, 0);
        RunSteps(1);
        float speed = skier.Velocity().y;
        DestroyNow(&skier.GetObject());
        return speed;
    };
    EXPECT_GT(lift(0.2f), 0);
    EXPECT_GT(lift(0.8f), lift(0.2f) * 2);
    // Deep in the water a skier rises, no faster than water lifts.
    Actor_Skier& skier = Floating<Actor_Skier>();
    for (int i = 0; i < 60; i++) {
        skier.TouchWater({}, {0, 1}, 2, 0);
        RunSteps(1);
        EXPECT_LT(skier.Velocity().y, 20.01f);
    }
    EXPECT_GT(skier.Velocity().y, 10);
}

TEST_F(ActorTest, FlyersSinkWithoutInputAndAreLiftedByUpdrafts)
{
    struct Case {
        float speed, input, turn;
    };
    for (Case one : {Case{0, 0, -90}, Case{0, 1, 0}, Case{100, 0, -30}, Case{100, 1, 150}}) {
        Actor_Flyer& flyer = Floating<Actor_Flyer>();
        flyer.SetThrottleInput(0);
        flyer.SetVelocity({one.speed, 0});
        RunSteps(1);
        flyer.SetRotation(0);
        RunSteps(1);
        flyer.GetRigidbody().SetRotation(0);
        flyer.SetLiftInput(one.input);
        RunSteps(1);
        EXPECT_NEAR(flyer.Rotation() / Step, one.turn, 1) << one.speed << " " << one.input;
        DestroyNow(&flyer.GetObject());
    }
    // A flyer without a speed of its own hovers in its place.
    Actor_Flyer& hovering = Floating<Actor_Flyer>();
    hovering.basePhysics.maxSpeed = 0;
    RunSteps(2);
    EXPECT_EQ(hovering.Velocity(), Vec2());
    Actor_Flyer& flyer = Floating<Actor_Flyer>();
    flyer.acceleration = 0;
    flyer.SetUpdraftSpeed(20);
    RunSteps(1);
    float lifted = flyer.Velocity().y;
    EXPECT_NEAR(lifted, 100 * Step, 0.1f);
    RunSteps(1);
    EXPECT_LT(flyer.Velocity().y, lifted);
}

TEST_F(ActorTest, SnowballsGrowOnTheGround)
{
    Line({{-100, 0}, {400, 0}});
    Actor_Snowball& ball = Body<Actor_Snowball>("ball");
    ball.scaleNode = &Object::Create("model", &ball.GetObject()).GetTransform();
    Place(ball, {0, 1.02f});
    std::vector<float> grown;
    Actor_Snowball::Grown.Add([&](Actor_Snowball&, float percent) { grown.push_back(percent); });
    RunSteps(33);
    ASSERT_FALSE(grown.empty());
    EXPECT_NEAR(grown.back(), 0.5f, 0.05f);
    RunSteps(60);
    EXPECT_EQ(grown.back(), 1);
    EXPECT_EQ(ball.scaleNode->Scale().x, 2);
    size_t count = grown.size();
    ball.SetLiftInput(1);
    RunSteps(3);
    EXPECT_GT(ball.Velocity().y, 5);
    EXPECT_EQ(grown.size(), count);
}

TEST_F(ActorTest, HeightsAreAskedInTheRidersLaneOrInAnyDepth)
{
    Line({{0, 0}, {100, 0}});
    Line({{0, 20}, {100, 20}}, "Ground", 3);
    Line({{0, 50}, {100, 50}}, "Ceiling");
    Line({{80, 60}, {100, 60}}, "Ceiling");
    PhysicsManager& physics = *PhysicsManager::Instance();
    float height = 77;
    Vec2 normal;
    EXPECT_FALSE(physics.GetGroundHeight(-5));
    EXPECT_NEAR(physics.GetGroundHeight(5).value(), 0, 1e-3f);
    EXPECT_NEAR(physics.GetGroundHeightBelow({5, 30}).value(), 20, 1e-3f);
    EXPECT_TRUE(physics.GetGroundHeightAndNormal(5, height, normal));
    EXPECT_NEAR(height, 20, 1e-3f);
    EXPECT_GT(normal.y, 0.99f);
    EXPECT_NEAR(physics.GetLowestDynamicHeight(5).value(), 0, 1e-3f);
    EXPECT_TRUE(physics.IsPointInCave({5, 10}));
    EXPECT_FALSE(physics.IsPointInCave({5, 55}));
    EXPECT_FALSE(physics.IsPointAboveCave({5, 10, 0}));
    EXPECT_TRUE(physics.IsPointAboveCave({90, 10, 0}));
}

// Above the mouth of a cave the hero may fly into the rock: he comes out of it below, and nobody gets into it from
// there.
TEST_F(ActorTest, RoofsAreSolidOnlyFromBelow)
{
    Object& roof = Object::Create("roof", nullptr, false);
    roof.SetLayer(Layers::Number("Ceiling"));
    auto& line = roof.AddComponent<GroundLine>();
    line.side = GroundLine::Side::Above;
    line.nodes = {{-50, 10}, {50, -17}};
    roof.SetActive(true);
    Actor& inRock = Place(Body<Actor>("inRock"), {-40, 15});
    Actor& inCave = Place(Body<Actor>("inCave"), {-20, -5});
    inRock.SetVelocity({30, 0});
    inCave.SetVelocity({30, 40});
    for (int step = 0; step < 40; step++) {
        RunSteps(1);
        Vec2 place = inCave.GetRigidbody().Position();
        ASSERT_LT(place.y, line.HeightAt(place.x));
    }
    Vec2 place = inRock.GetRigidbody().Position();
    EXPECT_LT(place.y, line.HeightAt(place.x) - 1);
    EXPECT_NEAR(inRock.Velocity().x, 30, 0.1f);
}

// The figure jumps with the press, the body with the next step, and by then the ground may be gone.
TEST_F(ActorTest, AHeroWhoIsSeenToJumpDoes)
{
    Line({{-50, 0}, {10, 0}});
    for (int late = 0; late < 60; late++) {
        Object* spawned = Pool::Spawn(Content::Load<Object>("player/Hero"), Vec3{0, 1});
        auto& hero = *spawned->GetComponent<Actor_Skier>();
        hero.SetVelocity({30, 0});
        while (hero.GetRigidbody().Position().x < 9)
            RunFrames(1, 1.0 / 240);
        RunFrames(late, 1.0 / 240);
        int jumps = 0;
        hero.Jumped.Add([&] { jumps++; });
        bool wasShownOnGround = hero.model->GetBool("on_ground");
        hero.SetLiftInput(1);
        bool isSeen = wasShownOnGround && !hero.model->GetBool("on_ground");
        RunFrames(8, 1.0 / 240);
        EXPECT_EQ(isSeen, jumps == 1) << late;
        Pool::Despawn(spawned);
        RunFrames();
    }
}

TEST_F(ActorTest, TheGroundBelowIsShiftedWithTheWorld)
{
    Line({{-50, 0}, {5000, 0}});
    auto& actor = *Pool::Spawn(&Body<Actor>("actor"), Vec3{7, 1});
    RunFrames(10);
    WorldEvents::ShiftOrigin({-9000, 300, 0});
    EXPECT_NEAR(Distance(actor.LastGroundRaycastResult().point, {-8993, 300}), 0, 0.1f);
    EXPECT_NEAR(Distance(actor.LastGroundContactPosition(), {-8993, 300}), 0, 0.1f);
}

} // namespace
