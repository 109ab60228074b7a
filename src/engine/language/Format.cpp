#include "engine/language/Format.h"

#include "engine/language/Language.h"
#include "engine/system/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

namespace engine {

namespace {

struct FormatError {};

void PadLeft(std::string& text, size_t length, char with)
{
    if (text.size() < length)
        text.insert(0, length - text.size(), with);
}

std::string Digits(double number, int decimals)
{
    char digits[512];
    auto [end, error] =
        std::to_chars(digits, digits + sizeof digits, std::fabs(number), std::chars_format::fixed, decimals);
    return {digits, end};
}

int ReadCount(std::string_view text, int otherwise)
{
    if (text.empty())
        return otherwise;
    auto count = ParseInteger(text);
    if (!count || *count < 0 || *count > 99)
        throw FormatError();
    return int(*count);
}

// "000", "0.0", "#,##0.00"
std::string FormatPattern(double number, std::string_view pattern, const NumberStyle& style)
{
    if (pattern.find_first_not_of("0#,.") != pattern.npos)
        throw FormatError();
    size_t point = pattern.find('.');
    std::string_view whole = pattern.substr(0, point);
    std::string_view fraction = point == pattern.npos ? "" : pattern.substr(point + 1);
    std::string text = FormatNumber(std::fabs(number), int(fraction.size()), whole.find(',') != whole.npos, style);
    size_t wholeLength = fraction.empty() ? text.size() : text.size() - fraction.size() - style.decimal.size();
    size_t least = size_t(std::count(whole.begin(), whole.end(), '0'));
    if (wholeLength < least)
        text.insert(0, least - wholeLength, '0');
    return number < 0 && text.find_first_of("123456789") != text.npos ? "-" + text : text;
}

std::string FormatOne(const FormatValue& value, std::string_view how, const NumberStyle& style)
{
    if (!value.IsNumber())
        return value.Text();
    double number = value.Number();
    if (how.empty()) {
        if (value.IsWhole())
            return FormatNumber(number, 0, false, style);
        // The shortest text for what was most likely a float.
        std::string text = Concat(float(number));
        if (size_t point = text.find('.'); point != text.npos)
            text.replace(point, 1, style.decimal);
        return text;
    }
    std::string_view count = how.substr(1);
    switch (how[0]) {
    case 'N':
    case 'n': return FormatNumber(number, ReadCount(count, 2), true, style);
    case 'F':
    case 'f': return FormatNumber(number, ReadCount(count, 2), false, style);
    case 'P':
    case 'p': return FormatNumber(number * 100, ReadCount(count, 2), true, style) + "%";
    case 'D':
    case 'd': {
        std::string digits = Digits(std::round(number), 0);
        PadLeft(digits, size_t(ReadCount(count, 1)), '0');
        return (number < 0 ? "-" : "") + digits;
    }
    default: return FormatPattern(number, how, style);
    }
}

} // namespace

std::string FormatNumber(double number, int decimals, bool grouped, const NumberStyle& style)
{
    if (!std::isfinite(number))
        return std::isnan(number) ? "NaN" : number < 0 ? "-∞" : "∞";
    std::string digits = Digits(number, decimals);
    size_t point = digits.find('.');
    size_t wholeLength = std::min(point, digits.size());
    bool isZero = digits.find_first_of("123456789") == digits.npos;
    std::string text = number < 0 && !isZero ? "-" : "";
    for (size_t i = 0; i < wholeLength; i++) {
        if (grouped && i > 0 && (wholeLength - i) % 3 == 0)
            text += style.thousands;
        text += digits[i];
    }
    if (point != digits.npos)
        text += style.decimal + digits.substr(point + 1);
    return text;
}

std::string FormatWith(const NumberStyle& style, std::string_view format, const FormatValues& values)
try {
    std::string text;
    for (size_t i = 0; i < format.size(); i++) {
        char c = format[i];
        if (c != '{' && c != '}') {
            text += c;
        } else if (format.substr(i + 1).starts_with(c)) {
            text += c;
            i++;
        } else {
            size_t end = format.find('}', i);
            if (c == '}' || end == format.npos)
                throw FormatError();
            std::string_view place = format.substr(i + 1, end - i - 1);
            size_t colon = place.find(':');
            std::string_view how = colon == place.npos ? "" : place.substr(colon + 1);
            place = place.substr(0, colon);
            size_t comma = place.find(',');
            auto width = comma == place.npos ? 0 : ParseInteger(Trimmed(place.substr(comma + 1)));
            auto index = ParseInteger(Trimmed(place.substr(0, comma)));
            if (!index || *index < 0 || size_t(*index) >= values.size() || !width || std::abs(*width) > 999)
                throw FormatError();
            std::string value = FormatOne(values[size_t(*index)], how, style);
            if (*width > 0)
                PadLeft(value, size_t(*width), ' ');
            else if (value.size() < size_t(-*width))
                value.resize(size_t(-*width), ' ');
            text += value;
            i = end;
        }
    }
    return text;
} catch (const FormatError&) {
    return Concat(format, " [ERR]");
}

std::string FormatList(std::string_view format, const FormatValues& values)
{
    return FormatWith(Language::Numbers(), format, values);
}

} // namespace engine
