// A booster to press, with how many of it there are: before a run, and when the hero is caught.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class Item_Booster;

class GUIElement_GameBooster : public GUIElement_Base {
    COMPONENT(GUIElement_GameBooster, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    Needed<Label> countLabel;
    // Seen when there is none.
    Needed<Object> emptyObject;
    Needed<GUIButton> button;

    Item_Booster* BoosterItem() const { return m_boosterItem; }
    void SetBoosterItem(Item_Booster& booster);
    void Setup(Item_Booster& booster, const Delegate<void(GUIButton&)>& clicked);

private:
    Ref<Item_Booster> m_boosterItem;
};

} // namespace vantrel
