// What moves by itself, or a little later than the figure that carries it.
#include "core/Pool.h"
#include "core/WorldPoint.h"
#include "engine/content/Content.h"
#include "engine/figures/Ribbon.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Renderer.h"
#include "player/Actor_Skier.h"
#include "player/effects/VehicleVisuals.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/FXTrail.h"
#include "presentation/effects/SmallMovers.h"
#include "presentation/effects/TextureMovers.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelRenderer.h"
#include "presentation/models/ScarfAnimation.h"
#include "presentation/models/SecondaryMotion.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class MotionTest : public TestGame {
protected:
    Object& carrier = Object::Create("carrier", nullptr, false);

    template <class T>
    T& Carry()
    {
        return Object::Create("part", &carrier).AddComponent<T>();
    }
    void Ride(float speed, int frames)
    {
        for (int i = 0; i < frames; i++) {
            Transform& transform = carrier.GetTransform();
            transform.SetPosition(transform.Position() + Vec3{speed / 60, 0});
            RunFrames();
        }
    }
    // As the location does it.
    void ShiftWorld(Vec3 offset)
    {
        carrier.GetTransform().Move(offset);
        WorldEvents::ShiftOrigin(offset);
    }
};

} // namespace

TEST_F(MotionTest, NothingIsLeftBehindWhenTheWorldIsShifted)
{
    auto& dangling = Carry<SecondaryPositionMotion>();
    auto& tail = Carry<SecondaryRotationMotion>();
    auto& trail = Carry<FXBoostTrail>();
    trail.lifeTime = 0;
    auto& scarf = Carry<ScarfAnimation>();
    scarf.pivot = &scarf.GetTransform();
    carrier.SetActive(true);
    scarf.OnModelEvent({"attached"});
    WorldPoint kept = Vec3{3, 4, 5};
    Ride(30, 120);
    Vec3 offset{-9000, 300};
    float hung = dangling.GetTransform().Position().x;
    ShiftWorld(offset);
    Ride(30, 1);
    EXPECT_EQ(Vec3(kept), (Vec3{3, 4, 5} + offset));
    EXPECT_NEAR(dangling.GetTransform().Position().x, hung, 0.05f);
    EXPECT_LT(Angle(tail.GetTransform().WorldRight(), Vec3::Right), 1);
    EXPECT_LT(Angle(scarf.GetTransform().WorldRight(), -Vec3::Right), 1);
    Vec3 size = trail.GetComponent<LineRenderer>()->GetBounds().Size();
    EXPECT_LT(size.Length(), 70);
    EXPECT_GT(size.x, 10);
}

TEST_F(MotionTest, AScarfNeverLeadsThroughTheChestOfItsWearer)
{
    auto& ribbon = Carry<Ribbon>();
    auto& scarf = ribbon.GetObject().AddComponent<ScarfAnimation>();
    scarf.pivot = &ribbon.GetTransform();
    carrier.SetActive(true);
    scarf.OnModelEvent({"attached"});
    // As he rides, and as he stands in the shop.
    for (float yaw : {42.0f, 97.0f}) {
        carrier.GetTransform().SetEulerAngles({0, yaw, 0});
        MainCamera::ModelLookAtUpdated.Raise({}, true);
        Vec3 way = -Vec3(Cos(ribbon.turn), 0, Sin(ribbon.turn));
        EXPECT_LT(Dot(way, carrier.GetTransform().WorldRight()), 0.1f) << yaw;
    }
}

TEST_F(MotionTest, WhatDanglesFallsBehindAndSwingsBack)
{
    auto& part = Carry<SecondaryPositionMotion>();
    part.range = {{-0.2f, -0.2f}, {0.2f, 0.2f}};
    carrier.SetActive(true);
    Ride(0, 2);
    EXPECT_EQ(part.GetTransform().Position(), Vec3());
    float farthest = 0;
    for (int i = 0; i < 10; i++) {
        Ride(float(i) * 6, 1);
        farthest = std::min(farthest, part.GetTransform().Position().x);
    }
    EXPECT_LT(farthest, -0.03f);
    EXPECT_GE(farthest, -0.2f);
    Ride(54, 90);
    EXPECT_NEAR(part.GetTransform().Position().x, 0, 0.01f);
}

TEST_F(MotionTest, ATailTurnsNoFurtherThanItMay)
{
    auto& tail = Carry<SecondaryRotationMotion>();
    tail.rotationLimit = 20;
    // The tail is held at rest 30 degrees up.
    tail.GetTransform().SetEulerAngles({0, 0, 30});
    carrier.SetActive(true);
    for (int i = 0; i < 60; i++) {
        carrier.GetTransform().SetPosition(carrier.GetTransform().Position() + Vec3::Up);
        RunFrames();
    }
    EXPECT_NEAR(tail.GetTransform().EulerAngles().z, 50, 0.5f);
    tail.Freeze();
    Ride(60, 30);
    EXPECT_NEAR(tail.GetTransform().EulerAngles().z, 50, 0.5f);
}

TEST_F(MotionTest, AScarfHearsWhatItsWearerIsTold)
{
    auto& hero = carrier.AddComponent<ModelRenderer>();
    hero.model = Content::Load<Model>("figures/hero/Model");
    carrier.SetActive(true);
    Ref<Transform> node = hero.FindNode("scarf", true);
    ASSERT_TRUE(node);
    auto& mesh = *node->GetObject().GetComponent<ModelMesh>();
    auto& ribbon = *node->GetObject().GetComponent<Ribbon>();
    Ride(20, 10);
    EXPECT_EQ(mesh.GetFloat("speed"), 0);
    hero.SendEvents({{"attached"}});
    Ride(20, 10);
    EXPECT_NEAR(mesh.GetFloat("speed"), 0.1f + 1.9f * 0.4f, 0.01f);
    hero.SendEvents({{"freeze"}});
    Ride(20, 30);
    EXPECT_EQ(ribbon.softness, 0);
    // Only the scarf is frozen, not its wearer.
    EXPECT_FALSE(hero.GetBool("freeze"));
    // A stiff scarf turns with him.
    Vec3 before = ribbon.GetBounds().Size();
    carrier.GetTransform().SetEulerAngles({0, 0, 90});
    Ride(20, 2);
    EXPECT_GT(ribbon.GetBounds().Size().y, before.y * 2);
    hero.SendEvents({{"thaw"}});
    Ride(20, 90);
    EXPECT_EQ(ribbon.softness, 1);
    MainCamera::ModelLookAtUpdated.Raise({}, true);
    EXPECT_EQ(ribbon.turn, 45);
}

TEST_F(MotionTest, ACartTipsInTheAirAndSettlesOnTheGround)
{
    Object& ground = Object::Create("ground");
    ground.SetLayer(Layers::Number("Ground"));
    ground.AddComponent<BoxCollider2D>().SetSize({4000, 2});
    Object* cart = Instantiate(Content::Load<Object>("player/HeroOnMineCart"), Vec3{0, 40});
    Transform& model = cart->GetComponent<Actor>()->model->GetTransform();
    float most = 0;
    for (int i = 0; i < 50; i++) {
        RunFrames();
        most = std::max(most, std::fabs(DeltaAngle(0, model.EulerAngles().x)));
    }
    EXPECT_GT(most, 3);
    EXPECT_LT(most, 20);
    for (int i = 0; i < 400 && !cart->GetComponent<Actor>()->OnGround(); i++)
        RunFrames();
    RunFrames(240);
    EXPECT_NEAR(DeltaAngle(0, model.EulerAngles().x), 0, 0.01f);
}

TEST_F(MotionTest, OnlyWheelsTurnThatTheModelHas)
{
    auto& renderer = Carry<ModelRenderer>();
    renderer.model = Content::Load<Model>("figures/machines/plough/Model");
    carrier.AddComponent<Body2D>();
    carrier.AddComponent<CircleCollider2D>();
    auto& skier = carrier.AddComponent<Actor_Skier>();
    skier.model = &renderer;
    skier.basePhysics.maxSpeed = 10;
    auto& car = carrier.AddComponent<CarVisuals>();
    car.frontWheelNodes = {"wheel_front_near", "wheel_misspelt"};
    carrier.SetActive(true);
    Quat body = renderer.Mesh()->GetTransform().Rotation();
    Quat before = renderer.FindNode("wheel_front_near", true)->Rotation();
    RunFrames(2);
    const Quat& wheel = renderer.FindNode("wheel_front_near", true)->Rotation();
    // 1,145.9 degrees a step, which is three turns and this.
    EXPECT_NEAR(Angle(before, wheel), 65.9f, 0.2f);
    EXPECT_EQ(renderer.Mesh()->GetTransform().Rotation(), body);
    RunFrames(4000);
    EXPECT_NEAR(Dot(wheel, wheel), 1, 1e-5f);
}

TEST_F(MotionTest, EachOfItsKindBeginsAnewWhenItIsSwitchedOn)
{
    auto& growing = Carry<ScaleTween>();
    auto& bobbing = Carry<Bounce>();
    auto& steps = Carry<UVStepper>();
    steps.GetObject().AddComponent<SpriteRenderer>().SetSharedMaterial(Content::Load<Material>("materials/Lit"));
    carrier.SetActive(true);
    for (int life = 0; life < 2; life++) {
        EXPECT_EQ(growing.GetTransform().Scale().x, 0);
        for (float offset : {0.0f, 0.5f, 1.0f, 0.0f, 0.5f}) {
            EXPECT_EQ(steps.GetComponent<SpriteRenderer>()->SharedMaterial()->textureOffset.x, offset);
            RunFrames(31);
        }
        EXPECT_EQ(growing.GetTransform().Scale().x, 1);
        EXPECT_NE(bobbing.GetTransform().Position(), Vec3());
        carrier.SetActive(false);
        EXPECT_EQ(bobbing.GetTransform().Position(), Vec3());
        EXPECT_EQ(steps.GetComponent<SpriteRenderer>()->SharedMaterial()->textureOffset.x, 0);
        carrier.SetActive(true);
    }
}

TEST_F(MotionTest, WhatIsSwitchedOffInTimeIsNotGivenBack)
{
    Object::Create("Pool").AddComponent<Pool>();
    Object& prefab = Object::Create("prefab", nullptr, false);
    prefab.AddComponent<TimedDestroy>();
    PooledRef early = Pool::Spawn(&prefab);
    Ref<Object> late = Pool::Spawn(&prefab);
    RunFrames(50);
    late->GetComponent<TimedDestroy>()->SetEnabled(false);
    RunFrames(20);
    EXPECT_FALSE(early.Get());
    EXPECT_TRUE(late->IsActive());
}
