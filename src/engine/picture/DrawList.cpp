#include "engine/picture/DrawList.h"

#include <bit>

namespace engine {

void DrawList::Clear(Vec3 cameraPosition, Vec3 cameraForward)
{
    m_cameraPosition = cameraPosition;
    m_cameraForward = cameraForward;
    m_items.clear();
    m_frames.clear();
    m_instances.clear();
    m_vertices.clear();
    m_indices.clear();
}

static uint64_t KeyOfQueue(int queue) { return uint64_t(Clamp(queue, 0, 0xffff)) << 48; }

uint64_t DrawList::KeyOfDistance(Vec3 center) const
{
    float distance = Dot(center - m_cameraPosition, m_cameraForward);
    // Positive floats sort like their bits.
    uint32_t far = std::bit_cast<uint32_t>(std::max(distance, 0.0f) + 1);
    return uint64_t(~far) << 16;
}

// The queue comes first; then what saves changes, or for transparent things the distance, the farthest first.
uint64_t DrawList::KeyAt(const Material& material, Vec3 center, uint64_t meshId) const
{
    uint64_t queue = KeyOfQueue(material.queue);
    if (!material.IsSorted())
        return queue | (material.Id() & 0xffffff) << 24 | (meshId & 0xffffff);
    return queue | KeyOfDistance(center);
}

uint32_t DrawList::AddInstance(const Mat4& matrix, const Color& color)
{
    Instance instance;
    for (int row = 0; row < 3; row++)
        instance.rows[row] = {matrix.At(row, 0), matrix.At(row, 1), matrix.At(row, 2), matrix.At(row, 3)};
    instance.color = {color.r, color.g, color.b, Clamp01(color.a)};
    m_instances.push_back(instance);
    return uint32_t(m_instances.size() - 1);
}

void DrawList::Add(const Mesh& mesh, const Mat4& matrix, const Material& material, const Color& color)
{
    if (mesh.triangles.empty())
        return;
    uint64_t key = KeyAt(material, matrix.Point(mesh.bounds.Center()), mesh.Id());
    bool isMirrored = Dot(Cross(matrix.Column(0), matrix.Column(1)), matrix.Column(2)) < 0;
    m_items.push_back(
        {key, &material, &mesh, 0, uint32_t(mesh.triangles.size()), AddInstance(matrix, color), isMirrored, {}});
}

void DrawList::AddTriangles(std::span<const Vertex> vertices, std::span<const uint32_t> indices,
                            const Material& material, uint64_t key, const Rect& clip)
{
    if (indices.empty())
        return;
    auto firstVertex = uint32_t(m_vertices.size());
    auto firstIndex = uint32_t(m_indices.size());
    m_vertices.insert(m_vertices.end(), vertices.begin(), vertices.end());
    for (uint32_t index : indices)
        m_indices.push_back(firstVertex + index);
    m_items.push_back({key, &material, nullptr, firstIndex, uint32_t(indices.size()), 0, false, clip});
}

void DrawList::Add(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material,
                   Vec3 center)
{
    AddTriangles(vertices, indices, material, KeyAt(material, center, 0), {});
}

void DrawList::Add(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material,
                   int queue, const Rect& clip)
{
    AddTriangles(vertices, indices, material, KeyOfQueue(queue), clip);
}

void DrawList::AddInWorld(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material,
                          Vec3 center, const Rect& clip)
{
    if (indices.empty())
        return;
    AddTriangles(vertices, indices, material, KeyOfQueue(Material::TransparentQueue) | KeyOfDistance(center), clip);
    m_items.back().isInWorld = true;
}

void DrawList::FrameModels(int queue, const Rect& clip, float alpha)
{
    if (clip.width > 0 || alpha < 1)
        m_frames.push_back({queue, clip, alpha});
}

void DrawList::CutAndFade(Item& item, const Frame& frame)
{
    item.clip = frame.clip;
    if (frame.alpha >= 1)
        return;
    item.isFaded = true;
    if (item.mesh) {
        m_instances[item.instance].color.w *= frame.alpha;
        return;
    }
    auto first = m_indices.begin() + item.firstIndex;
    auto [low, high] = std::minmax_element(first, first + item.indexCount);
    for (uint32_t vertex = *low; vertex <= *high; vertex++)
        m_vertices[vertex].color.a = uint8_t(float(m_vertices[vertex].color.a) * frame.alpha);
}

void DrawList::Sort()
{
    // This many numbers on either side of what a panel draws itself belong to models between its widgets.
    constexpr int reach = 4;
    for (Item& item : m_items) {
        int queue = int(item.key >> 48);
        for (const Frame& frame : m_frames)
            if (queue != frame.queue && std::abs(queue - frame.queue) <= reach)
                CutAndFade(item, frame);
    }
    // Equal keys stay in the order in which they came, which their place in the list of instances and indices tells.
    std::sort(m_items.begin(), m_items.end(), [](const Item& a, const Item& b) {
        if (a.key != b.key)
            return a.key < b.key;
        return a.firstIndex != b.firstIndex ? a.firstIndex < b.firstIndex : a.instance < b.instance;
    });
}

} // namespace engine
