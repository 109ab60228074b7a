#include "presentation/camera/MainCamera.h"

#include "core/GUIUtils.h"
#include "core/RandomUtils.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/gui/Interface.h"
#include "engine/object/Object.h"
#include "engine/picture/Camera.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "presentation/camera/WindowShape.h"

namespace vantrel {

FIELDS(CameraSettings, lookAheadDistance, lookAheadCollisionRadius, lookAheadTime, lookAheadSamples,
       lookAheadHeightStartRatio, heightAboveFloorFilter, terrainHeightMin, terrainHeightMax, terrainHeightLayerMask,
       introDistanceTransition, threatCloseDistance, threatFarDistance, threatDistanceFilter, loading, groundIntro,
       groundThreatClose, groundThreatFar, airIntro, airThreatClose, airThreatFar, threat)
FIELDS(CameraTransitionHelper, offset, centre, rotation, fovScale)
FIELDS(MainCamera, defaultFOV, maxFOV, minOffsetZ, audioListener, audioListenerOffset, transitionHelper, skyCamera,
       flipTweenDuration, flipTweenEaseType, headLookAtOffset)

static constexpr float EasingIsOver = std::numeric_limits<float>::max();

void CameraTransitionHelper::OnCreated() { m_animation = GetComponent<ClipPlayer>(); }

void CameraTransitionHelper::Play(AnimationClip& clip, float speed)
{
    m_animation->Stop();
    m_animation->speed = speed;
    m_animation->PlayClip(clip);
    m_animation->Sample();
}

void CameraTransitionHelper::Stop() { m_animation->Stop(); }

bool CameraTransitionHelper::IsPlaying() const
{
    return m_animation && m_animation->IsPlaying() && m_animation->NormalisedTime() <= 1;
}

float CameraTransitionHelper::AnimationRatio() const { return IsPlaying() ? m_animation->NormalisedTime() : 1; }

Camera& MainCamera::GetCamera() const { return *m_camera; }

void MainCamera::OnCreated()
{
    Super::OnCreated();
    m_camera = GetComponent<Camera>();
    m_camera->clear = Camera::Clear::Depth;
    CameraUtils::WorldCamera = m_camera;
    ListenForLife(WorldEvents::Loaded, &MainCamera::OnLocationLoaded);
    ListenForLife(WorldEvents::OriginChanged, &MainCamera::OnOriginChanged);
    ListenForLife(WorldEvents::PostOriginChanged, &MainCamera::Snap);
}

void MainCamera::OnLocationLoaded()
{
    GetTransform().SetWorldPose({}, {});
    ClearShake();
    m_snapNextUpdate = true;
}

void MainCamera::OnOriginChanged(Vec3 offset)
{
    GetTransform().Move(offset);
    for (Vec3* place : {&m_target.pos, &m_directorInitialTarget.pos, &m_temporaryTargetOldPos, &m_modelLookAtPos})
        *place += offset;
}

void MainCamera::Snap()
{
    ClearShake();
    m_snapNextUpdate = true;
    UpdateAll(0);
}

void MainCamera::OnLateFrame() { UpdateAll(Time::UnscaledDelta()); }

void MainCamera::UpdateAll(float deltaTime)
{
    UpdateTarget(deltaTime);
    UpdatePerspective(m_target);
    UpdateModelLookAt(false);
    m_snapNextUpdate = false;
}

void MainCamera::AskDirectors(float deltaTime)
{
    for (int i = 0; CameraDirector* director = GetDirector(i); i++) {
        bool isNew = director != m_director;
        CameraTarget initialTarget = isNew ? m_target : m_directorInitialTarget;
        float elapsed = m_snapNextUpdate ? EasingIsOver : isNew ? 0 : m_directorElapsedTime;
        if (!director->UpdateCameraTarget(deltaTime, elapsed, initialTarget, m_target))
            continue;
        if (isNew) {
            m_director = director;
            m_directorInitialTarget = initialTarget;
        }
        m_directorElapsedTime = elapsed;
        return;
    }
}

void MainCamera::UpdateTarget(float deltaTime)
{
    m_directorElapsedTime += deltaTime;
    AskDirectors(deltaTime);

    Vec3 shake = UpdateShakeOffset(deltaTime);
    if (audioListener) {
        Vec3 ear = m_target.pos + m_target.offset + audioListenerOffset;
        audioListener->GetTransform().SetWorldPosition({ear.x, ear.y, audioListenerOffset.z});
        audioListener->isMirrored = m_hPerspScale < 0;
    }
    Vec3 position = m_target.pos + shake + m_target.offset;
    if (position.z < minOffsetZ) {
        Log::Warning("Camera is too far back: ", position.z, ", clamping to: ", minOffsetZ);
        position.z = minOffsetZ;
    }
    GetTransform().SetWorldPose(position, Quat::Euler(m_target.rotation));
    SetFieldOfView(m_target);
}

void MainCamera::SetFieldOfView(const CameraTarget& target)
{
    m_camera->fieldOfView = FitToWindow(std::min(maxFOV, defaultFOV * target.fovScale), m_camera->Aspect());
}

void MainCamera::ClearShake()
{
    m_shakeTimer = 0;
    m_shakeMagnitude = 0;
}

void MainCamera::Shake(float duration, float magnitude)
{
    if (duration <= 0 || magnitude <= m_shakeMagnitude * (m_shakeTimer / m_shakeDuration))
        return;
    m_shakeTimer = duration;
    m_shakeDuration = duration;
    m_shakeMagnitude = magnitude;
}

Vec3 MainCamera::UpdateShakeOffset(float deltaTime)
{
    if (m_shakeTimer <= 0)
        return {};
    Vec3 offset;
    CameraDirector* top = GetDirector(0);
    if (!top || top->UseCameraShake()) {
        float most = m_shakeMagnitude * (m_shakeTimer / m_shakeDuration) * deltaTime * 60;
        offset = {Random::Range(-most, most), Random::Range(-most, most), 0};
    }
    m_shakeTimer -= deltaTime;
    return offset;
}

void MainCamera::UpdatePerspective(const CameraTarget& target)
{
    // While the picture flips over it is seen edge-on for a moment, and no place in it would lead back into the world.
    constexpr float leastScale = 0.01f;
    for (float* scale : {&m_hPerspScale, &m_vPerspScale})
        if (std::abs(*scale) < leastScale)
            *scale = std::copysign(leastScale, *scale);
    float near = m_camera->nearPlane;
    float height = 2 * near * std::tan(m_camera->fieldOfView / 2 * DegToRad);
    float width = height * m_camera->Aspect();
    Mat4 projection =
        Camera::OffCenter(-width * target.centre.x, width * (1 - target.centre.x), -height * target.centre.y,
                          height * (1 - target.centre.y), near, m_camera->farPlane);
    for (int column = 0; column < 4; column++) {
        projection.At(0, column) *= m_hPerspScale;
        projection.At(1, column) *= m_vPerspScale;
    }
    m_camera->SetProjection(projection);
    m_camera->invertsCulling = RevertBackfacing();
}

void MainCamera::Flip(bool& flag, bool flip, Tween& tween, float (MainCamera::*get)() const,
                      void (MainCamera::*set)(float))
{
    if (flag == flip)
        return;
    flag = flip;
    tween.Kill();
    tween = Tween::Value(*this, get, set, flip ? -1.0f : 1.0f, flipTweenDuration).SetEase(flipTweenEaseType);
}

void MainCamera::SetFlipHorizontal(bool flip)
{
    Flip(m_flipHorizontal, flip, m_horizontalFlipTween, &MainCamera::HPerspScale, &MainCamera::SetHPerspScale);
}

void MainCamera::SetFlipVertical(bool flip)
{
    Flip(m_flipVertical, flip, m_verticalFlipTween, &MainCamera::VPerspScale, &MainCamera::SetVPerspScale);
}

void MainCamera::SnapFlipHorizontal(bool state)
{
    m_horizontalFlipTween.Kill();
    m_flipHorizontal = state;
    m_hPerspScale = state ? -1 : 1;
}

bool MainCamera::IsDrawingEnabled() const { return m_camera->IsEnabled(); }
void MainCamera::SetDrawingEnabled(bool enabled) { m_camera->SetEnabled(enabled); }
bool MainCamera::IsAudioListenerEnabled() const { return audioListener && audioListener->IsEnabled(); }

void MainCamera::SetAudioListenerEnabled(bool enabled)
{
    if (audioListener)
        audioListener->SetEnabled(enabled);
}

void MainCamera::SetEnableModelLookAt(bool enable)
{
    if (m_enableModelLookAt == enable)
        return;
    m_enableModelLookAt = enable;
    if (!enable)
        ModelLookAtDisabled.Raise();
}

void MainCamera::SetModelLookAtFixed(Vec3 worldPos)
{
    m_modelLookAtPos = worldPos;
    m_isModelLookAtFixed = true;
}

Vec3 MainCamera::ProjectScreenLookAtPos(Vec2 screenPos, Vec3 head) const
{
    float distance = Distance(head, GetTransform().WorldPosition());
    return m_camera->ScreenToWorld({screenPos.x, screenPos.y, distance + headLookAtOffset});
}

void MainCamera::UpdateModelLookAt(bool snap)
{
    if (!m_enableModelLookAt)
        return;
    if (!m_isModelLookAtFixed) {
        CameraDirector* top = GetDirector(0);
        const Camera* uiCamera = top && top->ShouldLookAtUICamera() ? Interface::GetCamera() : nullptr;
        m_modelLookAtPos = (uiCamera ? uiCamera : m_camera)->GetTransform().WorldPosition();
    }
    ModelLookAtUpdated.Raise(m_modelLookAtPos, snap);
}

void MainCamera::GetMaximumWorldWidth(float posZ, int& leftWidth, int& rightWidth) const
{
    float aspect = std::max(m_camera->Aspect(), NarrowestAspect);
    float width = (posZ - minOffsetZ) * std::tan(maxFOV * 0.5f * aspect * DegToRad);
    leftWidth = int(std::floor(width));
    rightWidth = int(std::ceil(width));
}

float MainCamera::GetMaximumWorldHeight(float posZ) const
{
    return std::ceil((posZ - minOffsetZ) * std::tan(FitToWindow(maxFOV, m_camera->Aspect()) / 2 * DegToRad));
}

float MainCamera::EdgeAt(float viewportX, float posZ) const
{
    return m_camera->ViewportToWorld({viewportX, 0, posZ - GetTransform().WorldPosition().z}).x;
}

int MainCamera::GetCameraLeftPosX(float posZ) const { return int(std::floor(EdgeAt(m_flipHorizontal ? 1 : 0, posZ))); }

int MainCamera::GetCameraRightPosX(float posZ) const { return int(std::ceil(EdgeAt(m_flipHorizontal ? 0 : 1, posZ))); }

void MainCamera::SnapToTemporaryTarget(const CameraTarget& target)
{
    m_temporaryTargetOldPos = GetTransform().WorldPosition();
    m_temporaryTargetOldRotation = GetTransform().WorldRotation();
    GetTransform().SetWorldPose(target.pos + target.offset, Quat::Euler(target.rotation));
    SetFieldOfView(target);
    UpdatePerspective(target);
    UpdateModelLookAt(true);
}

void MainCamera::RevertFromTemporaryTarget()
{
    SetFieldOfView(m_target);
    UpdatePerspective(m_target);
    GetTransform().SetWorldPose(m_temporaryTargetOldPos, m_temporaryTargetOldRotation);
}

} // namespace vantrel
