#include "tools/riders/Notes.h"

#include "core/PhysicsManager.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Image.h"
#include "engine/system/Files.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/stunts/StuntManager.h"
#include "threats/Threat.h"
#include "tools/riders/Picture.h"
#include "world/Location.h"

namespace vantrel {

static constexpr double FrameLasts = 1.0 / 60;
// Seconds. What was in the picture earlier than that isn't what he meets now.
static constexpr size_t RemembersFor = 6;

static Vec2 InRun(Vec3 place) { return place.XY() - Location::Instance()->AccumulatedOriginOffset(); }

Notes::Notes(const NoteSettings& settings) : m_settings(settings)
{
    if (!settings.path.empty())
        m_file.open(settings.path + ".txt");
}

void Notes::Write(const std::string& line)
{
    char time[16];
    std::snprintf(time, sizeof time, "%7.2f ", m_seconds);
    if (m_file.is_open())
        m_file << time << line << '\n';
}

void Notes::Look(const Player& player, double seconds)
{
    m_seconds = seconds;
    if (!m_file.is_open())
        return;
    if (player.GetActor().OnGround())
        m_lastOnGround = seconds;
    Vec3 place = player.GetTransform().WorldPosition();
    Camera& camera = MainCamera::Instance()->GetCamera();
    float depth = camera.WorldToViewport(place).z;
    m_views.push_back({InRun(camera.ViewportToWorld({0, 0, depth})), InRun(camera.ViewportToWorld({1, 1, depth}))});
    if (m_views.size() > size_t(RemembersFor / FrameLasts))
        m_views.pop_front();
    if (seconds < m_nextLine)
        return;
    m_nextLine += 1;
    const Threat* threat = Threat::Instance();
    float ground = PhysicsManager::Instance()->GetGroundHeightBelow(place.XY()).value_or(place.y);
    Write(Concat("at ", int(InRun(place).x), " as ", player.category, ", speed ",
                 int(player.GetActor().Velocity().Length()), ", height ", int(place.y - ground), ", ahead by ",
                 threat ? int(threat->GetDistanceToPoint(place)) : 0, ", combo ", StuntManager::CurrentCombo(),
                 ", score ", Mission::Instance()->Score()));
}

void Notes::EnterPiece(float x, const std::string& piece)
{
    m_piece = piece;
    Write(Concat("piece ", piece, " from ", int(InRun({x, 0}).x)));
}

void Notes::WriteTrouble(const char* what, const Player& player, const std::string& cause)
{
    Vec2 place = InRun(player.GetTransform().WorldPosition());
    auto frames = std::count_if(m_views.begin(), m_views.end(), [place](const View& view) {
        Vec2 in = place - view.corner, left = view.opposite - place;
        return in.x * left.x > 0 && in.y * left.y > 0;
    });
    char times[64];
    std::snprintf(times, sizeof times, ", seen for %.2f, in the air for %.2f", double(frames) * FrameLasts,
                  m_seconds - m_lastOnGround);
    Write(Concat(what, " on ", m_piece, " at ", int(place.x), " by ", cause, times));
}

bool Notes::TakePicture()
{
    if (m_settings.pictures.empty() || m_seconds < m_settings.pictures.front())
        return false;
    m_settings.pictures.erase(m_settings.pictures.begin());
    Time::AdvanceManualClock(FrameLasts);
    Image picture = RunFrameForPicture();
    char time[16];
    std::snprintf(time, sizeof time, "-%06.2f.png", m_seconds);
    Files::Write(m_settings.path + time, EncodePng(picture));
    return true;
}

} // namespace vantrel
