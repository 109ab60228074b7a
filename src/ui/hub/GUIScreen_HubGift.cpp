#include "ui/hub/GUIScreen_HubGift.h"

#include "core/AdManager.h"
#include "core/Debug.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "missions/GiftManager.h"
#include "save/LedgerRecords.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/Comment.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/HubCounters.h"
#include "ui/run/GUIScreen_Rank.h"

namespace vantrel {

FIELDS(GUIScreen_HubGift, adPromptTransition, watchVideoButton, playGameButton, buttonBaseNode, buttonOffset, window,
       windowBaseHeight, windowButtonHeightOffset, backButtonTransition, promptComments)

void GUIScreen_HubGift::OnCreated()
{
    Super::OnCreated();
    ListenForLife(watchVideoButton->Clicked, &GUIScreen_HubGift::OnButtonClicked);
    ListenForLife(playGameButton->Clicked, &GUIScreen_HubGift::OnButtonClicked);
}

bool GUIScreen_HubGift::HasPendingRewards()
{
    return SaveGameManager::IsLoaded() && SaveGameManager::HasPendingRewards();
}

void GUIScreen_HubGift::ShowPendingRewards()
{
    if (GUIScreenManager::IsBlocked())
        Log::Error("Tried to show pending account rewards when screens are blocked");
    else if (auto* screen = GUIScreen::Get<GUIScreen_HubGift>(); screen && HasPendingRewards())
        screen->OpenWithPendingRewards();
}

void GUIScreen_HubGift::OpenWithPendingRewards()
{
    m_pendingRewards.clear();
    for (const SaveGamePendingReward& pending : std::vector(SaveGameManager::GetPendingRewards())) {
        if (Reward* reward = GiftManager::Instance()->FindReward(pending.itemName, pending.itemCount)) {
            m_pendingRewards.push_back({reward, pending.transactionId, pending.reason});
        } else {
            Log::Error("Could not generate reward - ", pending.transactionId, ", ", pending.itemName);
            SaveGameManager::RemovePendingReward(pending.transactionId);
        }
    }
    if (!m_pendingRewards.empty())
        GUIScreen_HubScreenTransition::TransitionTo(this, "shop");
}

void GUIScreen_HubGift::SetFreeReward(Reward& reward, const std::string& transactionId)
{
    m_freeReward = &reward;
    m_freeRewardTransactionId = transactionId;
    GiftManager::Instance()->PromiseReward(reward, transactionId, "");
}

// Only above the rank screen: otherwise the camera stays with the screens below.
bool GUIScreen_HubGift::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                           CameraTarget& currentTarget)
{
    return GUIScreenManager::IsScreenInStack(GUIScreen::Get<GUIScreen_Rank>()) &&
           Super::UpdateCameraTarget(deltaTime, elapsedTime, initialTarget, currentTarget);
}

void GUIScreen_HubGift::OnOpening()
{
    Super::OnOpening();
    m_hasFinishedGifting = false;
    GiftManager& gifts = *GiftManager::Instance();
    if (m_freeReward)
        gifts.ClaimReward(*m_freeReward, m_freeRewardTransactionId, "", {this, &GUIScreen_HubGift::OnFinishedGifting});
    else if (!m_pendingRewards.empty())
        gifts.ClaimPendingRewards(m_pendingRewards, {this, &GUIScreen_HubGift::OnFinishedGifting});
    else
        StartRoutine(DoShowPrompt());
}

void GUIScreen_HubGift::OnOpened()
{
    Super::OnOpened();
    if (adPromptTransition->IsShowing() && promptComments)
        promptComments->Speak();
}

Routine GUIScreen_HubGift::DoShowPrompt()
{
    Debug::Log("HubGift DoShowPrompt");
    if (!m_skipPrompt) {
        adPromptTransition->Show();
        backButtonTransition->Show();
        LayOutPrompt();
        m_selectedAdButton = nullptr;
        co_await WaitUntil([this] { return m_selectedAdButton; });
        adPromptTransition->Hide();
        backButtonTransition->Hide();
        co_await WaitForSeconds(0.5f);
    }
    GiftManager::Instance()->ShowAdForGift(m_zoneId,
                                           m_selectedAdButton == watchVideoButton ? AdType::Video : AdType::Playable,
                                           {this, &GUIScreen_HubGift::OnFinishedGifting});
}

void GUIScreen_HubGift::LayOutPrompt()
{
    bool canWatch = AdManager::CanShowAd(m_zoneId, AdType::Video);
    bool canPlay = AdManager::CanShowAd(m_zoneId, AdType::Playable);
    float offset = canWatch && canPlay ? float(buttonOffset) : 0;
    Vec3 place = buttonBaseNode->WorldPosition();
    watchVideoButton->GetTransform().SetWorldPosition(place);
    playGameButton->GetTransform().SetWorldPosition(place);
    playGameButton->GetTransform().SetPosition(playGameButton->GetTransform().Position() + Vec3{0, offset, 0});
    watchVideoButton->GetObject().SetActive(canWatch);
    playGameButton->GetObject().SetActive(canPlay);
    window->SetHeight(windowBaseHeight + (canWatch && canPlay ? windowButtonHeightOffset : 0));
}

void GUIScreen_HubGift::OnFinishedGifting(bool success)
{
    Debug::Log("HubGift OnFinishedGifting: ", success ? "True" : "False");
    m_hasFinishedGifting = true;
    m_pendingRewards.clear();
}

void GUIScreen_HubGift::OnUpdate()
{
    if (m_hasFinishedGifting && !IsTransitioning() && !GUIScreenManager::IsBlocked())
        GUIScreenManager::PopScreen();
}

bool GUIScreen_HubGift::OnBack() { return backButtonTransition->IsShowing() && GUIScreenManager::PopScreen(); }

void GUIScreen_HubGift::OnClosing()
{
    Super::OnClosing();
    GUIPiece::Hide<GUIPiece_HubCoinCount>();
    m_skipPrompt = false;
    m_zoneId.clear();
    m_freeReward = nullptr;
    StopRoutines();
}

} // namespace vantrel
