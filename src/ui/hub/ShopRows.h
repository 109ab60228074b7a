// What stands on the shop's shelf: a card for each item, groups of cards below what they need, all groups of a set. And
// the tabs beside it, and the lines that say what an item is good for.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class Item;
class ItemSet;

class GUIElement_ShopItem : public GUIElement_Base {
    COMPONENT(GUIElement_ShopItem, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    float lockedIconAlpha = 0.5f;
    Needed<Label> nameLabel;
    Needed<GUIButton> button;
    Needed<GUIButtonTheme> unlockedButtonTheme;
    Needed<GUIButtonTheme> equippedButtonTheme;
    Needed<GUIButtonTheme> lockedButtonTheme;
    Needed<Object> lockedWidget;
    Needed<Object> equippedWidget;
    Needed<Object> newObject;
    Needed<Object> discountedObject;

    // In the order in which they were added, from 1.
    int SortIndex = 0;
    // From the end of this card to the next one, beyond the list's spacing.
    Vec2 WayToNext;

    Vec2 SizeOffset() const override { return WayToNext; }
    Item* GetItem() const { return m_item; }
    void SetItem(Item& item);
    bool IsEquipped() const { return m_isEquipped; }
    void SetIsEquipped(bool isEquipped);
    bool IsSelected() const { return m_isSelected; }
    void SetIsSelected(bool isSelected);
    void UpdateAfterPurchase() { UpdateColourAndLayout(); }

private:
    void UpdateColourAndLayout();
    static void ShowBadge(Object& badge, bool isShown);
    void ShrinkBadge(Object& badge);

    Ref<Item> m_item;
    bool m_isEquipped = false;
    bool m_isSelected = false;
};

// What the shop hears of its cards.
struct ShopItemCallbacks {
    Delegate<void(GUIElement_ShopItem&)> select;
    GUIButton::CustomNavigateDelegate navigate;
    GUIButton::FocusedDelegate focus;
};

class GUIElement_ShopItemSetCategory : public GUIElement_Base {
    COMPONENT(GUIElement_ShopItemSetCategory, GUIElement_Base)
public:
    // One of them is seen.
    Needed<Object> defaultHeaderObject;
    Needed<Label> defaultHeaderNameLabel;
    Needed<Object> rankHeaderObject;
    Needed<Label> rankHeaderLabel;
    std::string rankHeaderLabelTerm = "RANK_X";
    Needed<Object> itemHeaderObject;
    Needed<Sprite> itemHeaderIconSprite;
    Needed<Label> itemHeaderNameLabel;
    Needed<Object> subcategoryHeaderObject;
    Needed<Label> subcategoryHeaderNameLabel;
    Needed<GUILabelTheme> headerLabelNormalTheme;
    Needed<GUILabelTheme> headerLabelLockedTheme;
    Needed<GUIElementList> itemList;
    // Cards side by side, and from one row of them to the next.
    int cardsInRow = 3;
    float rowHeight = 444;

    // What all of a group have in common.
    struct Group {
        // Terms.
        std::string category;
        std::string subcategory;
        int rank = 0;
        Ref<Item> item;
        bool operator==(const Group&) const = default;
        bool HasRequirement() const { return rank > 0 || item; }
    };

    Vec2 SizeOffset() const override { return {0, itemList->AccumulatedSizeOffset().y}; }
    const Group& GetGroup() const { return m_group; }
    // From 1.
    int SortIndex() const { return m_sortIndex; }
    bool HasDiscountedItem() const { return m_hasDiscountedItem; }

    void Setup(const Group& group, int sortIndex, const ShopItemCallbacks& callbacks);
    void AddItem(Item& item);
    void FinishAddingItems();

private:
    void ShowHeader();
    void OnItemClicked(GUIButton& button);

    Group m_group;
    int m_sortIndex = 0;
    bool m_hasDiscountedItem = false;
    ShopItemCallbacks m_callbacks;
};

class GUIElement_ShopItemSet : public GUIElement_Base {
    COMPONENT(GUIElement_ShopItemSet, GUIElement_Base)
public:
    Needed<GUIElementList> categoryList;

    Vec2 SizeOffset() const override { return categoryList->AccumulatedSizeOffset(); }
    void Setup(const ItemSet& itemSet, const ShopItemCallbacks& callbacks);
    // Null when none of its cards shows it.
    GUIElement_ShopItem* FindItemElement(const Item* item) const;
    void UpdateAfterPurchase() const;
};

class GUIElement_ShopTab : public GUIElement_Base {
    COMPONENT(GUIElement_ShopTab, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    Needed<GUIButton> button;

    void SetIsSelected(bool isSelected) { button->SetSelected(isSelected); }
};

class GUIElement_ShopItemStat : public GUIElement_Base {
    COMPONENT(GUIElement_ShopItemStat, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    std::string positiveIconSpriteName = "gui_icon_tick";
    std::string negativeIconSpriteName = "gui_icon_cross";
    Needed<Label> descriptionLabel;
    Needed<GUILabelTheme> positiveLabelTheme;
    Needed<GUILabelTheme> negativeLabelTheme;

    // A term.
    void Setup(const std::string& stat, bool isPositive);
};

// Leads from anywhere to what the player wears of a set.
class GUIButton_OpenShopTab : public GUIButton {
    COMPONENT(GUIButton_OpenShopTab, GUIButton)
public:
    std::string itemSetName;

private:
    void DoClick() override;
};

} // namespace vantrel
