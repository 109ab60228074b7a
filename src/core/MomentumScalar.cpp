#include "core/MomentumScalar.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(MomentumScalar, trackingFilter, decelerationFilter, defaultValue, limit, limitBounce, useSoftLimit, softLimit,
       returnToDefault, returnToDefaultDelay, defaultLimit)

void MomentumScalar::Drag(float amount)
{
    float seconds = Time::UnscaledDelta();
    m_speed = seconds > 0 ? amount / seconds : 0;
    m_isDragging = true;
}

void MomentumScalar::Settle(const FloatRange& range, float seconds)
{
    m_targetValue = range.Clamp(m_targetValue);
    m_speed = 0;
    m_filteredValue = Lerp(m_filteredValue, m_targetValue, seconds * decelerationFilter);
}

void MomentumScalar::Update()
{
    float seconds = Time::UnscaledDelta();
    // The mouse wheel drags, too, without anything being pressed.
    if (m_isPressed || m_isDragging) {
        m_releasedTimer = 0;
    } else {
        m_releasedTimer += seconds;
        if (returnToDefault && m_releasedTimer >= returnToDefaultDelay)
            return Settle(defaultLimit, seconds);
        if (useSoftLimit)
            return Settle(softLimit, seconds);
    }
    if (!m_isDragging)
        m_speed = Lerp(m_speed, 0, seconds * decelerationFilter);
    m_targetValue += seconds * m_speed;
    if (m_targetValue > limit.max || m_targetValue < limit.min) {
        m_targetValue = m_targetValue > limit.max ? limit.max : limit.min;
        m_speed = m_isDragging ? 0 : -m_speed * limitBounce;
    }
    m_filteredValue = Lerp(m_filteredValue, m_targetValue, seconds * trackingFilter);
    m_isDragging = false;
}

void MomentumScalar::Reset(float value)
{
    m_targetValue = m_filteredValue = value;
    m_speed = 0;
    m_isDragging = m_isPressed = false;
}

} // namespace vantrel
