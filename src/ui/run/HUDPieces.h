// The small parts of what is seen during a run.
#pragma once

#include "engine/gui/Label.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUITouchInteraction;

// Puts the units behind the number that they belong to. The beginning of the line stays where it is, in mirrored rides
// its end.
void PlaceUnits(Label& number, Label& units);

class GUIPiece_GameDistance : public GUIPiece {
    COMPONENT(GUIPiece_GameDistance, GUIPiece)
public:
    Needed<Label> distanceText, unitsText;

protected:
    void OnUpdate() override;

private:
    int m_lastDistance = -1;
};

// The clock of missions that are against time.
class GUIPiece_GameTimer : public GUIPiece {
    COMPONENT(GUIPiece_GameTimer, GUIPiece)
public:
    Needed<Label> timerText;
    // Moves the time aside for a score to beat.
    Ref<GUITransition> notificationTransition;

    void SetTime(float time, bool roundUpToSeconds);

protected:
    void OnUpdate() override;
};

// The sign of an event, and for a moment its name and what it is about.
class GUIPiece_GameEvent : public GUIPiece {
    COMPONENT(GUIPiece_GameEvent, GUIPiece)
public:
    Needed<Sprite> iconSprite;
    Needed<Label> nameLabel, descriptionLabel;
    Needed<GUITransition> nameTransition, descriptionTransition;
    // Real seconds; a combo ends the description early.
    float descriptionShowDuration = 5;

protected:
    void OnShowing() override;
    void OnUpdate() override;
};

class GUIPiece_GamePauseToggle : public GUIPiece {
    COMPONENT(GUIPiece_GamePauseToggle, GUIPiece)
public:
    Needed<GUIButton> pauseButton;
    // Seen while the game is paused.
    Ref<Object> pauseButtonActiveObject;
    Needed<GUITransition> photoButtonTransition;
    Needed<GUIButton> photoButton;

protected:
    void OnCreated() override;
    void OnUpdate() override;

private:
    void OnButtonClick(GUIButton& button);
};

// Screens that can be left show it and listen to its button. Pads have one of their own for it.
class GUIPiece_CommonBackButton : public GUIPiece {
    COMPONENT(GUIPiece_CommonBackButton, GUIPiece)
public:
    Needed<GUIButton> button;

protected:
    void OnShowing() override;
};

// The way to the next ride, at the same place in all menus that have it.
class GUIPiece_CommonGoButton : public GUIPiece {
    COMPONENT(GUIPiece_CommonGoButton, GUIPiece)
public:
    Needed<GUIButton> button;
};

class GUIButton_Go : public GUIButton {
    COMPONENT(GUIButton_Go, GUIButton)
    void DoClick() override;
};

// A finger turns the camera, for those who build the game.
class GUIPiece_DebugCamera : public GUIPiece {
    COMPONENT(GUIPiece_DebugCamera, GUIPiece)
public:
    Needed<GUITouchInteraction> touchInteraction;

    bool EnableTouch() const { return m_enableTouch; }
    void SetEnableTouch(bool enable);

private:
    bool m_enableTouch = false;
};

// How many pictures a second there are: of the last half second, of the last one, and smoothed.
class GUIPiece_DebugProfiling : public GUIPiece {
    COMPONENT(GUIPiece_DebugProfiling, GUIPiece)
public:
    Needed<Label> accumulationLabel, instantLabel, lowpassLabel;
    float accumulationInterval = 0.5f;
    float lowpassSamples = 15;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    int m_accumulatedFrameCount = 0;
    float m_accumulationTimeRemaining = 0;
    float m_lowpassFrameDuration = 0;
};

} // namespace vantrel
