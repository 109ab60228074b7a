// The slope that a run lays before itself.
#include "world/Terrain.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/content/Layers.h"
#include "engine/picture/Camera.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/PropChallenges.h"
#include "ui/missions/Mission_DistanceChallenge.h"
#include "ui/missions/Mission_Escape.h"
#include "world/GroundLine.h"
#include "world/Location.h"
#include "world/SpawnManager.h"
#include "world/placement/PropRows.h"
#include "world/placement/RandomLook.h"

#include "tests/TestGame.h"

#include <map>
#include <set>

using namespace vantrel;

namespace {

// Draws a random number when it is made, and none when it comes from the pool. Some draw one when they go, too.
class Newcomer : public Component {
    COMPONENT(Newcomer, Component)
public:
    static inline PerGame<bool> DrawsAtTheEnd;
    // What each has drawn as it arrived.
    static inline PerGame<std::vector<float>> Drawn;

protected:
    void OnCreated() override { Random::Value(); }
    void OnEnabled() override { Drawn->push_back(Random::Value()); }
    void OnDisabled() override
    {
        if (*DrawsAtTheEnd)
            Random::Value();
    }
};
FIELDS(Newcomer)

// A view that is moved by hand.
class TerrainTest : public TestGame {
protected:
    void Begin(const char* world)
    {
        Object::Create("AssetManager").AddComponent<AssetManager>();
        Object::Create("Pool").AddComponent<Pool>();
        Object& eye = Object::Create("eye");
        eye.AddComponent<Camera>();
        camera = &eye.AddComponent<MainCamera>();
        camera->SetEnabled(false);
        terrain = &Object::Create("terrain").AddComponent<Terrain>();
        Random::Seed(7);
        RandomUtils::Init();
        auto& mission = Object::Create("mission").AddComponent<Mission_Escape>();
        mission.location = {world};
        mission.OnInstantiated();
        RunFrames(4);
    }
    static Vec2 Offset() { return Location::Instance()->AccumulatedOriginOffset(); }

    // One line for each piece: where in the run it begins, which it is, and of what kind.
    std::string RideTo(float distance, float pace, float shiftAt)
    {
        std::map<long, std::string> pieces;
        for (float at = 0; at < distance; at += pace) {
            camera->GetTransform().SetPosition({at + Offset().x, Offset().y, -40});
            if (at + Offset().x > shiftAt)
                Location::Instance()->RecentreOrigin();
            // Others in the game draw random numbers, too.
            Random::Value();
            RunFrames(2);
            for (const Object* piece : terrain->GetObject().Children()) {
                Vec2 place = piece->WorldPosition().XY() - Offset();
                if (place.x < distance)
                    pieces[std::lround(place.x)] = Concat(std::lround(place.y), " ", piece->Name(), " ",
                                                          terrain->GetChunkCategory(piece->WorldPosition().x + 1));
            }
        }
        std::string all;
        for (const auto& [x, piece] : pieces)
            all += Concat(x, " ", piece, "\n");
        return all;
    }

    MainCamera* camera = nullptr;
    Terrain* terrain = nullptr;
};

} // namespace

TEST_F(TerrainTest, TheSlopeKnowsNothingOfShiftsNorOfTheView)
{
    Begin("test/Terrain");
    std::string plain = RideTo(16000, 50, Infinity);
    EXPECT_GT(Newcomer::Drawn->size(), 20u);
    EXPECT_EQ(std::adjacent_find(Newcomer::Drawn->begin(), Newcomer::Drawn->end()), Newcomer::Drawn->end())
        << "what lies on one piece lies on the next again";
    Location::Instance()->Reload();
    terrain->spawnAheadDistance = 700;
    Newcomer::DrawsAtTheEnd = true;
    std::string shifted = RideTo(16000, 40, 4000);
    EXPECT_LT(Offset().x, -11000);
    EXPECT_EQ(plain, shifted);
    // What is there only from 12,000 on counts from the start of the run, also where the world lies near its origin
    // again.
    size_t late = plain.find("late");
    ASSERT_NE(late, std::string::npos) << plain;
    EXPECT_GE(std::stoi(plain.substr(plain.rfind('\n', late) + 1)), 12000);
    EXPECT_NE(plain.find("deep"), std::string::npos);
}

TEST_F(TerrainTest, FortyKilometresOfMountainAreTheSameWithShiftsAndWithout)
{
    Begin("world/FirstMountain");
    // Only the location shifts the world.
    Location::Instance()->SetEnabled(false);
    std::string plain = RideTo(40000, 50, Infinity);
    EXPECT_EQ(Offset().x, 0);
    EXPECT_GT(std::count(plain.begin(), plain.end(), '\n'), 200);
    Location::Instance()->SetEnabled(true);
    Location::Instance()->Reload();
    std::string shifted = RideTo(40000, 50, Infinity);
    EXPECT_LT(Offset().x, -30000);
    EXPECT_EQ(plain, shifted);
}

TEST_F(TerrainTest, GroundStaysInTheViewOfAWindowThatGrows)
{
    Begin("test/Terrain");
    camera->GetCamera().viewport = {0.25f, 0, 0.5f, 1};
    Location::Instance()->Reload();
    RunFrames(4);
    camera->GetCamera().viewport = {0, 0, 1, 1};
    int left = 0, right = 0;
    camera->GetMaximumWorldWidth(0, left, right);
    for (float at = 300; at < 2000; at += 10) {
        camera->GetTransform().SetPosition({at, 0, -40});
        RunFrames(2);
        EXPECT_TRUE(terrain->IsPositionInBounds(at - float(left))) << at;
    }
}

// Without the `from:` that gives it one, its ground isn't seen.
TEST_F(TerrainTest, APieceNeedsALayer)
{
    Object& ground = Object::Create("ground");
    ground.AddComponent<GroundLine>();
    auto& chunk = Object::Create("chunk").AddComponent<TerrainChunk>();
    chunk.variants.emplace_back().mesh = &ground;
    EXPECT_NE(chunk.FindFault(), "");
    ground.SetLayer(Layers::Number("Ground"));
    EXPECT_EQ(chunk.FindFault(), "");
}

TEST_F(TerrainTest, WhatStandsByTheSeaStandsOnTheShore)
{
    Object& piece = Object::Create("piece", nullptr, false);
    auto& ground = piece.AddComponent<GroundLine>();
    ground.nodes = {{0, 0}, {100, 0}};
    ground.startSlope = ground.endSlope = 0;
    ground.nearDepth = 3;
    ground.farDepth = 26;
    ground.seaLevel = -3;
    Object& props = Object::Create("Props", &piece);
    Transform& sign = Object::Create("sign", &props).GetTransform();
    Transform& hut = Object::Create("hut", &props).GetTransform();
    hut.SetPosition({0, 0, 10});
    Object& pine = Object::Create("pine");
    pine.AddComponent<RandomOffset>().offsetRange = {{0, 0, 10}, {0, 0, 10}};
    PropRows::Row pines;
    pines.prefabs = {&pine};
    piece.AddComponent<PropRows>().rows = {pines};
    piece.SetActive(true);
    EXPECT_FLOAT_EQ(sign.Position().y, 0);
    EXPECT_NEAR(hut.Position().y, -1.97f, 0.01f);
    // Also when the piece is used again.
    for (int time = 0; time < 2; time++) {
        for (Object* one : piece.GetTransform().Find("Rows")->GetObject().Children())
            EXPECT_FLOAT_EQ(one->WorldPosition().y, hut.Position().y);
        piece.SetActive(false);
        piece.SetActive(true);
    }
}

TEST_F(TerrainTest, NothingStandsWhereAPieceForbidsIt)
{
    Object::Create("PhysicsManager").AddComponent<PhysicsManager>();
    Object::Create("SpawnManager").AddComponent<SpawnManager>().groundLayerMask = Layers::Mask("Ground");
    Begin("test/Terrain");
    std::set<float> things;
    std::vector<FloatRange> forbidden{{-100, 20}};
    for (float at = 0; at < 3000; at += 20) {
        camera->GetTransform().SetPosition({at, 0, -40});
        RunFrames(2);
        for (const Object* thing : Object::Find("Game")->Children())
            things.insert(thing->WorldPosition().x);
        for (const Object* piece : terrain->GetObject().Children())
            if (float x = piece->WorldPosition().x; terrain->GetChunkCategory(x + 1) == "dip")
                forbidden.push_back({x - 5, x + 130});
    }
    EXPECT_GT(things.size(), 100u);
    EXPECT_GT(forbidden.size(), 3u);
    for (float thing : things)
        for (FloatRange range : forbidden)
            EXPECT_FALSE(range.min < thing && thing < range.max) << thing << " in " << range.min << ".." << range.max;
}

using LessonsTest = TestGame;

TEST_F(LessonsTest, TheyEndWithTheFirstRideThatComesFarEnough)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    struct Case {
        int best;
        bool needsThem;
    };
    for (Case test : {Case{0, true}, {1999, true}, {2000, false}}) {
        SaveGameManager::UpdateBestDistance(Mission::Instance()->MissionId(), test.best);
        Location::Instance()->Reload();
        RunFrames(4);
        EXPECT_EQ(Terrain::Instance()->GetChunkCategory(100), "bare");
        // Of all that can follow the start, only the first lesson is.
        EXPECT_EQ(Terrain::Instance()->GetChunkCategory(170) == "taken", test.needsThem) << test.best;
    }
}

TEST_F(LessonsTest, EachWorldBeginsWithThem)
{
    for (const Ref<Mission>& mission : Content::Load<MissionManager>("missions/MissionManager")->mainMissions) {
        const std::string& world = mission->location.AssetGUID;
        const Location::SpawnSettings& settings = Content::Load<Location>(world)->spawnSettings;
        EXPECT_TRUE(settings.lessonChunkSet && settings.lessonsEndAt > 0) << world;
    }
}

// Lessons hang coins where the hero has to jump.
TEST_F(LessonsTest, NoneComeWhereACoinEndsTheRide)
{
    int events = 0;
    for (const Ref<Mission>& mission : Content::Load<MissionManager>("missions/MissionManager")->eventMissions) {
        auto* event = mission->As<Mission_DistanceChallenge>();
        if (!event || !event->failChallenges.at(0)->As<Challenge_Collect>())
            continue;
        events++;
        const std::string& world = event->location.AssetGUID;
        EXPECT_EQ(Content::Load<Location>(world)->spawnSettings.lessonsEndAt, 0) << world;
    }
    EXPECT_GT(events, 0);
}
