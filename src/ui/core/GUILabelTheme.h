// How a label looks, to be shared.
#pragma once

#include "core/Common.h"
#include "engine/gui/Label.h"
#include "engine/object/Asset.h"

namespace vantrel {

class GUILabelTheme : public Asset {
    ASSET(GUILabelTheme, Asset)
public:
    Ref<Font> bitmapFont;
    bool applyGradient = false;
    Color gradientTop;
    Color gradientBottom{0.5f, 0.5f, 0.5f};
    TextEffect effectStyle = TextEffect::None;
    Vec2 effectDistance{2, 2};
    Color effectColor{0, 0, 0};
    Color color;
    int spacingX = 0;
    int spacingY = 0;

    void ApplyToLabel(Label& label) const;
    void CopyFromLabel(const Label& label);
    bool MatchesLabel(const Label& label) const;
};

struct UILabelExtension {
    static void ApplyTheme(Label& label, const GUILabelTheme& theme) { theme.ApplyToLabel(label); }
};

} // namespace vantrel
