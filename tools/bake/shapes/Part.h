// One part of a shape, as its recipe describes it. content/shapes/README.md shows how recipes are written.
#pragma once

#include "engine/content/Fields.h"
#include "engine/picture/Mesh.h"

namespace engine {

enum class Axis { None, X, Y, Z };

struct ShapePart {
    RECORD(ShapePart)

    // Where it is within what holds it.
    Vec3 position;
    Vec3 rotation;
    Vec3 scale{1, 1, 1};

    // Which of these count depends on the kind.
    Vec3 size{1, 1, 1};
    float round = 0;
    float radius = 0.5f;
    float topRadius = 0;
    float height = 1;
    int sides = 8;
    int rings = 4;
    float depth = 1;
    std::vector<Vec2> outline;
    std::vector<Vec3> path;
    std::vector<float> radii;

    // What is done to it afterwards, in this order.
    float taper = 1;
    float twist = 0;
    float bend = 0;
    float jitter = 0;
    int seed = 1;
    Axis mirror = Axis::None;
    int repeat = 1;
    Vec3 step;
    Vec3 stepRotation;
    float stepScale = 1;

    Color color;
    std::optional<Color> topColor;
    // Multiplies the colour of what looks to the right, away from the low sun: gives far things two clear sides.
    Color shade;
    // Snow lies where the surface looks up more than this; 1 is none.
    float snow = 1;
    Color snowColor = Color::Hex(0xf4f8ff);
    bool smooth = false;
    // Shines by itself.
    bool unlit = false;
};

// Triangles that are still to be coloured and shaded.
struct Soup {
    std::vector<Vec3> corners; // three for each triangle
    void Add(Vec3 a, Vec3 b, Vec3 c) { corners.insert(corners.end(), {a, b, c}); }
    void AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d)
    {
        Add(a, b, c);
        Add(a, c, d);
    }
};

// Null for a kind that doesn't exist.
using MakeSoup = Soup (*)(const ShapePart& part);
MakeSoup FindKind(std::string_view kind);

} // namespace engine
