// Memory that is used again from call to call and grows when somebody needs more.
#pragma once

#include "save/sync/LoggerModules.h"

#include <algorithm>
#include <span>
#include <vector>

namespace Orwick::Rimvale::Sync {

class SimpleGrowableBuffer {
public:
    SimpleGrowableBuffer(size_t startingCapacity, size_t maxCapacity)
        : m_bytes(startingCapacity), m_maxCapacity(maxCapacity)
    {}

    // The caller's until somebody asks again. At its largest it may be shorter than asked for: look at its size.
    std::span<unsigned char> GetBytes(size_t capacity)
    {
        if (m_bytes.size() >= capacity)
            return m_bytes;
        size_t newLength = std::min(m_maxCapacity, std::max(capacity, m_bytes.size() * 2));
        if (newLength == m_bytes.size()) {
            LoggerModules::Serialization.LogError("Cannot grow buffer beyond max size: {0}, {1}", m_bytes.size(),
                                                  m_maxCapacity);
        } else {
            LoggerModules::Serialization.Log("Growing encoder buffer: {0} -> {1}", m_bytes.size(), newLength);
            m_bytes.assign(newLength, 0);
        }
        return m_bytes;
    }

private:
    std::vector<unsigned char> m_bytes;
    size_t m_maxCapacity;
};

} // namespace Orwick::Rimvale::Sync
