// How the files of photos are called. Other files lie in the same folder, the saved game among them: no other name is
// ever opened or deleted for a photo.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace vantrel {

struct PhotoFiles {
    static constexpr std::string_view ImageEnding = ".jpg";
    static constexpr std::string_view ThumbnailEnding = "_thumb.jpg";

    static std::string GetImageName(int screenshotId) { return Name(screenshotId, ImageEnding); }
    static std::string GetThumbnailImageName(int screenshotId) { return Name(screenshotId, ThumbnailEnding); }
    // Nothing for names of any other form.
    static std::optional<int> FindId(std::string_view name, std::string_view ending);

private:
    static std::string Name(int screenshotId, std::string_view ending);
};

} // namespace vantrel
