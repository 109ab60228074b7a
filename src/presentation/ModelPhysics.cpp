#include "presentation/ModelPhysics.h"

#include "engine/content/Fields.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(ModelPhysics, groundRaycastLayerMask, modelEventEngineStart)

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
    if (m_modelIsValid)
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

} // namespace vantrel
