// Files that survive a crash or a power cut: a write leaves the old or the new file, whole.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Files {
    // Nothing when the file can't be read or is larger than `most` bytes.
    static std::optional<std::string> Read(const std::string& path, size_t most = size_t(1) << 30);
    // Written beside, flushed, renamed, the folder flushed too. False means that the old file still stands.
    static bool Write(const std::string& path, std::string_view bytes);
    // For a copy of what is safe elsewhere. Nobody waits for the disk, and after a power cut the copy may be empty or
    // torn. Others may write the same file at this moment: each gives another name as `writer`.
    static bool WriteCopy(const std::string& path, std::string_view bytes, const std::string& writer);
    static bool Append(const std::string& path, std::string_view bytes);
    static bool Rename(const std::string& from, const std::string& to);
    // True when the file is gone afterwards.
    static bool Remove(const std::string& path);
    static bool Exists(const std::string& path);
    // START1, START2 and so on: the first that isn't there yet, or already holds these bytes.
    static std::string FreeName(const std::string& start, std::string_view bytes = {});
    static bool MakeFolder(const std::string& path);
    // Names of the files right in the folder, sorted.
    static std::vector<std::string> List(const std::string& folder);

    // This game's own folder for saves and preferences, without a slash at its end.
    static const std::string& DataFolder();
    static std::string InData(std::string_view name);
    // Takes the folder for this process. False when another running copy has it or it can't be written to.
    static bool UseDataFolder(const std::string& folder);
    // Another process may take it from now on.
    static void LeaveDataFolder();

    // Called between the steps of a write, so that tests can end the process there.
    static inline void (*betweenSteps)(const char* step) = nullptr;
};

} // namespace engine
