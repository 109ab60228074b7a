#include "world/DistanceMarkers.h"

#include "engine/content/Fields.h"
#include "engine/gui/WorldText.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/Ride.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(DistanceMarkerSpawner::Bracket, maxDistance, interval)
FIELDS(DistanceMarkerSpawner, brackets)
FIELDS(DistanceSign, label, step, best)

void DistanceMarkerSpawner::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Location::Loaded, &DistanceMarkerSpawner::OnLocationLoaded);
}

void DistanceMarkerSpawner::OnLocationLoaded()
{
    m_lastDistance = 0;
    m_nextDistance = brackets[0].interval;
    m_bracketIndex = 0;
    m_spawnParams = Location::Instance()->spawnSettings.distanceMarkerSpawnParams;
}

void DistanceMarkerSpawner::OnFixedStep()
{
    SpawnManager* spawner = SpawnManager::GetInstance(SpawnLayer::Game);
    Ref<Ride> ride = Ride::Now();
    if (!m_spawnParams || !spawner || !Location::Instance() || !Player::Instance() || !ride ||
        !ride->ShowDistanceSigns())
        return;
    int origin = int(Location::Instance()->AccumulatedOriginOffset().x);
    if (MainCamera::Instance()->GetTransform().WorldPosition().x < float(m_lastDistance + origin))
        return;
    spawner->QueueSpawn(*m_spawnParams, SpawnManager::SpawnFlags::None, m_nextDistance + origin);
    m_lastDistance = m_nextDistance;
    m_nextDistance += brackets[m_bracketIndex].interval;
    if (m_bracketIndex + 1 < brackets.size() && m_nextDistance >= brackets[m_bracketIndex].maxDistance)
        m_bracketIndex++;
}

void DistanceSign::OnEnabled()
{
    int distance = 0;
    if (best) {
        distance = Ride::Now() ? Ride::Now()->BestDistance() : 0;
    } else if (Location::Instance()) {
        float run = GetTransform().WorldPosition().x - Location::Instance()->AccumulatedOriginOffset().x;
        distance = int(std::floor(run / float(step))) * step;
    }
    SetDistance(distance);
}

void DistanceSign::SetDistance(int distance)
{
    // Its board is as wide as "12,500"; what is longer becomes smaller.
    constexpr float roomFor = 6;
    std::string number = Language::Number(distance);
    float scale = std::min(1.0f, roomFor / float(number.size()));
    label->SetText(number);
    // Readable also in a mirrored world.
    bool isMirrored = MainCamera::Instance() && MainCamera::Instance()->FlipHorizontal();
    label->GetTransform().SetScale({isMirrored ? -scale : scale, scale, 1});
}

} // namespace vantrel
