#include "player/Actor_Flyer.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(Actor_Flyer, defaultSpeed, acceleration, minLateralDrag, maxLateralDrag, minGravityRotationSpeed,
       maxGravityRotationSpeed, minInputRotationSpeed, maxInputRotationSpeed, maxInputRotation, maxInputHeight,
       minWindRotationSpeed, maxWindRotationSpeed, maxWindSpeedForRotation, groundRotationFilter, groundRotationOffset,
       groundAcceleration, groundSuction)

void Actor_Flyer::OnEnabled()
{
    Super::OnEnabled();
    m_throttleInput = 1;
    m_windVelocity = {};
}

void Actor_Flyer::OnUpdateMovement()
{
    float step = Time::FixedStep;
    SetCurrentGroundSuction(LiftInput() > 0 ? 0 : groundSuction);

    Vec2 right = Right(), up = Up();
    Vec2 throughAir = Velocity() - m_windVelocity;
    float forward = Dot(right, throughAir);
    float lateral = Dot(up, throughAir);
    float ratio = InverseLerp(0, basePhysics.maxSpeed, forward);

    if (OnGround()) {
        SetVelocity(Velocity() + GeometryUtils::RotateRight(LastGroundContactNormal()) *
                                     (groundAcceleration * m_throttleInput * step));
        SetRotation(LerpAngle(Rotation(),
                              GeometryUtils::RotationFromUp(LastGroundContactNormal()) + groundRotationOffset,
                              groundRotationFilter * step));
    }

    float windTurn = 0;
    if (float wind = m_windVelocity.Length(); wind > 0) {
        float strength = std::min(1.0f, wind / maxWindSpeedForRotation);
        windTurn = Dot(right, GeometryUtils::RotateRight(Velocity()).Normalized()) *
                   Lerp(minWindRotationSpeed, maxWindRotationSpeed, strength);
    }
    float gravityTurn = Lerp(maxGravityRotationSpeed, minGravityRotationSpeed, ratio);
    float inputTurn = Lerp(minInputRotationSpeed, maxInputRotationSpeed, ratio);
    SetRotation(Rotation() + step * (windTurn - right.x * gravityTurn));
    float room = std::max(0.0f, InputRotationLimit() - GeometryUtils::NormaliseAngle180(Rotation()));
    SetRotation(Rotation() + std::min(step * inputTurn * LiftInput(), room));

    Vec2 velocity = Velocity();
    if (forward < defaultSpeed)
        velocity += right * (acceleration * m_throttleInput * step);
    float multiplier = PhysicsManager::Instance() ? PhysicsManager::Instance()->LateralDragMultiplier() : 0;
    float drag = Lerp(minLateralDrag, maxLateralDrag, ratio * ratio) * multiplier * step;
    SetVelocity(velocity - up * Clamp(lateral, -drag, drag));
    m_windVelocity = {};
}

float Actor_Flyer::InputRotationLimit() const
{
    if (maxInputHeight <= 0)
        return Infinity;
    Vec2 position = GetTransform().WorldPosition().XY();
    PhysicsManager& physics = *PhysicsManager::Instance();
    float below = physics.GetGroundHeightBelow(position).value_or(position.y);
    // The ground ahead counts, too: otherwise its nose would dip over each gap.
    constexpr float GapLength = 20;
    float ahead = physics.GetGroundHeightBelow(position + Vec2{GapLength, 0}).value_or(below);
    return Lerp(maxInputRotation, -maxInputRotation, (position.y - std::max(below, ahead)) / maxInputHeight);
}

} // namespace vantrel
