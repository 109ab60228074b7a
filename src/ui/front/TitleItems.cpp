#include "ui/front/TitleItems.h"

#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/tween/Tween.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "ui/core/GUITransition.h"

namespace vantrel {

FIELDS(ItemCycler, iconSprite, showPos, initialDelay, cycleDuration, transitionOffset, transitionDuration,
       transitionEaseInType, transitionEaseOutType, saleTransition, newTransition)

void ItemCycler::Place(const Item& item, Vec3 position, float alpha) const
{
    Tween::KillAll(*iconSprite);
    Tween::KillAll(iconSprite->GetTransform());
    iconSprite->SetSpriteName(item.iconName);
    iconSprite->SetAlpha(alpha);
    iconSprite->GetTransform().SetPosition(position);
}

void ItemCycler::MoveTo(Vec3 position, float alpha, Ease moveEase, Ease fadeEase) const
{
    Tween::Value(*iconSprite, &Widget::Alpha, &Widget::SetAlpha, alpha, transitionDuration).SetEase(fadeEase);
    Tween::Position(iconSprite->GetTransform(), position, transitionDuration).SetEase(moveEase);
}

void ItemCycler::ShowBadges(const Item* item, bool snap) const
{
    // What the player has already isn't sold.
    saleTransition->SetVisible(item && item->IsDiscounted() && item->Purchasable(), snap);
    newTransition->SetVisible(item && item->IsNew() && !item->IsDiscounted(), snap);
}

Routine ItemCycler::Run(ItemCyclerGetItemDelegate getItem) const
{
    Item* item = getItem(nullptr);
    ShowBadges(item, true);
    if (item)
        Place(*item, showPos, 1);
    co_await WaitForSeconds(initialDelay + cycleDuration);
    while (true) {
        Item* next = getItem(item);
        if (!next || next == item) {
            co_await WaitForSeconds(1);
            continue;
        }
        Vec3 aside{transitionOffset, 0, 0};
        if (item) {
            ShowBadges(nullptr, false);
            MoveTo(showPos - aside, 0, transitionEaseOutType, transitionEaseInType);
            co_await WaitForRealtimeSeconds(transitionDuration);
        }
        item = next;
        Place(*item, showPos + aside, 0);
        MoveTo(showPos, 1, transitionEaseInType, transitionEaseInType);
        co_await WaitForRealtimeSeconds(transitionDuration);
        ShowBadges(item, false);
        co_await WaitForSeconds(cycleDuration);
    }
}

void TitleItems::Add(Bag& bag, const Ref<Item>& item) { bag.insert(bag.end(), item->IsDiscounted() ? 5 : 1, item); }

void TitleItems::Fill()
{
    m_missions.clear();
    if (MissionManager* missions = MissionManager::Instance())
        for (const Ref<Mission>& mission : missions->mainMissions)
            if (mission->IsAvailable() && !mission->Unlocked() && (mission->IsNew() || mission->IsDiscounted()))
                Add(m_missions, mission);
    ItemManager* items = ItemManager::Instance();
    if (!items)
        return;
    auto add = [&](const char* setName, const std::function<void(const Ref<Item>&)>& take) {
        if (const ItemSet* set = items->GetItemSet(setName))
            for (const Ref<Item>& item : set->items)
                if (item->IsAvailable())
                    take(item);
    };
    if (m_boosters.empty())
        add("booster", [this](const Ref<Item>& item) { Add(m_boosters, item); });
    m_lockedItems.clear();
    m_items.clear();
    for (const char* setName : {"collection", "costume", "equipment", "vehicle"})
        add(setName, [this](const Ref<Item>& item) {
            Add(m_items, item);
            if (!item->Unlocked())
                Add(m_lockedItems, item);
        });
}

// Not the same one again, if there is luck.
Item* TitleItems::Draw(const Bag& bag, const Item* current)
{
    for (int i = 0; i < 4 && !bag.empty(); i++)
        if (const Ref<Item>& item = Random::Pick(bag); item.Get() != current)
            return item;
    return nullptr;
}

Item* TitleItems::NextMission(const Item* current) const
{
    Mission* here = MissionManager::Instance() ? MissionManager::Instance()->CurrentMainMission() : nullptr;
    Item* other = current && current == here ? Draw(m_missions, current) : nullptr;
    return other ? other : here;
}

Item* TitleItems::NextShopItem(const Item* current, float boosterChance) const
{
    bool isBooster = Random::Range(0.0f, 1.0f) <= boosterChance;
    Item* item = Draw(isBooster ? m_boosters : m_lockedItems, current);
    return item ? item : Draw(m_items, current);
}

} // namespace vantrel
