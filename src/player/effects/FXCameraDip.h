// The view gives way below a landing, and comes up again.
#pragma once

#include "core/Common.h"

namespace vantrel {

class FXCameraDip : public Component {
    COMPONENT(FXCameraDip, Component)
public:
    // After the camera has taken its place in this frame.
    static constexpr int FrameOrder = 101;

    float depth = 1;
    float duration = 0.4f;
    // Landings further than this from the local hero are those of others, and leave his view alone.
    float radius = 5;

protected:
    void OnEnabled() override { m_seconds = 0; }
    void OnLateFrame() override;

private:
    float m_seconds = 0;
};

} // namespace vantrel
