// What lives on the slopes and beside them: fences, flocks, ghosts, props that answer.
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Renderer.h"
#include "player/Actor_Skier.h"
#include "player/PlayerManager.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "threats/Threat.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "world/Location.h"
#include "world/Ride.h"
#include "world/life/Flocks.h"
#include "world/life/GhostBehaviour.h"
#include "world/life/Ghosts.h"
#include "world/life/MeshSpline.h"
#include "world/life/ReactiveProps.h"
#include "world/life/RopeGuests.h"
#include "world/life/SleepingTrigger.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

// A threat that has reached everything.
class Everywhere : public Threat {
    COMPONENT(Everywhere, Threat)
public:
    bool Contains(Vec3) const override { return true; }
};
FIELDS(Everywhere)

class LifeTest : public SlopeGame {
protected:
    LifeTest() { Random::Seed(3); }

    // Inactive, so that a test can fill it.
    template <class Kind>
    static Kind& Template(const char* name)
    {
        return Object::Create(name, nullptr, false).AddComponent<Kind>();
    }
    Player& Hero(Vec2 place = {})
    {
        auto& actor = Body<Actor_Skier>("hero");
        actor.basePhysics.gravityScale = 0;
        auto& hero = actor.GetObject().AddComponent<Player>();
        return *PlayerManager::SpawnPlayer(&hero, PlayerManager::PlayerType::Human_Local, Vec3(place), {});
    }
    static Location& World()
    {
        auto& location = Template<Location>("world");
        location.GetObject().SetActive(true);
        Location::Load(&location);
        RunFrames(10);
        return *Location::Instance();
    }
    static std::vector<Ref<Object>> Spawned(Object& prefab) { return Pool::GetTable(&prefab)->ActiveObjects(); }
    static int Count(Object& prefab) { return Pool::GetTable(&prefab)->ActiveCount(); }
};

} // namespace

TEST_F(LifeTest, ASplineRunsThroughItsNodes)
{
    auto& spline = Template<Spline>("line");
    spline.nodes = {{{2, 1}, true}, {{10, 5}, false, 0, 45}, {{20, 5}, false, -45, 0}};
    auto& edge = spline.GetObject().AddComponent<EdgeCollider2D>();
    struct {
        float x, height;
    } const cases[] = {{0, 1}, {2, 1}, {10, 5}, {20, 5}, {30, 5}, {6, 3.5f}, {15, 10}};
    for (const auto& one : cases)
        EXPECT_NEAR(spline.EvaluateSpline(one.x), one.height, 0.001f) << one.x;
    // What rides on the spline rides on the same line.
    spline.GetObject().SetActive(true);
    ASSERT_EQ(edge.Points().size(), 19u);
    EXPECT_NEAR(edge.Points()[13].y, 10, 0.001f);
}

TEST_F(LifeTest, ThingsStandInARowAlongASpline)
{
    auto &cart = Template<SplineObject>("cart"), &wagon = Template<SplineObject>("wagon");
    cart.occurances = 3;
    cart.separation = {0, 0};
    wagon.separation = {5, 5};
    auto& train = Template<SplineObjectSpawner>("train");
    auto& spline = train.GetObject().AddComponent<Spline>();
    spline.nodes = {{{0, 0}, true}, {{40, 40}, true}};
    train.objects = {&cart, &wagon};
    train.initialSpawnX = {0.2f, 0.2f};
    train.GetObject().SetActive(true);
    std::map<float, Object*> places;
    for (Object* prefab : {&cart.GetObject(), &wagon.GetObject()})
        for (Object* one : Spawned(*prefab)) {
            places[one->WorldPosition().x] = prefab;
            EXPECT_NEAR(one->GetTransform().WorldEulerAngles().z, 45, 0.01f);
        }
    EXPECT_EQ(places.begin()->first, 1);
    EXPECT_GT(places.rbegin()->first, 35);
    // Each cart and wagon keeps its own distance from the one before it.
    for (auto last = places.begin(), next = std::next(last); next != places.end(); last = next++)
        EXPECT_NEAR(next->first - last->first, next->second == &wagon.GetObject() ? 5 : 1, 0.001f);

    // A cart that was given back meanwhile, and now belongs to somebody else, doesn't go with the train.
    Object* taken = Spawned(cart.GetObject())[0];
    Pool::Despawn(taken);
    RunFrames(2);
    ASSERT_EQ(Pool::Spawn(&cart.GetObject()), taken);
    train.GetObject().SetActive(false);
    RunFrames(2);
    EXPECT_EQ(Count(cart.GetObject()), 1);
    EXPECT_EQ(Count(wagon.GetObject()), 0);
}

TEST_F(LifeTest, TheThreatKnocksOutAFenceInRuns)
{
    auto& parts = Template<MeshSplineConfig>("parts");
    parts.meshes.resize(1);
    parts.meshes[0].mesh = &Content::MakeAsset<Mesh>();
    parts.meshes[0].material = &Content::MakeAsset<Material>();
    parts.meshes[0].destroyable = true;
    Object& splinters = Template<SplineObject>("splinters").GetObject();
    auto& fence = Template<MeshSpline>("fence");
    fence.config = &parts;
    fence.segmentWidth = 3;
    fence.splineNodes = {{{0, 0}, true}, {{100, 0}, true}};
    fence.destroyEffectPrefab = &splinters;
    // A skip of 0 doesn't let a segment fall twice.
    fence.destroySegmentSkip = {0, 2};
    fence.GetTransform().SetPosition({1000, 0, 5});
    fence.GetObject().SetActive(true);
    RunFrames(5);
    EXPECT_EQ(Count(splinters), 0);
    // The world shifts before the segments fall.
    fence.GetTransform().Move({-1000, 0, 0});
    WorldEvents::ShiftOrigin({-1000, 0, 0});
    Object::Create("threat").AddComponent<Everywhere>();
    RunFrames(60);
    std::vector<float> places;
    for (Object* one : Spawned(splinters))
        places.push_back(one->WorldPosition().x);
    EXPECT_GT(places.size(), 15u);
    EXPECT_LT(places.size(), 33u);
    for (size_t i = 0; i < places.size(); i++) {
        EXPECT_NEAR(std::remainder(places[i], 3), 0, 0.01f);
        EXPECT_TRUE(i == 0 ? places[i] < 7 : places[i] > places[i - 1] && places[i] < places[i - 1] + 7);
    }
}

TEST_F(LifeTest, SleepersStirAndGoWhenTheRunBegins)
{
    auto& sleeper = Template<SleepingTrigger>("goat");
    auto& snore = Object::Create("snore", &sleeper.GetObject()).AddComponent<ParticleSystem>();
    sleeper.particles = {&snore};
    sleeper.GetObject().SetActive(true);
    auto& hen = Place(Body<Actor>("hen"), {});
    RunFrames(3);
    sleeper.OnTriggerEnter(*hen.GetCollider());
    RunFrames(5);
    EXPECT_TRUE(snore.IsEmitting());
    RunFrames(8);
    EXPECT_FALSE(snore.IsEmitting());
    RunFrames(20);
    EXPECT_TRUE(snore.IsEmitting());
    Ride::PlayerSpawned.Raise(Hero());
    EXPECT_TRUE(sleeper.GetObject().IsActive());
    RunFrames(2);
    EXPECT_FALSE(sleeper.GetObject().IsActive());
}

TEST_F(LifeTest, AFlockHoldsTogetherAlsoWhenItBeginsInOnePlace)
{
    auto& bird = Template<Boid>("bird");
    auto& flock = Template<BoidSpawner>("flock");
    flock.boidPrefab = &bird;
    flock.count = 5;
    flock.spawnRadius = 0;
    flock.spawnTargetOffsetX = {-100, -100};
    flock.GetObject().SetActive(true);
    auto birds = flock.GetObject().GetComponentsInChildren<Boid>(true);
    ASSERT_EQ(birds.size(), 5u);
    for (Boid* one : birds)
        one->GetObject().SetActive(true);
    RunFrames(120);
    float before = birds[0]->GetTransform().WorldPosition().x;
    EXPECT_LT(before, -5);
    EXPECT_LT(birds[0]->Velocity().x, 0);
    Vec3 velocity = birds[0]->Velocity();
    RunFrames(600, 0);
    EXPECT_EQ(birds[0]->Velocity(), velocity) << "after a pause";
    // The flock goes on to the same place when the world shifts.
    flock.GetTransform().Move({-1000, 0, 0});
    WorldEvents::ShiftOrigin({-1000, 0, 0});
    RunFrames(60);
    EXPECT_LT(birds[0]->GetTransform().WorldPosition().x, before - 1000);
    EXPECT_LT(birds[0]->Velocity().x, 0);
}

TEST_F(LifeTest, FishStayInTheirBox)
{
    auto& school = Template<FishSchool>("school");
    school.fishPrefab = &Object::Create("fish", nullptr, false);
    school.minFishCount = school.maxFishCount = 6;
    school.GetObject().SetActive(true);
    for (int i = 0; i < 100; i++) {
        RunFrames(6);
        int shown = 0;
        for (Object* fish : school.GetObject().Children()) {
            shown += fish->IsActive();
            EXPECT_LT(std::fabs(fish->GetTransform().Position().x), school.bounds.x + 0.1f);
        }
        EXPECT_EQ(shown, 6);
    }
}

TEST_F(LifeTest, AGhostHoversHauntsAndLeavesAndOnlyPhotosShowHim)
{
    Hero({500, 20});
    auto& ghost = Template<GhostBehaviour>("ghost");
    Object& sheet = Object::Create("sheet", &ghost.GetObject());
    sheet.AddComponent<MeshRenderer>().SetSharedMaterial(&Content::MakeAsset<Material>());
    sheet.AddComponent<GhostAlpha>();
    auto& lantern = Template<GhostSpawner>("lantern");
    lantern.hazard = &lantern.GetObject().AddComponent<Hazard>();
    lantern.hazard->onHit = Hazard::OnHitBehaviour::Nothing;
    lantern.ghostPrefab = &ghost;
    lantern.spawnChance = 1;
    lantern.GetTransform().SetPosition({510, 20});
    lantern.GetObject().SetActive(true);
    int haunts = 0;
    GhostBehaviour::GhostHaunt.Add([&](GhostBehaviour&) { haunts++; });
    lantern.hazard->OnHitCallback.Raise(true);
    ASSERT_EQ(GhostBehaviour::Instances().size(), 1u);

    GhostBehaviour& living = *GhostBehaviour::Instances()[0];
    auto alpha = [&] { return living.GetComponentInChildren<MeshRenderer>()->OwnMaterial().color.a; };
    RunFrames(60 * 6);
    EXPECT_EQ(haunts, 1);
    EXPECT_EQ(alpha(), 0);
    EXPECT_LT(Distance(living.GetTransform().WorldPosition(), Vec3{510, 24, 32}), 45);
    GUIScreen_GamePhoto::BeforePhotoTaken.Raise();
    EXPECT_EQ(alpha(), 1);
    RunFrames(70);
    EXPECT_EQ(alpha(), 0);
    RunFrames(60 * 13);
    EXPECT_TRUE(GhostBehaviour::Instances().empty());
    EXPECT_EQ(haunts, 1);
}

TEST_F(LifeTest, OnlySomeCreaturesBurnWhenTheyAreSkipped)
{
    struct {
        std::vector<std::string> riders, creatures;
        bool burns;
    } const cases[] = {
        {{}, {}, true}, {{"hero"}, {"goat", "yeti"}, true}, {{"sled"}, {}, false}, {{"hero"}, {"yeti"}, false}};
    Player& hero = Hero();
    hero.category = "hero";
    for (const auto& one : cases) {
        Actor& goat = Place(Body<Actor_Skier>("goat"), {10, 0});
        auto& trigger = Object::Create("trigger", &goat.GetObject()).AddComponent<InteractionTrigger>();
        trigger.category = "goat";
        auto& rocket = Template<BurnOnBypass>("rocket");
        rocket.playerCategories = one.riders;
        rocket.interactionCategories = one.creatures;
        rocket.GetObject().SetActive(true);
        RunFrames();
        Player::BypassedMount.Raise(hero, trigger);
        EXPECT_EQ(goat.IsBurning(), one.burns);
        DestroyNow(&rocket.GetObject());
        DestroyNow(&goat.GetObject());
    }
}

TEST_F(LifeTest, IceThatHasComeLooseDoesNotStopTheHero)
{
    // What the hero would meet hangs 3 below the icicle's place.
    Pool::Spawn(Content::Load<Object>("props/ice/FallingIcicle"), {4, 3});
    Actor& actor = Hero().GetActor();
    actor.SetVelocity({30, 0});
    RunSteps(6);
    EXPECT_GT(actor.GetTransform().WorldPosition().x, 5);
    EXPECT_NEAR(actor.Velocity().x, 30, 1);
}

TEST_F(LifeTest, OnlyWhatMovesByItselfBouncesOffAVase)
{
    Object& shards = Object::Create("shards", nullptr, false);
    auto& vase = Template<BreakOnImpact>("vase");
    vase.breakEffect = &shards;
    vase.GetObject().AddComponent<CircleCollider2D>();
    vase.GetObject().AddComponent<Body2D>().SetGravityScale(0);
    Object* standing = Pool::Spawn(&vase.GetObject(), {0, 10});
    Actor& goat = Place(Body<Actor_Skier>("goat"), {0, 11.2f});
    RunSteps(5);
    EXPECT_TRUE(standing->IsActive());
    EXPECT_LT(standing->WorldPosition().y, 10);
    DestroyNow(&goat.GetObject());
    Line({{-20, 0}, {20, 0}});
    standing->GetComponent<Body2D>()->SetVelocity({0, -30});
    RunSteps(20);
    EXPECT_FALSE(standing->IsActive());
    EXPECT_EQ(Count(shards), 1);
}
