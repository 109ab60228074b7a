// For scenery that is always as wide as the view.
#pragma once

#include "core/Common.h"
#include "engine/picture/Strip.h"

namespace engine {
class Material;
class MeshRenderer;
} // namespace engine

namespace vantrel {

// How far the widest view reaches to both sides of the camera at some depth.
struct ViewWidth {
    int left = 0;
    int right = 0;

    // True when it isn't what it was: at first, and when the window has another shape.
    bool Measure(float depth);
    float Whole() const { return float(left + right); }
};

// A flat quad as wide as the view at its near edge and at its far one.
struct ViewPlane {
    // Matches shift the picture to the side, to make room for their dares.
    static constexpr float Margin = 1.3f;

    ViewWidth near;
    ViewWidth far;
    Strip mesh;

    // Makes the quad anew when the window has another shape: then true.
    bool Fit(float nearDepth, float farDepth, float height);
};

// Draws a mesh that its owner keeps, on an object of that name below it.
MeshRenderer& ShowMesh(const Component& owner, std::string_view name, Mesh& mesh, Material* material);

} // namespace vantrel
