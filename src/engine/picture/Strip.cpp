#include "engine/picture/Strip.h"

#include "engine/picture/DrawList.h"

namespace engine {

Strip::Strip() : m_mesh(new Mesh) {}

void Strip::Resize(size_t points, size_t rows)
{
    m_mesh->positions.resize(points * rows);
    m_mesh->uvs.resize(points * rows);
    if (points == m_points && rows == m_rows)
        return;
    m_points = points;
    m_rows = rows;
    m_mesh->triangles.clear();
    for (size_t i = 0; i + 1 < points; i++)
        for (size_t row = 0; row + 1 < rows; row++) {
            auto low = uint32_t(Corner(i, row)), next = uint32_t(Corner(i + 1, row));
            m_mesh->triangles.insert(m_mesh->triangles.end(), {low, low + 1, next + 1, low, next + 1, next});
        }
}

void Strip::Finish()
{
    if (isLit)
        m_mesh->RecalculateNormals();
    m_mesh->RecalculateBounds();
    m_mesh->MarkChanged();
}

void Strip::Write(std::span<const StripPoint> points, size_t rows)
{
    Resize(points.size(), rows);
    m_mesh->colors.resize(m_mesh->positions.size());
    auto middle = [&](size_t i) { return (points[i].low + points[i].high) * 0.5f; };
    float along = start;
    for (size_t i = 0; i < points.size(); i++) {
        if (i > 0)
            along += Distance(middle(i - 1), middle(i));
        for (size_t row = 0; row < rows; row++) {
            float across = float(row) / float(rows - 1);
            m_mesh->positions[Corner(i, row)] = Lerp(points[i].low, points[i].high, across);
            m_mesh->uvs[Corner(i, row)] = {along, across};
            m_mesh->colors[Corner(i, row)] = points[i].color;
        }
    }
    float length = tile > 0 ? tile : std::max(along - start, 1e-6f), first = tile > 0 ? 0 : start;
    for (Vec2& uv : m_mesh->uvs)
        uv.x = (uv.x - first) / length;
    Finish();
}

void Strip::Draw(DrawList& list, const Material& material, Vec3 center) const
{
    static std::vector<Vertex> vertices;
    vertices.clear();
    for (size_t i = 0; i < m_mesh->positions.size(); i++)
        vertices.push_back({m_mesh->positions[i], i < m_mesh->normals.size() ? m_mesh->normals[i] : Vec3(),
                            m_mesh->uvs[i], i < m_mesh->colors.size() ? m_mesh->colors[i] : Color32()});
    list.Add(vertices, m_mesh->triangles, material, center);
}

} // namespace engine
