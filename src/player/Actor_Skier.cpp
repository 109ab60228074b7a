#include "player/Actor_Skier.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/effects/ActorEffects.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

using GroundPhysics = Actor_Skier::GroundPhysics;
using AirPhysics = Actor_Skier::AirPhysics;
FIELDS(GroundPhysics, minSpeed, acceleration, maxSpeedForAcceleration, pushSpeed, maxSpeedForPush, pushDuration,
       rotationFilter, rotationOffset, suction, drag)
FIELDS(AirPhysics, acceleration, maxSpeedForAcceleration, drag, minLateralDrag, maxLateralDrag,
       minGroundPaddingLateralDrag, maxGroundPaddingLateralDrag, maxGroundPaddingHeight, timeBetweenAirJumps,
       airRotationFilter, alwaysApplyGravityRotation, minGravityRotationSpeed, maxGravityRotationSpeed,
       minGravityRotation, minInputRotationSpeed, maxInputRotationSpeed, maxInputRotation,
       maxInputRotationIsRelativeToVelocity, maxHeightAboveTerrainForInput, minHeightAboveTerrainForInput,
       minForwardSpeedForGlide, maxLateralSpeedForGlide)
FIELDS(Actor_Skier, minJumpImpulse, maxJumpImpulse, rotateTowardsVelocity, rotateTowardsVelocityWhenJumping,
       rotateTowardsVelocityOnCollision, rotateTowardsVelocityOnCeilingContact, applyJumpInLocalSpace, jumpSnapRotation,
       liftInputBlendDuration, airPhysics, groundPhysics, waterPhysics, badLandSpeed)

// The ground takes hold over a quarter of a second.
static constexpr float HoldRate = 4;

static float StepLasts() { return Time::FixedStep; }

void Actor_Skier::OnEnabled()
{
    Super::OnEnabled();
    m_state = {};
    LiftInputTimer = 0;
    s_allSkiers->push_back(this);
}

void Actor_Skier::OnDisabled()
{
    Super::OnDisabled();
    std::erase(*s_allSkiers, this);
}

void Actor_Skier::SetLiftInput(float liftInput)
{
    if (liftInput != 0 && m_life.liftInput == 0) {
        m_state.jumpInput = true;
        // The player sees and hears the jump at once, though the body leaves the ground only with its next step.
        if (!m_state.isJumpShown && OnGroundNextStep() && !InWater() && maxJumpImpulse > 0)
            ShowJump();
    }
    m_life.liftInput = liftInput;
}

void Actor_Skier::ShowJump()
{
    m_state.isJumpShown = true;
    if (!IsOffScreen()) {
        SendVOEvent(VOEvent::Jump);
        if (OnGround() && Effects())
            Effects()->Jump();
    }
    if (model)
        model->SendEvents(modelEventSettings.jumpEvents);
    OnUpdateVisuals();
}

// The figure straightens up before the body has left the ground.
void Actor_Skier::OnUpdateVisuals()
{
    if (m_state.isJumpShown)
        SetModelBool("on_ground", false);
}

void Actor_Skier::RotateTowardsVelocity() { SetRotation(GeometryUtils::RotationFromRight(Velocity())); }

void Actor_Skier::TurnTowards(float degrees, float share) { SetRotation(LerpAngle(Rotation(), degrees, share)); }

void Actor_Skier::OnContactHit(ContactInfo& contact)
{
    Super::OnContactHit(contact);
    if (rotateTowardsVelocityOnCollision ||
        (!contact.isGroundContact && rotateTowardsVelocityOnCeilingContact && contact.normal.y < 0))
        RotateTowardsVelocity();
}

void Actor_Skier::OnUpdateMovement()
{
    LiftInputTimer = LiftInput() != 0 ? std::min(liftInputBlendDuration, LiftInputTimer + StepLasts()) : 0;
    ChooseDragAndSuction();

    float forwardSpeed = Dot(Right(), Velocity());
    float forwardSpeedRatio = Clamp01(forwardSpeed / basePhysics.maxSpeed);
    // A listener to the jump may exchange this body.
    UpdateJump(forwardSpeedRatio);
    if (!IsActiveAndEnabled())
        return;
    if (InWater())
        MoveInWater(forwardSpeed, forwardSpeedRatio);
    else if (OnGround())
        MoveOnGround();
    else
        MoveInAir(forwardSpeed, forwardSpeedRatio);
    m_state.jumpInput = m_state.isJumpShown = false;

    SetModelBool("is_rotating", IsRotatingFromInput());
    SetModelBool("push", m_state.timers.groundPush > 0);
}

void Actor_Skier::ChooseDragAndSuction()
{
    // A body that wants to jump isn't held to the ground.
    bool wantsToJump = maxJumpImpulse > 0 && LiftInput() > 0;
    if ((!OnGround() && !InWater()) || wantsToJump) {
        SetCurrentGroundSuction(0);
        SetCurrentDrag(airPhysics.drag);
    } else if (InWater()) {
        SetCurrentGroundSuction(std::min(1.0f, m_state.timers.water * HoldRate) * waterPhysics.suction);
        SetCurrentDrag(waterPhysics.drag);
    } else {
        float hold = std::min(1.0f, m_state.timers.ground * HoldRate);
        SetCurrentGroundSuction(hold * groundPhysics.suction);
        SetCurrentDrag(hold * groundPhysics.drag);
    }
}

void Actor_Skier::UpdateJump(float forwardSpeedRatio)
{
    if (OnGround()) {
        m_state.isWaterJumping = false;
        if (m_state.jumpInput && maxJumpImpulse > 0)
            Jump(forwardSpeedRatio, minJumpImpulse, maxJumpImpulse, InWater());
        return;
    }
    if (Velocity().y <= 0) {
        m_state.isWaterJumping = false;
        m_state.isWaterSkimming = false;
    }
    if (!m_state.jumpInput || TryWaterJump(forwardSpeedRatio) || airPhysics.timeBetweenAirJumps <= 0)
        return;
    // Reached only in steps in which the lift was just pressed: the time runs in no others.
    m_state.timers.airJump += StepLasts();
    if (m_state.timers.airJump > airPhysics.timeBetweenAirJumps) {
        m_state.timers.airJump = 0;
        Jump(forwardSpeedRatio, minJumpImpulse, maxJumpImpulse, false);
    }
}

void Actor_Skier::Jump(float forwardSpeedRatio, float minImpulse, float maxImpulse, bool useAbsoluteImpulse)
{
    float snap =
        jumpSnapRotation > 0 && (Rotation() > 180 || Rotation() < airPhysics.maxInputRotation) ? jumpSnapRotation : 0;
    float speed = Velocity().Length();
    if (rotateTowardsVelocityWhenJumping && speed > 0) {
        SetRotation(snap + GeometryUtils::RotationFromRight(Velocity()));
        SetVelocity(Right() * speed);
    } else if (snap != 0) {
        SetRotation(Rotation() + snap);
    }
    bool isOnGround = OnGround();
    if (!m_state.isJumpShown)
        ShowJump();

    float impulse = Lerp(minImpulse, maxImpulse, forwardSpeedRatio);
    // Off a slope that falls ahead the body jumps along its normal, and flies far.
    if (applyJumpInLocalSpace || (isOnGround && LastGroundContactNormal().x > 0)) {
        if (useAbsoluteImpulse)
            impulse -= Dot(Up(), Velocity());
        ApplyJumpImpulse((isOnGround ? LastGroundContactNormal() : Up()) * impulse);
    } else {
        if (useAbsoluteImpulse)
            impulse -= Velocity().y;
        ApplyJumpImpulse({0, impulse});
    }
    m_state.isWaterJumping = InWater();
    ActorJumped.Raise(*this);
    Jumped.Raise();
}

void Actor_Skier::MoveOnGround()
{
    Vec2 forward = GeometryUtils::RotateRight(LastGroundContactNormal());
    float along = Dot(forward, Velocity());
    if (float minSpeed = groundPhysics.minSpeed; minSpeed > 0 && along < minSpeed) {
        SetVelocity(Velocity() + forward * (minSpeed - along));
        along = minSpeed;
    }
    if (along < groundPhysics.maxSpeedForAcceleration)
        SetVelocity(Velocity() + forward * (groundPhysics.acceleration * StepLasts()));

    if (m_state.timers.groundPush > 0) {
        m_state.timers.groundPush -= StepLasts();
    } else if (groundPhysics.pushSpeed > 0 && along < groundPhysics.maxSpeedForPush && Up().y > 0) {
        m_state.timers.groundPush = groundPhysics.pushDuration;
        SetVelocity(Velocity() + forward * groundPhysics.pushSpeed);
    }
    AlignToGroundOrSurface();
    SendLandingVO();

    float onGround = m_state.timers.ground + StepLasts();
    m_state.timers = {.ground = onGround, .groundPush = m_state.timers.groundPush};
    LiftInputTimer = 0;
    m_state.isGliding = false;
    m_state.isWaterSkimming = false;
    m_state.isSurfaceTensionBroken = false;
    m_state.isWaterJumping = false;
}

void Actor_Skier::SendLandingVO()
{
    if (!IsOffScreen() && m_state.timers.air > 0)
        SendVOEvent(LastGroundContactNormalSpeed() > badLandSpeed ? VOEvent::BadLand : VOEvent::Land);
}

void Actor_Skier::MoveInAir(float forwardSpeed, float forwardSpeedRatio)
{
    if (forwardSpeed < airPhysics.maxSpeedForAcceleration)
        SetVelocity(Velocity() + Right() * (airPhysics.acceleration * StepLasts()));

    if (rotateTowardsVelocity)
        TurnTowards(GeometryUtils::RotationFromRight(Velocity()), airPhysics.airRotationFilter * StepLasts());
    else if (float turn = AirRotationSpeed(forwardSpeedRatio) * StepLasts(); !std::isnan(turn))
        SetRotation(Rotation() + turn);
    ApplyAirDrag(forwardSpeed, forwardSpeedRatio);

    m_state.timers = {.air = OnCeiling() ? 0 : m_state.timers.air + StepLasts(), .airJump = m_state.timers.airJump};
    m_state.isSurfaceTensionBroken = false;
}

// Degrees a second, counterclockwise.
float Actor_Skier::AirRotationSpeed(float forwardSpeedRatio)
{
    float speed = 0;
    float angle = GeometryUtils::NormaliseAngle180(Rotation());
    float facing = Sign(Right().x);

    if (LiftInput() != 0) {
        float limit = airPhysics.maxInputRotation;
        bool isRelative = airPhysics.maxInputRotationIsRelativeToVelocity;
        if (isRelative)
            limit = std::min(limit, GeometryUtils::RotationFromRight(Velocity()) + limit);
        float blended = Lerp(airPhysics.minInputRotationSpeed, airPhysics.maxInputRotationSpeed, LiftInputRatio());
        if (LiftInput() < 0)
            speed = -blended;
        else if (angle < limit)
            speed = blended;
        else if (isRelative)
            speed = -airPhysics.maxInputRotationSpeed;

        float lowest = airPhysics.minHeightAboveTerrainForInput, highest = airPhysics.maxHeightAboveTerrainForInput;
        Vec2 position = GetTransform().WorldPosition().XY();
        std::optional<float> ground;
        if (highest > 0 && angle > airPhysics.minGravityRotation)
            ground = PhysicsManager::Instance()->GetGroundHeightBelow(position);
        if (ground && position.y - *ground > lowest) {
            float share = highest > lowest ? std::min(1.0f, (position.y - *ground - lowest) / (highest - lowest)) : 1;
            speed += share * facing * -1.5f * airPhysics.maxInputRotationSpeed;
        }
    }
    if ((airPhysics.alwaysApplyGravityRotation || LiftInput() == 0) && angle > airPhysics.minGravityRotation) {
        LiftInputTimer = 0;
        speed -=
            facing * Lerp(airPhysics.maxGravityRotationSpeed, airPhysics.minGravityRotationSpeed, forwardSpeedRatio);
    }
    return speed;
}

void Actor_Skier::ApplyAirDrag(float forwardSpeed, float forwardSpeedRatio)
{
    float lateral = Dot(Up(), Velocity());
    float multiplier = PhysicsManager::Instance() ? PhysicsManager::Instance()->LateralDragMultiplier() : 0;
    float drag = Lerp(airPhysics.minLateralDrag, airPhysics.maxLateralDrag, forwardSpeedRatio) * multiplier;
    float padding = airPhysics.maxGroundPaddingHeight;
    if (padding > 0 && HeightAboveGround() <= padding)
        drag += Lerp(airPhysics.minGroundPaddingLateralDrag, airPhysics.maxGroundPaddingLateralDrag,
                     (1 - HeightAboveGround() / padding) * forwardSpeedRatio);
    // Only falling is braked, and only while the board lies under the body.
    if (lateral <= 0) {
        lateral *= std::max(0.0f, Right().x);
        SetVelocity(Velocity() + Up() * std::min(-lateral, drag * StepLasts()));
    }
    m_state.isGliding =
        forwardSpeed > airPhysics.minForwardSpeedForGlide && std::fabs(lateral) <= airPhysics.maxLateralSpeedForGlide;
}

} // namespace vantrel
