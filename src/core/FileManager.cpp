#include "core/FileManager.h"

#include "core/AnalyticsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Files.h"

#include <chrono>
#include <filesystem>
#include <fnmatch.h>

namespace vantrel {

namespace fs = std::filesystem;

FIELDS(FileManager)
FIELDS(FileManager_Local)
FIELDS(FileManager_CloudBase)
FIELDS(FileManager_CloudDirectory)
FIELDS(FileManager_GooglePlay)

// Throws when there is no such file.
static double DateOf(const std::string& path)
{
    auto date = std::chrono::file_clock::to_sys(fs::last_write_time(path));
    return std::chrono::duration<double>(date.time_since_epoch()).count();
}

static std::string In(const std::string& folder, const std::string& fileName) { return Concat(folder, "/", fileName); }

const std::string& FileManager::LocalDocumentsPath() const
{
    static const std::string none;
    return none;
}

void FileManager_Local::OnCreated()
{
    Super::OnCreated();
    SetLocalDocumentsPath(Files::DataFolder());
}

void FileManager_Local::SetLocalDocumentsPath(const std::string& path)
{
    m_localDocumentsPath = path;
    Files::MakeFolder(path);
}

void FileManager_Local::SetBackupDocumentsPath(const std::string& path)
{
    m_backupDocumentsPath = path;
    if (BackupEnabled())
        Files::MakeFolder(path);
}

bool FileManager_Local::WriteAllBytes(const std::string& fileName, std::string_view bytes, bool, double&,
                                      bool& wasSavedToCloud)
{
    wasSavedToCloud = false;
    if (BackupEnabled())
        Files::Write(In(m_backupDocumentsPath, fileName), bytes);
    if (Files::Write(In(m_localDocumentsPath, fileName), bytes))
        return true;
    AnalyticsManager::SendEvent("local_save_fail", "exception", Concat(fileName, " can't be written"));
    return false;
}

FileManager::Bytes FileManager_Local::ReadAllBytes(const std::string& fileName, bool, double& cloudDate,
                                                   bool& isCloudFile)
{
    cloudDate = TimeUtils::SmallestDate;
    isCloudFile = false;
    Bytes bytes = Files::Read(In(m_localDocumentsPath, fileName));
    return bytes || !BackupEnabled() ? bytes : Files::Read(In(m_backupDocumentsPath, fileName));
}

std::vector<FileManager::FileInfo> FileManager_Local::GetFileInfoList(const std::vector<std::string>& filePaths)
{
    std::vector<FileInfo> list;
    for (const std::string& path : filePaths)
        list.push_back({path, DateOf(path)});
    return list;
}

FileManager::FileList FileManager_Local::ListFiles(const std::string& folder, const std::string& searchPattern)
{
    std::error_code error;
    if (!fs::is_directory(folder, error))
        return {};
    std::vector<std::string> paths;
    for (const std::string& name : Files::List(folder))
        if (fnmatch(searchPattern.c_str(), name.c_str(), FNM_PERIOD) == 0)
            paths.push_back(In(folder, name));
    try {
        return GetFileInfoList(paths);
    } catch (const fs::filesystem_error&) {
        return {};
    }
}

FileManager::FileList FileManager_Local::GetLocalFileList(const std::string& searchPattern)
{
    return ListFiles(m_localDocumentsPath, searchPattern);
}

FileManager::FileList FileManager_Local::GetFileList(const std::string& searchPattern)
{
    FileList list = GetLocalFileList(searchPattern);
    return list || !BackupEnabled() ? list : ListFiles(m_backupDocumentsPath, searchPattern);
}

bool FileManager_Local::DeleteFiles(const std::string& path)
{
    for (const std::string& name : Files::List(path))
        if (!Files::Remove(In(path, name)))
            return false;
    return true;
}

void FileManager_Local::DeleteAllFiles()
{
    if (DeleteFiles(m_localDocumentsPath) && BackupEnabled())
        DeleteFiles(m_backupDocumentsPath);
}

void FileManager_Local::RestoreBackupFiles()
{
    if (!BackupEnabled())
        return;
    for (const std::string& name : Files::List(m_backupDocumentsPath)) {
        if (Files::Exists(In(m_localDocumentsPath, name)))
            continue;
        Bytes bytes = Files::Read(In(m_backupDocumentsPath, name));
        if (!bytes || !Files::Write(In(m_localDocumentsPath, name), *bytes))
            return;
    }
}

bool FileManager_CloudBase::WriteAllBytes(const std::string& fileName, std::string_view bytes, bool saveToCloud,
                                          double& cloudDate, bool& wasSavedToCloud)
{
    wasSavedToCloud = false;
    bool hasSaved = false;
    std::string failure;
    if (CloudEnabled() && saveToCloud) {
        // Where nobody can tell whether the shared copy is newer, it stays as it is.
        bool isNewer = true;
        try {
            isNewer = IsCloudFileNewer(fileName, cloudDate);
        } catch (const std::exception&) {
        }
        try {
            if (!isNewer) {
                WriteAllBytesToCloud(fileName, bytes, cloudDate);
                hasSaved = true;
            }
        } catch (const std::exception& error) {
            failure = error.what();
        }
    }
    bool isWritten = Super::WriteAllBytes(fileName, bytes, false, cloudDate, wasSavedToCloud);
    wasSavedToCloud = hasSaved;
    if (isWritten && !failure.empty()) {
        // The shared copy is damaged or old now, and must not win over the new file later.
        AnalyticsManager::SendEvent("delete_cloud_file", "exception", failure);
        PurgeCloudFile(fileName);
    }
    return isWritten;
}

FileManager::Bytes FileManager_CloudBase::ReadAllBytes(const std::string& fileName, bool preferLocal, double& cloudDate,
                                                       bool& isCloudFile)
{
    Bytes local = preferLocal ? Super::ReadAllBytes(fileName, true, cloudDate, isCloudFile) : std::nullopt;
    if (local)
        return local;
    cloudDate = TimeUtils::SmallestDate;
    isCloudFile = false;
    if (CloudEnabled())
        try {
            if (Bytes shared = ReadAllBytesFromCloud(fileName, cloudDate)) {
                isCloudFile = true;
                return shared;
            }
        } catch (const std::exception&) {
        }
    return preferLocal ? std::nullopt : Super::ReadAllBytes(fileName, false, cloudDate, isCloudFile);
}

void FileManager_CloudDirectory::WriteAllBytesToCloud(const std::string& fileName, std::string_view bytes,
                                                      double& cloudDate)
{
    if (!Files::Write(CloudPath(fileName), bytes))
        throw std::runtime_error(fileName + " can't be shared");
    cloudDate = DateOf(CloudPath(fileName));
}

FileManager::Bytes FileManager_CloudDirectory::ReadAllBytesFromCloud(const std::string& fileName, double& cloudDate)
{
    if (!Files::Exists(CloudPath(fileName)))
        return {};
    cloudDate = DateOf(CloudPath(fileName));
    return Files::Read(CloudPath(fileName));
}

bool FileManager_CloudDirectory::IsCloudFileNewer(const std::string& fileName, double lastCloudDate)
{
    return fs::exists(CloudPath(fileName)) && DateOf(CloudPath(fileName)) > lastCloudDate;
}

void FileManager_CloudDirectory::PurgeCloudFile(const std::string& fileName) { Files::Remove(CloudPath(fileName)); }

FileManager::FileList FileManager_CloudDirectory::GetFileList(const std::string& searchPattern)
{
    FileList shared = CloudEnabled() ? ListFiles(m_cloudDocumentsPath, searchPattern) : std::nullopt;
    return shared ? shared : Super::GetFileList(searchPattern);
}

void FileManager_CloudDirectory::DeleteAllFiles()
{
    Super::DeleteAllFiles();
    if (CloudEnabled())
        DeleteFiles(m_cloudDocumentsPath);
}

} // namespace vantrel
