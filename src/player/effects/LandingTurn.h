// A hero who comes down head first meets the ground with his body, and by then his head would be deep in the snow. So
// the figure turns onto its board a little ahead of the body, which goes on as it must.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Actor;
class ModelMesh;

class LandingTurn : public Component {
    COMPONENT(LandingTurn, Component)
public:
    // From the body's middle to the top of the head.
    float reach = 4;
    // Degrees from upright at which the figure may still slide on the ground, and how fast it gets there.
    float mostOnGround = 25;
    float speed = 1500;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override { Show(0); }

private:
    // Degrees by which the figure has to be turned against the body.
    float FindTurn();
    void Show(float turn);

    Ref<Actor> m_actor;
    Ref<ModelMesh> m_figure;
    Vec3 m_place;
    Quat m_rotation;
    // Degrees from upright, and the side on which the figure is held there while the body leans further.
    float m_mostLean = 180;
    float m_heldSide = 0;
};

} // namespace vantrel
