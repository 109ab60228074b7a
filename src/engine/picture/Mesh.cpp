#include "engine/picture/Mesh.h"

#include "engine/content/Fields.h"

namespace engine {

FIELDS(Mesh)

void Mesh::RecalculateBounds()
{
    bounds = Bounds::Nothing();
    for (Vec3 position : positions)
        bounds.Add(position);
    if (positions.empty())
        bounds = {};
}

void Mesh::RecalculateNormals()
{
    normals.assign(positions.size(), {});
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        // Not normalised yet: larger triangles weigh more.
        Vec3 normal = Cross(positions[b] - positions[a], positions[c] - positions[a]);
        for (uint32_t corner : {a, b, c})
            normals[corner] += normal;
    }
    for (Vec3& normal : normals)
        normal = normal.Normalized();
}

void Mesh::Clear()
{
    positions.clear();
    normals.clear();
    uvs.clear();
    colors.clear();
    triangles.clear();
    bounds = {};
    MarkChanged();
}

std::unique_ptr<Mesh> Mesh::OwnCopy() const
{
    auto copy = std::make_unique<Mesh>();
    copy->positions = positions;
    copy->normals = normals;
    copy->uvs = uvs;
    copy->colors = colors;
    copy->triangles = triangles;
    copy->bounds = bounds;
    return copy;
}

} // namespace engine
