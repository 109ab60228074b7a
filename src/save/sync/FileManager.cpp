#include "save/sync/FileManager.h"

#include "engine/system/Files.h"
#include "engine/system/PerGame.h"
#include "engine/system/Text.h"
#include "save/sync/LoggerModules.h"

#include <filesystem>

namespace Orwick::Rimvale::Sync {

using engine::Files;

bool DefaultFileManager::DirectoryExists(const std::string& path)
{
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

void DefaultFileManager::CreateDirectory(const std::string& path) { Files::MakeFolder(path); }

std::vector<std::string> DefaultFileManager::GetFiles(const std::string& path)
{
    std::vector<std::string> paths = Files::List(path);
    for (std::string& name : paths)
        name = engine::Concat(path, "/", name);
    return paths;
}

bool DefaultFileManager::FileExists(const std::string& path) { return Files::Exists(path); }
void DefaultFileManager::DeleteFile(const std::string& path) { Files::Remove(path); }

std::optional<std::string> DefaultFileManager::ReadAllBytes(const std::string& path)
{
    LoggerModules::Sync.Log("Loading: {0}", path);
    if (!Files::Exists(path)) {
        LoggerModules::Sync.Log("File not found: {0}", path);
        return {};
    }
    std::error_code error;
    if (std::filesystem::file_size(path, error) > MostBytes && !error) {
        LoggerModules::Sync.LogError("Error reading file: {0}, {1}", path, "it is too large for a record");
        return "";
    }
    auto bytes = Files::Read(path, MostBytes);
    if (!bytes)
        LoggerModules::Sync.LogError("Error reading file: {0}, {1}", path, "it can't be read");
    return bytes;
}

bool DefaultFileManager::WriteBytes(const std::string& path, std::string_view bytes)
{
    LoggerModules::Sync.Log("Saving: {0}, {1}", path, bytes.size());
    Files::MakeFolder(std::filesystem::path(path).parent_path().string());
    return Files::Write(path, bytes);
}

static engine::PerGame<std::unique_ptr<IFileManager>> s_active;

IFileManager& FileManager::Active()
{
    if (!*s_active)
        *s_active = std::make_unique<DefaultFileManager>();
    return **s_active;
}

void FileManager::SetActive(std::unique_ptr<IFileManager> manager) { *s_active = std::move(manager); }

} // namespace Orwick::Rimvale::Sync
