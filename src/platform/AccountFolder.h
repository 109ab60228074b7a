// The files of an account, and what this computer knows of them. Their disk may take its time or never answer, so only
// work aside calls this.
//
// Each computer writes lists of its own, of achievements and of scores: lines of a number and texts, with tabs between.
// Snapshots are written by all.
#pragma once

#include "platform/AccountService.h"

namespace platform {

class AccountFolder {
public:
    using SnapshotInfo = AccountService::SnapshotInfo;
    using SnapshotResult = AccountService::SnapshotResult;
    using Achievements = std::map<std::string, double>;
    struct BoardScore {
        std::string boardId;
        AccountService::Score score;
    };

    AccountFolder(std::string path, std::string computer) : m_path(std::move(path)), m_computer(std::move(computer)) {}

    const std::string& Path() const { return m_path; }
    // Makes what is missing. Returns the account's id, or nothing where the folder can't be used.
    std::string Open() const;

    // What all computers have reached together.
    Achievements ReadAchievements() const;
    std::vector<BoardScore> ReadScores() const;
    // Whether lists were written since it was last asked, as far as the folders' times tell. `now` is by the real
    // clock.
    bool HaveListsChanged(double now);
    // The text as it stands in a list, without tabs and line ends.
    static std::string OneLine(std::string text);
    // Into this computer's own list. False where that has as much already, or can't be written.
    bool RaiseAchievement(const std::string& id, double percent) const;
    bool RaiseScore(const std::string& boardId, const std::string& playerName, int score) const;
    void ForgetScores(bool fromAllComputers) const;

    std::optional<SnapshotInfo> ReadSnapshot(const std::string& name) const;
    // Done, without info, where there is no snapshot yet.
    SnapshotResult OpenSnapshot(const std::string& name, std::optional<SnapshotInfo>& info);
    // Where somebody else has written since it was read, his bytes come back, and count as read.
    SnapshotResult CommitSnapshot(const std::string& name, const std::string& bytes, double timePlayed,
                                  std::string& other);
    // What somebody else has written since it was read. `now` is by the real clock; where the file's time can be
    // trusted, it is read only if that has changed.
    std::optional<SnapshotInfo> FindChange(const std::string& name, double now, bool mayTrustTheTime);
    void CountAsRead(const std::string& name, const std::string& bytes) { m_known[name] = bytes; }

private:
    struct Look {
        // When the file had last changed, and since when that is known.
        double changed = 0;
        double since = 0;
        // It was read so late after its last change that whatever is written from now on bears another time.
        bool isSettled = false;
    };

    std::string SnapshotPath(const std::string& name) const;
    std::string OwnPath(const char* list) const;
    bool TakesFiles() const;
    bool RaiseOwn(const char* list, const std::string& texts, double number) const;
    bool MayHaveChanged(const std::string& path, double now);

    std::string m_path;
    std::string m_computer;
    // What this computer has last read or written of each snapshot.
    std::map<std::string, std::string> m_known;
    std::map<std::string, Look> m_looks;
};

} // namespace platform
