#include "engine/picture/Graphics.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Frustum.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Shadows.h"
#include "engine/picture/Window.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"

#include <epoxy/gl.h>
#include <malloc.h>

namespace engine {

FIELDS(Shader)
FIELDS(LightingValues, sunDirection, sunColor, shadeColor, fogColor, fogStart, fogEnd, hasFog, shadowStrength,
       shadowDistance)

namespace {

PerGame<LightingValues> s_lighting;
PerGame<std::map<std::string, Vec4, std::less<>>> s_globals;
PerGame<std::map<std::string, Ref<Texture>, std::less<>>> s_globalTextures;
// What is in the sun's way, and the same at ever smaller heights.
PerGame<Ref<Texture>> s_shadows;
PerGame<Ref<Texture>> s_lowShadows;

// What every shader can use. The places of the attributes are the same everywhere.
constexpr const char* Prelude = R"(#version 300 es
precision highp float;
uniform mat4 u_viewProjection;
uniform vec4 u_color;
uniform vec4 u_textureArea;     // offset, scale
uniform sampler2D u_texture;
uniform vec3 u_cameraPosition;
uniform vec3 u_cameraForward;
uniform vec3 u_sunDirection;
uniform vec4 u_sunColor;
uniform vec4 u_shadeColor;
uniform vec4 u_fogColor;
uniform vec2 u_fog;             // start, 1 / length
uniform float u_time;
uniform mat4 u_toShadows;
uniform sampler2D u_shadows;    // how much is in the sun's way, and that times how far it is from there
uniform float u_shadowStrength;

#ifdef VERTEX
layout(location = 0) in vec3 a_position;
layout(location = 1) in vec3 a_normal;
layout(location = 2) in vec2 a_uv;
layout(location = 3) in vec4 a_color;
layout(location = 4) in vec4 a_row0;
layout(location = 5) in vec4 a_row1;
layout(location = 6) in vec4 a_row2;
layout(location = 7) in vec4 a_tint;

vec3 ToWorld(vec3 p) { return vec3(dot(a_row0, vec4(p, 1)), dot(a_row1, vec4(p, 1)), dot(a_row2, vec4(p, 1))); }
vec3 NormalToWorld(vec3 n)
{
    return normalize(vec3(dot(a_row0.xyz, n), dot(a_row1.xyz, n), dot(a_row2.xyz, n)) + vec3(0, 1e-9, 0));
}
// One lit side and one shaded side, with a soft way between.
vec3 Light(vec3 normal)
{
    if (dot(a_normal, a_normal) < 0.1)
        return vec3(1);
    return mix(u_shadeColor.rgb, u_sunColor.rgb, smoothstep(-0.15, 0.55, -dot(normal, u_sunDirection)));
}
float Fog(vec3 world) { return clamp((dot(world - u_cameraPosition, u_cameraForward) - u_fog.x) * u_fog.y, 0.0, 1.0); }
vec2 TextureAt(vec2 uv) { return uv * u_textureArea.zw + u_textureArea.xy; }
vec3 ToShadows(vec3 world) { return (u_toShadows * vec4(world, 1)).xyz * 0.5 + 0.5; }
#else
out vec4 o_color;
// How much of the sun comes to a place. Only what is nearer to it is in the way. Where the ground is seen at a low angle
// its pixels are long, and thin shadows would fall into dots: there one of the smaller pictures answers.
float Sun(vec3 inShadows)
{
    float rows = abs(dFdy(inShadows.y)) * float(textureSize(u_shadows, 0).y) * 0.5;
    float size = exp2(-clamp(ceil(log2(max(rows, 0.01))), 0.0, 4.0));
    vec2 seen = texture(u_shadows, vec2(inShadows.x, 1.0 - size + 0.5 * size * inShadows.y)).rg;
    return 1.0 - u_shadowStrength * seen.r * step(seen.g, (inShadows.z + 0.004) * seen.r);
}
#endif
#line 1
)";

enum Attribute { Position, Normal, Uv, Color_, Row0, Row1, Row2, Tint };

// The values above. The first ones are the same for all that is drawn in one go.
enum Known {
    ViewProjection,
    CameraPosition,
    CameraForward,
    SunDirection,
    SunColor,
    ShadeColor,
    FogColor,
    Fog,
    Now,
    ToShadows,
    ShadowPicture,
    ShadowStrength,
    OwnColor,
    OwnTexture,
    TextureArea
};
constexpr const char* KnownNames[] = {"u_viewProjection", "u_cameraPosition", "u_cameraForward", "u_sunDirection",
                                      "u_sunColor",       "u_shadeColor",     "u_fogColor",      "u_fog",
                                      "u_time",           "u_toShadows",      "u_shadows",       "u_shadowStrength",
                                      "u_color",          "u_texture",        "u_textureArea"};

unsigned s_vertexArray, s_frameVertices, s_frameIndices, s_instances;

std::shared_ptr<void> ReadShader(const std::string& path)
{
    auto source = Files::Read(path);
    if (!source)
        throw ContentError(Concat(path, ": can't be read"));
    return std::make_shared<std::string>(std::move(*source));
}

// Either may go before the frame is drawn.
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
    set(Position, 3, GL_FLOAT, false, offsetof(Vertex, position));
    set(Normal, 3, GL_FLOAT, false, offsetof(Vertex, normal));
    set(Uv, 2, GL_FLOAT, false, offsetof(Vertex, uv));
    set(Color_, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
    for (int i = Row0; i <= Tint; i++)
        perInstance ? glEnableVertexAttribArray(GLuint(i)) : glDisableVertexAttribArray(GLuint(i));
}

void SetStill()
{
    glVertexAttrib4f(Row0, 1, 0, 0, 0);
    glVertexAttrib4f(Row1, 0, 1, 0, 0);
    glVertexAttrib4f(Row2, 0, 0, 1, 0);
    glVertexAttrib4f(Tint, 1, 1, 1, 1);
}

void SetBlend(Blend blend)
{
    if (blend == Blend::None)
        return glDisable(GL_BLEND);
    glEnable(GL_BLEND);
    // The alpha of what is below stays, so that a picture of the screen has no holes.
    if (blend == Blend::Alpha)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    else if (blend == Blend::Add)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    else
        glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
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

static const AssetLoader s_shaders{".shader", ReadShader, [](const std::shared_ptr<void>& source) -> Asset* {
                                       auto* shader = new Shader;
                                       shader->SetSource(*std::static_pointer_cast<std::string>(source));
                                       return shader;
                                   }};

LightingValues& Lighting::Values() { return *s_lighting; }

// Often in every frame: only the first time makes an entry.
template <class Map>
static auto& EntryOf(Map& map, std::string_view name)
{
    auto known = map.find(name);
    return known != map.end() ? known->second : map[std::string(name)];
}

void Lighting::SetGlobal(std::string_view name, const Vec4& value) { EntryOf(*s_globals, name) = value; }
void Lighting::SetGlobalTexture(std::string_view name, Texture* texture) { EntryOf(*s_globalTextures, name) = texture; }

struct Graphics::Pass {
    const Camera& camera;
    Mat4 viewProjection;
    // Where the picture of the shadows lies, if there is one.
    std::optional<Mat4> sunView;
    // Instead of the items' own.
    const Material* replacement = nullptr;
    // In the pixels of what is drawn into, which may be coarser than the screen.
    Rect area;
    float scale = 1;
    uint64_t number = ++s_passes;

    static inline uint64_t s_passes;
};

void Graphics::Begin()
{
    s_meshes = new std::unordered_map<uint64_t, MeshBuffers>;
    glGenVertexArrays(1, &s_vertexArray);
    glBindVertexArray(s_vertexArray);
    glGenBuffers(1, &s_frameVertices);
    glGenBuffers(1, &s_frameIndices);
    glGenBuffers(1, &s_instances);
    glFrontFace(GL_CW);
}

void Graphics::End() { delete std::exchange(s_meshes, nullptr); }

Shader::~Shader()
{
    if (m_program && Screen::IsDrawn())
        glDeleteProgram(m_program);
}

bool Graphics::Build(Shader& shader)
{
    if (shader.m_program)
        return true;
    if (shader.m_isBroken)
        return false;
    shader.m_isBroken = true;
    unsigned program = glCreateProgram();
    for (auto [kind, define] : {std::pair(GL_VERTEX_SHADER, "#define VERTEX\n"), std::pair(GL_FRAGMENT_SHADER, "")}) {
        std::string prelude = Prelude;
        prelude.insert(prelude.find('\n') + 1, define);
        const char* sources[] = {prelude.c_str(), shader.m_source.c_str()};
        unsigned part = glCreateShader(GLenum(kind));
        glShaderSource(part, 2, sources, nullptr);
        glCompileShader(part);
        int works = 0;
        glGetShaderiv(part, GL_COMPILE_STATUS, &works);
        if (!works) {
            char log[2000] = {};
            glGetShaderInfoLog(part, sizeof log, nullptr, log);
            Content::Complain(Concat("content/", shader.Address(), ": ", log));
            return false;
        }
        glAttachShader(program, part);
        glDeleteShader(part);
    }
    glLinkProgram(program);
    int works = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &works);
    if (!works) {
        char log[2000] = {};
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
        Content::Complain(Concat("content/", shader.Address(), ": ", log));
        return false;
    }
    shader.m_program = program;
    FindValues(shader);
    return true;
}

void Graphics::FindValues(Shader& shader)
{
    for (const char* name : KnownNames)
        shader.m_knownPlaces.push_back(glGetUniformLocation(shader.m_program, name));
    int count = 0;
    glGetProgramiv(shader.m_program, GL_ACTIVE_UNIFORMS, &count);
    for (int i = 0; i < count; i++) {
        char name[100];
        int size;
        GLenum type;
        glGetActiveUniform(shader.m_program, GLuint(i), sizeof name, nullptr, &size, &type, name);
        if (!std::string_view(name).starts_with("u_"))
            shader.m_values.push_back({name, glGetUniformLocation(shader.m_program, name), type});
    }
}

void Graphics::SetShared(Shader& shader, const Pass& pass)
{
    auto place = [&](Known known) { return shader.m_knownPlaces[known]; };
    auto set4 = [&](Known known, const Color& c) { glUniform4f(place(known), c.r, c.g, c.b, c.a); };
    auto set3 = [&](Known known, Vec3 v) { glUniform3f(place(known), v.x, v.y, v.z); };
    const LightingValues& light = *s_lighting;
    glUniformMatrix4fv(place(ViewProjection), 1, false, pass.viewProjection.m.data());
    set3(CameraPosition, pass.camera.GetTransform().WorldPosition());
    set3(CameraForward, pass.camera.GetTransform().WorldForward());
    set3(SunDirection, light.sunDirection.Normalized());
    set4(SunColor, light.sunColor);
    set4(ShadeColor, light.shadeColor);
    set4(FogColor, light.fogColor);
    bool hasFog = light.hasFog && pass.camera.drawsFog && light.fogEnd > light.fogStart;
    glUniform2f(place(Fog), light.fogStart, hasFog ? 1 / (light.fogEnd - light.fogStart) : 0);
    glUniform1f(place(Now), float(std::fmod(Time::Now(), 3600)));
    glUniform1i(place(ShadowPicture), 1);
    glUniform1f(place(ShadowStrength), pass.sunView ? light.shadowStrength : 0);
    if (pass.sunView)
        glUniformMatrix4fv(place(ToShadows), 1, false, pass.sunView->m.data());
}

template <class Named>
static auto* FindNamed(const std::vector<Named>& all, std::string_view name)
{
    auto found = std::find_if(all.begin(), all.end(), [&](const Named& one) { return one.name == name; });
    return found == all.end() ? nullptr : &found->value;
}

// What the material says, or else the game, or else nothing: programs keep what others have told them.
void Graphics::SetNamed(const Shader::Value& value, const Material& material, int& unit)
{
    if (value.type == GL_SAMPLER_2D) {
        auto global = s_globalTextures->find(value.name);
        const Ref<Texture>* own = FindNamed(material.m_textures, value.name);
        const Texture* texture = own ? own->Get() : global != s_globalTextures->end() ? global->second.Get() : nullptr;
        glActiveTexture(GLenum(GL_TEXTURE0 + unit));
        texture ? texture->Bind() : Texture::BindWhite();
        glUniform1i(value.place, unit++);
        return;
    }
    Vec4 set{0, 0, 0, 0};
    if (const float* number = FindNamed(material.m_numbers, value.name))
        set.x = *number;
    else if (const Color* color = FindNamed(material.m_colors, value.name))
        set = {color->r, color->g, color->b, color->a};
    else if (auto global = s_globals->find(value.name); global != s_globals->end())
        set = global->second;
    switch (value.type) {
    case GL_FLOAT: return glUniform1f(value.place, set.x);
    case GL_FLOAT_VEC2: return glUniform2f(value.place, set.x, set.y);
    case GL_FLOAT_VEC3: return glUniform3f(value.place, set.x, set.y, set.z);
    case GL_FLOAT_VEC4: return glUniform4f(value.place, set.x, set.y, set.z, set.w);
    }
}

bool Graphics::Use(const Material& material, const Pass& pass)
{
    Shader* shader = material.shader;
    if (!shader || !Build(*shader))
        return false;
    glUseProgram(shader->m_program);
    if (std::exchange(shader->m_drawing, pass.number) != pass.number)
        SetShared(*shader, pass);

    const Color& c = material.color;
    glUniform4f(shader->m_knownPlaces[OwnColor], c.r, c.g, c.b, c.a);
    glUniform4f(shader->m_knownPlaces[TextureArea], material.textureOffset.x, material.textureOffset.y,
                material.textureScale.x, material.textureScale.y);
    if (shader->m_knownPlaces[OwnTexture] >= 0) {
        glActiveTexture(GL_TEXTURE0);
        material.texture ? material.texture->Bind() : Texture::BindWhite();
        glUniform1i(shader->m_knownPlaces[OwnTexture], 0);
    }
    if (pass.sunView && shader->m_knownPlaces[ShadowPicture] >= 0) {
        glActiveTexture(GL_TEXTURE1);
        (*s_lowShadows)->Bind();
    }
    int unit = 2;
    for (const Shader::Value& value : shader->m_values)
        SetNamed(value, material, unit);
    // Textures that are made while drawing go where they do no harm.
    glActiveTexture(GL_TEXTURE0);

    SetBlend(material.blend);
    glDepthMask(material.writesDepth);
    material.testsDepth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    return true;
}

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
    if (!background || !Use(*background, {camera, Mat4(), {}, nullptr, {}}))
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

void Graphics::DrawShadows(const Camera& camera, const Mat4& sunView)
{
    static DrawList s_list;
    camera.CollectShadows(s_list, sunView);
    if (!*s_shadows) {
        *s_shadows = &Texture::MakeTarget(Shadows::Width, Shadows::Height, EdgeSamples());
        *s_lowShadows = &Texture::MakeTarget(Shadows::Width, Shadows::Height, 0);
    }
    (*s_shadows)->BindAsTarget();
    Pass pass{
        camera, sunView, {}, Content::Load<Material>("materials/Shadow"), {0, 0, Shadows::Width, Shadows::Height}};
    BeginArea(pass.area, Camera::Clear::Everything, {0, 0, 0, 0});
    DrawItems(s_list, s_list.Items(), pass);
    (*s_shadows)->FinishTarget();
    (*s_shadows)->ShrinkInto(**s_lowShadows);
}

static Rect Scaled(const Rect& r, float scale) { return {r.x * scale, r.y * scale, r.width * scale, r.height * scale}; }

// Nothing behind it is seen, and what lies behind it can be drawn later. Models between widgets keep their place.
static bool IsSolid(const DrawList::Item& item)
{
    const Material& material = *item.material;
    return material.blend == Blend::None && material.testsDepth && material.writesDepth && !item.isFaded &&
           !item.isInWorld && int(item.key >> 48) <= Material::InterfaceQueue;
}

// The part of the depth that the world itself has. What is painted before it stays behind all that is solid, and what
// another camera sees stays behind that.
constexpr float WorldDepth = 0.9f;
constexpr float PaintedDepth = 0.95f;

void Graphics::Draw(const Camera& camera, const DrawList& list, const Camera* behind)
{
    std::optional<Mat4> sunView;
    if (!camera.replacement && s_lighting->shadowStrength > 0)
        sunView = Shadows::FindView(camera);
    if (sunView)
        DrawShadows(camera, *sunView);
    float scale = 1;
    if (camera.target)
        camera.target->BindAsTarget();
    else if (behind)
        scale = BindWorld();
    else
        BindScreen();
    Pass pass{
        camera, camera.Projection() * camera.View(), sunView, camera.replacement, Scaled(camera.PixelRect(), scale),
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
        pass.number = ++Pass::s_passes;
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

void Graphics::DrawBehind(const Camera& camera, const Pass& front)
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
    if (sides == Cull::None) {
        glDisable(GL_CULL_FACE);
        return;
    }
    glEnable(GL_CULL_FACE);
    glCullFace((sides == Cull::Back) != areInverted ? GL_BACK : GL_FRONT);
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

// So many times the mesh whose buffers are bound, as the instances from the first one on have it.
static void DrawInstances(const DrawList::Item& item, size_t first, size_t count)
{
    SetVertexLayout(true);
    glBindBuffer(GL_ARRAY_BUFFER, s_instances);
    for (int row = Row0; row <= Tint; row++) {
        size_t offset = first * sizeof(DrawList::Instance) + size_t(row - Row0) * sizeof(Vec4);
        glVertexAttribPointer(GLuint(row), 4, GL_FLOAT, false, sizeof(DrawList::Instance),
                              reinterpret_cast<const void*>(offset));
        glVertexAttribDivisor(GLuint(row), 1);
    }
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(item.indexCount), GL_UNSIGNED_INT, nullptr, GLsizei(count));
}

void Graphics::DrawItems(const DrawList& list, std::span<const DrawList::Item> items, const Pass& pass)
{
    if (items.empty())
        return;
    Upload(GL_ARRAY_BUFFER, s_frameVertices, list.Vertices());
    Upload(GL_ELEMENT_ARRAY_BUFFER, s_frameIndices, list.Indices());

    // Instances lie in the order of the sorted items, so that a run of the same mesh is one call.
    static std::vector<DrawList::Instance> instances;
    instances.clear();
    for (const DrawList::Item& item : items)
        if (item.mesh)
            instances.push_back(list.Instances()[item.instance]);
    Upload(GL_ARRAY_BUFFER, s_instances, std::span<const DrawList::Instance>(instances));

    const Material* used = nullptr;
    bool isUsable = false;
    size_t instance = 0;
    bool isClipped = false;
    int modelQueue = 0;
    for (size_t i = 0; i < items.size();) {
        const DrawList::Item& item = items[i];
        size_t end = i + 1;
        if (item.mesh)
            while (end < items.size() && items[end].mesh == item.mesh && items[end].material == item.material &&
                   items[end].isMirrored == item.isMirrored)
                end++;
        const Material* material = pass.replacement ? pass.replacement : item.material;
        if (material != used) {
            used = material;
            isUsable = Use(*material, pass);
        }
        bool hasClip = item.clip.width > 0;
        if (hasClip || isClipped)
            ClipTo(hasClip ? Scaled(item.clip, pass.scale) : pass.area);
        isClipped = hasClip;
        int queue = int(item.key >> 48);
        if (item.mesh && queue > Material::InterfaceQueue && queue != modelQueue) {
            // Models between widgets are in front of all that was drawn before, however deep that was.
            modelQueue = queue;
            glDepthMask(true);
            glClear(GL_DEPTH_BUFFER_BIT);
            glDepthMask(material->writesDepth);
        }
        size_t count = end - i;
        i = end;
        if (item.mesh)
            instance += count;
        if (!isUsable)
            continue;
        HideSides(material->cull, item.isMirrored != pass.camera.invertsCulling);
        if (item.isInWorld || item.isFaded) {
            if (item.isInWorld)
                glEnable(GL_DEPTH_TEST);
            if (item.isFaded && material->blend == Blend::None)
                SetBlend(Blend::Alpha);
            // The next one sets everything anew.
            used = nullptr;
        }
        if (item.mesh) {
            BuffersOf(*item.mesh);
            DrawInstances(item, instance - count, count);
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
    // What the start has used for loading goes back to the system.
    constexpr uint64_t hasStarted = 256;
    if (Time::FrameCount() == hasStarted)
        malloc_trim(0);
    // Meshes that nobody has drawn for a while give back their memory on the card.
    if (Time::FrameCount() % 256 == 0)
        std::erase_if(*s_meshes, [](const auto& one) { return one.second.lastFrame + 1024 < Time::FrameCount(); });
    if (isSeen)
        ShowScreen();
}

} // namespace engine
