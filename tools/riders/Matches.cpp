#include "tools/riders/Matches.h"

#include "engine/system/Text.h"
#include "tools/riders/MatchPlayer.h"

#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace vantrel {

namespace {

// Tells a process that it is one of the players, which one, and in what trial.
constexpr const char* TaskVariable = "VANTREL_MATCH";

// The count of frames of a game that has ended, so that it holds up nobody.
constexpr int64_t Over = INT64_MAX / 2;

std::string Write(const MatchTrial& trial)
{
    std::string text =
        Concat(trial.players, ' ', trial.matches, ' ', trial.address, ' ', trial.seed, ' ', trial.riders, ' ',
               int(trial.cutsLine), ' ', int(trial.killsLast), ' ', int(trial.hasBadLine), ' ', trial.secondsToTrouble,
               ' ', trial.maxPoints, ' ', trial.gameDuration, ' ', trial.picture.empty() ? "-" : trial.picture, ' ',
               int(trial.isRestless), ' ', int(trial.trouble), ' ', trial.troubledPlayer, ' ', trial.troubledScreen);
    for (const std::string& mission : trial.missions)
        text += " " + mission;
    return text;
}

MatchTrial ReadTrial(std::istream& text)
{
    MatchTrial trial;
    text >> trial.players >> trial.matches >> trial.address >> trial.seed >> trial.riders >> trial.cutsLine >>
        trial.killsLast >> trial.hasBadLine >> trial.secondsToTrouble >> trial.maxPoints >> trial.gameDuration >>
        trial.picture >> trial.isRestless;
    int trouble = 0;
    text >> trouble >> trial.troubledPlayer >> trial.troubledScreen;
    trial.trouble = MatchTrouble(trouble);
    if (trial.picture == "-")
        trial.picture.clear();
    for (std::string mission; text >> mission;)
        trial.missions.push_back(mission);
    return trial;
}

MatchPace& SharePace(int file)
{
    void* memory = mmap(nullptr, sizeof(MatchPace), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    if (memory == MAP_FAILED)
        throw std::runtime_error("no memory to share");
    return *static_cast<MatchPace*>(memory);
}

// A copy of this program from its beginning, as threads don't survive a fork. It gets the same options, such as --size.
pid_t StartDevice(const std::string& task)
{
    std::string variable = Concat(TaskVariable, "=", task);
    std::vector<char*> environment{variable.data()};
    for (char** one = environ; *one; one++)
        environment.push_back(*one);
    environment.push_back(nullptr);
    std::ifstream commandLine("/proc/self/cmdline");
    std::vector<std::string> words;
    for (std::string word; std::getline(commandLine, word, '\0');)
        words.push_back(word);
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = fork();
    if (process == 0) {
        execve("/proc/self/exe", arguments.data(), environment.data());
        _exit(127);
    }
    return process;
}

std::vector<MatchRecord> ReadRecords(const std::string& path)
{
    std::vector<MatchRecord> records;
    std::ifstream file(path);
    MatchRecord record;
    std::string number, seconds;
    while (std::getline(file, number) && std::getline(file, record.mission) && std::getline(file, seconds) &&
           std::getline(file, record.result) && std::getline(file, record.comeback)) {
        record.number = std::stoi(number);
        record.seconds = std::stod(seconds);
        records.push_back(record);
    }
    return records;
}

} // namespace

std::vector<std::vector<MatchRecord>> PlayMatches(const MatchTrial& trial)
{
    std::string folder = (std::filesystem::temp_directory_path() / Concat("vantrel-matches-", getpid())).string();
    int file = memfd_create("pace", 0);
    if (ftruncate(file, sizeof(MatchPace)) != 0)
        throw std::runtime_error("no memory to share");
    MatchPace& pace = SharePace(file);
    std::vector<pid_t> games;
    for (int i = 0; i < trial.players; i++) {
        std::string own = Concat(folder, "/", i);
        std::filesystem::create_directories(own);
        games.push_back(StartDevice(Concat(i, ' ', file, ' ', own, ' ', Write(trial))));
    }
    std::vector<std::vector<MatchRecord>> records;
    for (int left = trial.players; left > 0; left--) {
        int status = 0;
        pid_t ended = wait(&status);
        for (size_t i = 0; i < games.size(); i++) {
            if (games[i] != ended)
                continue;
            pace[i] = Over;
            if (WIFSIGNALED(status) && WTERMSIG(status) != SIGKILL)
                std::fprintf(stderr, "%s crashed: %s\n", MatchPlayers[i], strsignal(WTERMSIG(status)));
        }
    }
    for (int i = 0; i < trial.players; i++)
        records.push_back(ReadRecords(Concat(folder, "/", i, "/matches")));
    munmap(&pace, sizeof(MatchPace));
    close(file);
    std::filesystem::remove_all(folder);
    return records;
}

bool PlayInMatch()
{
    const char* task = std::getenv(TaskVariable);
    if (!task)
        return false;
    std::istringstream text(task);
    int index = 0, file = 0;
    std::string folder;
    text >> index >> file >> folder;
    MatchTrial trial = ReadTrial(text);
    PlayOnDevice(trial, index, SharePace(file), folder);
    return true;
}

std::string FindDifference(const MatchTrial& trial, const std::vector<std::vector<MatchRecord>>& records)
{
    for (int match = 0; match < trial.matches; match++)
        for (int i = 0; i < trial.players; i++) {
            bool isKilled = trial.killsLast && i == trial.players - 1 && match == trial.matches - 1;
            if (isKilled)
                continue;
            if (int(records[size_t(i)].size()) <= match)
                return Concat(MatchPlayers[i], " didn't finish match ", match + 1);
            const std::string &seen = records[size_t(i)][size_t(match)].result,
                              &hosts = records[0][size_t(match)].result;
            if (seen != hosts)
                return Concat("In match ", match + 1, " ", MatchPlayers[i], " saw ", seen, ", and the host ", hosts);
        }
    return {};
}

std::string FindDisagreement(const MatchTrial& trial, const std::vector<std::vector<MatchRecord>>& records)
{
    if (int(records[0].size()) != trial.matches)
        return Concat("The host has seen ", records[0].size(), " podiums");
    for (const MatchRecord& hosts : records[0]) {
        if (hosts.result.empty())
            return Concat("Nobody has won match ", hosts.number);
        for (size_t i = 1; i < records.size(); i++)
            for (const MatchRecord& record : records[i])
                if (record.number == hosts.number && record.result != hosts.result)
                    return Concat("In match ", record.number, " ", MatchPlayers[i], " saw ", record.result,
                                  ", and the host ", hosts.result);
    }
    return {};
}

} // namespace vantrel
