// bake_atlas: draws every icon and packs them into pages, which interface/Atlas lists.
#include "engine/system/Files.h"
#include "engine/system/Text.h"
#include "tools/bake/Baker.h"
#include "tools/bake/atlas/Icon.h"

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <map>

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb_rect_pack.h>
#pragma GCC diagnostic pop

using namespace engine;

namespace {

namespace fs = std::filesystem;

// What is seen together lies on one page, as a page is loaded when the first of its icons is shown. A folder that isn't
// named here has a page of its own.
const std::map<std::string, std::string> PageOfFolder{
    {"icons", "Common"}, {"signs", "Signs"},    {"play", "Ride"},      {"run", "Ride"},
    {"badger", "Ride"},  {"hints", "Ride"},     {"goals", "Ride"},     {"front", "Front"},
    {"hub", "Hub"},      {"places", "Hub"},     {"stickers", "Hub"},   {"items", "Items"},
    {"boards", "Items"}, {"costumes", "Items"}, {"vehicles", "Items"}, {"match", "Match"},
};

constexpr int Widest = 2048;
// Neighbours must not shine through when pictures are drawn smaller.
constexpr int Margin = 4;
// Each icon's edge is repeated around it for this many pixels, or a picture that is filled to its edge would fade
// there.
constexpr int Bleed = 2;

// A drawn icon as a file: its border on a line, then its picture.
constexpr const char* DrawnEnding = ".drawn";

std::string WriteIcon(const Icon& icon)
{
    const Vec4& b = icon.border;
    return Concat(b.x, " ", b.y, " ", b.z, " ", b.w, "\n", EncodePng(icon.image));
}

Icon ReadIcon(const std::string& bytes)
{
    Icon icon;
    Vec4& b = icon.border;
    std::sscanf(bytes.c_str(), "%f %f %f %f", &b.x, &b.y, &b.z, &b.w);
    icon.image = DecodeImage(std::string_view(bytes).substr(bytes.find('\n') + 1)).value();
    return icon;
}

using Page = std::vector<std::pair<std::string, Icon>>;

std::map<std::string, Page> TakeDrawn(const fs::path& output)
{
    std::vector<fs::path> paths;
    for (const auto& entry : fs::recursive_directory_iterator(output))
        if (entry.path().extension() == DrawnEnding)
            paths.push_back(entry.path());
    std::sort(paths.begin(), paths.end());
    std::map<std::string, Page> pages;
    for (const fs::path& path : paths) {
        std::string folder = path.parent_path().filename();
        auto page = PageOfFolder.find(folder);
        pages[page == PageOfFolder.end() ? folder : page->second].emplace_back(
            path.stem(), ReadIcon(Files::Read(path.string()).value_or("")));
        fs::remove(path);
    }
    return pages;
}

int WidthFor(const Page& icons)
{
    double pixels = 0;
    for (const auto& [name, icon] : icons)
        pixels += double(icon.image.width + Margin) * (icon.image.height + Margin);
    int width = 512;
    while (width < Widest && width < std::sqrt(pixels))
        width *= 2;
    return width;
}

// Returns what the atlas says about them.
std::string Pack(const std::string& page, const Page& icons, const std::string& output)
{
    std::vector<stbrp_rect> places;
    for (size_t i = 0; i < icons.size(); i++)
        places.push_back(
            {int(i), icons[i].second.image.width + Margin, icons[i].second.image.height + Margin, 0, 0, 0});
    int pageWidth = WidthFor(icons);
    std::vector<stbrp_node> nodes(static_cast<size_t>(pageWidth));
    stbrp_context context;
    stbrp_init_target(&context, pageWidth - Margin, 2 * Widest - Margin, nodes.data(), pageWidth);
    if (!stbrp_pack_rects(&context, places.data(), int(places.size())))
        throw ContentError(Concat("the icons of page ", page, " don't fit on one picture"));

    // The page is only as high as its icons need.
    int top = 0;
    for (const stbrp_rect& place : places)
        top = std::max(top, place.y + place.h + Margin);
    Image picture{pageWidth, top, std::vector<uint8_t>(size_t(pageWidth) * size_t(top) * 4)};
    std::string address = Concat("interface/atlas/", page, ".pixels"), sprites;
    for (const stbrp_rect& place : places) {
        const auto& [name, icon] = icons[size_t(place.id)];
        int x = place.x + Margin, y = place.y + Margin;
        int width = icon.image.width, height = icon.image.height;
        for (int row = -Bleed; row < height + Bleed; row++)
            for (int column = -Bleed; column < width + Bleed; column++)
                std::copy_n(icon.image.At(Clamp(column, 0, width - 1), Clamp(row, 0, height - 1)), 4,
                            picture.At(x + column, y + row));
        const Vec4& b = icon.border;
        sprites += Concat("    - name: ", name, "\n      texture: ", address, "\n      area: ", x, " ", y, " ", width,
                          " ", height, "\n      border: ", b.x, " ", b.y, " ", b.z, " ", b.w, "\n");
    }
    WriteBaked(Concat(output, "/", address), EncodePixels(picture));
    return sprites;
}

} // namespace

int main(int argumentCount, char** arguments)
{
    int status = Bakery{
        ".icon", nullptr, [](const Node& recipe, const std::string& base) {
            WriteBaked(base + DrawnEnding, WriteIcon(DrawIcon(recipe)));
        }}.Run(argumentCount, arguments);
    try {
        if (status != 0)
            return status;
        std::string atlas = "Atlas\n  sprites:\n";
        for (const auto& [page, icons] : TakeDrawn(arguments[2]))
            atlas += Pack(page, icons, arguments[2]);
        WriteBaked(Concat(arguments[2], "/interface/Atlas.asset"), atlas);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return status;
}
