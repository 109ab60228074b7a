// How a threat grows with the run: each part of the run adds something to its values, little by little. A part is a
// record with a `distance` in metres and what it adds.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

#include <initializer_list>

namespace vantrel {

template <class Part>
class RunStages {
public:
    struct Growth {
        float* value;
        float Part::*increase;
        // With all the parts that are over.
        float before = 0;
    };

    // From the values as they are now.
    void Begin(std::initializer_list<Growth> values)
    {
        *this = {};
        m_values = values;
        for (Growth& one : m_values)
            one.before = *one.value;
    }

    // Sets the values for this distance of the run. Without any parts they stay as they are.
    void Update(const std::vector<Part>& parts, float distance)
    {
        if (parts.empty())
            return;
        const Part* part = &parts[m_index];
        if (distance - m_partBegin > part->distance && m_index + 1 < parts.size()) {
            m_partBegin += part->distance;
            for (Growth& one : m_values)
                one.before += part->*one.increase;
            part = &parts[++m_index];
        }
        float share = Clamp01((distance - m_partBegin) / part->distance);
        for (Growth& one : m_values)
            *one.value = one.before + share * part->*one.increase;
        m_progress = float(m_index) + share;
    }

    // In parts of the run.
    float Progress() const { return m_progress; }

    static std::string FindFault(const std::vector<Part>& parts, bool mayBeEmpty = false)
    {
        if (parts.empty() && !mayBeEmpty)
            return "distanceModifiers: at least one part of the run";
        for (const Part& part : parts)
            if (part.distance <= 0)
                return "distanceModifiers: a part of the run needs a distance above 0";
        return "";
    }

private:
    std::vector<Growth> m_values;
    size_t m_index = 0;
    float m_partBegin = 0;
    float m_progress = 0;
};

} // namespace vantrel
