#include "engine/content/Content.h"
#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/gui/Pictures.h"
#include "engine/gui/WorldText.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Screen.h"
#include "engine/picture/ScreenBuffers.h"
#include "engine/picture/Strip.h"

#include "tests/DrawnGame.h"

#include <atomic>
#include <dlfcn.h>
#include <epoxy/gl.h>
#include <pthread.h>
#include <thread>

using namespace engine;

namespace {

class CameraTest : public TestGame {};

TEST_F(CameraTest, ConvertsBetweenWorldAndScreenThroughAnyProjection)
{
    Object& object = Object::Create("camera");
    object.GetTransform().SetPosition({100, 50, -50});
    auto& camera = object.AddComponent<Camera>();
    EXPECT_NEAR(camera.Aspect(), 16.0f / 9, 0.001f);
    auto near = [](Vec3 a, Vec3 b) { return Distance(a, b) < 0.01f; };
    EXPECT_TRUE(near(camera.WorldToViewport({100, 50, 0}), {0.5f, 0.5f, 50}));
    auto turnsBack = [&] {
        for (Vec3 world : {Vec3{90, 55, 0}, Vec3{130, 20, 30}})
            EXPECT_TRUE(near(camera.ViewportToWorld(camera.WorldToViewport(world)), world));
    };
    turnsBack();
    // What lies to the right and higher is to the right and higher on the screen.
    Vec3 place = camera.WorldToScreen({110, 55, 0});
    EXPECT_GT(place.x, 640);
    EXPECT_GT(place.y, 360);
    camera.SetProjection(Camera::OffCenter(-0.1f, 0.3f, -0.1f, 0.2f, 0.5f, 500));
    turnsBack();
    Mat4 mirrored = Camera::Perspective(40, 1.5f, 0.3f, 500);
    mirrored.At(0, 0) *= -1;
    camera.SetProjection(mirrored);
    EXPECT_LT(camera.WorldToViewport({110, 50, 0}).x, 0.5f);
    camera.ResetProjection();
    camera.isOrthographic = true;
    turnsBack();
    camera.widestAspect = 1;
    EXPECT_EQ(camera.PixelRect(), (Rect{280, 0, 720, 720}));
}

TEST_F(CameraTest, ParticlesStayInPlaceWhenTheirSpaceChanges)
{
    Object& object = Object::Create("particles");
    object.GetTransform().SetWorldPose({10, 0, 0}, Quat::Euler(0, 0, 90));
    auto& particles = object.AddComponent<ParticleSystem>();
    particles.rate = 0;
    particles.speed = {0, 0};
    particles.lifetime = {1, 1};
    particles.shapeSize = {4, 4, 4};
    particles.shape = ParticleSystem::Shape::Box;
    particles.Emit(30);
    Vec3 before = particles.Particles()[3].position;
    particles.SetSpace(ParticleSystem::Space::Local);
    EXPECT_LT(Distance(object.GetTransform().ToWorld(particles.Particles()[3].position), before), 0.001f);
    particles.SetSpace(ParticleSystem::Space::World);
    object.GetTransform().Move({100, 0, 0});
    EXPECT_NEAR(particles.Particles()[3].position.x, before.x + 100, 0.001f);
    particles.SetEmitting(false);
    particles.rate = 1000;
    RunFrames(30);
    EXPECT_EQ(particles.Count(), 30);
    RunFrames(40);
    EXPECT_EQ(particles.Count(), 0);
}

TEST_F(CameraTest, ParticlesKeepTheirTime)
{
    Object& object = Object::Create("particles");
    auto& particles = object.AddComponent<ParticleSystem>();
    particles.rate = 0;
    particles.speed = {0, 0};
    particles.lifetime = {100, 100};
    particles.startColor = Color(1, 0, 0);
    particles.otherStartColor = Color();
    // A burst that is due after the system's end still comes.
    particles.duration = 0.1f;
    particles.loops = false;
    particles.bursts = {{0.5f, {20, 20}}};
    RunFrames(20);
    EXPECT_EQ(particles.Count(), 0);
    RunFrames(20);
    ASSERT_EQ(particles.Count(), 20);
    EXPECT_FALSE(particles.IsPlaying());
    EXPECT_NE(particles.Particles()[0].color, particles.Particles()[1].color);

    // On a slow machine particles lie as evenly along the way as on a fast one.
    particles.Clear();
    particles.bursts.clear();
    particles.ratePerDistance = 1;
    particles.loops = true;
    particles.Play();
    RunFrames();
    object.GetTransform().SetPosition({10, 0, 0});
    RunFrames(1, 0.2);
    ASSERT_EQ(particles.Count(), 10);
    Bounds bounds = particles.GetBounds();
    EXPECT_GT(bounds.max.x - bounds.min.x, 9);

    // Particles that run by real time sway about their places while the game stands still, and don't drift away.
    particles.ratePerDistance = 0;
    particles.usesUnscaledTime = true;
    particles.sway = {5, 0, 0};
    Time::SetScale(0);
    float from = particles.Particles()[0].position.x, farthest = 0;
    for (int i = 0; i < 600; i++) {
        RunFrames();
        farthest = std::max(farthest, std::fabs(particles.Particles()[0].position.x - from));
    }
    EXPECT_LT(farthest, 2);
}

TEST_F(CameraTest, AStripFollowsItsLine)
{
    Strip strip;
    strip.tile = 5;
    strip.isLit = true;
    std::vector<StripPoint> points;
    for (int i = 0; i <= 4; i++)
        points.push_back({{float(i) * 5, 0, 0}, {float(i) * 5, float(i), 0}, Color(float(i) / 4, 0, 0)});
    strip.Write(points, 3);
    const Mesh& mesh = strip.GetMesh();
    EXPECT_EQ(mesh.triangles.size(), 4u * 2 * 2 * 3);
    EXPECT_EQ(mesh.positions[strip.Corner(4, 1)], (Vec3{20, 2, 0}));
    EXPECT_EQ(mesh.colors[strip.Corner(4, 1)].r, 255);
    EXPECT_NEAR(mesh.uvs[strip.Corner(4, 2)].x, 4, 0.1f);
    // The strip's front is towards the viewer, who looks along +z.
    EXPECT_LT(mesh.normals[strip.Corner(2, 1)].z, -0.9f);
    // The mesh is rewritten in place, and gone with the strip.
    uint32_t version = mesh.Version();
    points.pop_back();
    strip.tile = 0;
    strip.Write(points);
    EXPECT_NE(mesh.Version(), version);
    EXPECT_EQ(mesh.bounds.max, (Vec3{15, 3, 0}));
    EXPECT_EQ(mesh.uvs[strip.Corner(3, 0)].x, 1);
    Ref<Mesh> seen = &strip.GetMesh();
    strip = Strip();
    EXPECT_FALSE(seen);
}

class PictureTest : public DrawnGame {
protected:
    static Image Draw(const char* scene)
    {
        Object* root = Instantiate(Content::Load<Object>(scene));
        RunFrames(2);
        Texture& target = Texture::MakeTarget(320, 180);
        auto cameras = Camera::All();
        for (Camera* camera : cameras) {
            camera->target = &target;
            camera->Render();
        }
        DestroyNow(root);
        return target.ReadPixels();
    }
    // The part is given from the lower left, in shares of the picture.
    static Color Average(const Image& image, const Rect& part)
    {
        Color sum(0, 0, 0, 0);
        int count = 0;
        for (int y = int(part.y * 180); y < int(part.Top() * 180); y++)
            for (int x = int(part.x * 320); x < int(part.Right() * 320); x++, count++) {
                const uint8_t* p = image.At(x, y);
                sum = sum + Color(p[0], p[1], p[2]) * (1.0f / 255);
            }
        return sum * (1.0f / float(count));
    }
};

TEST_F(PictureTest, ShowsWhatIsWhereInWhichColour)
{
    Image image = Draw("demo/Hero");
    Color sky = Average(image, {0.05f, 0.9f, 0.2f, 0.08f});
    EXPECT_GT(sky.b, sky.r + 0.2f);
    Color snow = Average(image, {0.1f, 0.02f, 0.3f, 0.15f});
    EXPECT_GT(std::min({snow.r, snow.g, snow.b}), 0.8f);
    Color jacket = Average(image, {0.54f, 0.48f, 0.02f, 0.05f});
    EXPECT_GT(jacket.r, jacket.b + 0.4f);

    // Seen in a mirror the jacket is on the other side, and still not inside out.
    Lighting::Values().hasFog = false;
    Camera* camera = nullptr;
    Object* root = Instantiate(Content::Load<Object>("demo/Hero"));
    camera = root->GetComponentInChildren<Camera>();
    Mat4 mirrored = camera->Projection();
    mirrored.At(0, 0) *= -1;
    camera->SetProjection(mirrored);
    camera->invertsCulling = true;
    camera->target = &Texture::MakeTarget(320, 180);
    RunFrames(2);
    camera->Render();
    jacket = Average(camera->target->ReadPixels(), {0.44f, 0.48f, 0.02f, 0.05f});
    EXPECT_GT(jacket.r, jacket.b + 0.4f);
}

static void MakeSnow()
{
    Mesh& floor = Content::MakeAsset<Mesh>();
    floor.positions = {{-20, 0, -20}, {-20, 0, 20}, {20, 0, 20}, {20, 0, -20}};
    floor.normals.assign(4, Vec3::Up);
    // Below 0 the material shows the snow from above, not the side of a cut.
    floor.uvs.assign(4, {0, -1});
    floor.triangles = {0, 1, 2, 0, 2, 3};
    floor.RecalculateBounds();
    auto& ground = Object::Create("ground").AddComponent<MeshRenderer>();
    ground.mesh = &floor;
    ground.SetSharedMaterial(Content::Load<Material>("materials/SnowGround"));
}

TEST_F(PictureTest, TheSunThrowsShadowsOnTheGroundAlone)
{
    // From above, with the sun at the right: a shadow as long as its thing is high falls to the left.
    Lighting::Values().sunDirection = {-1, -1, 0};
    Lighting::Values().hasFog = false;
    MakeSnow();
    auto& rock = Object::Create("rock").AddComponent<MeshRenderer>();
    rock.mesh = Content::Load<Mesh>("shapes/rocks/RockRound.mesh");
    rock.SetSharedMaterial(Content::Load<Material>("materials/Lit"));
    rock.GetTransform().SetPosition({0, 4, 0});

    Object& eye = Object::Create("eye");
    eye.GetTransform().SetWorldPose({0, 30, 0}, Quat::Euler(90, 0, 0));
    auto& camera = eye.AddComponent<Camera>();
    camera.isOrthographic = true;
    camera.size = 9;
    camera.target = &Texture::MakeTarget(320, 180);
    // How light a square of 1 unit around x is.
    auto lightAt = [&](float x) {
        camera.Render();
        return Average(camera.target->ReadPixels(), {0.5f + (x - 0.5f) / 32, 0.47f, 1.0f / 32, 0.06f}).r;
    };
    EXPECT_LT(lightAt(-4.5f), 0.75f);
    EXPECT_GT(lightAt(4.5f), 0.95f);
    EXPECT_GT(lightAt(-9), 0.95f);
    // What lies below the ground is not in the sun's way.
    rock.GetTransform().SetPosition({0, -4, 0});
    EXPECT_GT(lightAt(4), 0.95f);
    rock.GetTransform().SetPosition({0, 4, 0});
    rock.SetEnabled(false);
    EXPECT_GT(lightAt(-4.5f), 0.95f);
}

TEST_F(PictureTest, AThinShadowIsOneLineAlsoAtALowAngle)
{
    Lighting::Values().sunDirection = {0, -1, 0.3f};
    Lighting::Values().hasFog = false;
    MakeSnow();
    // The pole itself is too high to be seen: only its shadow crosses the picture.
    auto& pole = Object::Create("pole").AddComponent<MeshRenderer>();
    pole.mesh = Content::Load<Mesh>("shapes/rocks/RockRound.mesh");
    pole.SetSharedMaterial(Content::Load<Material>("materials/Lit"));
    pole.GetTransform().SetWorldPose({0, 8, 0}, Quat::Euler(0, 3, 0));
    pole.GetTransform().SetScale({30, 0.12f, 0.12f});

    Object& eye = Object::Create("eye");
    eye.GetTransform().SetWorldPose({0, 1.8f, -40}, Quat::Euler(2.5f, 0, 0));
    auto& camera = eye.AddComponent<Camera>();
    camera.target = &Texture::MakeTarget(320, 180);
    camera.fieldOfView = 12;
    auto draw = [&] {
        camera.Render();
        return camera.target->ReadPixels();
    };
    Image shaded = draw();
    pole.SetEnabled(false);
    Image plain = draw();
    float least = 1000, most = 0;
    for (int x = 60; x < 260; x++) {
        float shade = 0;
        for (int y = 0; y < 180; y++)
            shade += float(plain.pixels[size_t(y * 320 + x) * 4] - shaded.pixels[size_t(y * 320 + x) * 4]);
        least = std::min(least, shade);
        most = std::max(most, shade);
    }
    EXPECT_GT(most, 10);
    EXPECT_GT(least, most / 3);
}

TEST_F(PictureTest, MaterialsKeepTheirValuesToThemselves)
{
    auto& shader = Content::MakeAsset<Shader>();
    shader.SetSource(R"(
#ifdef VERTEX
void main() { gl_Position = vec4(a_position, 1); }
#else
uniform float _Red;
uniform vec4 _Rest;
uniform sampler2D _Picture;
void main() { o_color = vec4(_Red, _Rest.g, texture(_Picture, vec2(0.5)).b, 1); }
#endif
)");
    Texture& black = Content::MakeAsset<Texture>();
    black.SetImage({1, 1, {0, 0, 0, 255}});
    Material& plain = Content::MakeAsset<Material>();
    plain.shader = &shader;
    Material& own = plain.Copy();
    own.SetNumber("_Red", 1);
    own.SetColor("_Rest", Color(0, 1, 0));
    own.SetTexture("_Picture", &black);

    auto& camera = Object::Create("eye").AddComponent<Camera>();
    camera.target = &Texture::MakeTarget(320, 180);
    auto draw = [&](Material& material) {
        camera.background = &material;
        camera.Render();
        Color c = Average(camera.target->ReadPixels(), {0.4f, 0.4f, 0.2f, 0.2f});
        return Vec3{std::round(c.r * 10), std::round(c.g * 10), std::round(c.b * 10)};
    };
    EXPECT_EQ(draw(own), (Vec3{10, 10, 0}));
    EXPECT_EQ(draw(plain), (Vec3{0, 0, 10}));
    // Where a material has no value of its own the game's counts.
    Lighting::SetGlobal("_Red", 0.5f);
    Lighting::SetGlobalTexture("_Picture", &black);
    EXPECT_EQ(draw(own), (Vec3{10, 10, 0}));
    EXPECT_EQ(draw(plain), (Vec3{5, 0, 0}));
}

TEST_F(PictureTest, TheSkyStaysBehindAllThatIsDrawnBeforeIt)
{
    auto& shader = Content::MakeAsset<Shader>();
    shader.SetSource(R"(
#ifdef VERTEX
void main() { gl_Position = vec4(a_position.xy, 0.1 * a_position.z, 1); }
#else
void main() { o_color = u_color; }
#endif
)");
    auto paint = [&](const Color& color, int queue) -> Material& {
        Material& material = Content::MakeAsset<Material>();
        material.shader = &shader;
        material.color = color;
        material.queue = queue;
        material.cull = Cull::None;
        material.blend = color.a < 1 ? Blend::Alpha : Blend::None;
        material.writesDepth = color.a == 1;
        return material;
    };
    // Upright strips, from one quarter of the screen to another.
    auto strip = [&](float from, float to, float depth, Material& material) {
        Mesh& mesh = Content::MakeAsset<Mesh>();
        float left = from / 2 - 1, right = to / 2 - 1;
        mesh.positions = {{left, -1, depth}, {left, 1, depth}, {right, 1, depth}, {right, -1, depth}};
        mesh.triangles = {0, 1, 2, 0, 2, 3};
        mesh.RecalculateBounds();
        auto& renderer = Object::Create("strip").AddComponent<MeshRenderer>();
        renderer.mesh = &mesh;
        renderer.SetSharedMaterial(&material);
    };
    auto& sky = Object::Create("sky").AddComponent<Camera>();
    auto& eye = Object::Create("eye").AddComponent<Camera>();
    for (Camera* camera : {&sky, &eye})
        camera->SetEnabled(false);
    sky.order = -1;
    sky.layers = LayerMask();
    sky.background = &paint({0, 0, 1}, 0);
    eye.clear = Camera::Clear::Depth;
    for (Camera* camera : {&sky, &eye})
        camera->SetEnabled(true);
    // A plain that is painted before all else, a rock that stands behind it, and glass before both.
    strip(1, 3, 4, paint({1, 0, 0, 0.5f}, 1500));
    strip(2, 4, 6, paint({0, 1, 0}, 2000));
    strip(3, 4, 2, paint({1, 1, 1, 0.5f}, 3000));
    std::vector<Color32> seen;
    eye.AfterRender.Add({[&](Camera&) {
        for (int quarter = 0; quarter < 4; quarter++) {
            Color32 color;
            glReadPixels((2 * quarter + 1) * Screen::Width() / 8, 20, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &color);
            seen.push_back(color);
        }
    }});
    RunFrames(1);
    auto isNear = [](Color32 c, int r, int g, int b) {
        return std::abs(c.r - r) < 3 && std::abs(c.g - g) < 3 && std::abs(c.b - b) < 3;
    };
    ASSERT_EQ(seen.size(), 4u);
    EXPECT_TRUE(isNear(seen[0], 0, 0, 255));
    EXPECT_TRUE(isNear(seen[1], 128, 0, 128));
    EXPECT_TRUE(isNear(seen[2], 0, 255, 0));
    EXPECT_TRUE(isNear(seen[3], 128, 255, 128));
}

TEST_F(PictureTest, TextStandsInTheWorld)
{
    Object& eye = Object::Create("eye");
    eye.GetTransform().SetPosition({0, 0, -20});
    auto& camera = eye.AddComponent<Camera>();
    camera.clearColor = Color(0, 0, 1);
    camera.target = &Texture::MakeTarget(320, 180);
    auto& text = Object::Create("text").AddComponent<WorldText>();
    text.SetText("MMMM");
    text.size = 4;
    text.color = Color(1, 0, 0);
    // The text is there at once, though nobody has used these letters before.
    RunFrames(1);
    Image image = camera.target->ReadPixels();
    EXPECT_GT(Average(image, {0, 0.8f, 1, 0.2f}).b, 0.99f);
    Color letters = Average(image, {0.3f, 0.45f, 0.4f, 0.1f});
    EXPECT_GT(letters.r, 0.3f);
    EXPECT_LT(letters.b, 0.7f);
    // Mirrored for a mirrored picture the text doesn't stand on its head.
    text.SetText("TTTT");
    text.GetTransform().SetScale({-1, 1, 1});
    RunFrames(1);
    image = camera.target->ReadPixels();
    EXPECT_GT(Average(image, {0, 0.52f, 1, 0.2f}).r, Average(image, {0, 0.28f, 1, 0.2f}).r);
}

TEST_F(PictureTest, PagesOfIconsAreReadWhenTheyAreSeen)
{
    const SpriteArea* coin = Atlas::Main()->Find("Coin");
    const SpriteArea* map = Atlas::Main()->Find("IconWorldGorge");
    ASSERT_TRUE(coin && map);
    ASSERT_NE(coin->texture, map->texture);
    Object& page = Object::Create("panel");
    auto& camera = page.AddComponent<Camera>();
    camera.isOrthographic = true;
    camera.nearPlane = -10;
    camera.size = 50;
    camera.target = &Texture::MakeTarget(320, 180);
    page.AddComponent<Panel>();
    auto& sprite = Object::Create("sprite", &page).AddComponent<Sprite>();
    sprite.SetSpriteName("Coin");
    RunFrames(2);
    EXPECT_TRUE(coin->texture->IsOnCard());
    EXPECT_FALSE(map->texture->IsOnCard());
    Color gold = Average(camera.target->ReadPixels(), {0.48f, 0.48f, 0.04f, 0.04f});
    EXPECT_GT(gold.r, gold.b + 0.3f);
    sprite.SetSpriteName("IconWorldGorge");
    RunFrames(2);
    EXPECT_TRUE(map->texture->IsOnCard());
}

TEST_F(PictureTest, ImagesSurviveTheirFiles)
{
    Image image{40, 20, std::vector<uint8_t>(3200, 255)};
    for (int x = 0; x < 40; x++)
        for (int y = 0; y < 10; y++)
            image.At(x, y)[1] = image.At(x, y)[2] = 0;
    auto png = DecodeImage(EncodePng(image));
    ASSERT_TRUE(png);
    EXPECT_EQ(png->pixels, image.pixels);
    auto jpg = DecodeImage(EncodeJpg(image));
    ASSERT_TRUE(jpg);
    EXPECT_LT(jpg->At(5, 2)[1], 40);
    EXPECT_GT(jpg->At(5, 17)[1], 215);
    EXPECT_FALSE(DecodeImage("no picture"));
    std::string withoutTables = EncodeJpg(image);
    withoutTables[withoutTables.find("\xff\xc4") + 1] = '\xe4';
    // Debian 13's reader makes it a grey picture, Debian 12's none at all.
    auto damaged = DecodeImage(withoutTables);
    EXPECT_TRUE(!damaged || damaged->At(5, 2)[1] == 128);
    Image half = image.Resized(20, 10);
    EXPECT_EQ(half.At(3, 2)[0], 255);
    EXPECT_EQ(half.At(3, 2)[1], 0);
}

TEST_F(PictureTest, HoldsAsManyLettersAsAreNeeded)
{
    Instantiate(Content::Load<Object>("interface/Interface"));
    Object& panel = Object::Create("panel");
    panel.AddComponent<Panel>();
    auto& label = Object::Create("label", &panel).AddComponent<Label>();
    std::string text;
    for (int letter = 0x100; letter < 0x530; letter++)
        text += {char(0xc0 | letter >> 6), char(0x80 | (letter & 0x3f))};
    label.SetOverflow(Label::Overflow::ResizeFreely);
    label.SetText(text);
    RunFrames(4);
    EXPECT_GT(Font::Picture().Height(), 1024);
    const Font* font = Content::Load<Font>("interface/fonts/Text");
    for (const TextLayout::Letter& letter : LayoutText("RideДЖЯŁŠŽ", {font, 50}).letters)
        EXPECT_GT(font->Find(letter.placed).uv.width, 0) << letter.placed.glyph;
}

class PictureQualityTest : public testing::Test {
protected:
    // Smoothed edges count as more than all pixels.
    static constexpr float Best = 2, AllPixels = 1, Worst = 0.5f;
    float Quality() const { return m_quality.Samples() > 0 ? Best : m_quality.Scale(); }

    void Draw(int pictures, double seconds)
    {
        for (int i = 0; i < pictures; i++) {
            float before = Quality();
            m_quality.Measure(seconds, 1.1 / 60);
            m_changes += Quality() != before;
        }
    }

    // With a card that draws at the display's pace up to this quality, and at half of it above.
    void Ride(int seconds, float most)
    {
        for (double time = 0; time < seconds;) {
            double picture = Quality() > most ? 2 / 60.0 : 1 / 60.0;
            Draw(1, picture);
            time += picture;
        }
    }

    PictureQuality m_quality{4};
    int m_changes = 0;
};

TEST_F(PictureQualityTest, OutlastsSlowMoments)
{
    for (int i = 0; i < 10; i++)
        Draw(10, 0.2), Draw(200, 1 / 60.0);
    EXPECT_EQ(Quality(), Best);
}

// A display shows each picture at one of its ticks.
TEST_F(PictureQualityTest, FallsWhereACardMissesTheDisplaysTicksTooOften)
{
    for (auto [oneIn, isBest] : {std::pair{2, false}, {5, false}, {12, true}}) {
        m_quality = PictureQuality(4);
        for (int i = 0; i < 500; i++)
            Draw(1, i % oneIn ? 1 / 60.0 : 2 / 60.0);
        EXPECT_EQ(Quality() == Best, isBest) << "one picture in " << oneIn << " is late";
    }
}

TEST_F(PictureQualityTest, SettlesAtWhatACardCanDraw)
{
    for (float most : {AllPixels, Worst}) {
        m_quality = PictureQuality(4);
        Ride(5, most);
        EXPECT_EQ(Quality(), most);
        m_changes = 0;
        Ride(600, most);
        EXPECT_LE(m_changes, 15) << "it turns sharp and coarse by turns";
    }
}

TEST_F(PictureQualityTest, ComesBackWhereACardHasRoomAgain)
{
    // Some avalanches fill the picture while more is being tried.
    for (int ride = 0; ride < 200; ride++) {
        Ride(20 + ride * 7 % 90, Best);
        Ride(6, Worst);
        Ride(6 + ride % 3 * 4, Best);
        Ride(6, Worst);
    }
    Ride(900, Best);
    EXPECT_EQ(Quality(), Best) << "it stays coarse after hours";
}

// As the driver does without a graphics card.
TEST(DriverLocksTest, ALockIsDestroyedOnlyWhenItsHolderHasLetGo)
{
    pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<bool> isHeld = false, isLeft = false;
    std::thread holder([&] {
        pthread_mutex_lock(&lock);
        isHeld = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        isLeft = true;
        pthread_mutex_unlock(&lock);
    });
    while (!isHeld)
        std::this_thread::yield();
    // What libraries find under this name.
    auto* destroy = reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_DEFAULT, "pthread_mutex_destroy"));
    EXPECT_EQ(destroy(&lock), 0);
    EXPECT_TRUE(isLeft);
    holder.join();
}

} // namespace
