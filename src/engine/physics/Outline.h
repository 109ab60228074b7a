// Outlines cut into the triangles that physics can hold.
#pragma once

#include <box2d/box2d.h>
#include <vector>

namespace engine {

// The area within an outline that doesn't cross itself, turned either way.
std::vector<b2PolygonShape> Triangles(std::vector<b2Vec2> outline);

} // namespace engine
