#include "engine/system/EnumNames.h"

#include "engine/system/Text.h"

#include <algorithm>

namespace engine {

std::optional<long long> FindEnumerators(const std::vector<Enumerator>& enumerators, std::string_view names)
{
    long long value = 0;
    for (std::string_view name : Split(names, '|')) {
        auto found = std::find_if(enumerators.begin(), enumerators.end(),
                                  [&](const Enumerator& one) { return one.name == Trimmed(name); });
        if (found == enumerators.end())
            return {};
        value |= found->value;
    }
    return value;
}

} // namespace engine
