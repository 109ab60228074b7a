#include "ui/core/GUILabelTheme.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(GUILabelTheme, bitmapFont, applyGradient, gradientTop, gradientBottom, effectStyle, effectDistance, effectColor,
       color, spacingX, spacingY)

void GUILabelTheme::ApplyToLabel(Label& label) const
{
    label.SetFont(bitmapFont);
    label.hasGradient = applyGradient;
    label.gradientTop = gradientTop;
    label.gradientBottom = gradientBottom;
    label.effect = effectStyle;
    label.effectDistance = effectDistance;
    label.effectColor = effectColor;
    label.SetColor(color);
    label.spacing = {float(spacingX), float(spacingY)};
    label.Refresh();
}

void GUILabelTheme::CopyFromLabel(const Label& label)
{
    bitmapFont = label.GetFont();
    applyGradient = label.hasGradient;
    gradientTop = label.gradientTop;
    gradientBottom = label.gradientBottom;
    effectStyle = label.effect;
    effectDistance = label.effectDistance;
    effectColor = label.effectColor;
    color = label.GetColor();
    spacingX = int(label.spacing.x);
    spacingY = int(label.spacing.y);
}

bool GUILabelTheme::MatchesLabel(const Label& label) const
{
    return bitmapFont.Get() == label.GetFont() && applyGradient == label.hasGradient &&
           gradientTop == label.gradientTop && gradientBottom == label.gradientBottom && effectStyle == label.effect &&
           effectDistance == label.effectDistance && effectColor == label.effectColor && color == label.GetColor() &&
           Vec2(float(spacingX), float(spacingY)) == label.spacing;
}

} // namespace vantrel
