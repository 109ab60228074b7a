#include "player/effects/VehicleVisuals.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/Actor_Skier.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(MinecartVisuals, wheelBaseHalfWidth, airTilt, airTiltFilter, groundHitTiltImpulseRatio, groundTiltAcceleration,
       groundTiltBounce, minGroundTiltBounceSpeed, maxTiltSpeed)
FIELDS(CarVisuals, frontWheelNodes, rearWheelNodes, wheelRadius, rotationAxis)

void MinecartVisuals::OnCreated()
{
    m_actor = GetComponent<Actor>();
    if (m_actor && m_actor->model)
        m_initialModelLocalPosition = m_actor->model->GetTransform().Position();
}

void MinecartVisuals::OnEnabled()
{
    if (!m_actor || !m_actor->model) {
        Log::Warning("MinecartVisuals requires an actor and model");
        SetEnabled(false);
        return;
    }
    m_tilt = m_tiltSpeed = 0;
    m_wasOnGround = true;
}

void MinecartVisuals::OnFrame()
{
    if (m_actor->OnGround())
        TiltOnGround(Time::Delta());
    else
        TiltInAir(Time::Delta());
    UpdateModel();
}

void MinecartVisuals::TiltOnGround(float deltaTime)
{
    if (!std::exchange(m_wasOnGround, true)) {
        float impact = std::min(0.0f, Dot(m_lastAirVelocity, m_actor->Up()));
        float kick = m_tilt * groundHitTiltImpulseRatio * (impact / wheelBaseHalfWidth) * RadToDeg;
        m_tiltSpeed = Clamp(kick, -maxTiltSpeed, maxTiltSpeed);
    }
    if (m_tilt == 0)
        return;
    float side = Sign(m_tilt);
    m_tiltSpeed -= side * groundTiltAcceleration * deltaTime;
    m_tilt += m_tiltSpeed * deltaTime;
    if (m_tilt * side > 0)
        return;
    m_tiltSpeed *= groundTiltBounce;
    if (std::fabs(m_tiltSpeed) <= minGroundTiltBounceSpeed)
        m_tilt = m_tiltSpeed = 0;
}

void MinecartVisuals::TiltInAir(float deltaTime)
{
    if (std::exchange(m_wasOnGround, false)) {
        bool isNegative = m_tiltSpeed == 0 ? Random::Range(0, 2) == 0 : m_tiltSpeed < 0;
        m_targetAirTilt = airTilt.GetRandomValue() * (isNegative ? -1.0f : 1.0f);
    }
    m_tilt = Lerp(m_tilt, m_targetAirTilt, airTiltFilter * deltaTime);
    m_lastAirVelocity = m_actor->Velocity();
}

// The wheels of one side stay on the ground: the middle rises.
void MinecartVisuals::UpdateModel()
{
    Transform& model = m_actor->model->GetTransform();
    model.SetEulerAngles({m_tilt, 0, 0});
    float lift = wheelBaseHalfWidth * std::sqrt(std::max(0.0f, 1 - Cos(m_tilt)));
    model.SetPosition(model.Rotation() * (m_initialModelLocalPosition + Vec3::Up * lift));
}

void CarVisuals::OnStarted()
{
    m_skier = GetComponent<Actor_Skier>();
    if (!m_skier) {
        Log::Error("Bike visuals require a Skier component");
    } else if (!m_skier->model) {
        Log::Error("Bike visuals require a Model");
    } else {
        // Another mesh has other wheels.
        ListenForLife(m_skier->model->PostMeshChange, &CarVisuals::FindWheels);
        FindWheels();
    }
}

void CarVisuals::FindWheels()
{
    m_wheels.clear();
    for (const auto* names : {&frontWheelNodes, &rearWheelNodes})
        for (const std::string& name : *names)
            if (Transform* wheel = m_skier->model->FindNode(name, true))
                m_wheels.push_back(wheel);
            else
                // Nothing turns in place of a missing wheel: with the root the whole car would turn over and over.
                Log::Warning("There is no wheel ", name, " on ", m_skier->model->Name());
}

void CarVisuals::OnFixedStep()
{
    if (m_wheels.empty())
        return;
    // Always as at the greatest speed: wheels that small are a blur anyway.
    Quat turn = Quat::AngleAxis(m_skier->basePhysics.maxSpeed.Value() / wheelRadius * RadToDeg, rotationAxis);
    for (const Ref<Transform>& wheel : m_wheels)
        if (wheel)
            wheel->SetRotation((wheel->Rotation() * turn).Normalized());
}

} // namespace vantrel
