// Questions to the world of bodies and colliders, and what holds for all of it.
#pragma once

#include "engine/content/Layers.h"
#include "engine/system/Maths.h"

#include <span>

namespace engine {

class Body2D;
class Collider2D;

struct RayHit2D {
    // Where the surface was met.
    Vec2 point;
    // Out of the surface, towards where the ray came from.
    Vec2 normal;
    // The middle of the circle at that moment; the point itself for rays.
    Vec2 centroid;
    float distance = 0;
    // The same as a share of the whole length, 0..1.
    float fraction = 0;
    Collider2D* collider = nullptr;
    Body2D* body = nullptr;
};

// Only colliders whose object has such a z in the world.
struct DepthRange {
    float min = -Infinity;
    float max = Infinity;
};

struct Physics2D {
    // Every layer but the third in content/layers, "Unseen".
    static LayerMask DefaultLayers();

    // All of these fill what the caller brings, the nearest hit first, each collider once, and return how many there
    // are. Triggers are among them.
    static int RayCast(Vec2 origin, Vec2 direction, float distance, LayerMask layers, std::span<RayHit2D> hits,
                       DepthRange depths = {});
    static int CircleCast(Vec2 origin, float radius, Vec2 direction, float distance, LayerMask layers,
                          std::span<RayHit2D> hits, DepthRange depths = {});
    static int OverlapCircle(Vec2 center, float radius, LayerMask layers, std::span<Collider2D*> colliders,
                             DepthRange depths = {});

    static Vec2 Gravity();
    static void SetGravity(Vec2 gravity);
};

} // namespace engine
