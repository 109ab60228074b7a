// What one camera draws, sorted so that the graphics card has little to change. It needs no window.
#pragma once

#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"

#include <span>

namespace engine {

struct Vertex {
    Vec3 position;
    // Length 0 for surfaces without light and shade.
    Vec3 normal;
    Vec2 uv;
    Color32 color;
};

class DrawList {
public:
    struct Instance {
        // The upper three rows of the matrix.
        Vec4 rows[3];
        Vec4 color;
    };
    struct Item {
        uint64_t key;
        const Material* material;
        // Null for triangles of this frame alone, whose indices these are in Indices().
        const Mesh* mesh;
        uint32_t firstIndex;
        uint32_t indexCount;
        uint32_t instance;
        // Its scale turns it inside out.
        bool isMirrored;
        // Only within this part of the screen, in pixels. No width: everywhere.
        Rect clip;
        // Hidden by what is in front of it, whatever its material says.
        bool isInWorld = false;
        // Blends with what is behind it, whatever its material says.
        bool isFaded = false;
    };

    void Clear(Vec3 cameraPosition, Vec3 cameraForward);

    void Add(const Mesh& mesh, const Mat4& matrix, const Material& material, const Color& color = {});
    // Triangles for this frame alone, already in the world. `center` tells how far they are. Those of the interface
    // name the queue themselves instead.
    void Add(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material,
             Vec3 center);
    void Add(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material, int queue,
             const Rect& clip);
    // Widgets that stand in the world.
    void AddInWorld(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material,
                    Vec3 center, const Rect& clip);
    // Panels cut off and fade the models between their widgets, too: those in the queues right before and after this.
    void FrameModels(int queue, const Rect& clip, float alpha);

    void Sort();
    std::span<const Item> Items() const { return m_items; }
    std::span<const Instance> Instances() const { return m_instances; }
    std::span<const Vertex> Vertices() const { return m_vertices; }
    std::span<const uint32_t> Indices() const { return m_indices; }

private:
    uint64_t KeyAt(const Material& material, Vec3 center, uint64_t meshId) const;
    uint64_t KeyOfDistance(Vec3 center) const;
    uint32_t AddInstance(const Mat4& matrix, const Color& color);
    void AddTriangles(std::span<const Vertex> vertices, std::span<const uint32_t> indices, const Material& material,
                      uint64_t key, const Rect& clip);

    struct Frame {
        int queue;
        Rect clip;
        float alpha;
    };
    void CutAndFade(Item& item, const Frame& frame);

    std::vector<Frame> m_frames;
    Vec3 m_cameraPosition;
    Vec3 m_cameraForward;
    std::vector<Item> m_items;
    std::vector<Instance> m_instances;
    std::vector<Vertex> m_vertices;
    std::vector<uint32_t> m_indices;
};

} // namespace engine
