// What the buttons of the pedestal do. A price and what it buys are written together, before anything is shown.
#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "missions/Boosters.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "presentation/audio/Sound.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXEffects.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/Challenge.h"
#include "ui/core/GUIModel.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/HubCounters.h"

namespace vantrel {

// The buttons are seen before the item has arrived: a press on them counts as soon as it has.
bool GUIShopItemPedestal::IsTooEarly(GUIButton& button)
{
    bool isComing = m_state == State::LoadingItem || m_state == State::ShowingItem;
    m_earlyPress = isComing ? &button : nullptr;
    return m_state != State::ItemVisible;
}

void GUIShopItemPedestal::OnBuyClicked(GUIButton& button)
{
    // A player who has hammered his way into the shop hasn't read yet what the next press costs.
    if (Time::RealSinceStart() < m_openTime + saleDelay || IsTooEarly(button))
        return;
    // A double click buys one booster.
    constexpr double DoubleClick = 0.4;
    if (Time::RealSinceStart() < m_saleTime + DoubleClick)
        return;
    if (!IsNeededItemThere(*m_currentItem))
        NeedItem.Raise(*m_currentItem->requirements.item);
    else if (!IsRankReached(*m_currentItem))
        NeedRank.Raise();
    else if (SaveGameManager::Coins() < m_currentItem->CurrentCost())
        NeedMoreCoins.Raise();
    else
        Buy();
}

void GUIShopItemPedestal::Buy()
{
    Item& item = *m_currentItem;
    m_saleTime = Time::RealSinceStart();
    CloseInfo();
    ItemSet& set = SetOf(item);
    Item* previous = set.EquippedItem();
    auto* star = item.As<Item_ChallengeStar>();
    if (star || item.As<Item_Booster>()) {
        SaveGameManager::BuyItem(item.CurrentCost(), item.Name(), 1, "");
    } else {
        SaveGameManager::BuyForGood(item.CurrentCost(), item.Name());
        if (set.canEquipItems)
            ItemManager::Instance()->EquipItem(&item);
        ItemManager::Instance()->EquipDependentItems(&item);
    }
    if (star)
        star->GetChallenge()->Complete();
    SaveGameManager::Save();
    if (star) {
        FinishChallengeStar(*star);
    } else if (item.As<Item_Booster>()) {
        FinishBooster();
    } else {
        AnalyticsManager::SendEvent("buy_item", "item", item.Name());
        StartRoutine(AnimatePurchase(&item, previous));
    }
}

void GUIShopItemPedestal::FinishBooster()
{
    AnalyticsManager::SendEvent("buy_booster", "item", m_currentItem->Name());
    SetupItemDetails();
    if (modelBoosterAddEffectsPrefab)
        GUIUtils::Spawn(&modelBoosterAddEffectsPrefab->GetObject(), modelEffectsWidget);
    if (m_currentItemModelInstance)
        m_currentItemModelInstance->SendVOEvent2D(VOEvent::Select, true);
    ItemPurchased.Raise(*m_currentItem);
    UserInteracted.Raise();
}

void GUIShopItemPedestal::FinishChallengeStar(Item_ChallengeStar& star)
{
    AnalyticsManager::SendEvent("buy_challenge_star", "item", star.Name(), "challenge", star.GetChallenge()->Name());
    m_shouldShowRankUp = true;
    HideItem();
}

Routine GUIShopItemPedestal::AnimatePurchase(Ref<Item> item, Ref<Item> previous)
{
    SetState(State::BuyingItem);
    if (SoundManager::Instance())
        SoundManager::Instance()->StopMusic();
    m_audio->Stop();
    m_audio->clip = coinRainLoop ? coinRainLoop->clip : Ref<AudioClip>();
    m_audio->volume = 1;
    m_audio->loops = true;
    m_audio->Play();
    float strength = buyCoinRainCountRange.GetNormalisedValue(float(item->CurrentCost()));
    float duration = buyCoinRainDurationRange.GetValue(strength);
    if (auto* coinCount = GUIPiece::Get<GUIPiece_HubCoinCount>()) {
        coinCount->RainCoins(item->CurrentCost(), duration);
        co_await WaitForSeconds(coinCount->coinRainTravelTime);
    }
    co_await ShakeOutOfIce(strength, duration);
    GUIUtils::Spawn(buyEffect, modelEffectsWidget);
    m_audio->Stop();
    if (coinRainCompleteSound)
        m_audio->PlayOneShot(coinRainCompleteSound->clip);

    bool isWorn = SetOf(*item).canEquipItems;
    if (isWorn && m_currentItemModelInstance)
        m_currentItemModelInstance->SendVOEvent2D(VOEvent::Select, true);
    SetupItemDetails();
    ItemPurchased.Raise(*item);
    if (isWorn)
        ItemEquipped.Raise(*item, previous);
    UserInteracted.Raise();
    SoundManager::PlayMusic(GetComponentInParents<GUIScreen>(true)->music, false);
    SetState(State::ItemVisible);
    ProcessItemQueue();
}

Routine GUIShopItemPedestal::ShakeOutOfIce(float strength, float duration)
{
    Material& ice = iceCubeRenderer->OwnMaterial();
    ice.SetNumber("_OverlayAlpha", 1);
    float largestScale = buyModelScaleIncreaseRange.GetValue(strength);
    float nextHit = 0;
    for (float time = 0; time < duration; time += Time::UnscaledDelta()) {
        float ratio = time / duration;
        modelNode->SetEulerAngles(buyModelShakeRange.GetRandomValue());
        modelNode->SetScale(Lerp(1, largestScale, ratio));
        ice.SetNumber("_OverlayCutoff", buyIceCubeCutoffRange.GetValue(ratio));
        if (time >= nextHit && !iceHitSounds.empty()) {
            m_audio->PlayOneShot(Random::Pick(iceHitSounds)->clip, iceHitSoundVolume.GetRandomValue());
            nextHit = time + iceHitSoundInterval.GetRandomValue();
        }
        co_await NextFrame();
    }
    modelNode->SetRotation({});
    modelNode->SetScale(1);
    ice.SetNumber("_OverlayAlpha", 0);
}

void GUIShopItemPedestal::OnSelectClicked(GUIButton& button)
{
    if (IsTooEarly(button))
        return;
    Item* previous = SetOf(*m_currentItem).EquippedItem();
    ItemManager::Instance()->EquipItem(m_currentItem);
    if (m_currentItemModelInstance)
        m_currentItemModelInstance->SendVOEvent2D(VOEvent::Select, true);
    SetupItemDetails();
    ItemEquipped.Raise(*m_currentItem, previous);
    UserInteracted.Raise();
}

void GUIShopItemPedestal::OnLockedClicked(GUIButton&)
{
    if (lockedItemContainer->IsActive() && !lockedRankContainer->IsActive())
        GoToNeeded(*m_currentItem->requirements.item);
    else if (lockedRankContainer->IsActive())
        NeedRank.Raise();
}

void GUIShopItemPedestal::GoToNeeded(Item& item)
{
    if (auto* mission = item.As<Mission>())
        GUIScreen_HubMainMissions::OpenAt(mission);
    else
        GUIScreen::Get<GUIScreen_HubShop>()->SelectItem(&item);
}

bool GUIShopItemPedestal::OnMainNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat)
{
    if (LockUserInput() || direction == GUINavigationDir::Down)
        return true;
    if (direction != GUINavigationDir::Up && isRepeat)
        return false;
    if (direction == GUINavigationDir::Left)
        NavigateLeft.Raise();
    else if (infoButton->IsActiveAndEnabled())
        Interface::Select(&infoButton->GetObject());
    return true;
}

bool GUIShopItemPedestal::OnInfoNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat)
{
    if (LockUserInput())
        return true;
    Object* active = GetActiveButton();
    // The main buttons stand to the left of this one.
    if (direction == GUINavigationDir::Left && !isRepeat && active)
        Interface::Select(active);
    else if (direction == GUINavigationDir::Left && !isRepeat)
        NavigateLeft.Raise();
    else if (direction == GUINavigationDir::Down && active)
        Interface::Select(active);
    return true;
}

} // namespace vantrel
