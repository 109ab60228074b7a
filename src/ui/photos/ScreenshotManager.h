// The player's photos: pictures and small copies of them as ordinary files in the game's folder, an index of them all,
// and whatever shows them.
#pragma once

#include "core/Singleton.h"
#include "engine/picture/Image.h"
#include "presentation/camera/CameraTarget.h"

#include <memory>

namespace engine {
class Material;
class Texture;
class TextureWidget;
} // namespace engine

namespace vantrel {

class ScreenshotManager : public Singleton<ScreenshotManager> {
    COMPONENT(ScreenshotManager, Singleton<ScreenshotManager>)
public:
    // A row of the index.
    struct Screenshot {
        // Never 0.
        int screenshotId = 0;
        std::string imageName;
        int imageWidth = 0;
        int imageHeight = 0;
        std::string thumbnailName;
        int thumbnailWidth = 0;
        int thumbnailHeight = 0;
        std::string mission;
        std::string costume;
        int score = 0;
        // 0 for a photo that nobody has looked at yet.
        int viewCount = 0;
    };
    struct QualitySettings {
        RECORD(QualitySettings)
        int imageHight = 1024;
        int antiAliasing = 1;
        // 0 to 100.
        int jpgEncodeQuality = 90;
    };
    using CameraTargetCallback = Delegate<CameraTarget()>;

    // Width over height.
    float aspectRatio = 1;
    QualitySettings highQualitySettings;
    int thumbnailImageSize = 256;
    // Terms.
    std::string shareText = "SHARE_PHOTO_TEXT";
    std::string shareTitle = "SHARE_PHOTO_TITLE";
    std::string shareNativePromptText = "SHARE_PHOTO_NATIVEPROMPT";

    // The oldest first.
    const std::vector<Screenshot>& Screenshots() const { return m_screenshots; }
    int ScreenshotCount() const { return int(m_screenshots.size()); }
    // 0 for none.
    int RecentScreenshotId() const { return m_recentScreenshotId; }
    static bool HighQualityPhotosEnabled() { return true; }

    // Answers with the id once the picture stands in its file, and with 0 when it can't be written. The offset is that
    // of the photo's middle from the screen's, in widths of the screen.
    void TakeScreenshot(Delegate<void(int)> taken, float xOffsetPercentage, CameraTargetCallback cameraTarget = {});

    // What shows a photo says so, and says when it no longer does. It gets the picture as soon as that is loaded.
    template <class User>
    void LoadImage(User& user, int screenshotId)
    {
        Register(user, screenshotId, &Reference::image);
    }
    template <class User>
    void UnloadImage(User& user, int screenshotId)
    {
        Unregister(user, screenshotId, &Reference::image);
    }
    template <class User>
    void LoadThumbnailImage(User& user, int screenshotId)
    {
        Register(user, screenshotId, &Reference::thumbnail);
    }
    template <class User>
    void UnloadThumbnailImage(User& user, int screenshotId)
    {
        Unregister(user, screenshotId, &Reference::thumbnail);
    }

    void DeleteImage(int screenshotId);
    void DeleteAllImages();
    void AddScreenshotViewCount(int screenshotId);
    void MarkAllScreenshotsViewed();
    bool IsScreenshotReady(int screenshotId) const { return FindScreenshot(screenshotId); }
    // Empty for none.
    std::string GetImageFullPath(int screenshotId) const;
    std::string GetThumbnailImageFullPath(int screenshotId) const;

    static bool IsSharingAvailable();
    // Finished a second later, whatever became of it.
    void ShareScreenshot(int screenshotId, Delegate<void()> onFinished);

protected:
    void OnCreated() override;

private:
    // The picture or its small copy, and who shows it. In memory only as long as somebody does.
    struct Version {
        std::vector<Ref<Material>> materials;
        std::vector<Ref<TextureWidget>> uiTextures;
        std::unique_ptr<Texture> texture;

        auto& UsersOf(const Material&) { return materials; }
        auto& UsersOf(const TextureWidget&) { return uiTextures; }
        bool HasUsers();
    };
    struct Reference {
        Screenshot screenshot;
        Version image, thumbnail;
    };

    // How photos are taken: these stand in ScreenshotTaking.cpp.
    Routine Take(Delegate<void(int)> taken, float xOffsetPercentage, CameraTargetCallback cameraTarget);
    Image Crop(const Image& whole, float xOffsetPercentage) const;
    Image MakeThumbnail(const Image& image) const;
    static std::unique_ptr<Texture> MakeTexture(Image image);
    Screenshot Describe(const Image& image, const Image& thumbnail) const;
    int GetNextScreenshotId() const;

    const Screenshot* FindScreenshot(int screenshotId) const;
    Screenshot* FindScreenshot(int screenshotId);
    Reference* FindReference(int screenshotId) const;
    void LoadMetadata();
    Routine FindLostPhotos();
    void SaveMetadata() const;

    template <class User>
    void Register(User& user, int screenshotId, Version Reference::*version);
    template <class User>
    void Unregister(User& user, int screenshotId, Version Reference::*version);
    void AssignTexture(Material& material, Texture* texture) const;
    void AssignTexture(TextureWidget& widget, Texture* texture) const;
    void AssignToAll(Version& version) const;
    Routine Loader();
    Routine LoadTexture(std::shared_ptr<Reference> reference, Version Reference::*version);
    void OnShareFinished();

    std::vector<Screenshot> m_screenshots;
    std::vector<std::shared_ptr<Reference>> m_references;
    // Photos that were taken, but whose files aren't written yet.
    std::vector<int> m_idsInWork;
    // Photos whose files lie there, but which still lack a row in the index.
    std::vector<int> m_lostIds;
    int m_recentScreenshotId = 0;
    std::vector<Delegate<void()>> m_shareFinished;
};

} // namespace vantrel
