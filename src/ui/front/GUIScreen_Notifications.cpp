#include "ui/front/GUIScreen_Notifications.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/Rewards.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/NotificationManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"

namespace vantrel {

FIELDS(GUIScreen_Notifications, okayButton, noThanksButton, rewardItemNames, fallbackReward)

bool GUIScreen_Notifications::ShouldShow()
{
    return RankManager::AllowGiftNotifications() && *Mission::RunsSinceLaunch >= MinRunsSinceLaunch &&
           SaveGameManager::GetProperty(HasShownKey) == 0 && !NotificationManager::AreNotificationsEnabled() &&
           // The present comes also where nobody could show a notice.
           (SaveGameManager::GetProperty(HasGivenGiftKey) == 0 || NotificationManager::CanEnableNotifications()) &&
           GUIScreen::Get<GUIScreen_Notifications>();
}

void GUIScreen_Notifications::Show()
{
    auto* screen = GUIScreen::Get<GUIScreen_Notifications>();
    if (SaveGameManager::GetProperty(HasGivenGiftKey) == 0)
        screen->GiveGift();
    else if (GUIScreenManager::SetScreens({screen, GUIScreen::Get<GUIScreen_Title>()}))
        SaveGameManager::SetProperty(HasShownKey, 1);
}

void GUIScreen_Notifications::GiveGift()
{
    std::vector<std::string> names = rewardItemNames;
    ListUtils::Shuffle(names);
    Reward* reward = fallbackReward;
    std::string transactionId = "notif_gift";
    for (const std::string& name : names) {
        const Item* item = ItemManager::Instance()->GetItem(name);
        if (!item || !item->IsAvailable() || item->Unlocked())
            continue;
        reward = GiftManager::Instance()->FindReward(name, 1);
        // Another computer may have given something else. Once both share an account the player keeps both.
        transactionId += "-" + name;
        break;
    }
    if (auto* gift = GUIScreen::Get<GUIScreen_HubGift>()) {
        // Saved together with the promise below, so that there is exactly one present.
        SaveGameManager::SetProperty(HasGivenGiftKey, 1);
        gift->SetFreeReward(*reward, transactionId);
        GUIScreen_HubScreenTransition::TransitionTo(gift, "gift", HubReturn::ToHere);
    }
}

void GUIScreen_Notifications::OnCreated()
{
    Super::OnCreated();
    for (GUIButton* button : {okayButton.Get(), noThanksButton.Get()})
        ListenForLife(button->Clicked, &GUIScreen_Notifications::OnButtonClicked);
}

void GUIScreen_Notifications::OnOpening()
{
    Super::OnOpening();
    m_shouldRequestAuth = false;
}

void GUIScreen_Notifications::OnButtonClicked(GUIButton& button)
{
    m_shouldRequestAuth = &button == okayButton;
    GUIScreenManager::PopScreen();
}

// The platform asks in a window of its own: not over this one.
void GUIScreen_Notifications::OnClosed()
{
    Super::OnClosed();
    if (std::exchange(m_shouldRequestAuth, false))
        NotificationManager::TryEnableNotifications();
}

} // namespace vantrel
