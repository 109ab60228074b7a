#include "ui/photos/ScreenshotManager.h"

#include "core/AppInfo.h"
#include "core/CSV.h"
#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/language/Language.h"
#include "engine/picture/Material.h"
#include "engine/picture/Texture.h"
#include "engine/system/Files.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/MappedFile.h"
#include "platform/Device.h"
#include "ui/net/GUINotice.h"
#include "ui/photos/PhotoFiles.h"

namespace vantrel {

FIELDS(ScreenshotManager::QualitySettings, imageHight, antiAliasing, jpgEncodeQuality)
FIELDS(ScreenshotManager, aspectRatio, highQualitySettings, thumbnailImageSize, shareText, shareTitle,
       shareNativePromptText)

static std::string MetadataPath() { return Files::InData("index.dat"); }

static const std::vector<std::string> Columns{"screenshot_id",  "image_name",      "image_width",      "image_height",
                                              "thumbnail_name", "thumbnail_width", "thumbnail_height", "mission",
                                              "costume",        "score",           "view_count"};

void ScreenshotManager::OnCreated()
{
    Super::OnCreated();
    LoadMetadata();
    StartRoutine(FindLostPhotos());
    StartRoutine(Loader());
}

const ScreenshotManager::Screenshot* ScreenshotManager::FindScreenshot(int screenshotId) const
{
    auto found = std::find_if(m_screenshots.begin(), m_screenshots.end(),
                              [=](const Screenshot& one) { return one.screenshotId == screenshotId; });
    return found == m_screenshots.end() ? nullptr : &*found;
}

ScreenshotManager::Screenshot* ScreenshotManager::FindScreenshot(int screenshotId)
{
    return const_cast<Screenshot*>(std::as_const(*this).FindScreenshot(screenshotId));
}

ScreenshotManager::Reference* ScreenshotManager::FindReference(int screenshotId) const
{
    auto found = std::find_if(m_references.begin(), m_references.end(),
                              [=](const auto& one) { return one->screenshot.screenshotId == screenshotId; });
    return found == m_references.end() ? nullptr : found->get();
}

// The index.

void ScreenshotManager::LoadMetadata()
{
    std::string path = MetadataPath();
    if (Files::Exists(path) && !Files::Read(path)) {
        Log::Error("Unable to load metadata: ", path, " can't be read and is set aside");
        Files::Rename(path, path + ".unreadable");
    }
    if (Files::Exists(path)) {
        // The first row names the columns.
        CSVReader reader(path);
        while (reader.NextRow()) {
            Screenshot photo;
            photo.screenshotId = reader.ReadInt();
            photo.imageName = reader.ReadString();
            photo.imageWidth = reader.ReadInt();
            photo.imageHeight = reader.ReadInt();
            photo.thumbnailName = reader.ReadString();
            photo.thumbnailWidth = reader.ReadInt();
            photo.thumbnailHeight = reader.ReadInt();
            photo.mission = reader.ReadString();
            photo.costume = reader.ReadString();
            photo.score = reader.ReadInt();
            photo.viewCount = reader.ReadInt();
            if (photo.screenshotId == 0)
                continue;
            // A damaged row may have lost the names of pictures that still lie there.
            if (PhotoFiles::FindId(photo.imageName, PhotoFiles::ImageEnding) != photo.screenshotId) {
                photo.imageName = PhotoFiles::GetImageName(photo.screenshotId);
                if (!Files::Exists(Files::InData(photo.imageName)))
                    photo.imageName.clear();
            }
            if (PhotoFiles::FindId(photo.thumbnailName, PhotoFiles::ThumbnailEnding) != photo.screenshotId)
                photo.thumbnailName =
                    photo.imageName.empty() ? "" : PhotoFiles::GetThumbnailImageName(photo.screenshotId);
            m_screenshots.push_back(photo);
        }
    }
    for (const Screenshot& photo : m_screenshots)
        m_recentScreenshotId = std::max(m_recentScreenshotId, photo.screenshotId);
}

// Pictures without a row: the game ended before it was written, or the index was damaged. There may be thousands.
Routine ScreenshotManager::FindLostPhotos()
{
    for (const std::string& name : Files::List(Files::DataFolder()))
        if (auto id = PhotoFiles::FindId(name, PhotoFiles::ImageEnding); id && *id != 0 && !IsScreenshotReady(*id))
            m_lostIds.push_back(*id);
    constexpr size_t perFrame = 10, perSave = 200;
    bool isSaved = true;
    for (size_t count = 1; !m_lostIds.empty(); count++) {
        int id = m_lostIds.back();
        m_lostIds.pop_back();
        std::string name = PhotoFiles::GetImageName(id);
        if (auto size = DecodeImageSize(MappedFile(Files::InData(name)).Bytes())) {
            auto later = std::ranges::find_if(m_screenshots, [=](auto& one) { return one.screenshotId > id; });
            // Its small copy is made when somebody looks at it, if that is lost, too.
            m_screenshots.insert(later, {id, name, size->width, size->height, PhotoFiles::GetThumbnailImageName(id),
                                         thumbnailImageSize, thumbnailImageSize, "", "", 0, 0});
            m_recentScreenshotId = std::max(m_recentScreenshotId, id);
            isSaved = false;
        }
        // If the game ends meanwhile the next start goes on from there.
        if (!isSaved && (m_lostIds.empty() || count % perSave == 0)) {
            SaveMetadata();
            isSaved = true;
        }
        if (count % perFrame == 0)
            co_await NextFrame();
    }
}

// Without the letters that would break a row of the index.
static std::string InOneCell(std::string text)
{
    for (char& letter : text)
        if (letter == ',' || letter == '\n' || letter == '\r')
            letter = ' ';
    return text;
}

void ScreenshotManager::SaveMetadata() const
{
    CSVWriter writer(MetadataPath(), Columns);
    for (const Screenshot& photo : m_screenshots) {
        writer.WriteInt(photo.screenshotId);
        writer.WriteString(photo.imageName);
        writer.WriteInt(photo.imageWidth);
        writer.WriteInt(photo.imageHeight);
        writer.WriteString(photo.thumbnailName);
        writer.WriteInt(photo.thumbnailWidth);
        writer.WriteInt(photo.thumbnailHeight);
        writer.WriteString(InOneCell(photo.mission));
        writer.WriteString(InOneCell(photo.costume));
        writer.WriteInt(photo.score);
        writer.WriteInt(photo.viewCount);
        writer.EndRow();
    }
    if (!writer.Close())
        Log::Error("Unable to save metadata: ", MetadataPath(), " can't be written");
}

void ScreenshotManager::AddScreenshotViewCount(int screenshotId)
{
    if (Screenshot* photo = FindScreenshot(screenshotId)) {
        photo->viewCount++;
        SaveMetadata();
    }
}

void ScreenshotManager::MarkAllScreenshotsViewed()
{
    bool hasChanged = false;
    for (Screenshot& photo : m_screenshots)
        if (photo.viewCount == 0) {
            photo.viewCount = 1;
            hasChanged = true;
        }
    if (hasChanged)
        SaveMetadata();
}

// The files.

std::string ScreenshotManager::GetImageFullPath(int screenshotId) const
{
    const Screenshot* photo = FindScreenshot(screenshotId);
    return photo && !photo->imageName.empty() ? Files::InData(photo->imageName) : "";
}

std::string ScreenshotManager::GetThumbnailImageFullPath(int screenshotId) const
{
    const Screenshot* photo = FindScreenshot(screenshotId);
    return photo && !photo->thumbnailName.empty() ? Files::InData(photo->thumbnailName) : "";
}

void ScreenshotManager::DeleteImage(int screenshotId)
{
    constexpr const char* Complaint = "[ScreenshotManager] Could not delete ";
    const Screenshot* photo = FindScreenshot(screenshotId);
    if (!photo) {
        Log::Warning(Complaint, "image; invalid screenshot ID ", screenshotId);
        return;
    }
    auto remove = [&](const std::string& path, const char* what) {
        if (!path.empty() && Files::Exists(path))
            Files::Remove(path);
        else
            Log::Warning(Complaint, what, "; file not found for screenshot ID ", screenshotId);
    };
    remove(GetImageFullPath(screenshotId), "image");
    remove(GetThumbnailImageFullPath(screenshotId), "thumbnail");
    m_screenshots.erase(m_screenshots.begin() + (photo - m_screenshots.data()));
    SaveMetadata();
    if (m_recentScreenshotId != screenshotId)
        return;
    m_recentScreenshotId = 0;
    for (const Screenshot& one : m_screenshots)
        m_recentScreenshotId = std::max(m_recentScreenshotId, one.screenshotId);
}

void ScreenshotManager::DeleteAllImages()
{
    for (const Screenshot& photo : m_screenshots)
        for (const std::string* name : {&photo.imageName, &photo.thumbnailName})
            if (!name->empty())
                Files::Remove(Files::InData(*name));
    for (int id : std::exchange(m_lostIds, {}))
        Files::Remove(Files::InData(PhotoFiles::GetImageName(id)));
    m_screenshots.clear();
    m_recentScreenshotId = 0;
    SaveMetadata();
}

// Those who show photos.

bool ScreenshotManager::Version::HasUsers()
{
    std::erase_if(materials, [](const Ref<Material>& one) { return !one; });
    std::erase_if(uiTextures, [](const Ref<TextureWidget>& one) { return !one; });
    return !materials.empty() || !uiTextures.empty();
}

// The middle of a picture that is wider than photos are.
void ScreenshotManager::AssignTexture(Material& material, Texture* texture) const
{
    material.texture = texture;
    if (!texture)
        return;
    float share = aspectRatio / (float(texture->Width()) / float(texture->Height()));
    material.textureOffset = {(1 - share) / 2, 0};
    material.textureScale = {share, 1};
}

void ScreenshotManager::AssignTexture(TextureWidget& widget, Texture* texture) const { widget.SetTexture(texture); }

void ScreenshotManager::AssignToAll(Version& version) const
{
    for (const Ref<Material>& material : version.materials)
        if (material)
            AssignTexture(*material, version.texture.get());
    for (const Ref<TextureWidget>& widget : version.uiTextures)
        if (widget)
            AssignTexture(*widget, version.texture.get());
}

template <class User>
void ScreenshotManager::Register(User& user, int screenshotId, Version Reference::*version)
{
    Reference* reference = FindReference(screenshotId);
    if (!reference) {
        const Screenshot* photo = FindScreenshot(screenshotId);
        if (!photo)
            return;
        reference = m_references.emplace_back(std::make_shared<Reference>(Reference{*photo, {}, {}})).get();
    }
    Version& wanted = reference->*version;
    auto& users = wanted.UsersOf(user);
    if (std::any_of(users.begin(), users.end(), [&](const auto& one) { return one.Get() == &user; }))
        return;
    users.push_back(&user);
    if (wanted.texture)
        AssignTexture(user, wanted.texture.get());
}

template <class User>
void ScreenshotManager::Unregister(User& user, int screenshotId, Version Reference::*version)
{
    if (Reference* reference = FindReference(screenshotId))
        std::erase_if((reference->*version).UsersOf(user), [&](const auto& one) { return one.Get() == &user; });
    AssignTexture(user, nullptr);
}

template void ScreenshotManager::Register(Material&, int, Version Reference::*);
template void ScreenshotManager::Register(TextureWidget&, int, Version Reference::*);
template void ScreenshotManager::Unregister(Material&, int, Version Reference::*);
template void ScreenshotManager::Unregister(TextureWidget&, int, Version Reference::*);

// One file after the other, the small ones first.
Routine ScreenshotManager::Loader()
{
    while (true) {
        for (Version Reference::*version : {&Reference::thumbnail, &Reference::image})
            for (size_t i = 0; i < m_references.size(); i++) {
                std::shared_ptr<Reference> reference = m_references[i];
                Version& wanted = (*reference).*version;
                if (!wanted.HasUsers())
                    wanted.texture = nullptr;
                else if (!wanted.texture)
                    co_await LoadTexture(reference, version);
            }
        std::erase_if(m_references, [](const auto& one) {
            return !one->image.texture && !one->thumbnail.texture && !one->image.HasUsers() &&
                   !one->thumbnail.HasUsers();
        });
        co_await NextFrame();
    }
}

Routine ScreenshotManager::LoadTexture(std::shared_ptr<Reference> reference, Version Reference::*version)
{
    struct Answer {
        std::optional<Image> image;
        bool hasCome = false;
    };
    auto answer = std::make_shared<Answer>();
    const Screenshot& photo = reference->screenshot;
    bool isThumbnail = version == &Reference::thumbnail;
    std::string path;
    std::function<bool()> hasCome = [answer] { return answer->hasCome; };
    // A small copy that is damaged is made anew from the photo.
    for (const std::string& name : {isThumbnail ? photo.thumbnailName : std::string(), photo.imageName}) {
        if (name.empty() || answer->image)
            continue;
        answer->hasCome = false;
        path = Files::InData(name);
        LoadImageLater(path, [answer](std::optional<Image> image) {
            answer->image = std::move(image);
            answer->hasCome = true;
        });
        co_await WaitUntil(hasCome);
        if (answer->image && isThumbnail && name == photo.imageName) {
            answer->image = MakeThumbnail(*answer->image);
            if (!photo.thumbnailName.empty())
                Files::Write(Files::InData(photo.thumbnailName),
                             EncodeJpg(*answer->image, highQualitySettings.jpgEncodeQuality));
        }
    }
    if (!answer->image) {
        Log::Error("Could not load image [file://", path, "], error: no picture that can be read");
        answer->image = Image{4, 4, std::vector<uint8_t>(4 * 4 * 4, 255)};
    }
    Version& wanted = (*reference).*version;
    wanted.texture = MakeTexture(std::move(*answer->image));
    AssignToAll(wanted);
}

// Sending.

bool ScreenshotManager::IsSharingAvailable() { return !PlatformUtils::IsAndroidTV(); }

void ScreenshotManager::ShareScreenshot(int screenshotId, Delegate<void()> onFinished)
{
    std::string path = GetImageFullPath(screenshotId);
    if (path.empty()) {
        Log::Error("Could not share photo, no path to image");
        if (onFinished)
            onFinished();
        return;
    }
    m_shareFinished.push_back(onFinished);
    // First of all: the caller hears of the end, even if the rest fails.
    UnscaledTimeInvoker::Invoke({this, &ScreenshotManager::OnShareFinished}, 1, nullptr, true);
    std::string fault = platform::Device::SharePicture(path, Language::Translate(shareNativePromptText),
                                                       Language::Translate(shareTitle), Language::Translate(shareText));
    if (fault.empty())
        return;
    Log::Error("Error sharing screenshot: ", fault);
    GUINotice::Notify("Photos", "PHOTO_NOT_SENT");
}

void ScreenshotManager::OnShareFinished()
{
    for (const Delegate<void()>& finished : std::exchange(m_shareFinished, {}))
        if (finished)
            finished();
}

} // namespace vantrel
