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
    // Comes where the head meets it, and goes through it with him.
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
    void MakeOwnMesh();
    void GiveWay();
    void DropLooseParts();

    Ref<engine::MeshRenderer> m_renderer;
    Ref<engine::Mesh> m_whole;
    // As it hangs now, once a head has met it.
    std::unique_ptr<engine::Mesh> m_own;
    PooledRef m_effect;
    // From the left end of the mesh to the right.
    std::vector<float> m_tops;
    // How high the middle of his body is.
    float m_middle = 0;
};

} // namespace vantrel
