// What models do by themselves, and the light that they stand in.
#include "engine/content/Content.h"
#include "engine/figures/Skin.h"
#include "player/Actor.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/Hover.h"
#include "presentation/models/BoardAnimations.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelChores.h"
#include "presentation/models/ModelDressing.h"
#include "presentation/models/ModelLookNode.h"
#include "presentation/models/ModelRenderer.h"
#include "ui/core/GUIModel.h"
#include "world/Daylight.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class ModelsTest : public TestGame {
protected:
    Object& root = Object::Create("model", nullptr, false);
    Transform& part = Object::Create("part", &root).GetTransform();
};

} // namespace

TEST_F(ModelsTest, AHeadTurnsAsFarAsItMayAndBack)
{
    auto& node = root.AddComponent<ModelLookNode>();
    node.segments.resize(1);
    node.segments[0].transform = &part;
    // The head looks along +x as it is.
    node.segments[0].baseWorldRotation = {};
    auto& mesh = root.AddComponent<ModelMesh>();
    root.SetActive(true);
    auto look = [](float degrees, int frames) {
        for (int i = 0; i < frames; i++) {
            MainCamera::ModelLookAtUpdated.Raise(Quat::AngleAxis(degrees, Vec3::Up) * Vec3::Right * 10, false);
            RunFrames(1);
        }
    };
    Time::SetScale(0);
    look(45, 120);
    EXPECT_LT(Angle(part.Rotation(), Quat::AngleAxis(30, Vec3::Up)), 1);
    // Animations set the head straight in each frame, before the look turns it.
    part.SetRotation({});
    MainCamera::ModelLookAtDisabled.Raise();
    RunFrames(1);
    EXPECT_GT(Angle(part.Rotation(), Quat()), 20);
    for (int i = 0; i < 21; i++) {
        part.SetRotation({});
        RunFrames(1);
    }
    EXPECT_LT(Angle(part.Rotation(), Quat()), 0.1f);
    look(180, 60);
    EXPECT_LT(Angle(part.Rotation(), Quat()), 0.1f);
    mesh.SetLookAtEnabled(false);
    look(20, 60);
    EXPECT_LT(Angle(part.Rotation(), Quat()), 0.1f);
    mesh.SetLookAtEnabled(true);
    MainCamera::ModelLookAtUpdated.Raise({10, 0, 0}, true);
    MainCamera::ModelLookAtUpdated.Raise(Quat::AngleAxis(20, Vec3::Up) * Vec3::Right * 10, true);
    EXPECT_LT(Angle(part.Rotation(), Quat::AngleAxis(20, Vec3::Up)), 0.1f);
}

TEST_F(ModelsTest, SpringsShootOutWithEachJumpAndFoldAfterTheLast)
{
    auto& springs = root.AddComponent<BoardSpringAnimation>();
    springs.audioSourceSettings = &Content::MakeAsset<AudioSourceSettings>();
    springs.springNodes = {&part};
    root.SetActive(true);
    EXPECT_EQ(part.Scale().z, 0);
    float longest = 0, shortest = 1;
    for (int jump = 0; jump < 2; jump++) {
        springs.OnModelEvent({"jump"});
        for (int i = 0; i < (jump ? 55 : 18); i++) {
            RunFrames(1);
            longest = std::max(longest, part.Scale().z);
            shortest = std::min(shortest, part.Scale().z);
        }
    }
    EXPECT_GT(longest, 2);
    EXPECT_GT(shortest, 0.1f);
    RunFrames(70);
    EXPECT_EQ(part.Scale().z, 0);
    springs.OnModelEvent({"shop"});
    EXPECT_EQ(part.Scale().z, 1);
}

TEST_F(ModelsTest, AFigureOnABoardLeansIntoSuddenTurns)
{
    auto& model = root.AddComponent<ModelRenderer>();
    model.model = Content::Load<Model>("figures/hero/Model");
    auto& lean = root.AddComponent<BoardParamAnimator>();
    lean.model = &model;
    root.GetTransform().SetEulerAngles({0, 0, 350});
    root.SetActive(true);
    RunFrames(1);
    EXPECT_NEAR(model.GetFloat("lean"), 0, 0.1f);
    root.GetTransform().SetEulerAngles({0, 0, 10});
    RunFrames(1);
    EXPECT_NEAR(model.GetFloat("lean"), -20 * 11 / 12.0f, 0.1f);
}

TEST_F(ModelsTest, WhatHoversStaysNearItsPlaceAlsoWhilePaused)
{
    auto& hover = part.GetObject().AddComponent<HoverRotate>();
    part.SetPosition({5, 0, 0});
    root.SetActive(true);
    Time::SetScale(0);
    RunFrames(1);
    EXPECT_LT((part.Position() - Vec3{5, 0, 0}).Length(), 0.01f);
    float farthest = 0;
    for (int i = 0; i < 600; i++) {
        RunFrames(1);
        farthest = std::max(farthest, std::fabs(part.Position().x - 5));
        ASSERT_LE(std::fabs(part.Position().x - 5), 0.2001f);
        ASSERT_LT(Angle(part.Rotation(), Quat()), 30.1f);
    }
    EXPECT_GT(farthest, 0.15f);
    hover.SetMagnitudeScale(0);
    RunFrames(1);
    EXPECT_EQ(part.Position(), (Vec3{5, 0, 0}));
}

TEST_F(ModelsTest, PartsAndLooksComeAndGo)
{
    auto& fixture = root.AddComponent<ModelFixture>();
    fixture.objects = {&part.GetObject()};
    root.SetActive(true);
    EXPECT_FALSE(part.GetObject().IsActive());
    fixture.OnModelEvent({"coal_enable"});
    EXPECT_TRUE(part.GetObject().IsActive());
    root.SetActive(false);
    root.SetActive(true);
    EXPECT_FALSE(part.GetObject().IsActive());

    auto& makeup = root.AddComponent<ModelMakeup>();
    EXPECT_NE(makeup.FindFault(), "");
    makeup.variants = {{"plain", {}, {}}, {"festive", {&part.GetObject()}, {}}};
    makeup.SetVariant("festive");
    EXPECT_TRUE(part.GetObject().IsActive());
    makeup.SetVariant("unknown");
    EXPECT_FALSE(part.GetObject().IsActive());
}

TEST_F(ModelsTest, AFigureInAMenuMayBeExchanged)
{
    auto& renderer = part.GetObject().AddComponent<ModelRenderer>();
    renderer.model = Content::Load<Model>("figures/costumes/Fox/Model");
    auto& model = root.AddComponent<GUIModel>();
    root.SetActive(true);
    model.SetBool("freeze", false);
    renderer.model = Content::Load<Model>("figures/costumes/Cook/Model");
    RunFrames(2);
    // The old figure's board went with it: only the new figure is told.
    model.SetBool("freeze", true);
    EXPECT_TRUE(renderer.GetBool("freeze"));
}

TEST_F(ModelsTest, ClothesMoveOntoAFigureWithTheSameBones)
{
    Object& clothes = Object::Create("clothes", nullptr, false);
    Object& arm = Object::Create("arm", &clothes);
    auto& skin = clothes.AddComponent<Skin>();
    skin.bones = {&arm.GetTransform(), &Object::Create("hand", &arm).GetTransform(),
                  &Object::Create("tail", &clothes).GetTransform()};
    Object& hisArm = Object::Create("arm", &root);
    Object& hisHand = Object::Create("hand", &hisArm);
    auto& transfer = clothes.AddComponent<SkinnedMeshTransfer>();
    transfer.renderers = {&skin};
    transfer.newRoot = &root.GetTransform();
    clothes.SetActive(true);
    RunFrames(1);
    EXPECT_EQ(skin.bones[0], &hisArm.GetTransform());
    EXPECT_EQ(skin.bones[1], &hisHand.GetTransform());
    EXPECT_FALSE(skin.bones[2]);
    EXPECT_NE(TakeErrors().find("'tail'"), std::string::npos);
}

TEST_F(ModelsTest, WhatLooksOutOfASnowballIsWhatHeWears)
{
    auto& hero = *Content::Load<Model>("figures/hero/Model");
    Ref<ModelMesh> usual = hero.mesh;
    hero.mesh = Content::Load<ModelMesh>("figures/costumes/Diver/Mesh");
    Object& ball = *Instantiate(Content::Load<Object>("figures/machines/snowball/Snowball"));
    hero.mesh = usual;
    auto look = [&](const char* path) {
        return ball.GetTransform().Find(path)->GetObject().GetComponent<MeshRenderer>()->mesh;
    };
    EXPECT_EQ(look("Grow/Spin/Head"), Content::Load<Mesh>("shapes/costumes/Diver/Head.mesh"));
    EXPECT_EQ(look("Grow/Spin/ArmFar"), Content::Load<Mesh>("shapes/costumes/Diver/Forearm.mesh"));
    EXPECT_EQ(look("Grow/Spin/Boot"), Content::Load<Mesh>("shapes/costumes/Diver/Boot.mesh"));
}

TEST_F(ModelsTest, TheHerosFeetAreSideBySideOnSkisWhateverBecomesOfHim)
{
    auto& board = *Content::Load<Model>("figures/boards/Model");
    Ref<ModelMesh> usual = board.mesh;
    std::vector<const ModelRenderer*> bodies;
    for (const char* body : {"player/Hero", "player/HeroFrozen", "player/HeroPiledrive", "player/HeroSecondChance"}) {
        const ModelRenderer& look = *Content::Load<Actor>(body)->model;
        bodies.push_back(Instantiate(&look.GetObject())->GetComponent<ModelRenderer>());
    }
    for (const char* name : {"Racing", "Tray", "First"}) {
        board.mesh = Content::Load<ModelMesh>(Concat("figures/boards/", name, "/Mesh"));
        RunFrames(2);
        for (const ModelRenderer* body : bodies)
            EXPECT_EQ(body->GetBool("ski"), std::string_view(name) != "Tray") << name;
    }
    board.mesh = usual;
}

TEST_F(ModelsTest, SkisThatStandAreLevelUnlessSomebodyWearsThem)
{
    Object& snowball = Object::Create("snowball");
    Object& pedestal = Object::Create("pedestal", &snowball);
    Object& hero = Object::Create("hero", &snowball);
    hero.AddComponent<ModelMesh>();
    const auto& skis = *Content::Load<ModelMesh>("figures/boards/First/Mesh");
    for (Object* place : {&pedestal, &hero}) {
        const Transform& pair = skis.Instantiate(place->GetTransform(), {}, {}, 1)->GetTransform();
        auto ahead = [&] { return pair.Find("Near")->Position().x - pair.Find("Far")->Position().x; };
        float worn = place == &hero ? 0.64f : 0;
        EXPECT_NEAR(ahead(), worn, 1e-4f);
        place->GetTransform().SetRotation(Quat::Euler(0, 0, 90));
        RunFrames(1);
        EXPECT_NEAR(ahead(), worn, 1e-4f);
        place->GetTransform().SetRotation(Quat::Euler(0, 0, 0));
        RunFrames(1);
        EXPECT_NEAR(ahead(), 0.64f, 1e-4f);
        snowball.GetTransform().SetRotation(Quat::Euler(0, 0, 90));
        RunFrames(1);
        EXPECT_NEAR(ahead(), 0.64f, 1e-4f) << "in a snowball that rolls";
    }
}

TEST_F(ModelsTest, AModelWearsOneOfItsVariantsAtATime)
{
    Object& hat = Object::Create("hat", nullptr, false);
    auto& model = Content::MakeAsset<Model>();
    model.mesh = &hat.AddComponent<ModelMesh>();
    auto& mesh = root.AddComponent<ModelMesh>();
    mesh.nodes = {{"part", &part}};
    mesh.variants = {{"two", {{&model, "part", {0, 1, 0}, {}}, {&model, "part", {}, {}}}}, {"bare", {}}};
    root.SetActive(true);
    for (int i = 0; i < 2; i++) {
        mesh.SetVariant("two");
        RunFrames(1);
        ASSERT_EQ(part.ChildCount(), 2);
        EXPECT_EQ(part.Child(0)->Position(), Vec3::Up);
    }
    mesh.SetVariant("unknown");
    RunFrames(1);
    EXPECT_EQ(part.ChildCount(), 0);
}

TEST_F(ModelsTest, EachHourHoldsBeforeTheNextLeadsOver)
{
    auto& daylight = root.AddComponent<Daylight>();
    daylight.roundLength = 10000;
    daylight.hours.resize(2);
    daylight.hours[0].fogColour = Color{0, 0, 0};
    daylight.hours[1].distance = 6000;
    daylight.hours[1].fogColour = Color{1, 1, 1};
    EXPECT_EQ(daylight.FindFault(), "");
    for (auto [distance, light] : std::vector<std::pair<float, float>>{
             {0, 0}, {5000, 0}, {5500, 0.5f}, {6000, 1}, {9000, 1}, {9750, 0.15625f}, {10000, 0}, {15500, 0.5f}})
        EXPECT_NEAR(daylight.At(distance).fogColour.r, light, 0.001f) << distance;
    daylight.hours[1].distance = 12000;
    EXPECT_NE(daylight.FindFault(), "");
}
