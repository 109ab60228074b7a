// Hangs so low that the head of a hero on a mount goes through it. It gives way there, and neither hurts nor slows him.
#pragma once

#include "core/Pool.h"
#include "engine/system/Maths.h"

#include <memory>

namespace engine {
class Mesh;
class MeshRenderer;
} // namespace engine

namespace vantrel {

class Player;

class YieldToHead : public Component {
    COMPONENT(YieldToHead, Component)
public:
    // Cloth is lifted and falls back. All else breaks off.
    bool isCloth = false;
    // Appears where the hero's head touches it first, and moves on with his head.
    Ref<Object> effect;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void MeasureHero(const Player& player);
    // How high the hero and all that he rides reach where this corner of the mesh hangs.
    float TopAt(Vec3 corner) const;
    void GiveWay();
    void DropLooseParts();

    Ref<engine::MeshRenderer> m_renderer;
    Ref<engine::Mesh> m_whole;
    // A copy that is broken or lifted, once the hero's head has touched it.
    std::unique_ptr<engine::Mesh> m_own;
    PooledRef m_effect;
    // How high the hero reaches below each piece of the mesh, from its left end to its right.
    std::vector<float> m_tops;
    // How high the middle of the hero's body is.
    float m_middle = 0;
};

} // namespace vantrel
