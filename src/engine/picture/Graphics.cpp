#include "engine/picture/Graphics.h"

#include "engine/content/Content.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Frustum.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Shading.h"
#include "engine/picture/Shadows.h"
#include "engine/picture/Window.h"
#include "engine/system/Time.h"

#include <epoxy/gl.h>

namespace engine {

namespace {

// What is in the sun's way, and a second picture that shows the same at half the height, a quarter and so on.
PerGame<Ref<Texture>> s_shadows;
PerGame<Ref<Texture>> s_lowShadows;

unsigned s_vertexArray, s_frameVertices, s_frameIndices, s_instances;

// Mesh and material may both be destroyed before the frame is drawn.
struct FrameMesh {
    Ref<const Mesh> mesh;
    Mat4 matrix;
    Ref<const Material> material;
    int layer;
    Color color;
};
PerGame<std::vector<FrameMesh>> s_frameMeshes;

void SetVertexLayout(bool perInstance)
{
    auto set = [](int place, int count, GLenum type, bool normalized, size_t offset) {
        glEnableVertexAttribArray(GLuint(place));
        glVertexAttribPointer(GLuint(place), count, type, normalized, sizeof(Vertex),
                              reinterpret_cast<const void*>(offset));
    };
    set(Shading::Position, 3, GL_FLOAT, false, offsetof(Vertex, position));
    set(Shading::Normal, 3, GL_FLOAT, false, offsetof(Vertex, normal));
    set(Shading::Uv, 2, GL_FLOAT, false, offsetof(Vertex, uv));
    set(Shading::Color_, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
    for (int i = Shading::Row0; i <= Shading::Tint; i++)
        perInstance ? glEnableVertexAttribArray(GLuint(i)) : glDisableVertexAttribArray(GLuint(i));
}

void SetStill()
{
    glVertexAttrib4f(Shading::Row0, 1, 0, 0, 0);
    glVertexAttrib4f(Shading::Row1, 0, 1, 0, 0);
    glVertexAttrib4f(Shading::Row2, 0, 0, 1, 0);
    glVertexAttrib4f(Shading::Tint, 1, 1, 1, 1);
}

} // namespace

struct Graphics::MeshBuffers {
    ~MeshBuffers()
    {
        if (vertices && Screen::IsDrawn()) {
            glDeleteBuffers(1, &vertices);
            glDeleteBuffers(1, &indices);
        }
    }
    unsigned vertices = 0;
    unsigned indices = 0;
    uint32_t version = 0;
    uint64_t lastFrame = 0;
};

// By the mesh's id, which is never used again.
static std::unordered_map<uint64_t, Graphics::MeshBuffers>* s_meshes;

void Graphics::Begin()
{
    s_meshes = new std::unordered_map<uint64_t, MeshBuffers>;
    glGenVertexArrays(1, &s_vertexArray);
    glBindVertexArray(s_vertexArray);
    glGenBuffers(1, &s_frameVertices);
    glGenBuffers(1, &s_frameIndices);
    glGenBuffers(1, &s_instances);
}

void Graphics::End() { delete std::exchange(s_meshes, nullptr); }

const Graphics::MeshBuffers& Graphics::BuffersOf(const Mesh& mesh)
{
    MeshBuffers& buffers = (*s_meshes)[mesh.Id()];
    buffers.lastFrame = Time::FrameCount();
    if (!buffers.vertices) {
        glGenBuffers(1, &buffers.vertices);
        glGenBuffers(1, &buffers.indices);
    }
    glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
    if (buffers.version == mesh.Version())
        return buffers;
    buffers.version = mesh.Version();
    static std::vector<Vertex> vertices;
    vertices.resize(mesh.positions.size());
    for (size_t i = 0; i < vertices.size(); i++)
        vertices[i] = {mesh.positions[i], i < mesh.normals.size() ? mesh.normals[i] : Vec3(),
                       i < mesh.uvs.size() ? mesh.uvs[i] : Vec2(), i < mesh.colors.size() ? mesh.colors[i] : Color32()};
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(), GL_DYNAMIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(mesh.triangles.size() * sizeof(uint32_t)), mesh.triangles.data(),
                 GL_DYNAMIC_DRAW);
    return buffers;
}

void Graphics::DrawBackground(const Camera& camera)
{
    const Material* background = camera.background;
    if (!background || !Shading::Use(*background, {camera, Mat4(), {}, nullptr, {}}))
        return;
    // One triangle that covers it all; the places on the screen come as texture coordinates.
    const Vertex corners[] = {
        {{-1, -1, 0.9999f}, {}, {0, 0}, {}}, {{-1, 3, 0.9999f}, {}, {0, 2}, {}}, {{3, -1, 0.9999f}, {}, {2, 0}, {}}};
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    glBindBuffer(GL_ARRAY_BUFFER, s_frameVertices);
    glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STREAM_DRAW);
    SetVertexLayout(false);
    SetStill();
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

static void ClipTo(const Rect& r) { glScissor(int(r.x), int(r.y), int(std::ceil(r.width)), int(std::ceil(r.height))); }

static void BeginArea(const Rect& area, Camera::Clear clear, const Color& color)
{
    glViewport(int(area.x), int(area.y), int(area.width), int(area.height));
    glEnable(GL_SCISSOR_TEST);
    ClipTo(area);
    if (clear == Camera::Clear::Nothing)
        return;
    glClearColor(color.r, color.g, color.b, color.a);
    glDepthMask(true);
    glClear(clear == Camera::Clear::Everything ? GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT : GL_DEPTH_BUFFER_BIT);
}

std::optional<SunShadows> Graphics::DrawShadows(const Camera& camera)
{
    if (camera.replacement || Lighting::Values().shadowStrength <= 0)
        return {};
    std::optional<Mat4> sunView = Shadows::FindView(camera);
    if (!sunView)
        return {};
    static DrawList s_list;
    camera.CollectShadows(s_list, *sunView);
    if (!*s_shadows) {
        *s_shadows = &Texture::MakeTarget(Shadows::Width, Shadows::Height, EdgeSamples());
        *s_lowShadows = &Texture::MakeTarget(Shadows::Width, Shadows::Height, 0);
    }
    (*s_shadows)->BindAsTarget();
    DrawPass pass{
        camera, *sunView, {}, Content::Load<Material>("materials/Shadow"), {0, 0, Shadows::Width, Shadows::Height}};
    BeginArea(pass.area, Camera::Clear::Everything, {0, 0, 0, 0});
    DrawItems(s_list, s_list.Items(), pass);
    (*s_shadows)->FinishTarget();
    (*s_shadows)->ShrinkInto(**s_lowShadows);
    return SunShadows{*sunView, **s_lowShadows};
}

static Rect Scaled(const Rect& r, float scale) { return {r.x * scale, r.y * scale, r.width * scale, r.height * scale}; }

// Whether the item hides what lies behind it, so that this can be drawn later. Models between widgets keep their place
// in the order.
static bool IsSolid(const DrawList::Item& item)
{
    const Material& material = *item.material;
    return material.blend == Blend::None && material.testsDepth && material.writesDepth && !item.isFaded &&
           !item.isInWorld && int(item.key >> 48) <= Material::InterfaceQueue;
}

// The range of depth is shared out. The nearest part belongs to the world itself, the next to what is drawn before all
// that is solid, and the farthest to what another camera sees behind both.
constexpr float WorldDepth = 0.9f;
constexpr float PaintedDepth = 0.95f;

void Graphics::Draw(const Camera& camera, const DrawList& list, const Camera* behind)
{
    std::optional<SunShadows> shadows = DrawShadows(camera);
    float scale = 1;
    if (camera.target)
        camera.target->BindAsTarget();
    else if (behind)
        scale = BindWorld();
    else
        BindScreen();
    DrawPass pass{
        camera, camera.Projection() * camera.View(), shadows, camera.replacement, Scaled(camera.PixelRect(), scale),
        scale};
    auto items = list.Items();
    if (behind) {
        BeginArea(pass.area, behind->clear, behind->clearColor);
        auto first = std::find_if(items.begin(), items.end(), IsSolid);
        auto end = std::find_if_not(first, items.end(), IsSolid);
        if (std::any_of(items.begin(), first, [](const auto& item) { return item.material->writesDepth; }))
            first = end = items.begin();
        glDepthRangef(0, WorldDepth);
        DrawItems(list, {first, end}, pass);
        glDepthRangef(PaintedDepth, 1);
        DrawBehind(*behind, pass);
        pass.number = ++DrawPass::s_passes;
        glDepthRangef(WorldDepth, PaintedDepth);
        DrawItems(list, {items.begin(), first}, pass);
        glDepthRangef(0, WorldDepth);
        DrawItems(list, {end, items.end()}, pass);
        glDepthRangef(0, 1);
    } else {
        BeginArea(pass.area, camera.clear, camera.clearColor);
        DrawBackground(camera);
        DrawItems(list, items, pass);
    }
    glDisable(GL_SCISSOR_TEST);
    if (camera.target)
        camera.target->FinishTarget();
    else if (behind)
        FinishWorld();
}

void Graphics::DrawBehind(const Camera& camera, const DrawPass& front)
{
    static DrawList s_list;
    camera.Collect(s_list);
    DrawBackground(camera);
    DrawItems(s_list, s_list.Items(),
              {camera, camera.Projection() * camera.View(), {}, camera.replacement, front.area, front.scale});
}

template <typename T>
static void Upload(GLenum kind, unsigned buffer, std::span<const T> data)
{
    glBindBuffer(kind, buffer);
    glBufferData(kind, GLsizeiptr(data.size_bytes()), data.data(), GL_STREAM_DRAW);
}

static void HideSides(Cull sides, bool areInverted)
{
    // Shaders may ask which side they draw, also where both are seen.
    glFrontFace(areInverted ? GL_CCW : GL_CW);
    if (sides == Cull::None) {
        glDisable(GL_CULL_FACE);
        return;
    }
    glEnable(GL_CULL_FACE);
    glCullFace(sides == Cull::Back ? GL_BACK : GL_FRONT);
}

// What was built for this frame alone.
static void DrawTriangles(const DrawList::Item& item)
{
    glBindBuffer(GL_ARRAY_BUFFER, s_frameVertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, s_frameIndices);
    SetVertexLayout(false);
    SetStill();
    glDrawElements(GL_TRIANGLES, GLsizei(item.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(size_t(item.firstIndex) * sizeof(uint32_t)));
}

// Draws the mesh whose buffers are bound once for each of these instances.
static void DrawInstances(const DrawList::Item& item, size_t first, size_t count)
{
    SetVertexLayout(true);
    glBindBuffer(GL_ARRAY_BUFFER, s_instances);
    for (int row = Shading::Row0; row <= Shading::Tint; row++) {
        size_t offset = first * sizeof(DrawList::Instance) + size_t(row - Shading::Row0) * sizeof(Vec4);
        glVertexAttribPointer(GLuint(row), 4, GL_FLOAT, false, sizeof(DrawList::Instance),
                              reinterpret_cast<const void*>(offset));
        glVertexAttribDivisor(GLuint(row), 1);
    }
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(item.indexCount), GL_UNSIGNED_INT, nullptr, GLsizei(count));
}

// The same mesh again and again is one call.
static size_t EndOfRun(std::span<const DrawList::Item> items, size_t first)
{
    const DrawList::Item& item = items[first];
    auto isAlike = [&](const DrawList::Item& other) {
        return other.mesh == item.mesh && other.material == item.material && other.isMirrored == item.isMirrored;
    };
    size_t end = first + 1;
    while (item.mesh && end < items.size() && isAlike(items[end]))
        end++;
    return end;
}

// In the order of the sorted items, so that what is drawn by one call lies together.
static void UploadInstances(const DrawList& list, std::span<const DrawList::Item> items)
{
    static std::vector<DrawList::Instance> instances;
    instances.clear();
    for (const DrawList::Item& item : items)
        if (item.mesh)
            instances.push_back(list.Instances()[item.instance]);
    Upload(GL_ARRAY_BUFFER, s_instances, std::span<const DrawList::Instance>(instances));
}

static void ForgetDepth(const Material& next)
{
    glDepthMask(true);
    glClear(GL_DEPTH_BUFFER_BIT);
    glDepthMask(next.writesDepth);
}

void Graphics::DrawItems(const DrawList& list, std::span<const DrawList::Item> items, const DrawPass& pass)
{
    if (items.empty())
        return;
    Upload(GL_ARRAY_BUFFER, s_frameVertices, list.Vertices());
    Upload(GL_ELEMENT_ARRAY_BUFFER, s_frameIndices, list.Indices());
    UploadInstances(list, items);

    const Material* used = nullptr;
    bool isUsable = false, isClipped = false;
    int modelQueue = 0;
    size_t nextInstance = 0;
    for (size_t i = 0, end; i < items.size(); i = end) {
        const DrawList::Item& item = items[i];
        end = EndOfRun(items, i);
        size_t instance = nextInstance;
        nextInstance += item.mesh ? end - i : 0;
        const Material& material = pass.replacement ? *pass.replacement : *item.material;
        if (std::exchange(used, &material) != &material)
            isUsable = Shading::Use(material, pass);
        bool hasClip = item.clip.width > 0;
        if (std::exchange(isClipped, hasClip) || hasClip)
            ClipTo(hasClip ? Scaled(item.clip, pass.scale) : pass.area);
        // Models between widgets are in front of all that was drawn before, however deep that was.
        int queue = int(item.key >> 48);
        if (item.mesh && queue > Material::InterfaceQueue && std::exchange(modelQueue, queue) != queue)
            ForgetDepth(material);
        if (!isUsable)
            continue;
        HideSides(material.cull, item.isMirrored != pass.camera.invertsCulling);
        if (item.isInWorld)
            glEnable(GL_DEPTH_TEST);
        if (item.isFaded && material.blend == Blend::None)
            Shading::SetBlend(Blend::Alpha);
        // Depth test and blending were changed for this item alone: the next one sets its material anew.
        if (item.isInWorld || item.isFaded)
            used = nullptr;
        if (item.mesh) {
            BuffersOf(*item.mesh);
            DrawInstances(item, instance, end - i);
        } else {
            DrawTriangles(item);
        }
    }
}

void Graphics::KeepForFrame(const Mesh& mesh, const Mat4& matrix, const Material& material, int layer,
                            const Color& color)
{
    if (Screen::IsDrawn())
        s_frameMeshes->push_back({&mesh, matrix, &material, layer, color});
}

void Graphics::AddFrameMeshes(DrawList& list, LayerMask layers, const Frustum& frustum, bool onlyShadows)
{
    for (const FrameMesh& one : *s_frameMeshes)
        if (one.mesh && one.material && layers.Contains(one.layer) && (!onlyShadows || one.material->ThrowsShadows()) &&
            frustum.Sees(one.mesh->bounds.Transformed(one.matrix)))
            list.Add(*one.mesh, one.matrix, *one.material, one.color);
}

void Graphics::BeginFrame()
{
    // Black is what shows beside cameras that don't fill the window.
    BindScreen();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Graphics::EndFrame(bool isSeen)
{
    s_frameMeshes->clear();
    // Meshes that nobody has drawn for a while give back their memory on the card.
    if (Time::FrameCount() % 256 == 0)
        std::erase_if(*s_meshes, [](const auto& one) { return one.second.lastFrame + 1024 < Time::FrameCount(); });
    if (isSeen)
        ShowScreen();
}

} // namespace engine
