// Things that notice the player when he comes close.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Actor;
class Attachment;
class AvalancheDestroyable;
class Player;

class PlayerTrigger : public Component {
    COMPONENT(PlayerTrigger, Component)
public:
    // One unit is added to it.
    float radius = 1;

protected:
    // Once each time he comes in.
    virtual void OnPlayerTrigger(Player& player) = 0;

    void OnEnabled() override { m_playerInsideTrigger = false; }
    void OnFixedStep() override;

private:
    bool m_playerInsideTrigger = false;
};

// Names a rider who waits there. Older places still have it; coming close does nothing.
class AttachmentTrigger : public PlayerTrigger {
    COMPONENT(AttachmentTrigger, PlayerTrigger)
public:
    Unused<Ref<Attachment>> attachment;

protected:
    void OnPlayerTrigger(Player&) override {}
};

// Something at the roadside that can be ridden.
class PlayerSkierMountTrigger : public PlayerTrigger {
    COMPONENT(PlayerSkierMountTrigger, PlayerTrigger)
public:
    Ref<AvalancheDestroyable> destroyableOwner;
    std::string mountCategory = "unknown";
    Ref<Player> prefab;
    // Seconds after it was switched on.
    float initialMountDelay = 1;
    // Degrees; 0 is none.
    float spawnRotationOverride = 0;
    // As the new body lies; none keeps the velocity.
    Vec3 velocityOverride;
    bool usePlayerPosition = true;
    bool usePlayerRotation = true;
    bool startIgnited = false;
    bool disableOnMount = false;
    bool destroyOnMount = true;
    // Also while the body may not mount again yet.
    bool instantMount = false;
    bool disableOnPass = false;
    Ref<Object> passEffect;
    std::vector<Ref<Attachment>> randomAttachments;
    int numInitialRandomAttachments = 1;

    bool IsMountable(const Player& current) const;
    // For the player, once he has decided.
    Player* Mount(Player& current, bool sendEvents);

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnPlayerTrigger(Player& player) override;

private:
    Ref<Actor> m_actor;
    double m_startTime = 0;
};

} // namespace vantrel
