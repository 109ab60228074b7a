// Things that choose, each time they are switched on, whether and as what they are there.
#pragma once

#include "core/Common.h"
#include "core/Pool.h"
#include "engine/object/Asset.h"
#include "engine/system/Range.h"
#include "world/SpawnManager.h"

namespace vantrel {

// There or not, and what is linked to it too.
class RandomObject : public Component, public DespawnReceiver {
    COMPONENT(RandomObject, Component)
public:
    float chance = 0.5f;
    std::vector<Ref<Object>> linkedObjects;

    void OnDespawn() override;

protected:
    void OnEnabled() override;

private:
    void OnPoolDespawned(Object& object);
};

// Something from the pool comes and goes with it.
class RandomPrefab : public Component {
    COMPONENT(RandomPrefab, Component)
public:
    float chance = 1;
    std::vector<Ref<Object>> prefabs;
    // On the slope and turned with it, however high this object is.
    bool onGround = false;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    PooledRef m_instance;
};

// One of the objects below it.
class RandomChild : public Component {
    COMPONENT(RandomChild, Component)
public:
    struct ChanceOverride {
        RECORD(ChanceOverride)
        Ref<Object> child;
        // Its weight: a child with twice as much comes twice as often.
        float chance = 1;
        Vector2Range randomOffset;
    };

    float chance = 1;
    std::vector<ChanceOverride> chanceOverrides;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void HideOverrides();
    void ChooseOverride();
};

// Asks the spawn manager for one of several things; its rules may refuse some.
class RandomSpawner : public Component {
    COMPONENT(RandomSpawner, Component)
public:
    struct Item {
        RECORD(Item)
        Needed<SpawnParams> spawnParams;
        int weighting = 1;
    };

    float chance = 1;
    std::vector<Item> items;
    SpawnManager::SpawnFlags spawnFlags = SpawnManager::SpawnFlags::None;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::vector<Ref<SpawnParams>> m_shuffledItems;
    PooledRef m_instance;
};

} // namespace vantrel
