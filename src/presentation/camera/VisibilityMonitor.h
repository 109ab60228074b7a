// Components that watch the camera.
#pragma once

#include "core/Common.h"
#include "engine/object/Object.h"
#include "engine/system/Maths.h"

namespace vantrel {

// Tells once when its object, or anything on it, comes into view from the right.
class VisibilityMonitor : public Component {
    COMPONENT(VisibilityMonitor, Component)
public:
    // Metres before it is seen.
    float lookaheadFudge = 1;
    // The depth at which the edge of the picture is measured.
    float cameraZFudge = -1;

    Event<> BecameVisible;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void OnOriginChanged(Vec3 offset) { m_leftEdge += offset.x; }

    float m_leftEdge = 0;
    bool m_isVisible = false;
};

class LookAtCamera : public Component {
    COMPONENT(LookAtCamera, Component)
public:
    std::string cameraTag;

protected:
    void OnEnabled() override { m_cameraObj = Object::FindByTag(cameraTag); }
    void OnLateFrame() override;

private:
    Ref<Object> m_cameraObj;
};

} // namespace vantrel
