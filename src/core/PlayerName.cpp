#include "core/PlayerName.h"

namespace vantrel {

std::string PlayerName::Shown(const std::string& name)
{
    size_t end = 0;
    int letters = 0;
    for (; end < name.size() && static_cast<unsigned char>(name[end]) >= ' '; end++)
        if ((name[end] & 0xc0) != 0x80 && ++letters > MaxLength)
            break;
    return name.substr(0, end);
}

} // namespace vantrel
