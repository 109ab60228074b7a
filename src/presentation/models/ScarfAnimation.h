// A scarf, or whatever else trails: it points against the way, flutters faster with speed, turns towards a viewer who
// comes close, and can be frozen.
#pragma once

#include "core/WorldPoint.h"
#include "engine/system/Range.h"
#include "presentation/models/ModelMesh.h"

namespace engine {
class Ribbon;
}

namespace vantrel {

// A scarf has a mesh of its own, with the animation parameters "speed" and "freeze", and hears what the figure that
// wears it is told.
class ScarfAnimation : public Component, public ModelEventReceiver {
    COMPONENT(ScarfAnimation, Component)
public:
    // After animators and the camera.
    static constexpr int FrameOrder = 110;

    Needed<Transform> pivot;
    std::string freezeModelEvent = "freeze";
    std::string thawModelEvent = "thaw";
    // Until this event the scarf holds still.
    std::string attachedModelEvent = "attached";
    // How fast it flutters at the lower and at the higher of these speeds of the way.
    FloatRange animationSpeedRange{0.1f, 2};
    FloatRange movementSpeedRange{0, 50};
    // Slower than this it keeps its direction.
    float secondaryRotationSpeedThreshold = 5;
    // Filters: the share of the way per second.
    float secondaryRotationFilter = 5;
    float lookAtYaw = 45;
    float lookAtYawFilter = 15;
    Vec3 rotationOffset;

    void OnModelEvent(const ModelMesh::ModelEvent& ev) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void OnAttached();
    void OnModelLookAtUpdated(Vec3 pos, bool snap);
    void Aim(float deltaTime);
    void ApplyRotation();
    float YawToViewer() const;

    Ref<ModelMesh> m_modelMesh;
    Ref<Ribbon> m_ribbon;
    bool m_isAttached = false;
    WorldPoint m_lastPosition;
    Vec3 m_filteredRotation;
    float m_targetAngle = 0;
};

// Turns its object to where it is going.
class ScarfRotator : public Component {
    COMPONENT(ScarfRotator, Component)
public:
    static constexpr int FrameOrder = 110;

    // Metres after which it looks again where it is going.
    float movementThreshold = 2;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    WorldPoint m_lastPosition;
    Quat m_targetRotation;
};

} // namespace vantrel
