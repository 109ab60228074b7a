// Objects are sorted into layers: what collides with what, what a ray meets, what a camera shows.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace engine {

struct LayerMask {
    uint32_t bits = 0;

    constexpr bool Contains(int layer) const { return bits >> layer & 1; }
    constexpr LayerMask operator|(LayerMask other) const { return {bits | other.bits}; }
    constexpr LayerMask operator~() const { return {~bits}; }
    constexpr bool operator==(const LayerMask&) const = default;

    static constexpr LayerMask Everything() { return {~0u}; }
    static constexpr LayerMask Of(int layer) { return {1u << layer}; }
};

// The names stand in content/layers, one a line, at most 32. The first is where objects are that say nothing.
struct Layers {
    static std::optional<int> Find(std::string_view name);
    // An unknown name is an error and gives the first layer.
    static int Number(std::string_view name);
    static LayerMask Mask(std::string_view name) { return LayerMask::Of(Number(name)); }
    static std::string_view Name(int layer);
};

} // namespace engine
