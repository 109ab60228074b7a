// How a threat grows with the run: each part of the run adds something to its values, little by little. A part is a
// record with a `distance` in metres and what it adds.
#pragma once

#include "core/Common.h"

namespace vantrel {

class RunStages {
public:
    template <class Part>
    struct Growing {
        float* value;
        float Part::*increase;
    };

    // From the values as they are now.
    template <class Part>
    void Begin(const std::vector<Part>& parts, const std::vector<Growing<Part>>& values)
    {
        *this = {};
        for (const Part& part : parts)
            m_distances.push_back(part.distance);
        for (const Growing<Part>& one : values) {
            Growth& growth = m_values.emplace_back(Growth{one.value, *one.value, {}});
            for (const Part& part : parts)
                growth.increases.push_back(part.*one.increase);
        }
    }
    // Sets the values for this distance of the run.
    void Update(float distance);

    // Without any parts the values stay as they are.
    bool IsEmpty() const { return m_distances.empty(); }
    // In parts of the run.
    float Progress() const { return m_progress; }

private:
    struct Growth {
        float* value;
        // With all the parts that are over.
        float before;
        // Of each part.
        std::vector<float> increases;
    };

    std::vector<float> m_distances;
    std::vector<Growth> m_values;
    size_t m_index = 0;
    float m_partBegin = 0;
    float m_progress = 0;
};

} // namespace vantrel
