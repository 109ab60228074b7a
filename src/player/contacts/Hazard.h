// What hurts the hero when he runs into it. His body decides whether it did; the hazard reacts once.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/system/Maths.h"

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
    // Hangs from above: it doesn't throw the hero up.
    bool isCeilingHazard = false;

    Event<bool> OnHitCallback;

    void OnHit(bool wasDamageDone);
    // Whether it would hurt the hero in his present state.
    bool CanHurt(const Player& player) const;
    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnStarted() override;

    // It was hit, and has gone with all its parts.
    bool IsUsedUp() const { return m_isHit && onHit == OnHitBehaviour::DisableCollidersAndChildren; }

private:
    std::vector<Ref<Collider2D>> m_colliders;
    bool m_isHit = false;
};

// Meets the hero by itself, without a collider: once each time he comes in.
class Hazard_Rect : public Hazard {
    COMPONENT(Hazard_Rect, Hazard)
public:
    // A rectangle around the object's place.
    float width = 1;
    float height = 1;

    virtual void HitPlayer(Player& player);

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    std::optional<Vec2> m_lastPlayerPoint;
    bool m_isPlayerInside = false;
};

class Hazard_Circle : public Hazard {
    COMPONENT(Hazard_Circle, Hazard)
public:
    Unused<float> radius{1};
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
