#include "player/Player_Piledrive.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Time.h"
#include "presentation/audio/VOSource.h"

namespace vantrel {

FIELDS(Player_Piledrive::GetUpSettings, playerPrefab, getUpOnIgnite, recoverDelay, recoverKickForwardSpeed,
       recoverKickUpSpeed, delayDecayPerTap, delayBetweenTaps, animationDuration, tapAnimBoolDuration)
FIELDS(Player_Piledrive::MaterialEffects, material, getUpEffect, tapEffect)
FIELDS(Player_Piledrive, getUpSettings, materialEffects)

void Player_Piledrive::OnEnabled()
{
    Super::OnEnabled();
    m_hasPlayedInitialVO = false;
    m_recoverTimer = getUpSettings.recoverDelay;
    m_recoverTimerOnTap = getUpSettings.recoverDelay;
    m_tapping = false;
    m_getUpAnimationTimer = 0;
    m_tapAnimationTimer = 0;
}

// A running time is never shortened to nothing: the step in which the hero gets up would be passed over.
void Player_Piledrive::AddRecoveryTime(float duration)
{
    if (m_recoverTimer > 0)
        m_recoverTimer = std::max(m_recoverTimer + duration, Time::FixedStep / 2);
}

void Player_Piledrive::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    if (!std::exchange(m_hasPlayedInitialVO, true))
        SendVOEvent(VOEvent::Piledrive);
    if (m_getUpAnimationTimer > 0) {
        m_getUpAnimationTimer -= Time::FixedStep;
        if (m_getUpAnimationTimer <= 0)
            FinishGettingUp(Level::None);
    } else if (m_recoverTimer > 0) {
        m_recoverTimer -= Time::FixedStep;
        if (m_recoverTimer <= 0)
            GetUp();
    }
    if (m_tapAnimationTimer > 0) {
        m_tapAnimationTimer = std::max(0.0f, m_tapAnimationTimer - Time::FixedStep);
        if (m_tapAnimationTimer == 0)
            SetModelBool("piledrive_tap", false);
    }
}

void Player_Piledrive::SpawnEffect(Ref<Object> MaterialEffects::*effect) const
{
    for (const MaterialEffects& effects : materialEffects)
        if (effects.material == m_piledriveMaterial) {
            Pool::Spawn((effects.*effect).Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
            return;
        }
}

void Player_Piledrive::SetLiftInput(float liftInput)
{
    if (m_getUpAnimationTimer > 0)
        return;
    bool wasTapping = std::exchange(m_tapping, liftInput == 1);
    if (!m_tapping || wasTapping || m_recoverTimerOnTap - m_recoverTimer < getUpSettings.delayBetweenTaps)
        return;
    SendVOEvent(VOEvent::PiledriveTap);
    m_tapAnimationTimer = getUpSettings.tapAnimBoolDuration;
    SetModelBool("piledrive_tap", true);
    SpawnEffect(&MaterialEffects::tapEffect);
    m_recoverTimer -= getUpSettings.delayDecayPerTap;
    m_recoverTimerOnTap = m_recoverTimer;
    if (m_recoverTimer <= 0)
        GetUp();
}

void Player_Piledrive::GetUp()
{
    SetModelBool("piledrive", false);
    SpawnEffect(&MaterialEffects::getUpEffect);
    m_tapAnimationTimer = 0;
    m_getUpAnimationTimer = std::max(getUpSettings.animationDuration, Time::FixedStep / 2);
}

void Player_Piledrive::FinishGettingUp(Level ignitionLevel)
{
    Player* risen = GetUpAs(getUpSettings.playerPrefab, getUpSettings.recoverKickForwardSpeed,
                            getUpSettings.recoverKickUpSpeed, {}, ignitionLevel);
    if (!risen)
        return;
    risen->SendVOEvent(VOEvent::PiledriveRecover);
    PlayerPiledriveGetUp.Raise(*this, *risen);
}

bool Player_Piledrive::Ignite(Level minIgnitionLevel)
{
    if (getUpSettings.getUpOnIgnite)
        FinishGettingUp(minIgnitionLevel);
    return getUpSettings.getUpOnIgnite;
}

} // namespace vantrel
