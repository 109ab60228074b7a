#include "world/scenery/SkyObjects.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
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
    if (!box || !MainCamera::Instance())
        return;
    // Measured from the camera. The box follows it only later in the frame, and is far away right after a shift of the
    // world.
    float middle = MainCamera::Instance()->GetTransform().WorldPosition().x;
    float left = middle - box->FarLeftWidth(), right = middle + box->FarRightWidth();
    for (SpawnInfo& info : m_spawnInfoList) {
        info.spawnDelay -= Time::Delta();
        if (info.spawnDelay <= 0)
            Spawn(info);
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

// Right outside the picture as it is at that depth. From the edges of the far plain hardly any would come into it: he
// rides down meanwhile, and they pass high above him.
void SkyObjectSpawner::Spawn(SpawnInfo& info)
{
    const SkyObject& prefab = *info.prefab;
    const MainCamera& main = *MainCamera::Instance();
    bool isFromLeft = prefab.spawnEdge == SkyObject::SpawnEdge::Both ? Random::Range(0, 2) == 0
                                                                     : prefab.spawnEdge == SkyObject::SpawnEdge::Left;
    float ratio = prefab.verticalRatio.GetRandomValue(), depth = prefab.depth.GetRandomValue();
    float away = depth - main.GetTransform().WorldPosition().z;
    // With the camera high above the sea, water fills much of the upper half of the picture, too. Nobody flies below
    // its surface.
    float lowest = SkyBox::Instance()->GroundHeight() + 2 * prefab.radius;
    float height = main.GetCamera().ViewportToWorld({0, main.FlipVertical() ? 1 - ratio : ratio, away}).y;
    Vec3 position{isFromLeft ? float(main.GetCameraLeftPosX(depth)) - prefab.radius
                             : float(main.GetCameraRightPosX(depth)) + prefab.radius,
                  std::max(height, lowest), depth};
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
