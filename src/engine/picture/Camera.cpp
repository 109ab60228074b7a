#include "engine/picture/Camera.h"

#include "engine/content/Fields.h"
#include "engine/object/Frame.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/Frustum.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Window.h"

namespace engine {

FIELDS(Camera, order, layers, fieldOfView, isOrthographic, size, leastWidth, uprightSize, nearPlane, farPlane, clear,
       clearColor, background, viewport, widestAspect, target, replacement, invertsCulling, drawsFog, onDemand)

namespace {

PerGame<std::vector<Camera*>> s_cameras;
DrawList s_list;
// This camera isn't drawn by itself. The next one draws its view too, only where its own leaves room.
PerGame<Ref<Camera>> s_behind;

bool DrawsOnScreen(const Camera& camera) { return !camera.onDemand && !camera.target; }

bool Covers(const Camera& camera, const Camera& other)
{
    Rect area = camera.PixelRect(), below = other.PixelRect();
    return area.x <= below.x && area.y <= below.y && area.x + area.width >= below.x + below.width &&
           area.Top() >= below.Top();
}

// What becomes of a camera's view on the screen: it is seen by itself, or behind what the next camera draws, or not at
// all.
enum class Fate { Seen, Behind, Covered };
Fate FindFate(size_t index)
{
    const auto& cameras = *s_cameras;
    const Camera& camera = *cameras[index];
    Fate fate = Fate::Seen;
    for (size_t i = index + 1; DrawsOnScreen(camera) && i < cameras.size(); i++) {
        const Camera& next = *cameras[i];
        if (!DrawsOnScreen(next) || !Covers(next, camera))
            continue;
        if (next.clear == Camera::Clear::Everything)
            return Fate::Covered;
        // What is drawn together belongs to the world, and may have fewer pixels than the screen. The interface never
        // does, for its letters: its camera is orthographic.
        if (camera.order < 0 && next.order >= 0 && next.clear == Camera::Clear::Depth && !next.background &&
            !next.isOrthographic)
            fate = Fate::Behind;
        break;
    }
    return fate;
}

void RenderAll()
{
    if (!Screen::IsDrawn())
        return;
    bool isSeen = IsFrameSeen();
    if (isSeen)
        Graphics::BeginFrame();
    // By index: callbacks may switch cameras on and off. Textures are drawn also in a frame that nobody sees, as they
    // may be asked for later.
    for (size_t i = 0; i < s_cameras->size(); i++) {
        Camera* camera = (*s_cameras)[i];
        if (camera->onDemand || (!isSeen && !camera->target))
            continue;
        Fate fate = FindFate(i);
        if (fate == Fate::Behind)
            s_behind = camera;
        else if (fate == Fate::Seen)
            camera->Render();
    }
    Graphics::EndFrame(isSeen);
}

const FrameJoin s_draw{Stage::Draw, 0, RenderAll};

} // namespace

const std::vector<Camera*>& Camera::All() { return *s_cameras; }

void Camera::OnEnabled()
{
    auto& cameras = *s_cameras;
    auto after = std::find_if(cameras.begin(), cameras.end(), [this](Camera* other) { return other->order > order; });
    cameras.insert(after, this);
}

void Camera::OnDisabled() { std::erase(*s_cameras, this); }

Rect Camera::PixelRect() const
{
    float width = target ? float(target->Width()) : float(Screen::Width());
    float height = target ? float(target->Height()) : float(Screen::Height());
    Rect rect{viewport.x * width, viewport.y * height, viewport.width * width, viewport.height * height};
    if (widestAspect > 0 && rect.width > rect.height * widestAspect) {
        float narrower = rect.height * widestAspect;
        rect.x += (rect.width - narrower) / 2;
        rect.width = narrower;
    }
    return rect;
}

float Camera::Aspect() const
{
    Rect rect = PixelRect();
    return rect.height > 0 ? rect.width / rect.height : 1;
}

float Camera::HalfHeight() const
{
    Vec2 least = Aspect() < 1 && uprightSize != Vec2() ? uprightSize : Vec2{leastWidth, size};
    return std::max(least.y, least.x / Aspect());
}

Mat4 Camera::View() const
{
    const Transform& transform = GetTransform();
    return Mat4::Pose(transform.WorldPosition(), transform.WorldRotation()).Inverse();
}

Mat4 Camera::Projection() const
{
    if (m_projection)
        return *m_projection;
    if (isOrthographic) {
        float height = HalfHeight(), width = height * Aspect();
        return Orthographic(-width, width, -height, height, nearPlane, farPlane);
    }
    return Perspective(fieldOfView, Aspect(), nearPlane, farPlane);
}

Mat4 Camera::Perspective(float fieldOfView, float aspect, float near, float far)
{
    float top = near * std::tan(fieldOfView / 2 * DegToRad);
    return OffCenter(-top * aspect, top * aspect, -top, top, near, far);
}

Mat4 Camera::OffCenter(float left, float right, float bottom, float top, float near, float far)
{
    Mat4 m{{}};
    m.At(0, 0) = 2 * near / (right - left);
    m.At(1, 1) = 2 * near / (top - bottom);
    m.At(0, 2) = -(right + left) / (right - left);
    m.At(1, 2) = -(top + bottom) / (top - bottom);
    m.At(2, 2) = (far + near) / (far - near);
    m.At(2, 3) = -2 * far * near / (far - near);
    m.At(3, 2) = 1;
    return m;
}

Mat4 Camera::Orthographic(float left, float right, float bottom, float top, float near, float far)
{
    Mat4 m;
    m.At(0, 0) = 2 / (right - left);
    m.At(1, 1) = 2 / (top - bottom);
    m.At(2, 2) = 2 / (far - near);
    m.At(0, 3) = -(right + left) / (right - left);
    m.At(1, 3) = -(top + bottom) / (top - bottom);
    m.At(2, 3) = -(far + near) / (far - near);
    return m;
}

Vec3 Camera::WorldToViewport(Vec3 world) const
{
    Vec3 seen = View().Point(world);
    Vec3 onScreen = Projection().Project(seen);
    return {onScreen.x / 2 + 0.5f, onScreen.y / 2 + 0.5f, seen.z};
}

Vec3 Camera::ViewportToWorld(Vec3 place) const
{
    // A projection measures depth in its own way. So the distance is projected first, and comes back with the place.
    Mat4 projection = Projection();
    Mat4 back = projection.Inverse();
    float depth = projection.Project({0, 0, place.z}).z;
    Vec3 seen = back.Project({place.x * 2 - 1, place.y * 2 - 1, depth});
    return View().Inverse().Point(seen);
}

Vec3 Camera::WorldToScreen(Vec3 world) const
{
    Rect rect = PixelRect();
    Vec3 place = WorldToViewport(world);
    return {rect.x + place.x * rect.width, rect.y + place.y * rect.height, place.z};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const
{
    Rect rect = PixelRect();
    return ViewportToWorld({(screen.x - rect.x) / rect.width, (screen.y - rect.y) / rect.height, screen.z});
}

void Camera::Collect(DrawList& list) const { Gather(list, Projection() * View(), false); }
void Camera::CollectShadows(DrawList& list, const Mat4& sunView) const { Gather(list, sunView, true); }

void Camera::Gather(DrawList& list, const Mat4& viewProjection, bool onlyShadows) const
{
    const Transform& transform = GetTransform();
    list.Clear(transform.WorldPosition(), transform.WorldForward());
    Frustum frustum(viewProjection);
    for (const Renderer* renderer : Renderer::All()) {
        const Material* material = renderer->SharedMaterial();
        if (layers.Contains(renderer->GetObject().Layer()) &&
            (!onlyShadows || (material && material->writesDepth && material->ThrowsShadows())) &&
            frustum.Sees(renderer->GetBounds()))
            renderer->Draw(list, *this);
    }
    Graphics::AddFrameMeshes(list, layers, frustum, onlyShadows);
    list.Sort();
}

void Camera::Render()
{
    if (!Screen::IsDrawn())
        return;
    Ref<Camera> behind = target ? nullptr : std::exchange(*s_behind, nullptr);
    if (behind)
        behind->BeforeRender.Raise(*behind);
    BeforeRender.Raise(*this);
    Collect(s_list);
    Graphics::Draw(*this, s_list, behind);
    AfterRender.Raise(*this);
    if (behind)
        behind->AfterRender.Raise(*behind);
}

} // namespace engine
