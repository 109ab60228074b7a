// A file that lies in memory as it does on the disk: the system reads what is looked at, and forgets it when it needs
// the room.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class MappedFile {
public:
    MappedFile() = default;
    explicit MappedFile(const std::string& path);

    // Nothing when it can't be read or is empty. Copies share it.
    std::string_view Bytes() const { return {m_memory.get(), m_size}; }
    // Begins to read all of it, so that nobody waits for the disk later.
    void ReadAhead() const;
    // Gives back the memory until somebody looks again.
    void Forget() const;

private:
    std::shared_ptr<const char> m_memory;
    size_t m_size = 0;
};

} // namespace engine
