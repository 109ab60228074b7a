// A prop that goes when the threat reaches it, or when somebody smashes it.
#pragma once

#include "core/Pool.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Player;

class AvalancheDestroyable : public Component, public DespawnReceiver {
    COMPONENT(AvalancheDestroyable, Component)
public:
    enum class DestroyMode { Despawn, Disable };

    std::string category;
    DestroyMode mode = DestroyMode::Despawn;
    // The point that the threat has to reach, in the prop's own space.
    Vec3 offset;
    Ref<Object> destroyEffect;

    static inline StaticEvent<AvalancheDestroyable&, Player&> DestroyedByPlayer;

    // The player may be null.
    void Destroy(Player* player);

protected:
    void OnFixedStep() override;

private:
    // A piece of the slope that is laid again has all its props.
    void OnDespawn() override;

    bool m_isGone = false;
};

} // namespace vantrel
