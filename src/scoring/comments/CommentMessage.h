// One line of the commentator, and the faces that he can make.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/language/Language.h"

namespace vantrel {

// The mouth, then the eyes. None keeps the face.
enum class CommentExpression {
    None = -1,
    Blank_Blink,
    Blank_Half,
    Blank_Wide,
    Grrr_Blink,
    Grrr_Half,
    Grrr_Wide,
    Roar_Blink,
    Roar_Half,
    Roar_Wide,
    Talk_Blink,
    Talk_Half,
    Talk_Wide
};

// The expressions in which a part of the commentator's face is seen.
enum class CommentExpressionFlags {
    Blank_Blink = 1,
    Blank_Half = 1 << 1,
    Blank_Wide = 1 << 2,
    Grrr_Blink = 1 << 3,
    Grrr_Half = 1 << 4,
    Grrr_Wide = 1 << 5,
    Roar_Blink = 1 << 6,
    Roar_Half = 1 << 7,
    Roar_Wide = 1 << 8,
    Talk_Blink = 1 << 9,
    Talk_Half = 1 << 10,
    Talk_Wide = 1 << 11
};

struct CommentMessage {
    RECORD(CommentMessage)
    // None shows no bubble.
    Term text;
    // For a platform that is not this one.
    Unused<std::string> appleTvText;
    CommentExpression expression = CommentExpression::None;
};

} // namespace vantrel
