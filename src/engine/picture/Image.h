// Pictures in memory, and in files in both directions.
#pragma once

#include "engine/object/Delegate.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine {

struct Image {
    int width = 0;
    int height = 0;
    // Red, green, blue, alpha; the lowest row first.
    std::vector<uint8_t> pixels;

    uint8_t* At(int x, int y) { return &pixels[size_t(y * width + x) * 4]; }
    const uint8_t* At(int x, int y) const { return &pixels[size_t(y * width + x) * 4]; }
    Image Cut(int x, int y, int width, int height) const;
    // By the average of what falls on each pixel.
    Image Resized(int width, int height) const;
};

// Any thread may call these. PNG and JPG are understood; nothing comes of anything else.
std::optional<Image> DecodeImage(std::string_view bytes);
// The same without its pixels.
std::optional<Image> DecodeImageSize(std::string_view bytes);
std::string EncodePng(const Image& image);
// Plain pixels behind their size, for baked pictures that are read in no time.
std::string EncodePixels(const Image& image);
std::string EncodeJpg(const Image& image, int quality = 90);

// On another thread; the callback comes in a later frame and tells whether the file stands.
void SaveJpgLater(Image image, std::string path, Delegate<void(bool)> done, int quality = 90);
void LoadImageLater(std::string path, Delegate<void(std::optional<Image>)> done);

} // namespace engine
