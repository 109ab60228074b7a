#include "player/Player_Tumble.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/contacts/InteractionTrigger.h"
#include "player/contacts/PlayerTrigger.h"
#include "player/effects/ActorEffects.h"
#include "presentation/audio/VOSource.h"

namespace vantrel {

FIELDS(Player_Tumble::TumbleSettings, initialTangentKickSpeed, initialKickTimeout, minTime, minSpeed)
FIELDS(Player_Tumble::GetUpSettings, playerPrefab, getUpOnIgnite, minSpeedOnGround, maxDelay, decayPerTap,
       delayBetweenTaps, kickForwardSpeed, kickUpSpeed, animationDuration)
FIELDS(Player_Tumble, tumbleSettings, getUpSettings)

void Player_Tumble::OnEnabled()
{
    Super::OnEnabled();
    m_initialKickGiven = false;
    m_initialKickTimer = tumbleSettings.initialKickTimeout;
    m_tumbleTimer = tumbleSettings.minTime;
    m_tapTimer = 0;
    m_tapping = false;
    m_getUpAnimationTimer = 0;
    m_getUpTimer = getUpSettings.maxDelay;
}

// A running time is never shortened to nothing: the step in which the hero gets up would be passed over. Where none
// runs, this may begin one.
void Player_Tumble::AddRecoveryTime(float duration)
{
    bool isCounting = m_getUpTimer > 0;
    m_getUpTimer += duration;
    if (isCounting)
        m_getUpTimer = std::max(m_getUpTimer, Time::FixedStep / 2);
}

void Player_Tumble::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    UpdateInitialKick();
    if (m_tapTimer > 0)
        m_tapTimer -= Time::FixedStep;
    if (m_getUpAnimationTimer > 0) {
        m_getUpAnimationTimer -= Time::FixedStep;
        if (m_getUpAnimationTimer <= 0)
            FinishGettingUp(Level::None);
        return;
    }
    UpdateTimers();
}

void Player_Tumble::UpdateInitialKick()
{
    if (m_initialKickGiven || m_initialKickTimer <= 0)
        return;
    Actor& actor = GetActor();
    if (!actor.OnGround()) {
        m_initialKickTimer -= Time::FixedStep;
        return;
    }
    actor.SetVelocity(actor.Velocity() + GeometryUtils::RotateRight(actor.LastGroundContactNormal()) *
                                             tumbleSettings.initialTangentKickSpeed);
    m_initialKickGiven = true;
}

void Player_Tumble::UpdateTimers()
{
    const Actor& actor = GetActor();
    float step = Time::FixedStep;
    if (actor.InWater()) {
        // In water the hero doesn't get up first.
        if (m_getUpTimer > 0 && (m_getUpTimer -= step) <= 0)
            FinishGettingUp(Level::None);
        return;
    }
    if (!actor.OnGround())
        return;
    float speed = actor.SettledSpeed();
    m_tumbleTimer = speed < tumbleSettings.minSpeed ? 0 : std::max(0.0f, m_tumbleTimer - step);
    if (m_getUpTimer > 0) {
        m_getUpTimer -= step;
        if (m_getUpTimer <= 0)
            GetUp();
    } else if (getUpSettings.minSpeedOnGround >= 0 && speed <= getUpSettings.minSpeedOnGround) {
        GetUp();
    }
}

void Player_Tumble::SetLiftInput(float liftInput)
{
    Super::SetLiftInput(liftInput);
    if (m_getUpAnimationTimer > 0)
        return;
    bool wasTapping = std::exchange(m_tapping, liftInput == 1);
    if (!m_tapping || wasTapping || m_tapTimer > 0 || m_getUpTimer <= 0)
        return;
    SendVOEvent(VOEvent::TumbleTap);
    // The hero pushes himself off, and the snow flies.
    if (ActorEffects* effects = GetActorEffects(); effects && GetActor().OnGround())
        effects->Jump();
    m_getUpTimer -= getUpSettings.decayPerTap;
    m_tapTimer = getUpSettings.delayBetweenTaps;
    if (m_getUpTimer <= 0)
        GetUp();
}

void Player_Tumble::GetUp()
{
    SetModelBool("tumble", false);
    // Without an animation the hero stands in the next step.
    m_getUpAnimationTimer = std::max(getUpSettings.animationDuration, Time::FixedStep / 2);
}

void Player_Tumble::FinishGettingUp(Level ignitionLevel)
{
    Player* risen = GetUpAs(getUpSettings.playerPrefab, getUpSettings.kickForwardSpeed, getUpSettings.kickUpSpeed,
                            GetActor().Velocity(), ignitionLevel);
    if (!risen)
        return;
    risen->SendVOEvent(VOEvent::TumbleRecover);
    OnPlayerGetUp.Raise(*this, *risen);
}

bool Player_Tumble::Ignite(Level minIgnitionLevel)
{
    if (getUpSettings.getUpOnIgnite)
        FinishGettingUp(minIgnitionLevel);
    return getUpSettings.getUpOnIgnite;
}

bool Player_Tumble::CanMount(InteractionTrigger& interactionTrigger, bool)
{
    return interactionTrigger.mountConfig.instantMount && Super::CanMount(interactionTrigger, false);
}

bool Player_Tumble::CanMount(PlayerSkierMountTrigger& mountTrigger, bool) { return mountTrigger.instantMount; }

} // namespace vantrel
