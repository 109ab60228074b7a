// Keeps a piece of the interface over something in the world.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class GUIGameObjectFollower : public Component {
    COMPONENT(GUIGameObjectFollower, Component)
public:
    // After the camera.
    static constexpr int FrameOrder = 150;

    Ref<Object> Target;
    Vec3 Offset;
    bool IsOnScreen() const { return m_isOnScreen; }

protected:
    void OnLateFrame() override;

private:
    bool m_isOnScreen = false;
};

} // namespace vantrel
