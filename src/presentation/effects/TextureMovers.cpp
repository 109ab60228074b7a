#include "presentation/effects/TextureMovers.h"

#include "engine/content/Fields.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(UVScroller, speed, useRealTime, wrap, materialIndex)
FIELDS(UVStepper, step, interval, useRealTime, wrap, materialIndex, overrideMeshRenderer)
FIELDS(CausticAnimator, m_sequence, m_fps)

static size_t MaterialOrFirst(const Renderer* renderer, int index)
{
    return renderer && size_t(index) < renderer->MaterialCount() ? size_t(index) : 0;
}

void UVScroller::OnEnabled()
{
    m_renderer = GetComponent<Renderer>();
    m_index = MaterialOrFirst(m_renderer, materialIndex);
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

void UVStepper::OnStarted()
{
    Renderer* renderer = overrideMeshRenderer ? overrideMeshRenderer.Get() : GetComponent<Renderer>();
    m_index = MaterialOrFirst(renderer, materialIndex);
    if (!renderer || !renderer->SharedMaterial(m_index))
        return;
    m_renderer = renderer;
    m_originalTexOffset = renderer->OwnMaterial(m_index).textureOffset;
}

void UVStepper::OnDisabled()
{
    if (m_renderer)
        m_renderer->OwnMaterial(m_index).textureOffset = m_originalTexOffset;
}

static float WrapStep(float value) { return value > 1 ? 0 : value < 0 ? 1 : value; }

void UVStepper::OnFrame()
{
    if (!m_renderer)
        return;
    m_timer += useRealTime ? Time::UnscaledDelta() : Time::Delta();
    if (m_timer <= interval)
        return;
    m_timer -= interval;
    Vec2& offset = m_renderer->OwnMaterial(m_index).textureOffset;
    offset += step;
    if (wrap)
        offset = {WrapStep(offset.x), WrapStep(offset.y)};
}

std::string CausticAnimator::FindFault() const
{
    return m_sequence.empty() ? "sequence: at least one picture" : m_fps > 0 ? "" : "fps: above 0";
}

void CausticAnimator::Show() const
{
    if (!m_sequence.empty())
        Lighting::SetGlobalTexture("_Caustic", m_sequence[m_frameCounter]);
}

void CausticAnimator::OnFrame()
{
    if (m_sequence.empty() || m_fps <= 0)
        return;
    Vec3 up = GetTransform().WorldUp();
    Lighting::SetGlobal("_WorldCausticDir", Vec4{up.x, up.y, up.z, 0});
    float frames = std::floor(m_cumulativeDelta * m_fps);
    if (frames >= 1) {
        m_frameCounter = (m_frameCounter + size_t(frames)) % m_sequence.size();
        m_cumulativeDelta -= frames / m_fps;
        Show();
    }
    m_cumulativeDelta += Time::Delta();
}

} // namespace vantrel
