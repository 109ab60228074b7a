// A line between two posts that carries the hero when he comes down on it. What he touches is a curve that never moves;
// what is seen of the rope lies a little above it, dips under him and eases back. It brings what hangs and sits on it.
#pragma once

#include "engine/picture/Strip.h"
#include "engine/system/Range.h"
#include "engine/tween/Ease.h"
#include "player/contacts/CollisionHandler.h"

namespace engine {
class MeshRenderer;
}

namespace vantrel {

class RopeAttachment;
class RopeHardpointMaster;
class RopeHardpointSlave;
class RopeNPC;

class Rope : public PassableCollisionHandler {
    COMPONENT(Rope, PassableCollisionHandler)
public:
    struct RopeNPCConfig {
        RECORD(RopeNPCConfig)
        Needed<RopeNPC> prefab;
        IntRange spawnCount{1, 1};
        // The chance that any of them are there.
        float spawnChance = 0.5f;
    };

    // Along x.
    float distanceBetweenPoints = 5;
    // How far it hangs through, in percent of its width.
    float minSlackness = 2;
    float maxSlackness = 10;
    float thicknessAtEdge = 0.25f;
    float thicknessAtCentre = 0.25f;
    Ease thicknessEaseType = Ease::Linear;
    // What is seen lies at most this far above what is touched.
    float maxRestingHeight = 0.75f;
    // How far around him it dips, and how fast.
    float deformStrength = 150;
    float deformSpeed = 30;

    // Ground that comes nearer than this keeps a rope from being strung, except near its ends.
    LayerMask heightTestLayerMask;
    float clearanceAbove = 4;
    float clearanceBelow = 7;
    float clearanceStartDistance = 10;
    float clearanceEndDistance = 10;
    float collisionDepth = -0.1f;

    std::vector<Ref<RopeAttachment>> attachmentPrefabs;
    // Attachments for each 100 units of the rope's width.
    float minAttachmentDensity = 15;
    float maxAttachmentDensity = 25;
    float attachmentStartEndPadding = 0;
    bool evenlySpaceAttachments = false;
    // Seconds that somebody has to be on the rope before he knocks off what he touches.
    float attachmentTouchMinContactTime = 0.1f;
    std::vector<RopeNPCConfig> npcConfigs;

    Ref<PhysicsMaterial2D> physicsMaterial;
    Ref<Material> ropeMaterial;

    Event<> PlayerHitRope;

    // The rope stands at the slave, its left end. False, and nothing is strung, when the two are too near each other.
    bool Attach(RopeHardpointMaster& master, RopeHardpointSlave& slave);
    // Asked of the template.
    bool WouldCollide(Vec3 masterPos, Vec3 slavePos) const;

    // Places on what is seen, from 0 at the left end to 1.
    Vec3 CalculateAttachmentPosition(float xPercent) const;
    Quat CalculateAttachmentRotation(float xPercent, float attachmentRadius) const;
    float TotalWidth() const;
    double LastModifiedTime() const { return m_lastModifiedTime; }

    int CalculateSegmentCount(float width) const { return int(std::floor(width / distanceBetweenPoints)); }
    int CalculatePointCount(float width) const { return CalculateSegmentCount(width) + 1; }
    static Vec3 CalculatePointLocalPosition(Vec3 startToEnd, int segmentIndex, int segmentCount,
                                            float appliedSlackness);

    bool CreateTriggerWhenCreated() const override { return false; }
    void CollisionEnter(Actor& actor, const Actor::ContactInfo& contact) override;
    void CollisionStay(Actor& actor, const Actor::ContactInfo& contact) override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    // All local to the rope.
    struct RopePoint {
        Vec2 colliderPos;
        Vec2 dynamicLocalPos;
        float restingHeightAboveCollider;
    };
    // Somebody who presses on it.
    struct Weight {
        Ref<Actor> actor;
        // Where he is on the curve that is touched.
        Vec2 interpolatedLocalPos;
        double contactStartTime;
        double contactLastTime;
        float contactDuration;
    };

    // True when he wasn't on it before.
    bool AddWeight(Actor& actor);
    void CreateAttachments();
    void CreateNPCs();
    void DespawnGuests();
    void UpdateWeights();
    void UpdateMesh(bool forceUpdateMesh);
    void UpdateAttachments();
    void UpdateAttachedNPCs();
    bool IsTouched(const RopeAttachment& attachment) const;
    Vec2 TargetOf(const RopePoint& point) const;
    void WriteMesh();
    float InterpolateDynamicHeightLocal(float xPercent) const;
    float InterpolateColliderHeightLocal(float xPercent) const;

    Ref<EdgeCollider2D> m_edgeCollider;
    Ref<MeshRenderer> m_visuals;
    Strip m_strip;
    double m_lastModifiedTime = 0;
    Ref<RopeHardpointMaster> m_master;
    Vec3 m_slavePositionRelative;
    float m_appliedSlackness = 0;
    std::vector<RopePoint> m_ropePoints;
    std::vector<Weight> m_weights;
    std::vector<Ref<RopeAttachment>> m_attachments;
    std::vector<Ref<RopeNPC>> m_attachedNpcs;
};

} // namespace vantrel
