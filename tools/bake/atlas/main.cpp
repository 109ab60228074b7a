// bake_atlas: draws every icon and packs them into interface/Atlas.
#include "engine/system/Files.h"
#include "engine/system/Text.h"
#include "tools/bake/Baker.h"
#include "tools/bake/atlas/Icon.h"

#include <cstdio>
#include <filesystem>

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb_rect_pack.h>
#pragma GCC diagnostic pop

using namespace engine;

namespace {

namespace fs = std::filesystem;

constexpr int Width = 2048;
// Neighbours must not shine through when pictures are drawn smaller.
constexpr int Margin = 4;
// Their edges go on a little: what fills its picture has to be full up to its edge.
constexpr int Bleed = 2;

// A drawn icon as a file: its size and border on a line, then its pixels.
constexpr const char* DrawnEnding = ".drawn";

std::string WriteIcon(const Icon& icon)
{
    const Vec4& b = icon.border;
    return Concat(icon.image.width, " ", icon.image.height, " ", b.x, " ", b.y, " ", b.z, " ", b.w, "\n",
                  std::string_view(reinterpret_cast<const char*>(icon.image.pixels.data()), icon.image.pixels.size()));
}

Icon ReadIcon(const std::string& bytes)
{
    Icon icon;
    Vec4& b = icon.border;
    std::sscanf(bytes.c_str(), "%d %d %f %f %f %f", &icon.image.width, &icon.image.height, &b.x, &b.y, &b.z, &b.w);
    icon.image.pixels.assign(bytes.begin() + ptrdiff_t(bytes.find('\n')) + 1, bytes.end());
    return icon;
}

std::vector<std::pair<std::string, Icon>> TakeDrawn(const fs::path& output)
{
    std::vector<fs::path> paths;
    for (const auto& entry : fs::recursive_directory_iterator(output))
        if (entry.path().extension() == DrawnEnding)
            paths.push_back(entry.path());
    std::sort(paths.begin(), paths.end());
    std::vector<std::pair<std::string, Icon>> icons;
    for (const fs::path& path : paths) {
        icons.emplace_back(path.stem(), ReadIcon(Files::Read(path.string()).value_or("")));
        fs::remove(path);
    }
    return icons;
}

void Pack(const std::vector<std::pair<std::string, Icon>>& icons, const std::string& output)
{
    std::vector<stbrp_rect> places;
    for (size_t i = 0; i < icons.size(); i++)
        places.push_back(
            {int(i), icons[i].second.image.width + Margin, icons[i].second.image.height + Margin, 0, 0, 0});
    std::vector<stbrp_node> nodes(Width);
    stbrp_context context;
    stbrp_init_target(&context, Width - Margin, 4 * Width - Margin, nodes.data(), Width);
    if (!stbrp_pack_rects(&context, places.data(), int(places.size())))
        throw ContentError("the icons don't fit on one picture");

    // As high as it takes.
    int top = 0;
    for (const stbrp_rect& place : places)
        top = std::max(top, place.y + place.h + Margin);
    Image picture{Width, top, std::vector<uint8_t>(size_t(Width) * size_t(top) * 4)};
    std::string sprites = "Atlas\n  texture: interface/Atlas.png\n  sprites:\n";
    for (const stbrp_rect& place : places) {
        const auto& [name, icon] = icons[size_t(place.id)];
        int x = place.x + Margin, y = place.y + Margin;
        int width = icon.image.width, height = icon.image.height;
        for (int row = -Bleed; row < height + Bleed; row++)
            for (int column = -Bleed; column < width + Bleed; column++)
                std::copy_n(icon.image.At(Clamp(column, 0, width - 1), Clamp(row, 0, height - 1)), 4,
                            picture.At(x + column, y + row));
        const Vec4& b = icon.border;
        sprites += Concat("    - name: ", name, "\n      area: ", x, " ", y, " ", icon.image.width, " ",
                          icon.image.height, "\n      border: ", b.x, " ", b.y, " ", b.z, " ", b.w, "\n");
    }
    WriteBaked(output + "/interface/Atlas.png", EncodePng(picture));
    WriteBaked(output + "/interface/Atlas.asset", sprites);
}

} // namespace

int main(int argumentCount, char** arguments)
{
    int status = Bakery{
        ".icon", nullptr, [](const Node& recipe, const std::string& base) {
            WriteBaked(base + DrawnEnding, WriteIcon(DrawIcon(recipe)));
        }}.Run(argumentCount, arguments);
    try {
        if (status == 0)
            Pack(TakeDrawn(arguments[2]), arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return status;
}
