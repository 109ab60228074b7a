#include "ui/core/GUIWidgets.h"

#include "core/AppInfo.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/input/InputDevice.h"
#include "engine/picture/Screen.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(GUIMirrorFlip, middle)
FIELDS(GUICopyWidgetAlpha, widget)
FIELDS(GUICopyWidgetAspect, widget)
FIELDS(GUIViewport)
FIELDS(GUIUVScroller, speed, useRealTime, wrap)
FIELDS(GUINewSticker, pivot)
FIELDS(GUINotificationIndicator, label)
FIELDS(GUIVersionLabel, label, text)
FIELDS(GUIFPSLabel, label)
FIELDS(GUILinkLabel, label, url)
FIELDS(GUIIconShadow, parentSprite)
FIELDS(GUIDeviceHint, touch, keys, pad, signPad)
FIELDS(GUITextPlate, label, padding)
FIELDS(GUISelectedToggle, defaultObject, selectedObject)

void GUIMirrorFlip::OnEnabled()
{
    m_widget = GetComponent<Widget>();
    UpdateFlip(MainCamera::Instance() && MainCamera::Instance()->FlipHorizontal());
}

void GUIMirrorFlip::UpdateFlip(bool isFlipped)
{
    if (std::exchange(m_isFlipped, isFlipped) == isFlipped)
        return;
    Vec3 position = GetTransform().Position();
    if (m_widget) {
        // Pivots are numbered in rows of three: left, middle, right.
        int pivot = int(m_widget->GetPivot());
        m_widget->SetPivot(Pivot(pivot + 2 - 2 * (pivot % 3)));
        for (std::optional<Anchor>* anchor : {&m_widget->leftAnchor, &m_widget->rightAnchor})
            if (*anchor) {
                (*anchor)->relative = 1 - (*anchor)->relative;
                (*anchor)->offset = -(*anchor)->offset;
            }
        m_widget->UpdateAnchors();
    }
    GetTransform().SetScale({isFlipped ? -1.0f : 1.0f, 1, 1});
    GetTransform().SetPosition(position + Vec3(isFlipped ? 2 * middle : -2 * middle, 0, 0));
}

void GUICopyWidgetAlpha::OnCreated()
{
    if (const Renderer* renderer = GetComponent<Renderer>())
        m_material = renderer->SharedMaterial();
}

void GUICopyWidgetAlpha::OnLateFrame()
{
    if (m_material && widget && std::exchange(m_lastAlpha, widget->Alpha()) != widget->Alpha())
        m_material->SetNumber("_Alpha", widget->Alpha());
}

void GUICopyWidgetAspect::OnLateFrame()
{
    if (!widget || widget->Height() <= 0)
        return;
    float aspect = float(widget->Width()) / float(widget->Height());
    if (std::exchange(m_lastAspect, aspect) == aspect)
        return;
    Vec3 scale = GetTransform().Scale();
    GetTransform().SetScale({aspect * scale.y, scale.y, scale.z});
}

void GUIViewport::OnLateFrame()
{
    Super::OnLateFrame();
    auto* camera = GetComponent<Camera>();
    const Camera* canvas = Interface::GetCamera();
    if (!camera || !canvas)
        return;
    Vec2 screen{float(Screen::Width()), float(Screen::Height())};
    Vec2 center = canvas->WorldToScreen(GetTransform().WorldPosition()).XY();
    Vec2 size = Vec2{float(Width()), float(Height())} / Interface::PixelSizeAdjustment();
    camera->viewport = {(center.x - size.x / 2) / screen.x, (center.y - size.y / 2) / screen.y, size.x / screen.x,
                        size.y / screen.y};
}

void GUIUVScroller::OnFrame()
{
    if (!m_texture)
        return;
    float seconds = useRealTime ? Time::UnscaledDelta() : Time::Delta();
    auto move = [&](float at, float by) {
        at += by * seconds;
        return wrap && (at < 0 || at > 1) ? at - std::floor(at) : at;
    };
    Rect rect = m_texture->TextureRect();
    m_texture->SetTextureRect({move(rect.x, speed.x), move(rect.y, speed.y), rect.width, rect.height});
}

void GUINewSticker::SetShowing(bool showing)
{
    if (m_isShowing)
        return showing ? void() : Hide();
    m_tween.Kill();
    pivot->SetScale(1);
    pivot->GetObject().SetActive(showing);
    m_isShowing = showing;
}

void GUINewSticker::Hide()
{
    if (!std::exchange(m_isShowing, false))
        return;
    m_tween = Tween::Scale(*pivot, {}, 0.35f).SetEase(Ease::BackIn).OnDone(this, &GUINewSticker::FinishHiding);
}

void GUINewSticker::FinishHiding() { pivot->GetObject().SetActive(false); }

void GUINotificationIndicator::SetCount(int count)
{
    if (std::exchange(m_count, count) == count)
        return;
    if (count > 0)
        label->SetText(Language::Number(count));
    GetObject().SetActive(count > 0);
}

void GUIVersionLabel::OnEnabled()
{
    std::string version = AppInfo::Version();
    if (AppInfo::VersionCode() != 0)
        version = Format("{0} ({1})", version, AppInfo::VersionCode());
    GUIUtils::SetTerm(*label, text, version);
}

void GUIFPSLabel::OnLateFrame()
{
    if (Time::Delta() > std::numeric_limits<float>::min())
        label->SetText(Format("{0:0} FPS", 1 / Time::Delta()));
}

void GUILinkLabel::OnEnabled() { label->SetText(Format(url, Language::Current().code)); }

void GUIIconShadow::OnFrame()
{
    if (m_sprite && parentSprite)
        m_sprite->SetSpriteName(parentSprite->SpriteName());
}

void GUITextPlate::OnLateFrame() { GetComponent<Widget>()->SetWidth(int(label->PrintedSize().x) + padding); }

void GUIDeviceHint::OnFrame()
{
    InputDevice device = DeviceInHand();
    if (device == InputDevice::SignPad && !signPad)
        device = InputDevice::Pad;
    for (auto [hint, itsDevice] : {std::pair(touch.Get(), InputDevice::Touch),
                                   {keys.Get(), InputDevice::Keys},
                                   {pad.Get(), InputDevice::Pad},
                                   {signPad.Get(), InputDevice::SignPad}})
        if (hint)
            hint->SetActive(device == itsDevice);
}

void GUISelectedToggle::OnSelect(bool isSelected)
{
    if (defaultObject)
        defaultObject->SetActive(!isSelected);
    if (selectedObject)
        selectedObject->SetActive(isSelected);
}

} // namespace vantrel
