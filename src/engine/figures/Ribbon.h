// A band of cloth that streams behind the place where it is tied: a scarf, a pennant.
#pragma once

#include "engine/object/Transform.h"
#include "engine/picture/Renderer.h"

namespace engine {

class Ribbon : public Renderer, PoseFollower {
    COMPONENT(Ribbon, Renderer)
public:
    int segments = 9;
    float length = 2;
    // Before its end, and at it.
    float width = 0.3f;
    float endWidth = 0.4f;
    Color startColor;
    Color endColor;
    // Of the air, in the world.
    Vec3 wind{-5, 1, 0};
    float gravity = 9;
    // How soon the cloth moves with the air.
    float drag = 7;
    // How wild it flaps.
    float flutter = 1;

    Bounds GetBounds() const override;
    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    struct Knot {
        Vec3 position;
        Vec3 velocity;
    };

    void OnPoseSet() override {}
    void OnMoved(Vec3 offset) override;
    void Draw(DrawList& list, const Camera& camera) const override;
    void HangDown();
    void Step(float seconds, Vec3 start);

    std::vector<Knot> m_knots;
    float m_phase = 0;
};

} // namespace engine
