// Where the camera looks and how. Screens work it out and ease from one to the next.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"

namespace vantrel {

// How to look at a point, whichever it is.
struct CameraTargetSettings {
    RECORD(CameraTargetSettings)

    Vec3 offset{0, 0, -50};
    // Where the axis of the camera lies on the screen, 0..1.
    Vec2 centre{0.5f, 0.5f};
    // Degrees.
    Vec3 rotation;
    float zoom = 1;
    float fovScale = 1;

    void LerpTo(const CameraTargetSettings& other, float t);
};

struct CameraTarget {
    // The point that is looked at. The camera stands at the sum of it and the offset.
    Vec3 pos;
    Vec3 offset;
    Vec2 centre{0.5f, 0.5f};
    Vec3 rotation;
    float zoom = 1;
    float fovScale = 1;

    void LerpTo(const CameraTarget& other, float t);
    void EaseTo(const CameraTarget& other, Ease easeType, float elapsedTime, float totalTime);
    // These change how the point is looked at, never the point.
    void ApplySettings(const CameraTargetSettings& settings);
    void LerpToSettings(const CameraTargetSettings& settings, float t);
    void EaseToSettings(const CameraTargetSettings& settings, Ease easeType, float elapsedTime, float totalTime);
};

// Who may say where the camera looks.
struct CameraDirector {
    // False when it doesn't move the camera.
    virtual bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                    CameraTarget& currentTarget) = 0;
    virtual bool UseCameraShake() const = 0;
    virtual bool ShouldLookAtUICamera() const = 0;

protected:
    ~CameraDirector() = default;
};

} // namespace vantrel
