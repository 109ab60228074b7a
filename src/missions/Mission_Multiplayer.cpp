#include "missions/Mission_Multiplayer.h"

#include "engine/content/Fields.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/SpeechBag.h"

namespace vantrel {

FIELDS(Mission_Multiplayer, typeDisplayName, startingPoints, maxPoints, speechOnPause, showWinnerDuration)

bool Mission_Multiplayer::EnablePowerups() const
{
    return NetClient::Instance() && NetClient::Instance()->GetClientBlackboard()->EnablePowerups();
}

} // namespace vantrel
