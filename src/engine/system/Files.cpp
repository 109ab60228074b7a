#include "engine/system/Files.h"

#include "engine/system/Log.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

namespace fs = std::filesystem;

static std::string s_dataFolder;
static int s_lock = -1;

namespace {

struct Descriptor {
    int number;

    ~Descriptor() { Close(); }
    bool Close()
    {
        int closing = std::exchange(number, -1);
        return closing < 0 || close(closing) == 0;
    }
};

void Reached(const char* step)
{
    if (Files::betweenSteps)
        Files::betweenSteps(step);
}

bool WriteAll(int file, std::string_view bytes)
{
    while (!bytes.empty()) {
        ssize_t written = write(file, bytes.data(), std::min(bytes.size(), size_t(1) << 20));
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        bytes.remove_prefix(size_t(written));
        Reached("written");
    }
    return true;
}

bool FlushFolderOf(const std::string& path)
{
    fs::path folder = fs::path(path).parent_path();
    Descriptor opened{open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    // Some disks flush no folders. What was renamed there stands all the same.
    return opened.number >= 0 && (fsync(opened.number) == 0 || errno == EINVAL || errno == ENOTSUP);
}

bool Failed(const char* what, const std::string& path)
{
    Log::Error("Could not ", what, " ", path, ": ", std::strerror(errno));
    return false;
}

} // namespace

std::optional<std::string> Files::Read(const std::string& path, size_t most)
{
    // A pipe in the place of a file would let us wait for ever.
    Descriptor file{open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)};
    struct stat status;
    if (file.number < 0 || fstat(file.number, &status) != 0 || !S_ISREG(status.st_mode) ||
        size_t(status.st_size) > most)
        return {};
    std::string bytes(size_t(status.st_size), '\0');
    size_t filled = 0;
    while (filled < bytes.size()) {
        ssize_t got = read(file.number, bytes.data() + filled, bytes.size() - filled);
        if (got < 0 && errno == EINTR)
            continue;
        if (got < 0)
            return {};
        if (got == 0)
            break;
        filled += size_t(got);
    }
    bytes.resize(filled);
    return bytes;
}

static bool Replace(const std::string& path, std::string_view bytes, bool isFlushed, const std::string& writer = "")
{
    // Hidden, so that nobody who lists the folder after a crash takes it for a file.
    std::string name = Concat(".", fs::path(path).filename().string(), writer, ".new");
    std::string beside = (fs::path(path).parent_path() / name).string();
    {
        // A folder may be shared: whatever waits there under this name, a link above all, isn't written through.
        unlink(beside.c_str());
        Descriptor file{open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666)};
        Reached("opened");
        if (file.number < 0 || !WriteAll(file.number, bytes) || (isFlushed && fsync(file.number) != 0) ||
            !file.Close()) {
            Failed("write", beside);
            unlink(beside.c_str());
            return false;
        }
    }
    Reached("flushed");
    if (rename(beside.c_str(), path.c_str()) != 0) {
        Failed("replace", path);
        unlink(beside.c_str());
        return false;
    }
    Reached("renamed");
    return !isFlushed || FlushFolderOf(path) || Failed("flush the folder of", path);
}

bool Files::Write(const std::string& path, std::string_view bytes) { return Replace(path, bytes, true); }
bool Files::WriteCopy(const std::string& path, std::string_view bytes, const std::string& writer)
{
    return Replace(path, bytes, false, "." + writer);
}

bool Files::Append(const std::string& path, std::string_view bytes)
{
    Descriptor file{open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_NONBLOCK | O_CLOEXEC, 0666)};
    return (file.number >= 0 && WriteAll(file.number, bytes) && file.Close()) || Failed("append to", path);
}

bool Files::Rename(const std::string& from, const std::string& to)
{
    return (rename(from.c_str(), to.c_str()) == 0 && FlushFolderOf(to)) || Failed("rename", from);
}

bool Files::Remove(const std::string& path)
{
    return unlink(path.c_str()) == 0 || errno == ENOENT || Failed("remove", path);
}

bool Files::Exists(const std::string& path)
{
    std::error_code error;
    return fs::is_regular_file(path, error);
}

std::string Files::FreeName(const std::string& start, std::string_view bytes)
{
    std::string name;
    int number = 1;
    do
        name = Concat(start, number++);
    while (Exists(name) && (bytes.empty() || Read(name) != bytes));
    return name;
}

bool Files::MakeFolder(const std::string& path)
{
    std::error_code error, none;
    fs::create_directories(path, error);
    if (fs::is_directory(path, none))
        return true;
    // So that a caller who complains can say why.
    errno = error.value();
    return false;
}

std::vector<std::string> Files::List(const std::string& folder)
{
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_regular_file(error))
            names.push_back(entry->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

const std::string& Files::DataFolder() { return s_dataFolder; }

std::string Files::InData(std::string_view name) { return Concat(s_dataFolder, "/", name); }

void Files::LeaveDataFolder()
{
    if (s_lock >= 0)
        close(std::exchange(s_lock, -1));
}

bool Files::UseDataFolder(const std::string& folder)
{
    LeaveDataFolder();
    s_dataFolder = folder;
    if (!MakeFolder(folder))
        return Failed("make", folder);
    std::string path = InData("lock");
    s_lock = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (s_lock < 0)
        return Failed("open", path);
    if (flock(s_lock, LOCK_EX | LOCK_NB) == 0)
        return true;
    if (errno == EWOULDBLOCK) {
        Log::Error("Another copy of the game is using ", folder, ". Give this one its own with --data DIR.");
        close(std::exchange(s_lock, -1));
        return false;
    }
    Log::Warning("The disk of ", folder, " keeps no locks: don't start the game twice");
    return true;
}

} // namespace engine
