#include "ui/run/TrickShotManager.h"

#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Collectable.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/TrickShotPieces.h"

namespace vantrel {

FIELDS(TrickShotManager, collectableCategory, offeringDuration, timeEffectDuration)

static void SetTimeScale(float scale) { TimeScaleManager::SetTimeScale("game_trickshot", scale); }

bool TrickShotManager::DisableAutomaticPhotos() { return Collectable_TrickShot::AreDisabled(); }
void TrickShotManager::SetDisableAutomaticPhotos(bool disable) { Collectable_TrickShot::SetAreDisabled(disable); }

float TrickShotManager::StateTime() const { return float(Time::RealSinceStart() - m_stateBeginTime); }

void TrickShotManager::OnStarted()
{
    ListenForLife(Collectable::OnPlayerCollect, &TrickShotManager::OnPlayerCollect);
    ListenForLife(Player::TrickStarted,
                  [this](Player&, const Player::Trick& trick) { OnTrickStarted(trick.trickShotDelay); });
    ListenForLife(GUIScreen_GamePhoto::PhotoTaken, &TrickShotManager::OnPhotoTaken);
    ListenForLife(GUIScreen_GamePhoto::PhotoCancelled, &TrickShotManager::OnPhotoCancelled);
    ListenForLife(Mission::Stopped, &TrickShotManager::OnMissionStopped);
    if (auto* pause = GUIScreen::Get<GUIScreen_GamePause>())
        ListenForLife(pause->Opening, &TrickShotManager::OnPauseScreenOpening);
}

void TrickShotManager::OnPlayerCollect(Player& player, Collectable& collectable)
{
    // A hero who was caught, or whose player has left the run for a menu, may still roll on through a camera.
    bool isRiding = Mission::Instance() && Mission::Instance()->IsRunning() && !player.IsCaught();
    if (m_state != State::None || !isRiding ||
        (!collectableCategory.empty() && collectable.category != collectableCategory))
        return;
    m_isPauseTrickShot = false;
    m_hasPerformedTrick = false;
    SetState(State::Offering);
    Offered.Raise();
}

void TrickShotManager::OnTrickStarted(const FloatRange& trickShotDelay)
{
    if (m_state != State::Offering)
        return;
    SetState(State::WaitingForTrick);
    m_waitForTrickDuration = StateTime() + trickShotDelay.GetRandomValue();
}

void TrickShotManager::TakePhoto()
{
    SetTimeScale(0);
    SetState(State::Entering);
}

void TrickShotManager::TakePauseTrickShot()
{
    if (m_state != State::None) {
        Log::Error("Trick shot manager already in use: ", EnumName(m_state));
        return;
    }
    m_isPauseTrickShot = true;
    SetState(State::Photographing);
}

void TrickShotManager::OnFrame()
{
    const auto* screen = GUIScreen::Get<GUIScreen_GamePhoto>();
    if (m_mustClosePhotoScreen)
        ClosePhotoScreen();
    // Time goes on only when the run is seen again.
    if (m_state == State::Exiting && (m_mustClosePhotoScreen || (screen && screen->IsTransitioning())))
        m_stateBeginTime = Time::RealSinceStart();
    float progress = timeEffectDuration > 0 ? StateTime() / timeEffectDuration : 1;
    switch (m_state) {
    case State::Offering:
        if (StateTime() >= offeringDuration)
            TakePhoto();
        break;
    case State::WaitingForTrick:
        if (StateTime() >= m_waitForTrickDuration) {
            m_hasPerformedTrick = true;
            TakePhoto();
        }
        break;
    case State::Entering:
        SetTimeScale(std::max(0.0f, 1 - progress));
        if (progress >= 1)
            SetState(State::Photographing);
        break;
    case State::Exiting:
        if (m_isPauseTrickShot || progress >= 1)
            SetState(State::None);
        else
            SetTimeScale(progress);
        break;
    case State::None:
    case State::Photographing: break;
    }
    if (m_owesDeathScreen)
        OpenDeathScreen();
}

void TrickShotManager::SetState(State state)
{
    if (state == m_state)
        return;
    // Set first of all: whatever opens and closes here may ask for another state.
    State before = std::exchange(m_state, state);
    m_stateBeginTime = Time::RealSinceStart();
    if (before == State::Photographing)
        m_mustClosePhotoScreen = !ClosePhotoScreen();
    if (m_state != state)
        return;
    Ref<MainCamera> camera = MainCamera::Instance();
    auto* timer = GUIPiece::Get<GUIPiece_GameTrickShotTimer>();
    if (state == State::Photographing && !OpenPhotoScreen()) {
        Log::Warning("Aborted trick shot, could not push screen");
        SetState(State::None);
    } else if (state == State::Offering) {
        if (timer)
            timer->Show();
        if (camera)
            camera->SetEnableModelLookAt(true);
    } else if (state == State::None) {
        SetTimeScale(1);
        if (timer)
            timer->Hide();
        if (camera)
            camera->SetEnableModelLookAt(false);
    }
}

bool TrickShotManager::OpenPhotoScreen()
{
    auto* screen = GUIScreen::Get<GUIScreen_GamePhoto>();
    // A photo screen that is still to be closed is no use.
    if (!screen || m_mustClosePhotoScreen)
        return false;
    screen->SetIsAutomaticPhoto(!m_isPauseTrickShot);
    return GUIScreenManager::PushScreen(screen);
}

// False as long as the photo screen can't be closed.
bool TrickShotManager::ClosePhotoScreen()
{
    auto* screen = GUIScreen::Get<GUIScreen_GamePhoto>();
    if (!screen || !GUIScreenManager::IsScreenInStack(screen)) {
        m_mustClosePhotoScreen = false;
        return true;
    }
    if (GUIScreenManager::IsBlocked() || GUIScreenManager::CurrentScreen() != screen)
        return false;
    m_mustClosePhotoScreen = false;
    auto* deadScreen = GUIScreen::Get<GUIScreen_GameDead>();
    if (PlayerManager::LivingPlayer() || GUIScreenManager::IsScreenInStack(deadScreen))
        return GUIScreenManager::PopScreen();
    m_owesDeathScreen = false;
    return GUIScreenManager::PopAndPushScreen(deadScreen);
}

void TrickShotManager::OnPhotoTaken(int photoId)
{
    if (m_state != State::Photographing)
        return;
    SetState(State::Exiting);
    PhotoTaken.Raise(photoId, !m_isPauseTrickShot);
    if (!m_isPauseTrickShot && m_hasPerformedTrick)
        TrickShotTaken.Raise();
}

void TrickShotManager::OnPhotoCancelled()
{
    if (m_state == State::Photographing)
        SetState(State::Exiting);
}

// After a run the screens are the mission's business: the photo screen isn't closed from here.
void TrickShotManager::OnMissionStopped()
{
    m_owesDeathScreen = false;
    if (m_state == State::Photographing)
        m_state = State::Exiting;
    SetState(State::None);
    m_mustClosePhotoScreen = false;
}

bool TrickShotManager::TakeOverDeathScreen()
{
    return m_owesDeathScreen = m_state != State::None && m_state != State::Exiting;
}

void TrickShotManager::OpenDeathScreen()
{
    auto* screen = GUIScreen::Get<GUIScreen_GameDead>();
    const GUIScreen* game = GUIScreen::Get<GUIScreen_Game>();
    if (PlayerManager::LivingPlayer() || !screen || GUIScreenManager::IsScreenInStack(screen))
        m_owesDeathScreen = false;
    else if (m_state == State::None && !GUIScreenManager::IsBlocked() && GUIScreenManager::CurrentScreen() == game)
        m_owesDeathScreen = !GUIScreenManager::PushScreen(screen);
}

} // namespace vantrel
