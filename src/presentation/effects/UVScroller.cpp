#include "presentation/effects/UVScroller.h"

#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(UVScroller, speed, useRealTime, wrap, materialIndex)

void UVScroller::OnEnabled()
{
    m_renderer = GetComponent<Renderer>();
    m_index = m_renderer && size_t(materialIndex) < m_renderer->MaterialCount() ? size_t(materialIndex) : 0;
}

void UVScroller::OnFrame()
{
    if (!m_renderer || m_index >= m_renderer->MaterialCount())
        return;
    Vec2& offset = m_renderer->OwnMaterial(m_index).textureOffset;
    offset += speed * (useRealTime ? Time::UnscaledDelta() : Time::Delta());
    if (wrap)
        offset = {offset.x - std::floor(offset.x), offset.y - std::floor(offset.y)};
}

} // namespace vantrel
