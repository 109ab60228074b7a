#include "presentation/effects/FXEffects.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(FXEmissionController, autoDisableDelay)
FIELDS(FXDebris, gravityScale, initialVelocityMin, initialVelocityMax, rotationVelocityMin, rotationVelocityMax)
FIELDS(FXCameraShake, magnitude, duration, radius, persistent)

void FXEmissionController::OnCreated()
{
    for (ParticleSystem* particles : GetObject().GetComponentsInChildren<ParticleSystem>(true))
        m_particleSystems.push_back(particles);
}

void FXEmissionController::OnEnabled()
{
    if (m_shouldDespawn) {
        TryDespawnIfNoEmission();
        return;
    }
    SetEmitting(false);
    // Whoever spawned it may still have to put it in place.
    Invoke(&FXEmissionController::BeginEmission, 0);
}

void FXEmissionController::SetEmitting(bool isEmitting)
{
    for (const Ref<ParticleSystem>& particles : m_particleSystems)
        if (particles)
            particles->SetEmitting(isEmitting);
}

void FXEmissionController::BeginEmission()
{
    SetEmitting(true);
    for (const Ref<ParticleSystem>& particles : m_particleSystems)
        if (particles) {
            // From its beginning: what burst while emission was off would be missed.
            particles->Stop();
            particles->Play();
        }
    m_shouldDespawn = false;
    if (autoDisableDelay > 0)
        Invoke(&FXEmissionController::DisableEmissionAndDespawn, autoDisableDelay);
}

void FXEmissionController::DisableEmissionAndDespawn()
{
    SetEmitting(false);
    m_shouldDespawn = true;
}

void FXEmissionController::OnFrame()
{
    if (m_shouldDespawn)
        TryDespawnIfNoEmission();
}

void FXEmissionController::TryDespawnIfNoEmission()
{
    for (const Ref<ParticleSystem>& particles : m_particleSystems)
        if (particles && particles->Count() > 0)
            return;
    m_shouldDespawn = false;
    Pool::Despawn(this);
}

void FXEmissionController::Despawn()
{
    SetEmitting(false);
    m_shouldDespawn = false;
    Pool::Despawn(this);
}

static Vec3 Between(Vec3 min, Vec3 max)
{
    return {Random::Range(min.x, max.x), Random::Range(min.y, max.y), Random::Range(min.z, max.z)};
}

void FXDebris::OnEnabled()
{
    m_velocity = Between(initialVelocityMin, initialVelocityMax);
    m_rotationVelocity = Between(rotationVelocityMin, rotationVelocityMax);
}

void FXDebris::OnFrame()
{
    float delta = Time::Delta();
    m_velocity += Vec3(Physics2D::Gravity()) * (gravityScale * delta);
    GetTransform().SetPosition(GetTransform().Position() + m_velocity * delta);
    GetTransform().SetEulerAngles(GetTransform().EulerAngles() + m_rotationVelocity * delta);
}

void FXCameraShake::TriggerShake()
{
    if (MainCamera* camera = MainCamera::Instance()) {
        float distance = Distance(camera->GetTransform().WorldPosition().XY(), GetTransform().WorldPosition().XY());
        if (radius <= 0)
            camera->Shake(duration, magnitude);
        else if (distance < radius)
            camera->Shake(duration, (1 - distance / radius) * magnitude);
    }
    if (!persistent)
        GetObject().SetActive(false);
}

} // namespace vantrel
