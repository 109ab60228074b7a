#include "ui/photos/WorldPicture.h"

#include "engine/object/Frame.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Texture.h"
#include "engine/system/PerGame.h"
#include "presentation/camera/MainCamera.h"
#include "world/SkyDome.h"

namespace vantrel {

namespace {

PerGame<std::vector<std::shared_ptr<WorldPicture>>> s_waiting;
// Kept for the next one: they are all of one size until the window changes.
PerGame<Ref<Texture>> s_target;

Texture& FindTarget(const WorldPicture& picture)
{
    Ref<Texture>& target = *s_target;
    if (!target || target->Width() != picture.width || target->Height() != picture.height)
        target = &Texture::MakeTarget(picture.width, picture.height, picture.samples);
    return *target;
}

void DrawInto(Camera& camera, Texture& target)
{
    Ref<Texture> own = std::exchange(camera.target, &target);
    camera.Render();
    camera.target = own;
}

Image DrawWorld(MainCamera& main, const WorldPicture& picture)
{
    if (picture.target)
        main.SnapToTemporaryTarget(*picture.target);
    Texture& target = FindTarget(picture);
    Ref<SkyDome> dome = SkyDome::Instance();
    if (Ref<SkyDomeCamera> eye = SkyDomeCamera::Instance())
        eye->FollowMainCamera();
    if (Camera* sky = dome && dome->skyCamera ? dome->skyCamera.Get() : main.skyCamera.Get())
        DrawInto(*sky, target);
    DrawInto(main.GetCamera(), target);
    if (picture.target)
        main.RevertFromTemporaryTarget();
    if (Ref<SkyDomeCamera> eye = SkyDomeCamera::Instance())
        eye->FollowMainCamera();
    Image image = target.ReadPixels();
    for (size_t i = 3; i < image.pixels.size(); i += 4)
        image.pixels[i] = 255;
    return image;
}

// Dusk over a slope.
Image DrawPlain(int width, int height)
{
    Image image{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    const Color snow = Color::Hex(0xeef2ff), low = Color::Hex(0xffd6a8), high = Color::Hex(0x4d69ae);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            float up = float(y) / float(height), slope = 0.5f - 0.3f * float(x) / float(width);
            Color color = up < slope ? snow : Lerp(low, high, (up - slope) / (1 - slope));
            uint8_t* pixel = image.At(x, y);
            pixel[0] = uint8_t(color.r * 255);
            pixel[1] = uint8_t(color.g * 255);
            pixel[2] = uint8_t(color.b * 255);
            pixel[3] = 255;
        }
    return image;
}

const FrameJoin s_draw{Stage::Draw, -10, [] {
                           for (const auto& picture : std::exchange(*s_waiting, {})) {
                               Ref<MainCamera> main = MainCamera::Instance();
                               picture->image = main && Screen::IsDrawn() ? DrawWorld(*main, *picture)
                                                                          : DrawPlain(picture->width, picture->height);
                               picture->isDrawn = true;
                           }
                       }};

} // namespace

void WorldPicture::DrawLater(std::shared_ptr<WorldPicture> picture) { s_waiting->push_back(std::move(picture)); }

} // namespace vantrel
