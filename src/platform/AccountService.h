// The player's account with his achievements, scores and a copy of his progress: files in a folder. Where that folder
// is kept the same on two computers, both have one progress. --account DIR names it, and is remembered.
//
// Each computer writes files of its own, except the copy, which all write. Answers come in later frames, and whatever
// is asked for at once is as it was last seen: the folder's disk may take its time, and no picture waits for it.
#pragma once

#include "engine/object/Event.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace platform {

using engine::Delegate;

struct AccountService {
    static constexpr const char* Cancelled = "Authentication canceled";

    // On failure the message says why.
    static void Authenticate(Delegate<void(bool success, const std::string& message)> answer);
    static void SignOut();
    static bool IsAuthenticated();
    // The same on all computers that use the folder. Empty when signed out.
    static std::string UserId();
    static std::string Folder();
    // At this start, by --account: a player who names a folder wants to be signed in.
    static bool IsFolderGiven();

    enum class SnapshotResult { Failed, Done, Changed };
    // Answers with the snapshot's bytes: none when there is no snapshot yet. One that was never opened can't be
    // committed.
    static void OpenSnapshot(const std::string& name, Delegate<void(SnapshotResult, const std::string& bytes)> answer);
    // When somebody else has written since it was read, nothing is written, and the answer is Changed with his bytes.
    static void CommitSnapshot(const std::string& name, const std::string& bytes, double timePlayed,
                               Delegate<void(SnapshotResult, const std::string& bytes)> answer);
    // Whether somebody else has written since it was read.
    static bool HasChange(const std::string& name);
    // What somebody else has written since it was read, if anything. From now on that counts as read.
    static std::optional<std::string> FindChange(const std::string& name);
    struct SnapshotInfo {
        std::string bytes;
        // Seconds since 1970, and seconds.
        double date = 0;
        double timePlayed = 0;
    };
    static std::optional<SnapshotInfo> FindSnapshot(const std::string& name);

    // 100 unlocks it. Told once for the account, whichever computer was first.
    static void ReportProgress(const std::string& achievementId, double percent);
    static inline engine::StaticEvent<const std::string&> AchievementUnlocked;
    // In per cent, by their ids.
    static std::map<std::string, double> Achievements();

    struct Score {
        std::string playerName;
        int score = 0;
    };
    // Each player's highest stays.
    static void ReportScore(const std::string& boardId, const std::string& playerName, int score);
    // Those that this computer has reported, or all.
    static void ForgetScores(bool fromAllComputers);
    // The highest first.
    static std::vector<Score> Scores(const std::string& boardId);
};

} // namespace platform
