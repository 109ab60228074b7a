// A band of triangles along a line: ground, water, ropes, fences, walls of snow. Its mesh is written in place whenever
// the line moves, and goes with the strip.
//     m_strip.tile = 4;
//     m_strip.Write(points);
//     renderer.mesh = &m_strip.GetMesh();
#pragma once

#include "engine/picture/Mesh.h"

#include <memory>
#include <span>

namespace engine {

class DrawList;
class Material;

// Both edges of the band at one place of the line. Where the line runs to the right and `high` is above `low`, the
// viewer sees the front.
struct StripPoint {
    Vec3 low;
    Vec3 high;
    Color32 color;
};

class Strip {
public:
    Strip();

    // Length of the line on which the texture comes once; 0 stretches it from the first point to the last.
    float tile = 0;
    // Length that lies before the first point, for lines that go on at one end and are forgotten at the other.
    float start = 0;
    // Whether it takes light and shade.
    bool isLit = false;

    // `rows` corners from edge to edge, evenly spaced.
    void Write(std::span<const StripPoint> points, size_t rows = 2);

    // For shapes that Write can't make: room for the corners. The caller writes them one by one, then calls Finish.
    void Resize(size_t points, size_t rows);
    size_t Corner(size_t point, size_t row) const { return point * m_rows + row; }
    void Finish();

    Mesh& GetMesh() const { return *m_mesh; }
    // For this frame alone, as a line that turns to each camera needs it.
    void Draw(DrawList& list, const Material& material, Vec3 center) const;

private:
    // On the heap, as references may outlive it.
    std::unique_ptr<Mesh> m_mesh;
    size_t m_points = 0;
    size_t m_rows = 0;
};

} // namespace engine
