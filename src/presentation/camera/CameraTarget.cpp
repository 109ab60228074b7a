#include "presentation/camera/CameraTarget.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(CameraTargetSettings, offset, centre, rotation, zoom, fovScale)

// Turns are blended as plain numbers, so that a preset can ask for a whole round.
template <class Own, class Other>
static void LerpLook(Own& own, const Other& other, float t)
{
    own.offset = Lerp(own.offset, other.offset, t);
    own.centre = Lerp(own.centre, other.centre, t);
    own.rotation = Lerp(own.rotation, other.rotation, t);
    own.zoom = Lerp(own.zoom, other.zoom, t);
    own.fovScale = Lerp(own.fovScale, other.fovScale, t);
}

static float EaseOver(Ease easeType, float elapsedTime, float totalTime)
{
    return EaseRatio(easeType, std::min(elapsedTime, totalTime), totalTime);
}

void CameraTargetSettings::LerpTo(const CameraTargetSettings& other, float t) { LerpLook(*this, other, t); }

void CameraTarget::LerpTo(const CameraTarget& other, float t)
{
    pos = Lerp(pos, other.pos, t);
    LerpLook(*this, other, t);
}

void CameraTarget::EaseTo(const CameraTarget& other, Ease easeType, float elapsedTime, float totalTime)
{
    LerpTo(other, EaseOver(easeType, elapsedTime, totalTime));
}

void CameraTarget::ApplySettings(const CameraTargetSettings& settings)
{
    offset = settings.offset;
    centre = settings.centre;
    rotation = settings.rotation;
    zoom = settings.zoom;
    fovScale = settings.fovScale;
}

void CameraTarget::LerpToSettings(const CameraTargetSettings& settings, float t) { LerpLook(*this, settings, t); }

void CameraTarget::EaseToSettings(const CameraTargetSettings& settings, Ease easeType, float elapsedTime,
                                  float totalTime)
{
    LerpToSettings(settings, EaseOver(easeType, elapsedTime, totalTime));
}

} // namespace vantrel
