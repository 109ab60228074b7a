// A creature or vehicle that the hero can do something with when he runs into it: ride it, take it along, follow it,
// knock it over, or pass it.
#pragma once

#include "core/Common.h"
#include "engine/physics/Contact2D.h"
#include "presentation/models/ModelMesh.h"

namespace vantrel {

class Actor;
class Attachment;
class AvalancheDestroyable;
class Player;

class InteractionTrigger : public Component, public TriggerReceiver {
    COMPONENT(InteractionTrigger, Component)
public:
    struct PrefabOverride {
        RECORD(PrefabOverride)
        std::vector<Ref<Player>> sources;
        Ref<Player> prefab;
    };
    struct MountConfig {
        RECORD(MountConfig)
        Ref<Player> prefab;
        // Mounts for heroes who come in particular bodies.
        std::vector<PrefabOverride> prefabOverrides;
        Ref<Object> effect;
        Vec3 spawnDirectionOverride;
        // In the new body's own space. 0 leaves the hero his velocity.
        Vec3 velocityOverride;
        bool usePlayerPosition = true;
        bool usePlayerRotation = true;
        bool startIgnited = false;
        // The hero can mount it also during tricks, and while his body may not mount again yet.
        bool instantMount = false;
        std::vector<Ref<Attachment>> randomAttachments;
        int numInitialRandomAttachments = 0;
    };
    struct FollowConfig {
        RECORD(FollowConfig)
        std::vector<Ref<Player>> leaderPrefabs;
    };
    struct AttachConfig {
        RECORD(AttachConfig)
        Ref<Attachment> prefab;
        Ref<Object> effect;
    };
    struct TumbleConfig {
        RECORD(TumbleConfig)
        // What it is once it is knocked over.
        Ref<Object> prefab;
        // Categories of the bodies that knock it over.
        std::vector<std::string> categories;
        Vec3 kickVelocity;
        Ref<Object> effect;
        ModelMesh::ModelEvent modelEvent{"detach"};
    };
    struct PassConfig {
        RECORD(PassConfig)
        Ref<Object> effect;
        bool disableOnPass = false;
    };

    // Radius of the circle that it gets when it has no collider of its own.
    float radius = 1;
    std::string category = "unknown";
    // Seconds from when it is switched on until it can be used.
    float initialDelay = 1;
    MountConfig mountConfig;
    FollowConfig followConfig;
    AttachConfig attachConfig;
    TumbleConfig tumbleConfig;
    PassConfig passConfig;
    // Once used it only loses its colliders and children. Otherwise all of it is gone.
    bool disableOnTrigger = false;
    Ref<Object> owner;
    Ref<AvalancheDestroyable> destroyableOwner;

    static inline StaticEvent<InteractionTrigger&, Player&> Tumbled;
    static inline StaticEvent<InteractionTrigger&, Player&> Passed;

    Actor* GetActor() const;
    bool IsMountable(const Player& current) const;
    void HandlePlayerTrigger(Player& player);
    // Called by the hero's body once it has decided to mount. A trigger that belongs to a template stays as it is.
    Player* Mount(Player& current, bool sendEvents, bool interactionIsPrefab);
    bool CausesTumble(const Player& player) const;
    void Disable(Player& player);

    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;

private:
    void SpawnHere(const Ref<Object>& effect) const;
    void Tumble(Player& player);

    std::vector<Ref<Collider2D>> m_colliders;
    Ref<Actor> m_actor;
    double m_startTime = 0;
};

} // namespace vantrel
