// What lies round the way, and what passes by.
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/ModelDressing.h"
#include "threats/chasers/Tsunami.h"
#include "world/Location.h"
#include "world/scenery/BackgroundSpawnManager.h"
#include "world/scenery/RudolfManager.h"
#include "world/scenery/SkyBox.h"
#include "world/scenery/SkyObjects.h"
#include "world/scenery/SkyPlane.h"
#include "world/scenery/Title.h"
#include "world/scenery/Tumbleweed.h"

#include "tests/TestGame.h"

#include <set>

using namespace vantrel;

namespace {

class SceneryTest : public TestGame {
protected:
    SceneryTest()
    {
        Instantiate(Content::Load<Object>("demo/Slopes"));
        Object::Create("Background").AddComponent<BackgroundSpawnManager>();
        Object::Create("Rudolf").AddComponent<RudolfManager>();
        RunFrames(60);
        Location::Load(Content::Load<Location>("test/Slope"));
        RunFrames(10);
    }
    static Object& Template(const std::string& name) { return Object::Create(name, nullptr, false); }
    // From now on the test moves the camera.
    static void Look(float x)
    {
        MainCamera::Instance()->SetEnabled(false);
        MainCamera::Instance()->GetTransform().SetWorldPosition({x, 10, -90});
        RunFrames(2);
    }
    // Two geese take off each second. The pool knows them by the template that this returns.
    static Object* SendGeese(float speed, FloatRange depth = {500, 800})
    {
        auto& geese = Template("Geese").AddComponent<SkyObject>();
        geese.spawnDelay = {0.5f, 0.5f};
        geese.depth = depth;
        geese.speed = {speed, speed};
        geese.verticalSpeed = {0, 0};
        Object& holder = Template("Spawner");
        holder.AddComponent<SkyObjectSpawner>().prefabs = {&geese};
        holder.SetActive(true);
        Look(0);
        return &geese.GetObject();
    }

    // A hill this wide, and 100 away.
    static BackgroundObject& Hill(const std::string& name, float width)
    {
        auto& hill = Template(name).AddComponent<BackgroundObject>();
        auto& look = Object::Create("Look", &hill.GetObject()).AddComponent<MeshRenderer>();
        auto& mesh = Content::MakeAsset<Mesh>();
        mesh.bounds = {{-width / 2, -1, -1}, {width / 2, 5, 1}};
        look.mesh = &mesh;
        look.GetTransform().SetPosition({0, 0, 100});
        return hill;
    }
    struct Stretch {
        std::string name;
        float start;
        float end;
    };
    // What stands in the background, from left to right, in metres of the run.
    static std::vector<Stretch> Row()
    {
        std::vector<Stretch> row;
        float start = Location::Instance()->AccumulatedOriginOffset().x;
        for (Object* one :
             BackgroundSpawnManager::Instance()->GetTransform().Find("Background")->GetObject().Children()) {
            float width = one->GetComponent<BackgroundObject>()->LocalBounds().Size().x;
            float x = one->WorldPosition().x - start;
            row.push_back({one->Name(), x - width / 2, x + width / 2});
        }
        std::sort(row.begin(), row.end(), [](const Stretch& a, const Stretch& b) { return a.start < b.start; });
        return row;
    }
};

} // namespace

TEST_F(SceneryTest, FarThingsStandSideBySideWhateverTheWorldDoes)
{
    BackgroundObject& rare = Hill("Rare", 60);
    rare.separation = {200, 200};
    Location::Instance()->spawnSettings.backgroundObjects = {&Hill("Hill", 40), &rare, &Hill("Flat", 0)};
    Location::Instance()->Reload();
    EXPECT_NE(TakeErrors().find("Flat is never finished"), std::string::npos);
    auto expectRow = [&](float eye, const char* when) {
        std::vector<Stretch> row = Row();
        ASSERT_GT(row.size(), 5u) << when;
        EXPECT_LT(row.front().start, eye - 180) << when;
        EXPECT_GT(row.front().end, eye - 260) << when << ": what lies behind goes";
        EXPECT_GT(row.back().end, eye + 180) << when;
        float lastRare = -Infinity;
        for (size_t i = 0; i < row.size(); i++) {
            if (i > 0) {
                EXPECT_NEAR(row[i].start, row[i - 1].end, 0.1f) << when << ", " << row[i].name;
            }
            if (row[i].name == "Rare") {
                EXPECT_GE(row[i].start, lastRare + 199.9f) << when;
                lastRare = row[i].end;
            }
        }
    };
    for (float x = 0; x <= 1000; x += 50)
        Look(x);
    expectRow(1000, "after a ride");
    Location::Instance()->RecentreOrigin();
    Look(0);
    expectRow(1000, "after a shift");
    for (float x = 0; x <= 100; x += 10)
        Look(x);
    expectRow(1100, "further on");
    Location::Instance()->Reload();
    TakeErrors();
    for (int i = 0; i < 10; i++)
        Look(0);
    expectRow(0, "from the start");
}

TEST_F(SceneryTest, FarThingsDrawNothingFromTheChanceOfTheRide)
{
    auto drawnAfter = [](const std::vector<Ref<BackgroundObject>>& farThings) {
        Location::Instance()->spawnSettings.backgroundObjects = farThings;
        Random::Seed(5);
        Location::Instance()->Reload();
        for (float x = 0; x <= 1000; x += 50)
            Look(x);
        return Random::Value();
    };
    BackgroundObject& hill = Hill("Hill", 40);
    hill.separation = {0, 50};
    EXPECT_EQ(drawnAfter({&hill}), drawnAfter({}));
}

TEST_F(SceneryTest, WhatIsRoundTheWorldKeepsItsHeight)
{
    struct Case {
        const char* what;
        bool allowsOffset;
        float eye;
        float height;
    };
    // The run begins at a height of 1.1.
    for (const Case& test : {Case{"still", false, -500, -60}, Case{"down with the camera", true, -500, -500},
                             Case{"not up with it", true, 301.1f, 1.1f}, Case{"but at last", true, 1501.1f, 501.1f}}) {
        auto& box = Object::Create("Box").AddComponent<SkyBox>();
        box.allowVerticalOffset = test.allowsOffset;
        box.GetTransform().SetWorldPosition({0, -60, 0});
        Look(100);
        for (bool isShifted : {false, true}) {
            Location::Instance()->Reload();
            MainCamera::Instance()->GetTransform().SetWorldPosition({100, test.eye, -90});
            if (isShifted)
                Location::Instance()->RecentreOrigin();
            Vec2 offset = Location::Instance()->AccumulatedOriginOffset();
            MainCamera::Instance()->GetTransform().SetWorldPosition({100 + offset.x, test.eye + offset.y, -90});
            RunFrames(1);
            Vec3 place = box.GetTransform().WorldPosition();
            EXPECT_NEAR(place.y - offset.y, test.height, 0.01f) << test.what << (isShifted ? ", shifted" : "");
            EXPECT_NEAR(place.x - offset.x, 100, 0.01f) << test.what;
        }
        DestroyNow(&box.GetObject());
    }
}

TEST_F(SceneryTest, GeeseStayInTheSkyWhenTheWorldIsShifted)
{
    Object::Create("Box").AddComponent<SkyBox>();
    auto table = Pool::GetTable(SendGeese(20));
    Look(9000);
    RunFrames(90);
    int flying = table->ActiveCount();
    EXPECT_GT(flying, 1);
    Location::Instance()->RecentreOrigin();
    RunFrames(2);
    EXPECT_EQ(table->ActiveCount(), flying);
}

TEST_F(SceneryTest, GeeseComeGoAndAreForgottenWithTheRide)
{
    Object::Create("Box").AddComponent<SkyBox>();
    Object* geese = SendGeese(400);
    auto table = Pool::GetTable(geese);
    RunFrames(60 * 8);
    int flying = table->ActiveCount();
    EXPECT_GT(flying, 1);
    EXPECT_LT(flying, 6) << "those that have crossed it are gone";
    bool comesFromLeft = false, comesFromRight = false;
    for (int i = 0; i < 40; i++) {
        RunFrames(30);
        for (const Ref<Object>& one : table->ActiveObjects())
            (one->GetTransform().WorldRight().x > 0 ? comesFromLeft : comesFromRight) = true;
    }
    EXPECT_TRUE(comesFromLeft && comesFromRight);
    Location::Instance()->Reload();
    RunFrames(10);
    EXPECT_EQ(Pool::GetTable(geese)->ActiveCount(), 0);
    RunFrames(60);
    EXPECT_GT(Pool::GetTable(geese)->ActiveCount(), 0);
}

TEST_F(SceneryTest, GeeseFlyIntoThePicture)
{
    // The plain reaches far beyond the geese.
    Object::Create("Box").AddComponent<SkyBox>().planeDistance = 800;
    auto table = Pool::GetTable(SendGeese(40, {200, 300}));
    std::set<uint64_t> known;
    int seen = 0;
    for (int frame = 0; frame < 60 * 10; frame++) {
        RunFrames(1);
        seen = 0;
        for (const Ref<Object>& one : table->ActiveObjects()) {
            Vec3 place = MainCamera::Instance()->GetCamera().WorldToViewport(one->WorldPosition());
            bool isSeen = place.x > 0 && place.x < 1 && place.y > 0.45f && place.y < 0.95f;
            seen += isSeen;
            EXPECT_FALSE(known.insert(one.Id()).second && isSeen) << "out of nowhere";
        }
    }
    EXPECT_GT(seen, 3);
}

TEST_F(SceneryTest, NobodyFliesInTheSeaHoweverHighTheViewIs)
{
    auto& box = Object::Create("Box").AddComponent<SkyBox>();
    box.planeDistance = 800;
    box.allowVerticalOffset = false;
    auto table = Pool::GetTable(SendGeese(40, {200, 300}));
    Transform& eye = MainCamera::Instance()->GetTransform();
    eye.SetWorldPosition({0, 60, -90});
    eye.SetWorldRotation(Quat::Euler(20, 0, 0));
    RunFrames(60 * 5);
    EXPECT_GT(table->ActiveCount(), 5);
    for (const Ref<Object>& one : table->ActiveObjects())
        EXPECT_GT(one->WorldPosition().y, box.GroundHeight());
}

TEST_F(SceneryTest, CloudsGoRoundAndNeverWithoutEnd)
{
    Object& object = Object::Create("Clouds", nullptr, false);
    auto& plane = object.AddComponent<SkyPlane>();
    SkyPlane::CloudLayer layer;
    layer.prefabs = {&Template("Cloud")};
    layer.minSeparation = layer.maxSeparation = 0.2f;
    layer.moveSpeed = 0.1f;
    plane.cloudLayers = {layer};
    object.GetTransform().SetScale({1000, 200, 1});
    object.SetActive(true);
    Look(0);
    size_t count = object.Children().size();
    EXPECT_GE(count, 5u);
    for (int i = 0; i < 20; i++) {
        RunFrames(60);
        for (Object* cloud : object.Children()) {
            EXPECT_GE(cloud->GetTransform().Position().x, -0.71f);
            EXPECT_LE(cloud->GetTransform().Position().x, 0.71f);
        }
    }
    EXPECT_EQ(object.Children().size(), count);

    Object& endless = Object::Create("Endless", nullptr, false);
    layer.minSeparation = layer.maxSeparation = 0;
    endless.AddComponent<SkyPlane>().cloudLayers = {layer};
    endless.SetActive(true);
    RunFrames(1);
    EXPECT_TRUE(endless.Children().empty());
}

TEST_F(SceneryTest, TumbleweedsFleeTheThreatUntilItIsNear)
{
    auto& threat = Object::Create("Threat").AddComponent<Tsunami>();
    threat.closeSpeed = threat.farSpeed = 0;
    struct Case {
        float ahead;
        float speed;
    };
    for (Case test : {Case{300, 10}, {150, 5}, {100, 0}, {60, -5}, {10, -10}}) {
        Object& object = Object::Create("Weed", nullptr, false);
        object.AddComponent<Body2D>().SetGravityScale(0);
        object.AddComponent<CircleCollider2D>();
        auto& weed = object.AddComponent<Tumbleweed>();
        weed.pivot = &Object::Create("Look", &object).GetTransform();
        threat.GetTransform().SetWorldPosition({-1000, 900});
        object.GetTransform().SetWorldPosition({-1000 + test.ahead, 900});
        object.SetActive(true);
        for (int i = 0; i < 15; i++) {
            // The weed is held in its place, and only its speed counts.
            object.GetTransform().SetWorldPosition({-1000 + test.ahead, 900});
            RunFrames(2);
        }
        EXPECT_NEAR(object.GetComponent<Body2D>()->Velocity().x, test.speed, 0.7f) << test.ahead;
        DestroyNow(&object);
    }
}

TEST_F(SceneryTest, TumbleweedsStopNobody)
{
    Mission::Instance()->Begin();
    RunFrames(60);
    ASSERT_TRUE(Player::Instance());
    Actor& rider = Player::Instance()->GetActor();
    Object& weed = *Instantiate(Content::Load<Object>("props/gorge/RollingTumbleweed"));
    weed.GetTransform().SetWorldPosition(rider.GetTransform().WorldPosition() + Vec3{6, 0, 0});
    int collisions = 0;
    Player::Collided.Add([&](Player&, const Actor::ContactInfo& contact) {
        collisions += contact.collider && &contact.collider->GetObject() == &weed;
    });
    for (int i = 0; i < 60; i++) {
        weed.GetComponent<Body2D>()->SetVelocity({});
        RunFrames(1);
    }
    EXPECT_GT(rider.GetTransform().WorldPosition().x, weed.WorldPosition().x);
    EXPECT_EQ(collisions, 0);
}

TEST_F(SceneryTest, OneReindeerAtATimeIsSomethingSpecial)
{
    Mission::Instance()->Begin();
    RunFrames(10);
    auto& manager = *RudolfManager::Instance();
    manager.randomRudolfDelay = {1, 1};
    manager.SetEnabled(false);
    manager.SetEnabled(true);
    std::vector<ModelMakeup*> herd;
    for (int i = 0; i < 4; i++) {
        auto& model = Object::Create("Reindeer", nullptr, false).AddComponent<ModelMakeup>();
        model.category = "reindeer";
        model.variants.resize(2);
        model.variants[0].name = "default";
        model.variants[1].name = manager.rudolfVariant;
        herd.push_back(&model);
    }
    auto appear = [&](int i, bool appears) { herd[size_t(i)]->GetObject().SetActive(appears); };
    auto special = [&] {
        std::string all;
        for (const ModelMakeup* one : herd)
            all += one->GetObject().IsActive() && one->CurrentVariantName() == manager.rudolfVariant ? '!' : '.';
        return all;
    };
    appear(0, true);
    RunFrames(1);
    EXPECT_EQ(special(), "....") << "too early";
    RunFrames(70);
    appear(1, true);
    appear(2, true);
    RunFrames(1);
    EXPECT_EQ(special(), ".!..");
    // The special one's model is exchanged for another one.
    appear(1, false);
    appear(3, true);
    RunFrames(1);
    EXPECT_EQ(special(), "...!");
    appear(3, false);
    RunFrames(1);
    appear(1, true);
    RunFrames(1);
    EXPECT_EQ(special(), "....");
}

TEST_F(SceneryTest, TheNameIsRevealedOnceInAWhile)
{
    Object& object = Object::Create("Title", nullptr, false);
    auto& title = object.AddComponent<Title>();
    auto& pivot = Object::Create("Pivot", &object).GetTransform();
    Object &plain = Object::Create("Plain", &pivot.GetObject()),
           &covered = Object::Create("Covered", &pivot.GetObject());
    title.pivot = title.flipNode = &pivot;
    title.normalModel = &plain;
    title.coveredModel = &covered;
    Location::Instance()->environmentSettings.titlePivotOffset = {0, 8, 0};
    object.SetActive(true);
    EXPECT_EQ(pivot.Scale().x, 0);

    Title::Show(true);
    EXPECT_EQ(pivot.Scale().x, 1);
    EXPECT_EQ(pivot.WorldPosition().y, 8);
    EXPECT_TRUE(covered.IsActive() && !plain.IsActive());
    RunFrames(140);
    EXPECT_TRUE(!covered.IsActive() && plain.IsActive());
    Title::Hide();
    RunFrames(60);
    EXPECT_NEAR(pivot.Scale().x, 0, 0.001f);
    Title::Show(true);
    EXPECT_TRUE(plain.IsActive()) << "a moment later nobody wants to see that again";
    Title::Hide();
    RunFrames(60 * 21);
    Title::Show(true);
    EXPECT_TRUE(covered.IsActive());

    Mission::Instance()->Begin();
    RunFrames(60);
    EXPECT_NEAR(pivot.Scale().x, 0, 0.001f) << "it isn't in his way";
}
