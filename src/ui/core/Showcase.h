// Shows one template by itself, as ./play --show asks: a screen on the canvas, anything else in the middle of the view.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class Camera;
}

namespace vantrel {

class GUIScreenManager;

class Showcase : public Component {
    COMPONENT(Showcase, Component)
public:
    Needed<Camera> camera;
    // Switched off until there is a screen to show.
    Needed<GUIScreenManager> screens;

protected:
    void OnStarted() override;
    void OnLateFrame() override;

private:
    void ShowScreen(const Object& screen);

    Ref<Object> m_shown;
    int m_framesSeen = 0;
};

} // namespace vantrel
