// Shows one template by itself, as ./play --show asks: a screen on the canvas, anything else in the middle of the view,
// where a drag turns it and the wheel brings it nearer.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class Camera;
}

namespace vantrel {

class GUIPiece_DebugCamera;
class GUIScreenManager;

class Showcase : public Component {
    COMPONENT(Showcase, Component)
public:
    Needed<Camera> camera;
    // The canvas. Switched off until the template is there.
    Needed<GUIScreenManager> screens;
    Needed<GUIPiece_DebugCamera> turning;

protected:
    void OnStarted() override;
    void OnLateFrame() override;

private:
    void ShowScreen(const Object& screen);
    void Measure();

    Ref<Object> m_shown;
    int m_framesSeen = 0;
    Vec3 m_middle;
    // From the middle to the camera, 0 as long as nothing is seen.
    float m_distance = 0;
};

} // namespace vantrel
