// What stands along a slope that is known: plain ground but for a gap from 40 to 60.
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/content/Layers.h"
#include "presentation/camera/MainCamera.h"
#include "world/GroundLine.h"
#include "world/Location.h"
#include "world/SpawnParams.h"
#include "world/Terrain.h"
#include "world/TerrainChunk.h"
#include "world/life/ReactiveProps.h"
#include "world/placement/PropRows.h"
#include "world/placement/RandomChoice.h"
#include "world/placement/RandomLook.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class SpawnTest : public TestGame {
protected:
    using Flags = SpawnManager::SpawnFlags;

    SpawnTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunFrames(90);
        auto& settings = Location::Instance()->spawnSettings;
        settings.initialChunkSet = Content::Load<TerrainChunkSet>("test/spawn/Slope");
        settings.lessonChunkSet = nullptr;
        settings.spawnParams.clear();
        settings.npcSpawnParams.clear();
        settings.cloudSpawnParams.clear();
        settings.initialQueuedSpawns.clear();
        settings.npcTitleSpawnParams.clear();
        Spawner().spawnDistance = 300;
    }

    static Object& Template(const std::string& name) { return Object::Create(name, nullptr, false); }
    // A thing that stands as often as it may, 20 apart.
    static SpawnParams& Params(const std::string& name)
    {
        auto& params = Template(name + "s").AddComponent<SpawnParams>();
        params.prefabs = {&Template(name)};
        params.minSlope = 0;
        params.minSeparation = params.maxSeparation = 20;
        params.maxActiveSpawns = 100;
        return params;
    }
    static SpawnManager& Spawner() { return *SpawnManager::GetInstance(SpawnLayer::Game); }
    static void Begin(std::vector<Ref<SpawnParams>> params)
    {
        Location::Instance()->spawnSettings.spawnParams = std::move(params);
        Location::Instance()->Reload();
    }
    // Metres of the run at which things of this name stand, from the start on.
    static std::vector<int> Places(const std::string& name)
    {
        std::vector<int> places;
        for (Object* one : Spawner().GetTransform().Find("Game")->GetObject().Children()) {
            float place = one->WorldPosition().x - Location::Instance()->AccumulatedOriginOffset().x;
            if (one->Name() == name && place >= 0)
                places.push_back(int(std::lround(place)));
        }
        std::sort(places.begin(), places.end());
        return places;
    }
};

} // namespace

TEST_F(SpawnTest, EachEntryKeepsItsRules)
{
    struct Case {
        const char* rule;
        void (*set)(SpawnParams&);
        std::vector<int> first;
    };
    const Case cases[] = {
        {"from a distance on", [](SpawnParams& p) { p.requiredDistance = 70; }, {70, 90, 110}},
        {"up to a distance",
         [](SpawnParams& p) {
             p.requiredDistance = 62;
             p.checkMaxDistance = true;
             p.maxDistance = 90;
         },
         {62, 82}},
        {"too steep for this ground", [](SpawnParams& p) { p.minSlope = 10; }, {}},
        {"so many at once",
         [](SpawnParams& p) {
             p.requiredDistance = 70;
             p.maxActiveSpawns = 2;
         },
         {70, 90}},
        {"not on its black list",
         [](SpawnParams& p) {
             p.blackListCurves = {"first", "gap"};
         },
         {100, 120, 140}},
        {"nor soon before it",
         [](SpawnParams& p) {
             p.requiredDistance = 1;
             p.checkMaxDistance = true;
             p.maxDistance = 120;
             p.blackListCurves = {"plain"};
             p.blackListCurveDistance = 30;
         },
         {1, 21, 60}},
        {"only on its white list", [](SpawnParams& p) { p.whiteListCurves = {"gap"}; }, {0, 20, 40}},
        {"in groups, side by side",
         [](SpawnParams& p) {
             p.requiredDistance = 70;
             p.groupable = true;
             p.groupChance = 1;
         },
         {70, 74, 78}},
        {"where the ground goes on",
         [](SpawnParams& p) {
             p.requiredDistance = 20;
             p.rightClearance = 12;
             p.checkHeightDelta = true;
         },
         {20, 60, 80}},
    };
    for (const Case& one : cases) {
        SpawnParams& params = Params("Stone");
        one.set(params);
        Begin({&params});
        RunFrames(10);
        std::vector<int> places = Places("Stone");
        if (places.size() > 3)
            places.resize(3);
        EXPECT_EQ(places, one.first) << one.rule;
    }
}

TEST_F(SpawnTest, WhatWaitsForItsPlaceGetsIt)
{
    SpawnParams &stone = Params("Stone"), &sign = Params("Sign"), &seed = Params("Seed");
    stone.minSeparation = stone.maxSeparation = 1;
    sign.leftClearance = 10;
    auto& more = seed.prefabs[0]->AddComponent<SpawnSeed>();
    more.spawnParams = &Params("Sprout");
    more.spawnParams->minSeparation = more.spawnParams->maxSeparation = 5;
    more.count = 3;
    Begin({&stone});
    int told = 0;
    Spawner().QueueSpawn(sign, Flags::None, 90, [&](Object& spawned) { told += spawned.Name() == "Sign"; });
    // The seed queues its sprouts while it leaves the queue itself.
    Spawner().QueueSpawn(seed, Flags::None, 110);
    Spawner().AddSpawnAvoidance({70, 0}, {75.5f, 0});
    RunFrames(10);
    EXPECT_EQ(Places("Sign"), std::vector{90});
    EXPECT_EQ(told, 1);
    // Due at 110, the seed stands at the next place that the stones leave free.
    EXPECT_EQ(Places("Seed"), std::vector{111});
    EXPECT_EQ(Places("Sprout").size(), 3u);
    for (int place : Places("Stone"))
        EXPECT_FALSE((place >= 70 && place < 77) || (place >= 80 && place <= 91)) << place;
    EXPECT_GT(Places("Stone").size(), 10u);
}

TEST_F(SpawnTest, SignsOfMetresStandWhereTheySayAmongHutsAndOnFreeGround)
{
    SpawnParams& hut = Params("Hut");
    hut.minSeparation = hut.maxSeparation = 0;
    hut.rightClearance = 46;
    SpawnParams& sign = *Location::Instance()->spawnSettings.distanceMarkerSpawnParams;
    for (bool hasSigns : {false, true}) {
        Begin({});
        for (int i = 0; i < 3; i++)
            Spawner().QueueSpawn(hut, Flags::None, 70);
        Spawner().AddSpawnAvoidance({95, 0}, {105, 0});
        Spawner().AddSpawnAvoidance({230, 0}, {250, 0});
        for (int place : {100, 170, 240})
            if (hasSigns)
                Spawner().QueueSpawn(sign, Flags::None, place);
        RunFrames(10);
        EXPECT_EQ(Places("Hut"), (std::vector{70, 118, 166}));
    }
    EXPECT_EQ(Places("DistanceSign"), (std::vector{100, 170, 240}));
}

TEST_F(SpawnTest, BesideTheWayTheShoreCarriesWhatStandsThere)
{
    auto& ground = *Content::Load<Object>("test/spawn/Ground")->GetComponent<GroundLine>();
    ground.nearDepth = 2;
    ground.farDepth = 16;
    // 3 below the way at 110.
    ground.seaLevel = -4;
    SpawnParams &pine = Params("Pine"), &hare = Params("Hare");
    pine.depthOffset = {7, 7};
    pine.requiredDistance = hare.requiredDistance = 110;
    pine.maxActiveSpawns = hare.maxActiveSpawns = 1;
    for (auto [params, sunk] : {std::pair{&pine, 2.2f}, std::pair{&hare, 0.0f}}) {
        Begin({params});
        RunFrames(10);
        Object* one = Pool::GetTable(params->prefabs[0])->ActiveObjects().at(0);
        float x = one->WorldPosition().x;
        EXPECT_NEAR(one->WorldPosition().y, *PhysicsManager::Instance()->GetGroundHeight(x) - sunk, 0.01f);
    }
}

TEST_F(SpawnTest, ARunsThingsComeAgainWithItsChanceAndShiftWithTheWorld)
{
    SpawnParams& stone = Params("Stone");
    stone.maxSeparation = 60;
    stone.cullBehindDistance = 1000;
    // How far the view reaches sways: neither the first stone nor the last may depend on it.
    stone.requiredDistance = 20;
    stone.maxActiveSpawns = 5;
    Begin({&stone});
    RunFrames(10);
    std::vector<int> places = Places("Stone");
    ASSERT_GT(places.size(), 3u);
    Random::Value();
    Begin({&stone});
    Random::Value();
    RunFrames(10);
    EXPECT_EQ(Places("Stone"), places);

    MainCamera::Instance()->GetTransform().Move({30, 0, 0});
    Location::Instance()->RecentreOrigin();
    EXPECT_EQ(Places("Stone"), places);
    // Nothing is placed twice, and what lies before the start of the slope or behind its end is taken back.
    RunFrames(10);
    EXPECT_EQ(Places("Stone"), places);
    Object* lost = Spawner().ManualSpawn(stone, {9000, 0}, {}, Flags::IgnoreAll);
    RunFrames(4);
    EXPECT_FALSE(lost->IsActive());
}

TEST_F(SpawnTest, ThingsFromThePoolChooseAnew)
{
    Object& grove = Template("Grove");
    Object& fir = Object::Create("Fir", &grove);
    fir.AddComponent<RandomObject>().linkedObjects = {&Object::Create("Snow", &grove)};
    Object& turned = Object::Create("Turned", &grove);
    turned.GetTransform().SetEulerAngles({0, 90, 0});
    auto& rotation = turned.AddComponent<RandomRotation>();
    rotation.minRotation = rotation.maxRotation = 10;
    auto& kinds = Object::Create("Kinds", &grove).AddComponent<RandomChild>();
    for (float weight : {1, 1, 2})
        kinds.chanceOverrides.push_back({&Object::Create(Concat("Kind", weight), &kinds.GetObject()), weight, {}});

    int firs = 0;
    std::vector<int> chosen(3);
    for (int i = 0; i < 400; i++) {
        Object* spawned = Pool::Spawn(&grove);
        bool hasFir = spawned->GetTransform().Find("Fir")->GetObject().IsActive();
        EXPECT_EQ(spawned->GetTransform().Find("Snow")->GetObject().IsActive(), hasFir);
        firs += hasFir;
        EXPECT_NEAR(spawned->GetTransform().Find("Turned")->EulerAngles().y, 100, 0.01f);
        for (size_t kind = 0; kind < 3; kind++)
            chosen[kind] += spawned->GetTransform().Find("Kinds")->GetObject().Children()[kind]->IsActive();
        Pool::Despawn(spawned);
        RunFrames();
    }
    EXPECT_NEAR(firs, 200, 60);
    EXPECT_EQ(chosen[0] + chosen[1] + chosen[2], 400);
    EXPECT_NEAR(chosen[2], 200, 60);
}

TEST_F(SpawnTest, ThingsTakeBackOnlyWhatTheyHaveBrought)
{
    Object& bird = Template("Bird");
    Object& nest = Template("Nest");
    nest.AddComponent<RandomPrefab>().prefabs = {&bird};
    Object* home = Pool::Spawn(&nest);
    Object* first = Pool::GetTable(&bird)->ActiveObjects().at(0);
    // Somebody else gives the bird back, and another one gets it.
    Pool::Despawn(first);
    RunFrames();
    ASSERT_EQ(Pool::Spawn(&bird), first);
    Pool::Despawn(home);
    EXPECT_TRUE(first->IsActive());

    // The rules refuse the rare thing; the common one comes, and goes with its spawner.
    SpawnParams &rare = Params("Rare"), &common = Params("Common");
    rare.maxActiveSpawns = 0;
    Object& place = Template("Place");
    place.AddComponent<RandomSpawner>().items = {{&rare, 5}, {&common, 1}};
    Begin({});
    RunFrames(4);
    Object* spawner = Pool::Spawn(&place, {20, 0});
    EXPECT_EQ(Places("Common"), std::vector{20});
    Pool::Despawn(spawner);
    EXPECT_EQ(Places("Common"), std::vector<int>{});
}

TEST_F(SpawnTest, WhatIsBroughtCanStandOnTheGround)
{
    Object& bird = Template("Bird");
    auto& nest = Template("Nest").AddComponent<RandomPrefab>();
    nest.prefabs = {&bird};
    nest.onGround = true;
    Begin({});
    RunFrames(4);
    Pool::Spawn(&nest.GetObject(), {20, 30});
    float ground = PhysicsManager::Instance()->GetGroundHeight(20).value();
    EXPECT_NEAR(Pool::GetTable(&bird)->ActiveObjects().at(0)->WorldPosition().y, ground, 0.01f);
}

TEST_F(SpawnTest, ARowStaysWhenItsSpawnerGoes)
{
    SpawnParams& coin = Params("Coin");
    auto& row = Template("Row").AddComponent<TrajectorySpawner>();
    row.spawnParams = &coin;
    row.randomChance = 1;
    Begin({});
    RunFrames(4);
    Object* spawner = Pool::Spawn(&row.GetObject(), {20, 0});
    EXPECT_EQ(Places("Coin"), (std::vector{20, 24, 28}));
    Pool::Despawn(spawner);
    EXPECT_EQ(Places("Coin").size(), 3u);
}

TEST_F(SpawnTest, NothingBuriedLooksOutOfACliff)
{
    Object& piece = Object::Create("Piece", nullptr, false);
    piece.AddComponent<GroundLine>().nodes = {{0, 0}, {50, 0}, {52, -12}, {100, -12}};
    PropRows::Row shells;
    shells.prefabs = {&Template("Shells")};
    shells.buriedWidth = 16;
    piece.AddComponent<PropRows>().rows = {shells};
    piece.SetActive(true);
    std::vector<int> places;
    for (Object* one : piece.GetTransform().Find("Rows")->GetObject().Children())
        places.push_back(int(std::lround(one->WorldPosition().x)));
    EXPECT_EQ(places, (std::vector{0, 10, 20, 30, 40, 60, 70, 80, 90, 100}));
}

TEST_F(SpawnTest, WhatGrowsKeepsAwayFromEdgesHousesAndWater)
{
    Object& piece = Object::Create("Piece", nullptr, false);
    piece.AddComponent<GroundLine>().nodes = {{0, 0},    {50, 0},    {52, -12}, {100, -12}, {102, -8},
                                              {120, -8}, {125, -10}, {130, -8}, {150, -8}};
    Mesh walls;
    walls.bounds = {{-6, 0, -3}, {6, 8, 3}};
    Object& house = Object::Create("House", &Object::Create("Props", &piece));
    house.GetTransform().SetPosition({25, 0, 9});
    house.AddComponent<MeshRenderer>().mesh = &walls;
    // Reaches into the banks of its dip.
    Mesh surface;
    surface.bounds = {{-9, -1, -3}, {9, 0, 14}};
    Object& pool = Object::Create("Pool", &piece);
    pool.SetLayer(Layers::Number("Water"));
    pool.GetTransform().SetPosition({125, -8.4f, 0});
    pool.AddComponent<MeshRenderer>().mesh = &surface;
    PropRows::Row firs;
    firs.prefabs = {&Template("Fir")};
    firs.every = {2, 4};
    piece.AddComponent<PropRows>().rows = {firs};
    piece.SetActive(true);
    std::vector<Object*> props = piece.GetTransform().Find("Rows")->GetObject().Children();
    EXPECT_GT(props.size(), 30u);
    for (Object* one : props) {
        for (float edge : {51, 101})
            EXPECT_GT(std::fabs(one->WorldPosition().x - edge), 2.4f);
        EXPECT_GT(std::fabs(one->WorldPosition().x - 25), 7.9f);
        EXPECT_GT(std::fabs(one->WorldPosition().x - 125), 4.9f);
    }
}

TEST_F(SpawnTest, WhatMakesWayToAHouseStandsApartWhereThereIsRoom)
{
    Object& piece = Object::Create("Piece", nullptr, false);
    piece.AddComponent<GroundLine>().nodes = {{0, 0}, {100, 0}};
    Mesh walls;
    walls.bounds = {{-17.5f, 0, -3}, {17.5f, 8, 3}};
    Object& house = Object::Create("House", &Object::Create("Props", &piece));
    house.GetTransform().SetPosition({50, 0, 9});
    house.AddComponent<MeshRenderer>().mesh = &walls;
    PropRows::Row firs;
    firs.prefabs = {&Template("Fir")};
    firs.every = {100, 200};
    firs.from = 50;
    piece.AddComponent<PropRows>().rows = {firs, firs, firs};
    piece.SetActive(true);
    std::vector<int> places;
    for (Object* one : piece.GetTransform().Find("Rows")->GetObject().Children())
        places.push_back(int(std::lround(one->WorldPosition().x)));
    // One on each side of the house. The last one rather stands with the first than in the house.
    EXPECT_EQ(places, (std::vector{30, 70, 30}));
}

TEST_F(SpawnTest, NothingGrowsThroughAHutThatComesLater)
{
    Begin({});
    RunFrames(4);
    Object& piece = *Terrain::Instance()->Chunks().back().mesh;
    Mesh crown;
    crown.bounds = {{-2, 0, -2}, {2, 9, 2}};
    Object& tree = Object::Create("Fir");
    tree.AddComponent<MeshRenderer>().mesh = &crown;
    PropRows::Row firs;
    firs.prefabs = {&tree};
    Object& woods = Object::Create("Woods", &piece, false);
    woods.AddComponent<PropRows>().rows = {firs};
    woods.SetActive(true);
    std::vector<Object*> all = woods.GetTransform().Find("Rows")->GetObject().Children();
    Mesh walls;
    walls.bounds = {{-3, -8, -2}, {3, 5, 2}};
    Object& hut = Template("Hut");
    hut.AddComponent<MeshRenderer>().mesh = &walls;
    hut.AddComponent<PropRowGap>();
    // The trunk is outside, but not the crown.
    hut.GetTransform().SetPosition(all.at(1)->WorldPosition() + Vec3::Right * 3.5f);
    hut.SetActive(true);
    for (Object* fir : all)
        EXPECT_EQ(fir->IsActive(), fir != all[1]);
    // They are back when the piece is used again.
    piece.SetActive(false);
    EXPECT_TRUE(all[1]->IsActive());
}
