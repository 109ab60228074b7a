// How surfaces are shaded: the programs on the graphics card, and the values that they are given. For Graphics alone.
#pragma once

#include "engine/picture/Material.h"

#include <optional>

namespace engine {

class Camera;

// What is in the sun's way, as the sun sees it.
struct SunShadows {
    Mat4 sunView;
    const Texture& picture;
};

// One list on its way into one picture.
struct DrawPass {
    const Camera& camera;
    Mat4 viewProjection;
    std::optional<SunShadows> shadows;
    // Instead of the items' own.
    const Material* replacement = nullptr;
    // In the pixels of what is drawn into, which may be coarser than the screen.
    Rect area;
    float scale = 1;
    uint64_t number = ++s_passes;

    static inline uint64_t s_passes;
};

class Shading {
public:
    // Where all programs find what a corner of a mesh has, and then what one of many instances has.
    enum Attribute { Position, Normal, Uv, Color_, Row0, Row1, Row2, Tint };

    // The material for all that is drawn next. False when it has no program that works.
    static bool Use(const Material& material, const DrawPass& pass);
    static void SetBlend(Blend blend);
    static bool Build(Shader& shader);

private:
    static void FindValues(Shader& shader);
    static void SetShared(Shader& shader, const DrawPass& pass);
    static void SetNamed(const Shader::Value& value, const Material& material, int& unit);
};

} // namespace engine
