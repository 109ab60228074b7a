#include "presentation/models/ModelLookNode.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/AnimatorEventHandler.h"

namespace vantrel {

FIELDS(ModelLookNode::Segment, transform, slaveTransforms, baseLocalRotation, baseWorldRotation, yawConstraint,
       pitchConstraint, useRoll, rollConstraint)
FIELDS(ModelLookNode, segments, debugForceInit, LookAtFilter, LookStrengthOffset)
FIELDS(ModelLookTarget)

std::string ModelLookNode::FindFault() const
{
    if (segments.empty())
        return "segments: at least the head";
    for (const Segment& segment : segments)
        if (!segment.transform)
            return "segments: each needs its transform";
    return "";
}

void ModelLookNode::InitSegments()
{
    for (Segment& segment : segments) {
        segment.baseLocalRotationQuat = Quat::Euler(segment.baseLocalRotation);
        Transform& bone = *segment.transform;
        Quat pose = bone.Rotation();
        bone.SetWorldRotation(Quat::Euler(segment.baseWorldRotation));
        segment.referenceUpDir = bone.DirectionFromWorld(Vec3::Up);
        segment.referenceRightDir = bone.DirectionFromWorld(Vec3::Right);
        segment.referenceForwardDir = bone.DirectionFromWorld(Vec3::Forward);
        bone.SetRotation(pose);
    }
}

void ModelLookNode::OnCreated()
{
    InitSegments();
    m_mesh = GetComponent<ModelMesh>();
    if (Animator* animator = m_mesh ? m_mesh->animator.Get() : nullptr)
        if (auto* handler = animator->GetComponent<AnimatorEventHandler>())
            ListenForLife(handler->ModelLookChanged, &ModelLookNode::OnModelLookChanged);
}

void ModelLookNode::OnEnabled()
{
    m_hasLookDir = false;
    m_easeRatio = 0;
    IsLookAtEnabled = true;
    Listen(MainCamera::ModelLookAtUpdated, &ModelLookNode::OnModelLookAtUpdated);
    Listen(MainCamera::ModelLookAtDisabled, &ModelLookNode::OnModelLookAtDisabled);
}

void ModelLookNode::OnModelLookAtUpdated(Vec3 lookAtPos, bool snap)
{
    if (segments.empty())
        return;
    m_hasLookDir = true;
    m_lookDir = (lookAtPos - segments[0].transform->WorldPosition()).Normalized();
    if (!snap)
        return;
    m_snapNextUpdate = true;
    OnLateFrame();
}

void ModelLookNode::OnLateFrame()
{
    float step = Time::UnscaledDelta() / EaseDuration;
    if (m_hasLookDir && IsLookAtEnabled && (!m_mesh || m_mesh->IsLookAtEnabled())) {
        if (m_easeRatio <= 0)
            for (Segment& segment : segments) {
                segment.filteredRotation = segment.transform->Rotation();
                segment.filteredLookStrength = 0;
            }
        m_easeRatio = m_snapNextUpdate ? 1 : std::min(1.0f, m_easeRatio + step);
        for (Segment& segment : segments)
            UpdateSegment(segment);
    } else if (m_easeRatio > 0) {
        m_easeRatio = std::max(0.0f, m_easeRatio - step);
        for (Segment& segment : segments)
            SmoothResetSegment(segment);
    }
    m_snapNextUpdate = false;
    if (std::exchange(debugForceInit, false))
        InitSegments();
}

static void Pose(const ModelLookNode::Segment& segment, const Quat& rotation)
{
    segment.transform->SetRotation(rotation);
    for (const Ref<Transform>& slave : segment.slaveTransforms)
        if (slave)
            slave->SetRotation(rotation);
}

void ModelLookNode::UpdateSegment(Segment& s) const
{
    Transform& bone = *s.transform;
    Quat animated = bone.Rotation();
    bone.SetRotation(s.baseLocalRotationQuat);
    Vec3 look = bone.DirectionFromWorld(m_lookDir);

    float yaw = s.yawConstraint.Clamp(GeometryUtils::AngleAroundAxis(s.referenceRightDir, look, s.referenceUpDir));
    Quat turned = Quat::AngleAxis(yaw, s.referenceUpDir);
    float pitch = s.pitchConstraint.Clamp(
        GeometryUtils::AngleAroundAxis(turned * s.referenceRightDir, look, turned * s.referenceForwardDir));
    Quat wanted = s.baseLocalRotationQuat * turned * Quat::AngleAxis(pitch, s.referenceForwardDir);
    if (s.useRoll) {
        Vec3 up = bone.DirectionFromWorld(Vec3::Up);
        float roll = s.rollConstraint.Clamp(GeometryUtils::AngleAroundAxis(s.referenceUpDir, up, s.referenceRightDir));
        wanted = wanted * Quat::AngleAxis(roll, s.referenceRightDir);
    }

    float strength = std::min(1.0f, LookStrengthOffset + Dot(s.referenceRightDir, look));
    if (m_snapNextUpdate) {
        s.filteredRotation = wanted;
    } else {
        float part = Time::UnscaledDelta() * LookAtFilter;
        Quat blended = Slerp(animated, wanted, EaseRatio(EaseType, m_easeRatio));
        s.filteredRotation = Slerp(s.filteredRotation, blended, part);
        strength = Lerp(s.filteredLookStrength, strength, part);
        wanted = s.filteredRotation;
    }
    s.filteredLookStrength = strength;
    if (strength < 1)
        wanted = Slerp(animated, wanted, Clamp01(strength));
    s.lastLookAtRotation = wanted;
    Pose(s, wanted);
}

void ModelLookNode::SmoothResetSegment(Segment& s) const
{
    s.filteredRotation = Slerp(s.transform->Rotation(), s.lastLookAtRotation, EaseRatio(EaseType, m_easeRatio));
    Pose(s, s.filteredRotation);
}

void ModelLookTarget::OnLateFrame()
{
    if (MainCamera::ModelLookAtUpdated.HasListeners())
        MainCamera::ModelLookAtUpdated.Raise(GetTransform().WorldPosition(), false);
}

void ModelLookTarget::OnDisabled()
{
    const MainCamera* camera = MainCamera::Instance();
    if (!camera || !camera->EnableModelLookAt())
        MainCamera::ModelLookAtDisabled.Raise();
}

} // namespace vantrel
