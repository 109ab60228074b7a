// The names of enumerators as they stand in the code, without a second list of them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

struct Enumerator {
    std::string_view name;
    long long value;
};

namespace detail {

// One function for all values that are tried: with one for each, every source that reads an enumeration took a third of
// a second longer to compile.
template <class E, E... Values>
constexpr std::string_view TriedValues()
{
    return __PRETTY_FUNCTION__;
}

// The text is "... [with E = Difficulty; E ...Values = {Difficulty::Hard, (Difficulty)7}; ...]", or from Clang
// "... [E = Difficulty, Values = <Difficulty::Hard, (Difficulty)7>]". The values are those from -1 on, then single bits
// from 2^6 on.
std::vector<Enumerator> FindNames(std::string_view triedValues, int smallValueCount);

} // namespace detail

// Enumerators from -1 to 63, or to 255 in types of one byte, and single bits up to 2^30.
template <class E>
const std::vector<Enumerator>& Enumerators()
{
    constexpr int smallValueCount = sizeof(E) == 1 ? 257 : 65;
    static const std::vector<Enumerator> enumerators = detail::FindNames(
        []<int... Small, int... Bits>(std::integer_sequence<int, Small...>, std::integer_sequence<int, Bits...>) {
            return detail::TriedValues<E, static_cast<E>(Small - 1)..., static_cast<E>(1u << (Bits + 6))...>();
        }(std::make_integer_sequence<int, smallValueCount>(), std::make_integer_sequence<int, 25>()),
        smallValueCount);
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

// Understands one name, or several with "|" between them for flags.
template <class E>
std::optional<E> ParseEnum(std::string_view names)
{
    if (auto value = FindEnumerators(Enumerators<E>(), names))
        return static_cast<E>(*value);
    return {};
}

} // namespace engine
