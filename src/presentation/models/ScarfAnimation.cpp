#include "presentation/models/ScarfAnimation.h"

#include "engine/content/Fields.h"
#include "engine/figures/Ribbon.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(ScarfAnimation, pivot, freezeModelEvent, thawModelEvent, attachedModelEvent, animationSpeedRange,
       movementSpeedRange, secondaryRotationSpeedThreshold, secondaryRotationFilter, lookAtYaw, lookAtYawFilter,
       rotationOffset)
FIELDS(ScarfRotator, movementThreshold)

void ScarfAnimation::OnCreated()
{
    m_modelMesh = GetComponent<ModelMesh>();
    if (pivot)
        m_ribbon = pivot->GetObject().GetComponent<Ribbon>();
    if (ModelMesh* wearer = ModelMesh::WearerOf(GetObject()))
        ListenForLife(wearer->EventSent, &ScarfAnimation::OnModelEvent);
}

void ScarfAnimation::OnEnabled()
{
    if (m_isAttached)
        OnAttached();
    Listen(MainCamera::ModelLookAtUpdated, &ScarfAnimation::OnModelLookAtUpdated);
}

void ScarfAnimation::OnModelEvent(const ModelMesh::ModelEvent& ev)
{
    if (ev.name == attachedModelEvent) {
        if (!std::exchange(m_isAttached, true))
            OnAttached();
    } else if (m_modelMesh && (ev.name == freezeModelEvent || ev.name == thawModelEvent)) {
        m_modelMesh->SetBool(freezeModelEvent, ev.name == freezeModelEvent);
    }
}

void ScarfAnimation::OnAttached()
{
    m_lastPosition = pivot->WorldPosition();
    m_targetAngle = 180;
    m_filteredRotation = {0, 0, 180};
    ApplyRotation();
}

void ScarfAnimation::OnModelLookAtUpdated(Vec3, bool snap)
{
    if (!snap)
        return;
    m_filteredRotation.y = YawToViewer();
    ApplyRotation();
}

void ScarfAnimation::ApplyRotation()
{
    pivot->SetWorldRotation(Quat::Euler(m_filteredRotation) * Quat::Euler(rotationOffset));
    // A ribbon trails in the wind by itself, but has to be told how far to turn towards the viewer.
    if (m_ribbon)
        m_ribbon->turn = m_filteredRotation.y;
}

// Where its wearer faces the viewer, as in the shop, it turns away: it would come out of his chest. Only a little, as
// its other side is in the shade.
float ScarfAnimation::YawToViewer() const
{
    const Transform* wearer = pivot->Parent();
    return wearer && wearer->WorldRight().z < -0.85f ? -lookAtYaw / 3 : lookAtYaw;
}

void ScarfAnimation::Aim(float deltaTime)
{
    Vec3 position = pivot->WorldPosition();
    Vec2 way = position.XY() - m_lastPosition.XY();
    m_lastPosition = position;
    float speed = way.Length() / deltaTime;
    float share = InverseLerp(movementSpeedRange.min, movementSpeedRange.max, speed);
    if (m_modelMesh)
        m_modelMesh->SetFloat("speed", Lerp(animationSpeedRange.min, animationSpeedRange.max, share));
    if (speed >= secondaryRotationSpeedThreshold)
        m_targetAngle = std::atan2(-way.y, -way.x) * RadToDeg;
}

void ScarfAnimation::OnLateFrame()
{
    if (!m_isAttached)
        return;
    const MainCamera* camera = MainCamera::Instance();
    float yaw = camera && camera->EnableModelLookAt() ? YawToViewer() : 0;
    m_filteredRotation.y = Lerp(m_filteredRotation.y, yaw, lookAtYawFilter * Time::UnscaledDelta());
    float delta = Time::Delta();
    if (delta > 0)
        Aim(delta);
    else
        m_targetAngle = 0;
    m_filteredRotation.z = LerpAngle(m_filteredRotation.z, m_targetAngle, secondaryRotationFilter * delta);
    ApplyRotation();
}

void ScarfRotator::OnEnabled()
{
    m_lastPosition = GetTransform().WorldPosition();
    m_targetRotation = {};
}

void ScarfRotator::OnLateFrame()
{
    Vec3 position = GetTransform().WorldPosition();
    Vec2 way = position.XY() - m_lastPosition.XY();
    if (way.Length() >= movementThreshold) {
        m_targetRotation = Quat::AngleAxis(std::atan2(way.y, way.x) * RadToDeg, Vec3::Forward);
        m_lastPosition = position;
    }
    GetTransform().SetWorldRotation(m_targetRotation);
}

} // namespace vantrel
