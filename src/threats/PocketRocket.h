// A rocket that the hero rides. It unfolds first, and then shoots off with him.
#pragma once

#include "core/Common.h"

namespace engine {
class AudioClip;
class AudioSource;
} // namespace engine

namespace vantrel {

class Player_Skier;

class PocketRocket : public Component {
    COMPONENT(PocketRocket, Component)
public:
    float launchDelay = 0.5f;
    Ref<AudioClip> unfoldSound;
    Needed<Player_Skier> playerSkier;
    // Its fire.
    Ref<Object> effects;
    float speed = 80;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnStopSFX();
    void Launch();

    float m_launchTimer = 0;
    bool m_playedUnfoldSound = false;
    Ref<AudioSource> m_audio;
};

} // namespace vantrel
