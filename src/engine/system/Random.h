// The one generator that all chance in the game is drawn from.
// Identifiers and secrets never come from here: they are drawn from SecureBytes.
#pragma once

#include "engine/system/Maths.h"

#include <cstdint>

namespace engine {

struct Random {
    struct State {
        uint32_t s[4] = {123456789, 362436069, 521288629, 88675123};
        bool operator==(const State&) const = default;
    };

    // Four words of zero would stay zero for ever, so they are taken as the default state.
    static void SetState(const State& state);
    static const State& GetState();
    static void Seed(uint32_t seed);
    // From the operating system, as at every start of the game.
    static void SeedFromSystem();

    // 0..1, both ends included.
    static float Value();
    // Both ends included. Bounds may stand upside down.
    static float Range(float min, float max);
    // Without the upper bound; equal bounds give that bound.
    static int Range(int min, int max);
    // One of a list; an empty value from an empty one.
    template <class List>
    static typename List::value_type Pick(const List& list)
    {
        return list.empty() ? typename List::value_type() : list[size_t(Range(0, int(list.size())))];
    }
    static Vec2 InsideUnitCircle();
    static Vec3 OnUnitSphere();

private:
    static uint32_t Next();
};

} // namespace engine
