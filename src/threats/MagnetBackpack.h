// The magnet on the hero's back: draws in the collectables around him.
#pragma once

#include "core/Common.h"
#include "engine/physics/Contact2D.h"

namespace engine {
class Body2D;
}

namespace vantrel {

class MagnetBackpack : public Component, public TriggerReceiver {
    COMPONENT(MagnetBackpack, Component)
public:
    // After the figure that wears it has moved.
    static constexpr int FrameOrder = 10;

    // What is seen.
    Needed<Object> backpack;
    Ref<Object> applyEffectPrefab;
    // Seen around the hero as long as the magnet works.
    Ref<Object> activeEffectPrefab;
    Ref<Object> expiryEffectPrefab;

    void OnTriggerEnter(Collider2D& other) override;
    // What came near while he was caught is drawn in once he is brought back.
    void OnTriggerStay(Collider2D& other) override { OnTriggerEnter(other); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void SpawnEffects();

    Ref<Body2D> m_rigidbody;
    bool m_snapPosition = false;
    Ref<Object> m_activeEffectInstance;
};

} // namespace vantrel
