// What the shop does with what the player presses: its notices, the way of keys and pads through it, and the way back.
#include "core/GUIUtils.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubOffer.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/HubCounters.h"
#include "ui/hub/ShopRows.h"

namespace vantrel {

void GUIScreen_HubShop::OnStateEntered(State state)
{
    switch (state) {
    case State::Closed:
    case State::ShowingTab:
    case State::TabVisible:
    case State::Closing: overlayTransition->Hide(); break;
    case State::GetCoins:
        if (auto* coinCount = GUIPiece::Get<GUIPiece_HubCoinCount>())
            coinCount->ShowOutOfCoins();
        GUIPiece::Show<GUIPiece_HubGetCoins>();
        break;
    case State::NeedRank: ShowRankNotice(); break;
    case State::NeedItem: ShowItemNotice(); break;
    case State::HidingTab: break;
    }
}

void GUIScreen_HubShop::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::ShowingTab && realTime > tabShowDuration)
        m_stateMachine.SetState(State::TabVisible);
    else if (state == State::HidingTab && realTime > tabHideDuration)
        ShowTab();
    // Presents that wait for the player come only after what he has just bought was shown to its end.
    else if (state == State::TabVisible && !itemPedestal->LockUserInput() && GUIScreen_HubGift::HasPendingRewards() &&
             !GUIScreenManager::IsBlocked())
        GUIScreen_HubGift::ShowPendingRewards();
}

void GUIScreen_HubShop::ShowRankNotice()
{
    overlayTransition->Show();
    rankRequirementRankLabel->SetText(Concat(itemPedestal->CurrentItem()->requirements.rank));
    rankRequirementTransition->Show();
    SoundManager::PlayRandomSound(rankRequirementSounds, SoundGroup::UI);
    Select(rankRequirementBackButton);
}

void GUIScreen_HubShop::ShowItemNotice()
{
    const Item& needed = *m_itemRequirementItem;
    overlayTransition->Show();
    itemRequirementItemIconSrite->SetSpriteName(needed.iconName);
    itemRequirementItemNameLabel->SetTerm(needed.displayName);
    GUIUtils::SetTerm(*itemRequirementLabel, itemRequirementTerm, itemRequirementItemNameLabel->GetText());
    itemRequirementTransition->Show();
    SoundManager::PlayRandomSound(itemRequirementSounds, SoundGroup::UI);
    Select(itemRequirementItemButton);
}

void GUIScreen_HubShop::CloseNotice(GUITransition& notice)
{
    overlayTransition->Hide();
    notice.Hide();
    m_stateMachine.SetState(State::TabVisible);
}

void GUIScreen_HubShop::Select(const GUIButton* button) const
{
    if (button)
        Interface::Select(&button->GetObject());
}

bool GUIScreen_HubShop::OnBack()
{
    if (itemPedestal->LockUserInput())
        return false;
    switch (CurrentState()) {
    case State::TabVisible: {
        const GUIButton& info = *itemPedestal->infoButton;
        if (!info.IsSelected() || Interface::Selected() != &info.GetObject())
            return GUIScreenManager::PopScreen();
        itemPedestal->CloseInfo();
        return true;
    }
    case State::GetCoins: GUIPiece::Get<GUIPiece_HubGetCoins>()->Hide(); break;
    case State::NeedRank: CloseNotice(*rankRequirementTransition); break;
    case State::NeedItem: CloseNotice(*itemRequirementTransition); break;
    default: return true;
    }
    Interface::Select(itemPedestal->GetActiveButton());
    return true;
}

void GUIScreen_HubShop::OnTabClick(GUIButton& button)
{
    int clicked = tabList->FindElementIndex<GUIElement_ShopTab>(
        [&](const GUIElement_ShopTab& tab) { return tab.button.Get() == &button; });
    if (!itemPedestal->LockUserInput())
        SelectTab(clicked);
    else if (clicked != m_selectedTabIndex)
        button.SetSelected(false);
}

bool GUIScreen_HubShop::OnTabNavigate(GUIButton&, GUINavigationDir direction, bool)
{
    if (direction != GUINavigationDir::Right)
        return false;
    Select(m_lastFocusedItemButton ? m_lastFocusedItemButton.Get()
           : m_currentItemElement  ? m_currentItemElement->button.Get()
                                   : nullptr);
    return true;
}

void GUIScreen_HubShop::OnTabFocused(GUIButton& button, bool isFocused)
{
    if (isFocused)
        m_lastFocusedTabButton = &button;
}

// Left and right lead off the shelf, to the tabs and to the pedestal. Up and down lead from card to card.
bool GUIScreen_HubShop::OnItemNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat)
{
    if (itemPedestal->LockUserInput() || CurrentState() != State::TabVisible || isRepeat)
        return false;
    bool isSideways = direction == GUINavigationDir::Left || direction == GUINavigationDir::Right;
    if (!isSideways || HasNeighbour(button, direction))
        return false;
    if (direction == GUINavigationDir::Right) {
        if (Object* active = itemPedestal->GetActiveButton())
            Interface::Select(active);
        else if (itemPedestal->infoButton->IsActiveAndEnabled())
            Interface::Select(&itemPedestal->infoButton->GetObject());
    } else {
        Select(m_lastFocusedTabButton ? m_lastFocusedTabButton.Get()
                                      : tabList->GetElementAt<GUIElement_ShopTab>(m_selectedTabIndex)->button.Get());
    }
    return true;
}

// Cards stand side by side: only the outer ones lead off the shelf.
bool GUIScreen_HubShop::HasNeighbour(const GUIButton& button, GUINavigationDir direction)
{
    Object* target = button.GetNavigationTarget(direction);
    return target && target->GetComponent<GUIElement_ShopItem>();
}

void GUIScreen_HubShop::OnItemFocused(GUIButton& button, bool isFocused)
{
    if (isFocused)
        m_lastFocusedItemButton = &button;
}

void GUIScreen_HubShop::OnEarnCoinsButtonClicked(GUIButton&) { GUIScreen_HubOffer::ShowForZone(OfferZoneId); }

void GUIScreen_HubShop::OnItemRequirementButtonClicked(GUIButton&)
{
    if (!itemRequirementTransition->IsShowing())
        return;
    CloseNotice(*itemRequirementTransition);
    GUIShopItemPedestal::GoToNeeded(*m_itemRequirementItem);
}

void GUIScreen_HubShop::OnGetCoinsHiding()
{
    if (CurrentState() != State::GetCoins)
        return;
    m_stateMachine.SetState(State::TabVisible);
    Interface::Select(itemPedestal->GetActiveButton());
}

void GUIScreen_HubShop::OnItemPurchased(Item& item)
{
    // A set brings its parts, and the last part of a set the set: their cards may stand on this shelf, too.
    itemSetList->ForEachElement<GUIElement_ShopItemSet>([](GUIElement_ShopItemSet& set) { set.UpdateAfterPurchase(); });
    if (m_currentItemElement)
        Select(m_currentItemElement->button);
    ItemPurchased.Raise(item);
}

void GUIScreen_HubShop::OnItemEquipped(Item& item, Item* lastItem)
{
    if (GUIElement_ShopItem* row = FindItemElement(lastItem))
        row->SetIsEquipped(false);
    if (GUIElement_ShopItem* row = FindItemElement(&item))
        row->SetIsEquipped(true);
    if (m_currentItemElement)
        Select(m_currentItemElement->button);
}

void GUIScreen_HubShop::OnNeedMoreCoins()
{
    if (CurrentState() == State::TabVisible)
        m_stateMachine.SetState(State::GetCoins);
}

void GUIScreen_HubShop::OnNeedRank()
{
    if (CurrentState() == State::TabVisible)
        m_stateMachine.SetState(State::NeedRank);
}

void GUIScreen_HubShop::OnNeedItem(Item& item)
{
    if (CurrentState() != State::TabVisible)
        return;
    m_itemRequirementItem = &item;
    m_stateMachine.SetState(State::NeedItem);
}

void GUIScreen_HubShop::OnPedestalNavigateLeft()
{
    GUIElement_ShopItem* row =
        m_currentItemElement ? m_currentItemElement.Get() : FindItemElement(CurrentTab().LastItem);
    Select(m_lastFocusedItemButton ? m_lastFocusedItemButton.Get() : row ? row->button.Get() : nullptr);
}

} // namespace vantrel
