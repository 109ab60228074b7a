// Pictures that the graphics card draws with. Files *.png and *.jpg under content/ are textures, and so are baked
// *.pixels, which are large: they are read when they are first drawn, and only kept on the card.
#pragma once

#include "engine/object/Asset.h"
#include "engine/picture/Image.h"
#include "engine/system/MappedFile.h"

namespace engine {

class Texture : public Asset {
    ASSET(Texture, Asset)
public:
    ~Texture() override;

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    // Replaces the whole of it.
    void SetImage(Image image);
    // Replaces a part, from its lower left corner on. Only its rows go to the card.
    void SetPart(int x, int y, const Image& part);
    // Replaces the whole of it by a file *.pixels, of which only the size is read now. False when it isn't one.
    bool SetFile(const std::string& path);
    // What a camera has drawn into it, or what it was made from.
    Image ReadPixels() const;
    // What it was made from, without a copy. Null for what cameras draw into.
    const uint8_t* Pixels() const;
    // Not before something was drawn with it.
    bool IsOnCard() const { return m_name != 0; }

    // For cameras to draw into, with a depth of its own. Edges are smoothed with as many samples.
    static Texture& MakeTarget(int width, int height, int samples = 4);

    bool repeats = true;
    // Off for pictures whose pixels are to be seen.
    bool isSmooth = true;

private:
    friend class Graphics;
    friend class Shading;

    void SendRows(int first, int end) const;
    void Bind() const;
    static void BindWhite();
    void BindAsTarget();
    // Smoothed, into the texture itself.
    void FinishTarget();
    // Fills `target` with what this finished one shows: at half its height, above that at a quarter, and so on.
    void ShrinkInto(Texture& target) const;

    int m_width = 0;
    int m_height = 0;
    int m_samples = 0;
    bool m_isTarget = false;
    Image m_image;
    // Instead of the image: a size, and the pixels after it.
    MappedFile m_file;
    mutable unsigned m_name = 0;
    // From one row up to another the card still has the picture before.
    mutable int m_staleFrom = 0, m_staleTo = 0;
    unsigned m_framebuffer = 0;
    unsigned m_smoothFramebuffer = 0;
    unsigned m_buffers[2] = {};
};

} // namespace engine
