#include "core/Pool.h"

#include "core/TransformUtils.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/object/Frame.h"

namespace vantrel {

FIELDS(Pool::Preallocation, name, prefab, count)
FIELDS(Pool)

// Before all else in a frame, also before the callbacks of what has loaded, as these may despawn.
static const FrameJoin s_update{Stage::Events, -200, [] {
                                    if (Pool* pool = Pool::Instance())
                                        pool->Update();
                                }};

// By their ids, as looking at the objects themselves would fetch each from far memory.
static auto Find(std::vector<Ref<Object>>& list, const Object& object)
{
    return std::find_if(list.begin(), list.end(), [id = object.Id()](auto& one) { return one.Id() == id; });
}

static void TellDespawned(Object& object)
{
    object.EachInChildren<DespawnReceiver>([](DespawnReceiver& receiver) {
        try {
            receiver.OnDespawn();
        } catch (...) {
            LogException("OnDespawn", std::current_exception());
        }
    });
}

int PoolTable::ActiveCount() const
{
    return int(std::count_if(m_inUse.begin(), m_inUse.end(), [](auto& object) { return object != nullptr; }));
}

Object* PoolTable::Spawn(Vec3 position, const Quat& rotation)
{
    Pool* pool = Pool::Instance();
    if (!pool || pool->m_isReleasing || !m_prefab)
        return nullptr;
    Ref<Object> spawned;
    while (!spawned && !m_free.empty()) {
        spawned = m_free.front();
        m_free.erase(m_free.begin());
    }
    if (spawned) {
        spawned->SetParent(&pool->GetObject(), false);
        spawned->GetTransform().SetWorldPose(position, rotation);
        // It kept the size that it had wherever it hung last.
        spawned->GetTransform().SetScale(m_prefab->GetTransform().Scale());
    } else {
        spawned = Instantiate(m_prefab, position, rotation, &pool->GetObject(), false);
        pool->m_instanceToTable[spawned.Id()] = this;
    }
    // In the list first: its own hooks may despawn it again.
    m_inUse.push_back(spawned);
    pool->m_serials[spawned.Id()] = ++pool->m_lastSerial;
    spawned->SetActive(true);
    return spawned;
}

void PoolTable::Despawn(Object& object)
{
    if (Find(m_inUse, object) == m_inUse.end() || Find(m_despawnQueue, object) != m_despawnQueue.end())
        return;
    Ref<Object> despawned(&object);
    m_despawnQueue.push_back(despawned);
    if (Pool* pool = Pool::Instance()) {
        pool->m_hasDespawned = true;
        // Not erased, as most objects are soon handed out again.
        pool->m_serials[object.Id()] = 0;
    }
    TellDespawned(object);
    if (!despawned)
        return;
    // What is inactive only because of its parent would come to life on its way out.
    if (!object.IsActiveInHierarchy())
        object.SetActive(false);
    object.SetParent(nullptr);
    object.SetActive(false);
    if (despawned)
        Pool::Despawned.Raise(object);
}

void PoolTable::Update()
{
    for (const Ref<Object>& object : m_despawnQueue) {
        if (!object)
            continue;
        m_inUse.erase(Find(m_inUse, *object));
        m_free.push_back(object);
    }
    m_despawnQueue.clear();
    std::erase_if(m_inUse, [](auto& object) { return !object; });
}

void PoolTable::Preallocate(int count)
{
    Pool* pool = Pool::Instance();
    for (int missing = count - ActiveCount() - int(m_free.size()); missing > 0 && pool && m_prefab; missing--) {
        m_free.push_back(Instantiate(m_prefab, Vec3(), Quat(), nullptr, false));
        pool->m_instanceToTable[m_free.back().Id()] = this;
    }
}

void PoolTable::ReleaseAll()
{
    m_prefab = nullptr;
    m_despawnQueue.clear();
    // Hooks may spawn and despawn meanwhile, so the lists are taken out first.
    auto inUse = std::exchange(m_inUse, {});
    auto free = std::exchange(m_free, {});
    for (const Ref<Object>& object : inUse) {
        if (object)
            TellDespawned(*object);
        DestroyNow(object.Get());
    }
    for (const Ref<Object>& object : free)
        DestroyNow(object.Get());
}

void Pool::OnCreated()
{
    Super::OnCreated();
    ListenForLife(WorldEvents::Unloaded, &Pool::OnLocationUnloaded);
    ListenForLife(WorldEvents::OriginChanged, &Pool::OnOriginChanged);
}

void Pool::Update()
{
    if (std::exchange(m_hasDespawned, false))
        for (const auto& table : m_tables)
            table->Update();
}

const std::shared_ptr<PoolTable>& Pool::FindTable(Object& prefab)
{
    auto [place, isNew] = m_prefabToTable.try_emplace(prefab.Id(), m_tables.size());
    if (isNew)
        m_tables.push_back(std::make_shared<PoolTable>(prefab));
    return m_tables[place->second];
}

Object* Pool::Spawn(Object* prefab, Vec3 position, const Quat& rotation)
{
    return Instance() && prefab ? Instance()->FindTable(*prefab)->Spawn(position, rotation) : nullptr;
}

void Pool::Despawn(Object* object)
{
    Pool* pool = Instance();
    if (!pool || !Ref<Object>(object))
        return;
    auto table = pool->m_instanceToTable.find(object->Id());
    if (table == pool->m_instanceToTable.end())
        return Destroy(object);
    table->second->Despawn(*object);
}

std::shared_ptr<PoolTable> Pool::GetTable(Object* prefab)
{
    return Instance() && prefab ? Instance()->FindTable(*prefab) : nullptr;
}

const std::vector<std::shared_ptr<PoolTable>>& Pool::Tables()
{
    static const std::vector<std::shared_ptr<PoolTable>> none;
    return Instance() ? Instance()->m_tables : none;
}

uint64_t Pool::SpawnSerial(const Object* object)
{
    Pool* pool = Instance();
    if (!pool || !object)
        return 0;
    auto serial = pool->m_serials.find(object->Id());
    return serial == pool->m_serials.end() ? 0 : serial->second;
}

int Pool::GetActiveCount(Object* prefab) const
{
    auto table = prefab ? m_prefabToTable.find(prefab->Id()) : m_prefabToTable.end();
    return table == m_prefabToTable.end() ? 0 : m_tables[table->second]->ActiveCount();
}

void Pool::DoPreallocate(Object* prefab, int count)
{
    if (prefab)
        FindTable(*prefab)->Preallocate(count);
}

void Pool::OnLocationUnloaded()
{
    m_isReleasing = true;
    // By index: what is released may still ask for tables.
    for (size_t i = 0; i < m_tables.size(); i++)
        std::shared_ptr(m_tables[i])->ReleaseAll();
    m_isReleasing = false;
    // What others have put here goes with the world, too.
    for (Object* left : GetObject().Children())
        Destroy(left);
    m_tables.clear();
    m_prefabToTable.clear();
    m_instanceToTable.clear();
    m_serials.clear();
    m_hasDespawned = false;
}

void Pool::OnOriginChanged(Vec3 offset) { TransformUtils::MoveChildren(GetTransform(), offset); }

} // namespace vantrel
