#include "tools/riders/Ride.h"

#include "engine/content/Content.h"
#include "engine/object/Frame.h"
#include "engine/object/Object.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "player/Player.h"
#include "player/contacts/Hazard.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/stunts/StuntManager.h"
#include "tools/riders/Rider.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "world/Terrain.h"

#include <sstream>

namespace vantrel {

namespace {

// A piece has stopped him when he came faster than the first and gets slower than the second.
constexpr float Fast = 28;
constexpr float Stopped = 17;
constexpr double StuckAfter = 20;
constexpr int StuckWithin = 60;

void RunFrame()
{
    Time::AdvanceManualClock(RideFrameLasts);
    Frame::Run();
}

bool RunUntil(const std::function<bool()>& isDone, double seconds)
{
    for (double waited = 0; !isDone(); waited += RideFrameLasts) {
        if (waited > seconds)
            return false;
        RunFrame();
    }
    return true;
}

// Its name alone isn't enough: pieces of different worlds may share one.
std::string AddressOf(const Object& mesh)
{
    for (const std::string& address : Content::Addresses("world/pieces/"))
        if (address.ends_with("/" + mesh.Name()) && Content::LoadThing(address) == &mesh)
            return address.substr(std::string_view("world/pieces/").size());
    return mesh.Name();
}

class Observer {
public:
    Observer(RideRecord& record, Notes& notes) : m_record(record), m_notes(notes) {}

    void Look(const Player& player)
    {
        float speed = player.GetActor().Velocity().Length();
        m_record.speeds[std::min(m_record.speeds.size() - 1, size_t(speed))]++;
        m_record.seconds += RideFrameLasts;
        if (!player.GetActor().OnGround())
            m_record.secondsInAir += RideFrameLasts;
        FindPiece(player.GetTransform().WorldPosition().x);
        m_wasFast |= speed > Fast;
        m_notes.Look(player, m_record.seconds);
        if (m_wasFast && speed < Stopped) {
            if (!m_hasFailed)
                m_notes.WriteTrouble("stopped", player, "the ground");
            Fail();
        }
        int metres = Mission::Instance()->CurrentDistance();
        if (metres > m_lastMetres + StuckWithin) {
            m_lastMetres = metres;
            m_lastProgress = m_record.seconds;
        } else if (m_record.seconds > m_lastProgress + StuckAfter) {
            m_record.stuckOn = m_piece;
        }
    }
    void Fail()
    {
        if (m_record.seconds > 0 && !std::exchange(m_hasFailed, true))
            m_record.pieces[m_piece].failed++;
    }

private:
    void FindPiece(float x)
    {
        const auto& chunks = Terrain::Instance()->Chunks();
        // Each piece is looked up as soon as it is laid. The set that it comes from may be gone when he reaches it.
        for (size_t i = chunks.size(); i-- > 0 && !m_addresses.contains(chunks[i].mesh);)
            m_addresses[chunks[i].mesh] = AddressOf(*chunks[i].variant->mesh);
        for (const Terrain::ChunkInfo& chunk : chunks) {
            if (x < chunk.bounds.min.x || x >= chunk.bounds.max.x || chunk.mesh == m_mesh)
                continue;
            m_mesh = chunk.mesh;
            m_piece = m_addresses[m_mesh];
            m_record.pieces[m_piece].ridden++;
            m_notes.EnterPiece(chunk.position.x, m_piece);
            m_hasFailed = m_wasFast = false;
            return;
        }
    }

    RideRecord& m_record;
    Notes& m_notes;
    // For each piece that lies on the slope. The pool lays the same ones again.
    std::map<const Object*, std::string> m_addresses;
    Ref<Object> m_mesh;
    std::string m_piece;
    bool m_hasFailed = false;
    bool m_wasFast = false;
    int m_lastMetres = 0;
    double m_lastProgress = 0;
};

} // namespace

std::string RideRecord::ToText() const
{
    std::ostringstream text;
    text << seconds << ' ' << secondsInAir << ' ' << metres << ' ' << coins << ' ' << points << ' ' << medals << ' '
         << goalAfter << ' ' << isCaught << ' ' << (stuckOn.empty() ? "-" : stuckOn) << '\n';
    for (int frames : speeds)
        text << frames << ' ';
    for (auto& [stunt, points] : pointsFor)
        text << '\n' << stunt << ' ' << points;
    text << "\n-";
    for (auto& [piece, record] : pieces)
        text << '\n' << piece << ' ' << record.ridden << ' ' << record.failed;
    return text.str();
}

RideRecord RideRecord::FromText(const std::string& text)
{
    RideRecord record;
    std::istringstream stream(text);
    stream >> record.seconds >> record.secondsInAir >> record.metres >> record.coins >> record.points >>
        record.medals >> record.goalAfter >> record.isCaught >> record.stuckOn;
    if (record.stuckOn == "-")
        record.stuckOn.clear();
    for (int& frames : record.speeds)
        stream >> frames;
    for (std::string stunt; stream >> stunt && stunt != "-";)
        stream >> record.pointsFor[stunt];
    PieceRecord piece;
    for (std::string name; stream >> name >> piece.ridden >> piece.failed;)
        record.pieces[name] = piece;
    return record;
}

RideRecord Ride(const Skill& skill, uint32_t seed, const RideSettings& settings)
{
    Random::Seed(seed);
    RideRecord record;
    auto* ridden = Content::Load<Mission>(settings.mission);
    if (!ridden)
        return record;
    Ref<Challenge> goal = settings.goal.empty() ? nullptr : Content::Load<Challenge>(settings.goal);
    Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {ridden};
    Instantiate(Content::Load<Object>("scenes/Start"));
    if (!RunUntil(
            // Screens that show news of earlier rides may lie above the title.
            [] {
                return GUIScreenManager::IsScreenInStack(GUIScreen::Get<GUIScreen_Title>()) &&
                       !GUIScreenManager::IsBlocked();
            },
            60))
        throw std::runtime_error("The title doesn't open");
    ItemManager& items = *ItemManager::Instance();
    std::vector<const Item*> outfit;
    std::istringstream names(settings.worn);
    for (std::string name; std::getline(names >> std::ws, name, ',');) {
        Item* item = items.GetItem(name);
        if (!item)
            throw std::runtime_error("There is no item " + name);
        SaveGameManager::BuyItem(0, name, 1, SaveGameManager::GenerateUniqueTransactionId("gift-"));
        items.EquipItem(item);
        outfit.push_back(item);
    }
    // Of two costumes he would wear only the last, and a booster not at all.
    for (const Item* item : outfit)
        if (!items.IsItemEquipped(item))
            throw std::runtime_error(item->Name() + " can't be worn, or not with the rest");
    if (goal) {
        // Into the world in which he stands: --mission may have chosen another one.
        Mission::Instance()->challenges = {goal};
        Mission::Instance()->Loadout().SetMirrorMode(goal->mirrorMode);
    }
    Mission::Instance()->Begin();
    if (!RunUntil([] { return Player::Instance(); }, 60))
        throw std::runtime_error("Nobody appears at the start");

    Notes notes(settings.notes);
    Observer observer(record, notes);
    Player::DamageTaken.Add([&](Player& before, Player&) {
        notes.WriteTrouble("fell", before, "what is told next");
        observer.Fail();
    });
    Mission::PlayerKilled.Add([&] {
        record.isCaught = true;
        notes.Write("caught");
    });
    Player::HitHazard.Add([&](Player& player, Hazard& hazard, const Player::HitHazardInfo& info) {
        notes.WriteTrouble(info.wasDamageDone ? "hurt" : "hit", player, hazard.GetObject().Name());
    });
    Player::Mounted.Add([&](Player& before, Player& now, Actor*, bool) {
        notes.Write(Concat("from ", before.category, " to ", now.category));
    });
    StuntManager::Instance()->PointsAdded.Add([&](int points, int combo, const std::string& stunt, bool) {
        record.pointsFor[stunt.empty() ? "unnamed" : stunt] += points * std::max(1, combo);
        notes.Write(Concat("points ", points, " x ", combo, " for ", stunt));
    });
    Object::Create("Rider").AddComponent<Rider>().Begin(skill, seed, settings.rhythm);
    while (!record.isCaught && record.stuckOn.empty() && record.seconds < settings.mostSeconds && Player::Instance()) {
        observer.Look(*Player::Instance());
        record.metres = Mission::Instance()->CurrentDistance();
        // His purse is emptied as soon as he is caught.
        record.coins = std::max(record.coins, Mission::Instance()->Purse().PendingCoins());
        record.points = Mission::Instance()->Score();
        if (goal && record.goalAfter == 0 && goal->IsComplete())
            record.goalAfter = record.seconds;
        if (!notes.TakePicture())
            RunFrame();
    }
    const auto& medals = Mission::Instance()->medals;
    record.medals = int(std::count_if(medals.begin(), medals.end(),
                                      [&](const Ref<MissionMedal>& medal) { return record.points >= medal->score; }));
    return record;
}

} // namespace vantrel
