// Things that notice the hero when he comes close.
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
    // The hero is noticed one unit further away than this.
    float radius = 1;

protected:
    // Once each time the hero comes in.
    virtual void OnPlayerTrigger(Player& player) = 0;

    void OnEnabled() override { m_playerInsideTrigger = false; }
    void OnFixedStep() override;

private:
    bool m_playerInsideTrigger = false;
};

// Names a rider who waits there. Nothing happens when the hero comes close.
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
    // Seconds from when it is switched on until it can be used.
    float initialMountDelay = 1;
    // Degrees to which the new body is turned. 0 leaves that to usePlayerRotation.
    float spawnRotationOverride = 0;
    // In the new body's own space. 0 leaves the hero his velocity.
    Vec3 velocityOverride;
    bool usePlayerPosition = true;
    bool usePlayerRotation = true;
    bool startIgnited = false;
    bool disableOnMount = false;
    bool destroyOnMount = true;
    // The hero can mount it also while his body may not mount again yet.
    bool instantMount = false;
    bool disableOnPass = false;
    Ref<Object> passEffect;
    std::vector<Ref<Attachment>> randomAttachments;
    int numInitialRandomAttachments = 1;

    bool IsMountable(const Player& current) const;
    // Called by the hero's body once it has decided to mount.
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
