// A star of a rank, a world or an item: won, still to be won, or filled as far as its goals have been reached.
#pragma once

#include "ui/core/GUIElementList.h"

namespace engine {
class Label;
}

namespace vantrel {

class Item;

class GUIElement_CommonStar : public GUIElement_Base {
    COMPONENT(GUIElement_CommonStar, GUIElement_Base)
public:
    struct Piece {
        RECORD(Piece)
        // The share of all stars from which on it is seen, 0..1.
        float fillThreshold = 0;
        Ref<Widget> sprite;
    };
    Needed<Widget> emptySprite;
    // Lie over the empty star and fill it bit by bit.
    std::vector<Piece> pieces;
    Needed<Widget> filledSprite;
    Ref<Object> glowObject;
    Ref<Label> countLabel;

    void Setup(bool filled, bool glowWhenFilled);
    // Changes nothing for an item without stars.
    void Setup(const Item& item);
    // Hidden where there are no stars to win.
    void Setup(int currentStars, int maxStars);

private:
    void Show(bool filled, bool glows, float fill);
};

} // namespace vantrel
