#include "net/powerups/Powerup.h"

#include "engine/content/Fields.h"
#include "net/SpeechBag.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(Powerup, displayName, iconName, target, soundOnUse, speechOnApply, speechOnHit, speechOnDenied)

void Powerup::OnPowerupUsed()
{
    if (soundOnUse)
        SoundManager::PlaySound(soundOnUse, SoundGroup::UI);
}

} // namespace vantrel
