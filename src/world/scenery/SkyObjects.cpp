#include "world/scenery/SkyObjects.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/Terrain.h"
#include "world/scenery/SkyBox.h"

namespace vantrel {

FIELDS(SkyObject, radius, spawnEdge, spawnDelay, verticalRatio, depth, speed, verticalSpeed)
FIELDS(SkyObjectSpawner, prefabs, cullDistance)
FIELDS(SkyParticles)
FIELDS(AltitudeParallax, movementRatio, filter)

void SkyObject::OnEnabled()
{
    m_speed = speed.GetRandomValue();
    m_verticalSpeed = verticalSpeed.GetRandomValue();
}

void SkyObject::OnFrame()
{
    Transform& transform = GetTransform();
    Vec3 velocity = transform.WorldRight() * m_speed + transform.WorldUp() * m_verticalSpeed;
    transform.SetWorldPosition(transform.WorldPosition() + velocity * Time::Delta());
}

void SkyObjectSpawner::OnCreated()
{
    for (const Ref<SkyObject>& prefab : prefabs)
        if (prefab)
            m_spawnInfoList.push_back({prefab, {}, 0});
}

void SkyObjectSpawner::OnEnabled()
{
    for (SpawnInfo& info : m_spawnInfoList)
        info.spawnDelay = info.prefab->spawnDelay.GetRandomValue();
}

void SkyObjectSpawner::OnDisabled()
{
    for (SpawnInfo& info : m_spawnInfoList) {
        for (const Ref<SkyObject>& instance : info.instances)
            Pool::Despawn(instance);
        info.instances.clear();
    }
}

void SkyObjectSpawner::OnFrame()
{
    Ref<SkyBox> box = SkyBox::Instance();
    if (!box)
        return;
    Vec3 middle = box->GetTransform().WorldPosition();
    float left = middle.x - box->FarLeftWidth(), right = middle.x + box->FarRightWidth();
    float bottom = middle.y - box->FarHalfHeight(), top = middle.y + box->FarHalfHeight();
    for (SpawnInfo& info : m_spawnInfoList) {
        info.spawnDelay -= Time::Delta();
        if (info.spawnDelay <= 0)
            Spawn(info, left, right, bottom, top);
        std::erase_if(info.instances, [&](const Ref<SkyObject>& instance) {
            // The pool lets all go when a ride begins anew.
            if (!instance || !instance->IsActiveAndEnabled())
                return true;
            float x = instance->GetTransform().WorldPosition().x;
            if (x + instance->radius >= left - cullDistance && x - instance->radius <= right + cullDistance)
                return false;
            Pool::Despawn(instance);
            return true;
        });
    }
}

void SkyObjectSpawner::Spawn(SpawnInfo& info, float left, float right, float bottom, float top)
{
    const SkyObject& prefab = *info.prefab;
    bool isFromLeft = prefab.spawnEdge == SkyObject::SpawnEdge::Both ? Random::Range(0, 2) == 0
                                                                     : prefab.spawnEdge == SkyObject::SpawnEdge::Left;
    float height = Lerp(bottom, top, prefab.verticalRatio.GetRandomValue());
    Vec3 position{isFromLeft ? left : right, height, prefab.depth.GetRandomValue()};
    info.spawnDelay = prefab.spawnDelay.GetRandomValue();
    if (SkyObject* spawned = Pool::Spawn(&prefab, position, Quat::Euler(0, isFromLeft ? 0 : 180, 0)))
        info.instances.push_back(spawned);
}

// What flies already goes along when the world is shifted.
void SkyParticles::OnEnabled()
{
    Listen(Location::OriginChanged, [this](Vec3 offset) { GetTransform().Move(offset); });
}

void SkyParticles::OnLateFrame()
{
    if (!MainCamera::Instance())
        return;
    Vec3 eye = MainCamera::Instance()->GetTransform().WorldPosition();
    GetTransform().SetWorldPosition({eye.x, eye.y, GetTransform().WorldPosition().z});
}

void AltitudeParallax::OnEnabled()
{
    Listen(WorldEvents::Loaded, &AltitudeParallax::Reset);
    Reset();
}

void AltitudeParallax::Reset() { GetTransform().SetPosition({}); }

static float GetSmoothedAltitude(Vec3 position)
{
    return position.y - (Terrain::Instance() ? Terrain::Instance()->GetSmoothedHeight(position.x) : 0);
}

void AltitudeParallax::OnLateFrame()
{
    const MainCamera* camera = MainCamera::Instance();
    if (!camera)
        return;
    Vec3 place = GetTransform().Position();
    place.y = Lerp(place.y, -GetSmoothedAltitude(camera->GetTransform().WorldPosition()) * movementRatio,
                   filter * Time::Delta());
    GetTransform().SetPosition(place);
}

} // namespace vantrel
