// What hurts the player when he runs into it. He decides whether it did; the hazard reacts once.
#pragma once

#include "core/Common.h"

namespace engine {
class ClipPlayer;
class Collider2D;
} // namespace engine

namespace vantrel {

class Player;

class Hazard : public Component {
    COMPONENT(Hazard, Component)
public:
    enum class OnHitBehaviour { Nothing, DisableCollidersAndChildren, Despawn, PlayAnimation };

    std::string category;
    Ref<Object> hitEffect;
    OnHitBehaviour onHit = OnHitBehaviour::DisableCollidersAndChildren;
    Ref<ClipPlayer> onHitAnimation;
    // What one hit adds to challenges that count.
    int count = 1;
    // Seen only after a hit.
    Ref<Object> replacementObject;
    bool ignoreInvulnerability = false;
    // Hangs from above: it doesn't throw the player up.
    bool isCeilingHazard = false;

    Event<bool> OnHitCallback;

    void OnHit(bool wasDamageDone);
    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnStarted() override;

private:
    void SwitchParts(bool on);

    std::vector<Ref<Collider2D>> m_colliders;
    bool m_isHit = false;
};

class Hazard_Rect : public Hazard {
    COMPONENT(Hazard_Rect, Hazard)
public:
    float width = 1;
    float height = 1;

    virtual void HitPlayer(Player& player);
};

class Hazard_Circle : public Hazard {
    COMPONENT(Hazard_Circle, Hazard)
public:
    float radius = 1;
};

class FreezeTrigger : public Hazard_Rect {
    COMPONENT(FreezeTrigger, Hazard_Rect)
public:
    void HitPlayer(Player& player) override;
};

class SnowballTrigger : public Hazard_Rect {
    COMPONENT(SnowballTrigger, Hazard_Rect)
public:
    void HitPlayer(Player& player) override;
};

} // namespace vantrel
