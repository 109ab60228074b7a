// The light and the air of the place where the game is. Shared by everything that is drawn.
#pragma once

#include "engine/object/Asset.h"
#include "engine/system/Maths.h"

namespace engine {

class Texture;

struct LightingValues {
    RECORD(LightingValues)

    // From the sun to the ground.
    Vec3 sunDirection{-0.55f, -0.62f, 0.45f};
    Color sunColor{1, 0.96f, 0.9f};
    // What reaches the sides that the sun doesn't.
    Color shadeColor{0.55f, 0.62f, 0.85f};
    // Distant things fade to this, along the line of sight.
    Color fogColor = Color::Hex(0xdcb4d0);
    float fogStart = 60;
    float fogEnd = 600;
    bool hasFog = true;
    // How much of the sun shadows take away, and how far from the camera there are any.
    float shadowStrength = 0.8f;
    float shadowDistance = 150;
};

struct Lighting {
    static LightingValues& Values();
    // For all shaders at once: "_OriginOffset". What a material says itself goes before it.
    static void SetGlobal(std::string_view name, const Vec4& value);
    static void SetGlobal(std::string_view name, float value) { SetGlobal(name, Vec4{value, 0, 0, 0}); }
    static void SetGlobal(std::string_view name, const Color& c) { SetGlobal(name, Vec4{c.r, c.g, c.b, c.a}); }
    static void SetGlobalTexture(std::string_view name, Texture* texture);
};

} // namespace engine
