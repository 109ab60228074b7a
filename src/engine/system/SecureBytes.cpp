#include "engine/system/SecureBytes.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <sys/random.h>

namespace engine {

void SecureBytes(void* bytes, size_t count)
{
    auto* next = static_cast<char*>(bytes);
    while (count > 0) {
        ssize_t got = getrandom(next, count, 0);
        if (got < 0 && errno == EINTR)
            continue;
        if (got <= 0) {
            std::perror("No random bytes from the system");
            std::abort();
        }
        next += got;
        count -= size_t(got);
    }
}

std::string SecureHex(size_t count)
{
    std::string digits(count, '\0');
    SecureBytes(digits.data(), count);
    for (char& digit : digits)
        digit = "0123456789ABCDEF"[digit & 15];
    return digits;
}

} // namespace engine
