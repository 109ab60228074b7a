// Objects that come and go are used again. What is despawned in a frame is handed out again in the next one at the
// earliest.
#pragma once

#include "core/Singleton.h"
#include "engine/object/Asset.h"
#include "engine/object/Object.h"

namespace vantrel {

// Told when the pool takes an object back, also on inactive components.
struct DespawnReceiver {
    virtual void OnDespawn() = 0;

protected:
    ~DespawnReceiver() = default;
};

// All instances of one template. A table that is kept beyond its world is empty and spawns nothing.
class PoolTable {
public:
    explicit PoolTable(Object& prefab) : m_name(prefab.Name()), m_prefab(&prefab) {}

    const std::string& Name() const { return m_name; }
    // Objects that were despawned in this frame still count, destroyed ones don't.
    int ActiveCount() const;
    // May name dead ones. Grows with every spawn, so walk it by index where hooks can run.
    const std::vector<Ref<Object>>& ActiveObjects() const { return m_inUse; }

    Object* Spawn(Vec3 position, const Quat& rotation);
    // Does nothing with an object that isn't in use: given back twice, it would be handed to two owners later.
    void Despawn(Object& object);
    // Brings the whole number up to the count.
    void Preallocate(int count);
    void ReleaseAll();
    // Makes what was despawned free for the next spawn.
    void Update();

private:
    std::string m_name;
    Ref<Object> m_prefab;
    std::vector<Ref<Object>> m_inUse;
    // The one that was freed first is used first.
    std::vector<Ref<Object>> m_free;
    std::vector<Ref<Object>> m_despawnQueue;
};

class Pool : public Singleton<Pool> {
    COMPONENT(Pool, Singleton<Pool>)
public:
    // What a world makes while it loads, so that the ride doesn't wait for it.
    struct Preallocation {
        RECORD(Preallocation)
        std::string name;
        Ref<Object> prefab;
        int count = 0;
    };

    static inline StaticEvent<Object&> Despawned;

    // Null without a pool, and when the template is missing.
    static Object* Spawn(Object* prefab, Vec3 position = {}, const Quat& rotation = {});
    template <class T>
    requires(!std::is_same_v<T, Object>) static T* Spawn(const T* prefab, Vec3 position = {}, const Quat& rotation = {})
    {
        Object* spawned = prefab ? Spawn(&prefab->GetObject(), position, rotation) : nullptr;
        return spawned ? spawned->GetComponent<T>() : nullptr;
    }
    // What the pool didn't spawn is destroyed.
    static void Despawn(Object* object);
    static void Despawn(Component* component) { Despawn(component ? &component->GetObject() : nullptr); }
    static std::shared_ptr<PoolTable> GetTable(Object* prefab);
    static const std::vector<std::shared_ptr<PoolTable>>& Tables();

    // Another number each time an object is handed out, and 0 while it isn't.
    static uint64_t SpawnSerial(const Object* object);

    int GetActiveCount(Object* prefab) const;
    void DoPreallocate(Object* prefab, int count);
    // Before everything else in a frame.
    void Update();

protected:
    void OnCreated() override;

private:
    friend class PoolTable;

    const std::shared_ptr<PoolTable>& FindTable(Object& prefab);
    void OnLocationUnloaded();
    void OnOriginChanged(Vec3 offset);

    std::vector<std::shared_ptr<PoolTable>> m_tables;
    std::unordered_map<uint64_t, size_t> m_prefabToTable;
    std::unordered_map<uint64_t, PoolTable*> m_instanceToTable;
    std::unordered_map<uint64_t, uint64_t> m_serials;
    uint64_t m_lastSerial = 0;
    bool m_hasDespawned = false;
    bool m_isReleasing = false;
};

// A reference to something spawned that others may give back: null from then on, also when the pool has handed the same
// object to somebody else.
class PooledRef {
public:
    PooledRef() = default;
    PooledRef(Object* spawned) : m_object(spawned), m_serial(Pool::SpawnSerial(spawned)) {}

    Object* Get() const { return m_serial && Pool::SpawnSerial(m_object) == m_serial ? m_object.Get() : nullptr; }
    void Despawn() { Pool::Despawn(std::exchange(*this, {}).Get()); }

private:
    Ref<Object> m_object;
    uint64_t m_serial = 0;
};

} // namespace vantrel
