#include "threats/chasers/Tsunami.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "world/Location.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

FIELDS(Tsunami::DistanceModifier, distance, farSpeedIncrease, closeSpeedIncrease, heightIncrease)
FIELDS(Tsunami, caveHelperSpeedRatio, destroyToleranceDistance, initialHeight, minHeightAboveTerrain,
       maxHeightAboveOcean, heightOffsetIncreaseFilter, heightOffsetDecreaseFilter, distanceModifiers, wave)

std::string Tsunami::FindFault() const { return FindStageFault(distanceModifiers); }

void Tsunami::OnCreated()
{
    Super::OnCreated();
    s_instance = this;
    Ocean::FindFlood = {
        this, [this] {
            return Ocean::Flood{GetTransform().WorldPosition().x, CurrentHeight(), m_currentHeightOffset};
        }};
}

float Tsunami::SeaLevel() { return Location::Instance() ? Location::Instance()->AccumulatedOriginOffset().y : 0; }

bool Tsunami::Contains(Vec3 position) const
{
    return position.x <= GetTransform().WorldPosition().x - destroyToleranceDistance &&
           position.y <= SeaLevel() + CurrentHeight();
}

void Tsunami::OnFrame()
{
    if (Time::Delta() == 0)
        return;
    UpdateStage(distanceModifiers);
    UpdateHeightOffset();
    UpdateMovement();
    if (wave) {
        float top = SeaLevel() + CurrentHeight() + m_currentHeightOffset;
        float height = std::max(0.0f, top - wave->WorldPosition().y);
        wave->SetScale({wave->Scale().x, height / 10, wave->Scale().z});
    }
    UpdateAudio(GetComponent<AudioSource>());
}

void Tsunami::UpdateHeightOffset()
{
    float x = GetTransform().WorldPosition().x, target = CurrentHeight();
    if (PhysicsManager* physics = PhysicsManager::Instance())
        for (float behind : {0.0f, 10.0f})
            if (auto land = physics->GetGroundHeight(x - behind))
                target = std::min(std::max(CurrentHeight(), *land - SeaLevel() + minHeightAboveTerrain),
                                  maxHeightAboveOcean);
    float offset = target - CurrentHeight();
    float filter = m_currentHeightOffset < offset ? heightOffsetIncreaseFilter : heightOffsetDecreaseFilter;
    m_currentHeightOffset = Lerp(m_currentHeightOffset, offset, filter * Time::Delta());
}

void Tsunami::UpdateMovement()
{
    Vec3 position = GetTransform().WorldPosition();
    PhysicsManager* physics = PhysicsManager::Instance();
    float speed;
    if (const Player* player = Player::Instance()) {
        Vec3 target = player->GetTransform().WorldPosition();
        speed = PursuitSpeed(target.x - position.x);
        if (physics && physics->IsPositionInOrAboveCave(int(position.x)) && physics->IsPointAboveCave(target))
            speed = closeSpeed * caveHelperSpeedRatio;
    } else {
        speed = PursuitSpeed(std::nullopt);
    }
    GetTransform().SetWorldPosition(position + Vec3{speed * Time::Delta(), 0});
}

} // namespace vantrel
