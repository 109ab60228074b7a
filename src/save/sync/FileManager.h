// The file system as the library sees it. All its files go through the active manager.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Orwick::Rimvale::Sync {

class IFileManager {
public:
    virtual ~IFileManager() = default;
    virtual bool DirectoryExists(const std::string& path) = 0;
    virtual void CreateDirectory(const std::string& path) = 0;
    // The paths of the files right in the folder.
    virtual std::vector<std::string> GetFiles(const std::string& path) = 0;
    virtual bool FileExists(const std::string& path) = 0;
    virtual void DeleteFile(const std::string& path) = 0;
    // Nothing when there is no file or it can't be read.
    virtual std::optional<std::string> ReadAllBytes(const std::string& path) = 0;
    // Leaves the old or the new file, whole. False when the old one still stands.
    virtual bool WriteBytes(const std::string& path, std::string_view bytes) = 0;
};

class DefaultFileManager : public IFileManager {
public:
    // No record is larger: a file that is counts as empty.
    static constexpr size_t MostBytes = size_t(16) << 20;

    bool DirectoryExists(const std::string& path) override;
    void CreateDirectory(const std::string& path) override;
    std::vector<std::string> GetFiles(const std::string& path) override;
    bool FileExists(const std::string& path) override;
    void DeleteFile(const std::string& path) override;
    std::optional<std::string> ReadAllBytes(const std::string& path) override;
    bool WriteBytes(const std::string& path, std::string_view bytes) override;
};

struct FileManager {
    static IFileManager& Active();
    // Until the game ends. Null brings the default one back.
    static void SetActive(std::unique_ptr<IFileManager> manager);

    static bool DirectoryExists(const std::string& path) { return Active().DirectoryExists(path); }
    static void CreateDirectory(const std::string& path) { Active().CreateDirectory(path); }
    static std::vector<std::string> GetFiles(const std::string& path) { return Active().GetFiles(path); }
    static bool FileExists(const std::string& path) { return Active().FileExists(path); }
    static void DeleteFile(const std::string& path) { Active().DeleteFile(path); }
    static std::optional<std::string> ReadAllBytes(const std::string& path) { return Active().ReadAllBytes(path); }
    static bool WriteBytes(const std::string& path, std::string_view bytes) { return Active().WriteBytes(path, bytes); }
};

} // namespace Orwick::Rimvale::Sync
