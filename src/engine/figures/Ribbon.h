// A band of cloth that streams behind the place where it is tied: a scarf, a pennant.
#pragma once

#include "engine/object/Transform.h"
#include "engine/picture/Renderer.h"

namespace engine {

class Ribbon : public Renderer, PoseFollower {
    COMPONENT(Ribbon, Renderer)
public:
    // After the animator has moved what it is tied to.
    static constexpr int FrameOrder = -80;

    int segments = 9;
    float length = 2;
    // Where it is tied, and at its end.
    float width = 0.3f;
    float endWidth = 0.4f;
    Color startColor;
    Color endColor;
    // How the air moves, in the world.
    Vec3 wind{-4, 0.5f, 0};
    // How fast it would sink in still air.
    float weight = 4;
    // How far it flaps at full speed, in degrees.
    float flutter = 26;
    // 0 is frozen stiff: it keeps its shape and turns with what it is tied to.
    float softness = 1;
    // Degrees about the upright axis: what streams to the left then comes nearer to the viewer.
    float turn = 0;

    Bounds GetBounds() const override;
    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void OnPoseSet() override {}
    void OnMoved(Vec3 offset) override;
    void Draw(DrawList& list, const Camera& camera) const override;
    // The direction in which the air and its weight pull it.
    float PullAngle(Vec3 velocity) const;
    void PlaceKnots(float speed);
    float Tilt() const;

    // Where each segment leads, in degrees. Every one follows the one before.
    std::vector<float> m_angles;
    std::vector<Vec3> m_knots;
    float m_phase = 0;
    float m_lastTilt = 0;
};

} // namespace engine
