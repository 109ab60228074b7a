#include "presentation/SnowballRumbleSounds.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(SnowballRumbleSounds)

void SnowballRumbleSounds::OnFrame()
{
    auto* loop = GetComponent<SoundEffect>();
    if (loop && loop->GetAudioSource())
        loop->GetAudioSource()->volume = IsOnGround ? Lerp(0.4f, 1, GrowPercentage) : 0;
}

} // namespace vantrel
