#include "ui/core/GUIWorldSpaceLabel.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/tween/Tween.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(GUIWorldSpaceLabel, costumeIcon, costumeBack, label, icon, root, background, showDuration, hideDuration,
       baseWidth, minWidth, maxWidth, constrainToScreen, screenPaddingLeft, screenPaddingRight, screenPaddingTop,
       screenPaddingBottom, warningObject, warningSound, warningInterval, warningCount)

// Seconds before the next blink in which the warning is dark.
static constexpr float DarkTime = 0.2f;

const std::string& GUIWorldSpaceLabel::Text() const { return label->GetText(); }
int GUIWorldSpaceLabel::Width() const { return background->Width(); }
void GUIWorldSpaceLabel::SetIconName(const std::string& name) { icon->SetSpriteName(name); }
void GUIWorldSpaceLabel::SetCostumeIconName(const std::string& name) { costumeIcon->SetSpriteName(name); }

void GUIWorldSpaceLabel::SetText(const std::string& text)
{
    label->SetText(text);
    background->SetWidth(int(std::clamp(label->PrintedSize().x + baseWidth, minWidth, maxWidth)));
}

void GUIWorldSpaceLabel::OnCreated() { m_follower = GetComponent<GUIGameObjectFollower>(); }

void GUIWorldSpaceLabel::OnEnabled()
{
    root->SetAlpha(0);
    m_state.SetState(State::Init);
    m_warningsShown = 0;
    m_timeUntilWarning = 0;
    warningObject->SetActive(false);
}

void GUIWorldSpaceLabel::OnDisabled()
{
    m_state.SetState(State::Hidden);
    // When the whole label is destroyed its parts may have gone first.
    if (!root)
        return;
    Tween::KillAll(*root);
    root->SetAlpha(0);
}

void GUIWorldSpaceLabel::ShowLabel()
{
    Tween::KillAll(*icon);
    icon->SetAlpha(1);
    m_iconIsVisible = true;
    m_timeUntilWarning = warningInterval;
    Tween::KillAll(*root);
    root->SetAlpha(0);
    Tween::Value(*root, &Panel::Alpha, &Panel::SetAlpha, 1, showDuration);
    m_state.SetState(State::Showing);
}

void GUIWorldSpaceLabel::HideLabel()
{
    Tween::KillAll(*root);
    Tween::Value(*root, &Panel::Alpha, &Panel::SetAlpha, 0, hideDuration);
    m_state.SetState(State::Hiding);
}

void GUIWorldSpaceLabel::OnFrame()
{
    m_state.UpdateState();
    if (m_state.State() == State::Hiding && m_state.StateRealTime() >= hideDuration)
        m_state.SetState(State::Hidden);
    UpdateWarning();
}

void GUIWorldSpaceLabel::UpdateWarning()
{
    if (m_warningsShown >= warningCount && m_timeUntilWarning <= 0)
        return;
    m_timeUntilWarning -= Time::Delta();
    if (m_timeUntilWarning <= 0 && m_warningsShown < warningCount) {
        m_warningsShown++;
        m_timeUntilWarning = warningInterval;
        warningObject->SetActive(true);
        SoundManager::PlaySound(warningSound, SoundGroup::UI);
    } else if (m_timeUntilWarning < DarkTime) {
        warningObject->SetActive(false);
    }
}

void GUIWorldSpaceLabel::OnLateFrame()
{
    if (m_follower && m_follower->IsOnScreen() && std::exchange(m_iconIsVisible, false))
        Tween::Value(*icon, &Widget::Alpha, &Widget::SetAlpha, 0, hideDuration);
    if (!constrainToScreen)
        return;
    float halfWidth = float(GUIUtils::UIWidth() / 2), halfHeight = float(GUIUtils::UIHeight() / 2);
    float beyondPadding = float(std::max(Width() - PaddedWidth, 0));
    Vec3 place = GetTransform().Position();
    auto within = [](float value, float least, float most) { return std::max(std::min(value, most), least); };
    place.x = within(place.x, screenPaddingLeft - halfWidth, halfWidth - screenPaddingRight - beyondPadding);
    place.y = within(place.y, screenPaddingBottom - halfHeight, halfHeight - screenPaddingTop);
    GetTransform().SetPosition(place);
}

} // namespace vantrel
