#pragma once

#include "core/LoggerModule.h"

namespace Orwick::Rimvale::Sync {

struct LoggerModules {
    static inline const Logger::LoggerModule Sync{"Sync", Logger::LoggerDetail::All};
};

} // namespace Orwick::Rimvale::Sync
