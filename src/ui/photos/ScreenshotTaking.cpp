// From the world to a file.
#include "core/TimeUtils.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Texture.h"
#include "engine/system/Files.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "presentation/camera/MainCamera.h"
#include "ui/net/GUINotice.h"
#include "ui/photos/PhotoFiles.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/photos/WorldPicture.h"

namespace vantrel {

int ScreenshotManager::GetNextScreenshotId() const
{
    int id = TimeUtils::GetCurrentUnixTimestamp();
    while (IsScreenshotReady(id) || Contains(m_idsInWork, id) || Contains(m_lostIds, id))
        id++;
    return id;
}

void ScreenshotManager::TakeScreenshot(Delegate<void(int)> taken, float xOffsetPercentage,
                                       CameraTargetCallback cameraTarget)
{
    StartRoutine(Take(std::move(taken), xOffsetPercentage, std::move(cameraTarget)));
}

// The photo is cut out of the window's picture, as large as that allows. In upright windows what lies above and below
// it is cut away.
Image ScreenshotManager::Crop(const Image& whole, float xOffsetPercentage) const
{
    int width = std::min(int(aspectRatio * float(std::min(whole.width, whole.height))), whole.width);
    int height = std::min(int(float(width) / aspectRatio + 0.5f), whole.height);
    float left = xOffsetPercentage * float(whole.width) + float(whole.width) * 0.5f - float(width / 2);
    return whole.Cut(Clamp(int(left), 0, whole.width - width), (whole.height - height) / 2, width, height);
}

Image ScreenshotManager::MakeThumbnail(const Image& image) const
{
    int step = std::max(1, image.height / thumbnailImageSize);
    Image small{thumbnailImageSize, thumbnailImageSize, {}};
    small.pixels.resize(size_t(thumbnailImageSize * thumbnailImageSize) * 4);
    for (int row = 0; row < thumbnailImageSize; row++)
        for (int column = 0; column < thumbnailImageSize; column++)
            std::copy_n(image.At(std::min(column * step, image.width - 1), std::min(row * step, image.height - 1)), 4,
                        small.At(column, row));
    return small;
}

ScreenshotManager::Screenshot ScreenshotManager::Describe(const Image& image, const Image& thumbnail) const
{
    int id = GetNextScreenshotId();
    Ref<Mission> mission = Mission::Instance();
    const ItemSet* costumes = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("costume") : nullptr;
    const Item* costume = costumes ? costumes->EquippedItem() : nullptr;
    return {id,
            PhotoFiles::GetImageName(id),
            image.width,
            image.height,
            PhotoFiles::GetThumbnailImageName(id),
            thumbnail.width,
            thumbnail.height,
            mission ? mission->Name() : "",
            costume ? costume->Name() : "",
            mission ? mission->Score() : 0,
            0};
}

std::unique_ptr<Texture> ScreenshotManager::MakeTexture(Image image)
{
    auto texture = std::make_unique<Texture>();
    texture->repeats = false;
    texture->SetImage(std::move(image));
    return texture;
}

Routine ScreenshotManager::Take(Delegate<void(int)> taken, float xOffsetPercentage, CameraTargetCallback cameraTarget)
{
    auto picture = std::make_shared<WorldPicture>();
    if (Ref<MainCamera> camera = MainCamera::Instance(); camera && cameraTarget) {
        picture->target = cameraTarget();
        // Heads turn to it in the frame that comes.
        camera->SnapToTemporaryTarget(*picture->target);
    }
    co_await NextFrame();

    // The window's shorter side becomes as long as the photo's.
    int side = highQualitySettings.imageHight;
    int shorter = std::min(Screen::Width(), Screen::Height());
    picture->width = std::max(1, side * Screen::Width() / shorter);
    picture->height = std::max(1, side * Screen::Height() / shorter);
    picture->samples = highQualitySettings.antiAliasing;
    WorldPicture::DrawLater(picture);
    std::function<bool()> isDrawn = [picture] { return picture->isDrawn; };
    co_await WaitUntil(isDrawn);

    Image image = Crop(picture->image, xOffsetPercentage);
    Image thumbnail = MakeThumbnail(image);
    Screenshot photo = Describe(image, thumbnail);
    m_idsInWork.push_back(photo.screenshotId);

    struct Writing {
        int left = 2;
        bool stand = true;
    };
    auto writing = std::make_shared<Writing>();
    Delegate<void(bool)> written = [writing](bool stands) {
        writing->left--;
        writing->stand &= stands;
    };
    std::string imagePath = Files::InData(photo.imageName), thumbnailPath = Files::InData(photo.thumbnailName);
    SaveJpgLater(image, imagePath, written, highQualitySettings.jpgEncodeQuality);
    SaveJpgLater(thumbnail, thumbnailPath, written, highQualitySettings.jpgEncodeQuality);
    std::function<bool()> areWritten = [writing] { return writing->left == 0; };
    co_await WaitUntil(areWritten);

    std::erase(m_idsInWork, photo.screenshotId);
    if (!writing->stand) {
        Log::Error("There is no photo: ", photo.imageName, " can't be written");
        Files::Remove(imagePath);
        Files::Remove(thumbnailPath);
        GUINotice::Notify("Photos", "PHOTO_LOST");
        if (taken)
            taken(0);
        co_return;
    }
    m_screenshots.push_back(photo);
    SaveMetadata();
    m_recentScreenshotId = photo.screenshotId;
    // Still in memory, so that the callback can show the photo at once.
    auto reference = std::make_shared<Reference>();
    reference->screenshot = photo;
    reference->image.texture = MakeTexture(std::move(image));
    reference->thumbnail.texture = MakeTexture(std::move(thumbnail));
    m_references.push_back(reference);
    if (taken)
        taken(photo.screenshotId);
}

} // namespace vantrel
