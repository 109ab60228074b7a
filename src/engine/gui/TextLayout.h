// Text on lines: broken, aligned, and each part in the direction in which it is read.
#pragma once

#include "engine/gui/Font.h"

namespace engine {

struct TextStyle {
    const Font* font = nullptr;
    float size = 40;
    // Added between letters and between lines, in units.
    Vec2 spacing;
    // 0: one line for each line of the text.
    float wrapWidth = 0;
    // How shorter lines lie beside the longest: 0 left, 0.5 middle, 1 right.
    float alignment = 0;
    // What doesn't fit is left out; 0 for no limit.
    int maxLines = 0;
    bool evenDigits = false;
};

struct TextLayout {
    struct Letter {
        Font::Placed placed;
        Vec2 position;
    };
    // From the upper left corner, y upwards.
    std::vector<Letter> letters;
    Vec2 size;
    int lineCount = 0;
    // Where the pen stands before each byte of the text, for cursors. Exact on one line in one direction.
    std::vector<float> pens;
};

// Text that changes often hands in its last layout: the new one takes over its memory.
TextLayout LayoutText(std::string_view text, const TextStyle& style, TextLayout last = {});

} // namespace engine
