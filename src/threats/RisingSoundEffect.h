// Sounds that climb with everything that is gathered in a row, or with the combo.
#pragma once

#include "core/Common.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

// Plays one of them each time that it is switched on. What is gathered at once rings one after the other.
class RisingSoundEffect : public Component {
    COMPONENT(RisingSoundEffect, Component)
public:
    // From the lowest to the highest. A longer row repeats the upper half.
    std::vector<Ref<Sound>> sounds;
    // Seconds without any that end a row.
    float rowTimeout = 0.5f;
    // The hero's combo is the row, however long it takes.
    bool followsCombo = false;
    SoundGroup soundGroup = SoundGroup::World_2D;

    // How far the combo has come since it began. The room that counts it sets this.
    static inline PerGame<Delegate<size_t()>> FindPlaceInCombo;

protected:
    void OnEnabled() override;

private:
    size_t PlaceInRow() const;
    void PlayNext();

    Ref<const Sound> m_next;
    float m_volume = 1;
};

} // namespace vantrel
