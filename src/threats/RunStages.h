// How a threat grows with the run: each part of the run adds something to its values, little by little. A part is a
// record with a `distance` in metres and what it adds.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

#include <string_view>

namespace vantrel {

// A setting that grows. It reads as the run has made it, and keeps what content has set.
class GrowingFloat {
public:
    static constexpr const char* Expected = "a number";
    static bool FromText(std::string_view text, GrowingFloat& value);

    GrowingFloat(float setting = 0) : m_setting(setting), m_now(setting) {}

    operator float() const { return m_now; }
    float Setting() const { return m_setting; }
    void GrowTo(float value) { m_now = value; }

private:
    float m_setting;
    float m_now;
};

class RunStages {
public:
    // To be told the distance of the run in every frame: each time no more than one part ends.
    template <class Part>
    void Update(const std::vector<Part>& parts, float distance)
    {
        if (distance - m_partBegin > parts[m_index].distance && m_index + 1 < parts.size())
            m_partBegin += parts[m_index++].distance;
        m_share = Clamp01((distance - m_partBegin) / parts[m_index].distance);
    }
    // What the parts have made of a value up to now.
    template <class Part>
    float Grow(float value, const std::vector<Part>& parts, std::type_identity_t<float Part::*> increase) const
    {
        if (parts.empty())
            return value;
        for (size_t i = 0; i < m_index; i++)
            value += parts[i].*increase;
        return value + m_share * parts[m_index].*increase;
    }
    // How many parts of the run have passed, the present one by its share.
    float Progress() const { return float(m_index) + m_share; }

private:
    size_t m_index = 0;
    float m_partBegin = 0;
    float m_share = 0;
};

} // namespace vantrel
