// Places that do something to a body in them.
#pragma once

#include "core/Common.h"

namespace engine {
class BoxVolume;
}

namespace vantrel {

class Sound;

// Time goes slowly in its middle, and at its edges as always.
class SlowMotionTrigger : public Component {
    COMPONENT(SlowMotionTrigger, Component)
public:
    float slowTimeAmount = 0.1f;
    float innerHalfWidth = 1;
    float outerHalfWidth = 3;
    float halfHeight = 6;
    Ref<Sound> beginSlowMotionSound;

protected:
    void OnCreated() override;
    void OnEnabled() override { m_previousTimeScale = 1; }
    void OnFrame() override;
    void OnDisabled() override;

private:
    float WantedTimeScale() const;

    std::string m_timeScaleRequestId;
    float m_previousTimeScale = 1;
};

// So cold that the hero freezes.
class Water : public Component {
    COMPONENT(Water, Component)
public:
    float width = 1;
    float height = 1;

protected:
    void OnFrame() override;
};

// Lifts a body that flies in the volume on the same object, most at the middle of its foot.
class Updraft : public Component {
    COMPONENT(Updraft, Component)
public:
    float speed = 10;

protected:
    void OnStarted() override;
    void OnFixedStep() override;

private:
    Ref<BoxVolume> m_volume;
    float m_height = 0;
    float m_halfWidth = 0;
};

} // namespace vantrel
