// Lets scripted riders ride many seeds at once, each in a process and a data folder of its own, and prints how they
// fared.
#include "engine/object/App.h"
#include "engine/object/Game.h"
#include "engine/picture/Screen.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "scoring/RankManager.h"
#include "tools/riders/Career.h"
#include "tools/riders/MatchPlayer.h"
#include "tools/riders/Matches.h"
#include "tools/riders/Ride.h"
#include "tools/riders/Rider.h"
#include "tools/riders/Slopes.h"
#include "tools/riders/Tables.h"
#include "ui/front/GUIScreen_Launcher.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <sstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace vantrel;

namespace {

Option<int> s_seeds{"--seeds", "N", "rides of each rider, each with its own seed; 20 by default"};
Option<int> s_firstSeed{"--first-seed", "N", "seed of the first ride, counting up from there; 1 by default"};
// Unless the game's own --mission says otherwise.
constexpr const char* DefaultMission = "missions/WorldMountain";
Option<std::string> s_rider{
    "--rider", "NAME",
    "who rides: never, random, rhythm, fair or good, all five by default; or any other of tools/riders/Rider.cpp. "
    "With --matches name one for each player, like never,random,fair,good, to see who wins how often"};
Option<std::string> s_rhythm{
    "--rhythm", "HOLD EVERY",
    "with --rider rhythm: press like this in every ride; \"0.25 1.65\": hold for 0.25 s, every 1.65 s"};
Option<std::string> s_wear{"--wear", "ITEMS",
                           "give each rider these items to wear or ride, like CostumeDiver,BoardRocket"};
Option<std::string> s_goal{
    "--goal", "ADDRESS", "open this goal alone, like challenges/mountain/GoalYetiDodger, and tell when it is reached"};
Option<bool> s_easy{"--easy", "ride on Easy instead of Hard"};
Option<double> s_minutes{"--minutes", "N", "end rides that last longer; 15 by default"};
Option<double> s_pace{"--pace", "N", "ride at N frames a second, as on a slow computer; 60 by default"};
Option<double> s_career{
    "--career", "HOURS",
    "ride this long on one saved game instead, buy all there are coins for, and tell what was won by when"};
Option<int> s_listen{"--listen", "RIDES",
                     "ride this many times on one saved game instead, and write down what the commentator says"};
Option<int> s_matches{"--matches", "N",
                      "play whole matches of four on this computer instead, and compare what they saw"};
Option<std::string> s_matchMission{
    "--match-mission", "NAME",
    "with --matches: play this mission of missions/versus, like MatchPointHunt; two in turn by default"};
Option<std::string> s_matchPicture{
    "--match-picture", "NAME", "with --matches: save what all players see at the same moments; files begin with NAME"};
Option<bool> s_badLine{"--bad-line",
                       "with --matches: one player has a bad connection, which stalls for 20 s in each match"};
Option<bool> s_restless{"--restless", "with --matches: players leave and come as they like"};
Option<std::string> s_troubles{
    "--troubles", "SCREEN",
    "with --matches: tell what players see when one of them pauses, closes the window, is killed or loses "
    "the connection on this screen: Lobby, Countdown, Loading, Game, Challenge, Points, Podium or All"};
Option<int> s_players{"--players", "N", "with --matches: how many play; 4 by default"};
Option<std::string> s_keep{"--keep", "FOLDER",
                           "with --career: leave copies of each data folder there, one for every four hours"};
Option<std::string> s_from{"--from", "FOLDER",
                           "begin each ride with a copy of this data folder, such as --keep leaves"};
Option<std::string> s_notes{"--notes", "FOLDER", "write down there what happens on each ride"};
Option<std::string> s_pictures{
    "--pictures", "FROM TO EVERY",
    "with --notes: take pictures of each ride; \"30 40 0.5\": from second 30 to 40, every half second"};
Option<int> s_slopes{"--slopes", "RIDES",
                     "lay this many slopes of each world instead, without riding, and tell how much of each is new"};
Option<int> s_jobs{"--jobs", "N", "rides at a time; by default as many as there are cores"};

// With one save game for many rides.
bool LivesOn() { return s_career.IsGiven() || s_listen.IsGiven(); }

struct Job {
    const Skill* skill;
    int seed;
    std::string folder;

    std::string Name() const { return Concat(skill->name, "-", seed); }
};

// Seconds of each ride.
std::vector<double> PictureTimes()
{
    std::vector<double> pictures;
    std::istringstream times(s_pictures.Get(""));
    double from = 0, to = 0, every = 0;
    if (times >> from >> to >> every && every > 0)
        for (double time = from; time <= to; time += every)
            pictures.push_back(time);
    return pictures;
}

std::optional<Rhythm> GivenRhythm()
{
    Rhythm rhythm;
    std::istringstream text(s_rhythm.Get(""));
    if (text >> rhythm.hold >> rhythm.every && rhythm.hold > 0 && rhythm.every > rhythm.hold)
        return rhythm;
    return {};
}

NoteSettings NotesFor(const Job& job)
{
    NoteSettings notes;
    if (s_notes.IsGiven()) {
        std::filesystem::create_directories(s_notes.Get());
        notes.path = Concat(s_notes.Get(), "/", job.Name());
    }
    notes.pictures = PictureTimes();
    return notes;
}

// Copies the saved game: with --from later careers and rides can begin with it.
void Keep(const Job& job, int hours)
{
    std::filesystem::path kept = Concat(s_keep.Get(), "/", job.Name(), "-", hours);
    std::filesystem::remove_all(kept);
    std::filesystem::create_directories(kept.parent_path());
    std::filesystem::copy(job.folder + "/data", kept, std::filesystem::copy_options::recursive);
}

// In the child: nothing of the parent's is touched.
int RideAlone(const Job& job)
{
    int status = 1;
    Log::SetTerminal(false);
    Log::AddListener([](Severity severity, std::string_view line) {
        if (severity == Severity::Error)
            std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
    });
    App::SetHeadless();
    GUIScreen_Launcher::SetBeginsAtTitle(true);
    if (s_from.IsGiven())
        std::filesystem::copy(s_from.Get(), job.folder + "/data", std::filesystem::copy_options::recursive);
    if (!Files::UseDataFolder(job.folder + "/data"))
        return 1;
    NoteSettings notes = NotesFor(job);
    Screen::DrawWithoutWindow(!notes.pictures.empty());
    Game::Begin();
    Screen::DrawWithoutWindow(false);
    Preferences::SetInt(RankManager::DifficultyKey, int(s_easy.IsGiven() ? Difficulty::Easy : Difficulty::Hard));
    try {
        auto seed = uint32_t(job.seed);
        RideFrameLasts = 1 / std::max(s_pace.Get(60), 1.0);
        if (LivesOn()) {
            std::string text = s_listen.IsGiven() ? ListenToRides(*job.skill, seed, s_listen.Get())
                                                  : LiveCareer(*job.skill, seed, s_career.Get(), [&](int hours) {
                                                        if (s_keep.IsGiven())
                                                            Keep(job, hours);
                                                    });
            std::printf("%s with seed %d\n%s\n", job.skill->name, job.seed, text.c_str());
        }
        RideRecord record;
        if (!LivesOn())
            record =
                Ride(*job.skill, seed,
                     {DefaultMission, s_minutes.Get(15) * 60, s_wear.Get(""), s_goal.Get(""), notes, GivenRhythm()});
        status = !Files::Write(job.folder + "/record", record.ToText());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    Game::End();
    return status;
}

int ShowSlopes()
{
    Log::SetTerminal(false);
    App::SetHeadless();
    std::string data = (std::filesystem::temp_directory_path() / Concat("vantrel-slopes-", getpid())).string();
    if (!Files::UseDataFolder(data))
        return 1;
    Game::Begin();
    std::printf("%s", TellSlopes(s_slopes.Get()).c_str());
    Game::End();
    std::filesystem::remove_all(data);
    return 0;
}

// Those who see the same share a line.
void ShowTrouble(const MatchTrial& trial)
{
    std::map<std::string, std::string> views;
    auto records = PlayMatches(trial);
    for (size_t i = 0; i < records.size(); i++)
        if (!records[i].empty() && records[i].back().mission == "-") {
            std::string& who = views[records[i].back().result];
            who += Concat(who.empty() ? "" : ", ", MatchPlayers[i]);
        }
    static constexpr const char* names[] = {"", "pauses", "closes the window", "is killed", "loses the line"};
    std::printf("%s: %s %s\n", std::string(EnumName(BlackboardScreenState(trial.troubledScreen))).c_str(),
                trial.troubledPlayer == 0 ? "the host" : "a guest", names[int(trial.trouble)]);
    for (const auto& [view, who] : views)
        std::printf("    %s: %s\n", who.c_str(), view.c_str());
    if (views.empty())
        std::printf("    nobody has seen it\n");
    std::fflush(stdout);
}

int ShowTroubles(MatchTrial trial)
{
    using Screen = BlackboardScreenState;
    trial.missions = {"MatchSnowDares"};
    trial.riders = "fair";
    // With so few points the first dare decides the match.
    trial.maxPoints = 4;
    for (int screen = 0; screen <= int(Screen::Podium); screen++) {
        bool isWanted = s_troubles.Get() == "All" || s_troubles.Get() == EnumName(Screen(screen));
        if (!isWanted || Screen(screen) == Screen::Pause)
            continue;
        trial.troubledScreen = screen;
        for (int player : {trial.players - 1, 0})
            for (MatchTrouble trouble :
                 {MatchTrouble::Pause, MatchTrouble::Close, MatchTrouble::Kill, MatchTrouble::Cut}) {
                // Only a ride can be paused.
                if (trouble == MatchTrouble::Pause && Screen(screen) != Screen::Game)
                    continue;
                trial.trouble = trouble;
                trial.troubledPlayer = player;
                ShowTrouble(trial);
            }
    }
    return 0;
}

// Tells who wins how often. The players meet anew for each match, so that each of them is the host in turn.
int CompareRiders(MatchTrial trial)
{
    // Of all players with the same kind of rider.
    struct Score {
        int matches = 0, wins = 0, points = 0;
    };
    std::map<std::string, Score> scores;
    const std::vector<std::string> missions = trial.missions;
    const int matches = std::exchange(trial.matches, 1);
    for (int match = 0; match < matches; match++, trial.seed += Blackboard::MAX_PLAYERS) {
        std::vector<std::string_view> riders = Split(trial.riders, ',');
        trial.players = int(riders.size());
        trial.missions = {missions[size_t(match) % missions.size()]};
        auto records = PlayMatches(trial);
        if (std::string difference = FindDifference(trial, records); !difference.empty()) {
            std::printf("%s\n", difference.c_str());
            return 1;
        }
        const MatchRecord& record = records[0][0];
        std::printf("%2d %-16s%4.0f s ", match + 1, record.mission.c_str(), record.seconds);
        for (size_t i = 0; i < riders.size(); i++) {
            int place = 0, points = 0;
            std::sscanf(record.result.c_str() + record.result.find(MatchPlayers[i]), "%*s %d. with %d", &place,
                        &points);
            Score& score = scores[std::string(riders[i])];
            score.matches++;
            score.wins += place == 1;
            score.points += points;
            std::printf(" %.*s %d.%3d ", int(riders[i].size()), riders[i].data(), place, points);
        }
        std::printf("\n");
        std::fflush(stdout);
        // The host goes to the end of the line.
        size_t comma = trial.riders.find(',');
        trial.riders = Concat(trial.riders.substr(comma + 1), ',', trial.riders.substr(0, comma));
    }
    for (const auto& [rider, score] : scores)
        std::printf("%-8s won %d, %.1f points a match\n", rider.c_str(), score.wins,
                    double(score.points) / score.matches);
    return 0;
}

int TryMatches()
{
    MatchTrial trial;
    trial.matches = s_matches.Get();
    trial.missions = {"MatchSnowDares", "MatchPointHunt"};
    if (s_matchMission.IsGiven())
        trial.missions = {s_matchMission.Get()};
    // Its own network, as others may try matches on this computer, too.
    trial.address = Concat("127.77.", getpid() / 250 % 250, ".", 1 + getpid() % 250);
    trial.seed = uint32_t(s_firstSeed.Get(1));
    trial.riders = s_rider.Get(trial.riders);
    std::vector<std::string_view> riders = Split(trial.riders, ',');
    if (riders.size() > 4 || !std::all_of(riders.begin(), riders.end(), FindSkill)) {
        std::fprintf(stderr, "There is no such rider, or more than four. --help lists them.\n");
        return 2;
    }
    trial.picture = s_matchPicture.Get("");
    trial.players = std::clamp(s_players.Get(4), 2, 4);
    trial.hasBadLine = s_badLine.Get();
    if (s_troubles.IsGiven())
        return ShowTroubles(trial);
    if (s_rider.IsGiven() && riders.size() > 1)
        return CompareRiders(trial);
    trial.isRestless = s_restless.Get();
    if (trial.isRestless) {
        // Short matches, so that many are seen.
        trial.maxPoints = 6;
        trial.gameDuration = 40;
    }
    trial.cutsLine = trial.killsLast = !trial.isRestless && trial.picture.empty() && !trial.hasBadLine;
    auto records = PlayMatches(trial);
    for (size_t i = 0; i < records[0].size(); i++) {
        const MatchRecord& record = records[0][i];
        std::string comeback;
        if (trial.isRestless) {
            auto there = std::count_if(records.begin(), records.end(), [&](const auto& seen) {
                return std::any_of(seen.begin(), seen.end(), [&](auto& one) { return one.number == record.number; });
            });
            comeback = Concat(", seen by ", there);
        } else if (i < records.back().size()) {
            comeback = ", back: " + records.back()[i].comeback;
        }
        std::printf("%2d %-16s%4.0f s  %s%s\n", int(i + 1), record.mission.c_str(), record.seconds,
                    record.result.c_str(), comeback.c_str());
    }
    std::string difference = trial.isRestless ? FindDisagreement(trial, records) : FindDifference(trial, records);
    std::printf("%s\n", difference.empty() ? "All have seen the same." : difference.c_str());
    return !difference.empty();
}

// Rides in processes of their own, no more than --jobs at a time.
class Rides {
public:
    explicit Rides(std::vector<RidesOf>& riders) : m_riders(riders) {}
    ~Rides() { std::filesystem::remove_all(m_folder); }

    int Failures() const { return m_failures; }

    // False when it can't be started.
    bool Begin(const Skill& skill, int seed)
    {
        if (m_running.size() >= m_most)
            WaitForOne();
        Job job{&skill, seed, Concat(m_folder, "/", skill.name, seed)};
        std::filesystem::create_directories(job.folder);
        std::fflush(nullptr);
        pid_t child = fork();
        if (child == 0) {
            int status = RideAlone(job);
            std::fflush(nullptr);
            _exit(status);
        }
        if (child < 0) {
            std::perror("A ride can't be started");
            return false;
        }
        m_running[child] = job;
        return true;
    }

    void WaitForAll()
    {
        while (!m_running.empty())
            WaitForOne();
    }

private:
    void WaitForOne()
    {
        int status = 0;
        pid_t child = wait(&status);
        Job job = m_running.at(child);
        m_running.erase(child);
        auto text = Files::Read(job.folder + "/record");
        std::filesystem::remove_all(job.folder);
        if (status != 0 || !text) {
            std::fprintf(stderr, "The ride of %s with seed %d failed%s%s\n", job.skill->name, job.seed,
                         WIFSIGNALED(status) ? ": " : "", WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "");
            m_failures++;
            return;
        }
        RideRecord record = RideRecord::FromText(*text);
        if (!record.stuckOn.empty())
            std::printf("%s with seed %d got stuck after %d m on %s\n", job.skill->name, job.seed, record.metres,
                        record.stuckOn.c_str());
        if (record.goalAfter > 0)
            std::printf("%s with seed %d reached the goal after %.0f s\n", job.skill->name, job.seed, record.goalAfter);
        for (RidesOf& rider : m_riders)
            if (rider.skill == job.skill)
                rider.records.push_back(std::move(record));
    }

    std::vector<RidesOf>& m_riders;
    std::string m_folder = (std::filesystem::temp_directory_path() / Concat("vantrel-riders-", getpid())).string();
    size_t m_most = size_t(std::max(1, s_jobs.Get(int(std::thread::hardware_concurrency()))));
    std::map<pid_t, Job> m_running;
    int m_failures = 0;
};

} // namespace

int main(int argumentCount, char** arguments)
{
    if (auto status = Options::Read(argumentCount, arguments))
        return *status;
    if (PlayInMatch())
        return 0;
    if (s_matches.IsGiven())
        return TryMatches();
    if (s_slopes.IsGiven())
        return ShowSlopes();
    std::vector<RidesOf> riders;
    for (const Skill& skill : AllSkills())
        if (s_rider.IsGiven() ? s_rider.Get() == skill.name : !skill.isSpecial)
            riders.push_back({&skill, {}});
    if (riders.empty() || s_seeds.Get(20) < 1 || !(s_minutes.Get(15) > 0)) {
        std::fprintf(stderr, "There is no such rider, or nothing to ride. --help lists the options.\n");
        return 2;
    }
    if (s_rhythm.IsGiven() && !GivenRhythm()) {
        std::fprintf(stderr, "--rhythm needs two numbers like \"0.25 1.65\": seconds of a press, and from one press to "
                             "the next.\n");
        return 2;
    }
    if (s_pictures.IsGiven() && (PictureTimes().empty() || !s_notes.IsGiven())) {
        std::fprintf(stderr, "--pictures needs three numbers like \"30 40 0.5\", and --notes FOLDER to put them in.\n");
        return 2;
    }

    Rides rides(riders);
    // The long rides first, so that none is left over at the end.
    for (size_t i = riders.size(); i-- > 0;)
        for (int seed = 0; seed < s_seeds.Get(20); seed++)
            if (!rides.Begin(*riders[i].skill, seed + s_firstSeed.Get(1)))
                return 1;
    rides.WaitForAll();
    if (!LivesOn())
        PrintTables(riders, s_seeds.Get(20));
    return rides.Failures() > 0;
}
