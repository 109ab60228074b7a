// Hot ground: it lights the hero, or tosses him if he touches it.
#pragma once

#include "player/FlamePowerup.h"
#include "player/contacts/CollisionHandler.h"

namespace vantrel {

class Player;

// Lights the hero again and again while he stays on it.
class BoostTrigger : public CollisionHandler {
    COMPONENT(BoostTrigger, CollisionHandler)
public:
    // His flame becomes at least this strong.
    FlamePowerup::Level ignitionLevel = FlamePowerup::Level::Yellow;
    float contactTimeBeforeBoost = 0.05f;
    float timeBetweenBoosts = 0.5f;

    static inline StaticEvent<> Boosted;

    void CollisionEnter(Actor& actor, const Actor::ContactInfo& contact) override;
    void CollisionStay(Actor& actor, const Actor::ContactInfo& contact) override;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnPlayerRemoved(Player&) { m_state.collidedPlayer = nullptr; }

    struct State {
        // Who has touched it since the last step.
        Ref<Player> collidedPlayer;
        double collisionStartTime = 0;
        double lastBoostTime = 0;
    };
    State m_state;
};

// Sets everybody on fire, a moment after the first touch.
class BurnTrigger : public CollisionHandler {
    COMPONENT(BurnTrigger, CollisionHandler)
public:
    float contactTimeBeforeBurn = 0.05f;

    void CollisionEnter(Actor& actor, const Actor::ContactInfo& contact) override;

protected:
    void OnEnabled() override { m_collidingActors.clear(); }
    void OnFixedStep() override;

private:
    struct CollidingActor {
        double collisionStartTime;
        Ref<Actor> actor;
        // The pool may have handed the same body to somebody else meanwhile.
        uint64_t spawnSerial;
    };
    std::vector<CollidingActor> m_collidingActors;
};

} // namespace vantrel
