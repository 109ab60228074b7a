#include "threats/RunStages.h"

#include "engine/system/Maths.h"

namespace vantrel {

void RunStages::Update(float distance)
{
    if (distance - m_partBegin > m_distances[m_index] && m_index + 1 < m_distances.size()) {
        m_partBegin += m_distances[m_index];
        for (Growth& one : m_values)
            one.before += one.increases[m_index];
        m_index++;
    }
    float share = Clamp01((distance - m_partBegin) / m_distances[m_index]);
    for (const Growth& one : m_values)
        *one.value = one.before + share * one.increases[m_index];
    m_progress = float(m_index) + share;
}

} // namespace vantrel
