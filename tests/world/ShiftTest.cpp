// The world is shifted back to its origin now and then. Nobody may see it: two pictures of the same moment are
// compared.
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/SkyDome.h"

#include "tests/DrawnGame.h"

using namespace vantrel;

namespace {

class ShiftTest : public DrawnGame, public testing::WithParamInterface<const char*> {
protected:
    static constexpr int Width = 320, Height = 180;

    // Draws only what the test asks for, not each frame.
    ShiftTest() { Screen::DrawWithoutWindow(false); }

    // The world as it is now, without what lies over it.
    static Image Draw()
    {
        static PerGame<Ref<Texture>> s_target;
        if (!*s_target)
            s_target = &Texture::MakeTarget(Width, Height);
        for (Camera* camera : {SkyDome::Instance()->skyCamera.Get(), &MainCamera::Instance()->GetCamera()}) {
            camera->target = *s_target;
            camera->Render();
            camera->target = nullptr;
        }
        return (*s_target)->ReadPixels();
    }
    // Share of the picture that looks clearly different.
    static float Difference(const Image& a, const Image& b)
    {
        int count = 0;
        for (int y = 0; y < Height; y++)
            for (int x = 0; x < Width; x++) {
                int most = 0;
                for (int part = 0; part < 3; part++)
                    most = std::max(most, std::abs(int(a.At(x, y)[part]) - int(b.At(x, y)[part])));
                count += most > 24;
            }
        return float(count) / (Width * Height);
    }
};

} // namespace

TEST_P(ShiftTest, NothingJumps)
{
    auto* mission = Content::Load<Mission>(Concat("missions/", GetParam()));
    Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {mission};
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    ASSERT_TRUE(Mission::Instance() && Location::Instance());
    Mission::Instance()->Begin();
    float moved = 0;
    // Later the hero may be caught, and all changes at once.
    for (int second = 0; second < 15; second++) {
        Input::PressKey(Key::Space, second % 3 == 0);
        RunFrames(59);
        if (second % 5 != 4)
            continue;
        RunFrames(1, 0);
        Image before = Draw();
        RunFrames(1, 0);
        float still = Difference(before, Draw());
        Location::Instance()->RecentreOrigin();
        RunFrames(1, 0);
        EXPECT_LT(Difference(before, Draw()), still + 0.01f) << "after " << second;
        RunFrames(6);
        moved = std::max(moved, Difference(before, Draw()));
    }
    EXPECT_GT(moved, 0.05f) << "there is something to be seen";
}

INSTANTIATE_TEST_SUITE_P(All, ShiftTest, testing::Values("WorldMountain", "WorldGorge", "WorldCoast", "WorldMoonlight"),
                         [](auto& info) { return std::string(info.param); });
