#include "save/sync/FileHandle.h"

#include "engine/system/EnumNames.h"
#include "save/sync/CloudManager.h"
#include "save/sync/FileManager.h"
#include "save/sync/LoggerModules.h"

namespace Orwick::Rimvale::Sync {

static const auto& s_fileLog = LoggerModules::Sync;

FileHandle::FileHandle(const FileType& config, std::string recordId, bool isResource)
    : m_config(config),
      m_recordId(std::move(recordId)),
      m_isResource(isResource),
      m_localFilePath(engine::Concat(isResource ? CloudManager::ResourceBasePath() : CloudManager::LocalBasePath(), "/",
                                     config.Folder, "/", m_recordId))
{}

bool FileHandle::HasLocalFileData() const { return FileManager::FileExists(m_localFilePath); }

void FileHandle::Load()
{
    if (m_data) {
        s_fileLog.Log("Already loaded: {0}", m_recordId);
        return;
    }
    if (HasLocalFileData())
        m_data = m_config.Read(m_localFilePath);
    if (m_data) {
        s_fileLog.Log("Local data loaded: {0}", m_recordId);
    } else {
        m_data = m_config.New();
        s_fileLog.Log("Local data created: {0}, {1}", m_recordId, m_config.RecordType);
    }
    Synchronise();
    m_data->OnLoaded(*this);
    Save();
}

bool FileHandle::Save()
{
    if (!m_data) {
        s_fileLog.LogError("Data not loaded, cannot save");
        return false;
    }
    const char* reason = m_data->HasErrors()               ? "has errors"
                         : m_data->ChangesSinceSave() == 0 ? "no changes"
                         : IsReadOnly()                    ? "file is read only"
                                                           : nullptr;
    if (reason) {
        s_fileLog.Log("Skipping save local data, {0}: {1}", reason, m_recordId);
        return false;
    }
    s_fileLog.Log("Saving local data: {0}, changes: {1}, path: {2}", m_recordId, m_data->ChangesSinceSave(),
                  m_localFilePath);
    if (!m_config.Write(*m_data, m_localFilePath))
        return false;
    m_data->SetChangesSinceSave(0);
    return true;
}

bool FileHandle::SaveCopyTo(const std::string& copyFilePath)
{
    if (!m_data) {
        s_fileLog.LogError("Data not loaded, cannot save a copy");
        return false;
    }
    return m_config.Write(*m_data, copyFilePath);
}

MergeResult FileHandle::Synchronise()
{
    if (!IsReadOnly() && !m_data->HasErrors()) {
        if (m_data->ChangesSinceSave() >= 1)
            Save();
        m_lastSynchroniseResult = MergeResult::None;
    }
    return MergeResult::None;
}

void FileHandle::SaveChange()
{
    m_data->SetChangesSinceSave(m_data->ChangesSinceSave() + 1);
    Save();
}

void FileHandle::ResolveConflict(IFileData& conflictData, ConflictResolution resolution)
{
    s_fileLog.Log("Resolving conflict in handle: {0}, {1}", m_recordId, engine::EnumName(resolution));
    auto found =
        std::find_if(Conflicts.begin(), Conflicts.end(), [&](auto& one) { return one.get() == &conflictData; });
    if (found == Conflicts.end())
        return;
    std::unique_ptr<IFileData> other = std::move(*found);
    Conflicts.erase(found);
    if (resolution == ConflictResolution::ReplaceWithOther) {
        m_data = std::move(other);
        SaveChange();
    } else if (resolution == ConflictResolution::OverwriteWithOther) {
        try {
            m_data->Overwrite(*other);
            SaveChange();
        } catch (const std::exception& error) {
            s_fileLog.Log("ERROR: Could not overwrite data: {0}, {1}", m_recordId, error.what());
        }
    }
}

void FileHandle::Delete()
{
    s_fileLog.Log("Deleting local data: {0}, LC:{1}", m_recordId,
                  m_data ? engine::Concat(m_data->ChangesSinceSave()) : std::string());
    FileManager::DeleteFile(m_localFilePath);
    m_data.reset();
}

} // namespace Orwick::Rimvale::Sync
