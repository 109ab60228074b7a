// What the title's entrances hold out: one thing after the other that the player doesn't have yet.
#pragma once

#include "core/Common.h"
#include "engine/gui/Pictures.h"
#include "engine/tween/Ease.h"

#include <functional>

namespace vantrel {

class GUITransition;
class Item;

// The picture on a button. The old one slides off to the left, the next comes from the right.
struct ItemCycler {
    RECORD(ItemCycler)
    // Gives what follows the item that is shown now, which is null at first.
    using ItemCyclerGetItemDelegate = std::function<Item*(const Item* current)>;

    Needed<Sprite> iconSprite;
    Vec3 showPos{0, 26, 0};
    float initialDelay = 1.5f;
    float cycleDuration = 3;
    float transitionOffset = 40;
    float transitionDuration = 0.3f;
    Ease transitionEaseInType = Ease::QuartOut;
    Ease transitionEaseOutType = Ease::QuintIn;
    // On its edge: cheaper today, or new.
    Needed<GUITransition> saleTransition;
    Needed<GUITransition> newTransition;

    Routine Run(ItemCyclerGetItemDelegate getItem) const;

private:
    void Place(const Item& item, Vec3 position, float alpha) const;
    void MoveTo(Vec3 position, float alpha, Ease moveEase, Ease fadeEase) const;
    void ShowBadges(const Item* item, bool snap) const;
};

// Drawn by chance. What is cheaper today comes up five times as often.
class TitleItems {
public:
    void Fill();
    // The world of the next ride, in turn with others that are new or cheaper.
    Item* NextMission(const Item* current) const;
    Item* NextShopItem(const Item* current, float boosterChance) const;

private:
    using Bag = std::vector<Ref<Item>>;

    static void Add(Bag& bag, const Ref<Item>& item);
    static Item* Draw(const Bag& bag, const Item* current);

    Bag m_missions, m_boosters, m_lockedItems, m_items;
};

} // namespace vantrel
