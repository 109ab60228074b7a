#include "platform/AccountService.h"

#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"
#include "platform/Device.h"
#include "platform/WorkAside.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>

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
    // When the file or folder had last changed, and since when that is known.
    double changed = 0;
    double since = 0;
    // It holds nothing new, and whatever is written from now on bears another time.
    bool isSettled = false;
};

using Achievements = std::map<std::string, double>;

struct BoardScore {
    std::string boardId;
    AccountService::Score score;
};

// What a computer knows of the folder. It may lie on a disk that takes its time, so only work aside touches it.
struct AccountFolder {
    std::string path;
    // This computer.
    std::string ownName;
    // What it has last read or written.
    std::map<std::string, std::string> snapshots;
    std::map<std::string, Look> looks;
};

// Somebody signs in.
struct Opening {
    Delegate<void(bool, const std::string&)> answer;
    // By the real clock.
    double start = 0;
};

struct AccountSession {
    std::string userId;
    std::shared_ptr<AccountFolder> folder;
    std::optional<Opening> opening;
    std::vector<std::function<void()>> answers;
    // As last seen there.
    Achievements achievements;
    std::vector<BoardScore> scores;
    std::map<std::string, AccountService::SnapshotInfo> snapshots;
    // Written by others, and not read here yet.
    std::map<std::string, std::string> changes;
    bool isLooking = false;
    bool isReadingLists = false;
    // He has reached something here since the last reading began.
    bool areListsOld = false;
    WorkAside work;
};

PerGame<AccountSession> s_session;

void FinishOpening(const std::string& userId)
{
    Opening opening = *std::exchange(s_session->opening, {});
    s_session->userId = userId;
    std::string failure;
    if (userId.empty()) {
        Log::Warning("The account's folder can't be used: ", s_session->folder->path);
        failure = Concat("The folder can't be used: ", s_session->folder->path);
    }
    s_session->answers.push_back([answer = opening.answer, failure] {
        if (answer)
            answer(failure.empty(), failure);
    });
}

void Deliver()
{
    s_session->work.Deliver();
    // A little more than the start waits: then he hears of it on the title, and can try again there.
    constexpr double longestWait = 15;
    if (s_session->opening && Time::RealSinceStart() - s_session->opening->start >= longestWait)
        FinishOpening("");
    // Whatever they ask for is answered in the next frame.
    for (auto& answer : std::exchange(s_session->answers, {}))
        try {
            answer();
        } catch (...) {
            LogException("an answer of the account", std::current_exception());
        }
}

const FrameJoin s_joinDeliver{Stage::Events, 50, Deliver};

// He may sit down at another computer at once. Answers count, too: where somebody else has written meanwhile, only they
// lead to what both have. But no silent disk holds up the end.
void Finish()
{
    constexpr std::chrono::seconds longest(3);
    auto end = std::chrono::steady_clock::now() + longest;
    while (s_session->work.Wait(end) || !s_session->answers.empty())
        Deliver();
}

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

std::string SnapshotPath(const AccountFolder& folder, const std::string& name)
{
    return Concat(folder.path, "/snapshots/", FileName(name));
}
std::string OwnPath(const AccountFolder& folder, const char* list)
{
    return Concat(folder.path, "/", list, "/", folder.ownName);
}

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

// One that takes nothing would keep no progress.
bool CanWriteTo(const AccountFolder& folder)
{
    std::string probe = Concat(folder.path, "/.", folder.ownName);
    return Files::WriteCopy(probe, "", folder.ownName) && Files::Remove(probe);
}

std::string OpenFolder(const AccountFolder& folder)
{
    bool isThere = MakeLastFolder(folder.path);
    for (const char* part : {"snapshots", "achievements", "scores"})
        isThere = isThere && MakeLastFolder(Concat(folder.path, "/", part));
    return isThere && CanWriteTo(folder) ? UserIdIn(folder.path) : "";
}

using Row = std::vector<std::string_view>;

// Lines of a number and texts, with tabs between. Returns how long they are, or nothing where they can't be read.
std::optional<size_t> ReadRows(const std::string& path, const std::function<void(double, const Row&)>& take,
                               size_t most = MostList)
{
    auto bytes = Files::Read(path, most);
    for (std::string_view line : Split(bytes ? std::string_view(*bytes) : "", '\n')) {
        Row row = Split(line, '\t');
        if (auto number = ParseNumber(row[0]); number && std::isfinite(*number))
            take(*number, row);
    }
    return bytes ? std::optional(bytes->size()) : std::nullopt;
}

void ReadAllRows(const AccountFolder& folder, const char* list, const std::function<void(double, const Row&)>& take)
{
    std::string path = Concat(folder.path, "/", list);
    size_t left = MostLists;
    for (const std::string& name : Files::List(path))
        if (!name.starts_with("."))
            left -= ReadRows(Concat(path, "/", name), take, std::min(left, MostList)).value_or(0);
}

Achievements ReadAchievements(const AccountFolder& folder)
{
    Achievements achievements;
    ReadAllRows(folder, "achievements", [&](double percent, const Row& row) {
        if (row.size() == 2)
            achievements[std::string(row[1])] = std::max(achievements[std::string(row[1])], std::min(percent, 100.0));
    });
    return achievements;
}

std::vector<BoardScore> ReadScores(const AccountFolder& folder)
{
    std::vector<BoardScore> scores;
    ReadAllRows(folder, "scores", [&](double score, const Row& row) {
        if (row.size() == 3 && std::fabs(score) <= INT_MAX)
            scores.push_back({std::string(row[1]), {std::string(row[2]), int(score)}});
    });
    return scores;
}

// True when this computer knew no higher number for these texts.
bool RaiseOwn(const AccountFolder& folder, const char* list, const std::string& texts, double number)
{
    std::map<std::string, double> rows;
    auto size = ReadRows(OwnPath(folder, list), [&](double known, const Row& row) {
        std::string rest;
        for (size_t i = 1; i < row.size(); i++)
            rest += Concat(i > 1 ? "\t" : "", row[i]);
        rows[rest] = known;
    });
    // What can't be read just now stays.
    if (!size && Files::Exists(OwnPath(folder, list)))
        return false;
    auto [row, isNew] = rows.try_emplace(texts, number);
    if (!isNew && row->second >= number)
        return false;
    row->second = number;
    std::string lines;
    for (auto& [rest, value] : rows)
        lines += Concat(value, "\t", rest, "\n");
    return Files::Write(OwnPath(folder, list), lines);
}

// Whether it has to be read to know. `now` is by the real clock.
bool MayHaveChanged(AccountFolder& folder, const std::string& path, double now)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0)
        return false;
    double changed = double(status.st_ctim.tv_sec) + double(status.st_ctim.tv_nsec) / 1e9;
    Look& look = folder.looks[path];
    if (changed != look.changed)
        look = {.changed = changed, .since = now};
    // Some disks tell the time to two seconds only.
    constexpr double coarsest = 2;
    return !std::exchange(look.isSettled, now - look.since > coarsest);
}

std::optional<AccountService::SnapshotInfo> ReadInfo(const AccountFolder& folder, const std::string& name)
{
    std::string path = SnapshotPath(folder, name);
    auto bytes = Files::Read(path, MostSnapshot);
    if (!bytes)
        return {};
    std::error_code error;
    auto written = fs::last_write_time(path, error);
    auto age = std::chrono::duration<double>(fs::file_time_type::clock::now() - written).count();
    return AccountService::SnapshotInfo{
        std::move(*bytes), Time::WallClock() - (error ? 0 : age),
        ParseNumber(Trimmed(Files::Read(path + ".played", 100).value_or(""))).value_or(0)};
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

// Does it with the folder, beside the game. What it returns is done by the game, unless he has signed out.
template <class Piece>
static void WithFolder(Piece piece)
{
    if (!s_session->folder)
        return;
    s_session->work.Do([folder = s_session->folder, piece = std::move(piece)]() -> WorkAside::Outcome {
        return [folder, outcome = piece(*folder)] {
            if (folder == s_session->folder)
                outcome();
        };
    });
}

// Whoever looks will look again: behind a silent disk it would only pile up.
static void LookAtLists()
{
    if (std::exchange(s_session->isReadingLists, true))
        return;
    s_session->areListsOld = false;
    WithFolder([](const AccountFolder& folder) {
        return [achievements = ReadAchievements(folder), scores = ReadScores(folder)] {
            s_session->isReadingLists = false;
            if (s_session->areListsOld)
                return LookAtLists();
            s_session->achievements = achievements;
            s_session->scores = scores;
        };
    });
}

void AccountService::Authenticate(Delegate<void(bool, const std::string&)> answer)
{
    SignOut();
    Game::Leaving.Add(Finish);
    s_session->folder = std::make_shared<AccountFolder>();
    s_session->folder->path = Folder();
    s_session->folder->ownName = Device::UniqueId();
    s_session->opening = {std::move(answer), Time::RealSinceStart()};
    WithFolder([](const AccountFolder& folder) {
        return [userId = OpenFolder(folder)] {
            // He may have waited long enough.
            if (s_session->opening)
                FinishOpening(userId);
        };
    });
    LookAtLists();
}

void AccountService::SignOut()
{
    s_session->userId.clear();
    s_session->folder = nullptr;
    s_session->opening.reset();
    s_session->achievements.clear();
    s_session->scores.clear();
    s_session->snapshots.clear();
    s_session->changes.clear();
    s_session->isLooking = s_session->isReadingLists = false;
}

bool AccountService::IsAuthenticated() { return !s_session->userId.empty(); }
std::string AccountService::UserId() { return s_session->userId; }

static void Keep(const std::string& name, const std::optional<AccountService::SnapshotInfo>& info)
{
    if (info)
        s_session->snapshots[name] = *info;
    else
        s_session->snapshots.erase(name);
}

void AccountService::OpenSnapshot(const std::string& name, Delegate<void(SnapshotResult, const std::string&)> answer)
{
    if (!IsAuthenticated())
        return AnswerLater<SnapshotResult, const std::string&>(answer, SnapshotResult::Failed, "");
    WithFolder([=](AccountFolder& folder) {
        auto info = ReadInfo(folder, name);
        bool isOpen = info || !Files::Exists(SnapshotPath(folder, name));
        std::string bytes = info ? info->bytes : "";
        if (isOpen)
            folder.snapshots[name] = bytes;
        return [=] {
            Keep(name, info);
            AnswerLater<SnapshotResult, const std::string&>(
                answer, isOpen ? SnapshotResult::Done : SnapshotResult::Failed, bytes);
        };
    });
}

void AccountService::CommitSnapshot(const std::string& name, const std::string& bytes, double timePlayed,
                                    Delegate<void(SnapshotResult, const std::string&)> answer)
{
    if (!s_session->folder)
        return AnswerLater<SnapshotResult, const std::string&>(answer, SnapshotResult::Failed, "");
    WithFolder([=](AccountFolder& folder) {
        std::string path = SnapshotPath(folder, name), other;
        auto known = folder.snapshots.find(name);
        SnapshotResult result = SnapshotResult::Failed;
        if (known != folder.snapshots.end()) {
            auto present = Files::Read(path, MostSnapshot);
            if (present && *present != known->second) {
                result = SnapshotResult::Changed;
                known->second = other = *present;
            } else if ((present || !Files::Exists(path)) && Files::WriteCopy(path, bytes, folder.ownName)) {
                result = SnapshotResult::Done;
                known->second = bytes;
                Files::WriteCopy(path + ".played", Concat(timePlayed, "\n"), folder.ownName);
            }
        }
        return [=, info = ReadInfo(folder, name)] {
            Keep(name, info);
            // It comes with the answer.
            s_session->changes.erase(name);
            AnswerLater<SnapshotResult, const std::string&>(answer, result, other);
        };
    });
}

static void LookForChange(const std::string& name, bool mayTrustTheTime)
{
    if (std::exchange(s_session->isLooking, true))
        return;
    WithFolder([=, now = Time::RealSinceStart()](AccountFolder& folder) {
        bool mayHaveChanged = MayHaveChanged(folder, SnapshotPath(folder, name), now) || !mayTrustTheTime;
        auto present = mayHaveChanged ? ReadInfo(folder, name) : std::nullopt;
        auto known = folder.snapshots.find(name);
        bool isChange = present && known != folder.snapshots.end() && present->bytes != known->second;
        return [=] {
            s_session->isLooking = false;
            if (!isChange)
                return;
            s_session->changes[name] = present->bytes;
            Keep(name, present);
        };
    });
}

bool AccountService::HasChange(const std::string& name)
{
    LookForChange(name, true);
    return s_session->changes.contains(name);
}

std::optional<std::string> AccountService::FindChange(const std::string& name)
{
    std::optional<std::string> change;
    if (auto found = s_session->changes.extract(name)) {
        change = found.mapped();
        WithFolder([=](AccountFolder& folder) {
            folder.snapshots[name] = *change;
            return [] {};
        });
        // Whoever has written it has reached something, too.
        LookAtLists();
    }
    LookForChange(name, false);
    return change;
}

std::optional<AccountService::SnapshotInfo> AccountService::FindSnapshot(const std::string& name)
{
    WithFolder(
        [name](const AccountFolder& folder) { return [name, info = ReadInfo(folder, name)] { Keep(name, info); }; });
    auto known = s_session->snapshots.find(name);
    return known != s_session->snapshots.end() ? std::optional(known->second) : std::nullopt;
}

std::map<std::string, double> AccountService::Achievements()
{
    LookAtLists();
    return s_session->achievements;
}

void AccountService::ReportProgress(const std::string& achievementId, double percent)
{
    if (!IsAuthenticated())
        return;
    // Some go on counting.
    percent = std::min(percent, 100.0);
    double& known = s_session->achievements[achievementId];
    if (known >= percent)
        return;
    known = percent;
    s_session->areListsOld = true;
    WithFolder([=](const AccountFolder& folder) {
        // Before it is told, what others may have written meanwhile counts, too.
        bool isNew = percent < 100 || ReadAchievements(folder)[achievementId] < percent;
        bool isReached = isNew && RaiseOwn(folder, "achievements", OneLine(achievementId), percent) && percent >= 100;
        return [=] {
            if (isReached)
                AchievementUnlocked.Raise(achievementId);
        };
    });
}

void AccountService::ReportScore(const std::string& boardId, const std::string& playerName, int score)
{
    if (!IsAuthenticated())
        return;
    // He may look at once.
    s_session->scores.push_back({boardId, {OneLine(playerName), score}});
    s_session->areListsOld = true;
    WithFolder([=](const AccountFolder& folder) {
        RaiseOwn(folder, "scores", Concat(OneLine(boardId), "\t", OneLine(playerName)), score);
        return [] {};
    });
    LookAtLists();
}

void AccountService::ForgetScores(bool fromAllComputers)
{
    if (!IsAuthenticated())
        return;
    s_session->areListsOld = true;
    WithFolder([=](const AccountFolder& folder) {
        Files::Remove(OwnPath(folder, "scores"));
        std::string path = Concat(folder.path, "/scores");
        for (const std::string& name : fromAllComputers ? Files::List(path) : std::vector<std::string>())
            Files::Remove(Concat(path, "/", name));
        return [] {};
    });
    LookAtLists();
}

std::vector<AccountService::Score> AccountService::Scores(const std::string& boardId)
{
    LookAtLists();
    std::map<std::string, int> best;
    for (const auto& [board, score] : s_session->scores)
        if (board == boardId) {
            int& most = best.try_emplace(score.playerName, score.score).first->second;
            most = std::max(most, score.score);
        }
    std::vector<Score> scores;
    for (auto& [name, score] : best)
        scores.push_back({name, score});
    std::stable_sort(scores.begin(), scores.end(), [](const Score& a, const Score& b) { return a.score > b.score; });
    return scores;
}

} // namespace platform
