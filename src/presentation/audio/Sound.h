// Every sound that the game plays is named through one of these. Content bundles fill and clear the clip.
#pragma once

#include "core/Common.h"
#include "engine/sound/AudioClip.h"

namespace vantrel {

class Sound : public Asset {
    ASSET(Sound, Asset)
public:
    Ref<AudioClip> clip;
};

} // namespace vantrel
