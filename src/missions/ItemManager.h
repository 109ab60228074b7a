// Everything that can be owned, and the flags that seasons and offers switch.
#pragma once

#include "core/Singleton.h"

namespace vantrel {

class ItemManager : public Singleton<ItemManager> {
    COMPONENT(ItemManager, Singleton<ItemManager>)
public:
    static inline StaticEvent<> FlagsChanged;
    static bool IsFlagActive(const std::string& flag);
    static void SetFlagActive(const std::string& flag, bool active);

private:
    std::vector<std::string> m_activeFlags;
};

} // namespace vantrel
