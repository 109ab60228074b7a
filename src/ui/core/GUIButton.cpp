#include "ui/core/GUIButton.h"

#include "engine/content/Fields.h"
#include "engine/gui/TextField.h"
#include "engine/picture/Screen.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

using Navigation = GUIButton::Navigation;
FIELDS(Navigation, startSelected, priority, lockToPriority, ignoreRepeatHorizontal, ignoreRepeatVertical, up, down,
       left, right)
FIELDS(GUIButton, toggleMode, sprite, content, contentTintWidgets, contentLabels, soundType, allowDisabledClicks,
       canViewBeDragged, navigation, m_theme)
FIELDS(GUIButtonTheme, defaultSpriteSize, pressedContentOffset, pressedScale, selectedScale, normalSpriteName,
       normalContentTintColour, normalContentLabelTheme, pressedSpriteName, selectedContentTintColour,
       selectedContentLabelTheme, normalFocusedSpriteName, normalFocusedContentTintColour,
       normalFocusedContentLabelTheme, pressedFocusedSpriteName, normalDisabledSpriteName,
       normalDisabledContentTintColour, pressedDisabledSpriteName, normalDisabledContentLabelTheme)

// The two halves of a double click lie closer together, in seconds.
static constexpr double DoubleClick = 0.3;

static bool IsController() { return Controls::Scheme() == ControlScheme::Controller; }

void GUIButton::OnCreated() { m_initialLocalScale = (content ? *content : GetTransform()).Scale(); }

void GUIButton::OnEnabled()
{
    s_instances->push_back(this);
    m_dragScrollView = GetComponent<ScrollHandle>();
    m_cancelOnDrag = canViewBeDragged || m_dragScrollView;
    Listen(Controls::SchemeChanged, &GUIButton::OnSchemeChanged);
    // A button that was switched off while pressed has missed the release.
    if (m_state == State::Pressed)
        m_state = State::Normal;
    UpdateThemeState();
    if (navigation.startSelected && IsController() && GUIScreenManager::IsInitialised())
        Interface::Select(&GetObject());
}

void GUIButton::OnDisabled()
{
    std::erase(*s_instances, this);
    SetFocused(false);
}

void GUIButton::SetTheme(GUIButtonTheme* theme)
{
    if (!theme) {
        Log::Error("Attempted to set null theme on button: ", GetObject().Path());
        return;
    }
    m_theme = theme;
    UpdateThemeState();
}

void GUIButton::SetDisabled(bool disabled)
{
    if (std::exchange(m_isDisabled, disabled) != disabled)
        UpdateThemeState();
}

void GUIButton::SetCurrentState(State state)
{
    m_state = state;
    UpdateThemeState();
}

void GUIButton::SetSelected(bool selected)
{
    if (selected) {
        SetCurrentState(State::Selected);
        FocusInScrollView();
    } else if (m_state == State::Selected) {
        SetCurrentState(State::Normal);
    }
}

void GUIButton::SetFocused(bool focused)
{
    if (std::exchange(m_isFocused, focused) == focused)
        return;
    UpdateThemeState();
    Focused.Raise(*this, focused);
}

void GUIButton::UpdateThemeState(State state)
{
    if (m_theme)
        m_theme->ApplyToButton(*this, state, m_isDisabled, m_isFocused);
}

void GUIButton::OnPress(bool isPressed)
{
    if (GUIScreenManager::IsBlocked()) {
        // Let go while screens change it clicks nothing, but comes up again.
        if (!isPressed && m_state == State::Pressed)
            SetCurrentState(State::Normal);
        return;
    }
    if (isPressed)
        Press();
    else
        Release();
}

void GUIButton::Press()
{
    if (m_state == State::Pressed || (m_state == State::Selected && toggleMode == ToggleMode::StickyToggle))
        return;
    m_isDoubleClick = Time::RealSinceStart() - m_releaseTime < DoubleClick;
    if (m_state == State::Normal)
        SetCurrentState(State::Pressed);
    SoundManager::PlaySound(SoundManager::GetButtonPressSound(soundType), SoundGroup::UI);
}

void GUIButton::Release()
{
    if (m_state == State::Normal || (m_state == State::Selected && toggleMode == ToggleMode::StickyToggle))
        return;
    // A disabled one has switched nothing, so the next press isn't its second half.
    if (!m_isDisabled)
        m_releaseTime = Time::RealSinceStart();
    // The second half of a double click would switch back what the first one has switched.
    if (std::exchange(m_isDoubleClick, false) && toggleMode == ToggleMode::Toggle) {
        if (m_state == State::Pressed)
            SetCurrentState(State::Normal);
        return;
    }
    bool becomesSelected = m_state == State::Pressed && toggleMode != ToggleMode::None && !m_isDisabled;
    SetCurrentState(becomesSelected ? State::Selected : State::Normal);
    if (!becomesSelected)
        SoundManager::PlaySound(SoundManager::GetButtonReleaseSound(soundType), SoundGroup::UI);
    if (m_isDisabled && !allowDisabledClicks)
        return;
    Ref<GUIButton> self = this;
    DoClick();
    if (self)
        Clicked.Raise(*this);
    if (self)
        Released.Raise(*this);
}

void GUIButton::OnDrag(Vec2)
{
    float distance = float(Screen::Height()) * DragScrollViewCancelDistance;
    if (m_cancelOnDrag && m_state == State::Pressed && Interface::TotalDrag().Length() >= distance)
        SetCurrentState(State::Normal);
}

void GUIButton::OnDragOut()
{
    if (!m_cancelOnDrag && m_state == State::Pressed)
        SetCurrentState(State::Normal);
}

bool GUIButton::CheckPriorityLock() const
{
    const Object* selected = Interface::Selected();
    const GUIButton* other = selected ? selected->GetComponent<GUIButton>() : nullptr;
    // A button that has closed with its menu no longer keeps the selection.
    return other && other->navigation.lockToPriority && other->navigation.priority > navigation.priority &&
           other->CanBeFound();
}

void GUIButton::OnSelect(bool value)
{
    if (!value && m_state == State::Pressed) {
        SoundManager::PlaySound(SoundManager::GetButtonReleaseSound(soundType), SoundGroup::UI);
        SetCurrentState(State::Normal);
    }
    SetFocused(value);
    if (m_isFocused && IsController())
        FocusInScrollView();
}

void GUIButton::OnHover(bool isOver)
{
    const Object* selected = Interface::Selected();
    if (isOver && (!selected || !selected->GetComponent<TextField>()))
        Interface::SelectPointed(&GetObject());
}

void GUIButton::SelectDefault()
{
    GUIButton* best = nullptr;
    int highest = -1;
    for (GUIButton* button : *s_instances) {
        int score = button->navigation.priority + (button->IsSelected() ? 2 : 0);
        if (score > highest && button->CanBeFound()) {
            best = button;
            highest = score;
        }
    }
    Interface::Select(best ? &best->GetObject() : nullptr);
}

bool GUIButton::Navigate(GUINavigationDir navigationDir, bool isRepeat)
{
    if (!IsActiveAndEnabled())
        return false;
    bool isVertical = navigationDir == GUINavigationDir::Up || navigationDir == GUINavigationDir::Down;
    if (isRepeat && (isVertical ? navigation.ignoreRepeatVertical : navigation.ignoreRepeatHorizontal))
        return false;
    if (CustomNavigate && CustomNavigate(*this, navigationDir, isRepeat))
        return true;
    Object* target = GetNavigationTarget(navigationDir);
    if (!target)
        return false;
    Interface::Select(target);
    return true;
}

// Follows the neighbours that are set for a direction, past those that are switched off. Gives the last button reached:
// without a target the search by distance goes on from there.
const GUIButton* GUIButton::FollowFixed(Ref<Object> Navigation::*way, Object*& target) const
{
    const GUIButton* button = this;
    std::vector<const GUIButton*> passed;
    while (Object* next = button->navigation.*way) {
        if (next->IsActiveInHierarchy()) {
            target = next;
            break;
        }
        const GUIButton* nextButton = next->GetComponent<GUIButton>();
        passed.push_back(button);
        if (!nextButton || Contains(passed, nextButton))
            break;
        button = nextButton;
    }
    return button;
}

Object* GUIButton::GetNavigationTarget(GUINavigationDir navigationDir) const
{
    struct Way {
        Ref<Object> Navigation::*fixed;
        Vec2 direction;
        // How much distances in x and y count. Along the direction it is twice as much, so that the next row comes
        // before the one behind it.
        Vec2 weights;
    };
    static const std::map<GUINavigationDir, Way> ways{
        {GUINavigationDir::Up, {&Navigation::up, {0, 1}, {1, 2}}},
        {GUINavigationDir::Down, {&Navigation::down, {0, -1}, {1, 2}}},
        {GUINavigationDir::Left, {&Navigation::left, {-1, 0}, {2, 1}}},
        {GUINavigationDir::Right, {&Navigation::right, {1, 0}, {2, 1}}},
    };
    auto found = ways.find(navigationDir);
    if (found == ways.end())
        return nullptr;
    const Way& way = found->second;
    Object* target = nullptr;
    const GUIButton* last = FollowFixed(way.fixed, target);
    return target ? target : last->FindNearest(way.direction, way.weights);
}

Object* GUIButton::FindNearest(Vec2 direction, Vec2 weights) const
{
    Vec2 center = GetCenter(GetObject());
    const auto* list = GetComponentInParents<ScrollView>(true);
    GUIButton* nearest = nullptr;
    // From a row of a list to its other rows first, however near something beside the list stands.
    std::pair least{true, Infinity};
    for (GUIButton* other : *s_instances) {
        if (other == this || other->navigation.priority < -1 ||
            (navigation.lockToPriority && other->navigation.priority < navigation.priority))
            continue;
        Vec2 way = GetCenter(other->GetObject()) - center;
        // Within about 45 degrees.
        if (Dot(direction, way.Normalized()) < 0.707f)
            continue;
        std::pair distance{list && other->GetComponentInParents<ScrollView>(true) != list,
                           Vec2(way.x * weights.x, way.y * weights.y).SqrLength()};
        if (distance <= least && other->CanBeFound() && IsWithinReach(*other)) {
            least = distance;
            nearest = other;
        }
    }
    return nearest ? &nearest->GetObject() : nullptr;
}

bool GUIButton::IsFixedNavigationTarget(const Object* go) const
{
    return go && (go == navigation.up.Get() || go == navigation.down.Get() || go == navigation.left.Get() ||
                  go == navigation.right.Get());
}

Vec2 GUIButton::GetCenter(const Object& go)
{
    auto area = Interface::AreaOf(go);
    return area ? area->Center() : go.WorldPosition().XY();
}

// What is hidden can't be chosen, but what is about to come can: it begins small or clear.
bool GUIButton::CanBeFound() const
{
    // A button in the world can be selected only while it can be touched.
    if (const auto* box = GetComponent<TouchBox>(); box && (!box->IsEnabled() || !Interface::AreaOf(GetObject())))
        return false;
    bool isComing = false;
    for (const Object* object = &GetObject(); object; object = object->Parent())
        if (const auto* transition = object->GetComponent<GUITransition>()) {
            if (!transition->IsShowing())
                return false;
            isComing |= transition->IsTransitioning();
        }
    if (GUICatcher::IsOver(GetObject()))
        return false;
    const auto* panel = GetComponentInParents<Panel>(true);
    return isComing || ((!panel || panel->WholeAlpha() >= 0.01f) && GetTransform().WorldScale().x != 0);
}

// Rows that are scrolled out of sight are found from within their list only.
bool GUIButton::IsWithinReach(const GUIButton& other) const
{
    const auto* view = other.GetComponentInParents<ScrollView>(true);
    return !view || view == GetComponentInParents<ScrollView>(true) ||
           view->Shows(other.GetTransform().WorldPosition());
}

void GUIButton::FocusInScrollView()
{
    ScrollView* view = m_dragScrollView ? m_dragScrollView->GetComponentInParents<ScrollView>(true) : nullptr;
    if (!view)
        return;
    Vec2 wanted = view->GetTransform().FromWorld(GetTransform().WorldPosition()).XY();
    Vec2 offset = view->ClipOffset();
    Vec2 half = view->clipSize * 0.5f;
    // Content that fits stays where it is.
    const Bounds& bounds = view->ContentBounds();
    if (view->movesHorizontally && bounds.max.x - bounds.min.x > half.x * 2)
        offset.x = Clamp(wanted.x, bounds.min.x + half.x, bounds.max.x - half.x);
    if (view->movesVertically && bounds.max.y - bounds.min.y > half.y * 2)
        offset.y = Clamp(wanted.y, bounds.min.y + half.y, bounds.max.y - half.y);
    view->SpringTo(offset);
}

const std::string& GUIButtonTheme::SpriteFor(GUIButton::State state, bool isDisabled, bool isFocused) const
{
    auto choose = [&](const std::string& normal, const std::string& focused,
                      const std::string& disabled) -> const std::string& {
        // Some themes draw a focused button like any other, and leave it to the frame around it to tell. There the
        // picture can show that the button is disabled.
        bool showsFocus = isFocused && !(isDisabled && focused == normal);
        return showsFocus ? focused : isDisabled ? disabled : normal;
    };
    switch (state) {
    case GUIButton::State::Selected: return isFocused ? pressedFocusedSpriteName : pressedSpriteName;
    case GUIButton::State::Pressed:
        return choose(pressedSpriteName, pressedFocusedSpriteName, pressedDisabledSpriteName);
    default: return choose(normalSpriteName, normalFocusedSpriteName, normalDisabledSpriteName);
    }
}

void GUIButtonTheme::ApplyToButton(GUIButton& button, GUIButton::State state, bool isDisabled, bool isFocused) const
{
    bool isSelected = state == GUIButton::State::Selected;
    if (Controls::Scheme() == ControlScheme::Touch)
        isFocused = isSelected;

    if (button.sprite) {
        button.sprite->SetSpriteName(SpriteFor(state, isDisabled, isFocused));
        Vec3 sunk{float(button.sprite->Width()) / defaultSpriteSize.x * pressedContentOffset.x,
                  float(button.sprite->Height()) / defaultSpriteSize.y * pressedContentOffset.y, 0};
        if (button.content)
            button.content->SetPosition(state == GUIButton::State::Normal ? Vec3() : sunk);
    }
    if (pressedScale != 1 || selectedScale != 1) {
        float scale = isSelected ? selectedScale : state == GUIButton::State::Pressed ? pressedScale : 1;
        (button.content ? *button.content : button.GetTransform()).SetScale(button.InitialLocalScale() * scale);
    }
    const Color& tint = isSelected   ? selectedContentTintColour
                        : isFocused  ? normalFocusedContentTintColour
                        : isDisabled ? normalDisabledContentTintColour
                                     : normalContentTintColour;
    for (const Ref<Widget>& widget : button.contentTintWidgets)
        widget->SetColor(tint);
    // The label of a disabled button tells so even when keys have selected it, and its tint no longer does.
    const GUILabelTheme* labelTheme = isSelected   ? selectedContentLabelTheme
                                      : isDisabled ? normalDisabledContentLabelTheme
                                      : isFocused  ? normalFocusedContentLabelTheme
                                                   : normalContentLabelTheme;
    for (const Ref<Label>& label : button.contentLabels)
        if (labelTheme)
            labelTheme->ApplyToLabel(*label);
}

} // namespace vantrel
