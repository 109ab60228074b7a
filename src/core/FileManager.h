// The game's general store of whole files by name, with a second copy of each where one is wanted, and a third in a
// folder that other computers share. The save game has a store of its own.
#pragma once

#include "core/Singleton.h"
#include "core/TimeUtils.h"

#include <optional>

namespace vantrel {

class FileManager : public Singleton<FileManager> {
    COMPONENT(FileManager, Singleton<FileManager>)
public:
    struct FileInfo {
        std::string path;
        // When it was last changed, in seconds since 1970.
        double date = TimeUtils::SmallestDate;
    };
    using Bytes = std::optional<std::string>;
    using FileList = std::optional<std::vector<FileInfo>>;

    static inline StaticEvent<const std::string&, double> OnFileUpdated;
    static inline StaticEvent<const std::string&> OnFilePendingDownload;

    virtual const std::string& LocalDocumentsPath() const;
    virtual void SetLocalDocumentsPath(const std::string&) {}
    virtual bool CloudEnabled() const { return false; }
    virtual bool HasPendingDownloads() const { return false; }
    // False when nothing could be written and the old file still stands. The date says which shared copy the caller
    // knows: a newer one isn't overwritten. It becomes the date of the copy that is written.
    virtual bool WriteAllBytes(const std::string&, std::string_view, bool, double&, bool& wasSavedToCloud)
    {
        return wasSavedToCloud = false;
    }
    virtual Bytes ReadAllBytes(const std::string&, bool, double&, bool&) { return {}; }
    // By a pattern with * and ?. Nothing when the folder can't be read.
    virtual FileList GetFileList(const std::string&) { return {}; }
    virtual FileList GetLocalFileList(const std::string&) { return {}; }
    virtual void DeleteAllFiles() {}
};

class FileManager_Local : public FileManager {
    COMPONENT(FileManager_Local, FileManager)
public:
    const std::string& LocalDocumentsPath() const override { return m_localDocumentsPath; }
    // Made when it doesn't exist.
    void SetLocalDocumentsPath(const std::string& path) override;
    const std::string& BackupDocumentsPath() const { return m_backupDocumentsPath; }
    // Empty for no backups.
    void SetBackupDocumentsPath(const std::string& path);
    bool BackupEnabled() const { return !m_backupDocumentsPath.empty(); }

    bool WriteAllBytes(const std::string& fileName, std::string_view bytes, bool saveToCloud, double& cloudDate,
                       bool& wasSavedToCloud) override;
    Bytes ReadAllBytes(const std::string& fileName, bool preferLocal, double& cloudDate, bool& isCloudFile) override;
    FileList GetFileList(const std::string& searchPattern) override;
    FileList GetLocalFileList(const std::string& searchPattern) override;
    void DeleteAllFiles() override;
    // What is missing among the files comes back; what is there stays.
    void RestoreBackupFiles();

    static std::vector<FileInfo> GetFileInfoList(const std::vector<std::string>& filePaths);

protected:
    void OnCreated() override;
    static FileList ListFiles(const std::string& folder, const std::string& searchPattern);
    // False when a file can't be deleted.
    static bool DeleteFiles(const std::string& path);

private:
    std::string m_localDocumentsPath;
    std::string m_backupDocumentsPath;
};

// Also keeps a copy elsewhere.
class FileManager_CloudBase : public FileManager_Local {
    COMPONENT(FileManager_CloudBase, FileManager_Local)
public:
    bool WriteAllBytes(const std::string& fileName, std::string_view bytes, bool saveToCloud, double& cloudDate,
                       bool& wasSavedToCloud) override;
    Bytes ReadAllBytes(const std::string& fileName, bool preferLocal, double& cloudDate, bool& isCloudFile) override;

protected:
    // Throws when it fails.
    virtual void WriteAllBytesToCloud(const std::string&, std::string_view, double&) {}
    virtual Bytes ReadAllBytesFromCloud(const std::string&, double&) { return {}; }
    // Throws when it can't be told.
    virtual bool IsCloudFileNewer(const std::string&, double) { return false; }
    virtual void PurgeCloudFile(const std::string&) {}
};

// Keeps the shared copies in a folder that is the same on several computers. On as soon as that folder is set.
class FileManager_CloudDirectory : public FileManager_CloudBase {
    COMPONENT(FileManager_CloudDirectory, FileManager_CloudBase)
public:
    const std::string& CloudDocumentsPath() const { return m_cloudDocumentsPath; }
    void SetCloudDocumentsPath(const std::string& path) { m_cloudDocumentsPath = path; }
    bool CloudEnabled() const override { return !m_cloudDocumentsPath.empty(); }
    FileList GetFileList(const std::string& searchPattern) override;
    void DeleteAllFiles() override;

protected:
    void WriteAllBytesToCloud(const std::string& fileName, std::string_view bytes, double& cloudDate) override;
    Bytes ReadAllBytesFromCloud(const std::string& fileName, double& cloudDate) override;
    bool IsCloudFileNewer(const std::string& fileName, double lastCloudDate) override;
    void PurgeCloudFile(const std::string& fileName) override;

private:
    std::string CloudPath(const std::string& fileName) const { return m_cloudDocumentsPath + "/" + fileName; }

    std::string m_cloudDocumentsPath;
};

class FileManager_GooglePlay : public FileManager_Local {
    COMPONENT(FileManager_GooglePlay, FileManager_Local)
};

} // namespace vantrel
