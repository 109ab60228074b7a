// Short words for what many effects do.
#pragma once

#include "core/Common.h"
#include "engine/picture/ParticleSystem.h"

namespace vantrel {

struct ParticleSystemUtils {
    // What flies already goes on flying.
    static void SetEmissionEnabled(ParticleSystem& system, bool enabled) { system.SetEmitting(enabled); }
    static void EnableEmission(ParticleSystem& system) { system.SetEmitting(true); }
    static void DisableEmission(ParticleSystem& system) { system.SetEmitting(false); }
    // The object is about to go. What flies already flies on without it: the snow behind the hero's board, the smoke of
    // a chimney.
    static void LeaveParticles(const Object& object);
    static void SetSimulationSpace(ParticleSystem& system, ParticleSystem::Space space) { system.SetSpace(space); }

    static void SetStartEndWidth(LineRenderer& line, float startWidth, float endWidth)
    {
        line.startWidth = startWidth;
        line.endWidth = endWidth;
    }
    static void SetStartEndColors(LineRenderer& line, Color startColor, Color endColor)
    {
        line.startColor = startColor;
        line.endColor = endColor;
    }
};

} // namespace vantrel
