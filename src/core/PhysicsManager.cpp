#include "core/PhysicsManager.h"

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

std::optional<float> PhysicsManager::GetGroundHeight(float posX) { return GetDynamicHeight(posX, groundLayerMask); }

std::optional<float> PhysicsManager::GetGroundHeightBelow(Vec2 pos)
{
    return GetDynamicHeightBelow(pos, groundLayerMask);
}

std::optional<float> PhysicsManager::GetDynamicHeight(float posX, LayerMask layers)
{
    if (!Cast(FromSky(posX), {0, -1}, layers, RidersLane))
        return {};
    return m_heightRaycastResults.point.y;
}

std::optional<float> PhysicsManager::GetDynamicHeightBelow(Vec2 pos, LayerMask layers)
{
    if (!Cast(pos, {0, -1}, layers))
        return {};
    return m_heightRaycastResults.point.y;
}

std::optional<float> PhysicsManager::GetLowestDynamicHeight(float posX)
{
    Vec2 origin = FromSky(posX + HeightRaycastFudgeOffsetX);
    int count = Physics2D::RayCast(origin, {0, -1}, Infinity, Physics2D::DefaultLayers(), m_lowerHeightRaycastResults);
    if (count == 0)
        return {};
    return m_lowerHeightRaycastResults[size_t(count) - 1].point.y;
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

std::optional<float> PhysicsManager::GetDistanceToCeiling(Vec2 pos)
{
    if (!Cast(pos, {0, 1}, ceilingLayerMask))
        return {};
    return m_heightRaycastResults.point.y - pos.y;
}

bool PhysicsManager::IsPointInCave(Vec2 pos) { return GetDistanceToCeiling(pos).value_or(0) > 0; }

bool PhysicsManager::IsPointAboveCave(Vec3 pos)
{
    Vec2 below{pos.x + HeightRaycastFudgeOffsetX, pos.y - 500};
    return Physics2D::RayCast(below, {0, 1}, Infinity, ceilingLayerMask, m_lowerHeightRaycastResults) > 1;
}

} // namespace vantrel
