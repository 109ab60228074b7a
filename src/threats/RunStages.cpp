#include "threats/RunStages.h"

#include <charconv>

namespace vantrel {

bool GrowingFloat::FromText(std::string_view text, GrowingFloat& value)
{
    float setting = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), setting);
    value = setting;
    return error == std::errc() && end == text.data() + text.size();
}

} // namespace vantrel
