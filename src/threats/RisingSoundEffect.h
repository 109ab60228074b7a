// Sounds that climb with everything that is gathered in a row.
#pragma once

#include "core/Common.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

// Plays one of them each time that it is switched on.
class RisingSoundEffect : public Component {
    COMPONENT(RisingSoundEffect, Component)
public:
    // From the lowest to the highest. In a longer row the upper half goes round.
    std::vector<Ref<Sound>> sounds;
    // Seconds without any that end a row.
    float rowTimeout = 0.5f;
    SoundGroup soundGroup = SoundGroup::World_2D;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
