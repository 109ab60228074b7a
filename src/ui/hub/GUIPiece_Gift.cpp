#include "ui/hub/GUIPiece_Gift.h"

#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "missions/Products.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIModel.h"
#include "ui/hub/HubCounters.h"
#include "ui/run/GUIPiece_GameCoinCount.h"

namespace vantrel {

FIELDS(GUIPiece_Gift, rootTransition, rewardGiftTransition, giftButton, giftOpenEffect, giftEffectWidget,
       reasonTransition, reasonLabel, giftShowSounds, rewardModelTransition, rewardModelNode, rewardModelLargestHeight,
       rewardShadowScaleNode, rewardModelUnlockedEvent, continueButtonTransition, continueButton,
       rewardDetailsTransition, rewardCoinsObject, rewardCoinCountLabel, rewardTokensObject, rewardTokenCountLabel,
       rewardBoosterObject, rewardBoosterNameLabel, rewardBoosterSprite, rewardBoosterCountLabel, rewardMountObject,
       rewardMountTitleLabel, rewardMaxComboObject, rewardKeyObject, rewardKeyTitleLabel, rewardItemObject,
       rewardItemNameLabel, rewardItemSelectObject, rewardItemSelectButton, rewardItemSelectedObject,
       rewardDescriptionLabel)

void GUIPiece_Gift::OnCreated()
{
    Super::OnCreated();
    s_instance = this;
    for (GUIButton* button : {giftButton.Get(), continueButton.Get(), rewardItemSelectButton.Get()})
        ListenForLife(button->Clicked, &GUIPiece_Gift::OnButtonClicked);
}

void GUIPiece_Gift::OnDestroyed()
{
    s_instance = nullptr;
    Super::OnDestroyed();
}

void GUIPiece_Gift::OnButtonClicked(GUIButton& button)
{
    if (&button == giftButton) {
        m_giftButtonClicked = true;
    } else if (&button == continueButton) {
        m_continueButtonClicked = m_hands.IsAnswer();
    } else if (auto* reward = m_reward ? m_reward->As<Reward_Item>() : nullptr) {
        ItemManager::Instance()->EquipItem(reward->item);
        rewardItemSelectObject->SetActive(false);
        rewardItemSelectedObject->SetActive(true);
    }
}

void GUIPiece_Gift::ShowGift(Reward& reward, const std::string& rewardTransactionId, const std::string& reason)
{
    ShowQueue({{&reward, rewardTransactionId, reason, false}});
}

void GUIPiece_Gift::ShowGiftsForPendingRewards(const std::vector<PendingReward>& pendingRewards)
{
    std::vector<QueuedGift> gifts;
    for (const PendingReward& pending : pendingRewards)
        gifts.push_back({pending.reward, pending.transactionId, pending.reason, false});
    ShowQueue(std::move(gifts));
}

void GUIPiece_Gift::ShowCollection(const Item_Collection& collection)
{
    if (m_isShowingGift)
        return Log::Error("Not expecting to be showing gifts at this time! Cannot show collection.");
    std::vector<QueuedGift> gifts;
    for (const Ref<Item>& item : collection.items) {
        if (item->As<Mission>())
            continue;
        auto& reward = GetObject().AddComponent<Reward_Item>();
        reward.item = item;
        m_collectionRewards.push_back(&reward);
        gifts.push_back({&reward, "", "", true});
    }
    ShowQueue(std::move(gifts));
}

void GUIPiece_Gift::ShowQueue(std::vector<QueuedGift> gifts)
{
    m_queuedGifts.insert(m_queuedGifts.end(), gifts.begin(), gifts.end());
    if (m_isShowingGift)
        return;
    if (m_queuedGifts.empty()) {
        FinishedShowingGifts.Raise();
        return;
    }
    Show();
    m_isShowingGift = true;
    StartRoutine(Present());
}

Routine GUIPiece_Gift::Present()
{
    while (!m_queuedGifts.empty()) {
        QueuedGift gift = m_queuedGifts.front();
        m_queuedGifts.pop_front();
        // The reward may have been destroyed while the player opened the others.
        if (gift.reward)
            co_await PresentGift(gift);
    }
    m_isShowingGift = false;
    for (const Ref<Reward>& reward : std::exchange(m_collectionRewards, {}))
        Destroy(reward.Get());
    Hide();
    FinishedShowingGifts.Raise();
}

Routine GUIPiece_Gift::PresentGift(QueuedGift gift)
{
    m_reward = gift.reward;
    rootTransition->SnapShow();
    reasonLabel->SetText(gift.reason);
    reasonTransition->SetVisible(!gift.reason.empty());
    MakeModel(*m_reward);

    Ref<BundleManager> bundles = BundleManager::Instance();
    BundleList needed = m_reward->Bundles();
    if (bundles && !needed.empty()) {
        bundles->AddReference(needed, Name());
        // What can't be loaded is shown without.
        co_await WaitUntil([&] { return bundles->IsLoaded(needed) || !bundles->IsLoading(); });
        if (!bundles->IsLoaded(needed))
            Log::Error("A present looks plainer than it should: ", m_reward->AnalyticsDescription());
        bundles->ForceLink(needed);
    }

    float duration = rootTransition->Show();
    if (gift.isAlreadyUnlocked) {
        co_await WaitForSeconds(duration);
    } else {
        rewardGiftTransition->Show();
        SoundManager::PlayRandomSound(giftShowSounds, SoundGroup::UI);
        m_giftButtonClicked = false;
        co_await WaitUntil([this] { return m_giftButtonClicked; });
    }
    Open(gift);
    co_await WaitForSeconds(0.5f);
    if (m_rewardModel)
        m_rewardModel->SendVOEvent2D(VOEvent::Select, true);
    continueButtonTransition->Show();
    m_continueButtonClicked = false;
    co_await WaitUntil([this] { return m_continueButtonClicked; });

    GUIPiece::Hide<GUIPiece_GameCoinCount>();
    continueButtonTransition->Hide();
    rewardDetailsTransition->SnapHide();
    co_await WaitForSeconds(rootTransition->Hide());
    rewardModelTransition->SnapHide();
    if (m_rewardModel)
        Destroy(&m_rewardModel->GetObject());
    if (bundles && !needed.empty())
        bundles->RemoveReference(needed, Name());
    MainCamera::LetModelsLook(false);
}

void GUIPiece_Gift::MakeModel(Reward& reward)
{
    m_rewardModel = nullptr;
    GUIModel* model = reward.GetModel();
    if (!model) {
        Log::Error("Nothing to show for a present: ", reward.AnalyticsDescription());
        return;
    }
    m_rewardModel = model->InstantiateAt(*rewardModelNode);
    // Hidden it is shrunk to nothing, and couldn't be measured.
    rewardModelTransition->SnapShow();
    Bounds bounds = m_rewardModel->LocalBounds();
    rewardModelTransition->SnapHide();
    // A tall figure, or one that flies, would be cut off at the upper edge.
    float scale = std::min(rewardModelLargestHeight / std::max(bounds.max.y, 0.1f), 1.0f);
    m_rewardModel->GetTransform().SetScale(scale);
    m_rewardModel->SetEffectsEnabled(false);
    m_rewardModel->SetLookAtEnabled(false);
    m_rewardModel->SendEvents({rewardModelUnlockedEvent});
    if (rewardShadowScaleNode)
        rewardShadowScaleNode->SetScale(bounds.Size() * scale / 2);
}

void GUIPiece_Gift::Open(const QueuedGift& gift)
{
    GUIPiece::Show<GUIPiece_GameCoinCount>();
    MainCamera::LetModelsLook(true);
    if (!gift.transactionId.empty())
        SaveGameManager::RemovePendingReward(gift.transactionId);
    if (!gift.isAlreadyUnlocked)
        m_reward->GiveToPlayer(gift.transactionId);
    if (Ref<ChallengeManager> goals = ChallengeManager::Instance())
        goals->SetOpened(gift.transactionId);
    SaveGameManager::Save();

    rewardGiftTransition->SnapHide();
    if (Object* effect = GUIUtils::Instantiate(giftOpenEffect, giftEffectWidget))
        m_activeEffects.push_back(effect);
    reasonTransition->Hide();
    rewardModelTransition->Show();
    rewardDetailsTransition->Show();
    if (m_rewardModel) {
        m_rewardModel->SetEffectsEnabled(true);
        m_rewardModel->SetLookAtEnabled(true);
        m_rewardModel->SetInteger("idle", 2);
    }
    ShowDetails(*m_reward);
    m_hands.Begin();
}

void GUIPiece_Gift::ShowDetails(Reward& reward)
{
    for (Object* row :
         {rewardCoinsObject.Get(), rewardTokensObject.Get(), rewardBoosterObject.Get(), rewardMountObject.Get(),
          rewardMaxComboObject.Get(), rewardKeyObject.Get(), rewardItemObject.Get()})
        row->SetActive(false);
    auto describe = [this](const std::string& text) {
        rewardDescriptionLabel->GetObject().SetActive(!text.empty());
        rewardDescriptionLabel->SetText(text);
    };
    describe("");
    auto* coinCount = GUIPiece::Get<GUIPiece_GameCoinCount>();
    if (auto* coins = reward.As<Reward_Coins>()) {
        rewardCoinsObject->SetActive(true);
        rewardCoinCountLabel->SetText(Language::Number(coins->coins));
        // They may have been booked when the player's rank rose. He sees the count rise only now.
        if (coinCount) {
            coinCount->SetCoinCount(SaveGameManager::Coins() - coins->coins);
            coinCount->SetCoinCount(SaveGameManager::Coins());
        }
        if (auto* purse = GUIPiece::Get<GUIPiece_HubCoinCount>(); purse && purse->IsShowing())
            purse->ShowCoinIncrease(coins->coins);
    } else if (auto* tokens = reward.As<Reward_Tokens>()) {
        rewardTokensObject->SetActive(true);
        rewardTokenCountLabel->SetText(Language::Number(tokens->tokens));
        if (coinCount) {
            coinCount->SetTokenCount(SaveGameManager::Tokens() - tokens->tokens);
            coinCount->SetTokenCount(SaveGameManager::Tokens());
        }
    } else if (auto* booster = reward.As<Reward_Booster>()) {
        rewardBoosterObject->SetActive(true);
        rewardBoosterNameLabel->SetTerm(booster->boosterItem->displayName);
        rewardBoosterSprite->SetSpriteName(booster->boosterItem->iconName);
        rewardBoosterCountLabel->SetText(Concat("+", booster->boosterCount));
        describe(booster->boosterItem->Description());
    } else if (auto* mount = reward.As<MissionStartingMount>()) {
        rewardMountObject->SetActive(true);
        rewardMountTitleLabel->SetTerm(mount->selectTitle);
    } else if (reward.As<Reward_MaxCombo>()) {
        rewardMaxComboObject->SetActive(true);
        describe(GUIUtils::GetTermTranslation("HUB_GIFT_COMBO_TEXT"));
    } else if (auto* key = reward.As<Reward_Key>()) {
        rewardKeyObject->SetActive(true);
        rewardKeyTitleLabel->SetText(key->title);
    } else if (auto* item = reward.As<Reward_Item>()) {
        rewardItemObject->SetActive(true);
        rewardItemNameLabel->SetTerm(item->item->displayName);
        describe(item->item->Description());
        rewardItemSelectObject->SetActive(true);
        rewardItemSelectedObject->SetActive(false);
    }
}

void GUIPiece_Gift::OnUpdate()
{
    GUICustomInput::PressSelected(Actions::JumpKey);
    bool hasEffects = std::any_of(m_activeEffects.begin(), m_activeEffects.end(), [](const auto& one) { return one; });
    if (!m_isShowingGift && !hasEffects)
        Hide();
}

void GUIPiece_Gift::OnDisabled()
{
    if (!std::exchange(m_isShowingGift, false))
        return;
    m_queuedGifts.clear();
    if (m_rewardModel)
        Destroy(&m_rewardModel->GetObject());
    if (Ref<BundleManager> bundles = BundleManager::Instance(); bundles && m_reward)
        bundles->RemoveReference(m_reward->Bundles(), Name());
    FinishedShowingGifts.Raise();
}

} // namespace vantrel
