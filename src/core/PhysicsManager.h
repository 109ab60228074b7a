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

    // Looks down from high above the world, and sees only what lies in the lane of the riders. Nothing over a gap.
    std::optional<float> GetGroundHeight(float posX);
    std::optional<float> GetDynamicHeight(float posX, LayerMask layers);
    // Looks down from this point, in any depth.
    std::optional<float> GetGroundHeightBelow(Vec2 pos);
    std::optional<float> GetDynamicHeightBelow(Vec2 pos, LayerMask layers);
    std::optional<float> GetLowestDynamicHeight(float posX);
    // In any depth, too. True when there is something; otherwise height and normal stay as they were.
    bool GetGroundHeightAndNormal(float posX, float& height, Vec2& normal);
    bool GetGroundHeightAndNormal(Vec2 pos, float& height, Vec2& normal);
    bool GetDynamicHeightAndNormal(float posX, LayerMask layers, float& height, Vec2& normal);
    bool GetDynamicHeightAndNormal(Vec2 pos, LayerMask layers, float& height, Vec2& normal);
    std::optional<float> GetDistanceToCeiling(Vec2 pos);

    bool IsPointInCave(Vec2 pos);
    bool IsPointAboveCave(Vec3 pos);
    bool IsPositionInOrAboveCave(int) { return false; }

    // What the last of these questions has hit. GetLowestDynamicHeight and IsPointAboveCave leave it as it was.
    const RayHit2D& RaycastResults() const { return m_heightRaycastResults; }

private:
    bool Cast(Vec2 origin, Vec2 direction, LayerMask layers, DepthRange depths = {});

    float m_lateralDragMultiplier = 0;
    RayHit2D m_heightRaycastResults;
    std::array<RayHit2D, MaxLowerHeightLayers> m_lowerHeightRaycastResults;
};

} // namespace vantrel
