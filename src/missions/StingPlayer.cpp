#include "missions/StingPlayer.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(StingPlayer, stings)

static bool IsDuringARun() { return Mission::Instance() && Mission::Instance()->IsRunningOrStopped(); }

void StingPlayer::OnEnabled()
{
    m_currentSting = nullptr;
    if (stings.empty())
        Log::Error("No stings for: ", Name());
    else if (IsDuringARun())
        m_currentSting = Random::Pick(stings);
    if (m_currentSting && SoundManager::Instance())
        SoundManager::Instance()->PlaySting(m_currentSting, true);
}

void StingPlayer::OnDisabled()
{
    // Another one's sting plays on.
    if (m_currentSting && IsDuringARun() && SoundManager::Instance())
        SoundManager::Instance()->StopSting(m_currentSting);
}

} // namespace vantrel
