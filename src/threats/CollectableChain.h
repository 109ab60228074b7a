// Collectables that belong together. Getting them all is rewarded.
#pragma once

#include "core/WorldPoint.h"
#include "engine/physics/Contact2D.h"
#include "player/FlamePowerup.h"
#include "threats/CollectableManager.h"

namespace vantrel {

class Collectable;
class Player;

class CollectableChain : public Component {
    COMPONENT(CollectableChain, Component)
public:
    using PositionNode = CollectableManager::PositionNode;

    struct ChainSettings {
        RECORD(ChainSettings)
        // None gives no reward at all.
        FlamePowerup::Level chainIgnitionLevel = FlamePowerup::Level::Yellow;
        Ref<Object> chainEffect;
    };
    // Where along the way it may lie. Distances are measured along the way, heights above the ground.
    struct SpawnSettings {
        RECORD(SpawnSettings)
        // From the one before of the same kind.
        float minSeparation = 0;
        float maxSeparation = 0;
        // Once the hero has gathered the whole chain, the next ones of its kind keep away this many times further.
        float collectSeparationMultiplier = 1;
        // For the first collectable.
        float maxInitialHeightAboveGround = 0;
        float minHeightAboveGround = 0;
        float minDistanceToCeiling = 0;
        // Since the ground was left; 0 is on the ground.
        float minDistanceAfterLaunch = 0;
        float maxDistanceAfterLaunch = 0;
        // Room that has to follow. Each further point of the way adds its whole distance from the last collectable, so
        // the room is shorter than this.
        float minClearDistanceAfterSpawn = 0;
        // Its collectables turn with the way.
        bool matchSpawnDirection = false;
    };

    Needed<Collectable> collectablePrefab;
    std::string chainCategory;
    // Above the way.
    float height = 0;
    // From one collectable to the next.
    float radius = 0;
    ChainSettings chainSettings;
    SpawnSettings spawnSettings;

    // The hero, the category of the collectables and that of the chain.
    static inline StaticEvent<Player&, const std::string&, const std::string&> ChainCollected;

    virtual int NodeCount() const = 0;
    virtual int ChainCount() const = 0;
    virtual void SpawnChain(const std::vector<PositionNode>& positionNodes) = 0;

    Collectable* Spawn(Vec3 position, const Quat& rotation);
    void OnPlayerCollect(Player& player, Collectable& collectable);
    void OnCollectableDespawn(Collectable& collectable);
    // What is flying to the hero counts as collected.
    void DespawnAll();
    bool HasCollectables() const { return !m_collectables.empty(); }
    Vec3 LastSpawnedPosition() const { return m_lastSpawnedPosition; }

protected:
    void OnCreated() override;
    void OnEnabled() override;

    std::vector<Ref<Collectable>> m_collectables;

private:
    bool Remove(const Collectable& collectable);

    bool m_hasDespawnedAnyCollectables = false;
    bool m_isDespawningAll = false;
    WorldPoint m_lastSpawnedPosition;
};

class CollectableChain_Line : public CollectableChain {
    COMPONENT(CollectableChain_Line, CollectableChain)
public:
    int lineCount = 0;

    int NodeCount() const override { return lineCount; }
    int ChainCount() const override { return lineCount; }
    void SpawnChain(const std::vector<PositionNode>& positionNodes) override;
};

// Stands across the way. Riding through its trigger draws in the whole of it.
class CollectableChain_Ring : public CollectableChain, public TriggerReceiver {
    COMPONENT(CollectableChain_Ring, CollectableChain)
public:
    // The ring's radius upwards. In depth it is the `radius` of the chain.
    int ringRadius = 0;
    int ringDivisions = 0;

    int NodeCount() const override { return 1; }
    int ChainCount() const override { return ringDivisions; }
    void SpawnChain(const std::vector<PositionNode>& positionNodes) override;
    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnEnabled() override;

private:
    bool m_hasTriggered = false;
};

// Puts a chain at a fixed place of the world, straight along its own right. On a piece of slope none of it lies lower
// above the ground than the chain's `height`.
class CollectableChainSpawner : public Component {
    COMPONENT(CollectableChainSpawner, Component)
public:
    Needed<CollectableChain> prefab;
    float spawnChance = 0.5f;
    // All of it lies at that height.
    bool onGround = false;

    void SpawnCollectables();

protected:
    void OnEnabled() override;
    void OnDisabled() override { CancelInvoke(&CollectableChainSpawner::SpawnCollectables); }
};

// Keeps a part of the world free of chains.
class CollectableClearRegion : public Component {
    COMPONENT(CollectableClearRegion, Component)
public:
    // Widens the box to both sides.
    Vec2 offset;
    Vec2 size;

    Bounds WorldBounds() const { return {m_min, m_max}; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    WorldPoint m_min, m_max;
};

} // namespace vantrel
