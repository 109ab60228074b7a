#include "engine/system/EnumNames.h"

#include "engine/system/Text.h"

#include <algorithm>

namespace engine {

std::vector<Enumerator> detail::FindNames(std::string_view triedValues, int smallValueCount)
{
    std::vector<Enumerator> found;
    size_t from = triedValues.find("Values = ") + 10;
    size_t end = triedValues.rfind(triedValues[from - 1] == '{' ? '}' : '>');
    std::string_view values = triedValues.substr(from, end - from);
    int index = 0;
    for (std::string_view text : Split(values, ',')) {
        long long value = index < smallValueCount ? index - 1 : 1ll << (index - smallValueCount + 6);
        index++;
        std::string_view name = Trimmed(text);
        // Values without a name are written like (vantrel::Difficulty)7.
        if (name.empty() || name[0] == '(')
            continue;
        name.remove_prefix(name.rfind(':') + 1);
        // A type of one byte cuts the single bits down to small values, which were tried before.
        if (std::none_of(found.begin(), found.end(), [&](const Enumerator& one) { return one.name == name; }))
            found.push_back({name, value});
    }
    return found;
}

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
