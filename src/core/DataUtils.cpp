#include "core/DataUtils.h"

#include "engine/system/SecureBytes.h"
#include "platform/Device.h"

namespace vantrel {

std::string UUIDUtils::GenerateUUID()
{
    // Not from the game's own chance: a repeated seed would repeat transactions, and those count only once.
    return SecureHex(40);
}

std::string UUIDUtils::GetUniqueDeviceId() { return platform::Device::UniqueId(); }

static void AppendUtf8(std::string& text, uint32_t code)
{
    if (code < 0x80) {
        text += char(code);
    } else if (code < 0x800) {
        text += {char(0xc0 | code >> 6), char(0x80 | (code & 0x3f))};
    } else if (code < 0x10000) {
        text += {char(0xe0 | code >> 12), char(0x80 | (code >> 6 & 0x3f)), char(0x80 | (code & 0x3f))};
    } else {
        text += {char(0xf0 | code >> 18), char(0x80 | (code >> 12 & 0x3f)), char(0x80 | (code >> 6 & 0x3f)),
                 char(0x80 | (code & 0x3f))};
    }
}

std::string StringUtils::FromBytes(std::string_view data)
{
    if (data.starts_with("\xef\xbb\xbf"))
        return std::string(data.substr(3));
    bool isLittle = data.starts_with("\xff\xfe");
    if (!isLittle && !data.starts_with("\xfe\xff"))
        return std::string(data);
    std::string text;
    uint32_t high = 0;
    for (size_t i = 2; i + 1 < data.size(); i += 2) {
        auto first = uint32_t(static_cast<unsigned char>(data[i]));
        auto second = uint32_t(static_cast<unsigned char>(data[i + 1]));
        uint32_t unit = isLittle ? second << 8 | first : first << 8 | second;
        if (unit >= 0xd800 && unit < 0xdc00) {
            high = unit;
        } else if (unit >= 0xdc00 && unit < 0xe000) {
            if (high)
                AppendUtf8(text, 0x10000 + ((high - 0xd800) << 10) + (unit - 0xdc00));
            high = 0;
        } else {
            AppendUtf8(text, unit);
        }
    }
    return text;
}

std::string StringUtils::Concat(const std::vector<std::string>& args)
{
    std::string joined;
    for (const std::string& one : args)
        joined += one;
    return joined;
}

std::string StringUtils::StripUnicodeSurrogates(std::string_view text)
{
    std::string stripped;
    for (size_t i = 0; i < text.size();) {
        // Letters beyond the basic plane are those that take four bytes in UTF-8.
        auto byte = static_cast<unsigned char>(text[i]);
        size_t length = byte < 0x80 ? 1 : byte < 0xe0 ? 2 : byte < 0xf0 ? 3 : 4;
        if (length < 4)
            stripped += text.substr(i, length);
        i += length;
    }
    return stripped;
}

} // namespace vantrel
