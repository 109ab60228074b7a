#include "engine/system/Text.h"

#include <charconv>

namespace engine {

template <class Number>
static void AppendNumber(std::string& text, Number number)
{
    char digits[32];
    auto [end, error] = std::to_chars(digits, digits + sizeof digits, number);
    text.append(digits, end);
}

void Append(std::string& text, std::string_view part) { text += part; }
void Append(std::string& text, double number) { AppendNumber(text, number); }
void Append(std::string& text, float number) { AppendNumber(text, number); }
void Append(std::string& text, long long number) { AppendNumber(text, number); }
void Append(std::string& text, unsigned long long number) { AppendNumber(text, number); }

std::string_view Trimmed(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n";
    size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::vector<std::string_view> Split(std::string_view text, char separator)
{
    std::vector<std::string_view> parts;
    for (size_t at; (at = text.find(separator)) != text.npos; text.remove_prefix(at + 1))
        parts.push_back(text.substr(0, at));
    parts.push_back(text);
    return parts;
}

std::string Lowered(std::string_view text)
{
    std::string lowered(text);
    for (char& c : lowered)
        if (c >= 'A' && c <= 'Z')
            c = char(c - 'A' + 'a');
    return lowered;
}

template <class Number>
static std::optional<Number> Parse(std::string_view text)
{
    if (text.starts_with('+'))
        text.remove_prefix(1);
    Number number;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    return number;
}

std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }
std::optional<long long> ParseInteger(std::string_view text) { return Parse<long long>(text); }

} // namespace engine
