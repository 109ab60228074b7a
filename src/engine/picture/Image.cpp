#include "engine/picture/Image.h"

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/system/Files.h"
#include "engine/system/PerGame.h"

#include <future>

#include <zlib.h>

// For PNGs: much faster than the picture library's own way.
static unsigned char* Compress(unsigned char* bytes, int length, int* compressedLength, int)
{
    uLongf size = compressBound(uLong(length));
    auto* compressed = static_cast<unsigned char*>(std::malloc(size));
    if (compressed && compress2(compressed, &size, bytes, uLong(length), Z_BEST_SPEED) == Z_OK) {
        *compressedLength = int(size);
        return compressed;
    }
    std::free(compressed);
    return nullptr;
}
#define STBIW_ZLIB_COMPRESS Compress
// Tables that a damaged photo has lost are zeros, and not what the memory held before: some of that crashes the reader.
#define STBI_MALLOC(size) std::calloc(1, size)
#define STBI_REALLOC std::realloc
#define STBI_FREE std::free
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb_image.h>
#include <stb_image_write.h>
#pragma GCC diagnostic pop

namespace engine {

namespace {

constexpr int LargestSide = 8192;

void FlipRows(Image& image)
{
    size_t row = size_t(image.width) * 4;
    for (int y = 0; y < image.height / 2; y++)
        std::swap_ranges(image.At(0, y), image.At(0, y) + row, image.At(0, image.height - 1 - y));
}

void Collect(void* text, void* data, int size)
{
    static_cast<std::string*>(text)->append(static_cast<char*>(data), size_t(size));
}

// Work on other threads and what is to be done with it afterwards.
struct Pending {
    std::future<std::function<void()>> work;
};
PerGame<std::vector<std::shared_ptr<Pending>>> s_pending;

void Later(std::function<std::function<void()>()> work)
{
    s_pending->push_back(std::make_shared<Pending>(Pending{std::async(std::launch::async, std::move(work))}));
}

const FrameJoin s_joinImages{Stage::Events, -90, [] {
                                 auto& pending = *s_pending;
                                 for (size_t i = 0; i < pending.size();) {
                                     auto one = pending[i];
                                     // Without a window every run must see it in the same frame.
                                     if (!App::IsHeadless() &&
                                         one->work.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
                                         i++;
                                         continue;
                                     }
                                     pending.erase(pending.begin() + ptrdiff_t(i));
                                     one->work.get()();
                                 }
                             }};

} // namespace

Image Image::Cut(int x, int y, int cutWidth, int cutHeight) const
{
    Image cut{cutWidth, cutHeight, {}};
    cut.pixels.resize(size_t(cutWidth * cutHeight) * 4);
    for (int row = 0; row < cutHeight; row++)
        for (int column = 0; column < cutWidth; column++)
            if (x + column >= 0 && x + column < width && y + row >= 0 && y + row < height)
                std::copy_n(At(x + column, y + row), 4, cut.At(column, row));
    return cut;
}

Image Image::Resized(int newWidth, int newHeight) const
{
    Image resized{newWidth, newHeight, {}};
    resized.pixels.resize(size_t(newWidth * newHeight) * 4);
    for (int y = 0; y < newHeight; y++)
        for (int x = 0; x < newWidth; x++) {
            int left = x * width / newWidth, right = std::max(left + 1, (x + 1) * width / newWidth);
            int low = y * height / newHeight, high = std::max(low + 1, (y + 1) * height / newHeight);
            int sum[4] = {};
            for (int row = low; row < high; row++)
                for (int column = left; column < right; column++)
                    for (int part = 0; part < 4; part++)
                        sum[part] += At(column, row)[part];
            for (int part = 0; part < 4; part++)
                resized.At(x, y)[part] = uint8_t(sum[part] / ((right - left) * (high - low)));
        }
    return resized;
}

std::optional<Image> DecodeImageSize(std::string_view bytes)
{
    Image image;
    int channels;
    auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    bool isPicture = stbi_info_from_memory(data, int(bytes.size()), &image.width, &image.height, &channels) &&
                     image.width <= LargestSide && image.height <= LargestSide;
    return isPicture ? std::optional(image) : std::nullopt;
}

std::optional<Image> DecodeImage(std::string_view bytes)
{
    // The size first, before a hostile one takes all memory.
    std::optional<Image> image = DecodeImageSize(bytes);
    int channels;
    auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    uint8_t* pixels =
        image ? stbi_load_from_memory(data, int(bytes.size()), &image->width, &image->height, &channels, 4) : nullptr;
    if (!pixels)
        return {};
    image->pixels.assign(pixels, pixels + size_t(image->width * image->height) * 4);
    stbi_image_free(pixels);
    FlipRows(*image);
    return image;
}

std::string EncodePng(const Image& image)
{
    Image upright = image;
    FlipRows(upright);
    std::string bytes;
    stbi_write_png_to_func(Collect, &bytes, image.width, image.height, 4, upright.pixels.data(), image.width * 4);
    return bytes;
}

std::string EncodePixels(const Image& image)
{
    const int32_t size[] = {image.width, image.height};
    std::string bytes(reinterpret_cast<const char*>(size), sizeof size);
    bytes.append(reinterpret_cast<const char*>(image.pixels.data()), image.pixels.size());
    return bytes;
}

std::string EncodeJpg(const Image& image, int quality)
{
    Image upright = image;
    FlipRows(upright);
    std::string bytes;
    stbi_write_jpg_to_func(Collect, &bytes, image.width, image.height, 4, upright.pixels.data(), quality);
    return bytes;
}

void SaveJpgLater(Image image, std::string path, Delegate<void(bool)> done, int quality)
{
    Later([image = std::move(image), path = std::move(path), done, quality]() -> std::function<void()> {
        bool stands = Files::Write(path, EncodeJpg(image, quality));
        return [done, stands] {
            if (done)
                done(stands);
        };
    });
}

void LoadImageLater(std::string path, Delegate<void(std::optional<Image>)> done)
{
    Later([path = std::move(path), done]() -> std::function<void()> {
        auto bytes = Files::Read(path);
        auto image = std::make_shared<std::optional<Image>>(bytes ? DecodeImage(*bytes) : std::nullopt);
        return [done, image] {
            if (done)
                done(std::move(*image));
        };
    });
}

} // namespace engine
