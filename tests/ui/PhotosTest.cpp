// Photos as files: what stands after a kill, a full disk or a foreign hand in the index, and who sees them.
#include "core/PrefabReference.h"
#include "core/ReplayManager.h"
#include "core/TimeUtils.h"
#include "engine/content/Content.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Texture.h"
#include "engine/system/Files.h"
#include "ui/photos/PhotoFiles.h"
#include "ui/photos/PostcardRenderer.h"
#include "ui/photos/ScreenshotManager.h"

#include "tests/TestGame.h"

#include <filesystem>
#include <fstream>

using namespace vantrel;

namespace {

const std::string Header = "screenshot_id,image_name,image_width,image_height,thumbnail_name,thumbnail_width,"
                           "thumbnail_height,mission,costume,score,view_count\n";

class PhotosTest : public TestGame {
protected:
    PhotosTest() { Reopen(); }
    // As if the game began anew.
    void Reopen()
    {
        if (photos)
            DestroyNow(&photos->GetObject());
        photos = &Object::Create("Photos").AddComponent<ScreenshotManager>();
    }
    // The number of the photo, or 0 when nothing came of it.
    int Take()
    {
        int taken = 0;
        photos->TakeScreenshot([&](int id) { taken = id; }, 0);
        RunFrames(8);
        return taken;
    }
    static std::string Read(const std::string& name) { return Files::Read(Files::InData(name)).value_or("nothing"); }
    static void Write(const std::string& name, const std::string& text) { Files::Write(Files::InData(name), text); }
    static std::string NameOf(int id) { return Concat("vantrel_screenshot_", id, ".jpg"); }

    Ref<ScreenshotManager> photos;
};

} // namespace

TEST_F(PhotosTest, EachIsAPictureASmallOneAndARow)
{
    int first = 0, second = 0;
    photos->TakeScreenshot([&](int id) { first = id; }, 0);
    photos->TakeScreenshot([&](int id) { second = id; }, 0.4f);
    RunFrames(8);
    // A photo's number is its time, and the next second may have begun meanwhile.
    EXPECT_NEAR(first, TimeUtils::GetCurrentUnixTimestamp(), 1);
    EXPECT_EQ(second, first + 1);
    auto picture = DecodeImage(Read(NameOf(first)));
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 1024);
    EXPECT_EQ(picture->height, 1024);
    std::string thumbnail = Concat("vantrel_screenshot_", second, "_thumb.jpg");
    EXPECT_EQ(DecodeImage(Read(thumbnail))->width, 256);

    photos->AddScreenshotViewCount(first);
    photos->AddScreenshotViewCount(first);
    photos->MarkAllScreenshotsViewed();
    std::string rows = Header;
    for (int id : {first, second})
        rows += Concat(id, ",", NameOf(id), ",1024,1024,vantrel_screenshot_", id, "_thumb.jpg,256,256,,,0,",
                       id == first ? 2 : 1, "\n");
    EXPECT_EQ(Read("index.dat"), rows);

    Reopen();
    EXPECT_EQ(photos->RecentScreenshotId(), second);
    photos->DeleteImage(second);
    EXPECT_EQ(photos->RecentScreenshotId(), first);
    EXPECT_FALSE(Files::Exists(Files::InData(thumbnail)));
    photos->DeleteAllImages();
    EXPECT_EQ(Read("index.dat"), Header);
    EXPECT_EQ(photos->RecentScreenshotId(), 0);
}

TEST_F(PhotosTest, WhatCantBeWrittenIsNoPhoto)
{
    // Folders lie where the photo's file should go.
    std::string places[2];
    for (int i = 0; i < 2; i++)
        Files::MakeFolder(places[i] = Files::InData(NameOf(TimeUtils::GetCurrentUnixTimestamp() + i)));
    EXPECT_EQ(Take(), 0);
    EXPECT_EQ(photos->ScreenshotCount(), 0);
    EXPECT_EQ(Files::List(Files::DataFolder()), std::vector<std::string>{"lock"});
    EXPECT_NE(TakeErrors().find("There is no photo"), std::string::npos);
    for (const std::string& place : places)
        std::filesystem::remove(place);
    EXPECT_NE(Take(), 0);
}

TEST_F(PhotosTest, NoneIsLostWithTheIndex)
{
    int first = Take();
    RunFrames(120);
    int second = Take();
    struct {
        const char* what;
        std::function<void()> harm;
    } const cases[] = {
        {"killed before the row was written", [&] { Write("index.dat", Header); }},
        {"gone", [] { Files::Remove(Files::InData("index.dat")); }},
        {"overwritten", [] { Write("index.dat", "\x01\x02\n,,,\n7\n"); }},
        {"cut in the middle of a row", [&] { Write("index.dat", Concat(Header, second, ",vantrel_scr")); }},
        {"without its small picture",
         [&] {
             Files::Remove(Files::InData("index.dat"));
             Files::Remove(Files::InData(Concat("vantrel_screenshot_", second, "_thumb.jpg")));
         }},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        one.harm();
        Reopen();
        EXPECT_TRUE(photos->IsScreenshotReady(first));
        EXPECT_TRUE(Files::Exists(photos->GetImageFullPath(second)));
        EXPECT_EQ(photos->RecentScreenshotId(), second);
        auto& widget = Object::Create("picture").AddComponent<TextureWidget>();
        photos->LoadThumbnailImage(widget, second);
        RunFrames(6);
        EXPECT_TRUE(Files::Exists(photos->GetThumbnailImageFullPath(second)));
    }
}

TEST_F(PhotosTest, AThousandLostOnesHoldUpNobody)
{
    std::string picture = EncodeJpg({8, 8, std::vector<uint8_t>(8 * 8 * 4)});
    constexpr int count = 1000;
    for (int id = 1; id <= count; id++)
        std::ofstream(Files::InData(PhotoFiles::GetImageName(id))) << (id == 7 ? "no picture" : picture);
    Reopen();
    EXPECT_LT(photos->ScreenshotCount(), count / 10);
    RunFrames(30);
    int before = photos->ScreenshotCount();
    EXPECT_LT(before, count / 2);
    // The player ends the game while it still takes in the lost photos, and begins it once more.
    Reopen();
    EXPECT_GT(photos->ScreenshotCount(), before / 2);
    RunFrames(count / 10);
    EXPECT_EQ(photos->ScreenshotCount(), count - 1);
    EXPECT_EQ(photos->RecentScreenshotId(), count);
    EXPECT_TRUE(std::ranges::is_sorted(photos->Screenshots(), {}, &ScreenshotManager::Screenshot::screenshotId));
}

TEST_F(PhotosTest, ADoctoredIndexReachesNoOtherFile)
{
    Write("save.dat", "precious");
    Write("index.dat", Header + "5,save.dat,1,1,../" + Files::DataFolder().substr(Files::DataFolder().rfind('/') + 1) +
                           "/save.dat,1,1,,,0,0\n\n0,x\n \"6\" , vantrel_screenshot_0000000006.jpg\n"
                           "7,vantrel_screenshot_/../save.dat.jpg\n8,vantrel_screenshot_0000000006.jpg\n");
    Reopen();
    ASSERT_EQ(photos->ScreenshotCount(), 4);
    EXPECT_EQ(photos->GetImageFullPath(5), "");
    EXPECT_EQ(photos->GetThumbnailImageFullPath(5), "");
    EXPECT_EQ(photos->GetImageFullPath(6), Files::InData("vantrel_screenshot_0000000006.jpg"));
    EXPECT_EQ(photos->GetImageFullPath(7), "");
    EXPECT_EQ(photos->GetImageFullPath(8), "") << "it would be deleted with another photo's picture";
    photos->DeleteImage(5);
    photos->DeleteAllImages();
    EXPECT_EQ(Read("save.dat"), "precious");
}

TEST_F(PhotosTest, InMemoryOnlyWhileSomebodyLooks)
{
    int id = Take();
    auto& widget = Object::Create("picture").AddComponent<TextureWidget>();
    auto& material = Content::MakeAsset<Material>();
    photos->LoadImage(widget, id);
    photos->LoadImage(widget, id);
    photos->LoadThumbnailImage(material, id);
    RunFrames(6);
    Ref<Texture> large = widget.GetTexture(), small = material.texture;
    ASSERT_TRUE(large && small);
    EXPECT_EQ(large->Width(), 1024);
    EXPECT_EQ(small->Width(), 256);
    photos->UnloadImage(widget, id);
    EXPECT_FALSE(widget.GetTexture());
    RunFrames(2);
    EXPECT_FALSE(large);
    EXPECT_TRUE(small);

    // A photo whose file is gone is blank.
    Files::Remove(photos->GetImageFullPath(id));
    photos->LoadImage(widget, id);
    RunFrames(4);
    ASSERT_TRUE(widget.GetTexture());
    EXPECT_EQ(widget.GetTexture()->Width(), 4);
    EXPECT_NE(TakeErrors().find("Could not load image [file://"), std::string::npos);
}

TEST_F(PhotosTest, SendingEndsWhateverBecomesOfIt)
{
    int id = Take(), finished = 0;
    auto finish = [&] { finished++; };
    photos->ShareScreenshot(id, finish);
    RunFrames(30);
    photos->ShareScreenshot(id, finish);
    RunFrames(45);
    EXPECT_EQ(finished, 0);
    RunFrames(30);
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(Read("Pictures/" + NameOf(id)), Read(NameOf(id)));

    std::filesystem::remove_all(Files::InData("Pictures"));
    Write("Pictures", "in the way");
    photos->ShareScreenshot(id, finish);
    RunFrames(70);
    EXPECT_EQ(finished, 3);
    EXPECT_NE(TakeErrors().find("Error sharing screenshot"), std::string::npos);
    photos->ShareScreenshot(12, finish);
    EXPECT_EQ(finished, 4);
    EXPECT_EQ(TakeErrors(), "Could not share photo, no path to image\n");
}

TEST_F(PhotosTest, APostcardLiesBeforeItsCamera)
{
    auto& card = *Instantiate(Content::Load<Object>("interface/pieces/Postcard"))->GetComponent<PostcardRenderer>();
    const Camera& eye = *card.RenderCamera();
    for (Renderer* part : card.GetObject().GetComponentsInChildren<Renderer>())
        EXPECT_GT(eye.WorldToViewport(part->GetTransform().WorldPosition()).z, eye.nearPlane) << part->Name();
}

TEST_F(PhotosTest, OnAPostcardTheyLoseWhatDoesntFit)
{
    auto& card = Object::Create("card", nullptr, false).AddComponent<PostcardRenderer>();
    Object& eye = Object::Create("eye", nullptr, false);
    eye.AddComponent<Camera>();
    auto& place = Object::Create("place", &card.GetObject()).AddComponent<PrefabReference>();
    place.prefab = &eye;
    auto& photo = Object::Create("photo", &card.GetObject()).AddComponent<SpriteRenderer>();
    photo.SetSharedMaterial(&Content::MakeAsset<Material>());
    card.renderCameraPrefab = &place;
    card.screenshotMeshRenderer = &photo;
    card.GetObject().SetActive(true);
    auto& square = Content::MakeAsset<Texture>();
    square.SetImage({8, 8, std::vector<uint8_t>(8 * 8 * 4)});
    struct {
        float aspect;
        Vec2 offset, scale;
    } const cases[] = {{1, {}, {1, 1}}, {1.6f, {0, 0.15f}, {1, 0.7f}}, {0.5f, {0.125f, 0}, {0.75f, 1}}};
    for (auto& one : cases) {
        photo.GetTransform().SetScale({one.aspect * 3, 3, 1});
        card.Setup(square);
        const Material& material = photo.OwnMaterial();
        EXPECT_LT((material.textureOffset - one.offset).Length(), 1e-5f);
        EXPECT_LT((material.textureScale - one.scale).Length(), 1e-5f);
    }
    card.Render();
    RunFrames(2);
    ASSERT_TRUE(card.IsTexValid());
    EXPECT_EQ(card.Tex()->Width(), 1280);
    EXPECT_EQ(card.Tex()->Height(), 800);
}

TEST_F(PhotosTest, RecordersAnswerEveryRequest)
{
    std::string answers;
    auto note = [&](const char* what) {
        return [&answers, what](const std::string& error) { answers += Concat(what, error, ";"); };
    };
    using Recorder = Quenlow::ReplayManager;
    Recorder::StartRecordingFinished.Add(note("start:"));
    Recorder::StopRecordingFinished.Add(note("stop:"));
    Recorder::PreviewRecordingFinished.Add(note("preview:"));
    auto take = [&] { return std::exchange(answers, {}); };

    auto& none = Object::Create("none").AddComponent<Quenlow::ReplayManager_None>();
    EXPECT_FALSE(none.IsAvailable());
    none.StartRecording(true);
    none.StopRecording();
    none.PreviewRecording();
    EXPECT_EQ(take(), "start:Not supported;stop:Not supported;preview:Not supported;");

    auto& test = Object::Create("test").AddComponent<Quenlow::ReplayManager_Test>();
    test.StopRecording();
    test.PreviewRecording();
    EXPECT_EQ(take(), "stop:Invalid test state: None;preview:No test recording to preview;");
    Time::SetScale(0);
    test.StartRecording(false);
    RunFrames(50);
    EXPECT_EQ(take(), "");
    RunFrames(20);
    EXPECT_EQ(take(), "start:;");
    EXPECT_TRUE(test.IsRecording());
    test.StopRecording();
    RunFrames(40);
    test.PreviewRecording();
    RunFrames(130);
    EXPECT_EQ(take(), "stop:;preview:;");
    test.DiscardRecording();
    test.PreviewRecording();
    test.startRecordingError = "no room";
    test.StartRecording(false);
    RunFrames(70);
    EXPECT_EQ(take(), "preview:No test recording to preview;start:no room;");
    EXPECT_FALSE(test.IsRecording());
}
