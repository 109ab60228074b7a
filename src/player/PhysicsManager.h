// Where the ground is, and the roofs of caves. Everyone asks here instead of casting rays of their own.
#pragma once

#include "core/Singleton.h"
#include "engine/content/Layers.h"
#include "engine/physics/Physics2D.h"

namespace vantrel {

class PhysicsManager : public Singleton<PhysicsManager> {
    COMPONENT(PhysicsManager, Singleton<PhysicsManager>)
public:
    static constexpr float GroundRaycastStartHeight = 1000;
    static constexpr float HeightRaycastFudgeOffsetX = -0.01f;
    static constexpr int MaxLowerHeightLayers = 10;

    LayerMask groundLayerMask;
    LayerMask ceilingLayerMask;

    float LateralDragMultiplier() const { return m_lateralDragMultiplier; }
    void SetLateralDragMultiplier(float multiplier) { m_lateralDragMultiplier = multiplier; }

    // True when there is something; otherwise what was passed stays as it is. With an x alone the search begins high
    // above the world and meets only what lies in the lane of the riders; from a point it begins there, in any depth.
    bool GetGroundHeight(float posX, float& height);
    bool GetGroundHeight(Vec2 pos, float& height);
    bool GetDynamicHeight(float posX, LayerMask layers, float& height);
    bool GetDynamicHeight(Vec2 pos, LayerMask layers, float& height);
    bool GetLowestDynamicHeight(float posX, float& height);
    // In any depth.
    bool GetGroundHeightAndNormal(float posX, float& height, Vec2& normal);
    bool GetGroundHeightAndNormal(Vec2 pos, float& height, Vec2& normal);
    bool GetDynamicHeightAndNormal(float posX, LayerMask layers, float& height, Vec2& normal);
    bool GetDynamicHeightAndNormal(Vec2 pos, LayerMask layers, float& height, Vec2& normal);
    bool GetDistanceToCeiling(Vec2 pos, float& distanceToCeiling);

    bool IsPointInCave(Vec2 pos);
    bool IsPointAboveCave(Vec3 pos);
    bool IsPositionInOrAboveCave(int) { return false; }

    // What the last question for a single place has met, until the next one.
    const RayHit2D& RaycastResults() const { return m_heightRaycastResults; }

private:
    bool Cast(Vec2 origin, Vec2 direction, LayerMask layers, DepthRange depths = {});

    float m_lateralDragMultiplier = 0;
    RayHit2D m_heightRaycastResults;
    std::array<RayHit2D, MaxLowerHeightLayers> m_lowerHeightRaycastResults;
};

} // namespace vantrel
