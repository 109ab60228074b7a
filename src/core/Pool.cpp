#include "core/Pool.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/object/Frame.h"
#include "engine/physics/Body2D.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Pool::Preallocation, name, prefab, count)
FIELDS(Pool)

Object* PoolTable::Spawn(Vec3 position, const Quat& rotation)
{
    if (!m_prefab)
        return nullptr;
    while (!m_free.empty()) {
        Ref<Object> oldest = m_free.front();
        m_free.erase(m_free.begin());
        if (!oldest)
            continue;
        // In the list first: its own hooks may despawn it again.
        m_inUse.push_back(oldest);
        oldest->GetTransform().SetWorldPose(position, rotation);
        oldest->SetActive(true);
        return oldest.Unchecked();
    }
    Object* fresh = Instantiate(m_prefab, position, rotation, nullptr, false);
    m_inUse.push_back(fresh);
    Pool::Instance()->m_instanceToTable[fresh->Id()] = this;
    fresh->SetActive(true);
    return fresh;
}

void PoolTable::Despawn(Object& object)
{
    Ref<Object> despawned(&object);
    bool isInUse = std::find(m_inUse.begin(), m_inUse.end(), despawned) != m_inUse.end();
    bool isQueued = std::find(m_despawnQueue.begin(), m_despawnQueue.end(), despawned) != m_despawnQueue.end();
    // Twice would hand it to two owners later.
    if (!isInUse || isQueued)
        return;
    m_despawnQueue.push_back(despawned);
    object.EachInChildren<DespawnReceiver>([](DespawnReceiver& receiver) { receiver.OnDespawn(); });
    if (!despawned)
        return;
    // Also from under something inactive, with which it would go.
    object.SetParent(nullptr);
    object.SetActive(false);
    Pool::Despawned.Raise(object);
}

void PoolTable::Update()
{
    for (const Ref<Object>& object : m_despawnQueue) {
        std::erase(m_inUse, object);
        if (!object)
            continue;
        if (auto* body = object->GetComponent<Body2D>()) {
            body->SetVelocity({});
            body->SetAngularVelocity(0);
        }
        m_free.push_back(object);
    }
    m_despawnQueue.clear();
    // What others have destroyed doesn't count any more.
    std::erase_if(m_inUse, [](const Ref<Object>& object) { return !object; });
}

void PoolTable::Preallocate(int count)
{
    int missing = count - int(m_inUse.size() + m_free.size());
    for (int i = 0; i < missing && m_prefab; i++) {
        Object* ready = Instantiate(m_prefab, nullptr, false);
        Pool::Instance()->m_instanceToTable[ready->Id()] = this;
        m_free.push_back(ready);
    }
}

void PoolTable::ReleaseAll()
{
    m_prefab = nullptr;
    // Hooks may spawn and despawn meanwhile, so the lists are taken out first.
    auto inUse = std::exchange(m_inUse, {});
    auto free = std::exchange(m_free, {});
    m_despawnQueue.clear();
    for (const Ref<Object>& object : inUse) {
        if (object)
            object->EachInChildren<DespawnReceiver>([](DespawnReceiver& receiver) { receiver.OnDespawn(); });
        DestroyNow(object.Get());
    }
    for (const Ref<Object>& object : free)
        DestroyNow(object.Get());
}

// Before everything else of the frame: what it frees wasn't despawned in this one.
static const FrameJoin s_update{Stage::Events, -80, [] {
                                    if (Pool* pool = Pool::Instance())
                                        pool->UpdateTables();
                                }};

void Pool::OnCreated()
{
    s_instance = this;
    ListenForLife(Location::Loaded, &Pool::OnLocationLoaded);
    ListenForLife(Location::Unloaded, &Pool::OnLocationUnloaded);
    ListenForLife(Location::OriginChanged, &Pool::OnOriginChanged);
}

void Pool::UpdateTables()
{
    if (!std::exchange(m_hasWork, false))
        return;
    for (size_t i = 0; i < m_tables.size(); i++)
        m_tables[i]->Update();
}

PoolTable& Pool::FindTable(Object& prefab)
{
    PoolTable*& table = m_prefabToTable[prefab.Id()];
    if (!table) {
        m_tables.push_back(std::make_shared<PoolTable>(&prefab));
        table = m_tables.back().get();
    }
    return *table;
}

Object* Pool::Spawn(Object* prefab, Vec3 position, const Quat& rotation)
{
    Ref<Pool> pool = Instance();
    if (!pool || !prefab || pool->m_isReleasing)
        return nullptr;
    Ref<Object> spawned = pool->FindTable(*prefab).Spawn(position, rotation);
    if (spawned && spawned->IsActive())
        spawned->SetParent(&pool->GetObject());
    return spawned;
}

void Pool::Despawn(Object* object)
{
    Pool* pool = Instance();
    if (!pool || !object || Ref<Object>(object) == nullptr)
        return;
    auto table = pool->m_instanceToTable.find(object->Id());
    if (table == pool->m_instanceToTable.end())
        return Destroy(object);
    pool->m_hasWork = true;
    table->second->Despawn(*object);
}

PoolTable* Pool::GetTable(Object* prefab)
{
    Pool* pool = Instance();
    return pool && prefab ? &pool->FindTable(*prefab) : nullptr;
}

const std::vector<std::shared_ptr<PoolTable>>& Pool::Tables()
{
    static const std::vector<std::shared_ptr<PoolTable>> none;
    return Instance() ? Instance()->m_tables : none;
}

int Pool::GetActiveCount(Object* prefab) const
{
    auto table = prefab ? m_prefabToTable.find(prefab->Id()) : m_prefabToTable.end();
    return table == m_prefabToTable.end() ? 0 : table->second->ActiveCount();
}

void Pool::DoPreallocate(Object* prefab, int count)
{
    if (prefab)
        FindTable(*prefab).Preallocate(count);
}

void Pool::OnLocationLoaded()
{
    if (Location* location = Location::Instance())
        for (const Preallocation& one : location->preallocations)
            DoPreallocate(one.prefab, one.count);
}

void Pool::OnLocationUnloaded()
{
    m_isReleasing = true;
    for (size_t i = 0; i < m_tables.size(); i++)
        m_tables[i]->ReleaseAll();
    m_isReleasing = false;
    m_tables.clear();
    m_prefabToTable.clear();
    m_instanceToTable.clear();
    m_hasWork = false;
}

void Pool::OnOriginChanged(Vec3 offset) { TransformUtils::MoveChildren(GetTransform(), offset); }

} // namespace vantrel
