// The small parts of what is seen during a run.
#pragma once

#include "engine/gui/Label.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUIPiece_GameDistance : public GUIPiece {
    COMPONENT(GUIPiece_GameDistance, GUIPiece)
public:
    Needed<Label> distanceText, unitsText;

protected:
    void OnUpdate() override;

private:
    int m_lastDistance = -1;
};

// Of missions against the clock.
class GUIPiece_GameTimer : public GUIPiece {
    COMPONENT(GUIPiece_GameTimer, GUIPiece)
public:
    Needed<Label> timerText;

    void SetTime(float time, bool roundUpToSeconds);
};

class GUIPiece_GamePauseToggle : public GUIPiece {
    COMPONENT(GUIPiece_GamePauseToggle, GUIPiece)
public:
    Needed<GUIButton> pauseButton;
    // Seen while the game is paused.
    Ref<Object> pauseButtonActiveObject;

protected:
    void OnCreated() override;
    void OnUpdate() override;

private:
    void OnButtonClick(GUIButton& button);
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

// Keeps a piece of the interface over something in the world.
class GUIGameObjectFollower : public Component {
    COMPONENT(GUIGameObjectFollower, Component)
public:
    // After the camera.
    static constexpr int FrameOrder = 150;

    Ref<Object> Target;
    Vec3 Offset;
    bool IsOnScreen() const { return m_isOnScreen; }

protected:
    void OnLateFrame() override;

private:
    bool m_isOnScreen = false;
};

} // namespace vantrel
