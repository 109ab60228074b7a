// Hands out the handles of all records.
#pragma once

#include "engine/object/Event.h"
#include "save/sync/FileHandle.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Orwick::Rimvale::Sync {

struct CloudManagerConfiguration {
    // The first that fits counts.
    std::vector<FileType> fileTypes;
    // Where records that come with the installed game lie.
    std::string resourceBasePath;
};

class CloudManager {
public:
    // Before anything else here, once in a game.
    static void Init(CloudManagerConfiguration config);
    static bool IsInitialised();
    static const std::string& LocalBasePath();
    static const std::string& ResourceBasePath();

    static const std::vector<std::unique_ptr<FileHandle>>& Handles();
    static inline engine::StaticEvent<FileHandle&> HandleAdded;
    // The handle is destroyed right after this.
    static inline engine::StaticEvent<FileHandle&> HandleDeleted;

    // Null for a type that is not configured.
    template <class T>
    static FileHandle* GetOrCreateHandle(const std::string& recordId)
    {
        return GetOrCreateHandle(FindFileType(typeid(T)), typeid(T).name(), recordId);
    }
    static FileHandle* GetOrCreateHandle(const std::string& recordType, const std::string& recordId);
    // isResource tells whether the record comes with the installed game. Left out, any handle with this id will do.
    static FileHandle& GetOrCreateHandle(const FileType& fileType, const std::string& recordId,
                                         std::optional<bool> isResource = {});
    static FileHandle* FindHandle(const std::string& recordId, std::optional<bool> isResource = {});
    template <class T>
    static FileHandle* FindHandle(const std::string& recordId, std::optional<bool> isResource = {})
    {
        return FindHandle(recordId, isResource, typeid(T));
    }
    template <class T>
    static bool HasHandle(const std::string& recordId)
    {
        return FindHandle<T>(recordId);
    }
    // Null when the new id is taken.
    static FileHandle* DuplicateHandle(FileHandle& handle, const std::string& newRecordId, bool asResource);
    static void DeleteHandle(FileHandle& handle);

    static const FileType* GetFileType(std::type_index type);
    // A handle for each file that lies there already.
    static void PopulateLocalHandles(std::type_index type);
    static void PopulateHandlesInPath(const FileType& fileType, const std::string& folderBasePath, bool isResource);

private:
    static const FileType* FindFileType(std::type_index type);
    static FileHandle* GetOrCreateHandle(const FileType* fileType, const std::string& typeName,
                                         const std::string& recordId);
    static FileHandle* FindHandle(const std::string& recordId, std::optional<bool> isResource,
                                  std::optional<std::type_index> type);
};

} // namespace Orwick::Rimvale::Sync
