#include "ui/net/GUIPiece_GamePowerup.h"

#include "core/AppInfo.h"
#include "core/DataUtils.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/tween/Tween.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "threats/Collectable.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIPiece_GamePowerup, cycleCountMin, cycleCountMax, cycleStepDuration, tweenDuration, transition, pivot,
       powerupIcon, targetIndicator, showTargetIndicatorDuration, gamepadButtonTransition, gamepadButtonSprite,
       spriteNameAndroidTV, powerupButton, uiAnimSprite, uiPickupEffect, uiLandedEffect, audioSourceSettings,
       rouletteActiveSound, rouletteEndSound)

std::string GUIPiece_GamePowerup::FindFault() const
{
    return cycleStepDuration > 0 ? "" : "cycleStepDuration: expected more than 0 seconds";
}

void GUIPiece_GamePowerup::OnCreated()
{
    Super::OnCreated();
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    InitGamepadIcon();
    ListenForLife(Collectable_RandomPowerup::Collected,
                  [this](Collectable_RandomPowerup& crate) { OnPickUpPowerup(&crate.GetObject()); });
    // While screens change no button answers. This one does, as the match may already go on beneath: a powerup can be
    // fired as soon as all ride.
    ListenForLife(powerupButton->GetObject().AddComponent<GUIDragProxy>().Pressed, [this](bool isPressed) {
        if (isPressed && GUIScreenManager::IsBlocked())
            UsePowerup();
    });
    ListenForLife(m_powerupState.StateEntered, &GUIPiece_GamePowerup::OnStateEntered);
    ListenForLife(m_powerupState.StateUpdated, &GUIPiece_GamePowerup::OnStateUpdated);
    Reset();
}

void GUIPiece_GamePowerup::InitGamepadIcon()
{
    if (PlatformUtils::IsAndroidTV())
        gamepadButtonSprite->SetSpriteName(spriteNameAndroidTV);
}

void GUIPiece_GamePowerup::Reset()
{
    transition->SnapHide();
    gamepadButtonTransition->SnapHide();
    StopFlight();
    m_cycleTimer = m_cycleStepTimer = 0;
    m_powerupState.SetState(PowerupState::Empty, true);
}

void GUIPiece_GamePowerup::OnShowing()
{
    Super::OnShowing();
    Listen(powerupButton->Clicked, &GUIPiece_GamePowerup::OnButtonClicked);
    // A player whose hero was caught holds nothing any more.
    if (!PlayerManager::LivingPlayer())
        Reset();
    PowerupState state = CurrentState();
    transition->SetVisible(state != PowerupState::Empty && state != PowerupState::Used);
    if (state == PowerupState::Selected)
        ShowGamepadTransition(true);
    else
        gamepadButtonTransition->SnapHide();
}

void GUIPiece_GamePowerup::OnHiding()
{
    Super::OnHiding();
    m_audio->Stop();
    StopFlight();
    Unlisten(powerupButton->Clicked, &GUIPiece_GamePowerup::OnButtonClicked);
}

void GUIPiece_GamePowerup::ShowGamepadTransition(bool snap)
{
    if (PlatformUtils::IsAndroidTV())
        gamepadButtonTransition->SetVisible(true, snap);
}

void GUIPiece_GamePowerup::OnPickUpPowerup(Object* powerupObject)
{
    if (!powerupObject) {
        m_powerupState.SetState(PowerupState::Tweening);
        return OnLanded();
    }
    if (m_currentPowerup || !PlayerManager::LivingPlayer())
        return;
    StopFlight();
    Transform& icon = uiAnimSprite->GetTransform();
    icon.SetPosition(GUIUtils::WorldToLocalPosition(powerupObject->WorldPosition(), GetTransform()));
    icon.SetScale({0.2f, 0.2f, 1});
    uiAnimSprite->GetObject().SetActive(true);
    Tween::WorldPosition(icon, pivot->WorldPosition(), tweenDuration)
        .SetEase(Ease::QuadIn)
        .OnDone(this, &GUIPiece_GamePowerup::OnLanded);
    Tween::Scale(icon, Vec3::One, tweenDuration / 2);
    GUIUtils::Spawn(uiPickupEffect, uiAnimSprite);
    m_powerupState.SetState(PowerupState::Tweening, true);
}

void GUIPiece_GamePowerup::StopFlight()
{
    Tween::KillAll(uiAnimSprite->GetTransform());
    uiAnimSprite->GetObject().SetActive(false);
}

void GUIPiece_GamePowerup::OnLanded()
{
    uiAnimSprite->GetObject().SetActive(false);
    if (CurrentState() == PowerupState::Tweening)
        m_powerupState.SetState(PowerupState::Cycling);
    GUIUtils::Spawn(uiLandedEffect, powerupIcon);
}

void GUIPiece_GamePowerup::OnStateEntered(PowerupState state)
{
    switch (state) {
    case PowerupState::Tweening:
        transition->Show();
        HoldButtonDown(true);
        SetPowerup(nullptr);
        m_audio->Stop();
        return;
    case PowerupState::Cycling: return BeginCycling();
    case PowerupState::Selected: return Hold();
    case PowerupState::Empty:
    case PowerupState::Used:
        SetPowerup(nullptr);
        m_audio->Stop();
        return;
    }
    Log::Warning("Unknown state ", state);
}

void GUIPiece_GamePowerup::OnStateUpdated(PowerupState state, float realTime, float)
{
    if (state == PowerupState::Tweening && realTime >= tweenDuration)
        m_powerupState.SetState(PowerupState::Cycling);
    else if (state == PowerupState::Cycling)
        UpdateCycling();
}

void GUIPiece_GamePowerup::BeginCycling()
{
    HoldButtonDown(true);
    m_cycleTimer = cycleStepDuration * float(Random::Range(cycleCountMin, cycleCountMax));
    m_cycleStepTimer = 0;
    m_randomPowerupJukebox = PowerupManager::Instance()->PowerupList();
    ListUtils::Shuffle(m_randomPowerupJukebox);
    PlaySound(rouletteActiveSound, true);
    // The first picture at once: the effect of the landing is laid on it.
    UpdateCycling();
}

void GUIPiece_GamePowerup::UpdateCycling()
{
    m_cycleTimer = std::max(m_cycleTimer - Time::Delta(), 0.0f);
    if (m_cycleTimer <= 0 || m_randomPowerupJukebox.empty())
        return m_powerupState.SetState(m_currentPowerup ? PowerupState::Selected : PowerupState::Empty);
    m_cycleStepTimer -= Time::Delta();
    if (m_cycleStepTimer > 0)
        return;
    m_cycleStepTimer += cycleStepDuration;
    SetPowerup(m_randomPowerupJukebox.front());
    std::rotate(m_randomPowerupJukebox.begin(), m_randomPowerupJukebox.begin() + 1, m_randomPowerupJukebox.end());
}

void GUIPiece_GamePowerup::Hold()
{
    PowerupManager::Instance()->ClientPickUpPowerup(*m_currentPowerup);
    HoldButtonDown(false);
    ShowGamepadTransition(false);
    if (m_currentPowerup->target == PowerupTarget::SingleOther)
        ShowTargetIndicator();
    else
        ClearTargetIndicator();
    PlaySound(rouletteEndSound, false);
}

void GUIPiece_GamePowerup::HoldButtonDown(bool isDown)
{
    powerupButton->toggleMode = isDown ? GUIButton::ToggleMode::StickyToggle : GUIButton::ToggleMode::None;
    powerupButton->SetCurrentState(isDown ? GUIButton::State::Selected : GUIButton::State::Normal);
}

void GUIPiece_GamePowerup::SetPowerup(Powerup* powerup)
{
    m_currentPowerup = powerup;
    powerupIcon->SetSpriteName(powerup ? powerup->iconName : "");
    ClearTargetIndicator();
}

void GUIPiece_GamePowerup::ShowTargetIndicator()
{
    ClearTargetIndicator();
    targetIndicator->GetObject().SetActive(true);
    targetIndicator->SetAlpha(0);
    targetIndicator->GetTransform().SetScale(Vec3::One * 0.01f);
    Tween::Scale(targetIndicator->GetTransform(), Vec3::One, showTargetIndicatorDuration).SetEase(Ease::BackOut);
    Tween::Value(*targetIndicator, &Widget::Alpha, &Widget::SetAlpha, 1, showTargetIndicatorDuration / 2);
}

void GUIPiece_GamePowerup::ClearTargetIndicator()
{
    Tween::KillAll(*targetIndicator);
    Tween::KillAll(targetIndicator->GetTransform());
    targetIndicator->GetObject().SetActive(false);
}

void GUIPiece_GamePowerup::PlaySound(const Ref<Sound>& sound, bool loops)
{
    m_audio->Stop();
    if (!sound || !sound->clip)
        return;
    // The sound plays to its end, even if the player fires at once what he has won.
    if (!loops)
        return m_audio->PlayOneShot(sound->clip);
    m_audio->clip = sound->clip;
    m_audio->loops = true;
    m_audio->Play();
}

void GUIPiece_GamePowerup::UsePowerup()
{
    const ClientBlackboard& match = *NetClient::Instance()->GetClientBlackboard();
    if (CurrentState() != PowerupState::Selected || match.ScreenState() != BlackboardScreenState::Game)
        return;
    // The dead have none any more, as the host knows.
    if (Player::Instance() && !match.IsPlayerDead(BlackboardPlayer::INVALID_UID))
        PowerupManager::Instance()->ClientUsePowerup(*m_currentPowerup);
    transition->Hide();
    gamepadButtonTransition->Hide();
    m_powerupState.SetState(PowerupState::Used);
}

} // namespace vantrel
