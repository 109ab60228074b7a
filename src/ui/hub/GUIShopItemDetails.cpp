// What the pedestal says about an item, and which of its buttons fits.
#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Log.h"
#include "missions/Boosters.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "presentation/effects/FXEffects.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "ui/core/GUIModel.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/ShopRows.h"

namespace vantrel {

bool GUIShopItemPedestal::IsRankReached(const Item& item) { return RankManager::Rank() >= item.requirements.rank; }

bool GUIShopItemPedestal::IsNeededItemThere(const Item& item)
{
    return !item.requirements.item || item.requirements.item->Unlocked();
}

ItemSet& GUIShopItemPedestal::SetOf(const Item& item) { return *ItemManager::Instance()->GetItemSet(&item); }

GUIShopItemPedestal::Offer GUIShopItemPedestal::FindOffer() const
{
    Offer offer;
    offer.booster = m_currentItem->As<Item_Booster>();
    if (offer.booster) {
        offer.isForSale = offer.booster->CurrentCount() < offer.booster->maxCount;
    } else if (m_currentItem->As<Item_ChallengeStar>()) {
        offer.isForSale = true;
    } else {
        const ItemSet& set = SetOf(*m_currentItem);
        offer.isLocked = !m_currentItem->Unlocked();
        offer.isForSale = offer.isLocked && m_currentItem->CurrentCost() > 0;
        offer.canSelect = !offer.isLocked && set.canEquipItems;
        offer.isEquipped = set.canEquipItems && set.EquippedItem() == m_currentItem;
    }
    return offer;
}

void GUIShopItemPedestal::SetupItemDetails()
{
    Offer offer = FindOffer();
    SetupTexts(offer);
    lockedContainer->SetActive(offer.isLocked && !offer.isForSale);
    if (lockedContainer->IsActive())
        SetupLockedReason();
    SetupButtons(offer);
    SetupModelState(offer);
    SetupInfoWindow();
}

void GUIShopItemPedestal::SetupTexts(const Offer& offer)
{
    nameLabel->SetTerm(m_currentItem->displayName);
    descriptionLabel->SetOverflow(Label::Overflow::ResizeHeight);
    descriptionLabel->SetText(m_currentItem->Description());
    int height = std::min(int(descriptionLabel->PrintedSize().y), descriptionLabelMaxHeight);
    descriptionLabel->SetOverflow(Label::Overflow::ShrinkContent);
    descriptionLabel->SetHeight(height);
    int textHeight = int(descriptionLabel->PrintedSize().y);

    boosterCountContainer->SetActive(offer.booster);
    bool isFull = offer.booster && !offer.isForSale;
    boosterFullContainer->SetActive(isFull);
    if (offer.booster) {
        boosterCountList->ClearElements();
        boosterCountList->Resize(offer.booster->maxCount);
        for (int i = 0; i < offer.booster->maxCount; i++)
            boosterCountList->GetElementAt<GUIElement_CommonToggleSprite>(i)->SetToggled(
                i < offer.booster->CurrentCount(), false);
        boosterCountList->UpdateElementPositions();
        boosterCountMaxLabel->SetColor(isFull ? boosterCountMaxActiveColour : boosterCountMaxInactiveColour);
        // The label that lights up when the player can have no more stands behind the last mark.
        float end = boosterCountList->spacing * (float(offer.booster->maxCount) / 2 + 1);
        boosterCountMaxLabel->GetTransform().SetPosition({end, 0, 0});
        Vec3 place = descriptionLabel->GetTransform().Position();
        boosterCountContainer->GetTransform().SetPosition(
            {place.x, place.y - float(textHeight) - float(boosterCountContainerHeight) / 2, place.z});
    }
    int lines = textHeight + (offer.booster ? boosterCountContainerHeight : 0);
    descriptionPlate->SetHeight(descriptionPlateHeight + lines);
    m_infoHiddenDescriptionOffset = baseDescriptionOffset + descriptionHeaderHeight + lines;
}

void GUIShopItemPedestal::SetupLockedReason()
{
    bool isRankReached = IsRankReached(*m_currentItem), isItemThere = IsNeededItemThere(*m_currentItem);
    lockedDefaultContainer->SetActive(isRankReached && isItemThere);
    lockedRankContainer->SetActive(!isRankReached);
    lockedItemContainer->SetActive(isRankReached && !isItemThere);
    lockedRankLabel->SetText(Concat(m_currentItem->requirements.rank));
    if (m_currentItem->requirements.item)
        lockedItemSprite->SetSpriteName(m_currentItem->requirements.item->iconName);
    unlockLabel->SetTerm(m_currentItem->unlockText);
}

void GUIShopItemPedestal::SetupButtons(const Offer& offer)
{
    bool isDiscounted = m_currentItem->IsDiscounted();
    selectedContainer->SetActive(offer.isEquipped);
    ownedContainer->SetActive(!offer.booster && !offer.isForSale && !offer.canSelect && !m_currentItem->Purchasable());
    selectContainer->SetActive(offer.canSelect && !offer.isEquipped);
    buyContainer->SetActive(offer.isForSale && !isDiscounted);
    buyDiscountedContainer->SetActive(offer.isForSale && isDiscounted);
    bool canBuy = (!offer.isLocked || (IsRankReached(*m_currentItem) && IsNeededItemThere(*m_currentItem))) &&
                  SaveGameManager::Coins() >= m_currentItem->CurrentCost();
    (isDiscounted ? buyDiscountedButton : buyButton)->SetDisabled(!canBuy);
    costLabel->SetText(Language::Number(m_currentItem->CurrentCost()));
    costDiscountedLabel->SetText(Language::Number(m_currentItem->CurrentCost()));
    costNormalLabel->SetText(Language::Number(m_currentItem->cost));
}

void GUIShopItemPedestal::SetupModelState(const Offer& offer)
{
    lockedObject->SetActive(offer.isLocked);
    if (lockedParticles)
        lockedParticles->SetEmitting(offer.isLocked);
    modelExtrasScaleNode->SetScale(m_currentItemModelBounds.Size() / 2);
    shadowScaleNode->SetScale(m_currentItemModelBounds.Size() / 2);
    m_useIdleAnimations = !offer.isLocked;
    if (dizzyObject)
        dizzyObject->SetActive(false);
    if (m_currentItemModelInstance) {
        m_currentItemModelInstance->SetEffectsEnabled(!offer.isLocked);
        m_currentItemModelInstance->SetLookAtEnabled(!offer.isLocked);
        m_currentItemModelInstance->SetFrozen(offer.isLocked);
        if (!offer.isLocked)
            m_currentItemModelInstance->SetInteger("idle", 1);
        m_currentItemModelInstance->SendEvents({shopEvent, offer.isLocked ? lockedEvent : unlockedEvent});
    }
    FadeModelEffects();
    if (!offer.isLocked)
        SpawnModelEffects(offer.isEquipped ? modelSelectedEffectsPrefab : modelUnlockedEffectsPrefab);
}

void GUIShopItemPedestal::SpawnModelEffects(const Ref<FXEmissionController>& prefab)
{
    if (prefab)
        m_currentModelEffects =
            GUIUtils::Spawn(&prefab->GetObject(), modelEffectsWidget)->GetComponent<FXEmissionController>();
}

void GUIShopItemPedestal::FadeModelEffects()
{
    if (m_currentModelEffects)
        std::exchange(m_currentModelEffects, {})->DisableEmissionAndDespawn();
}

void GUIShopItemPedestal::SetupInfoWindow()
{
    // Switched on while its texts are filled in and measured.
    infoTransition->SnapShow();
    int stars = SetupStars(), stats = SetupStats(), story = SetupStory();
    if (story > 0 && story + stars + stats > infoWindowMaxHeight)
        story = ShrinkStory(story, stars + stats);
    int height = story + stats + stars;
    infoWindow->SetHeight(height);
    infoWindow->GetTransform().SetPosition({0, float(height + baseDescriptionOffset), 0});
    float top = 0;
    for (auto [section, size] : {std::pair(flavourTextContainer.Get(), story),
                                 {statDetailsContainer.Get(), stats},
                                 {starCountContainer.Get(), stars}}) {
        Vec3 place = section->GetTransform().Position();
        section->GetTransform().SetPosition({place.x, top, place.z});
        top -= float(size);
    }
    infoButton->SetDisabled(height == 0);
    infoButton->SetSelected(false);
    infoButton->GetObject().SetActive(height > 0);
    PlaceMainButtons();
    SetInfoExpanded(false);
    infoTransition->SnapHide();
    MoveDescription();
}

// In the middle where no other button stands beside them.
void GUIShopItemPedestal::PlaceMainButtons()
{
    float x = infoButton->GetObject().IsActive() ? mainButtonPlaceBesideInfo : 0;
    for (const Needed<Object>* container :
         {&buyContainer, &buyDiscountedContainer, &selectContainer, &selectedContainer, &ownedContainer,
          &lockedContainer, &boosterFullContainer}) {
        Transform& place = (*container)->GetTransform();
        place.SetPosition({x, place.Position().y, place.Position().z});
    }
    Transform& how = unlockLabel->GetTransform();
    how.SetPosition({-x, how.Position().y, how.Position().z});
}

// Each gives its height, 0 when there is nothing to say.

int GUIShopItemPedestal::SetupStars()
{
    bool hasGoals = !m_currentItem->challenges.empty();
    starCountContainer->SetActive(hasGoals);
    if (hasGoals)
        starRef->GetInstance<GUIElement_CommonStar>()->Setup(m_currentItem->CurrentStars(), m_currentItem->MaxStars());
    return hasGoals ? starCountHeight : 0;
}

int GUIShopItemPedestal::SetupStory()
{
    bool hasStory = !m_currentItem->flavourText.empty();
    flavourTextContainer->SetActive(hasStory);
    if (!hasStory)
        return 0;
    flavourTextLabel->SetOverflow(Label::Overflow::ResizeHeight);
    flavourTextLabel->SetTerm(m_currentItem->flavourText);
    return int(flavourTextLabel->PrintedSize().y) + infoWindowElementPadding;
}

int GUIShopItemPedestal::ShrinkStory(int story, int others)
{
    int room = infoWindowMaxHeight - others;
    if (room < infoWindowElementPadding + minFlavourTextHeight) {
        flavourTextContainer->SetActive(false);
        return 0;
    }
    Log::Info("Shrinking the story of ", m_currentItem->Name(), ": ", story, " -> ", room);
    flavourTextLabel->SetOverflow(Label::Overflow::ShrinkContent);
    flavourTextLabel->SetHeight(room - infoWindowElementPadding);
    return int(flavourTextLabel->PrintedSize().y) + infoWindowElementPadding;
}

int GUIShopItemPedestal::SetupStats()
{
    bool hasStats = !m_currentItem->statLines.empty();
    statDetailsContainer->SetActive(hasStats);
    if (!hasStats)
        return 0;
    statDetailsList->ClearElements();
    for (const std::string& stat : m_currentItem->statLines)
        statDetailsList->AddElement<GUIElement_ShopItemStat>()->Setup(stat, true);
    for (const std::string& stat : m_currentItem->negativeStatLines)
        statDetailsList->AddElement<GUIElement_ShopItemStat>()->Setup(stat, false);
    statDetailsList->UpdateElementPositions();
    return statDetailsContainerPadding - int(statDetailsList->AccumulatedSizeOffset().y) + infoWindowElementPadding;
}

void GUIShopItemPedestal::SetInfoExpanded(bool isExpanded)
{
    m_isInfoExpanded = isExpanded;
    infoButtonDirectionSprite->SetSpriteName(isExpanded ? infoButtonCollapseSpriteName : infoButtonExpandSpriteName);
    infoButton->soundType = isExpanded ? ButtonSoundType::Back : ButtonSoundType::Normal;
    if (positiveStatObject)
        positiveStatObject->SetActive(!isExpanded && !m_currentItem->statLines.empty());
}

void GUIShopItemPedestal::OnInfoClicked(GUIButton&)
{
    if (m_state != State::ItemVisible) {
        infoButton->SetSelected(false);
        return;
    }
    ToggleInfo();
    UserInteracted.Raise();
}

void GUIShopItemPedestal::ToggleInfo()
{
    SetInfoExpanded(!m_isInfoExpanded);
    MoveDescription();
    if (m_isInfoExpanded)
        infoTransition->Show();
    else
        infoTransition->SnapHide();
}

// The description stands above the open info window, and in its place when that is closed.
void GUIShopItemPedestal::MoveDescription()
{
    float place = float(m_infoHiddenDescriptionOffset);
    if (m_isInfoExpanded)
        place += float(infoWindow->Height() + infoWindowTopPadding);
    Tween::KillAll(*descriptionContainer);
    Tween::Position(*descriptionContainer, {0, place, 0}, m_isInfoExpanded ? infoExpandDuration : infoContractDuration)
        .SetEase(infoExpandContractEaseType);
}

void GUIShopItemPedestal::CloseInfo()
{
    if (m_isInfoExpanded)
        ToggleInfo();
    infoButton->SetSelected(false);
}

} // namespace vantrel
