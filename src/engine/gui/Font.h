// Typefaces and the places of their letters. Measured the same with and without a window.
#pragma once

#include "engine/object/Asset.h"
#include "engine/object/Event.h"
#include "engine/picture/Texture.h"
#include "engine/system/Maths.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

// A letter as it lies in the glyph picture. Lengths are shares of the font size.
struct Glyph {
    Rect area; // from the pen on the base line
    Rect uv;
};

class Font : public Asset {
    ASSET(Font, Asset)
public:
    ~Font() override;

    // Below /usr/share/fonts/truetype. What the first doesn't know comes from those behind it, then from the desktop's.
    std::vector<std::string> files;
    // From one base line to the next, as a share of the font size.
    float lineHeight = 1.2f;
    // Up or down, to bring fonts of other languages in line.
    float raise = 0;
    // Stands in for this one everywhere: how languages bring their own fonts.
    Ref<Font> replacement;
    // Raised when replacements have changed or letters lie elsewhere: text has to be laid out anew.
    static inline StaticEvent<> Changed;

    const Font& Effective() const;

    struct Placed {
        uint32_t glyph;
        int face;
        // Where the pen is, for a font size of 1.
        Vec2 position;
        // The byte of the word at which the letter begins.
        uint32_t byte;
    };
    // Shapes one word that runs in one direction. Returns how far the pen has moved. Even digits are all as wide as
    // a 0.
    float Shape(std::string_view word, bool rightToLeft, std::vector<Placed>& placed, bool evenDigits = false) const;
    const Glyph& Find(const Placed& placed) const;

    // The letters of all fonts that are in use, as distances from their outlines.
    static Texture& Picture();

private:
    struct Run {
        size_t start, length;
        int face;
    };
    // Good until the next word is split.
    std::vector<Run>& SplitByFace(std::string_view word) const;

    struct Faces;
    Faces& Load() const;
    mutable std::unique_ptr<Faces> m_faces;
};

} // namespace engine
