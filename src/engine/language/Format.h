// Texts with places for values: Format("{0} of {1:N0} coins", name, 12000) gives "Ada of 12,000 coins".
//
// {0} is the value as it is, {0:N2} a number grouped as the language does it, with two decimals, {0:F2} the same
// without groups, {0:P0} per cent, {0:D3} or {0:000} at least three digits, {0:0.0} one decimal, {0,5} at least five
// characters.
// {{ and }} stand for braces. A format that is wrong gives the text followed by " [ERR]".
#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

class FormatValue {
public:
    FormatValue(std::string text) : m_value(std::move(text)) {}
    FormatValue(std::string_view text) : m_value(std::string(text)) {}
    FormatValue(const char* text) : m_value(std::string(text)) {}
    template <class Number>
    requires std::is_arithmetic_v<Number> FormatValue(Number number)
        : m_value(double(number)), m_isWhole(std::is_integral_v<Number>)
    {}

    bool IsNumber() const { return std::holds_alternative<double>(m_value); }
    bool IsWhole() const { return m_isWhole; }
    double Number() const { return std::get<double>(m_value); }
    const std::string& Text() const { return std::get<std::string>(m_value); }

private:
    std::variant<double, std::string> m_value;
    bool m_isWhole = false;
};

using FormatValues = std::vector<FormatValue>;

struct NumberStyle {
    std::string thousands = ",";
    std::string decimal = ".";
};

std::string FormatNumber(double number, int decimals, bool grouped, const NumberStyle& style);
std::string FormatWith(const NumberStyle& style, std::string_view format, const FormatValues& values);

// In the current language.
std::string FormatList(std::string_view format, const FormatValues& values);
template <class... Values>
std::string Format(std::string_view format, const Values&... values)
{
    return FormatList(format, {FormatValue(values)...});
}

} // namespace engine
