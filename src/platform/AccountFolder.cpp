#include "platform/AccountFolder.h"

#include "engine/system/Files.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"
#include "platform/Device.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <functional>

namespace platform {

using namespace engine;

namespace {

namespace fs = std::filesystem;

constexpr size_t MostSnapshot = size_t(16) << 20;
constexpr size_t MostList = size_t(1) << 20;
// For the lists of all computers together: whatever else is written into the folder can't hold up the game.
constexpr size_t MostLists = size_t(4) << 20;

// Makes the last folder of the path only: where a disk isn't there just now, nothing may take its place.
bool MakeLastFolder(const std::string& path)
{
    std::error_code error;
    fs::create_directory(path, error);
    return fs::is_directory(path, error);
}

// Whatever a snapshot is called, its file lies in the folder.
std::string FileName(const std::string& name)
{
    std::string safe;
    for (char c : name)
        safe += std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-' ? c : '_';
    return safe;
}

using Row = std::vector<std::string_view>;

// Hands on each row of a list. Returns how many bytes the list has, or nothing where it can't be read.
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

void ReadAllRows(const std::string& path, const std::function<void(double, const Row&)>& take)
{
    size_t left = MostLists;
    for (const std::string& name : Files::List(path))
        if (!name.starts_with("."))
            left -= ReadRows(Concat(path, "/", name), take, std::min(left, MostList)).value_or(0);
}

} // namespace

std::string AccountFolder::SnapshotPath(const std::string& name) const
{
    return Concat(m_path, "/snapshots/", FileName(name));
}
std::string AccountFolder::OwnPath(const char* list) const { return Concat(m_path, "/", list, "/", m_computer); }

// A folder that takes no files would keep no progress.
bool AccountFolder::TakesFiles() const
{
    std::string probe = Concat(m_path, "/.", m_computer);
    return Files::WriteCopy(probe, "", m_computer) && Files::Remove(probe);
}

std::string AccountFolder::Open() const
{
    bool isThere = MakeLastFolder(m_path);
    for (const char* part : {"snapshots", "achievements", "scores"})
        isThere = isThere && MakeLastFolder(Concat(m_path, "/", part));
    if (!isThere || !TakesFiles())
        return "";
    std::string path = m_path + "/id", id = Device::KeptId(path);
    return Files::Exists(path) ? id : "";
}

AccountFolder::Achievements AccountFolder::ReadAchievements() const
{
    Achievements achievements;
    ReadAllRows(m_path + "/achievements", [&](double percent, const Row& row) {
        if (row.size() == 2)
            achievements[std::string(row[1])] = std::max(achievements[std::string(row[1])], std::min(percent, 100.0));
    });
    return achievements;
}

std::vector<AccountFolder::BoardScore> AccountFolder::ReadScores() const
{
    std::vector<BoardScore> scores;
    ReadAllRows(m_path + "/scores", [&](double score, const Row& row) {
        if (row.size() == 3 && std::fabs(score) <= INT_MAX)
            scores.push_back({std::string(row[1]), {std::string(row[2]), int(score)}});
    });
    return scores;
}

std::string AccountFolder::OneLine(std::string text)
{
    std::replace_if(
        text.begin(), text.end(), [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}

bool AccountFolder::RaiseOwn(const char* list, const std::string& texts, double number) const
{
    std::map<std::string, double> rows;
    auto size = ReadRows(OwnPath(list), [&](double known, const Row& row) {
        std::string rest;
        for (size_t i = 1; i < row.size(); i++)
            rest += Concat(i > 1 ? "\t" : "", row[i]);
        rows[rest] = known;
    });
    // What can't be read just now stays.
    if (!size && Files::Exists(OwnPath(list)))
        return false;
    auto [row, isNew] = rows.try_emplace(texts, number);
    if (!isNew && row->second >= number)
        return false;
    row->second = number;
    std::string lines;
    for (auto& [rest, value] : rows)
        lines += Concat(value, "\t", rest, "\n");
    return Files::Write(OwnPath(list), lines);
}

bool AccountFolder::RaiseAchievement(const std::string& id, double percent) const
{
    return RaiseOwn("achievements", OneLine(id), percent);
}

bool AccountFolder::RaiseScore(const std::string& boardId, const std::string& playerName, int score) const
{
    return RaiseOwn("scores", Concat(OneLine(boardId), "\t", OneLine(playerName)), score);
}

void AccountFolder::ForgetScores(bool fromAllComputers) const
{
    Files::Remove(OwnPath("scores"));
    std::string path = m_path + "/scores";
    for (const std::string& name : fromAllComputers ? Files::List(path) : std::vector<std::string>())
        Files::Remove(Concat(path, "/", name));
}

std::optional<AccountFolder::SnapshotInfo> AccountFolder::ReadSnapshot(const std::string& name) const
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

AccountFolder::SnapshotResult AccountFolder::OpenSnapshot(const std::string& name, std::optional<SnapshotInfo>& info)
{
    info = ReadSnapshot(name);
    if (!info && Files::Exists(SnapshotPath(name)))
        return SnapshotResult::Failed;
    CountAsRead(name, info ? info->bytes : "");
    return SnapshotResult::Done;
}

AccountFolder::SnapshotResult AccountFolder::CommitSnapshot(const std::string& name, const std::string& bytes,
                                                            double timePlayed, std::string& other)
{
    std::string path = SnapshotPath(name);
    auto known = m_known.find(name);
    if (known == m_known.end())
        return SnapshotResult::Failed;
    auto present = Files::Read(path, MostSnapshot);
    if (present && *present != known->second) {
        known->second = other = *present;
        return SnapshotResult::Changed;
    }
    if ((!present && Files::Exists(path)) || !Files::WriteCopy(path, bytes, m_computer))
        return SnapshotResult::Failed;
    known->second = bytes;
    Files::WriteCopy(path + ".played", Concat(timePlayed, "\n"), m_computer);
    return SnapshotResult::Done;
}

// False where a file or folder is missing, or where its time proves that nothing is new since the last look. Otherwise
// it has to be read.
bool AccountFolder::MayHaveChanged(const std::string& path, double now)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0)
        return false;
    double changed = double(status.st_ctim.tv_sec) + double(status.st_ctim.tv_nsec) / 1e9;
    Look& look = m_looks[path];
    if (changed != look.changed)
        look = {.changed = changed, .since = now};
    // Some disks tell the time to two seconds only.
    constexpr double coarsest = 2;
    return !std::exchange(look.isSettled, now - look.since > coarsest);
}

bool AccountFolder::HaveListsChanged(double now)
{
    bool areAchievementsNew = MayHaveChanged(m_path + "/achievements", now);
    return MayHaveChanged(m_path + "/scores", now) || areAchievementsNew;
}

std::optional<AccountFolder::SnapshotInfo> AccountFolder::FindChange(const std::string& name, double now,
                                                                     bool mayTrustTheTime)
{
    // Asked even where the time isn't trusted, as the call remembers that time for the next look.
    bool mayHaveChanged = MayHaveChanged(SnapshotPath(name), now) || !mayTrustTheTime;
    auto known = m_known.find(name);
    if (!mayHaveChanged || known == m_known.end())
        return {};
    auto present = ReadSnapshot(name);
    return present && present->bytes != known->second ? present : std::nullopt;
}

} // namespace platform
