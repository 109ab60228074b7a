#include "player/ModifiableValue.h"

#include <charconv>

namespace vantrel {

bool ModifiableFloat::FromText(std::string_view text, ModifiableFloat& value)
{
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value.m_value);
    return error == std::errc() && end == text.data() + text.size();
}

bool ModifiableBool::FromText(std::string_view text, ModifiableBool& value)
{
    value.m_value = text == "true";
    return text == "true" || text == "false";
}

} // namespace vantrel
