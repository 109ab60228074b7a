#include "engine/picture/Texture.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/picture/Screen.h"
#include "engine/picture/ScreenBuffers.h"
#include "engine/system/Files.h"

#include <epoxy/gl.h>

namespace engine {

FIELDS(Texture, repeats, isSmooth)

namespace {

std::shared_ptr<void> Decode(const std::string& path)
{
    auto bytes = Files::Read(path);
    auto image = bytes ? DecodeImage(*bytes) : std::nullopt;
    if (!image)
        throw ContentError(Concat(path, ": isn't a picture that can be read"));
    return std::make_shared<Image>(std::move(*image));
}

Asset* Make(const std::shared_ptr<void>& image)
{
    auto* texture = new Texture;
    texture->SetImage(std::move(*std::static_pointer_cast<Image>(image)));
    return texture;
}

const AssetLoader s_pixels{
    ".pixels", [](const std::string& path) -> std::shared_ptr<void> { return std::make_shared<std::string>(path); },
    [](const std::shared_ptr<void>& path) -> Asset* {
        auto texture = std::make_unique<Texture>();
        const std::string& file = *std::static_pointer_cast<std::string>(path);
        if (!texture->SetFile(file))
            throw ContentError(Concat(file, ": isn't a picture that can be read"));
        return texture.release();
    }};
const AssetLoader s_png{".png", Decode, Make};
const AssetLoader s_jpg{".jpg", Decode, Make};

} // namespace

Texture::~Texture()
{
    if (!Screen::IsDrawn())
        return;
    glDeleteTextures(1, &m_name);
    glDeleteFramebuffers(1, &m_framebuffer);
    glDeleteFramebuffers(1, &m_smoothFramebuffer);
    glDeleteRenderbuffers(2, m_buffers);
}

bool Texture::SetFile(const std::string& path)
{
    MappedFile file(path);
    std::string_view bytes = file.Bytes();
    int32_t size[2];
    if (bytes.size() < sizeof size)
        return false;
    std::memcpy(size, bytes.data(), sizeof size);
    if (size[0] < 1 || size[1] < 1 || size_t(size[0]) * size_t(size[1]) * 4 != bytes.size() - sizeof size)
        return false;
    SetImage({size[0], size[1], {}});
    m_file = std::move(file);
    return true;
}

const uint8_t* Texture::Pixels() const
{
    if (!m_file.Bytes().empty())
        return reinterpret_cast<const uint8_t*>(m_file.Bytes().data() + 2 * sizeof(int32_t));
    return m_image.pixels.empty() ? nullptr : m_image.pixels.data();
}

void Texture::SetImage(Image image)
{
    m_file = {};
    m_width = image.width;
    m_height = image.height;
    m_image = std::move(image);
    if (m_name && Screen::IsDrawn())
        glDeleteTextures(1, &m_name);
    m_name = 0;
    m_staleTo = 0;
}

void Texture::SetPart(int x, int y, const Image& part)
{
    for (int row = 0; row < part.height; row++)
        std::copy_n(part.At(0, row), part.width * 4, m_image.At(x, y + row));
    if (!m_name)
        return;
    m_staleFrom = m_staleTo > 0 ? std::min(m_staleFrom, y) : y;
    m_staleTo = std::max(m_staleTo, y + part.height);
}

static void SetSampling(bool isSmooth, bool repeats, bool hasSmaller)
{
    int near = isSmooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, hasSmaller && isSmooth ? GL_LINEAR_MIPMAP_LINEAR : near);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

void Texture::Bind() const
{
    if (m_name) {
        glBindTexture(GL_TEXTURE_2D, m_name);
        if (m_staleTo > 0)
            SendRows(std::exchange(m_staleFrom, 0), std::exchange(m_staleTo, 0));
        return;
    }
    glGenTextures(1, &m_name);
    glBindTexture(GL_TEXTURE_2D, m_name);
    const uint8_t* pixels = m_isTarget ? nullptr : Pixels();
    if (!pixels) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, std::max(m_width, 1), std::max(m_height, 1), 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, nullptr);
        SetSampling(isSmooth, false, false);
    } else {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, m_width, m_height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
        m_file.Forget();
        glGenerateMipmap(GL_TEXTURE_2D);
        SetSampling(isSmooth, repeats, true);
    }
}

// Sends their smaller copies, too: the card could only make those of the whole picture anew.
void Texture::SendRows(int first, int end) const
{
    // Begins and ends where the smallest of the copies has a whole row, too.
    constexpr int copies = 5, step = 1 << copies;
    first = first / step * step;
    end = std::min((end + step - 1) / step * step, m_height);
    Image rows = m_image.Cut(0, first, m_width, end - first);
    for (int copy = 0; copy <= copies && rows.width > 0 && rows.height > 0; copy++) {
        glTexSubImage2D(GL_TEXTURE_2D, copy, 0, first >> copy, rows.width, rows.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        rows.pixels.data());
        rows = rows.Resized(rows.width / 2, rows.height / 2);
    }
}

void Texture::BindWhite()
{
    // Each game has a window of its own, where the driver's earlier names mean nothing.
    static PerGame<unsigned> s_name;
    unsigned& name = *s_name;
    if (!name) {
        const uint8_t white[4] = {255, 255, 255, 255};
        glGenTextures(1, &name);
        glBindTexture(GL_TEXTURE_2D, name);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, white);
        SetSampling(false, true, false);
    }
    glBindTexture(GL_TEXTURE_2D, name);
}

Texture& Texture::MakeTarget(int width, int height, int samples)
{
    Texture& texture = Content::MakeAsset<Texture>();
    texture.m_width = width;
    texture.m_height = height;
    texture.m_samples = samples;
    texture.m_isTarget = true;
    return texture;
}

void Texture::BindAsTarget()
{
    if (m_smoothFramebuffer) {
        glBindFramebuffer(GL_FRAMEBUFFER, m_smoothFramebuffer);
        return;
    }
    Bind();
    glGenFramebuffers(1, &m_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_name, 0);
    glGenFramebuffers(1, &m_smoothFramebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_smoothFramebuffer);
    glGenRenderbuffers(2, m_buffers);
    for (int i = 0; i < 2; i++) {
        glBindRenderbuffer(GL_RENDERBUFFER, m_buffers[i]);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, m_samples, i == 0 ? GL_RGBA8 : GL_DEPTH_COMPONENT24, m_width,
                                         m_height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, i == 0 ? GL_COLOR_ATTACHMENT0 : GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER,
                                  m_buffers[i]);
    }
}

void Texture::FinishTarget()
{
    BindToCopy(m_smoothFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_framebuffer);
    glBlitFramebuffer(0, 0, m_width, m_height, 0, 0, m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Texture::ShrinkInto(Texture& target) const
{
    if (!target.m_framebuffer)
        target.BindAsTarget();
    auto copy = [this](unsigned from, int fromRow, int fromHeight, unsigned to, int toRow, int toHeight) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
        glBlitFramebuffer(0, fromRow, m_width, fromRow + fromHeight, 0, toRow, m_width, toRow + toHeight,
                          GL_COLOR_BUFFER_BIT, fromHeight == toHeight ? GL_NEAREST : GL_LINEAR);
    };
    // Each picture is made from the one before. That is first copied back into this texture, as nothing can be copied
    // within one.
    for (int height = m_height / 2, row = 0; height >= 16; row += height, height /= 2) {
        copy(m_framebuffer, 0, height * 2, target.m_framebuffer, row, height);
        if (height > 16)
            copy(target.m_framebuffer, row, height, m_framebuffer, 0, height);
    }
}

Image Texture::ReadPixels() const
{
    if (const uint8_t* pixels = m_isTarget ? nullptr : Pixels())
        return {m_width, m_height, {pixels, pixels + size_t(m_width * m_height) * 4}};
    if (!m_isTarget || !m_framebuffer)
        return m_isTarget ? Image{m_width, m_height, std::vector<uint8_t>(size_t(m_width * m_height) * 4)} : m_image;
    Image image{m_width, m_height, {}};
    image.pixels.resize(size_t(m_width * m_height) * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_framebuffer);
    glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    return image;
}

} // namespace engine
