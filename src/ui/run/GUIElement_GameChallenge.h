// One challenge of the run in a row: its picture, what to do, how far the hero is, and a tick or a star once it is
// done.
#pragma once

#include "ui/core/GUIElementList.h"
#include "ui/core/GUILabelTheme.h"

namespace vantrel {

class Challenge;

class GUIElement_GameChallenge : public GUIElement_Base {
    COMPONENT(GUIElement_GameChallenge, GUIElement_Base)
public:
    Ref<Sprite> iconSprite;
    Needed<Label> descriptionLabel;
    // Between the text and what stands to the right of it.
    int descriptionPadding = 10;
    Needed<GUILabelTheme> descriptionNormalTheme, descriptionCompleteTheme, descriptionDisabledTheme;
    // Done: the first without stars, the second with them.
    Needed<Sprite> tickSprite, starSprite;
    Needed<Sprite> barWindow, barCurrentFillSprite, barBestFillSprite;
    Needed<Object> countContainer;
    Needed<Label> countLabel;

    Challenge* GetChallenge() const;
    void SetChallenge(Challenge* challenge);
    // Happens by itself in every frame. Call it before a challenge is taken away, to show its last state.
    void UpdateCompletion();

protected:
    void OnFrame() override { UpdateCompletion(); }

private:
    void ShowBar(bool isShown) { barWindow->GetObject().SetActive(isShown); }
    void FitDescriptionBefore(const Widget& widget);

    Ref<Challenge> m_challenge;
    // The label's width in the template; 0 until the first challenge.
    int m_defaultDescriptionWidth = 0;
    // -1 for none.
    int m_lastCount = -1;
};

} // namespace vantrel
