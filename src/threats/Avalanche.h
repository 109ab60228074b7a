// A slide of snow that rolls down behind the hero, faster the further ahead he is, and higher the longer the run. Its
// body is the way that it has come: a ring of places from which the mesh is drawn, and within which everybody is lost.
#pragma once

#include "engine/content/Layers.h"
#include "engine/picture/Strip.h"
#include "engine/system/Range.h"
#include "threats/Threat.h"

namespace engine {
class Camera;
class ClipPlayer;
class Material;
class ParticleSystem;
} // namespace engine

namespace vantrel {

class ThreatDestroyable;

// A prop that was thrown out of the avalanche.
class LavaFlowDebris {
public:
    LavaFlowDebris(ThreatDestroyable& target, Vec3 velocity, float spinSpeed);
    // False when it is gone.
    bool Run();

private:
    Ref<ThreatDestroyable> m_target;
    Vec3 m_velocity;
    float m_spinSpeed;
};

class Avalanche : public Threat {
    COMPONENT(Avalanche, Threat)
public:
    struct DistanceModifier : Threat::DistanceModifier {
        RECORD(DistanceModifier)
        float trailHeightIncrease = 1;
        // Seconds by which the clip of its effects goes on over this part of the run.
        float effectsAnimDuration = 1;
    };

    float caveHelperSpeedRatio = 0.75f;
    float gravity = -40;
    float rotationFilter = 5;
    LayerMask groundLayerMask;
    // Nobody is lost who is no deeper than this in the snow.
    float killGraceDistance = 0.25f;
    std::vector<DistanceModifier> distanceModifiers;

    Ref<Material> trailMaterial;
    // How high its whole body is, as the run begins.
    GrowingFloat trailHeight = 10;
    // How many segments are its front, which rises to the full height.
    int trailHeadSegmentCount = 20;
    int trailSegmentCount = 100;
    float trailSegmentSeparation = 0.5f;
    // How far its body reaches towards the viewer and away from him, and how far its middle lies behind the riders.
    float trailSegmentDepth = 4.9f;
    float trailOffsetZ = 0;
    // How fast snow that hangs in the air comes down.
    float tailFallGrowthSpeed = 5;
    Vec2 uvScrollSpeed{-0.2f, 0};
    float uTileDistance = 20;

    Ref<Object> effectsPrefab;
    float effectsRotationFilter = 5;
    // Props that may burn are thrown away instead of buried. Degrees above the way ahead, units and degrees a second.
    bool launchDestroyables = false;
    FloatRange launchAngle{60, 70};
    FloatRange launchSpeed{50, 60};
    FloatRange launchSpinSpeed{90, 360};
    Ref<Object> launchEffect;

    bool Contains(Vec3 position) const override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnLocationOriginChanged(Vec3 offset) override;
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    struct Segment {
        Vec3 position;
        Vec3 dir = Vec3::Up;
        float heightRatio = 0;
        float terrainOffset = 0;
        float fallHeight = 0;
        float textureX = 0;
    };

    void Grow();
    void UpdateMovement();
    void Move(const Camera& camera, float seconds);
    void UpdateDestruction();
    void Launch(ThreatDestroyable& prop);
    void UpdateTrail();
    void AddSegment(Vec3 position);
    void RaiseHead(float progress);
    void WriteRow(size_t row, const Segment& segment);
    void SetIsOffscreen(bool isOffScreen);

    Ref<ClipPlayer> m_effectsAnim;
    Ref<Transform> m_effectsNode;
    std::vector<Ref<ParticleSystem>> m_effectEmitters;
    Ref<AudioSource> m_audioSource;
    Quat m_lastEffectsNodeRotation;
    bool m_isOffScreen = false;

    // The newest first.
    std::vector<Segment> m_segments;
    float m_lastTerrainHeight = 0;
    Ref<Object> m_trail;
    Strip m_body;
    std::vector<LavaFlowDebris> m_debrisList;
};

} // namespace vantrel
