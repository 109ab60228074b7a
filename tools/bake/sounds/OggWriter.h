// Packs a sound as engine/sound/OggFile.h reads it.
#pragma once

#include <string>

namespace engine {

struct AudioSamples;

// A loop goes on from its end to its beginning without a step.
std::string WriteOgg(const AudioSamples& samples, bool loops);

} // namespace engine
