#include "tools/riders/Ear.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(Ear)

void Ear::OnCreated() { ListenForLife(Mission::MissionStarted, &Ear::OnMissionStarted); }

void Ear::OnMissionStarted(Mission& mission)
{
    m_rides++;
    m_rideStart = Time::RealSinceStart();
    notes += Concat("\nRide ", m_rides, ", ", mission.Name(), "\n");
}

void Ear::OnLateFrame()
{
    auto* piece = GUIPiece::Get<GUIPiece_Commentator>();
    std::string line = piece && piece->IsShowing() ? piece->messageText->GetText() : "";
    if (line == m_line)
        return;
    EndLine();
    m_line = line;
    m_lineStart = Time::RealSinceStart();
}

void Ear::EndLine()
{
    if (m_line.empty())
        return;
    char times[40];
    std::snprintf(times, sizeof times, "%6.1f s for %.1f s  ", m_lineStart - m_rideStart,
                  Time::RealSinceStart() - m_lineStart);
    Ref<Player> player = Player::Instance();
    notes += Concat(times, m_line, "  (", GUIScreenManager::CurrentScreen()->Name(), ", ",
                    player ? player->category : "nobody", ")\n");
}

} // namespace vantrel
