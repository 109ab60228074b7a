// The dare that all players of a match have at the same time: what to do, how far one is, and how long there is left.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIPiece.h"

namespace engine {
class Label;
class Sprite;
} // namespace engine

namespace vantrel {

class Challenge;
class GUIElementList;
class GUILabelTheme;

class GUIPiece_GameNetChallenge : public GUIPiece {
    COMPONENT(GUIPiece_GameNetChallenge, GUIPiece)
public:
    static GUIPiece_GameNetChallenge& Banner() { return *Get<GUIPiece_GameNetChallenge>(); }

    enum class State { Active, NearTimeout, Success, Fail };
    // What has to be done more often fills a bar.
    static constexpr int MostMarks = 6;

    // A shade over the ride while time stands still.
    Needed<GUITransition> attentionTransition;
    // Meanwhile the dare itself comes so close that a glance is enough.
    Needed<GUITransition> closeUpTransition;
    Needed<GUITransition> pauseTransition;

    // One dare shrinks away before the next one grows.
    Needed<Widget> window;
    Needed<Transform> pivot;
    float shrinkDuration = 0.25f;
    float growDuration = 0.25f;

    Needed<Widget> flashWidget;
    Ref<Sound> flashSound;
    // Seconds of one flash, up and down, at speed 1.
    float flashDuration = 0.5f;
    int flashCount = 3;

    Needed<Label> descriptionText;
    Needed<GUILabelTheme> normalDescriptionTextTheme, completeDescriptionTextTheme, failDescriptionTextTheme;
    // The text lies between the window's left edge and what shows the progress.
    float descTextWindowLeftOffset = 96;
    float descTextWindowRightOffset = 16;
    float descTextValueOffset = 16;
    // The window grows with texts that are higher than what is subtracted.
    float descTextHeightBase = 90;
    float descTextHeightSubtract = 50;
    float descTextHeightScale = 0.4f;
    float descTextHeightMinimum = 180;

    Needed<Sprite> timerSprite, timerFailSprite;
    // Seconds before the end.
    float tickingSoundDelay = 2.5f;
    Needed<Sprite> barWindow, barCurrentFillSprite, barBestFillSprite;
    Needed<GUIElementList> countToggleList;
    Needed<Sprite> failStrikeoutSprite;
    int failStrikeoutWidth = 600;
    float failStrikeoutDuration = 0.25f;
    Ref<Sound> tickingSound, completedSound, timeoutSound, failedSound;

    void ShowChallenge(Challenge& challenge);
    void ShowPauseTransition() { pauseTransition->Show(); }
    void HidePauseTransition() { pauseTransition->Hide(); }
    void ShowAttention();
    void HideAttention();

    // Seconds of all flashes together.
    float CalculateFlashAudioDuration(float speedScale) const { return flashDuration * float(flashCount) / speedScale; }
    void Flash(float speedScale);
    void CancelFlash();

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnHiding() override;
    void OnUpdate() override;

private:
    void SetupChallenge(Challenge& challenge);
    void ReplaceChallenge();
    // Where the text must end.
    float SetupProgress(const Challenge& challenge);
    void UpdateProgress();
    void UpdateStatus();
    void UpdateTimer();
    void Fail();
    void SetLook(const GUILabelTheme& theme);
    void OnStateEntered(State state);
    void OnFlashTurned();

    SimpleStateMachine<State> m_state;
    Ref<Challenge> m_challenge;
    // Comes once the former one has shrunk.
    Ref<Challenge> m_nextChallenge;
    int m_lastCount = 0;
    int m_flashTurns = 0;
};

} // namespace vantrel
