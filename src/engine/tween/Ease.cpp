#include "engine/tween/Ease.h"

#include "engine/system/Maths.h"

namespace engine {

namespace {

float BounceDown(float t)
{
    constexpr float strength = 7.5625f;
    constexpr float length = 2.75f;
    if (t < 1 / length)
        return strength * t * t;
    if (t < 2 / length)
        return strength * Square(t - 1.5f / length) + 0.75f;
    if (t < 2.5f / length)
        return strength * Square(t - 2.25f / length) + 0.9375f;
    return strength * Square(t - 2.625f / length) + 0.984375f;
}

// Each family by its first curve, which starts slowly.
float In(int family, float t)
{
    switch (family) {
    case 0: return 1 - std::cos(t * Pi / 2);
    case 1: return t * t;
    case 2: return t * t * t;
    case 3: return t * t * t * t;
    case 4: return t * t * t * t * t;
    case 5: return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
    case 6: return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
    case 7: return t <= 0 ? 0 : -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1 - 0.075f) * 2 * Pi / 0.3f);
    case 8: return t * t * (2.70158f * t - 1.70158f);
    default: return 1 - BounceDown(1 - t);
    }
}

} // namespace

float EaseRatio(Ease ease, float progress)
{
    float t = Clamp01(progress);
    if (ease == Ease::Linear || (t == 1 && ease != Ease::Punch))
        return t;
    if (ease == Ease::Punch)
        return t == 0 || t == 1 ? 0 : std::pow(2.0f, -10 * t) * std::sin(t * 2 * Pi / 0.3f);
    int number = int(ease) - (ease > Ease::Punch ? 2 : 1);
    int family = number / 3;
    switch (number % 3) {
    case 0: return In(family, t);
    case 1: return 1 - In(family, 1 - t);
    default: return t < 0.5f ? In(family, t * 2) / 2 : 1 - In(family, 2 - t * 2) / 2;
    }
}

float EaseRatio(Ease ease, float elapsed, float duration)
{
    return EaseRatio(ease, duration > 0 ? elapsed / duration : 1);
}

} // namespace engine
