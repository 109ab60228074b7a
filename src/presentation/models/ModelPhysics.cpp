#include "presentation/models/ModelPhysics.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(ModelPhysics, groundRaycastLayerMask, modelEventEngineStart)
FIELDS(ModelPhysics_Suspension, suspensionContactNode, suspensionRange, suspensionFilter, suspensionAnimNode,
       suspensionAnimLocalDir)
FIELDS(ModelPhysics_Ski, skiRotationRange, skiRotationFilter, skiAnimNode, skiAnimRotationAxis)
FIELDS(ModelPhysics_Swingarm, contactNode, suspensionRange, suspensionFilter, swingarmAnimNode,
       swingarmAnimRotationAxis)
FIELDS(ModelPhysics_Wheel, node, radius, rotationAxis, deceleration, raycastPadding)

void ModelPhysics::OnCreated()
{
    m_modelMesh = GetComponent<ModelMesh>();
    if (!m_modelMesh) {
        Log::Error("Model visuals require a ModelMesh component: ", Name());
        return;
    }
    m_modelIsValid = FindNodeTransforms();
    if (m_modelIsValid)
        CacheInitialTransformStates();
    else
        Log::Error("Could not find all required nodes in model: ", Name());
}

void ModelPhysics::OnModelEvent(const ModelMesh::ModelEvent& ev)
{
    m_isEngineStarted |= ev.name == modelEventEngineStart;
}

void ModelPhysics::OnFixedStep()
{
    if (m_modelIsValid && m_isEngineStarted)
        UpdateTransforms(Time::Delta());
}

Vec3 ModelPhysics::GetModelPos(Vec3 worldPos) const { return GetTransform().FromWorld(worldPos); }
Vec3 ModelPhysics::GetModelDir(Vec3 worldDir) const { return GetTransform().DirectionFromWorld(worldDir); }

bool ModelPhysics::GetGroundDistanceAndNormal(Vec3 start, Vec3 dir, FloatRange range, float& distance,
                                              Vec2& normal) const
{
    float found = 0;
    if (!GetGroundDistanceAndNormal(start + dir * range.min, dir, range.max - range.min, found, normal))
        return false;
    distance = Clamp(found + range.min, range.min, range.max);
    return true;
}

bool ModelPhysics::GetGroundDistanceAndNormal(Vec3 start, Vec3 dir, float length, float& distance, Vec2& normal) const
{
    std::array<RayHit2D, 1> hit;
    if (Physics2D::RayCast(start.XY(), dir.XY(), length, groundRaycastLayerMask, hit) == 0)
        return false;
    distance = hit[0].distance;
    normal = hit[0].normal;
    return true;
}

bool ModelPhysics::FindNodes(std::initializer_list<std::pair<const std::string*, Ref<Transform>*>> nodes) const
{
    bool haveAll = true;
    for (auto& [name, node] : nodes) {
        *node = m_modelMesh->FindNode(*name, true);
        haveAll = haveAll && *node;
    }
    return haveAll;
}

bool ModelPhysics::UpdateSuspension(const Transform& contact, FloatRange range, float filter, float deltaTime,
                                    float& distance, Vec2& normal) const
{
    float wanted = range.max;
    normal = {0, 1};
    bool isOnGround =
        GetGroundDistanceAndNormal(contact.WorldPosition(), contact.WorldForward(), range, wanted, normal);
    distance = wanted > distance ? Lerp(distance, wanted, filter * deltaTime) : wanted;
    return isOnGround;
}

bool ModelPhysics_Suspension::FindNodeTransforms()
{
    return FindNodes({{&suspensionContactNode, &m_contact}, {&suspensionAnimNode, &m_suspension}});
}

void ModelPhysics_Suspension::UpdateTransforms(float deltaTime)
{
    m_isOnGround = UpdateSuspension(*m_contact, suspensionRange, suspensionFilter, deltaTime, m_suspensionDistance,
                                    m_groundNormal);
    m_suspension->SetPosition(m_initialPosition + suspensionAnimLocalDir * m_suspensionDistance);
}

bool ModelPhysics_Ski::FindNodeTransforms()
{
    return Super::FindNodeTransforms() && FindNodes({{&skiAnimNode, &m_ski}});
}

void ModelPhysics_Ski::CacheInitialTransformStates()
{
    Super::CacheInitialTransformStates();
    m_initialRotation = m_ski->Rotation();
}

void ModelPhysics_Ski::InitialiseVariables()
{
    Super::InitialiseVariables();
    m_skiRotation = 0;
}

void ModelPhysics_Ski::UpdateTransforms(float deltaTime)
{
    Super::UpdateTransforms(deltaTime);
    float angle = m_isOnGround ? GeometryUtils::RotationFromUp(GetModelDir(Vec3(m_groundNormal)).XY()) : 0;
    m_skiRotation = Lerp(m_skiRotation, angle, skiRotationFilter * deltaTime);
    m_ski->SetRotation(m_initialRotation * Quat::AngleAxis(m_skiRotation, skiAnimRotationAxis));
}

bool ModelPhysics_Swingarm::FindNodeTransforms()
{
    return FindNodes({{&contactNode, &m_contact}, {&swingarmAnimNode, &m_swingarm}});
}

void ModelPhysics_Swingarm::CacheInitialTransformStates()
{
    m_initialRotation = m_swingarm->Rotation();
    m_swingarmAnimLength = (m_contact->WorldPosition() - m_swingarm->WorldPosition()).Length();
}

void ModelPhysics_Swingarm::InitialiseVariables()
{
    m_suspensionDistance = 0;
    m_isOnGround = true;
}

void ModelPhysics_Swingarm::UpdateTransforms(float deltaTime)
{
    Vec2 normal;
    m_isOnGround =
        UpdateSuspension(*m_contact, suspensionRange, suspensionFilter, deltaTime, m_suspensionDistance, normal);
    float angle = std::atan2(m_suspensionDistance, m_swingarmAnimLength) * RadToDeg;
    m_swingarm->SetRotation(m_initialRotation * Quat::AngleAxis(angle, swingarmAnimRotationAxis));
}

void ModelPhysics_Wheel::InitialiseVariables()
{
    m_isOnGround = false;
    m_rotation = m_rotationSpeed = 0;
}

void ModelPhysics_Wheel::UpdateTransforms(float deltaTime)
{
    Vec3 down = -GetTransform().WorldUp();
    Vec2 normal;
    float distance = 0;
    bool wasOnGround = m_isOnGround;
    // Whatever is ridden is larger on the slope than in its template. While it springs up only its depth tells by how
    // much.
    float size = radius * GetTransform().WorldScale().z;
    m_isOnGround = GetGroundDistanceAndNormal(m_wheel->WorldPosition(), down, size + raycastPadding, distance, normal);
    if (m_isOnGround) {
        Vec3 ground = m_wheel->WorldPosition() + down * distance;
        Vec3 way = ground - m_lastGroundPos;
        m_lastGroundPos = ground;
        if (wasOnGround && deltaTime > 0 && size > 0) {
            m_rotationSpeed = Dot(way.XY(), GeometryUtils::RotateRight(normal)) / deltaTime / size;
            return;
        }
    }
    m_rotationSpeed = MoveTowards(m_rotationSpeed, 0, deceleration * deltaTime);
}

void ModelPhysics_Wheel::OnFrame()
{
    if (!ModelIsValid() || !IsEngineStarted())
        return;
    m_rotation += m_rotationSpeed * Time::Delta();
    m_wheel->SetRotation(m_initialRotation * Quat::AngleAxis(m_rotation * RadToDeg, rotationAxis));
}

} // namespace vantrel
