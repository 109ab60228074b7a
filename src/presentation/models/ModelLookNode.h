// Turns the head of a model, and its neck, towards whatever it should look at.
#pragma once

#include "engine/system/Range.h"
#include "engine/tween/Ease.h"
#include "presentation/models/ModelMesh.h"

namespace vantrel {

class ModelLookNode : public Component {
    COMPONENT(ModelLookNode, Component)
public:
    // After animators, and after the camera has moved.
    static constexpr int FrameOrder = 110;
    static constexpr float EaseDuration = 0.35f;
    static constexpr Ease EaseType = Ease::SineInOut;

    struct Segment {
        RECORD(Segment)
        Ref<Transform> transform;
        // Bones that turn just as this one does.
        std::vector<Ref<Transform>> slaveTransforms;
        // How the bone is turned at rest, in degrees.
        Vec3 baseLocalRotation;
        // With this the bone looks along +x of the world.
        Vec3 baseWorldRotation{-90, 90, 0};
        FloatRange yawConstraint{-30, 30};
        FloatRange pitchConstraint{-30, 30};
        bool useRoll = false;
        FloatRange rollConstraint{-30, 30};

        Quat baseLocalRotationQuat;
        // The world's axes as the bone sees them when it has baseWorldRotation. It turns about these.
        Vec3 referenceUpDir, referenceRightDir, referenceForwardDir;
        Quat filteredRotation;
        Quat lastLookAtRotation;
        float filteredLookStrength = 0;
    };

    // The first one is where the eyes are.
    std::vector<Segment> segments;
    bool debugForceInit = false;
    // The share of the way per second.
    float LookAtFilter = 8;
    // How far round a head follows, more and more weakly: at 0 to its side, at 1 all the way back.
    float LookStrengthOffset = 0.5f;

    // Switched by clips. The head turns only while its ModelMesh allows it, too.
    bool IsLookAtEnabled = true;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void OnModelLookAtUpdated(Vec3 lookAtPos, bool snap);
    void OnModelLookAtDisabled() { m_hasLookDir = false; }
    void OnModelLookChanged(bool lookAtEnabled) { IsLookAtEnabled = lookAtEnabled; }
    void InitSegments();
    void UpdateSegment(Segment& segment) const;
    void SmoothResetSegment(Segment& segment) const;

    Ref<ModelMesh> m_mesh;
    Vec3 m_lookDir;
    bool m_hasLookDir = false;
    bool m_snapNextUpdate = false;
    // 0 is the animated pose.
    float m_easeRatio = 0;
};

// All heads look here, as long as it is there.
class ModelLookTarget : public Component {
    COMPONENT(ModelLookTarget, Component)
protected:
    void OnLateFrame() override;
    void OnDisabled() override;
};

} // namespace vantrel
