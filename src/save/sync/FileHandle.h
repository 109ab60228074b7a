// Records in files: what kinds there are, and one record of a kind with its file.
#pragma once

#include "save/sync/FileData.h"

#include <functional>
#include <memory>
#include <string>
#include <typeindex>

namespace Orwick::Rimvale::Sync {

// One kind of record file.
struct FileType {
    std::type_index Type;
    // Another name for the kind, by which it can be looked up, too.
    std::string RecordType;
    // Below the folder of the game's data.
    std::string Folder;
    // Such records may also come with the installed game.
    bool AllowResources;
    std::function<std::unique_ptr<IFileData>()> New;
    // Null when there is no record in the file.
    std::function<std::unique_ptr<IFileData>(const std::string& filePath)> Read;
    // True when the file was written.
    std::function<bool(IFileData& data, const std::string& filePath)> Write;

    // In the format of SerializationUtils.h, which knows how.
    template <class T>
    static FileType Create(std::string recordType, std::string folder, bool allowResources);
    template <class T>
    static FileType Create(std::string recordType, std::string folder, bool allowResources,
                           std::unique_ptr<T> (*customReadFunc)(const std::string& filePath),
                           bool (*customWriteFunc)(T& data, const std::string& filePath))
    {
        return {.Type = typeid(T),
                .RecordType = std::move(recordType),
                .Folder = std::move(folder),
                .AllowResources = allowResources,
                .New = [] { return std::make_unique<T>(); },
                .Read = customReadFunc,
                .Write =
                    [customWriteFunc](IFileData& data, const std::string& filePath) {
                        return customWriteFunc(dynamic_cast<T&>(data), filePath);
                    }};
    }
};

enum class ConflictResolution { KeepMine, OverwriteWithOther, ReplaceWithOther };

class FileHandle {
public:
    FileHandle(const FileType& config, std::string recordId, bool isResource);

    const FileType& Config() const { return m_config; }
    std::type_index DataType() const { return m_config.Type; }
    // Also the name of the file.
    const std::string& RecordId() const { return m_recordId; }
    // It came with the installed game and is never written.
    bool IsResource() const { return m_isResource; }
    bool IsReadOnly() const { return m_isResource; }
    const std::string& LocalFilePath() const { return m_localFilePath; }
    // Null until the handle is loaded and after it was deleted.
    IFileData* Data() const { return m_data.get(); }
    bool HasConflict() const { return !Conflicts.empty(); }
    MergeResult LastSynchroniseResult() const { return m_lastSynchroniseResult; }

    bool HasLocalFileData() const;
    // Reads the file; without one the record is new.
    void Load();
    // Loads when that has not happened yet.
    template <class T>
    T& GetData()
    {
        if (!m_data)
            Load();
        return dynamic_cast<T&>(*m_data);
    }
    // True when the file was written. Without changes it isn't; when writing fails the changes keep counting.
    bool Save();
    bool SaveCopyTo(const std::string& copyFilePath);
    // Writes what has changed. It takes in no other copies: that is left to the records.
    MergeResult Synchronise();
    void ResolveConflict(IFileData& conflictData, ConflictResolution resolution);
    // The file goes, the handle stays.
    void Delete();

    // Other copies of the record that contradict Data.
    std::vector<std::unique_ptr<IFileData>> Conflicts;

private:
    void SaveChange();

    const FileType& m_config;
    std::string m_recordId;
    bool m_isResource;
    std::string m_localFilePath;
    std::unique_ptr<IFileData> m_data;
    MergeResult m_lastSynchroniseResult = MergeResult::None;
};

} // namespace Orwick::Rimvale::Sync
