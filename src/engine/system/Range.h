// Tunables that lie between two bounds. The bounds may stand upside down: 1 down to 0.1 is a fade.
#pragma once

#include "engine/system/Random.h"

namespace engine {

struct FloatRange {
    float min = 0;
    float max = 0;

    float GetRandomValue() const { return Random::Range(min, max); }
    constexpr float GetValue(float t) const { return Lerp(min, max, t); }
    constexpr float GetNormalisedValue(float value) const { return InverseLerp(min, max, value); }
    constexpr float Clamp(float value) const { return engine::Clamp(value, min, max); }
    constexpr bool IsInRange(float value) const { return min <= value && value <= max; }
    constexpr bool operator==(const FloatRange&) const = default;
};

struct IntRange {
    int min = 0;
    int max = 0;

    // Both ends included.
    int GetRandomValue() const { return max < min ? Random::Range(min, max - 1) : Random::Range(min, max + 1); }
    constexpr float GetNormalisedValue(int value) const { return InverseLerp(float(min), float(max), float(value)); }
    constexpr bool operator==(const IntRange&) const = default;
};

struct Vector2Range {
    Vec2 min;
    Vec2 max;

    Vec2 GetRandomValue() const
    {
        float x = Random::Range(min.x, max.x);
        return {x, Random::Range(min.y, max.y)};
    }
    constexpr Vec2 GetValue(float t) const { return Lerp(min, max, t); }
    constexpr Vec2 Clamp(Vec2 v) const { return {engine::Clamp(v.x, min.x, max.x), engine::Clamp(v.y, min.y, max.y)}; }
    constexpr bool operator==(const Vector2Range&) const = default;
};

struct Vector3Range {
    Vec3 min;
    Vec3 max;

    Vec3 GetRandomValue() const
    {
        float x = Random::Range(min.x, max.x);
        float y = Random::Range(min.y, max.y);
        return {x, y, Random::Range(min.z, max.z)};
    }
    constexpr Vec3 GetValue(float t) const { return Lerp(min, max, t); }
    constexpr bool operator==(const Vector3Range&) const = default;
};

} // namespace engine
