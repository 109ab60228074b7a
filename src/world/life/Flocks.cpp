#include "world/life/Flocks.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(Boid, maxSpeed, flockingRadius, alignmentStrength, cohesionStrength, separationRadius, separationStrength,
       carrotRadius, carrotStrength, drag, anim)
FIELDS(BoidSpawner, boidPrefab, count, spawnRadius, spawnDepth, spawnTargetOffsetX)
FIELDS(FishSchool, fishPrefab, minFishCount, maxFishCount, bounds, moveSpeed)
FIELDS(AmbientPigeon, idleDelay, flinchChance, anim, idleClips, flinchClips)

void Boid::OnEnabled()
{
    m_velocity = {};
    // They don't all beat their wings at once.
    if (anim) {
        anim->Play();
        anim->SetNormalisedTime(Random::Value());
    }
}

void Boid::OnFrame()
{
    // Frames go on in a pause, and each would take some of its speed.
    if (Time::Delta() == 0)
        return;
    m_velocity += Steer() * Time::Delta();
    if (float speed = m_velocity.Length(); speed > maxSpeed)
        m_velocity *= maxSpeed / speed;
    m_velocity *= 1 - drag;
    Transform& transform = GetTransform();
    transform.SetWorldPosition(transform.WorldPosition() + m_velocity * Time::Delta());
    if (Vec3 direction = m_velocity.Normalized(); direction != Vec3())
        transform.SetWorldRotation(Quat::LookRotation(direction));
}

Vec3 Boid::Steer() const
{
    Vec3 position = GetTransform().WorldPosition(), steering, positions, velocities;
    int neighbours = 0;
    if (m_group)
        for (const Ref<Boid>& other : m_group->Boids) {
            if (!other || other == this)
                continue;
            Vec3 way = other->GetTransform().WorldPosition() - position;
            float distance = way.Length();
            if (distance >= flockingRadius)
                continue;
            // Two in the same place have no way to go apart.
            if (distance > 0 && distance < separationRadius)
                steering -= way / distance * (separationStrength * Square(distance / separationRadius));
            neighbours++;
            positions += other->GetTransform().WorldPosition();
            velocities += other->m_velocity;
        }
    if (neighbours > 0) {
        steering += velocities / float(neighbours) * alignmentStrength;
        steering += (positions / float(neighbours) - position).Normalized() * cohesionStrength;
    }
    Vec3 carrot = Vec3(m_carrotPosition) - position;
    return steering + carrot.Normalized() * (std::min(1.0f, carrot.Length() / carrotRadius) * carrotStrength);
}

void BoidSpawner::OnCreated()
{
    m_group = std::make_shared<BoidGroup>();
    for (int i = 0; i < count; i++) {
        Boid* boid = Instantiate(&*boidPrefab, GetTransform().WorldPosition(), Quat(), &GetObject());
        boid->SetGroup(m_group);
        m_group->Boids.push_back(boid);
    }
}

void BoidSpawner::OnEnabled()
{
    Vec3 position = GetTransform().WorldPosition();
    position.z += spawnDepth.GetRandomValue();
    if (MainCamera* camera = MainCamera::Instance())
        position.x = float(camera->GetCameraRightPosX(position.z)) + spawnRadius + boidPrefab->separationRadius;
    Vec3 carrot = position + Vec3::Right * spawnTargetOffsetX.GetRandomValue();
    Vector3Range cube{Vec3::One * -spawnRadius, Vec3::One * spawnRadius};
    for (const Ref<Boid>& boid : m_group->Boids)
        if (boid) {
            boid->GetTransform().SetWorldPosition(position + cube.GetRandomValue());
            boid->SetCarrotPosition(carrot);
        }
}

std::string FishSchool::FindFault() const
{
    return minFishCount >= 0 && minFishCount <= maxFishCount ? "" : "minFishCount: from 0 to maxFishCount";
}

void FishSchool::OnCreated()
{
    for (int i = 0; i < maxFishCount; i++)
        if (Object* fish = TransformUtils::Instantiate(fishPrefab.Get(), &GetTransform()))
            m_fishInfoList.push_back({&fish->GetTransform()});
}

void FishSchool::OnEnabled()
{
    m_currentFishCount = std::min(m_fishInfoList.size(), size_t(Random::Range(minFishCount, maxFishCount)));
    Vector3Range box{{-bounds.x, -bounds.y, 0}, bounds};
    for (size_t i = 0; i < m_fishInfoList.size(); i++) {
        FishInfo& fish = m_fishInfoList[i];
        bool isShown = i < m_currentFishCount;
        if (isShown) {
            fish.transform->SetPosition(box.GetRandomValue());
            Turn(fish, Random::Value() > 0.5f ? 1 : -1);
        }
        fish.transform->GetObject().SetActive(isShown);
    }
}

// Mirrored, so that it faces its way.
void FishSchool::Turn(FishInfo& fish, float direction) const
{
    fish.velocity = moveSpeed * direction;
    fish.transform->SetScale({direction, 1, 1});
}

void FishSchool::OnFrame()
{
    for (size_t i = 0; i < m_currentFishCount; i++) {
        FishInfo& fish = m_fishInfoList[i];
        Vec3 position = fish.transform->Position() + Vec3::Right * (fish.velocity * Time::Delta());
        fish.transform->SetPosition(position);
        if (position.x > bounds.x && fish.velocity > 0)
            Turn(fish, -1);
        else if (position.x < -bounds.x && fish.velocity < 0)
            Turn(fish, 1);
    }
}

void AmbientPigeon::OnFrame()
{
    m_idleTimer -= Time::Delta();
    if (m_idleTimer > 0)
        return;
    m_idleTimer = idleDelay.GetRandomValue();
    if (AnimationClip* clip = Random::Pick(idleClips))
        anim->PlayClip(*clip);
}

void AmbientPigeon::OnTriggerEnter(Collider2D&)
{
    if (Random::Value() > flinchChance)
        return;
    if (AnimationClip* clip = Random::Pick(flinchClips)) {
        anim->PlayClip(*clip);
        m_idleTimer = clip->length + idleDelay.GetRandomValue();
    }
}

} // namespace vantrel
