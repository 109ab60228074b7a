// The camera of photos: round the hero, aside and nearer, by touch, keys and pads, and with a lens that is heard.
#include "engine/gui/Interface.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/Camera.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIScreen_GamePhoto.h"

namespace vantrel {

// Content may allow a zoom of 0, by which nothing can be divided.
static constexpr float LeastZoom = 0.05f;
// Metres from a hero who is pulled to the middle of his photo: halfway to the reindeer before him.
static constexpr float MostAhead = 3.75f;

static bool IsMirrored() { return MainCamera::Instance() && MainCamera::Instance()->FlipHorizontal(); }

bool GUIScreen_GamePhoto::UpdateCameraTarget(float, float elapsedTime, const CameraTarget& initialTarget,
                                             CameraTarget& currentTarget)
{
    const Camera* interface = Interface::GetCamera();
    if (!Player::Instance() || !interface || (m_isAutomaticPhoto && IsOpen()))
        return false;
    Vec2 centre = interface->WorldToViewport(viewWidget->GetTransform().WorldPosition()).XY();
    // The frame isn't mirrored with the picture.
    if (IsMirrored())
        centre.x = 1 - centre.x;
    float away = 1;
    if (!IsOpen() && interface->Aspect() < 1) {
        // Upright windows have room for the hero above the pause's menu, if he is seen smaller.
        centre = {0.46f, 0.735f};
        away = 1.75f;
    } else if (!IsOpen()) {
        // The squarer the window, the less of it lies beside the menu.
        away = std::max(1.0f, 16 / 9.0f / interface->Aspect());
        centre = {pauseCentre.x / std::sqrt(away), pauseCentre.y};
    }
    CameraTarget goal = UpdateCameraTarget(centre);
    goal.offset *= away;
    currentTarget = initialTarget;
    currentTarget.EaseTo(goal, initialCameraEaseType, elapsedTime, initialCameraEaseDuration);
    return true;
}

const CameraTarget& GUIScreen_GamePhoto::UpdateCameraTarget(Vec2 centre)
{
    const Player& player = *Player::Instance();
    const MainCamera& camera = *MainCamera::Instance();
    GUITouchInteraction& touch = *touchInteraction;
    float zoom = std::max(float(touch.zoom), LeastZoom);
    float z = defaultZ / zoom - player.cameraSettings.photoZoomOffset;
    // By the usual field of view: upright windows see more above and below the frame, but not within it.
    float seen = std::max(0.0f, -0.5f * z * std::tan(camera.defaultFOV * DegToRad));
    float reach = std::max(minPan, seen - player.cameraSettings.visualRadius);

    auto follow = [&](Vec2& drag, float threshold, bool& noise) {
        Vec2 now{touch.DragX(), touch.DragY()};
        noise |= (now - drag).SqrLength() >= Square(threshold);
        drag = now;
    };
    if (m_currentTool == Tool::Pan)
        follow(m_panDrag, panNoiseThreshold, m_noises.pan);
    else if (m_currentTool == Tool::Rotate)
        follow(m_rotateDrag, rotateNoiseThreshold, m_noises.rotate);
    m_noises.zoom |= std::fabs(zoom - m_previousZoom) >= zoomNoiseThreshold;
    m_previousZoom = zoom;

    Vec3 angles{m_rotateDrag.y, m_rotateDrag.x, touch.rotate};
    // The frame is as wide as the window's shorter side. In windows narrower than 4:3 it would show more, so the camera
    // goes nearer.
    float nearer = Clamp(camera.GetCamera().Aspect(), 1.0f, 4 / 3.0f) / (4 / 3.0f);
    Vec3 offset{m_panDrag.x * -reach, m_panDrag.y * -reach, z * nearer};
    if (IsMirrored()) {
        offset.x = -offset.x;
        angles.y = -angles.y;
        angles.z = -angles.z;
    }
    // His middle turns with the hero: head down he hangs below his board.
    const Vec3& middle = player.cameraSettings.cameraOffset;
    m_cameraTarget.pos = player.LookAtPos() - middle + player.GetTransform().WorldRotation() * middle;
    // The reindeer that pull him belong in the photo, too, but not behind the menu of the pause.
    Vec3 leader = player.GetTransform().WorldPosition() + middle - player.LookAtPos();
    if (IsOpen())
        m_cameraTarget.pos += leader * (MostAhead / std::max(leader.Length(), 2 * MostAhead));
    m_cameraTarget.offset = Quat::Euler(angles) * offset;
    m_cameraTarget.rotation = angles;
    m_cameraTarget.centre = centre;
    return m_cameraTarget;
}

// No two photos begin alike.
void GUIScreen_GamePhoto::BeginComposition()
{
    float side = IsMirrored() ? -1.0f : 1.0f;
    touchInteraction->Reset();
    m_previousZoom = automaticZoomRange.GetRandomValue();
    touchInteraction->zoom.Reset(m_previousZoom);
    m_rotateDrag.x = automaticOrbitYawRange.GetRandomValue() * side;
    m_rotateDrag.y = automaticOrbitPitchRange.GetRandomValue();
    m_panDrag.x = automaticPanXRange.GetRandomValue() * side;
    m_panDrag.y = automaticPanYRange.GetRandomValue();
}

CameraTarget GUIScreen_GamePhoto::GetAutomaticCameraTarget()
{
    BeginComposition();
    m_currentTool = Tool::None;
    return UpdateCameraTarget({0.5f, 0.5f});
}

// Tools.

void GUIScreen_GamePhoto::OnToolClicked(GUIButton& button)
{
    if (m_stateMachine.State() != State::WaitingForUser)
        return;
    bool isChosen = button.IsSelected();
    for (GUIButton* tool : {rotateButton.Get(), panButton.Get(), eyeButton.Get(), zoomButton.Get()})
        if (!isChosen || tool != &button)
            tool->SetSelected(false);
    m_currentTool = Tool::None;
    auto take = [&](Tool tool, const std::string& settings, Vec2 drag) {
        touchInteraction->ApplyDragSettings(settings);
        touchInteraction->ResetDrag(drag.x, drag.y);
        m_currentTool = tool;
    };
    if (isChosen && &button == rotateButton)
        take(Tool::Rotate, touchSettingsRotate, m_rotateDrag);
    else if (isChosen && &button == panButton)
        take(Tool::Pan, touchSettingsPan, m_panDrag);
    else if (isChosen)
        m_currentTool = &button == zoomButton ? Tool::Zoom : Tool::Eye;

    if (m_currentTool == Tool::None) {
        if (cameraToolTransition->IsShowing())
            HideCameraToolTransition();
    } else if (Controls::Scheme() == ControlScheme::Controller) {
        HideControls();
        cameraToolTransition->Show();
        const auto& tinted = button.contentTintWidgets;
        if (const Sprite* sign = tinted.empty() || !tinted[0] ? nullptr : tinted[0]->As<Sprite>())
            cameraToolSprite->SetSpriteName(sign->SpriteName());
    }
}

bool GUIScreen_GamePhoto::OnToolNavigate(GUIButton&, GUINavigationDir, bool)
{
    return cameraToolTransition->IsShowing();
}

void GUIScreen_GamePhoto::HideCameraToolTransition()
{
    cameraToolTransition->Hide();
    m_currentTool = Tool::None;
    for (GUIButton* tool : {rotateButton.Get(), panButton.Get(), eyeButton.Get(), zoomButton.Get()})
        tool->SetSelected(false);
    ShowControls();
}

void GUIScreen_GamePhoto::UpdateTool()
{
    if (cameraToolTransition->IsShowing())
        SteerByKeys();
    else if (m_currentTool == Tool::Eye && touchInteraction->IsHeld())
        LookWhereTouched();
}

void GUIScreen_GamePhoto::SteerByKeys()
{
    GUITouchInteraction& touch = *touchInteraction;
    Vec2 direction = GUICustomInput::Direction();
    float seconds = Time::UnscaledDelta();
    auto steer = [&](MomentumScalar& scalar, float along, float speed) {
        bool isPressed = !Approximately(along, 0);
        if (isPressed)
            scalar.Drag(seconds * along * speed);
        scalar.SetIsPressed(isPressed);
        scalar.Update();
    };
    if (m_currentTool == Tool::Zoom) {
        steer(touch.zoom, direction.y, touch.zoomSensitivity * 0.5f);
    } else {
        steer(touch.DragX(), direction.x, touch.CurrentDragSettings().dragSensitivityX * 2);
        steer(touch.DragY(), direction.y, touch.CurrentDragSettings().dragSensitivityY * 2);
    }
}

void GUIScreen_GamePhoto::LookWhereTouched()
{
    MainCamera& camera = *MainCamera::Instance();
    const Player* player = Player::Instance();
    camera.SetModelLookAtFixed(
        player ? camera.ProjectScreenLookAtPos(touchInteraction->LastTouchCenter(), player->LookAtPos()) : Vec3());
    m_overridingLookAtPos = true;
}

// One hum at a time.
static void Hum(const std::vector<Ref<Sound>>& sounds, double& next)
{
    double now = Time::RealSinceStart();
    if (now < next || sounds.empty())
        return;
    Ref<Sound> sound = Random::Pick(sounds);
    SoundManager::PlaySound(sound, SoundGroup::UI);
    next = now + (sound && sound->clip ? sound->clip->Length() : 0.1f);
}

void GUIScreen_GamePhoto::UpdateSounds()
{
    if (m_noises.pan || m_noises.rotate)
        Hum(quietCameraSounds, m_noises.nextQuiet);
    if (m_noises.zoom)
        Hum(loudCameraSounds, m_noises.nextLoud);
    m_noises.pan = m_noises.rotate = m_noises.zoom = false;
}

} // namespace vantrel
