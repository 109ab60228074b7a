#include "player/PhysicsManager.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(PhysicsManager, groundLayerMask, ceilingLayerMask)

static constexpr DepthRange RidersLane{0, 0};

static Vec2 FromSky(float posX) { return {posX, PhysicsManager::GroundRaycastStartHeight}; }

bool PhysicsManager::Cast(Vec2 origin, Vec2 direction, LayerMask layers, DepthRange depths)
{
    if (direction.y < 0)
        origin.x += HeightRaycastFudgeOffsetX;
    return Physics2D::RayCast(origin, direction, Infinity, layers, {&m_heightRaycastResults, 1}, depths) > 0;
}

bool PhysicsManager::GetGroundHeight(float posX, float& height)
{
    return GetDynamicHeight(posX, groundLayerMask, height);
}

bool PhysicsManager::GetGroundHeight(Vec2 pos, float& height) { return GetDynamicHeight(pos, groundLayerMask, height); }

bool PhysicsManager::GetDynamicHeight(float posX, LayerMask layers, float& height)
{
    if (!Cast(FromSky(posX), {0, -1}, layers, RidersLane))
        return false;
    height = m_heightRaycastResults.point.y;
    return true;
}

bool PhysicsManager::GetDynamicHeight(Vec2 pos, LayerMask layers, float& height)
{
    if (!Cast(pos, {0, -1}, layers))
        return false;
    height = m_heightRaycastResults.point.y;
    return true;
}

bool PhysicsManager::GetLowestDynamicHeight(float posX, float& height)
{
    Vec2 origin = FromSky(posX + HeightRaycastFudgeOffsetX);
    int count = Physics2D::RayCast(origin, {0, -1}, Infinity, Physics2D::DefaultLayers(), m_lowerHeightRaycastResults);
    if (count == 0)
        return false;
    height = m_lowerHeightRaycastResults[size_t(count) - 1].point.y;
    return true;
}

bool PhysicsManager::GetGroundHeightAndNormal(float posX, float& height, Vec2& normal)
{
    return GetDynamicHeightAndNormal(FromSky(posX), groundLayerMask, height, normal);
}

bool PhysicsManager::GetGroundHeightAndNormal(Vec2 pos, float& height, Vec2& normal)
{
    return GetDynamicHeightAndNormal(pos, groundLayerMask, height, normal);
}

bool PhysicsManager::GetDynamicHeightAndNormal(float posX, LayerMask layers, float& height, Vec2& normal)
{
    return GetDynamicHeightAndNormal(FromSky(posX), layers, height, normal);
}

bool PhysicsManager::GetDynamicHeightAndNormal(Vec2 pos, LayerMask layers, float& height, Vec2& normal)
{
    if (!Cast(pos, {0, -1}, layers))
        return false;
    height = m_heightRaycastResults.point.y;
    normal = m_heightRaycastResults.normal;
    return true;
}

bool PhysicsManager::GetDistanceToCeiling(Vec2 pos, float& distanceToCeiling)
{
    if (!Cast(pos, {0, 1}, ceilingLayerMask))
        return false;
    distanceToCeiling = m_heightRaycastResults.point.y - pos.y;
    return true;
}

bool PhysicsManager::IsPointInCave(Vec2 pos)
{
    float distance = 0;
    return GetDistanceToCeiling(pos, distance) && distance > 0;
}

bool PhysicsManager::IsPointAboveCave(Vec3 pos)
{
    Vec2 below{pos.x + HeightRaycastFudgeOffsetX, pos.y - 500};
    return Physics2D::RayCast(below, {0, 1}, Infinity, ceilingLayerMask, m_lowerHeightRaycastResults) > 1;
}

} // namespace vantrel
