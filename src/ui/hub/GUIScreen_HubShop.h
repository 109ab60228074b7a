// The shop: kinds of goods on the left, the shelf beside them, and on the pedestal what the player has chosen.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

class CommentMessageBag;
class GUIElement_ShopItem;
class GUIShopItemPedestal;
class Item;

class GUIScreen_HubShop : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubShop, GUIScreen_HubPlace)
public:
    // For adverts that pay in coins.
    static constexpr const char* OfferZoneId = "offer_shop";

    struct Tab {
        RECORD(Tab)
        std::string iconName;
        // The first set that isn't empty says what is shown when nothing was chosen yet.
        std::vector<std::string> itemSetNames;
        // With a button below the shelf for adverts that pay in coins.
        bool showOffers = false;
        Ref<Item> defaultItem;
        // Chosen last, as long as the game runs.
        Ref<Item> LastItem;
    };
    // In GetCoins, NeedRank and NeedItem a notice lies over the shelf.
    enum class State { Closed, ShowingTab, TabVisible, GetCoins, NeedRank, NeedItem, HidingTab, Closing };

    // A term.
    std::string titleText = "Shop";
    Needed<GUITransition> pedestalTransition;
    Needed<GUITransition> tabListTransition;
    Needed<GUITransition> itemListTransition;
    Needed<GUIElementList> tabList;
    Needed<GUIElementList> itemSetList;
    Needed<ScrollView> itemListScrollView;
    // How much of the shelf stays in sight above the chosen card.
    float scrollToSelectedItemOffset = 800;
    Needed<GUIShopItemPedestal> itemPedestal;
    std::vector<Tab> tabs;
    // Real seconds until the shelf can be used, and until it is empty.
    float tabShowDuration = 0.5f;
    float tabHideDuration = 0.5f;
    Needed<GUITransition> overlayTransition;
    Needed<GUIButton> earnCoinsButton;
    // From the end of the shelf.
    float earnCoinsButtonListOffset = -100;
    Needed<GUITransition> rankRequirementTransition;
    std::vector<Ref<Sound>> rankRequirementSounds;
    Needed<Label> rankRequirementRankLabel;
    Needed<GUIButton> rankRequirementBackButton;
    Needed<GUITransition> itemRequirementTransition;
    std::vector<Ref<Sound>> itemRequirementSounds;
    Needed<Label> itemRequirementLabel;
    Needed<GUIButton> itemRequirementItemButton;
    Needed<Sprite> itemRequirementItemIconSrite;
    Needed<Label> itemRequirementItemNameLabel;
    std::string itemRequirementTerm = "ITEM_REQUIRES_ITEM";
    // Seconds without a press, and from one remark to the next, until the commentator can't hold back.
    float noInteractionCommentTime = 15;
    float generalCommentTime = 45;
    Ref<CommentMessageBag> commentBag;

    // Also raised for boosters, but not for a star that skips a goal: that one leads to the rank screen instead.
    static inline StaticEvent<Item&> ItemPurchased;

    GUIScreen_HubShop() { cameraEaseType = Ease::SineInOut; }

    // Whether the shop is open or not.
    void SelectItem(Item* item);
    // Chooses what the player wears of the set.
    void SelectItemSet(const std::string& itemSetName);
    // Chooses the item and goes to the shop.
    static void OpenAt(Item& item);
    void Close();

    State CurrentState() const { return m_stateMachine.State(); }
    std::string FindFault() const override;
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosing() override;
    void OnUpdate() override;

private:
    Tab& CurrentTab() { return tabs[size_t(m_selectedTabIndex)]; }
    int FindTab(const std::string& itemSetName) const;
    void FillTabList();
    void AssignChallengeStars() const;
    Item* ChooseItem(const Tab& tab) const;
    void SelectTab(int tabIndex);
    void ShowTab();
    void FillShelf();
    void PlaceEarnCoinsButton();
    void GoTo(int tabIndex, Item* item);
    void SelectRow(GUIElement_ShopItem& row);
    GUIElement_ShopItem* FindItemElement(const Item* item) const;
    void CloseNotice(GUITransition& notice);
    void Select(const GUIButton* button) const;
    void UpdateCommentator();

    void OnStateEntered(State state);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void ShowRankNotice();
    void ShowItemNotice();

    void OnTabClick(GUIButton& button);
    bool OnTabNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    void OnTabFocused(GUIButton& button, bool isFocused);
    bool OnItemNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    static bool HasNeighbour(const GUIButton& button, GUINavigationDir direction);
    void OnItemFocused(GUIButton& button, bool isFocused);
    void OnEarnCoinsButtonClicked(GUIButton&);
    void OnItemRequirementButtonClicked(GUIButton&);
    void OnGetCoinsHiding();

    void OnItemPurchased(Item& item);
    void OnItemEquipped(Item& item, Item* lastItem);
    void OnNeedMoreCoins();
    void OnNeedRank();
    void OnNeedItem(Item& item);
    void OnUserInteracted() { m_lastInteractTime = TimeSinceOpen(); }
    void OnPedestalNavigateLeft();

    SimpleStateMachine<State> m_stateMachine;
    int m_selectedTabIndex = -1;
    // The tab that the shop opens with.
    int m_lastTabIndex = 0;
    Ref<GUIElement_ShopItem> m_currentItemElement;
    Ref<GUIButton> m_lastFocusedTabButton;
    Ref<GUIButton> m_lastFocusedItemButton;
    float m_lastInteractTime = 0;
    float m_lastCommentTime = 0;
    Ref<Item> m_itemRequirementItem;
};

} // namespace vantrel
