#include "engine/picture/Shading.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Window.h"
#include "engine/system/Files.h"
#include "engine/system/PerGame.h"
#include "engine/system/Time.h"

#include <epoxy/gl.h>

namespace engine {

FIELDS(Shader)
FIELDS(LightingValues, sunDirection, sunColor, shadeColor, fogColor, fogStart, fogEnd, hasFog, shadowStrength,
       shadowDistance)

namespace {

PerGame<LightingValues> s_lighting;
PerGame<std::map<std::string, Vec4, std::less<>>> s_globals;
PerGame<std::map<std::string, Ref<Texture>, std::less<>>> s_globalTextures;
PerGame<std::vector<Ref<Shader>>> s_newShaders;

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
uniform sampler2D u_shadows;    // how much is in the sun's way, and that times how far it is from there, in thirds
uniform float u_shadowStrength;

// What is left of colours that no side of a thing darkens: white by day.
vec3 Hour() { return min(mix(u_shadeColor.rgb, u_sunColor.rgb, 0.5) * 1.25, vec3(1)); }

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
    vec4 seen = texture(u_shadows, vec2(inShadows.x, 1.0 - size + 0.5 * size * inShadows.y));
    float away = dot(seen.gba, vec3(1.0 / 3.0));
    // What lies just below a surface, such as the first boards of a pier, is less than one of the picture's steps away,
    // and would shade it in dots.
    const float OneStep = 1.0 / (3.0 * 255.0);
    return 1.0 - u_shadowStrength * seen.r * step(away, (inShadows.z - OneStep) * seen.r);
}
#endif
#line 1
)";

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

std::shared_ptr<void> ReadShader(const std::string& path)
{
    auto source = Files::Read(path);
    if (!source)
        throw ContentError(Concat(path, ": can't be read"));
    return std::make_shared<std::string>(std::move(*source));
}

} // namespace

static const AssetLoader s_shaders{".shader", ReadShader, [](const std::shared_ptr<void>& source) -> Asset* {
                                       auto* shader = new Shader;
                                       shader->SetSource(*std::static_pointer_cast<std::string>(source));
                                       s_newShaders->push_back(shader);
                                       return shader;
                                   }};

LightingValues& Lighting::Values() { return *s_lighting; }

// Asked for often in every frame: only a new name is copied into a string.
template <class Map>
static auto& EntryOf(Map& map, std::string_view name)
{
    auto known = map.find(name);
    return known != map.end() ? known->second : map[std::string(name)];
}

void Lighting::SetGlobal(std::string_view name, const Vec4& value) { EntryOf(*s_globals, name) = value; }
void Lighting::SetGlobalTexture(std::string_view name, Texture* texture) { EntryOf(*s_globalTextures, name) = texture; }

Shader::~Shader()
{
    if (m_program && Screen::IsDrawn())
        glDeleteProgram(m_program);
}

void Shader::BuildNew()
{
    std::vector<Ref<Shader>> shaders = std::exchange(*s_newShaders, {});
    // A processor that plays graphics card would build them again for each material.
    if (App::IsHeadless() || EdgeSamples() == 0)
        return;
    BindScreen();
    // All corners lie in one place, so that nobody sees the triangle.
    for (int i = Shading::Position; i <= Shading::Tint; i++)
        glDisableVertexAttribArray(GLuint(i));
    for (Shader* shader : shaders)
        if (shader && !shader->m_program && Shading::Build(*shader)) {
            glUseProgram(shader->m_program);
            glDrawArrays(GL_TRIANGLES, 0, 3);
        }
}

// Says what the driver has against a part of the program, or against the whole.
static bool Works(unsigned what, GLenum status, PFNGLGETSHADERIVPROC get, PFNGLGETSHADERINFOLOGPROC getLog,
                  const std::string& address)
{
    int works = 0;
    get(what, status, &works);
    if (!works) {
        char log[2000] = {};
        getLog(what, sizeof log, nullptr, log);
        Content::Complain(Concat("content/", address, ": ", log));
    }
    return works;
}

bool Shading::Build(Shader& shader)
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
        if (!Works(part, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog, shader.Address()))
            return false;
        glAttachShader(program, part);
        glDeleteShader(part);
    }
    glLinkProgram(program);
    if (!Works(program, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog, shader.Address()))
        return false;
    shader.m_program = program;
    FindValues(shader);
    return true;
}

void Shading::FindValues(Shader& shader)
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

void Shading::SetShared(Shader& shader, const DrawPass& pass)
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
    glUniform1f(place(ShadowStrength), pass.shadows ? light.shadowStrength : 0);
    if (pass.shadows)
        glUniformMatrix4fv(place(ToShadows), 1, false, pass.shadows->sunView.m.data());
}

template <class Named>
static auto* FindNamed(const std::vector<Named>& all, std::string_view name)
{
    auto found = std::find_if(all.begin(), all.end(), [&](const Named& one) { return one.name == name; });
    return found == all.end() ? nullptr : &found->value;
}

// What the material says, or else the game, or else zeros or white: programs keep what they were told last.
void Shading::SetNamed(const Shader::Value& value, const Material& material, int& unit)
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

bool Shading::Use(const Material& material, const DrawPass& pass)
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
    if (pass.shadows && shader->m_knownPlaces[ShadowPicture] >= 0) {
        glActiveTexture(GL_TEXTURE1);
        pass.shadows->picture.Bind();
    }
    int unit = 2;
    for (const Shader::Value& value : shader->m_values)
        SetNamed(value, material, unit);
    // A texture that is made while drawing takes the place that is active. The first is set anew for each material.
    glActiveTexture(GL_TEXTURE0);

    SetBlend(material.blend);
    glDepthMask(material.writesDepth);
    material.testsDepth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    return true;
}

void Shading::SetBlend(Blend blend)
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

} // namespace engine
