#include "world/life/AI.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "world/Ride.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(AI)
FIELDS(AI_Skier)
FIELDS(AI_Flyer, whiskerLayerMask, ceilingWhiskerAngle, ceilingWhiskerLength, ceilingWhiskerMaxCompression,
       groundWhiskerAngle, groundWhiskerLength, groundWhiskerMaxCompression, increaseLiftInputDuration,
       decreaseLiftInputDuration, randomTakeOffInterval, randomTakeOffChance, randomTakeOffStrength,
       randomTakeOffDuration, facingAngleRange)
FIELDS(AI_Swimmer, initialSpeedRatio, initialSpeedRatioDuration, closeDistance, farDistance, speedRatioWhenFar)
FIELDS(Train, initialVelocity, maxSpeed)

void AI_Flyer::OnEnabled()
{
    m_targetLiftInput = 0;
    m_takeOffStrength = 0;
    m_takeOffDuration = 0;
    m_takeOffCheckTimer = 0;
}

void AI_Flyer::OnFixedStep() { AvoidTerrain(Time::FixedStep); }

void AI_Flyer::RaycastWhisker(Whisker& whisker, Vec2 origin, float angleFromRight, float length) const
{
    whisker.direction = GeometryUtils::DirFromAngle(angleFromRight);
    whisker.hitCount =
        Physics2D::RayCast(origin, whisker.direction, length, whiskerLayerMask, {&whisker.result, 1}, {0, 0});
}

void AI_Flyer::AvoidTerrain(float deltaTime)
{
    if (!Terrain::Instance())
        return;
    float angle = GeometryUtils::RotationFromRight(m_actor->Right());
    Vec2 position = GetTransform().WorldPosition().XY();
    RaycastWhisker(m_ceilingWhisker, position, angle + ceilingWhiskerAngle, ceilingWhiskerLength);
    RaycastWhisker(m_groundWhisker, position, angle + groundWhiskerAngle, groundWhiskerLength);

    // How hard each feeler is pressed.
    auto pressure = [](const Whisker& whisker, float maxCompression) {
        return whisker.hitCount > 0 ? Clamp01((1 - whisker.result.fraction) / maxCompression) : 0;
    };
    float ceiling = pressure(m_ceilingWhisker, ceilingWhiskerMaxCompression);
    float ground = pressure(m_groundWhisker, groundWhiskerMaxCompression);
    m_targetLiftInput = Square(Clamp01(ground - ceiling));
    bool setsAtOnce = m_groundWhisker.hitCount == 0 && m_ceilingWhisker.hitCount > 0;
    UpdateTakeOff(deltaTime);

    if (angle > facingAngleRange.max) {
        m_targetLiftInput = 0;
        m_actor->SetRotation(facingAngleRange.max);
        setsAtOnce = true;
    } else if (angle < facingAngleRange.min) {
        m_targetLiftInput = std::max(m_targetLiftInput, 0.5f);
        m_actor->SetRotation(facingAngleRange.min);
        setsAtOnce = true;
    }
    float input = m_actor->LiftInput();
    if (setsAtOnce)
        input = m_targetLiftInput;
    else if (input < m_targetLiftInput)
        input = std::min(m_targetLiftInput, input + deltaTime / increaseLiftInputDuration);
    else
        input = std::max(m_targetLiftInput, input - deltaTime / decreaseLiftInputDuration);
    m_actor->SetLiftInput(input);
}

void AI_Flyer::UpdateTakeOff(float deltaTime)
{
    m_takeOffCheckTimer -= deltaTime;
    if (m_takeOffCheckTimer <= 0) {
        bool takesOff = m_groundWhisker.hitCount > 0 && m_ceilingWhisker.hitCount == 0 &&
                        Random::Range(0.0f, 1.0f) <= randomTakeOffChance;
        m_takeOffStrength = takesOff ? randomTakeOffStrength.GetRandomValue() : 0;
        m_takeOffDuration = takesOff ? randomTakeOffDuration.GetRandomValue() : 0;
        m_takeOffCheckTimer = randomTakeOffInterval;
    }
    if (m_takeOffDuration > 0) {
        m_takeOffDuration = std::max(0.0f, m_takeOffDuration - deltaTime);
        m_targetLiftInput = std::max(m_targetLiftInput, m_takeOffStrength);
    }
}

void AI_Swimmer::OnCreated()
{
    m_actor = GetComponent<Actor>();
    m_actor->basePhysics.maxSpeed.multiplyCallback.Add(this, &AI_Swimmer::ModifyMaxSpeed);
}

void AI_Swimmer::OnEnabled()
{
    m_initialSpeedRatioTimer = Ride::Now() ? initialSpeedRatioDuration : 0;
    m_speedMultiplier = 1;
}

float AI_Swimmer::Lead() const
{
    Ref<Player> player = Player::Instance();
    if (!player)
        return 0;
    float ahead = GetTransform().WorldPosition().x - player->GetTransform().WorldPosition().x;
    return InverseLerp(closeDistance, farDistance, ahead);
}

void AI_Swimmer::OnFixedStep()
{
    m_initialSpeedRatioTimer = std::max(0.0f, m_initialSpeedRatioTimer - Time::FixedStep);
    m_speedMultiplier = m_initialSpeedRatioTimer > 0 ? initialSpeedRatio : Lerp(1, speedRatioWhenFar, Lead());

    Vec2 normal = m_actor->LastWaterNormal(), right = m_actor->Right();
    float tilt = std::fabs(DeltaAngle(GeometryUtils::RotationFromRight(GeometryUtils::RotateRight(normal)),
                                      GeometryUtils::RotationFromRight(right)));
    bool leaps = m_actor->InWater() && m_actor->LastWaterDepth() < m_actor->MinHeightAboveGround() &&
                 Dot(right, normal) > 0 && tilt > 30;
    m_actor->SetLiftInput(leaps ? 1 : 0);
}

void Train::OnEnabled()
{
    m_rigidbody = GetComponent<Body2D>();
    m_rigidbody->SetVelocity(initialVelocity);
}

void Train::OnFixedStep()
{
    Vec2 velocity = m_rigidbody->Velocity();
    Vec2 wanted = velocity.Normalized() * std::min(maxSpeed, velocity.Length());
    m_rigidbody->AddImpulse((wanted - velocity) * m_rigidbody->Mass());
}

} // namespace vantrel
