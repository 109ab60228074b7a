#include "ui/hub/ShopRows.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "scoring/RankManager.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"

namespace vantrel {

FIELDS(GUIElement_ShopItem, iconSprite, lockedIconAlpha, nameLabel, button, unlockedButtonTheme, equippedButtonTheme,
       lockedButtonTheme, lockedWidget, equippedWidget, newObject, discountedObject)
FIELDS(GUIElement_ShopItemSetCategory, defaultHeaderObject, defaultHeaderNameLabel, rankHeaderObject, rankHeaderLabel,
       rankHeaderLabelTerm, itemHeaderObject, itemHeaderIconSprite, itemHeaderNameLabel, subcategoryHeaderObject,
       subcategoryHeaderNameLabel, headerLabelNormalTheme, headerLabelLockedTheme, itemList, cardsInRow, rowHeight)
FIELDS(GUIElement_ShopItemSet, categoryList)
FIELDS(GUIElement_ShopTab, iconSprite, button)
FIELDS(GUIElement_ShopItemStat, iconSprite, positiveIconSpriteName, negativeIconSpriteName, descriptionLabel,
       positiveLabelTheme, negativeLabelTheme)
FIELDS(GUIButton_OpenShopTab, itemSetName)

static constexpr float BadgeShrinkDuration = 0.15f;

void GUIElement_ShopItem::SetItem(Item& item)
{
    m_item = &item;
    m_isEquipped = m_isSelected = false;
    button->toggleMode = GUIButton::ToggleMode::None;
    button->SetSelected(false);
    iconSprite->SetSpriteName(item.iconName);
    nameLabel->SetTerm(item.displayName);
    UpdateColourAndLayout();
    ShowBadge(*newObject, item.IsNew() && !item.Unlocked() && !item.IsDiscounted());
    ShowBadge(*discountedObject, item.IsDiscounted() && item.Purchasable());
}

void GUIElement_ShopItem::SetIsEquipped(bool isEquipped)
{
    m_isEquipped = isEquipped && !m_item->As<Item_Booster>();
    UpdateColourAndLayout();
}

void GUIElement_ShopItem::SetIsSelected(bool isSelected)
{
    m_isSelected = isSelected;
    UpdateColourAndLayout();
    button->toggleMode = isSelected ? GUIButton::ToggleMode::StickyToggle : GUIButton::ToggleMode::None;
    button->SetSelected(isSelected);
    if (!isSelected || !m_item->IsNew())
        return;
    m_item->SetIsNew(false);
    ShrinkBadge(*newObject);
}

void GUIElement_ShopItem::UpdateColourAndLayout()
{
    if (!m_item->Purchasable())
        ShrinkBadge(*discountedObject);
    bool isLocked = !m_isEquipped && !m_item->Unlocked();
    button->SetTheme(m_isEquipped ? equippedButtonTheme : isLocked ? lockedButtonTheme : unlockedButtonTheme);
    lockedWidget->SetActive(isLocked);
    equippedWidget->SetActive(m_isEquipped);
    iconSprite->SetAlpha(isLocked ? lockedIconAlpha : 1);
}

void GUIElement_ShopItem::ShowBadge(Object& badge, bool isShown)
{
    Tween::KillAll(badge.GetTransform());
    badge.GetTransform().SetScale(1);
    badge.SetActive(isShown);
}

void GUIElement_ShopItem::ShrinkBadge(Object& badge)
{
    if (!badge.IsActive())
        return;
    Tween::Scale(badge.GetTransform(), {}, BadgeShrinkDuration).SetEase(Ease::Linear).OnDone({&badge, [&badge] {
                                                                                                  badge.SetActive(
                                                                                                      false);
                                                                                              }});
}

void GUIElement_ShopItemSetCategory::Setup(const Group& group, int sortIndex, const ShopItemCallbacks& callbacks)
{
    m_group = group;
    m_sortIndex = sortIndex;
    m_callbacks = callbacks;
    m_hasDiscountedItem = false;
    itemList->ClearElements();
    ShowHeader();
}

void GUIElement_ShopItemSetCategory::ShowHeader()
{
    bool hasRank = !m_group.item && m_group.rank > 0;
    bool hasSubcategory = !m_group.HasRequirement() && !m_group.subcategory.empty();
    itemHeaderObject->SetActive(m_group.item);
    rankHeaderObject->SetActive(hasRank);
    subcategoryHeaderObject->SetActive(hasSubcategory);
    defaultHeaderObject->SetActive(!m_group.HasRequirement() && !hasSubcategory);
    defaultHeaderNameLabel->SetTerm(m_group.category);
    subcategoryHeaderNameLabel->SetTerm(m_group.subcategory);
    auto applyTheme = [this](Label& label, bool isMet) {
        (isMet ? headerLabelNormalTheme : headerLabelLockedTheme)->ApplyToLabel(label);
    };
    if (m_group.item) {
        itemHeaderNameLabel->SetTerm(m_group.item->displayName);
        itemHeaderIconSprite->SetSpriteName(m_group.item->iconName);
        applyTheme(*itemHeaderNameLabel, m_group.item->Unlocked());
    } else if (hasRank) {
        GUIUtils::SetTerm(*rankHeaderLabel, rankHeaderLabelTerm, Concat(m_group.rank));
        applyTheme(*rankHeaderLabel, RankManager::Rank() >= m_group.rank);
    }
}

void GUIElement_ShopItemSetCategory::AddItem(Item& item)
{
    auto* card = itemList->AddElement<GUIElement_ShopItem>();
    card->SetItem(item);
    card->button->Clicked.Set({this, &GUIElement_ShopItemSetCategory::OnItemClicked});
    card->button->CustomNavigate = m_callbacks.navigate;
    card->button->Focused.Set(m_callbacks.focus);
    card->SetIsEquipped(ItemManager::Instance()->IsItemEquipped(&item));
    card->SortIndex = itemList->ElementCount();
    m_hasDiscountedItem |= item.IsDiscounted();
}

void GUIElement_ShopItemSetCategory::OnItemClicked(GUIButton& button)
{
    auto* card = itemList->FindElement<GUIElement_ShopItem>(
        [&](const GUIElement_ShopItem& one) { return one.button.Get() == &button; });
    if (card)
        m_callbacks.select(*card);
}

// What is free comes first, then what is on sale, then the cheapest.
void GUIElement_ShopItemSetCategory::FinishAddingItems()
{
    auto order = [](const GUIElement_ShopItem& card) {
        const Item& item = *card.GetItem();
        return std::tuple(item.cost > 0, !item.IsDiscounted(), item.cost, card.SortIndex);
    };
    itemList->SortElements<GUIElement_ShopItem>(
        [&](GUIElement_ShopItem& a, GUIElement_ShopItem& b) { return order(a) < order(b) ? -1 : 1; });
    int count = itemList->ElementCount();
    for (int i = 0; i < count; i++) {
        int inRow = i % cardsInRow + 1;
        bool endsRow = inRow == cardsInRow || i == count - 1;
        itemList->GetElementAt<GUIElement_ShopItem>(i)->WayToNext =
            endsRow ? Vec2{-itemList->spacing * float(inRow), -rowHeight} : Vec2();
    }
    itemList->UpdateElementPositions();
}

// Groups that need nothing come first, then those with something on sale, then those that need an item, then by rank.
static auto OrderOf(const GUIElement_ShopItemSetCategory& category)
{
    const auto& group = category.GetGroup();
    bool isByRank = group.HasRequirement() && !category.HasDiscountedItem() && !group.item;
    return std::tuple(group.HasRequirement(), group.HasRequirement() && !category.HasDiscountedItem(), isByRank,
                      isByRank ? group.rank : 0, isByRank && !group.subcategory.empty(), category.SortIndex());
}

void GUIElement_ShopItemSet::Setup(const ItemSet& itemSet, const ShopItemCallbacks& callbacks)
{
    using Category = GUIElement_ShopItemSetCategory;
    categoryList->ClearElements();
    for (const Ref<Item>& item : itemSet.items) {
        if (!item->IsAvailable())
            continue;
        const std::string& name = item->categoryDisplayName.empty() ? itemSet.displayName : item->categoryDisplayName;
        Category::Group group{name, item->subcategoryDisplayName, item->requirements.rank, item->requirements.item};
        auto* category =
            categoryList->FindElement<Category>([&](const Category& one) { return one.GetGroup() == group; });
        if (!category) {
            category = categoryList->AddElement<Category>();
            category->Setup(group, categoryList->ElementCount(), callbacks);
        }
        category->AddItem(*item);
    }
    categoryList->ForEachElement<Category>([](Category& category) { category.FinishAddingItems(); });
    categoryList->SortElements<Category>([](Category& a, Category& b) { return OrderOf(a) < OrderOf(b) ? -1 : 1; });
    categoryList->UpdateElementPositions();
}

GUIElement_ShopItem* GUIElement_ShopItemSet::FindItemElement(const Item* item) const
{
    for (int i = 0; i < categoryList->ElementCount(); i++) {
        auto* category = categoryList->GetElementAt<GUIElement_ShopItemSetCategory>(i);
        auto* found = category->itemList->FindElement<GUIElement_ShopItem>(
            [&](const GUIElement_ShopItem& card) { return card.GetItem() == item; });
        if (found)
            return found;
    }
    return nullptr;
}

void GUIElement_ShopItemSet::UpdateAfterPurchase() const
{
    categoryList->ForEachElement<GUIElement_ShopItemSetCategory>([](GUIElement_ShopItemSetCategory& category) {
        category.itemList->ForEachElement<GUIElement_ShopItem>(
            [](GUIElement_ShopItem& card) { card.UpdateAfterPurchase(); });
    });
}

void GUIElement_ShopItemStat::Setup(const std::string& stat, bool isPositive)
{
    iconSprite->SetSpriteName(isPositive ? positiveIconSpriteName : negativeIconSpriteName);
    descriptionLabel->SetTerm(stat);
    (isPositive ? positiveLabelTheme : negativeLabelTheme)->ApplyToLabel(*descriptionLabel);
}

void GUIButton_OpenShopTab::DoClick()
{
    auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
    shop->SelectItemSet(itemSetName);
    GUIScreen_HubScreenTransition::TransitionTo(shop, "shop");
}

} // namespace vantrel
