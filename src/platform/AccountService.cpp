#include "platform/AccountService.h"

#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"
#include "platform/AccountFolder.h"
#include "platform/Device.h"
#include "platform/WorkAside.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>

namespace platform {

using namespace engine;

namespace {

namespace fs = std::filesystem;

Option<std::string> s_account{"--account", "DIR",
                              "keep a copy of your progress in DIR from now on, for your other computers"};
constexpr const char* FolderKey = "account_folder";
// The one that the player was signed in with last.
constexpr const char* LastFolderKey = "account_last_folder";

// Lasts while the player signs in.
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
    // What the folder held when it was last read.
    AccountFolder::Achievements achievements;
    std::vector<AccountFolder::BoardScore> scores;
    std::map<std::string, AccountService::SnapshotInfo> snapshots;
    // Written by others, and not read here yet.
    std::map<std::string, std::string> changes;
    bool isLooking = false;
    bool isReadingLists = false;
    // The player has reached something here since the last reading of the lists began: what that finds lacks it.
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
        Log::Warning("The account's folder can't be used: ", s_session->folder->Path());
        failure = Concat("The folder can't be used: ", s_session->folder->Path());
    }
    s_session->answers.push_back([answer = opening.answer, failure] {
        if (answer)
            answer(failure.empty(), failure);
    });
}

void Deliver()
{
    s_session->work.Deliver();
    // A little more than the start of the game waits: then the player hears of the failure on the title, and can try
    // again there.
    constexpr double longestWait = 15;
    if (s_session->opening && Time::RealSinceStart() - s_session->opening->start >= longestWait)
        FinishOpening("");
    // Whatever is asked for in an answer is itself answered in the next frame.
    for (auto& answer : std::exchange(s_session->answers, {}))
        try {
            answer();
        } catch (...) {
            LogException("an answer of the account", std::current_exception());
        }
}

const FrameJoin s_joinDeliver{Stage::Events, 50, Deliver};

// The player may sit down at another computer at once, so all that is under way is finished first. Answers count, too:
// where somebody else has written meanwhile, only they lead to what both have. But no silent disk holds up the end.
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

// Runs the piece beside the game, with the folder. What the piece returns is run by the game itself, unless the player
// has signed out meanwhile.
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

// One reading at a time, as behind a silent disk they would pile up.
static void LookAtLists()
{
    if (std::exchange(s_session->isReadingLists, true))
        return;
    s_session->areListsOld = false;
    WithFolder([](const AccountFolder& folder) {
        return [achievements = folder.ReadAchievements(), scores = folder.ReadScores()] {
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
    s_session->folder = std::make_shared<AccountFolder>(Folder(), Device::UniqueId());
    s_session->opening = {std::move(answer), Time::RealSinceStart()};
    std::string last = Preferences::GetString(LastFolderKey, Files::InData("account"));
    // At once: where the last folder's disk has fallen silent, only this start waits for it.
    Preferences::SetString(LastFolderKey, s_session->folder->Path());
    WithFolder([last](const AccountFolder& folder) {
        std::string userId = folder.Open();
        // Achievements go along into a new folder, or the player would be told of them once more.
        if (!userId.empty() && folder.Path() != last)
            for (const auto& [id, percent] : AccountFolder(last, "").ReadAchievements())
                folder.RaiseAchievement(id, percent);
        return [userId, last] {
            if (userId.empty())
                Preferences::SetString(LastFolderKey, last);
            // The player may have been told already that it takes too long.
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
        std::optional<SnapshotInfo> info;
        SnapshotResult result = folder.OpenSnapshot(name, info);
        return [=] {
            Keep(name, info);
            AnswerLater<SnapshotResult, const std::string&>(answer, result, info ? info->bytes : "");
        };
    });
}

void AccountService::CommitSnapshot(const std::string& name, const std::string& bytes, double timePlayed,
                                    Delegate<void(SnapshotResult, const std::string&)> answer)
{
    if (!s_session->folder)
        return AnswerLater<SnapshotResult, const std::string&>(answer, SnapshotResult::Failed, "");
    WithFolder([=](AccountFolder& folder) {
        std::string other;
        SnapshotResult result = folder.CommitSnapshot(name, bytes, timePlayed, other);
        return [=, info = folder.ReadSnapshot(name)] {
            Keep(name, info);
            // What somebody else has written comes with the answer already.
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
        auto change = folder.FindChange(name, now, mayTrustTheTime);
        // The program that keeps the folder the same on all computers may bring the lists later than the copy of the
        // progress.
        bool areListsNew = mayTrustTheTime && folder.HaveListsChanged(now);
        return [=] {
            s_session->isLooking = false;
            if (areListsNew)
                LookAtLists();
            if (!change)
                return;
            s_session->changes[name] = change->bytes;
            Keep(name, change);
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
            folder.CountAsRead(name, *change);
            return [] {};
        });
        // A computer that has written progress may have reached achievements and scores, too.
        LookAtLists();
    }
    LookForChange(name, false);
    return change;
}

std::optional<AccountService::SnapshotInfo> AccountService::FindSnapshot(const std::string& name)
{
    WithFolder(
        [name](const AccountFolder& folder) { return [name, info = folder.ReadSnapshot(name)] { Keep(name, info); }; });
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
    // Some achievements go on counting after they are reached.
    percent = std::min(percent, 100.0);
    double& known = s_session->achievements[achievementId];
    if (known >= percent)
        return;
    known = percent;
    s_session->areListsOld = true;
    WithFolder([=](const AccountFolder& folder) {
        // The player hears of it once only, so first it is looked up whether another computer has reached it meanwhile.
        bool isNew = percent < 100 || folder.ReadAchievements()[achievementId] < percent;
        bool isReached = isNew && folder.RaiseAchievement(achievementId, percent) && percent >= 100;
        return [=] {
            if (isReached)
                AchievementUnlocked.Raise(achievementId);
        };
    });
}

void AccountService::ReportScore(const std::string& boardId, const std::string& playerName, int score)
{
    std::string name = AccountFolder::OneLine(playerName);
    auto isKnown = [&](const AccountFolder::BoardScore& known) {
        return known.boardId == boardId && known.score.playerName == name && known.score.score >= score;
    };
    // Each start of the game reports all scores of the save game again: most are known.
    if (!IsAuthenticated() || std::any_of(s_session->scores.begin(), s_session->scores.end(), isKnown))
        return;
    // The player may open the board at once, before the folder is read again.
    s_session->scores.push_back({boardId, {name, score}});
    s_session->areListsOld = true;
    WithFolder([=](const AccountFolder& folder) {
        folder.RaiseScore(boardId, playerName, score);
        return [] {};
    });
    LookAtLists();
}

void AccountService::ForgetScores(bool fromAllComputers)
{
    if (!IsAuthenticated())
        return;
    // Or lower scores than the old ones would still pass for known.
    s_session->scores.clear();
    s_session->areListsOld = true;
    WithFolder([=](const AccountFolder& folder) {
        folder.ForgetScores(fromAllComputers);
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
