#include "engine/gui/DesktopFonts.h"

#include <fontconfig/fontconfig.h>
#include <hb.h>
#include <memory>

namespace engine {

// Accents and what joins letters belong to the letter before them, whatever its font makes of them.
static bool StandsByItself(uint32_t letter)
{
    hb_unicode_general_category_t category = hb_unicode_general_category(hb_unicode_funcs_get_default(), letter);
    return category != HB_UNICODE_GENERAL_CATEGORY_FORMAT && category != HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK;
}

std::optional<FontFile> FindDesktopFont(uint32_t letter)
{
    if (!StandsByItself(letter))
        return {};
    std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> letters(FcCharSetCreate(), FcCharSetDestroy);
    FcCharSetAddChar(letters.get(), letter);
    using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
    Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FC_WEIGHT_BOLD);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    // Adds the player's language, too: the same letter looks different in Chinese and in Japanese.
    FcDefaultSubstitute(wanted.get());
    FcResult result;
    // The nearest one, which needn't have it.
    Pattern found(FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy);
    FcCharSet* its = nullptr;
    FcChar8* path = nullptr;
    int index = 0;
    if (!found || FcPatternGetCharSet(found.get(), FC_CHARSET, 0, &its) != FcResultMatch ||
        !FcCharSetHasChar(its, letter) || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch)
        return {};
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &index);
    return FontFile{reinterpret_cast<const char*>(path), index};
}

} // namespace engine
