// What is on sale, larger than life, and what one can do about it: buy it, choose it, or see why not yet. What the
// player hasn't got stands in ice, which breaks while the coins fall.
#pragma once

#include "engine/system/Range.h"
#include "missions/Item.h"
#include "presentation/models/ModelRenderer.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/hub/GUIDragRotation.h"

namespace engine {
class AudioSource;
class MeshRenderer;
class ParticleSystem;
} // namespace engine

namespace vantrel {

class AudioSourceSettings;
class FXEmissionController;
class GUIDragProxy;
class Item_Booster;
class Item_ChallengeStar;
class ItemSet;
class PrefabReference;

class GUIShopItemPedestal : public Component {
    COMPONENT(GUIShopItemPedestal, Component)
public:
    // The item's model and how it comes and goes.

    Needed<Transform> modelNode;
    Needed<Widget> modelEffectsWidget;
    float modelScale = 1;
    // In metres. What is larger is shown smaller.
    Vec2 modelLargestSize{4.6f, 3.9f};
    // Real seconds that the model waits at most for the bundles that dress it.
    float modelLoadTimeout = 0.5f;
    float modelShowDuration = 0.5f;
    // Seconds since the shop opened before anything is sold.
    float saleDelay = 1;
    float modelHideDuration = 0.5f;
    Ref<Object> modelShowEffect;
    // It drops in from the one and out to the other.
    Vec3 modelEnterPosition{0, 2000, 0};
    Vec3 modelExitPosition{0, -2000, 0};
    // Moved so that each model stands in the middle.
    Needed<Transform> modelOffsetNode;
    float modelOffsetTransitionDuration = 0.75f;
    Ease modelOffsetTransitionEaseType = Ease::CubicInOut;
    // Turned by hand.
    Needed<Transform> modelRotationNode;
    float modelRotationFilter = 30;
    float modelRotationSpeedFilter = 5;
    float modelRotationCumulativeDecay = 100;
    float modelRotationCumulativeDizzyhreshold = 360;
    // Goes round the head of a figure that was turned too much.
    Ref<Object> dizzyObject;
    Needed<GUIDragProxy> modelDragProxy;
    float modelDragSensitivity = 360;
    ModelMesh::ModelEvent shopEvent, lockedEvent, unlockedEvent;
    Needed<Object> lockedObject;
    Ref<ParticleSystem> lockedParticles;
    // The face of the ice that cracks.
    Needed<MeshRenderer> iceCubeRenderer;
    // These take the model's size.
    Needed<Transform> modelExtrasScaleNode;
    Needed<Transform> shadowScaleNode;
    Needed<Widget> shadowSprite;
    Color shadowShowColour{0, 0, 0, 1};
    Color shadowHideColour{0, 0, 0, 0};
    // Round what the player owns, round what he wears, and when he buys one more booster.
    Ref<FXEmissionController> modelUnlockedEffectsPrefab;
    Ref<FXEmissionController> modelSelectedEffectsPrefab;
    Ref<FXEmissionController> modelBoosterAddEffectsPrefab;

    // How it is bought: the dearer, the longer and the wilder.

    // Coins.
    FloatRange buyCoinRainCountRange{200, 10000};
    // Seconds.
    FloatRange buyCoinRainDurationRange{2, 6};
    FloatRange buyModelScaleIncreaseRange{1.1f, 1.2f};
    // Degrees.
    Vector3Range buyModelShakeRange{{-3, -3, -3}, {3, 3, 3}};
    FloatRange buyIceCubeCutoffRange{1, 0.1f};
    Ref<Object> buyEffect;
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> coinRainLoop;
    Ref<Sound> coinRainCompleteSound;
    std::vector<Ref<Sound>> iceHitSounds;
    FloatRange iceHitSoundVolume{0.6f, 1};
    // Seconds.
    FloatRange iceHitSoundInterval{0.15f, 0.25f};

    // What it says, and the buttons below: one of them at a time.

    Needed<GUITransition> descriptionTransition;
    // Slides up when the info window below it opens.
    Needed<Transform> descriptionContainer;
    int baseDescriptionOffset = 100;
    int descriptionHeaderHeight = 140;
    Needed<Label> nameLabel;
    Ref<Object> positiveStatObject;
    Needed<Label> descriptionLabel;
    // The plate behind these texts, and how much higher it is than the lines below the name.
    Needed<Widget> descriptionPlate;
    int descriptionPlateHeight = 170;
    int descriptionLabelMaxHeight = 160;
    Needed<Object> buyContainer;
    Needed<Label> costLabel;
    Needed<GUIButton> buyButton;
    Needed<Object> buyDiscountedContainer;
    Needed<Label> costDiscountedLabel;
    Needed<Label> costNormalLabel;
    Needed<GUIButton> buyDiscountedButton;
    Needed<Object> selectContainer;
    Needed<GUIButton> selectButton;
    Needed<Object> selectedContainer;
    // Says that the player owns an item which can't be worn.
    Needed<Object> ownedContainer;
    Needed<Object> lockedContainer;
    Needed<GUIButton> lockedButton;
    // One of them says what it takes to get an item that isn't for sale.
    Needed<Object> lockedDefaultContainer;
    Needed<Object> lockedRankContainer;
    Needed<Label> lockedRankLabel;
    Needed<Object> lockedItemContainer;
    Needed<Sprite> lockedItemSprite;
    // How the player comes by such an item.
    Needed<Label> unlockLabel;
    Needed<Object> boosterCountContainer;
    int boosterCountContainerHeight = 140;
    Needed<GUIElementList> boosterCountList;
    Needed<Label> boosterCountMaxLabel;
    Color boosterCountMaxActiveColour{0, 1, 0};
    Color boosterCountMaxInactiveColour{0.17f, 0.17f, 0.17f};
    Needed<Object> boosterFullContainer;
    // Where the main buttons stand while the info button is to their right.
    float mainButtonPlaceBesideInfo = -105;

    // The info window: stars, what the item is good for, and its story.

    Needed<GUIButton> infoButton;
    Needed<Sprite> infoButtonDirectionSprite;
    std::string infoButtonExpandSpriteName = "gui_icon_bw_tab_up";
    std::string infoButtonCollapseSpriteName = "gui_icon_bw_tab_down";
    Needed<GUITransition> infoTransition;
    Needed<Widget> infoWindow;
    int infoWindowMaxHeight = 900;
    int infoWindowElementPadding = 10;
    int infoWindowTopPadding = 20;
    float infoExpandDuration = 0.3f;
    float infoContractDuration = 0.3f;
    Ease infoExpandContractEaseType = Ease::QuintOut;
    Needed<Object> starCountContainer;
    int starCountHeight = 120;
    // Holds a GUIElement_CommonStar.
    Needed<PrefabReference> starRef;
    Needed<Object> statDetailsContainer;
    int statDetailsContainerPadding = 20;
    Needed<GUIElementList> statDetailsList;
    Needed<Object> flavourTextContainer;
    Needed<Label> flavourTextLabel;
    int minFlavourTextHeight = 200;

    Event<Item&> ItemPurchased;
    // The item, and what was equipped before it, or null.
    Event<Item&, Item*> ItemEquipped;
    // Why nothing was bought.
    Event<> NeedMoreCoins;
    Event<> NeedRank;
    Event<Item&> NeedItem;
    Event<> UserInteracted;
    Event<> NavigateLeft;

    // Keys and pads go to the next item's button as soon as that item appears.
    bool AutoSelectMainButtonOnShowItem = false;
    // While something is being bought, and until a bought star has led to the rank screen.
    bool LockUserInput() const { return m_state == State::BuyingItem || m_shouldShowRankUp; }
    // The item has arrived, and its buttons answer.
    bool IsItemVisible() const { return m_state == State::ItemVisible; }
    Item* CurrentItem() const { return m_currentItem; }

    void OnShopOpened();
    void OnShopClosing();
    // The item comes once the present one has gone.
    void SelectItem(Item& item);
    // Null for none.
    Object* GetActiveButton() const;
    void SetupItemDetails();
    void CloseInfo();
    // Leads to an item that another one requires: on the map if it is a world, otherwise on the shelf.
    static void GoToNeeded(Item& item);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    enum class State { Closed, ReadyToLoadItem, LoadingItem, ShowingItem, ItemVisible, BuyingItem, HidingItem };
    // What can be done with the item.
    struct Offer {
        bool isForSale = false;
        bool isLocked = false;
        bool canSelect = false;
        bool isEquipped = false;
        Item_Booster* booster = nullptr;
    };

    void SetState(State state);
    void UpdateState();
    void ProcessItemQueue();
    void LoadItem();
    void UnloadItem();
    void SetupModel();
    void ShowModel();
    void HideItem();
    void ClearFrost();
    void UpdateIdleAnimation();
    DragSpin::Settings SpinSettings() const;

    static bool IsRankReached(const Item& item);
    static bool IsNeededItemThere(const Item& item);
    static ItemSet& SetOf(const Item& item);
    Offer FindOffer() const;
    void SetupTexts(const Offer& offer);
    void SetupLockedReason();
    void SetupButtons(const Offer& offer);
    void SetupModelState(const Offer& offer);
    void SpawnModelEffects(const Ref<FXEmissionController>& prefab);
    void FadeModelEffects();

    void SetupInfoWindow();
    void PlaceMainButtons();
    int SetupStars();
    int SetupStory();
    int SetupStats();
    int ShrinkStory(int story, int others);
    void SetInfoExpanded(bool isExpanded);
    void ToggleInfo();
    void MoveDescription();

    void OnInfoClicked(GUIButton&);
    bool IsTooEarly(GUIButton& button);
    void OnBuyClicked(GUIButton& button);
    void OnSelectClicked(GUIButton& button);
    void OnLockedClicked(GUIButton&);
    bool OnMainNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat);
    bool OnInfoNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat);
    void OnModelDragged(Vec2 pixels) { m_spin.Drag(pixels, SpinSettings()); }
    void OnModelPressed(bool isPressed) { m_spin.SetDragging(isPressed); }

    void Buy();
    void FinishBooster();
    void FinishChallengeStar(Item_ChallengeStar& star);
    Routine AnimatePurchase(Ref<Item> item, Ref<Item> previous);
    Routine ShakeOutOfIce(float strength, float duration);

    State m_state = State::Closed;
    // Real time.
    double m_stateStartTime = 0;
    double m_openTime = 0;
    double m_saleTime = 0;
    Ref<Item> m_currentItem;
    // Chosen while another item still comes or goes.
    Ref<Item> m_queuedItem;
    Ref<GUIButton> m_earlyPress;
    Ref<GUIModel> m_currentItemModelInstance;
    Bounds m_currentItemModelBounds;
    bool m_useIdleAnimations = false;
    Ref<FXEmissionController> m_currentModelEffects;
    DragSpin m_spin;
    Ref<AudioSource> m_audio;
    // A star was bought: the rank screen opens once the pedestal is empty.
    bool m_shouldShowRankUp = false;
    bool m_isInfoExpanded = false;
    int m_infoHiddenDescriptionOffset = 0;
};

} // namespace vantrel
