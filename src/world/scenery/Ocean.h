// The sea of a world: waves that travel along the way of the riders, always as wide as the view. Shallow water keeps
// them low, and behind the front of a tsunami the whole sea stands as high as it.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/picture/Strip.h"
#include "world/scenery/ViewScenery.h"
#include "world/scenery/WaterLine.h"

namespace vantrel {

// One kind of waves. Several of a kind follow each other.
class OceanWaveParams : public Component {
    COMPONENT(OceanWaveParams, Component)
public:
    Unused<std::string> waveName{"undefined"};
    // How often it comes in each round of all kinds.
    int occurances = 1;
    // From where the run began.
    float requiredDistance = 0;
    // The greatest length and count are never drawn.
    int lengthMin = 10;
    int lengthMax = 20;
    // Half of its height.
    float amplitudeMin = 1;
    float amplitudeMax = 4;
    // Above 0 the crest lies further to the right in its wave, below 0 further to the left.
    float peakOffsetMin = 0;
    float peakOffsetMax = 0;
    int countMin = 10;
    int countMax = 20;

    bool CheckCriteria(float distance) const { return distance >= requiredDistance; }
    std::string FindFault() const override;
};

class Ocean : public Component {
    COMPONENT(Ocean, Component)
public:
    // Once the camera stands.
    static constexpr int FrameOrder = 120;

    static Ref<Ocean> Instance() { return *s_instance; }

    // How a tsunami stands in the sea: where its front is, how high it is, and what is drawn on top where it comes over
    // land.
    struct Flood {
        float posX;
        float height;
        float heightOffset;
    };
    // Asks the newest tsunami, as long as there is one.
    static inline PerGame<Delegate<Flood()>> FindFlood;

    // In water without any depth waves have at most this amplitude. Depth adds to it.
    float maxShallowWaveAmplitude = 1;
    // Where the crest lies in its wave, over level ground and where that falls by `maxDepthDeltaForPeak` along the
    // wave: 1 is the middle, less is further left and more pointed.
    float maxPeakScale = 1;
    float minPeakScale = 0.5f;
    float maxDepthDeltaForPeak = 10;
    // How far the surface sways to and fro.
    float waveOffsetScale = 1;
    // How fast waves answer to the depth, a second.
    float depthIncreaseFilter = 5;
    float depthDecreaseFilter = 5;
    float segmentWidth = 1;
    // Towards the viewer the sea looks as if it were cut off. That face reaches this far down. All water is seen this
    // much higher than bodies feel it.
    float segmentHeight = 40;
    float surfaceOffset = 0.25f;
    // The crest lies this far towards the viewer and away from him; behind it the surface sinks to the level of the
    // sea.
    float surfaceExtrudeHalfWidth = 2.5f;
    float surfaceDistance = 30;
    float surfaceTextureTileDistance = 100;
    // What closes it off behind reaches this far down.
    float segmentDepth = 10;
    // A tsunami reaches back to here.
    float planeDistance = 180;
    Ref<Material> material;
    Ref<Material> backgroundMaterial;
    Ref<Material> surfaceMaterial;
    // How long its front is and how far that leans forward, and over what distance before it the waves are low.
    float tsunamiHeadLength = 10;
    float tsunamiSkewOffset = 0;
    float tsunamiSmoothDistance = 20;
    // Its height at `planeDistance`, as a share of that near by.
    float tsunamiFarScale = 0.5f;
    // Seen where its front meets the sea or the ground.
    Ref<Object> tsunamiFrontEffects;
    Ref<Material> tsunamiPlaneMaterial;
    std::vector<Ref<OceanWaveParams>> waveParamsList;
    float initialSpeed = 0;
    // How high the cut is made, until the first waves shape it.
    float MaxWaveHeight = 50;

    float Speed() const { return m_speed; }
    // In the world as it has been shifted.
    float SeaLevel() const;
    // How high the water stands, river or sea, in the world. Nothing beyond the view.
    std::optional<float> GetHeight(float posX) const;
    // For the sea alone.
    bool GetHeightAndNormal(float posX, float& height, Vec2& normal) const
    {
        return m_line.HeightAndNormalAt(posX, height, normal);
    }
    // How much of the waves is left this far behind the way, where the surface sinks to the level of the sea: 1 to 0.
    float WavesLeft(float depth) const { return 1 - InverseLerp(surfaceExtrudeHalfWidth, surfaceDistance, depth); }
    // How far it is from the start to the water, within the bounds.
    std::optional<float> Raycast(Vec3 start, Vec3 end, Vec3 boundsMin, Vec3 boundsMax) const;
    // How deep the water is there: down to the ground, or less where a limiter keeps the waves low.
    float GetDepth(Vec3 pos) const;
    void AddDepthLimiter(float startPos, float distance, float buffer, float maxDepth);
    // Back to its height and its first speed, for a ride that begins anew.
    void Reset();
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    struct Segment {
        float pos = 0;
        // To the right of where it lies at rest.
        float offset = 0;
        // Height of the surface's far edge.
        float farPos = 0;
        float tsunamiRatio = 0;
    };
    struct WaveInfo {
        float startPos = 0;
        float endPos = 0;
        float length = 1;
        float amplitude = 0;
        float peakOffset = 0;
        // At its two ends.
        float startDepth = 0;
        float endDepth = 0;
    };
    struct DepthLimiter {
        float startPos;
        float endPos;
        float buffer;
        float maxDepth;
    };

    void OnLocationOriginChanged(Vec3 offset);
    void FitView();
    void FollowCamera();
    void LayAnew(float posX);
    void ComeAgainOnTheLeft();
    void UpdateWaves();
    void LayWaves(float lastDepth);
    OceanWaveParams* NextWaveParams();
    void UpdateTsunami();
    void PlaceFrontEffects();
    void UpdateSegments();
    Segment WaveAt(const WaveInfo& wave, float posX) const;
    void UpdateMeshes();
    void MakeMeshes();

    static inline PerGame<Ref<Ocean>> s_instance;
    WaterLine<Segment> m_line;
    float m_speed = 0;
    bool m_isLaid = false;

    // From left to right.
    std::vector<WaveInfo> m_waveInfoList;
    std::vector<Ref<OceanWaveParams>> m_waveParamsQueue;
    Ref<OceanWaveParams> m_currentWaveParams;
    int m_currentWaveParamsCount = 0;
    float m_currentWaveEndPos = 0;
    std::vector<DepthLimiter> m_depthLimiters;

    // The front of the tsunami from its full height down to its foot, and which segment of the line its first one
    // replaces.
    std::vector<Segment> m_tsunamiHeadSegments;
    int m_tsunamiHeadSegmentOffset = 0;
    float m_tsunamiPosX = 0;
    Ref<Object> m_tsunamiFrontEffectsInstance;

    // How wide the view is at `surfaceDistance`, and at `planeDistance`.
    ViewWidth m_closeWidth;
    ViewWidth m_farWidth;
    Strip m_foregroundMesh;
    Strip m_surfaceMesh;
    Strip m_backgroundMesh;
    Strip m_tsunamiMesh;
};

// Flattens the waves over a stretch of sea.
class OceanWaveLimiter : public Component {
    COMPONENT(OceanWaveLimiter, Component)
public:
    float distance = 100;
    // Over this much at either end they grow again.
    float buffer = 10;
    float maxDepth = 1;

    std::string FindFault() const override { return buffer > 0 ? "" : "buffer: above 0"; }

protected:
    // Not before it stands where it was put.
    void OnEnabled() override { Invoke(&OceanWaveLimiter::AddDepthLimiter, 0); }
    void OnDisabled() override { CancelInvoke(&OceanWaveLimiter::AddDepthLimiter); }

private:
    void AddDepthLimiter();
};

} // namespace vantrel
