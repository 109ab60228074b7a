#include "ui/front/GUITitleNotification.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "missions/GiftManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "scoring/RankManager.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubNews.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubSettings.h"

namespace vantrel {

FIELDS(GUITitleNotification, transition, button, subScreen, subScreenBackgroundName)
FIELDS(GUITitleNotification_Gift, minRankToShow, zoneId)
FIELDS(GUITitleNotification_Mission, itemSprite, newObject, discountedObject)
FIELDS(GUITitleNotification_News, newsCountLabel)
FIELDS(GUITitleNotification_Online, minRankToShow, sprite)

void GUITitleNotification::OnCreated()
{
    ListenForLife(button->Clicked, [this](GUIButton&) {
        OnButtonClicked();
        GUIScreen* next = subScreen ? GUIScreen::Find(subScreen->Name()) : nullptr;
        if (next && !GUIScreen_Hub::TransitionFromTitle(next, subScreenBackgroundName))
            GUIScreen_HubScreenTransition::TransitionTo(next, subScreenBackgroundName, HubReturn::ToHere);
    });
}

void GUITitleNotification::Show(Vec3 localPosition)
{
    GetTransform().SetPosition(localPosition);
    if (std::exchange(m_isShowing, true))
        return;
    transition->Show();
    OnShow();
}

void GUITitleNotification::Hide()
{
    if (std::exchange(m_isShowing, false))
        transition->Hide();
}

bool GUITitleNotification_Gift::ShouldShow()
{
    GiftManager* gifts = GiftManager::Instance();
    return RankManager::Rank() >= minRankToShow && gifts && gifts->IsGiftAdAvailable(zoneId);
}

void GUITitleNotification_Gift::OnButtonClicked()
{
    auto* gift = GUIScreen::Get<GUIScreen_HubGift>();
    if (!gift)
        return;
    gift->SetZoneId(zoneId);
    GUIScreen_HubScreenTransition::TransitionTo(gift, "gift", HubReturn::ToHere);
}

bool GUITitleNotification_Mission::ShouldShow()
{
    MissionManager* missions = MissionManager::Instance();
    m_mission = missions ? missions->NextDiscountedOrNewMission() : nullptr;
    return m_mission;
}

void GUITitleNotification_Mission::OnShow()
{
    if (!m_mission) {
        Log::Error("No new mission to show");
        transition->Hide();
        return;
    }
    itemSprite->SetSpriteName(m_mission->iconName);
    discountedObject->SetActive(m_mission->IsDiscounted());
    newObject->SetActive(!m_mission->IsDiscounted());
}

void GUITitleNotification_Mission::OnButtonClicked() { GUIScreen_HubMainMissions::OpenAt(m_mission); }

void GUITitleNotification_News::OnCreated()
{
    Super::OnCreated();
    // The player may have read some on another computer.
    ListenForLife(SaveGameManager::Synchronised, [this] {
        if (ShouldShow())
            OnShow();
    });
}

bool GUITitleNotification_News::ShouldShow() { return GUIScreen_HubNews::HasNewNews(); }
void GUITitleNotification_News::OnShow()
{
    newsCountLabel->SetText(Language::Number(GUIScreen_HubNews::NewNewsCount()));
}

bool GUITitleNotification_Online::ShouldShow()
{
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    return account && RankManager::Rank() >= minRankToShow &&
           Preferences::GetInt(HasClickedOnlineNotificationKey) == 0 && !account->IsAuthenticated();
}

void GUITitleNotification_Online::OnShow() { sprite->SetSpriteName(OnlineAccount::Instance()->iconName); }

void GUITitleNotification_Online::OnButtonClicked()
{
    auto* settings = GUIScreen::Get<GUIScreen_HubSettings>();
    if (!settings) {
        Log::Error("Unable to process notification click");
        return;
    }
    settings->SetCurrentTab(settings->onlineSettingsTab);
    Preferences::SetInt(HasClickedOnlineNotificationKey, 1);
}

} // namespace vantrel
