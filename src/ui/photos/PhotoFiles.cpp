#include "ui/photos/PhotoFiles.h"

#include "engine/system/Text.h"

#include <cstdint>

namespace vantrel {

using namespace engine;

static constexpr std::string_view Beginning = "vantrel_screenshot_";
static constexpr size_t LeastDigits = 10;

std::string PhotoFiles::Name(int screenshotId, std::string_view ending)
{
    std::string digits = Concat(std::abs(int64_t(screenshotId)));
    digits.insert(0, LeastDigits - std::min(LeastDigits, digits.size()), '0');
    return Concat(Beginning, screenshotId < 0 ? "-" : "", digits, ending);
}

std::optional<int> PhotoFiles::FindId(std::string_view name, std::string_view ending)
{
    if (!name.starts_with(Beginning) || !name.ends_with(ending) || name.size() < Beginning.size() + ending.size())
        return {};
    std::string_view digits = name.substr(Beginning.size(), name.size() - Beginning.size() - ending.size());
    auto number = ParseInteger(digits);
    // A number can be spelled in several ways, but photos are called in one of them only.
    bool isOwn = number && *number >= INT32_MIN && *number <= INT32_MAX && Name(int(*number), ending) == name;
    return isOwn ? std::optional(int(*number)) : std::nullopt;
}

} // namespace vantrel
