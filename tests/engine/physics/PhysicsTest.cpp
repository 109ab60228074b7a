#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/BoxVolume.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Contact2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Random.h"

#include "tests/TestGame.h"

using namespace engine;

namespace {

// Writes down what it is told.
class Witness : public Component, public ContactReceiver, public TriggerReceiver {
    COMPONENT(Witness, Component)
public:
    std::string log;
    std::function<void(std::string_view, Collider2D&)> onTold;
    Contact2D last{};
    std::vector<ContactPoint2D> points;

    void OnContactBegin(const Contact2D& contact) override { Note("begin", contact); }
    void OnContactStay(const Contact2D& contact) override { Note("", contact); }
    void OnContactEnd(const Contact2D& contact) override { Note("end", contact); }
    void OnTriggerEnter(Collider2D& other) override { Note("enter", other); }
    void OnTriggerExit(Collider2D& other) override { Note("exit", other); }

private:
    void Note(const char* what, const Contact2D& contact)
    {
        last = contact;
        points.assign(contact.points.begin(), contact.points.end());
        Note(what, *contact.other);
    }
    void Note(const char* what, Collider2D& other)
    {
        if (*what)
            log += Concat(log.empty() ? "" : " ", what, other.Name());
        if (onTold)
            onTold(what, other);
    }
};
FIELDS(Witness)

// Turns its body as actors do: in the fixed step, with an angle that jumps back by 360 degrees.
class Turner : public Component {
    COMPONENT(Turner, Component)
public:
    float speed = 300;

protected:
    void OnFixedStep() override
    {
        Body2D& body = *GetComponent<Body2D>();
        float next = body.Rotation() + speed * Time::FixedStep;
        body.MoveRotation(next > 180 ? next - 360 : next);
    }
};
FIELDS(Turner)

class PhysicsTest : public TestGame {
protected:
    PhysicsTest()
    {
        smooth = &Content::MakeAsset<PhysicsMaterial2D>();
        smooth->friction = 0;
        Physics2D::SetGravity({0, -50});
    }

    Body2D& Ball(std::string_view name, Vec2 position, float radius = 1)
    {
        Object& object = Object::Create(name, nullptr, false);
        object.GetTransform().SetPosition(Vec3(position));
        auto& circle = object.AddComponent<CircleCollider2D>();
        circle.material = smooth;
        circle.SetRadius(radius);
        Body2D& body = object.AddComponent<Body2D>();
        object.AddComponent<Witness>();
        object.SetActive(true);
        return body;
    }
    EdgeCollider2D& Line(std::string_view name, std::vector<Vec2> points, Vec3 position = {})
    {
        Object& object = Object::Create(name, nullptr, false);
        object.GetTransform().SetPosition(position);
        auto& edge = object.AddComponent<EdgeCollider2D>();
        edge.material = smooth;
        edge.SetPoints(std::move(points));
        object.SetActive(true);
        return edge;
    }
    static Witness& WitnessOf(Body2D& body) { return *body.GetComponent<Witness>(); }
    static void RunSteps(int count) { RunFrames(count, Time::FixedStep); }
    static float GroundBelow(Vec2 from)
    {
        RayHit2D hit;
        return Physics2D::RayCast(from, {0, -1}, Infinity, Physics2D::DefaultLayers(), {&hit, 1}) ? hit.point.y : -1e9f;
    }

    Ref<PhysicsMaterial2D> smooth;
};

TEST_F(PhysicsTest, FastBodiesDontPassThrough)
{
    Line("slope", {{-50, 20}, {200, -80}});
    Line("wall", {{100, -100}, {100, 100}});
    Body2D& ball = Ball("ball", {0, 30});
    ball.SetVelocity({200, -200});
    for (int i = 0; i < 60; i++) {
        RunSteps(1);
        Vec2 p = ball.Position();
        ASSERT_GT(p.y, -p.x * 0.4f) << "fell through the slope at " << p.x;
        ASSERT_LT(p.x, 100) << "went through the wall";
    }
}

TEST_F(PhysicsTest, FastBodiesDontSlipBetweenTwoEdges)
{
    Physics2D::SetGravity({0, 0});
    Line("ground", {{-20, 0}, {-2, 0}, {0, 0}, {2, 0}, {20, 0}});
    for (float beside = -0.05f; beside < 0.05f; beside += 0.0005f) {
        Body2D& ball = Ball("ball", {beside - 0.6f, 1.5f});
        ball.SetVelocity({60, -50});
        RunSteps(2);
        ASSERT_GT(ball.Position().y, 0.9f) << "fell through, " << beside << " beside the joint";
        DestroyNow(&ball.GetObject());
    }
}

TEST_F(PhysicsTest, JointsOfALineAreNotFelt)
{
    auto ride = [&](float y, int edges, int pieces) {
        std::vector<Ref<EdgeCollider2D>> lines;
        for (int piece = 0; piece < pieces; piece++) {
            std::vector<Vec2> points;
            for (int i = 0; i <= edges / pieces; i++)
                points.push_back({float(piece) * 400 / float(pieces) + float(i) * 400 / float(edges), 0});
            lines.push_back(&Line(Concat("line", piece), points, {0, y, 0}));
        }
        Body2D& ball = Ball("ball", {2, y + 1.02f});
        RunSteps(5);
        ball.SetVelocity({60, 0});
        float lowest = 1e9f, highest = 0, bounce = 0;
        for (int i = 0; i < 180; i++) {
            RunSteps(1);
            lowest = std::min(lowest, ball.Velocity().x);
            highest = std::max(highest, ball.Velocity().x);
            bounce = std::max(bounce, std::fabs(ball.Velocity().y));
        }
        EXPECT_GT(lowest, 59.94f) << edges << " edges in " << pieces << " pieces";
        EXPECT_LT(highest, 60.06f);
        EXPECT_LT(bounce, 0.2f);
        if (pieces == 1) {
            EXPECT_EQ(WitnessOf(ball).log, "beginline0");
        }
        DestroyNow(&ball.GetObject());
    };
    ride(0, 1, 1);
    ride(100, 100, 1);
    ride(200, 100, 5);
}

TEST_F(PhysicsTest, ContactsTellBothSidesOnceWithNormalsTowardsThem)
{
    Line("ground", {{-20, 0}, {0, 0}, {20, 0}});
    Body2D& ball = Ball("ball", {0, 1.5f});
    Body2D& other = Ball("other", {1.8f, 1.5f});
    RunSteps(30);
    Witness& witness = WitnessOf(ball);
    EXPECT_NE(witness.log.find("beginground"), std::string::npos);
    EXPECT_NE(witness.log.find("beginother"), std::string::npos);
    EXPECT_EQ(witness.log.find("beginground"), witness.log.rfind("beginground"));
    ball.SetPosition({0, 10});
    other.SetPosition({15, 10});
    witness.log.clear();
    RunSteps(1);
    EXPECT_EQ(witness.log, "endground endother");
    std::vector<Vec2> velocities;
    witness.onTold = [&](std::string_view what, Collider2D&) {
        if (what == "begin") {
            EXPECT_GT(witness.points[0].normal.y, 0.99f);
            EXPECT_LT(witness.points[0].relativeVelocity.y, -20);
            EXPECT_NEAR(witness.points[0].position.y, 0, 0.1f);
            EXPECT_NEAR(ball.GetTransform().Position().y, 1, 0.1f);
            velocities.push_back(ball.Velocity());
        }
    };
    RunSteps(30);
    EXPECT_EQ(velocities.size(), 1u);
}

TEST_F(PhysicsTest, ABeginMaySwapTheBody)
{
    Line("ground", {{-20, 0}, {20, 0}});
    Ref<Body2D> ball = &Ball("ball", {0, 2});
    Ref<Body2D> next;
    WitnessOf(*ball).onTold = [&](std::string_view what, Collider2D&) {
        if (what != "begin")
            return;
        ball->GetObject().SetActive(false);
        next = &Ball("next", ball->Position());
        EXPECT_NEAR(GroundBelow({5, 5}), 0, 0.001f);
        DestroyNow(&ball->GetObject());
    };
    RunSteps(30);
    EXPECT_EQ(ball.Get(), nullptr);
    ASSERT_TRUE(next);
    EXPECT_EQ(WitnessOf(*next).log, "beginground");
    EXPECT_NEAR(next->Position().y, 1, 0.05f);
}

TEST_F(PhysicsTest, QueriesSeeWhatWasPlacedAMomentAgo)
{
    EdgeCollider2D& ground = Line("ground", {{-10, 0}, {10, 0}});
    EXPECT_NEAR(GroundBelow({3, 50}), 0, 1e-4f);
    ground.GetTransform().SetPosition({1000, -500.25f, 0});
    EXPECT_EQ(GroundBelow({3, 50}), -1e9f);
    EXPECT_NEAR(GroundBelow({1003, 1000}), -500.25f, 1e-4f);
    ground.SetPoints({{-10, 0}, {10, 20}});
    EXPECT_NEAR(GroundBelow({1000, 1000}), -490.25f, 1e-4f);
    ground.GetTransform().SetScale(2);
    EXPECT_NEAR(GroundBelow({1000, 1000}), -480.25f, 1e-3f);

    // Lines are hit from below as well, with a normal against the ray; the nearest first, each collider once, by layer
    // and depth.
    Line("roof", {{990, 0}, {1010, 0}}, {0, 0, 5});
    Ball("ball", {1000, 20}, 3);
    RayHit2D hits[4];
    auto names = [&](int count) {
        std::string list;
        for (int i = 0; i < count; i++)
            list += hits[i].collider->Name() + " ";
        return list;
    };
    auto all = LayerMask::Everything();
    EXPECT_EQ(names(Physics2D::RayCast({1000, -600}, {0, 1}, Infinity, all, hits)), "ground roof ball ");
    EXPECT_LT(hits[1].normal.y, -0.99f);
    EXPECT_EQ(names(Physics2D::RayCast({1000, -600}, {0, 1}, Infinity, all, std::span(hits).first(1))), "ground ");
    EXPECT_EQ(names(Physics2D::RayCast({1000, -600}, {0, 1}, 610, all, hits, {0, 0})), "ground ");
    EXPECT_EQ(Physics2D::RayCast({1000, -600}, {0, 1}, Infinity, LayerMask::Of(5), hits), 0);

    ASSERT_EQ(Physics2D::CircleCast({1000, 8}, 2, {0, -1}, 20, all, std::span(hits).first(1), {5, 5}), 1);
    EXPECT_NEAR(hits[0].centroid.y, 2, 1e-4f);
    EXPECT_NEAR(hits[0].point.y, 0, 1e-4f);
    EXPECT_NEAR(hits[0].fraction, 0.3f, 1e-4f);
    Collider2D* touched[4];
    EXPECT_EQ(Physics2D::OverlapCircle({1000, 16}, 1.1f, all, touched), 1);
    EXPECT_EQ(Physics2D::OverlapCircle({1000, 16}, 0.9f, all, touched), 0);
}

TEST_F(PhysicsTest, BoxVolumesHoldPointsInAllDimensions)
{
    Object& object = Object::Create("updraft");
    object.GetTransform().SetPosition({10, 0, 0});
    object.GetTransform().SetEulerAngles({0, 0, 90});
    object.GetTransform().SetScale(2);
    auto& volume = object.AddComponent<BoxVolume>();
    volume.center = {0, 2, 0};
    volume.size = {2, 4, 1};
    EXPECT_TRUE(volume.Contains({2.1f, 1.9f, 0.9f}));
    EXPECT_TRUE(volume.Contains({9.9f, -1.9f, -0.9f}));
    EXPECT_FALSE(volume.Contains({1.9f, 0, 0}));
    EXPECT_FALSE(volume.Contains({6, 2.1f, 0}));
    EXPECT_FALSE(volume.Contains({6, 0, 1.1f}));
}

TEST_F(PhysicsTest, TheWholeWorldShiftsWithoutAWord)
{
    Line("ground", {{9000, 0}, {9500, 0}});
    Body2D& ball = Ball("ball", {9100, 1.02f});
    Object& zone = Object::Create("zone", nullptr, false);
    zone.GetTransform().SetPosition({9100, 0, 0});
    zone.SetLayer(Layers::Number("Unseen"));
    auto& box = zone.AddComponent<BoxCollider2D>();
    box.SetSize({200, 50});
    box.SetTrigger(true);
    zone.SetActive(true);
    RunSteps(10);
    Witness& witness = WitnessOf(ball);
    ball.SetVelocity({30, 0});
    RunFrames(1, 0.02);
    float drawn = ball.GetTransform().Position().x;
    EXPECT_EQ(witness.log, "beginground enterzone");
    for (Object* root : Object::Roots())
        root->GetTransform().Move({-9000, 0, 0});
    EXPECT_NEAR(ball.GetTransform().Position().x, drawn - 9000, 0.01f);
    EXPECT_NEAR(GroundBelow({150, 10}), 0, 1e-4f);
    RunSteps(10);
    EXPECT_EQ(witness.log, "beginground enterzone");
    EXPECT_NEAR(ball.Velocity().x, 30, 0.01f);
    // That a body has left a zone is told, also when the zone is switched off.
    zone.SetActive(false);
    RunSteps(1);
    EXPECT_EQ(witness.log, "beginground enterzone exitzone");
}

TEST_F(PhysicsTest, WhatWasShiftedStillFollowsItsParent)
{
    Object& lift = Object::Create("lift");
    Transform& floor = Line("floor", {{-5, 0}, {5, 0}}).GetTransform();
    Body2D& ball = Ball("ball", {0, 20});
    floor.SetParent(&lift.GetTransform());
    ball.GetTransform().SetParent(&lift.GetTransform());
    RunSteps(1);
    lift.GetTransform().Move({-1000, 0, 0});
    lift.GetTransform().SetPosition({-1000, 7, 0});
    EXPECT_NEAR(GroundBelow({-1003, 15}), 7, 1e-3f);
    EXPECT_NEAR(ball.Position().y, 27, 0.2f);
}

TEST_F(PhysicsTest, FramesSeeTheWayBetweenTwoSteps)
{
    Physics2D::SetGravity({});
    Body2D& ball = Ball("ball", {0, 0});
    ball.SetVelocity({30, 0});
    RunFrames(20);
    float last = ball.GetTransform().Position().x;
    for (int i = 0; i < 100; i++) {
        RunFrames(1, 1.0 / 144);
        float now = ball.GetTransform().Position().x;
        EXPECT_NEAR(now - last, 30.0f / 144, 0.002f);
        last = now;
    }
    // A place that the game sets is taken at once, not on the way between two steps.
    ball.GetTransform().SetPosition({500, 0, 0});
    EXPECT_EQ(ball.Position().x, 500);
    RunFrames(1, 0.001);
    EXPECT_NEAR(ball.GetTransform().Position().x, 500, 1.01f);
    ball.SetRotation(700);
    ball.MoveRotation(ball.Rotation() + 90);
    EXPECT_NEAR(ball.Rotation(), 790, 0.01f);
}

TEST_F(PhysicsTest, TurningIsSeenBetweenTwoStepsToo)
{
    Physics2D::SetGravity({});
    Body2D& ball = Ball("ball", {0, 0});
    ball.GetObject().AddComponent<Turner>();
    ball.SetVelocity({30, 0});
    RunFrames(20);
    float last = ball.GetTransform().EulerAngles().z;
    for (int i = 0; i < 300; i++) {
        RunFrames(1, 1.0 / 144);
        float now = ball.GetTransform().EulerAngles().z;
        EXPECT_NEAR(DeltaAngle(last, now), 300.0f / 144, 0.02f);
        last = now;
    }
    // Writing only the rotation doesn't hold the body back.
    DestroyNow(ball.GetComponent<Turner>());
    float before = ball.Position().x;
    double start = Time::Now();
    for (int i = 0; i < 60; i++) {
        RunFrames(1, 1.0 / 144);
        ball.GetTransform().SetEulerAngles({0, 0, float(i)});
    }
    EXPECT_NEAR(ball.Rotation(), 59, 0.01f);
    EXPECT_NEAR(ball.Position().x - before, 30 * (Time::Now() - start), 1.01f);
}

TEST_F(PhysicsTest, ABodyFromThePoolTouchesAnew)
{
    Line("ground", {{-20, 0}, {20, 0}});
    Body2D& ball = Ball("ball", {0, 1.02f});
    RunSteps(5);
    Witness& witness = WitnessOf(ball);
    ball.GetObject().SetActive(false);
    ball.GetObject().SetActive(true);
    RunSteps(5);
    EXPECT_EQ(witness.log, "beginground endground beginground");
}

TEST_F(PhysicsTest, CollidersFollowWhateverBodyTheyAreBelow)
{
    Physics2D::SetGravity({});
    Body2D& ball = Ball("ball", {0, 0});
    Object& arm = Object::Create("arm", &ball.GetObject());
    Object& hand = Object::Create("hand", &arm);
    hand.GetTransform().SetPosition({5, 0, 0});
    auto& fist = hand.AddComponent<CircleCollider2D>();
    auto isAt = [&](Vec2 place) {
        Collider2D* touched = nullptr;
        return Physics2D::OverlapCircle(place, 0.1f, LayerMask::Everything(), {&touched, 1}) && touched == &fist;
    };
    ball.SetPosition({100, 0});
    EXPECT_TRUE(isAt({105, 0}));
    arm.GetTransform().SetPosition({0, 10, 0});
    EXPECT_TRUE(isAt({105, 10}));
    arm.GetTransform().Move({0, 10, 0});
    EXPECT_TRUE(isAt({105, 20}));

    // The hand gets a body of its own and loses it, then it is thrown off and the arm is destroyed.
    Body2D& own = hand.AddComponent<Body2D>();
    EXPECT_EQ(fist.GetBody(), &own);
    ball.SetEnabled(false);
    ball.SetEnabled(true);
    EXPECT_EQ(fist.GetBody(), &own);
    DestroyNow(&own);
    EXPECT_EQ(fist.GetBody(), &ball);
    hand.SetParent(nullptr);
    DestroyNow(&ball.GetObject());
    fist.SetRadius(1);
    EXPECT_TRUE(isAt({105, 20}));
    EXPECT_EQ(fist.GetBody(), nullptr);
}

TEST_F(PhysicsTest, ARisingPlatformHoldsABodyThatLandsOnIt)
{
    EdgeCollider2D& rope = Line("rope", {{-50, -25}, {50, 25}});
    rope.GetObject().AddComponent<PlatformEffector2D>().surfaceArc = 90;
    Body2D& ball = Ball("ball", {-10, -2});
    ball.SetVelocity({40, 10});
    RunSteps(20);
    Vec2 place = ball.Position();
    EXPECT_GT(place.y, place.x / 2);
    EXPECT_EQ(WitnessOf(ball).log, "beginrope");
}

TEST_F(PhysicsTest, ABodyThatLeavesOneEdgeOfAPlatformIsHeldByTheNext)
{
    Physics2D::SetGravity({});
    EdgeCollider2D& rope = Line("rope", {{-50, 0}, {0, 0}, {50, 25}});
    rope.GetObject().AddComponent<PlatformEffector2D>().surfaceArc = 90;
    for (float from = -2; from < -0.3f; from += 0.1f) {
        Body2D& ball = Ball("ball", {from, 1.01f});
        ball.SetVelocity({30, 0.3f});
        RunSteps(20);
        Vec2 place = ball.Position();
        EXPECT_GT(place.y, place.x / 2) << "from " << from;
        DestroyNow(&ball.GetObject());
    }
}

TEST_F(PhysicsTest, EveryLandingOnBumpsIsOneSolidBegin)
{
    std::vector<Vec2> points;
    for (int i = 0; i < 400; i++)
        points.push_back({float(i) * 2, 3 * Sin(float(i) * 12)});
    Line("ground", points);
    for (int i = 0; i < 60; i++) {
        Body2D& ball = Ball("ball", {10 + float(i) * 7.3f, 12});
        ball.SetVelocity({float(i), 0});
        Witness& witness = WitnessOf(ball);
        bool isSolid = true;
        witness.onTold = [&](std::string_view, Collider2D&) { isSolid &= witness.last.isEnabled; };
        int touching = 0;
        for (int step = 0; step < 60; step++) {
            witness.log.clear();
            RunSteps(1);
            if (witness.log == "beginground")
                touching++;
            else if (witness.log == "endground")
                touching--;
            else
                EXPECT_EQ(witness.log, "");
            ASSERT_TRUE(touching == 0 || touching == 1);
            ASSERT_TRUE(isSolid) << "ball " << i << " in step " << step;
        }
        DestroyNow(&ball.GetObject());
    }
}

TEST_F(PhysicsTest, PiecesOfACurveRideLikeOneLine)
{
    auto ride = [&](int pieces) {
        std::vector<Ref<EdgeCollider2D>> lines;
        int edges = 200 / pieces;
        for (int piece = 0; piece < pieces; piece++) {
            // As terrain is laid: each piece from its own start.
            auto height = [](int i) { return 4 * Sin(float(i) * 4) - float(i) * 0.5f; };
            Vec3 start{float(piece * edges) * 2, height(piece * edges), 0};
            std::vector<Vec2> points;
            for (int i = 0; i <= edges; i++)
                points.push_back({float(i) * 2, height(piece * edges + i) - start.y});
            lines.push_back(&Line(Concat("line", piece), points, start));
        }
        Body2D& ball = Ball("ball", {2, 2});
        ball.SetVelocity({10, 0});
        std::vector<Vec2> places;
        while (ball.Position().x < 380 && places.size() < 1000) {
            RunSteps(1);
            places.push_back(ball.Position());
        }
        DestroyNow(&ball.GetObject());
        for (auto& line : lines)
            DestroyNow(&line->GetObject());
        return places;
    };
    auto whole = ride(1);
    for (int pieces : {4, 10, 20}) {
        auto parts = ride(pieces);
        EXPECT_NEAR(parts.size(), whole.size(), 2) << pieces;
        float worst = 0;
        for (size_t i = 0; i < std::min(parts.size(), whole.size()); i++)
            worst = std::max(worst, Distance(parts[i], whole[i]));
        EXPECT_LT(worst, 1) << pieces;
    }
}

// Random circles among random shapes: each cast ends at the first touch.
TEST_F(PhysicsTest, CastsStopWhereTheyTouch)
{
    Random::Seed(5);
    auto somewhere = [](float range) { return Vec2{Random::Range(-range, range), Random::Range(-range, range)}; };
    auto all = LayerMask::Everything();
    int met = 0;
    for (int round = 0; round < 300; round++) {
        Object& object = Object::Create("shape", nullptr, false);
        object.GetTransform().SetPosition(Vec3(somewhere(10)));
        object.GetTransform().SetEulerAngles({0, 0, Random::Range(0.0f, 360.0f)});
        if (round % 4 == 0)
            object.AddComponent<CircleCollider2D>().SetRadius(Random::Range(0.5f, 4.0f));
        else if (round % 4 == 1)
            object.AddComponent<BoxCollider2D>().SetSize({Random::Range(0.5f, 8.0f), Random::Range(0.5f, 8.0f)});
        else if (round % 4 == 2)
            object.AddComponent<EdgeCollider2D>().SetPoints({somewhere(5), somewhere(5), somewhere(5)});
        else
            object.AddComponent<PolygonCollider2D>().SetPaths({{{{-4, -3}, {4, -3}, {4, 3}, {0, -1}, {-4, 3}}}});
        if (round % 8 > 3)
            object.AddComponent<Body2D>();
        object.SetActive(true);
        float radius = Random::Range(0.2f, 3.0f);
        Vec2 from = somewhere(25);
        Vec2 way = (object.GetTransform().Position().XY() + somewhere(5) - from).Normalized();
        Collider2D* touched = nullptr;
        auto touches = [&](float distance, float margin) {
            return Physics2D::OverlapCircle(from + way * distance, radius + margin, all, {&touched, 1}) > 0;
        };
        RayHit2D hit;
        float free = 50;
        if (Physics2D::CircleCast(from, radius, way, 50, all, {&hit, 1})) {
            met++;
            free = hit.distance;
            ASSERT_TRUE(touches(free, 0.01f)) << round;
            ASSERT_TRUE(free == 0 || Dot(hit.normal, way) < 0.01f) << round;
            ASSERT_NEAR(Distance(hit.centroid, hit.point), radius, 0.01f) << round;
        }
        for (float distance = 0; distance < free - 0.05f; distance += 0.37f)
            ASSERT_FALSE(touches(distance, -0.01f)) << round << " at " << distance << " of " << free;
        DestroyNow(&object);
    }
    EXPECT_GT(met, 150);
}

TEST_F(PhysicsTest, PlatformsAndIgnoredPairsLetThrough)
{
    EdgeCollider2D& platform = Line("platform", {{-20, 0}, {20, 0}});
    platform.GetObject().AddComponent<PlatformEffector2D>().surfaceArc = 90;
    Body2D& ball = Ball("ball", {0, -3});
    ball.SetVelocity({0, 40});
    bool wasEnabled = true;
    WitnessOf(ball).onTold = [&](std::string_view, Collider2D&) { wasEnabled &= WitnessOf(ball).last.isEnabled; };
    RunSteps(10);
    EXPECT_GT(ball.Position().y, 1);
    EXPECT_FALSE(wasEnabled);
    WitnessOf(ball).onTold = {};
    RunSteps(60);
    EXPECT_NEAR(ball.Position().y, 1, 0.05f);

    auto* circle = ball.GetComponent<CircleCollider2D>();
    circle->SetIgnoring(platform, true);
    EXPECT_TRUE(platform.IsIgnoring(*circle));
    RunSteps(10);
    EXPECT_LT(ball.Position().y, 0);
    platform.SetEnabled(false);
    platform.SetEnabled(true);
    EXPECT_FALSE(platform.IsIgnoring(*circle));
}

TEST_F(PhysicsTest, TheSameSceneGivesTheSameBits)
{
    auto play = [&] {
        std::vector<Vec2> points;
        for (int i = 0; i < 40; i++)
            points.push_back({float(i) * 5, 4 * Sin(float(i) * 40) - float(i)});
        Line("ground", points);
        std::vector<Ref<Body2D>> balls;
        for (int i = 0; i < 20; i++)
            balls.push_back(&Ball("ball", {float(i) * 4, 20 + float(i % 3)}));
        RunSteps(200);
        std::vector<float> places;
        for (auto& ball : balls) {
            places.push_back(ball->Position().x);
            places.push_back(ball->Position().y);
        }
        return places;
    };
    auto first = play();
    Game::End();
    Game::Begin();
    smooth = &Content::MakeAsset<PhysicsMaterial2D>();
    smooth->friction = 0;
    Physics2D::SetGravity({0, -50});
    EXPECT_EQ(play(), first);
}

} // namespace
