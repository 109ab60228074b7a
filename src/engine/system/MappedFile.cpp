/*
 * Maps a whole file read-only into memory and tells the system which pages will be wanted soon or
 * not at all; a file that can't be mapped leaves the object empty.
 */
#include "engine/system/MappedFile.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

MappedFile::MappedFile(const std::string& path)
{
    int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return;
    struct stat status {};
    auto size = fstat(file, &status) == 0 ? size_t(status.st_size) : 0;
    void* memory = size > 0 ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
    // The mapping stays valid without the descriptor.
    close(file);
    if (memory == MAP_FAILED)
        return;
    m_size = size;
    // munmap needs the length, so the deleter carries its own copy.
    m_memory = {static_cast<const char*>(memory),
                [size](const char* mapped) { munmap(const_cast<char*>(mapped), size); }};
}

void MappedFile::ReadAhead() const
{
    if (m_memory)
        madvise(const_cast<char*>(m_memory.get()), m_size, MADV_WILLNEED);
}

void MappedFile::Forget() const
{
    if (m_memory)
        madvise(const_cast<char*>(m_memory.get()), m_size, MADV_DONTNEED);
}

} // namespace engine
