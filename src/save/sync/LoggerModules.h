// The channels of the log in which records and their files speak.
#pragma once

#include "core/LoggerModule.h"

namespace Orwick::Rimvale::Sync {

struct LoggerModules {
    static inline const Logger::LoggerModule Sync{"Sync", Logger::LoggerDetail::All};
    static inline const Logger::LoggerModule Serialization{"Serialization", Logger::LoggerDetail::Warning};
};

} // namespace Orwick::Rimvale::Sync
