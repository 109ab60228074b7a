#include "engine/picture/Renderer.h"

#include "engine/content/Fields.h"
#include "engine/object/Frame.h"
#include "engine/picture/Camera.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Strip.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(Renderer, color, m_materials)
FIELDS(MeshRenderer, mesh)
FIELDS(SpriteRenderer, size, facesCamera)
FIELDS(LineRenderer, points, startWidth, endWidth, startColor, endColor, inWorldSpace)
FIELDS(TrailRenderer, time, shortestStep)

static PerGame<std::vector<Renderer*>> s_renderers;

const std::vector<Renderer*>& Renderer::All() { return *s_renderers; }

void Renderer::OnEnabled()
{
    s_renderers->push_back(this);
    // A copied renderer still has the materials that its original made for itself. These go with the original, so it
    // needs its own.
    for (size_t i = 0; i < m_materials.size(); i++)
        if (m_materials[i] && m_materials[i]->hasOwner && (i >= m_own.size() || m_own[i].get() != m_materials[i]))
            OwnMaterial(i);
}

void Renderer::OnDisabled()
{
    // The order in this list doesn't matter: draw lists are sorted.
    auto& all = *s_renderers;
    *std::find(all.begin(), all.end(), this) = all.back();
    all.pop_back();
}

Material* Renderer::SharedMaterial(size_t index) const
{
    return index < m_materials.size() ? m_materials[index].Get() : nullptr;
}

void Renderer::SetSharedMaterial(Material* material, size_t index)
{
    m_materials.resize(std::max(m_materials.size(), index + 1));
    m_materials[index] = material;
    if (index < m_own.size() && m_own[index].get() != material)
        m_own[index] = nullptr;
}

Material& Renderer::OwnMaterial(size_t index)
{
    m_own.resize(m_materials.size());
    std::unique_ptr<Material>& own = m_own.at(index);
    if (!own || m_materials[index] != own.get()) {
        own = m_materials[index]->OwnCopy();
        m_materials[index] = own.get();
    }
    return *own;
}

Bounds MeshRenderer::GetBounds() const
{
    return mesh ? mesh->bounds.Transformed(GetTransform().Matrix())
                : Bounds{GetObject().WorldPosition(), GetObject().WorldPosition()};
}

void MeshRenderer::Draw(DrawList& list, const Camera&) const
{
    if (const Mesh* drawn = mesh)
        for (size_t i = 0; i < MaterialCount(); i++)
            if (const Material* material = SharedMaterial(i))
                list.Add(*drawn, GetTransform().Matrix(), *material, color);
}

Bounds SpriteRenderer::GetBounds() const
{
    Vec3 scale = GetTransform().WorldScale();
    float reach = Vec2{size.x * scale.x, size.y * scale.y}.Length();
    return Bounds::Around(GetObject().WorldPosition(), Vec3::One * reach);
}

void SpriteRenderer::Draw(DrawList& list, const Camera& camera) const
{
    const Material* material = SharedMaterial();
    if (!material)
        return;
    const Transform& transform = GetTransform();
    Quat rotation = facesCamera ? camera.GetTransform().WorldRotation() : transform.WorldRotation();
    Vec3 scale = transform.WorldScale();
    Vec3 right = rotation * Vec3::Right * (size.x * scale.x / 2);
    Vec3 up = rotation * Vec3::Up * (size.y * scale.y / 2);
    Vec3 at = transform.WorldPosition();
    Vertex corners[] = {{at - right - up, {}, {0, 0}, color},
                        {at - right + up, {}, {0, 1}, color},
                        {at + right + up, {}, {1, 1}, color},
                        {at + right - up, {}, {1, 0}, color}};
    uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
    list.Add(corners, triangles, *material, at);
}

Bounds LineRenderer::GetBounds() const
{
    Bounds bounds = Bounds::Nothing();
    for (Vec3 point : points)
        bounds.Add(inWorldSpace ? point : GetTransform().ToWorld(point));
    if (bounds.IsNothing())
        return {GetObject().WorldPosition(), GetObject().WorldPosition()};
    Vec3 width = Vec3::One * std::max(startWidth, endWidth);
    return {bounds.min - width, bounds.max + width};
}

void LineRenderer::Draw(DrawList& list, const Camera& camera) const
{
    const Material* material = SharedMaterial();
    if (!material || points.size() < 2)
        return;
    static Strip band;
    static std::vector<StripPoint> edges;
    edges.clear();
    Vec3 eye = camera.GetTransform().WorldPosition();
    auto at = [&](size_t i) { return inWorldSpace ? points[i] : GetTransform().ToWorld(points[i]); };
    for (size_t i = 0; i < points.size(); i++) {
        // The band lies across the line and faces the camera.
        Vec3 point = at(i);
        Vec3 along = at(std::min(i + 1, points.size() - 1)) - at(i > 0 ? i - 1 : 0);
        float t = float(i) / float(points.size() - 1);
        Vec3 across = Cross(point - eye, along).Normalized() * (Lerp(startWidth, endWidth, t) / 2);
        Color seen = Lerp(startColor, endColor, t) * color;
        if (std::abs(along.y) > steepest * std::abs(along.x))
            seen.a = 0;
        edges.push_back({point - across, point + across, seen});
    }
    band.Write(edges);
    band.Draw(list, *material, at(points.size() / 2));
}

void TrailRenderer::OnEnabled()
{
    LineRenderer::OnEnabled();
    GetTransform().AddFollower(*this);
    ClearPoints();
}

void TrailRenderer::OnDisabled()
{
    GetTransform().RemoveFollower(*this);
    LineRenderer::OnDisabled();
}

void TrailRenderer::ClearPoints()
{
    points.clear();
    m_times.clear();
}

void TrailRenderer::OnMoved(Vec3 offset)
{
    for (Vec3& point : points)
        point += offset;
}

// The newest point comes first, so that the start of the line is at the object.
void TrailRenderer::OnLateFrame()
{
    double now = Time::Now();
    while (!m_times.empty() && now - m_times.back() > time) {
        m_times.pop_back();
        points.pop_back();
    }
    Vec3 at = GetTransform().WorldPosition();
    // The first one moves with the object until it has gone far enough to stay.
    if (points.size() > 1 && Distance(points[1], at) < shortestStep) {
        points[0] = at;
        m_times[0] = now;
    } else {
        points.insert(points.begin(), at);
        m_times.insert(m_times.begin(), now);
    }
}

void DrawMesh(const Mesh& mesh, const Mat4& matrix, const Material& material, int layer, const Color& color)
{
    Graphics::KeepForFrame(mesh, matrix, material, layer, color);
}

} // namespace engine
