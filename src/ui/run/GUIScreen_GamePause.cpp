#include "ui/run/GUIScreen_GamePause.h"

#include "core/AdManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/object/App.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "net/SpeechBag.h"
#include "platform/Device.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TokenRestart.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

FIELDS(GUIScreen_GamePause, homeButton, restartButton, tokenRestartButton, resumeButton, photoButton, musicButton,
       sfxButton, tokenRestartCostLabel, tokenRestartFreeObject, tokenRestartClickedSound, distanceTransition,
       distanceLabel, distanceUnitsLabel, metreText, metresText, pausedByLabel, resumeDuration, speechOnBored)

std::array<GUIButton*, 7> GUIScreen_GamePause::Buttons() const
{
    return {homeButton, restartButton, tokenRestartButton, resumeButton, photoButton, musicButton, sfxButton};
}

static bool HaveOthersPaused()
{
    if (!Mission::Instance()->IsMultiplayer())
        return false;
    const ClientBlackboard& match = *NetClient::Instance()->GetClientBlackboard();
    return match.IsPaused() && match.PausePlayerUID() != match.GetLocalPlayer().uid;
}

void GUIScreen_GamePause::OnOpening()
{
    constexpr double SecondsToSee = 1.2;
    Super::OnOpening();
    m_timeStop.Hold();
    // In a pause that another player of the match has begun, the first presses were meant for the ride.
    bool isByOthers = HaveOthersPaused();
    m_hands.Begin(isByOthers ? SecondsToSee : 0, isByOthers ? HandsAtRest::Rest : 0);
    SoundManager::SetMusicLowpass(Name(), true, true);
    // Only the others complain: the one who has paused says why.
    if (speechOnBored && isByOthers)
        speechOnBored->Speak(BlackboardPlayer::INVALID_UID);
    if (NetClient* client = NetClient::Instance())
        Listen(client->BlackboardUpdated, &GUIScreen_GamePause::OnClientBlackboardUpdated);
    if (SoundManager* sounds = SoundManager::Instance()) {
        musicButton->SetSelected(sounds->MusicEnabled());
        sfxButton->SetSelected(sounds->SFXEnabled());
    }
    // Tokens of this ride may pay for the next one.
    Mission::Instance()->CommitCoinsAndTokens();
    ShowRestart();
    ShowWhoPaused();
    const Mission& mission = *Mission::Instance();
    if (auto* transition = photoButton->GetComponent<GUITransition>())
        transition->SetVisible(mission.AllowPhotos());
    if (auto* photo = GUIScreen::Get<GUIScreen_GamePhoto>())
        photo->touchInteraction->Reset();
    if (mission.As<Mission_Escape>())
        ShowDistance(std::max(0, mission.CurrentDistance()));
    // A player who leaves the game here has lost nothing.
    if (SaveGameManager::IsLoaded())
        SaveGameManager::Save();
    if (mission.As<Mission_Singleplayer>())
        AdManager::CacheAd("interstitial_restart", AdType::ForcedInterstitial);
}

bool GUIScreen_GamePause::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                             CameraTarget& currentTarget)
{
    auto* photo = GUIScreen::Get<GUIScreen_GamePhoto>();
    return photo && photo->UpdateCameraTarget(deltaTime, elapsedTime, initialTarget, currentTarget);
}

void GUIScreen_GamePause::ShowRestart()
{
    const Mission& mission = *Mission::Instance();
    bool costsTokens = mission.tokensToPlay > 0;
    restartButton->GetObject().SetActive(mission.AllowRestart() && !costsTokens);
    tokenRestartButton->GetObject().SetActive(mission.AllowRestart() && costsTokens);
    if (costsTokens)
        TokenRestart::ShowCost(*tokenRestartButton, *tokenRestartCostLabel, *tokenRestartFreeObject);
}

void GUIScreen_GamePause::ShowWhoPaused()
{
    pausedByLabel->SetText("");
    if (!Mission::Instance()->IsMultiplayer())
        return;
    const ClientBlackboard& match = *NetClient::Instance()->GetClientBlackboard();
    if (!match.IsPaused())
        return;
    std::string name = match.GetPausePlayerName();
    // The host is told that the match ends if he goes home. Without a name the one who had paused has left.
    const char* term = name.empty()                         ? "MP_PAUSED_AND_LEFT"
                       : NetServer::Instance()->IsHosting() ? "MP_PAUSED_BY_HOST"
                                                            : "MP_PAUSED_BY";
    pausedByLabel->SetText(Language::Translate(term, name));
}

void GUIScreen_GamePause::ShowDistance(int distance)
{
    distanceLabel->SetText(Language::Number(distance));
    distanceUnitsLabel->SetTerm(distance == 1 ? metreText : metresText);
    // Shown first: in mirrored rides the labels turn around only then, and the units are placed by that.
    distanceTransition->Show();
    PlaceUnits(*distanceLabel, *distanceUnitsLabel);
}

void GUIScreen_GamePause::OnOpened()
{
    Super::OnOpened();
    App::SetTargetFrameRate(App::CalmFrameRate);
    // The player may stay away for hours.
    platform::Device::AllowScreenSleep(true);
    for (GUIButton* button : Buttons())
        Listen(button->Clicked, &GUIScreen_GamePause::OnButtonClick);
}

void GUIScreen_GamePause::OnUpdate()
{
    m_hands.Update();
    if (Controls::WentDown(Actions::Pause))
        GUIScreenManager::OnBack();
    else if (!GUIScreenManager::IsBlocked())
        GUICustomInput::PressSelected(Actions::JumpKey);
}

float GUIScreen_GamePause::ClosingDuration(const GUIScreen* next) const
{
    return next && next == GUIScreen::Get<GUIScreen_Game>() ? resumeDuration : Super::ClosingDuration(next);
}

void GUIScreen_GamePause::OnClosing()
{
    Super::OnClosing();
    App::SetTargetFrameRate(0);
    platform::Device::AllowScreenSleep(!Mission::Instance()->IsRunning());
    SoundManager::SetMusicLowpass(Name(), false);
    if (speechOnBored)
        speechOnBored->CancelSpeak();
    if (NetClient* client = NetClient::Instance())
        Unlisten(client->BlackboardUpdated, &GUIScreen_GamePause::OnClientBlackboardUpdated);
    for (GUIButton* button : Buttons())
        Unlisten(button->Clicked, &GUIScreen_GamePause::OnButtonClick);
}

// Anybody may end the pause of a match. While screens still change, the mission closes this one later.
void GUIScreen_GamePause::OnClientBlackboardUpdated(ClientBlackboard& match)
{
    ShowWhoPaused();
    if (match.ScreenState() == BlackboardScreenState::Game && !GUIScreenManager::IsBlocked())
        GUIScreenManager::PopScreen();
}

// Only now, so that the game stands still until the menu is gone.
void GUIScreen_GamePause::OnClosed()
{
    Super::OnClosed();
    m_timeStop.Release();
}

bool GUIScreen_GamePause::OnBack()
{
    Mission::Instance()->Resume();
    return true;
}

void GUIScreen_GamePause::OnButtonClick(GUIButton& button)
{
    Mission& mission = *Mission::Instance();
    if ((&button == homeButton || &button == resumeButton) && !m_hands.MaySpend())
        return;
    if (&button == homeButton)
        mission.Abort();
    else if (&button == restartButton)
        mission.Restart();
    else if (&button == tokenRestartButton && TokenRestart::Pay(tokenRestartClickedSound))
        mission.Restart();
    else if (&button == resumeButton)
        mission.Resume();
    else if (&button == photoButton && TrickShotManager::Instance())
        TrickShotManager::Instance()->TakePauseTrickShot();
    else if (&button == musicButton)
        SoundManager::Instance()->SetMusicEnabled(button.IsSelected());
    else if (&button == sfxButton)
        SoundManager::Instance()->SetSFXEnabled(button.IsSelected());
}

} // namespace vantrel
