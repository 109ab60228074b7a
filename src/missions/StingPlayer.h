// Takes the music's place while it is switched on, during a run.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Sound;

class StingPlayer : public Component {
    COMPONENT(StingPlayer, Component)
public:
    std::vector<Ref<Sound>> stings;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<Sound> m_currentSting;
};

} // namespace vantrel
