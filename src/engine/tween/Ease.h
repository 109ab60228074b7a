// The curves along which things move.
#pragma once

namespace engine {

// The numbers are kept in content and in saved settings.
enum class Ease {
    Linear,
    SineIn,
    SineOut,
    SineInOut,
    QuadIn,
    QuadOut,
    QuadInOut,
    CubicIn,
    CubicOut,
    CubicInOut,
    QuartIn,
    QuartOut,
    QuartInOut,
    QuintIn,
    QuintOut,
    QuintInOut,
    ExpoIn,
    ExpoOut,
    ExpoInOut,
    CircIn,
    CircOut,
    CircInOut,
    ElasticIn,
    ElasticOut,
    ElasticInOut,
    Punch, // swings out and returns to its start
    BackIn,
    BackOut,
    BackInOut,
    BounceIn,
    BounceOut,
    BounceInOut,
};

// 0 at 0 and 1 at 1, except for Punch, which ends at 0. Back and elastic curves leave 0..1 on their way.
float EaseRatio(Ease ease, float progress);
// A duration of 0 is over.
float EaseRatio(Ease ease, float elapsed, float duration);

} // namespace engine
