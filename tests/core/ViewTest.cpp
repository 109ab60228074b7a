// Between the world, the camera and the interface.
#include "core/GUIUtils.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Pictures.h"
#include "engine/gui/WorldText.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/Renderer.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/camera/VisibilityMonitor.h"
#include "presentation/models/ModelRenderer.h"
#include "tests/TestGame.h"
#include "world/Location.h"

using namespace vantrel;

namespace {

class ViewTest : public TestGame {
protected:
    ViewTest()
    {
        Object& eye = Object::Create("MainCamera", nullptr, false);
        eye.AddComponent<Camera>();
        eye.AddComponent<MainCamera>();
        eye.GetTransform().SetPosition({0, 0, -20});
        eye.SetActive(true);
    }
};

} // namespace

TEST_F(ViewTest, ALabelStandsWhereItsObjectIsSeen)
{
    Instantiate(Content::Load<Object>("interface/Interface"));
    Transform& panel = Object::Create("panel").GetTransform();
    panel.SetPosition({120, -60, 0});
    panel.SetScale(0.5f);
    const Camera& world = MainCamera::Instance()->GetCamera();
    for (Vec3 place : {Vec3(0, 0), Vec3(3, -2, 4), Vec3(-5, 3, 30)}) {
        Vec3 local = GUIUtils::WorldToLocalPosition(place, panel);
        EXPECT_EQ(local.z, 0);
        Vec3 seen = world.WorldToViewport(place);
        Vec3 shown = Interface::GetCamera()->WorldToViewport(panel.ToWorld(local));
        EXPECT_LT(Distance(seen.XY(), shown.XY()), 1e-4f) << place.x;
        EXPECT_TRUE(CameraUtils::IsPointVisible(place));
    }
    EXPECT_FALSE(CameraUtils::IsPointVisible({500, 0}));
}

TEST_F(ViewTest, TheWorldKeepsItsEdgesWhileThePictureTurnsOver)
{
    MainCamera& camera = *MainCamera::Instance();
    RunFrames();
    int left = camera.GetCameraLeftPosX(0), right = camera.GetCameraRightPosX(0);
    EXPECT_LT(left, right);
    camera.SetFlipVertical(true);
    // Halfway one frame sees the picture exactly edge-on.
    for (int i = 0; i < 70; i++) {
        RunFrames(1, 1.0 / 64);
        EXPECT_EQ(camera.GetCameraLeftPosX(0), left) << i;
        EXPECT_EQ(camera.GetCameraRightPosX(0), right) << i;
    }
    EXPECT_EQ(camera.VPerspScale(), -1);
}

TEST_F(ViewTest, TheWorldReachesTheEdgesOfAWindowOfAnyShape)
{
    MainCamera& main = *MainCamera::Instance();
    for (float width : {0.3f, 0.75f, 1.0f}) {
        main.GetCamera().viewport = {0, 0, width, 1};
        RunFrames(1);
        for (float depth : {30.0f, 700.0f}) {
            int left = 0, right = 0;
            main.GetMaximumWorldWidth(depth, left, right);
            EXPECT_GE(right, main.GetCameraRightPosX(depth)) << width;
            EXPECT_LE(-left, main.GetCameraLeftPosX(depth)) << width;
            float away = depth - main.GetTransform().WorldPosition().z;
            EXPECT_GE(main.GetMaximumWorldHeight(depth), main.GetCamera().ViewportToWorld({0, 1, away}).y) << width;
        }
    }
}

TEST_F(ViewTest, NumbersAreWiderByHalfADigitForEachThousand)
{
    auto& text = Object::Create("text").AddComponent<WorldText>();
    for (auto [value, width] : {std::pair(7, 5.0f), {999, 15.0f}, {1234, 22.5f}, {1234567, 40.0f}})
        EXPECT_EQ(FontUtils::GetNumericStringWidth(text, value), width) << value;
}

TEST_F(ViewTest, ModelsAreDrawnRightBeforeAndBehindTheirWidget)
{
    Instantiate(Content::Load<Object>("interface/Interface"));
    int layer = Layers::Number("Interface");
    Object& panel = Object::Create("panel");
    panel.SetLayer(layer);
    panel.AddComponent<Panel>();
    Sprite* sprites[3];
    for (int i = 0; i < 3; i++) {
        sprites[i] = &Object::Create("sprite", &panel).AddComponent<Sprite>();
        sprites[i]->SetSpriteName("Coin");
        sprites[i]->SetDepth(i);
    }
    Object& model = Object::Create("model", nullptr, false);
    model.SetLayer(layer);
    auto& renderer = model.AddComponent<MeshRenderer>();
    Mesh& mesh = Content::MakeAsset<Mesh>();
    mesh.positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    mesh.triangles = {0, 1, 2};
    renderer.mesh = &mesh;
    Material* shared = Content::Load<Material>("materials/Lit");
    int queue = shared->queue;
    renderer.SetSharedMaterial(shared);

    // W for widgets, M for the mesh, from the rearmost on.
    auto drawn = [] {
        RunFrames(2);
        DrawList list;
        Interface::GetCamera()->Collect(list);
        std::string order;
        for (const DrawList::Item& item : list.Items())
            order += item.mesh ? std::string("M") : Concat("W", item.indexCount / 6);
        return order;
    };
    EXPECT_EQ(drawn(), "W3");
    Object* front = GUIUtils::Instantiate(&model, sprites[1]);
    front->SetActive(true);
    EXPECT_EQ(drawn(), "W1W1MW1");
    DestroyNow(front);
    Object* back = GUIUtils::Instantiate(&model, sprites[1], GUIUtils::RenderType::BACK);
    back->SetActive(true);
    EXPECT_EQ(drawn(), "W1MW1W1");
    DestroyNow(back);
    EXPECT_EQ(shared->queue, queue);

    // From the pool the same model comes to another widget, now behind it.
    Object::Create("Pool").AddComponent<Pool>();
    Object* pooled = GUIUtils::Spawn(&model, sprites[0]);
    EXPECT_EQ(drawn(), "W1MW1W1");
    Pool::Despawn(pooled);
    RunFrames();
    EXPECT_EQ(GUIUtils::Spawn(&model, sprites[2], GUIUtils::RenderType::BACK), pooled);
    EXPECT_EQ(drawn(), "W1W1MW1");

    // New clothes mean a new renderer, which is drawn where the old one was.
    DestroyNow(pooled->GetComponent<MeshRenderer>());
    auto& changed = pooled->AddComponent<MeshRenderer>();
    changed.mesh = &mesh;
    changed.SetSharedMaterial(shared);
    EXPECT_EQ(drawn(), "W1W1MW1");
}

TEST_F(ViewTest, WhatComesIntoViewSaysSoOnce)
{
    auto& monitor = Object::Create("cabin").AddComponent<VisibilityMonitor>();
    int seen = 0;
    monitor.BecameVisible.Add({[&] { seen++; }});
    RunFrames(3);
    EXPECT_EQ(seen, 1);

    monitor.GetTransform().SetPosition({200, 0});
    monitor.SetEnabled(false);
    monitor.SetEnabled(true);
    RunFrames();
    // The world shifts with all that is in it, so nothing comes nearer.
    WorldEvents::ShiftOrigin(Vec3(300, 0));
    RunFrames();
    EXPECT_EQ(seen, 1);
}
