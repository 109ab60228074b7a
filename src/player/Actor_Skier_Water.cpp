// How a skier enters water, floats, dives, and leaves it.
#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/Actor_Skier.h"
#include "player/effects/FXWaterEffects.h"

namespace vantrel {

using WaterPhysics = Actor_Skier::WaterPhysics;
FIELDS(WaterPhysics, radius, acceleration, maxSpeedForAcceleration, brakeDeceleration, suction, drag, minLateralDrag,
       maxLateralDrag, allowWaterJump, maxHeightAboveWaterForJump, maxDepthBelowWaterForJump, minAngleForWaterJump,
       minInputRotationSpeed, maxInputRotationSpeed, minInputRotation, maxInputRotation,
       inputRotationIsRelativeToVelocity, buoyancy, maxBuoyancySpeed, surfaceTension, surfaceTensionDownDrag,
       surfaceTensionUpDrag, maxSurfaceTensionSpeed, surfaceRotationFilter, surfaceRotationOffset,
       minSurfaceRotationSubmergeSpeed, maxSurfaceRotationSubmergeSpeed, diveSurfaceBreakAngle, diveSurfaceBreakSpeed,
       minSpeedToSkim, minAngleToSkim, maxAngleToSkim, skimBounce, correctionRotationOffset, minCorrectionAngle,
       maxCorrectionAngle, maxCorrectionRotationSpeed, useDepthCorrectionRotation, minDesiredHeightAboveTerrain,
       maxDesiredHeightAboveTerrain, maxDepthCorrectionRotationSpeed, maxDepthCorrectionRotation,
       depthCorretionAngleThreshold, jumpTimeout)

void Actor_Skier::OnEnterWater(Vec2 waterPosition, Vec2 waterNormal)
{
    const WaterPhysics& water = waterPhysics;
    Vec3 place(waterPosition), normal(waterNormal);
    Vec2 tangent = GeometryUtils::RotateRight(waterNormal);
    float normalSpeed = -Dot(Velocity(), waterNormal);
    float speed = Velocity().Length();

    bool isDive = Angle(Right(), -waterNormal) < water.diveSurfaceBreakAngle;
    float incidence = Angle(Velocity(), tangent) * Sign(normalSpeed);
    bool isSkim = !isDive && incidence >= water.minAngleToSkim && incidence <= water.maxAngleToSkim &&
                  speed >= water.minSpeedToSkim;
    if (isSkim) {
        float angle = incidence * water.skimBounce;
        SetVelocity((tangent * Cos(angle) + waterNormal * Sin(angle)) * speed);
        RotateTowardsVelocity();
        m_state.isWaterSkimming = true;
    } else if (isDive || normalSpeed > water.diveSurfaceBreakSpeed) {
        m_state.isSurfaceTensionBroken = true;
        if (m_waterEffects)
            m_waterEffects->Splash(place, normal, normalSpeed);
        if (!isDive)
            SetVelocity(Velocity() + waterNormal * std::min(normalSpeed, 20.0f));
        return;
    }
    if (m_waterEffects)
        m_waterEffects->Skim(place, normal);
    if (isSkim)
        Skimmed.Raise();
}

bool Actor_Skier::TryWaterJump(float forwardSpeedRatio)
{
    const WaterPhysics& water = waterPhysics;
    bool isNear =
        LastWaterDepth() < water.maxDepthBelowWaterForJump && HeightAboveWater() < water.maxHeightAboveWaterForJump;
    bool isTiltedUp =
        GeometryUtils::NormaliseAngle180(GetTransform().WorldEulerAngles().z) > water.minAngleForWaterJump;
    if (m_state.isWaterJumping || !water.allowWaterJump || !isNear || !isTiltedUp ||
        !(InWater() || m_state.timers.air < water.jumpTimeout))
        return false;
    Jump(forwardSpeedRatio, minJumpImpulse, maxJumpImpulse, true);
    if (m_waterEffects)
        m_waterEffects->Jump();
    m_state.isWaterJumping = true;
    return true;
}

void Actor_Skier::MoveInWater(float forwardSpeed, float forwardSpeedRatio)
{
    const WaterPhysics& water = waterPhysics;
    float step = Time::FixedStep;
    if (forwardSpeed < 0)
        SetVelocity(Velocity() + Right() * (water.brakeDeceleration * step));
    else if (forwardSpeed < water.maxSpeedForAcceleration)
        SetVelocity(Velocity() + Right() * (water.acceleration * step));

    float depthRatio = water.radius > 0 ? Clamp01(LastWaterDepth() / water.radius) : float(LastWaterDepth() > 0);
    FloatAtSurface(depthRatio);

    if (rotateTowardsVelocity)
        TurnTowards(GeometryUtils::RotationFromRight(Velocity()), airPhysics.airRotationFilter * step);
    else if (float turn = WaterRotationSpeed() * step; !std::isnan(turn))
        SetRotation(Rotation() + turn);
    AlignToGroundOrSurface();

    float multiplier = PhysicsManager::Instance() ? PhysicsManager::Instance()->LateralDragMultiplier() : 0;
    float drag = depthRatio * Lerp(water.minLateralDrag, water.maxLateralDrag, forwardSpeedRatio) * multiplier * step;
    float lateral = Dot(Up(), Velocity());
    if (lateral <= 0)
        SetVelocity(Velocity() + Up() * std::min(-lateral * std::max(0.0f, Right().x), drag));
    else if (!m_state.isWaterJumping && !m_state.isWaterSkimming)
        SetVelocity(Velocity() - Up() * std::min(lateral, drag));

    m_state.isGliding = false;
    m_state.timers = {.water = m_state.timers.water + step, .airJump = m_state.timers.airJump};
}

// The surface holds a floating body; below it the water lifts.
void Actor_Skier::FloatAtSurface(float depthRatio)
{
    const WaterPhysics& water = waterPhysics;
    float step = Time::FixedStep;
    Vec2 normal = LastWaterNormal();
    if (!m_state.isSurfaceTensionBroken) {
        float rising = Dot(normal, Velocity());
        if (water.surfaceTension <= 0 || LastWaterDepth() > water.radius) {
            m_state.isSurfaceTensionBroken = true;
        } else if (rising < water.maxSurfaceTensionSpeed) {
            float lift = depthRatio * water.surfaceTension * step;
            if (rising < 0)
                lift -= rising * water.surfaceTensionDownDrag * step;
            else if (!m_state.isWaterJumping && !m_state.isWaterSkimming)
                lift -= rising * water.surfaceTensionUpDrag * step;
            SetVelocity(Velocity() + normal * std::min(water.maxSurfaceTensionSpeed - rising, lift));
        }
    }
    float rising = Dot(normal, Velocity());
    if (depthRatio > 0 && rising < water.maxBuoyancySpeed)
        SetVelocity(Velocity() +
                    normal * std::min(water.maxBuoyancySpeed - rising, depthRatio * water.buoyancy * step));
}

float Actor_Skier::WaterRotationSpeed() const
{
    const WaterPhysics& water = waterPhysics;
    float angle = GeometryUtils::NormaliseAngle180(Rotation());
    float speed = 0;
    if (LiftInput() != 0) {
        float base = water.inputRotationIsRelativeToVelocity ? GeometryUtils::RotationFromRight(Velocity()) : 0;
        float blended = Lerp(water.minInputRotationSpeed, water.maxInputRotationSpeed, LiftInputRatio());
        if (LiftInput() > 0 && angle < GeometryUtils::NormaliseAngle180(base + water.maxInputRotation))
            speed = blended;
        else if (LiftInput() < 0 && angle > GeometryUtils::NormaliseAngle180(base + water.minInputRotation))
            speed = -blended;
    }
    if (!water.useDepthCorrectionRotation) {
        float away = DeltaAngle(angle, water.correctionRotationOffset);
        float share = Clamp01((std::fabs(away) - water.minCorrectionAngle) /
                              std::max(water.maxCorrectionAngle - water.minCorrectionAngle, 0.001f));
        return speed + Sign(away) * Square(share) * water.maxCorrectionRotationSpeed;
    }
    Vec2 position = GetTransform().WorldPosition().XY();
    if (angle >= water.maxDepthCorrectionRotation)
        return speed;
    auto ground = PhysicsManager::Instance()->GetGroundHeightBelow(position);
    if (!ground)
        return speed;
    float height = position.y - water.radius - *ground;
    float share = 1 - InverseLerp(water.minDesiredHeightAboveTerrain, water.maxDesiredHeightAboveTerrain, height);
    float away = DeltaAngle(angle, water.maxDepthCorrectionRotation);
    return speed + Square(share) * std::min(1.0f, away / std::max(water.depthCorretionAngleThreshold, 0.001f)) *
                       water.maxDepthCorrectionRotationSpeed;
}

void Actor_Skier::AlignToGroundOrSurface()
{
    const WaterPhysics& water = waterPhysics;
    if (OnGround()) {
        if (LastGroundContactNormal().y >= 0)
            TurnTowards(GeometryUtils::RotationFromUp(LastGroundContactNormal()) + groundPhysics.rotationOffset,
                        groundPhysics.rotationFilter * Time::FixedStep);
    } else if (InWater() && !m_state.isSurfaceTensionBroken &&
               SubmergeSpeed() > water.minSurfaceRotationSubmergeSpeed) {
        float share = std::min(
            1.0f, (SubmergeSpeed() - water.minSurfaceRotationSubmergeSpeed) /
                      std::max(water.maxSurfaceRotationSubmergeSpeed - water.minSurfaceRotationSubmergeSpeed, 0.001f));
        TurnTowards(GeometryUtils::RotationFromUp(LastWaterNormal()) + water.surfaceRotationOffset,
                    share * water.surfaceRotationFilter * Time::FixedStep);
    }
}

} // namespace vantrel
