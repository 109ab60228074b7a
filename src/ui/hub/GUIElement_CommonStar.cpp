#include "ui/hub/GUIElement_CommonStar.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "missions/Item.h"

namespace vantrel {

using Piece = GUIElement_CommonStar::Piece;
FIELDS(Piece, fillThreshold, sprite)
FIELDS(GUIElement_CommonStar, emptySprite, pieces, filledSprite, glowObject, countLabel)

void GUIElement_CommonStar::Show(bool filled, bool glows, float fill)
{
    emptySprite->GetObject().SetActive(!filled);
    filledSprite->GetObject().SetActive(filled);
    if (glowObject)
        glowObject->SetActive(glows);
    for (const Piece& piece : pieces)
        piece.sprite->GetObject().SetActive(fill >= piece.fillThreshold);
}

void GUIElement_CommonStar::Setup(bool filled, bool glowWhenFilled) { Show(filled, filled && glowWhenFilled, -1); }

void GUIElement_CommonStar::Setup(const Item& item)
{
    if (int maxStars = item.MaxStars(); maxStars > 0)
        Setup(item.CurrentStars(), maxStars);
}

void GUIElement_CommonStar::Setup(int currentStars, int maxStars)
{
    if (maxStars <= 0) {
        GetObject().SetActive(false);
        return;
    }
    if (countLabel) {
        countLabel->SetText(Concat(currentStars, "/", maxStars));
        countLabel->GetObject().SetActive(true);
    }
    bool filled = currentStars == maxStars;
    Show(filled, filled, filled ? -1 : float(currentStars) / float(maxStars));
    GetObject().SetActive(true);
}

} // namespace vantrel
