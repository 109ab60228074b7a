#include "player/Player_SecondChance.h"

#include "core/GeometryUtils.h"
#include "core/ParticleSystemUtils.h"
#include "core/PhysicsManager.h"
#include "core/TimeScaleManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/PlayerSounds.h"
#include "player/contacts/InteractionTrigger.h"
#include "player/contacts/PlayerTrigger.h"
#include "presentation/effects/FXTrail.h"

namespace vantrel {

FIELDS(Player_SecondChance, timeTransitionDuration, activationEffect, activeEffect, warnEffect, lifetime, warnAtTime,
       particleSystems, trailPrefab, targetHeightAboveGround, targetHeightAboveGroundLiftInput, heightLookAheadDistance,
       heightLookAheadRays, heightSpringConstant, heightDampingConstant, maxSpringAccel, collisionLookaheadSec,
       minForwardSpeed, maxForwardSpeed, forwardAccel, maxDownwardSpeed, springDownwardFactor, verticalVelocityFilter,
       rotationVerticalAccelRange, rotationRange, rotationFilterCW, rotationFilterCCW, rotationPivot,
       particleSystemsRoot, jetpackSounds, releaseForwardSpeed, releaseUpSpeed, releasePositionOffset,
       releaseIgnitionLevel, releaseEffect)

static constexpr const char* TimeScaleRequest = "game_secondchance";
// The hero may take off from a menu that holds time still, and would never get away from there.
static constexpr float MinInitialTimeScale = 0.15f;
// The exhaust dies this many seconds before the hero falls.
static constexpr float ExhaustEndsBeforeRelease = 0.3f;
static constexpr float CaveRayStartHeight = 8;
static constexpr float CaveRayLength = 200;

void Player_SecondChance::OnCreated()
{
    Super::OnCreated();
    for (const Ref<ParticleSystem>& prefab : particleSystems)
        if (auto* made = TransformUtils::Instantiate(prefab.Get(),
                                                     particleSystemsRoot ? particleSystemsRoot.Get() : &GetTransform()))
            m_particleSystemInstances.push_back(made);
    TransformUtils::Instantiate(trailPrefab.Get(), &GetTransform());
}

void Player_SecondChance::OnEnabled()
{
    Super::OnEnabled();
    m_state = {};
    m_state.releaseTimer = lifetime;
    m_state.warnTimer = warnAtTime;
    m_state.initialTimeScale = std::max(Time::Scale(), MinInitialTimeScale);
    m_state.enabledTime = Time::RealSinceStart();
    // This body's last flight may have ended with its nose down.
    if (rotationPivot)
        rotationPivot->GetTransform().SetRotation({});
    // What slowed time for the hero's fall lets go of it soon: by then this has to hold it.
    TimeScaleManager::SetTimeScale(TimeScaleRequest, m_state.initialTimeScale);
    ShowEffect(activationEffect);
    ShowEffect(activeEffect);
    for (const Ref<ParticleSystem>& system : m_particleSystemInstances)
        ParticleSystemUtils::EnableEmission(*system);
}

void Player_SecondChance::OnDisabled()
{
    Super::OnDisabled();
    TimeScaleManager::SetTimeScale(TimeScaleRequest, 1);
    for (const Ref<Object>& effect : std::exchange(m_activeEffects, {}))
        Pool::Despawn(effect.Get());
    for (const Ref<ParticleSystem>& system : m_particleSystemInstances)
        if (system)
            system->Clear();
}

void Player_SecondChance::ShowEffect(const Ref<Object>& effect)
{
    if (Object* made = TransformUtils::Instantiate(effect.Get(), &GetTransform()))
        m_activeEffects.push_back(made);
}

void Player_SecondChance::EaseTimeScale() const
{
    auto elapsed = float(Time::RealSinceStart() - m_state.enabledTime);
    float ratio = timeTransitionDuration > 0 ? Clamp01(elapsed / timeTransitionDuration) : 1;
    TimeScaleManager::SetTimeScale(TimeScaleRequest, Lerp(m_state.initialTimeScale, 1, ratio));
}

void Player_SecondChance::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    if (m_state.warnTimer > 0) {
        m_state.warnTimer = std::max(0.0f, m_state.warnTimer - Time::FixedStep);
        if (m_state.warnTimer == 0)
            WarnPlayer();
    }
    m_state.releaseTimer = std::max(0.0f, m_state.releaseTimer - Time::FixedStep);
    if (m_state.releaseTimer == 0)
        ReleasePlayer();
    // Where there is no hero to become he flies on.
    if (IsDisabling)
        return;
    UpdatePlayerMovement();
    UpdateEffects(m_state.releaseTimer);
}

float Player_SecondChance::GroundLevelAhead()
{
    Ref<PhysicsManager> physics = PhysicsManager::Instance();
    Vec3 position = GetTransform().WorldPosition();
    LayerMask layers = GetActor().basePhysics.groundRaycastLayerMask;
    bool isInsideCave = physics && physics->IsPointInCave(position.XY());
    std::optional<float> highest;
    for (int i = 0; i < heightLookAheadRays; i++) {
        float x = position.x + heightLookAheadDistance * float(i) / float(heightLookAheadRays);
        std::optional<float> height;
        if (isInsideCave) {
            int count = Physics2D::RayCast({x, position.y + CaveRayStartHeight}, {0, -1}, CaveRayLength, layers,
                                           m_raycastResults);
            // Hits come nearest first: the last one is the floor of the cave.
            if (count > 0)
                height = m_raycastResults[size_t(count) - 1].point.y;
        } else if (physics) {
            height = physics->GetDynamicHeight(x, layers);
        }
        if (height)
            highest = std::max(highest.value_or(*height), *height);
    }
    return highest.value_or(position.y - GetActor().HeightAboveGround());
}

void Player_SecondChance::UpdatePlayerMovement()
{
    Actor& actor = GetActor();
    Vec2 velocity = actor.Velocity();
    float step = Time::FixedStep;
    float targetHeight = Lerp(targetHeightAboveGround, targetHeightAboveGroundLiftInput, Clamp01(LiftInput()));
    float height = GetTransform().WorldPosition().y - GroundLevelAhead();
    float error = height + velocity.y * collisionLookaheadSec - targetHeight;
    float spring = -heightSpringConstant * error - heightDampingConstant * velocity.y;
    m_state.springAccel = Clamp(spring, -maxSpringAccel, maxSpringAccel);

    float pull = m_state.springAccel * (m_state.springAccel > 0 ? 1 : springDownwardFactor);
    float gravity = Physics2D::Gravity().y * actor.basePhysics.gravityScale;
    float targetSpeed = velocity.y + step * (pull + gravity);
    actor.SetVelocity({Clamp(velocity.x + forwardAccel * step, minForwardSpeed, maxForwardSpeed),
                       std::max(-maxDownwardSpeed, Lerp(velocity.y, targetSpeed, step * verticalVelocityFilter))});

    float tilt = Clamp01(rotationVerticalAccelRange.GetNormalisedValue(m_state.springAccel));
    m_state.targetRotation = Quat::Euler(rotationRange.GetValue(tilt));
    // The body stays level, only the figure on its pivot tilts.
    actor.SetRotation(0);
}

void Player_SecondChance::UpdateEffects(float timeRemaining)
{
    for (const Ref<ParticleSystem>& system : m_particleSystemInstances)
        if (system)
            ParticleSystemUtils::SetEmissionEnabled(*system, timeRemaining >= ExhaustEndsBeforeRelease);
    if (jetpackSounds)
        jetpackSounds->ActorLiftInput = LiftInput();
}

void Player_SecondChance::OnFrame()
{
    Super::OnFrame();
    if (IsDisabling)
        return;
    EaseTimeScale();
    TurnPivot();
}

void Player_SecondChance::TurnPivot()
{
    if (!rotationPivot)
        return;
    Transform& pivot = rotationPivot->GetTransform();
    float turn =
        GeometryUtils::NormaliseAngle180(m_state.targetRotation.EulerAngles().z - pivot.Rotation().EulerAngles().z);
    float rate = turn < 0 ? rotationFilterCW : rotationFilterCCW;
    pivot.SetRotation(Slerp(pivot.Rotation(), m_state.targetRotation, Clamp01(rate * Time::Delta())));
}

bool Player_SecondChance::CanMount(InteractionTrigger& interactionTrigger, bool forceInstantRemount)
{
    return interactionTrigger.mountConfig.instantMount && Super::CanMount(interactionTrigger, forceInstantRemount);
}

bool Player_SecondChance::CanMount(PlayerSkierMountTrigger& mountTrigger, bool forceInstantRemount)
{
    return mountTrigger.instantMount && Super::CanMount(mountTrigger, forceInstantRemount);
}

void Player_SecondChance::ReleasePlayer()
{
    Player* released = GetUpAs(nullptr, releaseForwardSpeed, releaseUpSpeed, GetActor().Velocity(),
                               releaseIgnitionLevel, releasePositionOffset);
    if (!released)
        return;
    TransformUtils::InstantiateAt(releaseEffect.Get(), &released->GetTransform());
    OnPlayerReleased.Raise(*this, *released);
}

} // namespace vantrel
