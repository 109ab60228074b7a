// Water in a channel of the ground: it stands as the terrain says, and is laid ahead of the view. Where the channel
// comes down to the sea it ends.
#pragma once

#include "core/Common.h"
#include "engine/picture/Strip.h"
#include "world/scenery/ViewScenery.h"
#include "world/scenery/WaterLine.h"

namespace vantrel {

class River : public Component {
    COMPONENT(River, Component)
public:
    // Once the camera stands.
    static constexpr int FrameOrder = 120;

    static Ref<River> Instance() { return *s_instance; }

    float riverDepth = 0.5f;
    // How deep below its surface the water is drawn.
    float maxPoolDepth = 10;
    float segmentWidth = 1;
    // How deep the mesh of the water is made, until the first frame shapes it.
    float segmentHeight = 40;
    // It is seen this much higher than it is felt.
    float surfaceOffset = 0.25f;
    // From the riders towards the viewer, and to the bank behind them.
    float surfaceFrontWidth = 2.4f;
    float surfaceBackWidth = 5;
    // The river is as wide as the view is here.
    float surfaceDistance = 30;
    float surfaceTextureTileDistance = 100;
    // The size of the bank: along the ground's normal, and away from the viewer.
    float backgroundHeight = 1;
    float backgroundWidth = 2;
    float backgroundTextureTileDistance = 20;
    int lookAheadSegmentCount = 100;
    Ref<Material> material;
    Ref<Material> backgroundMaterial;
    Ref<Material> surfaceTopMaterial;
    Ref<Material> surfaceBottomMaterial;
    // Its pattern runs to the left.
    float surfaceSpeed = 10;

    // All of these know only the water that is laid.
    std::optional<float> GetHeight(float posX) const { return m_line.HeightAt(posX); }
    bool GetHeightAndNormal(float posX, float& height, Vec2& normal) const
    {
        return m_line.HeightAndNormalAt(posX, height, normal);
    }
    bool GetBackgroundOffset(float posX, Vec3& backgroundOffset) const;
    std::optional<float> Raycast(Vec3 start, Vec3 end, Vec3 boundsMin, Vec3 boundsMax) const
    {
        return m_line.RayCast(start.XY(), end.XY(), boundsMin.x, boundsMax.x);
    }
    float GetDepth(Vec3 pos) const;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    struct Segment {
        // In the world.
        float pos = 0;
        float depth = 0;
        Vec2 backgroundOffset;
    };

    void Reset();
    void OnLocationOriginChanged(Vec3 offset);
    void FitView();
    void FollowCamera();
    void FillSegments();
    void UpdateMeshes();
    void MakeMeshes();

    static inline PerGame<Ref<River>> s_instance;
    // First the segments that are seen, then those that lie ahead of the view.
    WaterLine<Segment> m_line;
    int m_visibleSegmentCount = 0;
    // How many have water, from the left.
    int m_filledSegmentCount = 0;
    // Where the channel has come down to the sea.
    std::optional<float> m_oceanPosX;
    ViewWidth m_width;
    Strip m_waterMesh;
    Strip m_surfaceMesh;
    Strip m_backgroundMesh;
    float m_surfaceUVOffset = 0;
};

} // namespace vantrel
