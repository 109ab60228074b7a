#include "world/scenery/RudolfManager.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "presentation/models/ModelDressing.h"
#include "world/Location.h"
#include "world/Ride.h"

namespace vantrel {

FIELDS(RudolfManager, reindeerCategory, rudolfVariant, minFollowerCountForRudolf, randomRudolfDelay)

void RudolfManager::OnEnabled()
{
    m_sighting = {};
    DrawDelay();
    Listen(ModelMakeup::Enabled, &RudolfManager::OnModelEnabled);
    Listen(ModelMakeup::Disabled, &RudolfManager::OnModelDisabled);
    Listen(Location::Loaded, &RudolfManager::DrawDelay);
}

void RudolfManager::OnModelEnabled(ModelMakeup& model)
{
    if (model.category != reindeerCategory)
        return;
    m_sighting.reindeersCreated++;
    if (!m_sighting.nextPotentialRudolf)
        m_sighting.nextPotentialRudolf = &model;
}

void RudolfManager::OnModelDisabled(ModelMakeup& model)
{
    if (model.category != reindeerCategory)
        return;
    m_sighting.reindeersCreated--;
    if (m_rudolf != &model)
        return;
    m_rudolf = nullptr;
    m_sighting.isLookingForRudolf = true;
    DrawDelay();
}

bool RudolfManager::IsDue() const
{
    const Player* player = Player::Instance();
    return m_timeUntilNextRandomRudolf <= 0 || (player && int(player->Followers().size()) >= minFollowerCountForRudolf);
}

void RudolfManager::OnLateFrame()
{
    Sighting seen = std::exchange(m_sighting, {});
    if (!Ride::Now() || !Ride::Now()->IsRunningOrStopped())
        return;
    m_timeUntilNextRandomRudolf = std::max(0.0f, m_timeUntilNextRandomRudolf - Time::Delta());
    if (!seen.nextPotentialRudolf)
        return;
    bool isNew = !m_rudolf && seen.reindeersCreated > 0 && IsDue();
    if (!seen.isLookingForRudolf && !isNew)
        return;
    m_rudolf = seen.nextPotentialRudolf;
    m_rudolf->SetVariant(rudolfVariant);
    if (!seen.isLookingForRudolf)
        m_timeUntilNextRandomRudolf = 0;
}

} // namespace vantrel
