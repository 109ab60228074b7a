// The shadow below what rides or floats. It is drawn for real, into memory.
#include "core/Common.h"
#include "engine/content/Content.h"
#include "engine/picture/Camera.h"

#include "tests/DrawnGame.h"

using namespace vantrel;

namespace {

using BlobShadowTest = DrawnGame;

} // namespace

TEST_F(BlobShadowTest, DarkensSandWithoutMakingItBlue)
{
    auto& camera = Object::Create("Camera").AddComponent<Camera>();
    camera.clearColor = {1, 0.8f, 0.5f};
    camera.target = &Texture::MakeTarget(64, 64);
    Object* shadow = Instantiate(Content::Load<Object>("effects/BlobShadow"));
    shadow->GetTransform().SetWorldPosition({0, 0, 10});
    shadow->GetTransform().SetScale({20, 100, 1});
    RunFrames(2);
    Image image = camera.target->ReadPixels();
    const uint8_t* sand = image.At(32, 32);
    EXPECT_LT(sand[0], 230);
    EXPECT_GT(sand[0], sand[1]);
    EXPECT_GT(sand[1], sand[2]);
}
