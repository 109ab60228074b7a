// The sky of a world, drawn from inside by a camera of its own, and the air in it.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Maths.h"

namespace engine {
class Camera;
}

namespace vantrel {

class SkyDome : public Singleton<SkyDome> {
    COMPONENT(SkyDome, Singleton<SkyDome>)
public:
    // Once the camera stands and the hour is known.
    static constexpr int FrameOrder = 120;

    Ref<Camera> skyCamera;
    bool fogEnabled = false;
    Color fogColour{1, 1, 1};
    // Counted from the lane of the riders, not from the camera.
    float fogStartDistance = 300;
    float fogEndDistance = 500;
    Color ambientColour{0, 0, 0};
    float ambientAmount = 0.5f;

protected:
    void OnStarted() override;
    void OnLateFrame() override;
};

// Looks where the main camera looks, but never moves.
class SkyDomeCamera : public Singleton<SkyDomeCamera> {
    COMPONENT(SkyDomeCamera, Singleton<SkyDomeCamera>)
public:
    static constexpr int FrameOrder = SkyDome::FrameOrder;

    // Happens by itself in every frame. Call it before a picture is taken from another place.
    void FollowMainCamera();

protected:
    void OnCreated() override;
    void OnLateFrame() override { FollowMainCamera(); }

private:
    Ref<Camera> m_camera;
};

} // namespace vantrel
