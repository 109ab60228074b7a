// Remarks for developers: --debug-log shows them.
#pragma once

#include "engine/system/Text.h"

namespace Orwick::Rimvale::Logger {

struct Debug {
    template <class... Parts>
    static void Log(const Parts&... parts)
    {
        if (IsOn())
            Write(engine::Concat(parts...));
    }
    static bool IsOn();

private:
    static void Write(const std::string& line);
};

} // namespace Orwick::Rimvale::Logger

namespace vantrel {
using Orwick::Rimvale::Logger::Debug;
}
