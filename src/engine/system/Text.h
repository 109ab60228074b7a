// Small work on texts. All of it is independent of the system's language.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

void Append(std::string& text, std::string_view part);
void Append(std::string& text, double number);
void Append(std::string& text, float number);
void Append(std::string& text, long long number);
void Append(std::string& text, unsigned long long number);

template <class T>
void AppendAny(std::string& text, const T& part)
{
    if constexpr (std::is_same_v<T, bool>)
        Append(text, std::string_view(part ? "true" : "false"));
    else if constexpr (std::is_same_v<T, char>)
        text += part;
    else if constexpr (std::is_enum_v<T>)
        Append(text, static_cast<long long>(part));
    else if constexpr (std::is_integral_v<T> && std::is_unsigned_v<T>)
        Append(text, static_cast<unsigned long long>(part));
    else if constexpr (std::is_integral_v<T>)
        Append(text, static_cast<long long>(part));
    else if constexpr (std::is_floating_point_v<T>)
        Append(text, part);
    else
        Append(text, std::string_view(part));
}

// The parts one after the other; numbers in their shortest exact form.
template <class... Parts>
std::string Concat(const Parts&... parts)
{
    std::string text;
    (AppendAny(text, parts), ...);
    return text;
}

std::string_view Trimmed(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string Lowered(std::string_view text);
// The whole text must be the number.
std::optional<double> ParseNumber(std::string_view text);
std::optional<long long> ParseInteger(std::string_view text);

} // namespace engine
