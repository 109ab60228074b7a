#include "presentation/effects/FXMeshTrail.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/picture/Renderer.h"

namespace vantrel {

FIELDS(FXMeshTrail, maxSegments, minSegmentDistance, mesh, material, Emit)

void FXMeshTrail::OnEnabled()
{
    Emit = false;
    maxSegments = std::max(maxSegments, 1);
    m_segments.reserve(size_t(maxSegments));
    Clear();
}

void FXMeshTrail::Clear()
{
    m_segments.clear();
    m_currentSegment = 0;
    GenerateSegment();
}

void FXMeshTrail::GenerateSegment()
{
    m_lastPosition = GetTransform().WorldPosition();
    Segment segment{m_lastPosition, GetTransform().WorldRotation()};
    if (int(m_segments.size()) < maxSegments) {
        m_currentSegment = m_segments.size();
        m_segments.push_back(segment);
    } else {
        m_currentSegment = (m_currentSegment + 1) % m_segments.size();
        m_segments[m_currentSegment] = segment;
    }
}

void FXMeshTrail::OnLateFrame()
{
    if (Emit) {
        Vec3 position = GetTransform().WorldPosition();
        if (Distance(position, m_lastPosition) >= minSegmentDistance)
            GenerateSegment();
        else
            m_segments[m_currentSegment] = {position, GetTransform().WorldRotation()};
    }
    DrawMeshes();
}

void FXMeshTrail::DrawMeshes() const
{
    if (!mesh || !material)
        return;
    for (const Segment& segment : m_segments)
        DrawMesh(*mesh, Mat4::Pose(segment.position, segment.rotation, GetTransform().WorldScale()), *material,
                 GetObject().Layer());
}

} // namespace vantrel
