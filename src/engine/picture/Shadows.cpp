#include "engine/picture/Shadows.h"

#include "engine/object/Object.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Frustum.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Range.h"

namespace engine {

// How far towards the sun things may be whose shadows are seen.
constexpr float Reach = 80;

// Where the surfaces on which shadows are seen begin and end, along the camera's line of sight.
static FloatRange FindDepths(const Camera& camera)
{
    Vec3 eye = camera.GetTransform().WorldPosition();
    Vec3 forward = camera.GetTransform().WorldForward();
    Frustum frustum(camera.Projection() * camera.View());
    float nearest = Infinity, farthest = 0;
    for (const Renderer* renderer : Renderer::All()) {
        const Material* material = renderer->SharedMaterial();
        if (!material || !material->shader || !material->shader->CatchesShadows() ||
            !camera.layers.Contains(renderer->GetObject().Layer()))
            continue;
        Bounds box = renderer->GetBounds();
        if (!frustum.Sees(box))
            continue;
        float middle = Dot(box.Center() - eye, forward);
        Vec3 half = box.Size() / 2;
        float reach = half.x * std::abs(forward.x) + half.y * std::abs(forward.y) + half.z * std::abs(forward.z);
        nearest = std::min(nearest, middle - reach);
        farthest = std::max(farthest, middle + reach);
    }
    return {std::max(nearest, camera.nearPlane), std::min(farthest, Lighting::Values().shadowDistance)};
}

std::optional<Mat4> Shadows::FindView(const Camera& camera)
{
    FloatRange depths = FindDepths(camera);
    if (depths.min >= depths.max)
        return {};
    // The sun's picture is turned so that what is wide for the camera is wide there, too.
    Vec3 sun = Lighting::Values().sunDirection;
    Vec3 up = Cross(sun, camera.GetTransform().WorldRight());
    Mat4 toSun = Mat4::Pose({}, Quat::LookRotation(sun, up)).Inverse();
    Bounds area = Bounds::Nothing();
    for (float x : {0, 1})
        for (float y : {0, 1})
            for (float depth : {depths.min, depths.max})
                area.Add(toSun.Point(camera.ViewportToWorld({x, y, depth})));

    // Sizes in steps and places on whole pixels, or shadows would swim while the camera moves.
    auto fit = [](float& low, float& high, int pixels) {
        float size = std::exp2(std::ceil(std::log2(high - low) * 4) / 4);
        float pixel = size / float(pixels - 4);
        low = (std::floor(low / pixel) - 1) * pixel;
        high = low + pixel * float(pixels);
    };
    fit(area.min.x, area.max.x, Width);
    fit(area.min.y, area.max.y, Height);
    return Camera::Orthographic(area.min.x, area.max.x, area.min.y, area.max.y, area.min.z - Reach, area.max.z) * toSun;
}

} // namespace engine
