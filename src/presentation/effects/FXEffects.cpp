#include "presentation/effects/FXEffects.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(FXEmissionController, autoDisableDelay)
FIELDS(FXDebris, gravityScale, initialVelocity, rotationVelocity)
FIELDS(FXCameraShake, magnitude, duration, radius, persistent)
FIELDS(FXBlobShadow, sprite, maxDistance)
FIELDS(SetRenderQueue, renderQueue)

std::string FXEmissionController::FindFault() const
{
    const Object* above = GetObject().Parent();
    return autoDisableDelay > 0 && above && above->GetComponentInParents<FXEmissionController>(true)
               ? "one above it serves these particles, too, and this one would be gone for good after "
                 "autoDisableDelay: take it away with !FXEmissionController"
               : "";
}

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
    // Not at once: the code that has spawned it may still have to put it in place.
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
    CancelInvoke(&FXEmissionController::BeginEmission);
    SetEmitting(true);
    for (const Ref<ParticleSystem>& particles : m_particleSystems)
        if (particles) {
            // From the beginning, or what burst while emission was off would be missed.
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

void FXDebris::OnEnabled()
{
    m_velocity = initialVelocity.GetRandomValue();
    m_rotationVelocity = rotationVelocity.GetRandomValue();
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

void FXBlobShadow::OnLateFrame()
{
    Vec3 position = GetTransform().WorldPosition();
    float height = 0;
    Vec2 normal{0, 1};
    PhysicsManager* physics = PhysicsManager::Instance();
    if (!sprite || !physics || !physics->GetGroundHeightAndNormal(position.x, height, normal))
        return;
    GetTransform().SetWorldRotation(GeometryUtils::QuaternionFromUp(normal));
    sprite->GetTransform().SetWorldPosition(Vec3(Vec2{position.x, height} + normal * 0.1f));
    sprite->color.a = Clamp01(1 - std::max(0.0f, position.y - height) / maxDistance);
}

void SetRenderQueue::OnLateFrame()
{
    auto* renderer = GetComponent<Renderer>();
    if (renderer && renderer->SharedMaterial() && renderer->SharedMaterial()->queue != renderQueue)
        renderer->OwnMaterial().queue = renderQueue;
}

} // namespace vantrel
