// Triangles that can be drawn: baked from a recipe, or written at run time and rewritten in place.
#pragma once

#include "engine/object/Asset.h"
#include "engine/system/Maths.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// Colours of vertices: one byte for each part, red first.
struct Color32 {
    uint8_t r = 255;
    uint8_t g = 255;
    uint8_t b = 255;
    uint8_t a = 255;

    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    constexpr Color32(const Color& c) : r(Part(c.r)), g(Part(c.g)), b(Part(c.b)), a(Part(c.a)) {}

private:
    static constexpr uint8_t Part(float value) { return uint8_t(Clamp01(value) * 255 + 0.5f); }
};

class Mesh : public Asset {
    ASSET(Mesh, Asset)
public:
    std::vector<Vec3> positions;
    // Each of these is empty or as long as the positions.
    std::vector<Vec3> normals;
    std::vector<Vec2> uvs;
    std::vector<Color32> colors;
    // Three for each triangle, clockwise as seen by the viewer.
    std::vector<uint32_t> triangles;
    Bounds bounds;

    // After any change: what the graphics card holds is written anew before the next drawing.
    void MarkChanged() { m_version++; }
    uint32_t Version() const { return m_version; }
    void RecalculateBounds();
    // Smooth over shared vertices.
    void RecalculateNormals();
    void Clear();
    // For a component that changes it. The copy goes with the component.
    std::unique_ptr<Mesh> OwnCopy() const;

private:
    uint32_t m_version = 1;
};

} // namespace engine
