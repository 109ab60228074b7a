#include "ui/hub/GUIShopItemPedestal.h"

#include "core/BundleManager.h"
#include "core/Debug.h"
#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "missions/Equipment.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXEffects.h"
#include "scoring/challenges/Challenge.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIModel.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/run/GUIScreen_Rank.h"

namespace vantrel {

FIELDS(GUIShopItemPedestal, modelNode, modelEffectsWidget, modelScale, modelLargestSize, modelLoadTimeout,
       modelShowDuration, saleDelay, modelHideDuration, modelShowEffect, modelEnterPosition, modelExitPosition,
       modelOffsetNode, modelOffsetTransitionDuration, modelOffsetTransitionEaseType, modelRotationNode,
       modelRotationFilter, modelRotationSpeedFilter, modelRotationCumulativeDecay,
       modelRotationCumulativeDizzyhreshold, modelDragProxy, modelDragSensitivity, shopEvent, lockedEvent,
       unlockedEvent, dizzyObject, lockedObject, lockedParticles, iceCubeRenderer, modelExtrasScaleNode,
       shadowScaleNode, shadowSprite, shadowShowColour, shadowHideColour, modelUnlockedEffectsPrefab,
       modelSelectedEffectsPrefab, modelBoosterAddEffectsPrefab, buyCoinRainCountRange, buyCoinRainDurationRange,
       buyModelScaleIncreaseRange, buyModelShakeRange, buyIceCubeCutoffRange, buyEffect, audioSourceSettings,
       coinRainLoop, coinRainCompleteSound, iceHitSounds, iceHitSoundVolume, iceHitSoundInterval, descriptionTransition,
       descriptionContainer, baseDescriptionOffset, descriptionHeaderHeight, nameLabel, positiveStatObject,
       descriptionLabel, descriptionPlate, descriptionPlateHeight, descriptionLabelMaxHeight, buyContainer, costLabel,
       buyButton, buyDiscountedContainer, costDiscountedLabel, costNormalLabel, buyDiscountedButton, selectContainer,
       selectButton, selectedContainer, ownedContainer, lockedContainer, lockedButton, lockedDefaultContainer,
       lockedRankContainer, lockedRankLabel, lockedItemContainer, lockedItemSprite, unlockLabel, boosterCountContainer,
       boosterCountContainerHeight, boosterCountList, boosterCountMaxLabel, boosterCountMaxActiveColour,
       boosterCountMaxInactiveColour, boosterFullContainer, mainButtonPlaceBesideInfo, infoButton,
       infoButtonDirectionSprite, infoButtonExpandSpriteName, infoButtonCollapseSpriteName, infoTransition, infoWindow,
       infoWindowMaxHeight, infoWindowElementPadding, infoWindowTopPadding, infoExpandDuration, infoContractDuration,
       infoExpandContractEaseType, starCountContainer, starCountHeight, starRef, statDetailsContainer,
       statDetailsContainerPadding, statDetailsList, flavourTextContainer, flavourTextLabel, minFlavourTextHeight)

// Real seconds that the pedestal stays empty between two items, even when the next one is there at once.
static constexpr double ShortestLoad = 0.25;

void GUIShopItemPedestal::OnCreated()
{
    ListenForLife(infoButton->Clicked, &GUIShopItemPedestal::OnInfoClicked);
    ListenForLife(buyButton->Clicked, &GUIShopItemPedestal::OnBuyClicked);
    ListenForLife(buyDiscountedButton->Clicked, &GUIShopItemPedestal::OnBuyClicked);
    ListenForLife(selectButton->Clicked, &GUIShopItemPedestal::OnSelectClicked);
    ListenForLife(lockedButton->Clicked, &GUIShopItemPedestal::OnLockedClicked);
    ListenForLife(modelDragProxy->Dragged, &GUIShopItemPedestal::OnModelDragged);
    ListenForLife(modelDragProxy->Pressed, &GUIShopItemPedestal::OnModelPressed);
    infoButton->CustomNavigate = {this, &GUIShopItemPedestal::OnInfoNavigate};
    for (GUIButton* button : {buyButton.Get(), buyDiscountedButton.Get(), selectButton.Get(), lockedButton.Get()})
        button->CustomNavigate = {this, &GUIShopItemPedestal::OnMainNavigate};
    m_audio = audioSourceSettings ? &audioSourceSettings->CreateSource(GetObject())
                                  : &GetObject().AddComponent<AudioSource>();
}

void GUIShopItemPedestal::OnEnabled()
{
    modelNode->SetScale(Vec3());
    modelNode->SetPosition(modelEnterPosition);
    shadowSprite->SetColor(shadowHideColour);
    m_spin = {};
}

void GUIShopItemPedestal::OnDisabled()
{
    UnloadItem();
    m_queuedItem = nullptr;
    m_state = State::Closed;
    m_audio->Stop();
}

void GUIShopItemPedestal::OnShopOpened()
{
    m_openTime = Time::RealSinceStart();
    SetState(State::ReadyToLoadItem);
    ProcessItemQueue();
}

void GUIShopItemPedestal::OnShopClosing()
{
    if (m_currentModelEffects)
        std::exchange(m_currentModelEffects, {})->Despawn();
    m_shouldShowRankUp = false;
    ClearFrost();
    SetState(State::Closed);
}

// The clouds of the ice don't shrink with it.
void GUIShopItemPedestal::ClearFrost()
{
    if (!lockedParticles)
        return;
    lockedParticles->Clear();
    lockedParticles->SetEmitting(false);
}

void GUIShopItemPedestal::SetState(State state)
{
    m_state = state;
    m_stateStartTime = Time::RealSinceStart();
}

void GUIShopItemPedestal::SelectItem(Item& item)
{
    if (&item == m_currentItem && m_state != State::HidingItem) {
        // Back at the item that stands here, the player no longer wants what he chose in between.
        m_queuedItem = nullptr;
        return;
    }
    m_queuedItem = &item;
    ProcessItemQueue();
    UserInteracted.Raise();
}

void GUIShopItemPedestal::ProcessItemQueue()
{
    if (!m_queuedItem)
        return;
    Debug::Log("ProcessItemQueue: ", m_queuedItem->Name());
    if (m_queuedItem == m_currentItem) {
        if (m_state != State::HidingItem) {
            Debug::Log("Discarding as it's the current item");
            m_queuedItem = nullptr;
        }
    } else if (m_state == State::ItemVisible) {
        Debug::Log("Hiding current item: ", m_currentItem->Name());
        HideItem();
    } else if (m_state == State::ReadyToLoadItem) {
        Debug::Log("Ready to load, loading queued item");
        LoadItem();
    }
}

void GUIShopItemPedestal::LoadItem()
{
    m_currentItem = std::exchange(m_queuedItem, {});
    m_earlyPress = nullptr;
    if (Ref<BundleManager> bundles = BundleManager::Instance())
        bundles->AddReference(m_currentItem->previewBundles, Name());
    SetupModel();
    SetupItemDetails();
    Tween::KillAll(*modelNode);
    modelNode->SetPosition(modelEnterPosition);
    // Ice comes and goes with what is in it.
    Tween::KillAll(*modelExtrasScaleNode);
    modelExtrasScaleNode->SetScale(Vec3());
    SetState(State::LoadingItem);
}

void GUIShopItemPedestal::UnloadItem()
{
    if (m_currentItemModelInstance)
        Destroy(&std::exchange(m_currentItemModelInstance, {})->GetObject());
    if (Ref<BundleManager> bundles = BundleManager::Instance(); bundles && m_currentItem)
        bundles->RemoveReference(m_currentItem->previewBundles, Name());
    m_currentItem = nullptr;
}

// An item without a model leaves the pedestal empty; the content check has named it.
void GUIShopItemPedestal::SetupModel()
{
    m_currentItemModelBounds = {};
    if (!m_currentItem->model)
        return;
    // Shrunk to nothing the model couldn't be measured.
    modelNode->SetScale(1);
    m_currentItemModelInstance = m_currentItem->model->InstantiateAt(*modelNode);
    Bounds bounds = m_currentItemModelInstance->LocalBounds();
    float fit = std::min(modelLargestSize.x / std::max(bounds.Size().x, 0.1f),
                         modelLargestSize.y / std::max(bounds.Size().y, 0.1f));
    float scale = modelScale * std::min(fit, 1.0f);
    m_currentItemModelInstance->GetTransform().SetScale(scale);
    m_currentItemModelBounds = {bounds.min * scale, bounds.max * scale};
    modelNode->SetScale(Vec3());
    Tween::KillAll(*modelOffsetNode);
    Tween::Position(*modelOffsetNode, m_currentItemModelInstance->pivotOffset, modelOffsetTransitionDuration)
        .SetEase(modelOffsetTransitionEaseType);
}

void GUIShopItemPedestal::ShowModel()
{
    if (Ref<BundleManager> bundles = BundleManager::Instance())
        bundles->ForceLink(m_currentItem->previewBundles);
    descriptionTransition->Show();
    Tween::KillAll(*modelNode);
    Tween::KillAll(*shadowSprite);
    Tween::Scale(*modelNode, Vec3::One, modelShowDuration).SetEase(Ease::QuintOut);
    Tween::Position(*modelNode, {}, modelShowDuration).SetEase(Ease::QuintOut);
    Tween::Scale(*modelExtrasScaleNode, m_currentItemModelBounds.Size() / 2, modelShowDuration).SetEase(Ease::QuintOut);
    Tween::Value(*shadowSprite, &Widget::GetColor, &Widget::SetColor, shadowShowColour, modelHideDuration)
        .SetEase(Ease::QuintOut);
    GUIUtils::Spawn(modelShowEffect, modelEffectsWidget);
    m_spin.TurnToFront();
    if (std::exchange(AutoSelectMainButtonOnShowItem, false)) {
        Object* button = GetActiveButton();
        // After the mouse nothing frames the price, and the next key would pay it.
        if (button && Controls::Scheme() != ControlScheme::Controller)
            Interface::SelectPointed(button);
        else if (button)
            Interface::Select(button);
        else
            NavigateLeft.Raise();
    }
    SetState(State::ShowingItem);
}

void GUIShopItemPedestal::HideItem()
{
    descriptionTransition->Hide();
    infoTransition->Hide();
    Tween::KillAll(*modelNode);
    Tween::KillAll(*shadowSprite);
    Tween::Scale(*modelNode, {}, modelHideDuration).SetEase(Ease::QuintOut);
    Tween::Position(*modelNode, modelExitPosition, modelHideDuration).SetEase(Ease::QuintOut);
    Tween::Scale(*modelExtrasScaleNode, {}, modelHideDuration).SetEase(Ease::QuintOut);
    Tween::Value(*shadowSprite, &Widget::GetColor, &Widget::SetColor, shadowHideColour, modelHideDuration)
        .SetEase(Ease::QuintOut);
    ClearFrost();
    FadeModelEffects();
    SetState(State::HidingItem);
}

void GUIShopItemPedestal::OnFrame()
{
    UpdateState();
    m_spin.Update(SpinSettings());
    modelRotationNode->SetRotation(Quat::Euler({0, m_spin.Rotation(), 0}));
}

void GUIShopItemPedestal::UpdateState()
{
    double time = Time::RealSinceStart() - m_stateStartTime;
    if (m_state == State::LoadingItem) {
        Ref<BundleManager> bundles = BundleManager::Instance();
        bool isLoaded = !bundles || bundles->IsLoaded(m_currentItem->previewBundles);
        if (time > modelLoadTimeout || (time > ShortestLoad && isLoaded))
            ShowModel();
    } else if (m_state == State::ShowingItem && time >= modelShowDuration) {
        SetState(State::ItemVisible);
        ProcessItemQueue();
        if (Ref<GUIButton> pressed = std::exchange(m_earlyPress, {}))
            pressed == selectButton ? OnSelectClicked(*pressed) : OnBuyClicked(*pressed);
    } else if (m_state == State::ItemVisible) {
        UpdateIdleAnimation();
    } else if (m_state == State::HidingItem && time >= modelHideDuration) {
        modelNode->SetScale(Vec3());
        UnloadItem();
        // Refused while other screens change: then it is asked again in the next frame.
        if (m_shouldShowRankUp) {
            GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_Rank>("shop");
        } else {
            SetState(State::ReadyToLoadItem);
            ProcessItemQueue();
        }
    }
}

void GUIShopItemPedestal::UpdateIdleAnimation()
{
    if (!m_currentItemModelInstance || !m_useIdleAnimations || lockedObject->IsActive())
        return;
    bool isDizzy = m_spin.IsDizzy(SpinSettings());
    m_currentItemModelInstance->SetInteger("idle", isDizzy ? 4 : Random::Range(1, 4));
    if (dizzyObject)
        dizzyObject->SetActive(isDizzy && m_currentItem->As<Item_Costume>());
}

DragSpin::Settings GUIShopItemPedestal::SpinSettings() const
{
    return {modelRotationFilter, modelRotationSpeedFilter, modelDragSensitivity, modelRotationCumulativeDecay,
            modelRotationCumulativeDizzyhreshold};
}

Object* GUIShopItemPedestal::GetActiveButton() const
{
    for (GUIButton* button : {buyButton.Get(), buyDiscountedButton.Get(), selectButton.Get(), lockedButton.Get()})
        if (button->GetObject().IsActiveInHierarchy())
            return &button->GetObject();
    return nullptr;
}

} // namespace vantrel
