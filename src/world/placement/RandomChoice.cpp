#include "world/placement/RandomChoice.h"

#include "core/DataUtils.h"
#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "world/Ride.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(RandomObject, chance, linkedObjects)
FIELDS(RandomPrefab, chance, prefabs, onGround)
FIELDS(RandomChild::ChanceOverride, child, chance, randomOffset)
FIELDS(RandomChild, chance, chanceOverrides)
FIELDS(RandomSpawner::Item, spawnParams, weighting)
FIELDS(RandomSpawner, chance, items, spawnFlags)

void RandomObject::OnEnabled()
{
    bool isThere = Random::Value() <= chance;
    for (const Ref<Object>& linked : linkedObjects)
        if (linked)
            linked->SetActive(isThere);
    GetObject().SetActive(isThere);
}

// Whatever has switched itself off has to be switched on again, or it wouldn't draw when the pool next uses it. Not
// yet: its parent is still active, and everything on it would come to life for a moment.
void RandomObject::OnDespawn()
{
    if (!GetObject().IsActive())
        ListenForLife(Pool::Despawned, &RandomObject::OnPoolDespawned);
}

void RandomObject::OnPoolDespawned(Object& object)
{
    Unlisten(Pool::Despawned, &RandomObject::OnPoolDespawned);
    // The pool switches on by itself what it spawns.
    if (&object != &GetObject())
        GetObject().SetActive(true);
}

std::string RandomPrefab::FindFault() const { return prefabs.empty() ? "prefabs: at least one" : ""; }

void RandomPrefab::OnEnabled()
{
    if (prefabs.empty() || Random::Value() > chance)
        return;
    Vec3 position = GetTransform().WorldPosition();
    Quat rotation = GetTransform().WorldRotation();
    Vec2 up;
    if (onGround && PhysicsManager::Instance() &&
        PhysicsManager::Instance()->GetGroundHeightAndNormal(position.x, position.y, up))
        rotation = GeometryUtils::QuaternionFromUp(up) * rotation;
    m_instance = Pool::Spawn(Random::Pick(prefabs).Get(), position, rotation);
}

void RandomPrefab::OnDisabled() { m_instance.Despawn(); }

void RandomChild::OnCreated() { HideOverrides(); }
void RandomChild::OnDisabled() { HideOverrides(); }

void RandomChild::HideOverrides()
{
    for (const ChanceOverride& one : chanceOverrides)
        if (one.child)
            one.child->SetActive(false);
}

void RandomChild::OnEnabled()
{
    bool isThere = Random::Value() <= chance;
    if (isThere && !chanceOverrides.empty()) {
        ChooseOverride();
        return;
    }
    // A copy, as those that are switched on may rearrange them.
    std::vector<Object*> children = GetObject().Children();
    int chosen = isThere && !children.empty() ? Random::Range(0, int(children.size())) : -1;
    for (int i = 0; i < int(children.size()); i++)
        children[size_t(i)]->SetActive(i == chosen);
}

void RandomChild::ChooseOverride()
{
    float total = 0;
    for (const ChanceOverride& one : chanceOverrides)
        total += one.chance;
    float value = Random::Range(0.0f, total);
    bool hasChosen = false;
    for (const ChanceOverride& one : chanceOverrides) {
        bool isChosen = !hasChosen && value < one.chance;
        value -= one.chance;
        hasChosen |= isChosen;
        if (!one.child)
            continue;
        if (isChosen)
            one.child->GetTransform().SetPosition(Vec3(one.randomOffset.GetRandomValue()));
        one.child->SetActive(isChosen);
    }
}

void RandomSpawner::OnEnabled()
{
    Ref<SpawnManager> spawner = SpawnManager::GetInstance(SpawnLayer::Game);
    if (!Ride::Now() || !spawner || Random::Value() > chance)
        return;
    if (m_shuffledItems.empty())
        for (const Item& item : items)
            m_shuffledItems.insert(m_shuffledItems.end(), size_t(std::max(item.weighting, 0)), item.spawnParams);
    ListUtils::Shuffle(m_shuffledItems);
    for (const Ref<SpawnParams>& params : m_shuffledItems) {
        if (!params) {
            Log::Error("Null spawn params in: ", TransformUtils::GetPath(GetTransform()));
            continue;
        }
        m_instance =
            spawner->ManualSpawn(*params, GetTransform().WorldPosition(), GetTransform().WorldRotation(), spawnFlags);
        if (m_instance.Get())
            return;
    }
}

void RandomSpawner::OnDisabled() { m_instance.Despawn(); }

} // namespace vantrel
