// What a part of the screen, or a texture, shows of the world. Also without a window a camera has a shape and converts
// between the world and the screen: much of the game sizes the world by it.
#pragma once

#include "engine/content/Layers.h"
#include "engine/object/Component.h"
#include "engine/picture/Material.h"

namespace engine {

class DrawList;

class Camera : public Component {
    COMPONENT(Camera, Component)
public:
    enum class Clear { Everything, Depth, Nothing };

    // Lower ones draw first; those below 0 stay behind all that the next one draws.
    int order = 0;
    LayerMask layers = LayerMask::Everything();
    // Degrees from the lower edge to the upper one.
    float fieldOfView = 40;
    bool isOrthographic = false;
    // Half the height of what it shows, when orthographic.
    float size = 10;
    // Half the width that it shows at least, when orthographic: narrow windows then see more above and below.
    float leastWidth = 0;
    // In place of the two above, in windows that are higher than wide: half the width and height that it shows at
    // least. With 0 0 these are like others.
    Vec2 uprightSize;
    float nearPlane = 0.3f;
    float farPlane = 1000;
    Clear clear = Clear::Everything;
    Color clearColor = Color::Hex(0x2b4a86);
    // Drawn behind everything, across the whole of it.
    Ref<Material> background;
    // Parts of the screen, 0..1, from the lower left.
    Rect viewport{0, 0, 1, 1};
    // Wider screens get bars at the sides. 0 takes any shape.
    float widestAspect = 0;
    Ref<Texture> target;
    // Draws everything with this instead of its own.
    Ref<Material> replacement;
    // For mirrored projections, which turn triangles around.
    bool invertsCulling = false;
    bool drawsFog = true;
    // Draws only when Render is called.
    bool onDemand = false;

    Event<Camera&> BeforeRender;
    Event<Camera&> AfterRender;

    float Aspect() const;
    // Half the height of what an orthographic camera shows.
    float HalfHeight() const;
    // The part of the picture that it draws, in pixels.
    Rect PixelRect() const;

    // View space has x to the right, y up and z away from the viewer.
    Mat4 View() const;
    Mat4 Projection() const;
    void SetProjection(const Mat4& projection) { m_projection = projection; }
    void ResetProjection() { m_projection.reset(); }
    static Mat4 Perspective(float fieldOfView, float aspect, float near, float far);
    // The edges are those of a window on the near plane, through which the camera looks.
    static Mat4 OffCenter(float left, float right, float bottom, float top, float near, float far);
    static Mat4 Orthographic(float left, float right, float bottom, float top, float near, float far);

    // 0..1 within what it shows, z the distance along its line of sight.
    Vec3 WorldToViewport(Vec3 world) const;
    Vec3 ViewportToWorld(Vec3 viewport) const;
    // Pixels from the lower left of the window.
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 ScreenToWorld(Vec3 screen) const;

    // Now, whether it is enabled or not.
    void Render();

    // What it would draw.
    void Collect(DrawList& list) const;
    // What throws shadows into what it draws.
    void CollectShadows(DrawList& list, const Mat4& sunView) const;

    static const std::vector<Camera*>& All();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Gather(DrawList& list, const Mat4& viewProjection, bool onlyShadows) const;

    std::optional<Mat4> m_projection;
};

} // namespace engine
