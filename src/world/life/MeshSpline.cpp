#include "world/life/MeshSpline.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Log.h"
#include "player/Chaser.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(MeshSplineConfig::MeshConfig, mesh, material, position, rotation, scale, destroyable, randomAngleOffset)
FIELDS(MeshSplineConfig, meshes)
FIELDS(MeshSpline, config, destroySegmentSkip, destroyEffectPrefab, segmentWidth, collisionSegmentWidth,
       stretchFinalSegment, splineNodes)

std::string MeshSpline::FindFault() const
{
    return Spline::FindFault(splineNodes, std::min(segmentWidth, collisionSegmentWidth));
}

void MeshSpline::OnCreated()
{
    if (!config) {
        Log::Error("No config for MeshSpline: ", TransformUtils::GetPath(GetTransform()));
        return;
    }
    m_destroySegments =
        std::any_of(config->meshes.begin(), config->meshes.end(), [](const auto& mesh) { return mesh.destroyable; });
    LaySegments();
    Spline::ShapeCollider(GetComponent<EdgeCollider2D>(), splineNodes, collisionSegmentWidth);
}

void MeshSpline::LaySegments()
{
    if (splineNodes.size() < 2 || segmentWidth <= 0)
        return;
    float start = splineNodes.front().pos.x, length = Length() - start;
    int count = std::max(1, int(length / segmentWidth + 0.001f));
    for (int i = 0; i < count; i++) {
        bool reachesEnd = stretchFinalSegment && i == count - 1;
        float left = start + segmentWidth * float(i), right = reachesEnd ? Length() : left + segmentWidth;
        Vec2 from{left, Spline::Evaluate(splineNodes, left)}, to{right, Spline::Evaluate(splineNodes, right)};
        m_segments.push_back({.pos = Vec3(from),
                              .rot = Quat::FromTo(Vec3::Right, Vec3(to - from)),
                              .scale = {Distance(from, to) / segmentWidth, 1, 1}});
    }
}

void MeshSpline::OnEnabled()
{
    if (m_destroySegments) {
        m_nextSegmentIndexToDestroy = size_t(std::max(0, destroySegmentSkip.GetRandomValue()));
        m_consecutiveSegmentDestroyCountRemaining = 1;
    }
    for (Segment& segment : m_segments)
        Initialise(segment);
    Listen(Location::OriginChanged, &MeshSpline::OnLocationOriginChanged);
}

void MeshSpline::Initialise(Segment& segment) const
{
    segment.isDestroyed = false;
    segment.worldRot = GetTransform().WorldRotation() * segment.rot;
    segment.worldPos = GetTransform().WorldPosition() + GetTransform().WorldRotation() * segment.pos;
    segment.meshInstances.clear();
    for (const MeshSplineConfig::MeshConfig& mesh : config->meshes) {
        Vec3 turn = Vector3Range{-mesh.randomAngleOffset, mesh.randomAngleOffset}.GetRandomValue();
        segment.meshInstances.push_back(
            Mat4::Pose(segment.worldPos + segment.worldRot * (mesh.position * segment.scale),
                       segment.worldRot * Quat::Euler(mesh.rotation) * Quat::Euler(turn), segment.scale * mesh.scale));
    }
}

void MeshSpline::OnFrame()
{
    if (m_destroySegments)
        DestroyNextSegment();
    Draw();
}

// Segments fall in runs of one or two, and some are left standing in between.
void MeshSpline::DestroyNextSegment()
{
    size_t index = m_nextSegmentIndexToDestroy;
    if (index >= m_segments.size() || !Chaser::HasReached(GetTransform().ToWorld(m_segments[index].pos)))
        return;
    Segment& segment = m_segments[index];
    segment.isDestroyed = true;
    Pool::Spawn(destroyEffectPrefab.Get(), segment.worldPos, segment.worldRot);
    if (--m_consecutiveSegmentDestroyCountRemaining > 0) {
        m_nextSegmentIndexToDestroy++;
        return;
    }
    // At least the next one, or the same segment would fall again and again.
    m_nextSegmentIndexToDestroy += size_t(std::max(1, destroySegmentSkip.GetRandomValue()));
    m_consecutiveSegmentDestroyCountRemaining = Random::Range(1, 3);
}

void MeshSpline::Draw() const
{
    for (const Segment& segment : m_segments)
        for (size_t i = 0; i < segment.meshInstances.size(); i++) {
            const MeshSplineConfig::MeshConfig& mesh = config->meshes[i];
            if (!segment.isDestroyed || !mesh.destroyable)
                DrawMesh(*mesh.mesh, segment.meshInstances[i], *mesh.material, GetObject().Layer());
        }
}

void MeshSpline::OnLocationOriginChanged(Vec3 offset)
{
    for (Segment& segment : m_segments) {
        segment.worldPos += offset;
        for (Mat4& pose : segment.meshInstances) {
            pose.At(0, 3) += offset.x;
            pose.At(1, 3) += offset.y;
            pose.At(2, 3) += offset.z;
        }
    }
}

} // namespace vantrel
