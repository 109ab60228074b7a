// The names of enumerators as they stand in the code, without a second list of them.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

namespace detail {

template <auto Value>
constexpr std::string_view EnumeratorName()
{
    // "... [with auto Value = vantrel::Difficulty::Hard; ..." or "... = (vantrel::Difficulty)7; ..."
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("Value = ") + 8);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.find('(') != text.npos || (text[0] >= '0' && text[0] <= '9') || text[0] == '-')
        return {};
    size_t colon = text.rfind(':');
    return colon == text.npos ? text : text.substr(colon + 1);
}

template <class E, int First, int... Offsets>
constexpr auto EnumeratorNames(std::integer_sequence<int, Offsets...>)
{
    return std::array{EnumeratorName<static_cast<E>(First + Offsets)>()...};
}

template <class E, int... Bits>
constexpr auto FlagNames(std::integer_sequence<int, Bits...>)
{
    return std::array{EnumeratorName<static_cast<E>(1u << (Bits + 6))>()...};
}

} // namespace detail

struct Enumerator {
    std::string_view name;
    long long value;
};

// Enumerators from -1 to 63 and single bits up to 2^30.
template <class E>
const std::vector<Enumerator>& Enumerators()
{
    static const std::vector<Enumerator> enumerators = [] {
        std::vector<Enumerator> found;
        constexpr auto names = detail::EnumeratorNames<E, -1>(std::make_integer_sequence<int, 65>());
        for (size_t i = 0; i < names.size(); i++)
            if (!names[i].empty())
                found.push_back({names[i], static_cast<long long>(i) - 1});
        constexpr auto flags = detail::FlagNames<E>(std::make_integer_sequence<int, 25>());
        for (size_t i = 0; i < flags.size(); i++)
            if (!flags[i].empty())
                found.push_back({flags[i], 1ll << (i + 6)});
        return found;
    }();
    return enumerators;
}

// Empty for a value without a name.
template <class E>
std::string_view EnumName(E value)
{
    for (const Enumerator& one : Enumerators<E>())
        if (one.value == static_cast<long long>(value))
            return one.name;
    return {};
}

std::optional<long long> FindEnumerators(const std::vector<Enumerator>& enumerators, std::string_view names);

// One name, or several with "|" between them for flags.
template <class E>
std::optional<E> ParseEnum(std::string_view names)
{
    if (auto value = FindEnumerators(Enumerators<E>(), names))
        return static_cast<E>(*value);
    return {};
}

} // namespace engine
