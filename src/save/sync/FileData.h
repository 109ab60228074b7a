// What every kind of record offers to the handle that keeps it in a file.
#pragma once

#include "save/sync/MergeUtils.h"

#include <exception>
#include <stdexcept>
#include <string>
#include <vector>

namespace Orwick::Rimvale::Sync {

class FileHandle;

class IFileData {
public:
    virtual ~IFileData() = default;
    // Changes since the record was last written. A handle writes only when there are any.
    virtual int ChangesSinceSave() const = 0;
    virtual void SetChangesSinceSave(int changes) = 0;
    virtual bool HasErrors() const = 0;
    // Once, after the handle has read or created the record.
    virtual void OnLoaded(FileHandle& handle) = 0;
    virtual void Overwrite(const IFileData& other) = 0;
};

struct FileError {
    std::string Message;
    std::exception_ptr Exception;
};

// The base of a record type: class SaveGame : public FileData<SaveGame>
template <class T>
class FileData : public IFileData {
public:
    int ChangesSinceSave() const override { return m_changesSinceSave; }
    void SetChangesSinceSave(int changes) override { m_changesSinceSave = changes; }
    bool HasErrors() const override { return !Errors.empty(); }
    void OnLoaded(FileHandle&) override {}
    // Types that are merged or overwritten say how.
    virtual MergeResult Merge(const T&) { throw std::logic_error("this record can't be merged"); }
    virtual void Overwrite(const T&) { throw std::logic_error("this record can't be overwritten"); }
    void Overwrite(const IFileData& other) override { Overwrite(dynamic_cast<const T&>(other)); }

    std::vector<FileError> Errors;

private:
    int m_changesSinceSave = 0;
};

} // namespace Orwick::Rimvale::Sync
