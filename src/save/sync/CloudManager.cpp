#include "save/sync/CloudManager.h"

#include "engine/system/Files.h"
#include "engine/system/PerGame.h"
#include "save/sync/FileManager.h"
#include "save/sync/LoggerModules.h"

#include <filesystem>

namespace Orwick::Rimvale::Sync {

static const auto& s_log = LoggerModules::Sync;

namespace {

struct State {
    // Null until Init.
    std::unique_ptr<const CloudManagerConfiguration> config;
    std::vector<std::unique_ptr<FileHandle>> handles;
};

engine::PerGame<State> s_state;

const CloudManagerConfiguration& Config()
{
    if (!s_state->config)
        engine::ThrowNullReference("CloudManager::Init was not called");
    return *s_state->config;
}

} // namespace

void CloudManager::Init(CloudManagerConfiguration config)
{
    *s_state = {std::make_unique<const CloudManagerConfiguration>(std::move(config)), {}};
    for (const FileType& type : Config().fileTypes)
        if (!type.Folder.empty())
            FileManager::CreateDirectory(engine::Concat(LocalBasePath(), "/", type.Folder));
}

bool CloudManager::IsInitialised() { return s_state->config != nullptr; }
const std::string& CloudManager::LocalBasePath() { return engine::Files::DataFolder(); }
const std::string& CloudManager::ResourceBasePath() { return Config().resourceBasePath; }
const std::vector<std::unique_ptr<FileHandle>>& CloudManager::Handles() { return s_state->handles; }

template <class Predicate>
static const FileType* FindType(Predicate predicate)
{
    auto& types = Config().fileTypes;
    auto found = std::find_if(types.begin(), types.end(), predicate);
    return found == types.end() ? nullptr : &*found;
}

const FileType* CloudManager::FindFileType(std::type_index type)
{
    return FindType([&](const FileType& one) { return one.Type == type; });
}

const FileType* CloudManager::GetFileType(std::type_index type)
{
    const FileType* found = FindFileType(type);
    if (!found)
        s_log.LogError("Could not find config for file type: {0}", type.name());
    return found;
}

FileHandle* CloudManager::GetOrCreateHandle(const std::string& recordType, const std::string& recordId)
{
    const FileType* type = FindType([&](const FileType& one) { return one.RecordType == recordType; });
    return GetOrCreateHandle(type, recordType, recordId);
}

FileHandle* CloudManager::GetOrCreateHandle(const FileType* fileType, const std::string& typeName,
                                            const std::string& recordId)
{
    if (fileType)
        return &GetOrCreateHandle(*fileType, recordId);
    s_log.LogError("File type is not configured: {0}, {1}", typeName, recordId);
    return nullptr;
}

FileHandle& CloudManager::GetOrCreateHandle(const FileType& fileType, const std::string& recordId,
                                            std::optional<bool> isResource)
{
    for (auto& handle : s_state->handles) {
        if (handle->RecordId() != recordId)
            continue;
        if (&handle->Config() != &fileType)
            s_log.LogError("The record {0} is a {1}, not a {2}", recordId, handle->Config().RecordType,
                           fileType.RecordType);
        if (!isResource || handle->IsResource() == *isResource)
            return *handle;
        s_log.LogWarning("Cloud file is resouce didn't match expected: {0}, {1} != {2}", recordId, handle->IsResource(),
                         *isResource);
    }
    auto& handle =
        *s_state->handles.emplace_back(std::make_unique<FileHandle>(fileType, recordId, isResource.value_or(false)));
    HandleAdded.Raise(handle);
    return handle;
}

FileHandle* CloudManager::FindHandle(const std::string& recordId, std::optional<bool> isResource)
{
    return FindHandle(recordId, isResource, std::nullopt);
}

FileHandle* CloudManager::FindHandle(const std::string& recordId, std::optional<bool> isResource,
                                     std::optional<std::type_index> type)
{
    for (auto& handle : s_state->handles)
        if (handle->RecordId() == recordId && (!isResource || handle->IsResource() == *isResource) &&
            (!type || handle->DataType() == *type))
            return handle.get();
    return nullptr;
}

FileHandle* CloudManager::DuplicateHandle(FileHandle& handle, const std::string& newRecordId, bool asResource)
{
    if (FindHandle(newRecordId)) {
        s_log.LogError("Cannot create a copy with that id, handle already exists: {0}", newRecordId);
        return nullptr;
    }
    auto& duplicate =
        *s_state->handles.emplace_back(std::make_unique<FileHandle>(handle.Config(), newRecordId, asResource));
    if (handle.Data())
        handle.SaveCopyTo(duplicate.LocalFilePath());
    duplicate.Load();
    HandleAdded.Raise(duplicate);
    return &duplicate;
}

void CloudManager::DeleteHandle(FileHandle& handle)
{
    handle.Delete();
    auto& handles = s_state->handles;
    auto found = std::find_if(handles.begin(), handles.end(), [&](auto& one) { return one.get() == &handle; });
    if (found == handles.end())
        return;
    std::unique_ptr<FileHandle> deleted = std::move(*found);
    handles.erase(found);
    HandleDeleted.Raise(*deleted);
}

void CloudManager::PopulateLocalHandles(std::type_index type)
{
    const FileType* fileType = GetFileType(type);
    if (!fileType)
        return;
    if (fileType->AllowResources)
        PopulateHandlesInPath(*fileType, ResourceBasePath(), true);
    PopulateHandlesInPath(*fileType, LocalBasePath(), false);
}

void CloudManager::PopulateHandlesInPath(const FileType& fileType, const std::string& folderBasePath, bool isResource)
{
    std::string folder = engine::Concat(folderBasePath, "/", fileType.Folder);
    if (!FileManager::DirectoryExists(folder)) {
        s_log.Log("No directory found for local file handles: {0}, {1}", fileType.RecordType, folder);
        return;
    }
    s_log.Log("Loading local file handles: {0}, {1}", fileType.RecordType, folder);
    for (const std::string& path : FileManager::GetFiles(folder)) {
        std::string name = std::filesystem::path(path).filename().string();
        if (!name.starts_with(".") && !name.ends_with(".meta"))
            GetOrCreateHandle(fileType, name, isResource);
    }
}

} // namespace Orwick::Rimvale::Sync
