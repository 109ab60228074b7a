// The button of all menus. By touch a press and a release click it; by keys and pads one button at a time is selected
// and the selection moves to neighbours. How it looks in each state stands in a GUIButtonTheme.
#pragma once

#include "engine/gui/Interface.h"
#include "engine/gui/Pictures.h"
#include "engine/gui/ScrollView.h"
#include "engine/input/Controls.h"
#include "ui/core/GUILabelTheme.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIButtonTheme;

class GUIButton : public Component, public TouchReceiver, public IGUINavigatable {
    COMPONENT(GUIButton, Component)
public:
    enum class ToggleMode { None, Toggle, StickyToggle };
    enum class State { Normal, Pressed, Selected };

    struct Navigation {
        RECORD(Navigation)
        bool startSelected = false;
        // Below -1 arrow keys come here only from buttons that name this one as their neighbour.
        int priority = 0;
        // Keeps the selection from buttons of lower priority.
        bool lockToPriority = false;
        bool ignoreRepeatHorizontal = false;
        bool ignoreRepeatVertical = false;
        Ref<Object> up, down, left, right;
    };

    // A share of the screen's height: dragged this far, a press is meant for the list.
    static constexpr float DragScrollViewCancelDistance = 0.04f;

    ToggleMode toggleMode = ToggleMode::None;
    Ref<Sprite> sprite;
    Ref<Transform> content;
    std::vector<Ref<Widget>> contentTintWidgets;
    std::vector<Ref<Label>> contentLabels;
    ButtonSoundType soundType = ButtonSoundType::Normal;
    bool allowDisabledClicks = false;
    bool canViewBeDragged = false;
    Navigation navigation;

    using FocusedDelegate = Delegate<void(GUIButton&, bool)>;
    using CustomNavigateDelegate = Delegate<bool(GUIButton&, GUINavigationDir, bool)>;

    Event<GUIButton&> Clicked;
    Event<GUIButton&> Released;
    Event<GUIButton&, bool> Focused;
    // True when it has taken care of the direction.
    CustomNavigateDelegate CustomNavigate;

    GUIButtonTheme* Theme() const { return m_theme; }
    void SetTheme(GUIButtonTheme* theme);
    bool IsDisabled() const { return m_isDisabled; }
    void SetDisabled(bool disabled);
    State CurrentState() const { return m_state; }
    void SetCurrentState(State state);
    bool IsSelected() const { return m_state == State::Selected; }
    void SetSelected(bool selected);
    bool IsFocused() const { return m_isFocused; }
    void SetFocused(bool focused);
    Vec3 InitialLocalScale() const { return m_initialLocalScale; }

    // The best button on the screen, or none.
    static void SelectDefault();
    bool Navigate(GUINavigationDir navigationDir, bool isRepeat) override;
    Object* GetNavigationTarget(GUINavigationDir navigationDir) const;
    bool IsFixedNavigationTarget(const Object* go) const;
    // On the screen.
    static Vec2 GetCenter(const Object& go);

    void UpdateThemeState() { UpdateThemeState(ShownState()); }
    void UpdateThemeState(State state);
    void FocusInScrollView();

    void OnPress(bool isPressed) override;
    void OnDrag(Vec2 delta) override;
    void OnDragOut() override;
    void OnSelect(bool value) override;
    bool AcceptsSelection() override { return !CheckPriorityLock(); }
    void OnHover(bool value) override;

protected:
    // What this kind of button does.
    virtual void DoClick() {}
    // The state that its theme draws. A toggle that is on looks selected.
    virtual State ShownState() const { return m_state; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Press();
    void Release();
    void OnSchemeChanged(ControlScheme) { UpdateThemeState(); }
    bool CheckPriorityLock() const;
    const GUIButton* FollowFixed(Ref<Object> Navigation::*way, Object*& target) const;
    bool CanBeFound() const;
    bool IsWithinReach(const GUIButton& other) const;
    Object* FindNearest(Vec2 direction, Vec2 weights) const;

    static inline PerGame<std::vector<GUIButton*>> s_instances;
    Vec3 m_initialLocalScale = Vec3::One;
    State m_state = State::Normal;
    bool m_isFocused = false;
    bool m_isDisabled = false;
    bool m_cancelOnDrag = false;
    bool m_isDoubleClick = false;
    // When it was last let go while it was enabled, in real seconds.
    double m_releaseTime = -1;
    Ref<ScrollHandle> m_dragScrollView;
    Ref<GUIButtonTheme> m_theme;
};

class GUIButtonTheme : public Asset {
    ASSET(GUIButtonTheme, Asset)
public:
    Vec2 defaultSpriteSize{512, 512};
    // How far the content sinks in a sprite of that size; in a smaller one it is less.
    Vec2 pressedContentOffset{0, -15};
    float pressedScale = 1;
    float selectedScale = 1;
    std::string normalSpriteName;
    Color normalContentTintColour;
    Ref<GUILabelTheme> normalContentLabelTheme;
    std::string pressedSpriteName;
    Color selectedContentTintColour;
    Ref<GUILabelTheme> selectedContentLabelTheme;
    std::string normalFocusedSpriteName;
    Color normalFocusedContentTintColour;
    Ref<GUILabelTheme> normalFocusedContentLabelTheme;
    std::string pressedFocusedSpriteName;
    std::string normalDisabledSpriteName;
    Color normalDisabledContentTintColour;
    std::string pressedDisabledSpriteName;
    Ref<GUILabelTheme> normalDisabledContentLabelTheme;

    void ApplyToButton(GUIButton& button, GUIButton::State state, bool isDisabled, bool isFocused) const;

private:
    const std::string& SpriteFor(GUIButton::State state, bool isDisabled, bool isFocused) const;
};

} // namespace vantrel
