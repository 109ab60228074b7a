#include "ui/core/GUITransition.h"

#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Panel.h"
#include "engine/gui/ScrollView.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(GUITransition, autoShow, showDelay, showDuration, hideDuration, hideDelay, showPos, hidePos, showScale,
       hideScale, showColor, hideColor, deactivateOnHide, easeType, soundType, showSound, hideSound)

void GUITransition::OnCreated()
{
    m_authoredPlace = GetTransform().Position();
    if (!showPos)
        showPos = m_authoredPlace;
    if (!hidePos)
        hidePos = m_authoredPlace;
    m_widget = GetComponent<Widget>();
    m_panel = GetComponent<Panel>();
    m_animatePosition = *showPos != *hidePos;
    m_animateScale = showScale != hideScale;
    bool sameColor = showColor.WithAlpha(1) == hideColor.WithAlpha(1);
    m_animateColor = !sameColor && m_widget;
    m_animateAlpha = sameColor && showColor.a != hideColor.a;
    SetPose(false);
}

float GUITransition::Alpha() const { return m_panel ? m_panel->Alpha() : m_widget ? m_widget->Alpha() : 1; }

void GUITransition::SetAlpha(float alpha)
{
    if (m_panel)
        m_panel->SetAlpha(alpha);
    else if (m_widget)
        m_widget->SetAlpha(alpha);
}

Vec3 GUITransition::Place() const
{
    return m_widget && m_widget->IsAnchored() ? m_authoredPlace + Vec3(m_widget->AnchorShift())
                                              : GetTransform().Position();
}

void GUITransition::SetPlace(Vec3 place)
{
    if (m_widget && m_widget->IsAnchored())
        m_widget->SetAnchorShift((place - m_authoredPlace).XY());
    else
        GetTransform().SetPosition(place);
}

// Upright windows are higher than templates know: what slides out there goes on until nothing of it is seen.
static Vec3 HiddenPlace(const GUITransition& one, Vec3 now)
{
    float canvas = Interface::CanvasHeight(), further = (canvas - Widget::CanvasHeight) / 2;
    float way = one.hidePos->y - one.showPos->y;
    bool slidesOut =
        way != 0 && one.deactivateOnHide && one.showScale == one.hideScale && one.showColor == one.hideColor;
    const Transform* parent = one.GetTransform().Parent();
    if (further <= 0 || !slidesOut || !parent)
        return *one.hidePos;
    float side = std::copysign(1.0f, way);
    Mat4 toParent = parent->Matrix().Inverse();
    float edge = toParent.Point({0, side * canvas / 2, 0}).y * side, nearest = edge;
    for (const Widget* widget : one.GetObject().GetComponentsInChildren<Widget>())
        // A list is longer than what is seen of it.
        if (!widget->GetComponentInParents<ScrollView>())
            for (Vec3 corner : widget->WorldCorners())
                nearest = std::min(nearest, toParent.Point(corner).y * side);
    // No further than the window's edge has moved out. While its parent is hidden beyond the other edge the object is a
    // whole window away, but the parent brings it back when it comes.
    float rest = std::clamp(edge - nearest - (one.hidePos->y - now.y) * side, 0.0f, further);
    return *one.hidePos + Vec3(0, side * rest, 0);
}

void GUITransition::SetPose(bool shown)
{
    if (m_animatePosition)
        SetPlace(shown ? *showPos : *hidePos);
    if (m_animateScale)
        GetTransform().SetScale(shown ? showScale : hideScale);
    if (m_animateColor)
        m_widget->SetColor(shown ? showColor : hideColor);
    if (m_animateAlpha)
        SetAlpha((shown ? showColor : hideColor).a);
}

void GUITransition::StopTweens()
{
    Tween::KillAll(GetTransform());
    Tween::KillAll(*this);
    // Others may have begun to change the same colour or opacity.
    if (m_animateColor || (m_animateAlpha && m_widget && !m_panel))
        Tween::KillAll(*m_widget);
    else if (m_animateAlpha && m_panel)
        Tween::KillAll(*m_panel);
}

void GUITransition::TweenTo(bool shown, float duration, float delay)
{
    auto begin = [&](Tween tween) { tween.SetDelay(delay).SetEase(easeType); };
    if (m_animatePosition)
        begin(Tween::Value(*this, &GUITransition::Place, &GUITransition::SetPlace,
                           shown ? *showPos : HiddenPlace(*this, Place()), duration));
    if (m_animateScale) {
        // Some easings swing past a scale of 0, and would show the object standing on its head, as a dot.
        float from = GetTransform().Scale().x, to = shown ? showScale : hideScale;
        begin(Tween::Custom(GetTransform(), duration, [&transform = GetTransform(), from, to](float t) {
            transform.SetScale(std::max(0.0f, LerpUnclamped(from, to, t)));
        }));
    }
    if (m_animateColor) {
        Color from = m_widget->GetColor(), to = shown ? showColor : hideColor;
        begin(Tween::Custom(*this, duration, [this, from, to](float t) { m_widget->SetColor(Lerp(from, to, t)); }));
    }
    if (m_animateAlpha) {
        float from = Alpha(), to = (shown ? showColor : hideColor).a;
        begin(Tween::Custom(*this, duration, [this, from, to](float t) { SetAlpha(Lerp(from, to, t)); }));
    }
}

void GUITransition::PlaySounds(Sound* shared, Sound* own)
{
    SoundManager::PlaySoundFrameUnique(shared, SoundGroup::UI);
    SoundManager::PlaySoundFrameUnique(own, SoundGroup::UI);
}

float GUITransition::Show()
{
    if (IsShowing())
        return 0;
    if (showDuration <= 0) {
        SnapShow();
        return 0;
    }
    // Hidden and shown again within one frame it hasn't moved yet, and must not jump to where it hides.
    bool stillStands = m_state == State::Hiding && m_timer >= hideDuration;
    m_state = State::Showing;
    GetObject().SetActive(true);
    StopTweens();
    if (!stillStands) {
        SetPose(false);
        if (m_animatePosition)
            SetPlace(HiddenPlace(*this, Place()));
    }
    TweenTo(true, showDuration, showDelay);
    PlaySounds(SoundManager::GetTransitionShowSound(soundType), showSound);
    return m_timer = showDuration + showDelay;
}

float GUITransition::Hide()
{
    if (!IsShowing())
        return 0;
    if (hideDuration <= 0) {
        SnapHide();
        return 0;
    }
    StopTweens();
    TweenTo(false, hideDuration, hideDelay);
    m_state = State::Hiding;
    PlaySounds(SoundManager::GetTransitionHideSound(soundType), hideSound);
    return m_timer = hideDuration + hideDelay;
}

void GUITransition::SnapShow()
{
    m_state = State::Shown;
    GetObject().SetActive(true);
    StopTweens();
    SetPose(true);
}

void GUITransition::SnapHide()
{
    StopTweens();
    SetPose(false);
    m_state = State::Hidden;
    if (deactivateOnHide)
        GetObject().SetActive(false);
}

float GUITransition::SetVisible(bool show, bool snap)
{
    if (!snap)
        return show ? Show() : Hide();
    show ? SnapShow() : SnapHide();
    return 0;
}

void GUITransition::OnStarted()
{
    if (!IsShowing())
        SnapHide();
}

void GUITransition::OnFrame()
{
    if (!IsTransitioning())
        return;
    m_timer -= Time::UnscaledDelta();
    if (m_timer <= 0)
        m_state == State::Hiding ? SnapHide() : SnapShow();
}

template <class Function>
static float Longest(const GUITransitions& transitions, Function function)
{
    float longest = 0;
    for (const Ref<GUITransition>& one : transitions)
        if (one)
            longest = std::max(longest, function(*one));
    return longest;
}

float GUITransitionUtils::ShowAll(const GUITransitions& transitions)
{
    return Longest(transitions, [](GUITransition& one) { return one.Show(); });
}

float GUITransitionUtils::HideAll(const GUITransitions& transitions)
{
    return Longest(transitions, [](GUITransition& one) { return one.Hide(); });
}

float GUITransitionUtils::AutoShowAll(const GUITransitions& transitions)
{
    return Longest(transitions, [](GUITransition& one) { return one.autoShow ? one.Show() : 0; });
}

void GUITransitionUtils::SnapHideAll(const GUITransitions& transitions)
{
    for (const Ref<GUITransition>& one : transitions)
        if (one)
            one->SnapHide();
}

void GUITransitionUtils::SetVisibleAll(const GUITransitions& transitions, bool visible)
{
    visible ? ShowAll(transitions) : HideAll(transitions);
}

void GUITransitionUtils::SetActiveAll(const GUITransitions& transitions, bool active)
{
    for (const Ref<GUITransition>& one : transitions)
        if (one)
            one->GetObject().SetActive(active);
}

bool GUITransitionUtils::AreAnyShowing(const GUITransitions& transitions)
{
    return std::any_of(transitions.begin(), transitions.end(), [](auto& one) { return one && one->IsShowing(); });
}

bool GUITransitionUtils::AreAllHidden(const GUITransitions& transitions)
{
    return std::all_of(transitions.begin(), transitions.end(), [](auto& one) { return !one || one->IsHidden(); });
}

GUITransitions GUITransitionUtils::Collect(Object& root)
{
    GUITransitions transitions;
    for (GUITransition* one : root.GetComponentsInChildren<GUITransition>(true))
        transitions.push_back(one);
    SetActiveAll(transitions, true);
    return transitions;
}

} // namespace vantrel
