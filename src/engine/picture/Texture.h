// Pictures that the graphics card draws with. Files *.png and *.jpg under content/ are textures.
#pragma once

#include "engine/object/Asset.h"
#include "engine/picture/Image.h"

namespace engine {

class Texture : public Asset {
    ASSET(Texture, Asset)
public:
    ~Texture() override;

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    // Replaces the whole of it.
    void SetImage(Image image);
    // What a camera has drawn into it, or what it was made from.
    Image ReadPixels() const;

    // For cameras to draw into, with a depth of its own. Edges are smoothed with as many samples.
    static Texture& MakeTarget(int width, int height, int samples = 4);
    bool IsTarget() const { return m_framebuffer != 0 || m_isTarget; }

    bool repeats = true;
    // Off for pictures whose pixels are to be seen.
    bool isSmooth = true;

private:
    friend class Graphics;

    void Bind() const;
    static void BindWhite();
    void BindAsTarget();
    // Smoothed, into the texture itself.
    void FinishTarget();

    int m_width = 0;
    int m_height = 0;
    int m_samples = 0;
    bool m_isTarget = false;
    mutable Image m_image;
    mutable unsigned m_name = 0;
    unsigned m_framebuffer = 0;
    unsigned m_smoothFramebuffer = 0;
    unsigned m_buffers[2] = {};
};

} // namespace engine
