#include "ui/front/GUIScreen_Rating.h"

#include "core/AppInfo.h"
#include "engine/content/Fields.h"
#include "engine/system/Preferences.h"
#include "missions/Mission.h"
#include "platform/Device.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_Rating, defaultContainer, okayButton, notNowButton, googlePlayContainer, okayButton2, notNowButton2,
       storePageAddress)

std::string GUIScreen_Rating::LastRatedVersionKey() { return LastRatedVersionKeyBase + AppInfo::StoreName(); }

bool GUIScreen_Rating::ShouldShow()
{
    auto* screen = GUIScreen::Get<GUIScreen_Rating>();
    return screen && !PlatformUtils::IsAndroidTV() && SaveGameManager::GetString(LastRatedVersionKey()).empty() &&
           !screen->storePageAddress.empty() && RankManager::AllowAppRating() &&
           *Mission::RunsSinceLaunch >= MinRunsSinceLaunch &&
           *Mission::RunDurationSinceLaunch >= MinRunDurationSinceLaunch &&
           Preferences::GetInt(RunsUntilNextRating) <= 0;
}

void GUIScreen_Rating::Show()
{
    GUIScreenManager::SetScreens({GUIScreen::Get<GUIScreen_Rating>(), GUIScreen::Get<GUIScreen_Title>()});
}

void GUIScreen_Rating::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Mission::MissionStarted, &GUIScreen_Rating::OnMissionStarted);
    for (GUIButton* button : {okayButton.Get(), notNowButton.Get(), okayButton2.Get(), notNowButton2.Get()})
        ListenForLife(button->Clicked, &GUIScreen_Rating::OnButtonClicked);
}

void GUIScreen_Rating::OnMissionStarted(Mission&)
{
    if (int runs = Preferences::GetInt(RunsUntilNextRating); runs > 0)
        Preferences::SetInt(RunsUntilNextRating, runs - 1);
}

void GUIScreen_Rating::OnOpening()
{
    Super::OnOpening();
    defaultContainer->SetActive(false);
    googlePlayContainer->SetActive(true);
}

void GUIScreen_Rating::OnButtonClicked(GUIButton& button)
{
    if (&button == okayButton || &button == okayButton2) {
        platform::Device::OpenWebAddress(storePageAddress);
        RememberRating();
    } else {
        Preferences::SetInt(RunsUntilNextRating, MinRunsSinceLastRating);
    }
    Close();
}

bool GUIScreen_Rating::OnBack()
{
    RememberRating();
    Close();
    return true;
}

void GUIScreen_Rating::RememberRating()
{
    SaveGameManager::SetString(LastRatedVersionKey(), AppInfo::Version());
    SaveGameManager::Save();
}

void GUIScreen_Rating::Close()
{
    Title::Show(false);
    GUIScreenManager::PopScreen();
}

} // namespace vantrel
