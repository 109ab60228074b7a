// Follows something in the ride and says whose it is. What is still beyond the picture is named at its edge.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIGameObjectFollower.h"

namespace engine {
class Label;
class Panel;
class Sprite;
class Widget;
} // namespace engine

namespace vantrel {

class Sound;

class GUIWorldSpaceLabel : public Component {
    COMPONENT(GUIWorldSpaceLabel, Component)
public:
    enum class State { Init, Showing, Hiding, Hidden };
    // Holds back at the edge what its follower has placed.
    static constexpr int FrameOrder = GUIGameObjectFollower::FrameOrder + 1;
    // screenPaddingRight leaves room for a label of this width. A wider label is held back further.
    static constexpr int PaddedWidth = 300;

    Needed<Sprite> costumeIcon, costumeBack;
    Needed<Label> label;
    // A picture of what it follows, until that itself can be seen.
    Needed<Sprite> icon;
    Needed<Panel> root;
    // As wide as the text asks for.
    Needed<Widget> background;
    float showDuration = 0.15f;
    float hideDuration = 0.4f;
    float baseWidth = 200;
    float minWidth = 400;
    float maxWidth = 600;
    bool constrainToScreen = true;
    float screenPaddingLeft = 150;
    float screenPaddingRight = 150;
    float screenPaddingTop = 400;
    float screenPaddingBottom = 150;
    // Blinks after the label has come.
    Needed<Object> warningObject;
    Ref<Sound> warningSound;
    float warningInterval = 0.5f;
    int warningCount = 3;

    const std::string& Text() const;
    void SetText(const std::string& text);
    void SetIconName(const std::string& name);
    void SetCostumeIconName(const std::string& name);
    int Width() const;
    GUIGameObjectFollower& Follower() const { return *m_follower; }

    bool IsShowing() const { return m_state.State() == State::Showing; }
    bool IsHidden() const { return m_state.State() == State::Hidden; }
    void ShowLabel();
    void HideLabel();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void UpdateWarning();

    Ref<GUIGameObjectFollower> m_follower;
    SimpleStateMachine<State> m_state;
    int m_warningsShown = 0;
    float m_timeUntilWarning = 0;
    bool m_iconIsVisible = false;
};

} // namespace vantrel
