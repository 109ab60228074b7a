// Between the world, the camera and the interface.
#include "core/GUIUtils.h"
#include "core/VisibilityMonitor.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/picture/Renderer.h"
#include "presentation/MainCamera.h"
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
    Location::OriginChanged.Raise(Vec3(300, 0));
    RunFrames();
    EXPECT_EQ(seen, 1);
}
