#include "engine/picture/SavedPictures.h"

#include "engine/object/App.h"
#include "engine/picture/Image.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Time.h"

#include <epoxy/gl.h>

namespace engine {

static Option<std::string> s_pictureFile{"--picture", "FILE", "save the last frame as a PNG, even without a window"};
static Option<std::string> s_moments{"--picture-at", "S,S",
                                     "with --picture: save one at each of these seconds instead, numbered"};

// Seconds, the next one first.
static std::vector<double> s_momentsLeft;
static int s_picturesSaved;

void SavedPictures::Begin()
{
    s_momentsLeft.clear();
    s_picturesSaved = 0;
    std::string moments = s_moments.Get();
    for (std::string_view moment : Split(moments, ','))
        if (auto seconds = ParseNumber(moment))
            s_momentsLeft.push_back(*seconds);
    std::sort(s_momentsLeft.begin(), s_momentsLeft.end());
}

bool SavedPictures::AreWanted() { return s_pictureFile.IsGiven(); }

static bool IsNextMomentHere() { return !s_momentsLeft.empty() && Time::UnscaledNow() >= s_momentsLeft[0]; }

bool SavedPictures::IsDue()
{
    return s_pictureFile.IsGiven() && (s_moments.IsGiven() ? IsNextMomentHere() : App::IsQuitting());
}

static void Save(const std::string& path, unsigned framebuffer, int width, int height)
{
    Image image{width, height, {}};
    image.pixels.resize(size_t(width * height) * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    for (size_t i = 3; i < image.pixels.size(); i += 4)
        image.pixels[i] = 255;
    if (Files::Write(path, EncodePng(image)))
        Log::Info("Saved ", path);
}

void SavedPictures::SaveDue(unsigned framebuffer, int width, int height)
{
    if (!IsDue())
        return;
    std::string path = s_pictureFile.Get();
    if (!s_moments.IsGiven())
        return Save(path, framebuffer, width, height);
    while (IsNextMomentHere()) {
        s_momentsLeft.erase(s_momentsLeft.begin());
        std::string name = path.ends_with(".png") ? path.substr(0, path.size() - 4) : path;
        Save(Concat(name, "-", ++s_picturesSaved, ".png"), framebuffer, width, height);
    }
}

} // namespace engine
