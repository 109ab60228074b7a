#include "ui/hub/GUIScreen_HubShop.h"

#include "core/AdManager.h"
#include "core/AnalyticsManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/ScrollView.h"
#include "engine/system/Lists.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "presentation/audio/Sound.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/Comment.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/HubCounters.h"
#include "ui/hub/ShopRows.h"

namespace vantrel {

using Tab = GUIScreen_HubShop::Tab;
FIELDS(Tab, iconName, itemSetNames, showOffers, defaultItem)
FIELDS(GUIScreen_HubShop, titleText, pedestalTransition, tabListTransition, itemListTransition, tabList, itemSetList,
       itemListScrollView, scrollToSelectedItemOffset, itemPedestal, tabs, tabShowDuration, tabHideDuration,
       overlayTransition, earnCoinsButton, earnCoinsButtonListOffset, rankRequirementTransition, rankRequirementSounds,
       rankRequirementRankLabel, rankRequirementBackButton, itemRequirementTransition, itemRequirementSounds,
       itemRequirementLabel, itemRequirementItemButton, itemRequirementItemIconSrite, itemRequirementItemNameLabel,
       itemRequirementTerm, noInteractionCommentTime, generalCommentTime, commentBag)

void GUIScreen_HubShop::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateEntered, &GUIScreen_HubShop::OnStateEntered);
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_HubShop::OnStateUpdated);
    ListenForLife(itemPedestal->ItemPurchased, &GUIScreen_HubShop::OnItemPurchased);
    ListenForLife(itemPedestal->ItemEquipped, &GUIScreen_HubShop::OnItemEquipped);
    ListenForLife(itemPedestal->NeedMoreCoins, &GUIScreen_HubShop::OnNeedMoreCoins);
    ListenForLife(itemPedestal->NeedRank, &GUIScreen_HubShop::OnNeedRank);
    ListenForLife(itemPedestal->NeedItem, &GUIScreen_HubShop::OnNeedItem);
    ListenForLife(itemPedestal->UserInteracted, &GUIScreen_HubShop::OnUserInteracted);
    ListenForLife(itemPedestal->NavigateLeft, &GUIScreen_HubShop::OnPedestalNavigateLeft);
    ListenForLife(earnCoinsButton->Clicked, &GUIScreen_HubShop::OnEarnCoinsButtonClicked);
    ListenForLife(itemRequirementItemButton->Clicked, &GUIScreen_HubShop::OnItemRequirementButtonClicked);
}

std::string GUIScreen_HubShop::FindFault() const
{
    if (tabs.empty())
        return "tabs: expected at least one";
    for (const Tab& tab : tabs)
        if (tab.itemSetNames.empty())
            return "tabs: " + tab.iconName + " shows no set of items";
    return "";
}

void GUIScreen_HubShop::OnOpening()
{
    Super::OnOpening();
    AdManager::CacheAd(OfferZoneId, AdType::Offer);
    m_stateMachine.SetState(State::Closed);
    GUIPiece_HubScreenTitle::SetTitleText(titleText);
    if (auto* getCoins = GUIPiece::Get<GUIPiece_HubGetCoins>())
        Listen(getCoins->Hiding, &GUIScreen_HubShop::OnGetCoinsHiding);
    MainCamera::LetModelsLook(true);
    FillTabList();
    AssignChallengeStars();
    AnalyticsManager::SendEvent("open_shop");
    m_selectedTabIndex = -1;
    SelectTab(m_lastTabIndex);
    m_lastInteractTime = m_lastCommentTime = TimeSinceOpen();
    itemPedestal->OnShopOpened();
    ShowTab();
}

void GUIScreen_HubShop::OnClosing()
{
    Super::OnClosing();
    MainCamera::LetModelsLook(false);
    m_stateMachine.SetState(State::Closing);
    if (auto* getCoins = GUIPiece::Get<GUIPiece_HubGetCoins>()) {
        Unlisten(getCoins->Hiding, &GUIScreen_HubShop::OnGetCoinsHiding);
        getCoins->Hide();
    }
    itemPedestal->OnShopClosing();
    // Also keeps which items the player has looked at: they are no longer new.
    SaveGameManager::Save();
}

void GUIScreen_HubShop::Close() { GUIScreenManager::PopScreen(); }

void GUIScreen_HubShop::FillTabList()
{
    if (tabList->ElementCount() > 0)
        return;
    for (const Tab& tab : tabs) {
        auto* row = tabList->AddElement<GUIElement_ShopTab>();
        row->iconSprite->SetSpriteName(tab.iconName);
        row->button->Clicked.Set({this, &GUIScreen_HubShop::OnTabClick});
        row->button->CustomNavigate = {this, &GUIScreen_HubShop::OnTabNavigate};
        ListenForLife(row->button->Focused, &GUIScreen_HubShop::OnTabFocused);
    }
    tabList->UpdateElementPositions();
}

// Each star on sale skips another one of the goals that the next run would ask for.
void GUIScreen_HubShop::AssignChallengeStars() const
{
    ItemSet* stars = ItemManager::Instance()->GetItemSet("challenge_star");
    Mission::ChallengeList goals =
        Mission::Instance() ? Mission::Instance()->GenerateChallengeList() : Mission::ChallengeList();
    for (size_t i = 0; stars && i < stars->items.size(); i++)
        if (auto* star = stars->items[i]->As<Item_ChallengeStar>())
            star->SetChallenge(i < goals.size() && goals[i]->HasBasicRequirements() ? goals[i].Get() : nullptr);
}

int GUIScreen_HubShop::FindTab(const std::string& itemSetName) const
{
    for (size_t i = 0; i < tabs.size(); i++)
        if (Contains(tabs[i].itemSetNames, itemSetName))
            return int(i);
    Log::Error("Could not find shop tab for: ", itemSetName);
    return -1;
}

// The one that the player saw last, the tab's own choice, what he wears, what is on sale, or simply the first.
Item* GUIScreen_HubShop::ChooseItem(const Tab& tab) const
{
    auto* star = tab.LastItem ? tab.LastItem->As<Item_ChallengeStar>() : nullptr;
    if (tab.LastItem && (!star || star->GetChallenge()))
        return tab.LastItem;
    if (tab.defaultItem)
        return tab.defaultItem;
    // A set without anything in it is passed over.
    for (const std::string& name : tab.itemSetNames) {
        const ItemSet* set = ItemManager::Instance()->GetItemSet(name);
        if (!set || set->items.empty())
            continue;
        if (set->EquippedItem())
            return set->EquippedItem();
        for (const Ref<Item>& item : set->items)
            if (item->IsDiscounted())
                return item;
        return set->items[0];
    }
    return nullptr;
}

void GUIScreen_HubShop::SelectTab(int tabIndex)
{
    if (tabIndex == m_selectedTabIndex)
        return;
    m_selectedTabIndex = m_lastTabIndex = tabIndex;
    m_currentItemElement = nullptr;
    m_lastFocusedItemButton = nullptr;
    for (int i = 0; i < tabList->ElementCount(); i++)
        tabList->GetElementAt<GUIElement_ShopTab>(i)->SetIsSelected(i == tabIndex);
    Tab& tab = CurrentTab();
    tab.LastItem = ChooseItem(tab);
    if (tab.LastItem)
        itemPedestal->SelectItem(*tab.LastItem);
    State state = CurrentState();
    if (state != State::ShowingTab && state != State::TabVisible && state != State::GetCoins &&
        state != State::NeedItem)
        return;
    itemListTransition->Hide();
    m_stateMachine.SetState(State::HidingTab);
}

void GUIScreen_HubShop::ShowTab()
{
    pedestalTransition->Show();
    tabListTransition->Show();
    FillShelf();
    Vec3 place;
    if (GUIElement_ShopItem* row = FindItemElement(CurrentTab().LastItem)) {
        m_currentItemElement = row;
        row->SetIsSelected(true);
        place = itemSetList->GetTransform().FromWorld(row->GetTransform().WorldPosition());
    }
    itemListTransition->Show();
    PlaceEarnCoinsButton();
    itemListScrollView->InvalidateBounds();
    itemListScrollView->ResetPosition();
    itemListScrollView->MoveRelative({0, -place.y - scrollToSelectedItemOffset});
    itemListScrollView->RestrictWithinBounds(true);
    m_stateMachine.SetState(State::ShowingTab);
}

void GUIScreen_HubShop::FillShelf()
{
    ShopItemCallbacks callbacks{{this, &GUIScreen_HubShop::SelectRow},
                                {this, &GUIScreen_HubShop::OnItemNavigate},
                                {this, &GUIScreen_HubShop::OnItemFocused}};
    itemSetList->ClearElements();
    for (const std::string& name : CurrentTab().itemSetNames)
        if (const ItemSet* set = ItemManager::Instance()->GetItemSet(name))
            itemSetList->AddElement<GUIElement_ShopItemSet>()->Setup(*set, callbacks);
    itemSetList->UpdateElementPositions();
}

void GUIScreen_HubShop::PlaceEarnCoinsButton()
{
    bool canEarn = CurrentTab().showOffers && AdManager::CanShowAd(OfferZoneId, AdType::Offer);
    earnCoinsButton->GetObject().SetActive(canEarn);
    if (!canEarn)
        return;
    Transform& button = earnCoinsButton->GetTransform();
    float end = itemSetList->GetTransform().Position().y + itemSetList->AccumulatedSizeOffset().y;
    button.SetPosition({button.Position().x, end + earnCoinsButtonListOffset, button.Position().z});
}

GUIElement_ShopItem* GUIScreen_HubShop::FindItemElement(const Item* item) const
{
    for (int i = 0; item && i < itemSetList->ElementCount(); i++)
        if (auto* found = itemSetList->GetElementAt<GUIElement_ShopItemSet>(i)->FindItemElement(item))
            return found;
    return nullptr;
}

void GUIScreen_HubShop::SelectItem(Item* item)
{
    if (itemPedestal->LockUserInput())
        return;
    if (!item) {
        Log::Error("Attempted to select null item");
        return;
    }
    const ItemSet* set = ItemManager::Instance()->GetItemSet(item);
    if (!set) {
        Log::Error("Could not find item set for item: ", item->Name());
        return;
    }
    if (int tab = FindTab(set->name); tab >= 0)
        GoTo(tab, item);
}

void GUIScreen_HubShop::SelectItemSet(const std::string& itemSetName)
{
    int tab = FindTab(itemSetName);
    const ItemSet* set = ItemManager::Instance()->GetItemSet(itemSetName);
    if (tab >= 0)
        GoTo(tab, set ? set->EquippedItem() : nullptr);
}

void GUIScreen_HubShop::GoTo(int tabIndex, Item* item)
{
    Tab& tab = tabs[size_t(tabIndex)];
    if (IsOpen() && tabIndex == m_selectedTabIndex) {
        GUIElement_ShopItem* row = tab.LastItem && tab.LastItem != item ? FindItemElement(item) : nullptr;
        if (row)
            SelectRow(*row);
        return;
    }
    tab.LastItem = item;
    itemPedestal->AutoSelectMainButtonOnShowItem = true;
    if (IsOpen())
        SelectTab(tabIndex);
    else
        m_lastTabIndex = tabIndex;
}

void GUIScreen_HubShop::OpenAt(Item& item)
{
    auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
    if (!shop)
        return;
    shop->SelectItem(&item);
    if (!shop->IsOpen())
        GUIScreen_HubScreenTransition::TransitionTo(shop, "shop");
}

void GUIScreen_HubShop::SelectRow(GUIElement_ShopItem& row)
{
    if (CurrentState() != State::TabVisible || &row == m_currentItemElement)
        return;
    Tab& tab = CurrentTab();
    if (GUIElement_ShopItem* last = FindItemElement(tab.LastItem))
        last->SetIsSelected(false);
    m_currentItemElement = &row;
    row.SetIsSelected(true);
    tab.LastItem = row.GetItem();
    itemPedestal->SelectItem(*row.GetItem());
}

void GUIScreen_HubShop::OnUpdate()
{
    Super::OnUpdate();
    m_stateMachine.UpdateState();
    UpdateCommentator();
}

void GUIScreen_HubShop::UpdateCommentator()
{
    float now = TimeSinceOpen();
    if (now - m_lastInteractTime <= noInteractionCommentTime && now - m_lastCommentTime <= generalCommentTime)
        return;
    // Behind a notice nobody would read the commentator.
    if (commentBag && CurrentState() == State::TabVisible)
        commentBag->Speak();
    m_lastInteractTime = m_lastCommentTime = now;
}

} // namespace vantrel
