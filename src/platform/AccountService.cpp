#include "platform/AccountService.h"

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"
#include "platform/Device.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <future>
#include <thread>

namespace platform {

using namespace engine;

namespace {

namespace fs = std::filesystem;

Option<std::string> s_account{"--account", "DIR", "keep the account in DIR from now on, for several computers"};
constexpr const char* FolderKey = "account_folder";
constexpr size_t MostSnapshot = size_t(16) << 20;
constexpr size_t MostList = size_t(1) << 20;
// Of all computers together: whoever else writes into the folder can't hold up the game.
constexpr size_t MostLists = size_t(4) << 20;

struct Look {
    // When the file had last changed, and since when that is known.
    double changed = 0;
    double since = 0;
    // It holds nothing new, and whatever is written from now on bears another time.
    bool isSettled = false;
};

// Somebody signs in.
struct Opening {
    // Comes from another thread. Empty when the folder can't be used.
    std::future<std::string> userId;
    std::string folder;
    Delegate<void(bool, const std::string&)> answer;
    // By the real clock.
    double start = 0;
};

struct AccountSession {
    std::string userId;
    Opening opening;
    std::vector<std::function<void()>> answers;
    // What this computer has last read or written.
    std::map<std::string, std::string> snapshots;
    std::map<std::string, Look> looks;
    // As last seen. Each step of each achievement asks for them.
    std::optional<std::map<std::string, double>> achievements;
};

PerGame<AccountSession> s_session;

void FinishOpening()
{
    // A little more than the start waits: then he hears of it on the title, and can try again there.
    constexpr double longestWait = 15;
    Opening& opening = s_session->opening;
    if (!opening.userId.valid())
        return;
    bool isDone = opening.userId.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    if (!isDone && Time::RealSinceStart() - opening.start < longestWait)
        return;
    s_session->userId = isDone ? opening.userId.get() : "";
    opening.userId = {};
    std::string failure;
    if (s_session->userId.empty()) {
        Log::Warning("The account's folder can't be used: ", opening.folder);
        failure = Concat("The folder can't be used: ", opening.folder);
    }
    s_session->answers.push_back([answer = opening.answer, failure] {
        if (answer)
            answer(failure.empty(), failure);
    });
}

void Deliver()
{
    FinishOpening();
    // Whatever they ask for is answered in the next frame.
    for (auto& answer : std::exchange(s_session->answers, {}))
        try {
            answer();
        } catch (...) {
            LogException("an answer of the account", std::current_exception());
        }
}

const FrameJoin s_joinDeliver{Stage::Events, 50, Deliver};

template <class... Args>
void AnswerLater(Delegate<void(Args...)> answer, std::decay_t<Args>... args)
{
    s_session->answers.push_back([answer, args...] {
        if (answer)
            answer(args...);
    });
}

// Names come from the content and the save game.
std::string FileName(const std::string& name)
{
    std::string safe;
    for (char c : name)
        safe += std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-' ? c : '_';
    return safe;
}

std::string SnapshotPath(const std::string& name)
{
    return Concat(AccountService::Folder(), "/snapshots/", FileName(name));
}
std::string OwnPath(const char* list) { return Concat(AccountService::Folder(), "/", list, "/", Device::UniqueId()); }

// Not the whole path: where a disk isn't there just now, nothing may take its place.
bool MakeLastFolder(const std::string& path)
{
    std::error_code error;
    fs::create_directory(path, error);
    return fs::is_directory(path, error);
}

std::string UserIdIn(const std::string& folder)
{
    std::string path = folder + "/id", id = Device::KeptId(path);
    return Files::Exists(path) ? id : "";
}

std::string OpenFolder(const std::string& folder)
{
    bool isThere = MakeLastFolder(folder);
    for (const char* part : {"snapshots", "achievements", "scores"})
        isThere = isThere && MakeLastFolder(Concat(folder, "/", part));
    return isThere ? UserIdIn(folder) : "";
}

using Row = std::vector<std::string_view>;

// Lines of a number and texts, with tabs between.
size_t ReadRows(const std::string& path, const std::function<void(double, const Row&)>& take, size_t most = MostList)
{
    std::string bytes = Files::Read(path, most).value_or("");
    for (std::string_view line : Split(bytes, '\n')) {
        Row row = Split(line, '\t');
        if (auto number = ParseNumber(row[0]); number && std::isfinite(*number))
            take(*number, row);
    }
    return bytes.size();
}

void ReadAllRows(const char* list, const std::function<void(double, const Row&)>& take)
{
    std::string folder = Concat(AccountService::Folder(), "/", list);
    size_t left = MostLists;
    for (const std::string& name : Files::List(folder))
        if (!name.starts_with("."))
            left -= ReadRows(Concat(folder, "/", name), take, std::min(left, MostList));
}

// True when this computer knew no higher number for these texts.
bool RaiseOwn(const char* list, const std::string& texts, double number)
{
    std::map<std::string, double> rows;
    ReadRows(OwnPath(list), [&](double known, const Row& row) {
        std::string rest;
        for (size_t i = 1; i < row.size(); i++)
            rest += Concat(i > 1 ? "\t" : "", row[i]);
        rows[rest] = known;
    });
    auto [row, isNew] = rows.try_emplace(texts, number);
    if (!isNew && row->second >= number)
        return false;
    row->second = number;
    std::string lines;
    for (auto& [rest, value] : rows)
        lines += Concat(value, "\t", rest, "\n");
    return Files::Write(OwnPath(list), lines);
}

std::string OneLine(std::string text)
{
    std::replace_if(
        text.begin(), text.end(), [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}

} // namespace

std::string AccountService::Folder()
{
    if (s_account.IsGiven()) {
        std::error_code error;
        std::string folder = fs::absolute(s_account.Get(), error).string();
        Preferences::SetString(FolderKey, folder);
        return folder;
    }
    std::string remembered = Preferences::GetString(FolderKey);
    return remembered.empty() ? Files::InData("account") : remembered;
}

bool AccountService::IsFolderGiven() { return s_account.IsGiven(); }

void AccountService::Authenticate(Delegate<void(bool, const std::string&)> answer)
{
    std::string folder = Folder();
    std::packaged_task<std::string()> open([folder] { return OpenFolder(folder); });
    s_session->opening = {open.get_future(), folder, std::move(answer), Time::RealSinceStart()};
    // It may lie on another computer that doesn't answer. Nobody waits for that, not even at the end.
    std::thread(std::move(open)).detach();
    // Without a window each game goes the same way.
    if (App::IsHeadless())
        s_session->opening.userId.wait();
}

void AccountService::SignOut()
{
    s_session->userId.clear();
    s_session->snapshots.clear();
    s_session->looks.clear();
    s_session->achievements.reset();
}

bool AccountService::IsAuthenticated() { return !s_session->userId.empty(); }
std::string AccountService::UserId() { return s_session->userId; }

void AccountService::OpenSnapshot(const std::string& name, Delegate<void(SnapshotResult, const std::string&)> answer)
{
    std::string path = SnapshotPath(name);
    auto bytes = Files::Read(path, MostSnapshot);
    bool isOpen = IsAuthenticated() && (bytes || !Files::Exists(path));
    if (isOpen)
        s_session->snapshots[name] = bytes.value_or("");
    AnswerLater<SnapshotResult, const std::string&>(answer, isOpen ? SnapshotResult::Done : SnapshotResult::Failed,
                                                    bytes.value_or(""));
}

void AccountService::CommitSnapshot(const std::string& name, const std::string& bytes, double timePlayed,
                                    Delegate<void(SnapshotResult, const std::string&)> answer)
{
    std::string path = SnapshotPath(name), other;
    auto known = s_session->snapshots.find(name);
    SnapshotResult result = SnapshotResult::Failed;
    if (known != s_session->snapshots.end()) {
        auto present = Files::Read(path, MostSnapshot);
        if (present && *present != known->second) {
            result = SnapshotResult::Changed;
            known->second = other = *present;
        } else if ((present || !Files::Exists(path)) && Files::WriteCopy(path, bytes, Device::UniqueId())) {
            result = SnapshotResult::Done;
            known->second = bytes;
            Files::WriteCopy(path + ".played", Concat(timePlayed, "\n"), Device::UniqueId());
        }
    }
    AnswerLater<SnapshotResult, const std::string&>(answer, result, other);
}

static std::optional<std::string> ReadChange(const std::string& name)
{
    auto known = s_session->snapshots.find(name);
    auto present = known != s_session->snapshots.end() ? Files::Read(SnapshotPath(name), MostSnapshot) : std::nullopt;
    return present && *present != known->second ? present : std::nullopt;
}

bool AccountService::HasChange(const std::string& name)
{
    // To read a file that lies on another computer may take a second, in which no picture comes.
    struct stat status;
    if (stat(SnapshotPath(name).c_str(), &status) != 0)
        return false;
    double changed = double(status.st_ctim.tv_sec) + double(status.st_ctim.tv_nsec) / 1e9;
    double now = Time::RealSinceStart();
    Look& look = s_session->looks[name];
    if (changed != look.changed)
        look = {.changed = changed, .since = now};
    if (look.isSettled)
        return false;
    if (ReadChange(name))
        return true;
    // Some disks tell the time to two seconds only.
    constexpr double coarsest = 2;
    look.isSettled = now - look.since > coarsest;
    return false;
}

std::optional<std::string> AccountService::FindChange(const std::string& name)
{
    auto change = ReadChange(name);
    if (change)
        s_session->snapshots[name] = *change;
    return change;
}

std::optional<AccountService::SnapshotInfo> AccountService::FindSnapshot(const std::string& name)
{
    std::string path = SnapshotPath(name);
    auto bytes = Files::Read(path, MostSnapshot);
    if (!bytes)
        return {};
    std::error_code error;
    auto written = fs::last_write_time(path, error);
    auto age = std::chrono::duration<double>(fs::file_time_type::clock::now() - written).count();
    return SnapshotInfo{std::move(*bytes), Time::WallClock() - (error ? 0 : age),
                        ParseNumber(Trimmed(Files::Read(path + ".played", 100).value_or(""))).value_or(0)};
}

std::map<std::string, double> AccountService::Achievements()
{
    std::map<std::string, double> achievements;
    ReadAllRows("achievements", [&](double percent, const Row& row) {
        if (row.size() == 2)
            achievements[std::string(row[1])] = std::max(achievements[std::string(row[1])], std::min(percent, 100.0));
    });
    s_session->achievements = achievements;
    return achievements;
}

void AccountService::ReportProgress(const std::string& achievementId, double percent)
{
    if (!IsAuthenticated())
        return;
    // Some go on counting.
    percent = std::min(percent, 100.0);
    // Before it is told, what others may have written meanwhile counts, too.
    if (!s_session->achievements || percent >= 100)
        Achievements();
    double& known = (*s_session->achievements)[achievementId];
    if (known >= percent)
        return;
    known = percent;
    if (RaiseOwn("achievements", OneLine(achievementId), percent) && percent >= 100)
        AchievementUnlocked.Raise(achievementId);
}

void AccountService::ReportScore(const std::string& boardId, const std::string& playerName, int score)
{
    if (IsAuthenticated())
        RaiseOwn("scores", Concat(OneLine(boardId), "\t", OneLine(playerName)), score);
}

void AccountService::ForgetScores(bool fromAllComputers)
{
    if (!IsAuthenticated())
        return;
    Files::Remove(OwnPath("scores"));
    std::string folder = Concat(Folder(), "/scores");
    for (const std::string& name : fromAllComputers ? Files::List(folder) : std::vector<std::string>())
        Files::Remove(Concat(folder, "/", name));
}

std::vector<AccountService::Score> AccountService::Scores(const std::string& boardId)
{
    std::map<std::string, int> best;
    ReadAllRows("scores", [&](double score, const Row& row) {
        if (row.size() != 3 || row[1] != boardId || std::fabs(score) > INT_MAX)
            return;
        auto [known, isNew] = best.try_emplace(std::string(row[2]), int(score));
        known->second = std::max(known->second, int(score));
    });
    std::vector<Score> scores;
    for (auto& [name, score] : best)
        scores.push_back({name, score});
    std::stable_sort(scores.begin(), scores.end(), [](const Score& a, const Score& b) { return a.score > b.score; });
    return scores;
}

} // namespace platform
