// Cameras that draw for others. They draw for real, into memory.
#include "presentation/camera/AuxiliaryCameras.h"
#include "engine/content/Content.h"
#include "engine/picture/Camera.h"

#include "tests/DrawnGame.h"

using namespace vantrel;

namespace {

class AuxiliaryCamerasTest : public DrawnGame {
protected:
    static BackgroundTextureCamera& Background(const char* name, int order, const Color& color)
    {
        Object& object = Object::Create(name, nullptr, false);
        auto& camera = object.AddComponent<Camera>();
        camera.order = order;
        camera.clearColor = color;
        auto& background = object.AddComponent<BackgroundTextureCamera>();
        object.SetActive(true);
        return background;
    }
    static Color Middle(const Texture& texture)
    {
        Image image = texture.ReadPixels();
        const uint8_t* pixel = image.At(texture.Width() / 2, texture.Height() / 2);
        return Color(pixel[0], pixel[1], pixel[2]) * (1.0f / 255);
    }
};

} // namespace

TEST_F(AuxiliaryCamerasTest, BackgroundsAreDrawnInTheirOrder)
{
    BackgroundTextureCamera& last = Background("Last", 2, {0, 1, 0});
    Background("First", -1, {1, 0, 0});
    Background("Blind", 5, {0, 0, 1}).GetCamera().layers = {};
    Object& object = Object::Create("Renderer", nullptr, false);
    auto& renderer = object.AddComponent<BackgroundTextureRenderer>();
    renderer.renderCamera = &object.AddComponent<Camera>();
    renderer.renderCamera->target = &Texture::MakeTarget(64, 36);
    renderer.blurMaterial = Content::Load<Material>("demo/cameras/Blur");
    object.SetActive(true);
    RunFrames(2);
    EXPECT_GT(Middle(*renderer.rawTexture).g, 0.9f);
    EXPECT_GT(Middle(*renderer.renderCamera->target).g, 0.9f);

    last.GetObject().SetActive(false);
    RunFrames(2);
    EXPECT_GT(Middle(*renderer.renderCamera->target).r, 0.9f);
    for (BackgroundTextureCamera* one : BackgroundTextureCamera::Instances())
        one->GetObject().SetActive(false);
    RunFrames(1);
    EXPECT_FALSE(renderer.renderCamera->IsEnabled());
}

TEST_F(AuxiliaryCamerasTest, OthersSeeWithTheSameProjection)
{
    Object* root = Instantiate(Content::Load<Object>("demo/cameras/Helpers"));
    auto* depth = root->GetComponentInChildren<DepthCamera>();
    auto& main = *depth->GetComponent<Camera>();
    auto& copy = Object::Create("Copy").AddComponent<Camera>();
    copy.GetObject().AddComponent<CopyCameraProjectionMatrix>().targetCamera = &main;
    // From beside the middle, as the main camera often looks.
    Mat4 shifted = main.Projection();
    shifted.At(0, 2) = 0.4f;
    main.SetProjection(shifted);
    RunFrames(2);
    EXPECT_EQ(copy.Projection(), shifted);
    EXPECT_EQ(root->GetComponentInChildren<RenderToTexture>()->subCamera->Projection(), shifted);

    // The hero is 9 away, where the camera sees 14 deep; above him is nothing.
    Vec3 hero = main.WorldToViewport({0.5f, 1.5f, 0});
    Image image = depth->renderTexture->ReadPixels();
    auto at = [&](float x, float y) {
        return image.At(int(x * float(depth->renderTexture->Width())), int(y * float(depth->renderTexture->Height())));
    };
    EXPECT_NEAR(at(hero.x, hero.y)[0] / 255.0f, 9.0f / 14, 0.06f);
    EXPECT_EQ(at(hero.x, hero.y)[1], 0);
    EXPECT_EQ(at(hero.x, 0.97f)[1], 255);

    // In a mirrored picture the other cameras see nothing inside out.
    main.invertsCulling = true;
    RunFrames(1);
    for (const Camera* camera : {&copy, root->GetComponentInChildren<RenderToTexture>()->subCamera.Get(),
                                 Object::Find("DepthCamera")->GetComponent<Camera>()})
        EXPECT_TRUE(camera->invertsCulling) << camera->Name();
}
