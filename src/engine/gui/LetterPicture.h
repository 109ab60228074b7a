// A letter as distances from its outline, from which it can be drawn at any size, with edges of any width.
// FreeType can draw one, too, but takes some fifty times as long.
#pragma once

#include <cstdint>
#include <ft2build.h>
#include <vector>
#include FT_OUTLINE_H

namespace engine {

struct LetterPicture {
    // Pixels up to which distances are known, on either side.
    static constexpr int Reach = 8;

    // The lower left corner, from the pen on the base line.
    int left = 0;
    int bottom = 0;
    int width = 0;
    int height = 0;
    // Rows from the bottom up. The outline runs where a value would be 127.5; higher ones are inside.
    std::vector<uint8_t> pixels;
};

LetterPicture DrawLetter(FT_Outline& outline);

} // namespace engine
