// A stunt on its way into the score: its name, then its points, then the points times the combo.
#pragma once

#include "core/Common.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"

namespace vantrel {

class GUIGameScoreStunt : public Component {
    COMPONENT(GUIGameScoreStunt, Component)
public:
    using PointsAddedCallback = Delegate<void(int, int)>;

    float baseStartScale = 0.75f;
    Needed<Label> nameText;
    Color nameTextColour = Color::Hex(0xffd23f);
    Needed<Transform> nameTextScalePivot;
    float nameTextStartScale = 0.75f;
    Needed<Label> scoreText;
    Color scoreTextColour;
    Needed<Sprite> flameSprite;
    // From the weakest flame on.
    std::vector<std::string> flameLevelSpriteNames;
    int flameSpriteNameOffset = -80;
    // How long the product of points and combo is read before it flies.
    float productDuration = 0.25f;
    float flyDuration = 0.3f;

    // Where the points go; without it they rise.
    Ref<Transform> Destination;

    Event<GUIGameScoreStunt&> FinishedAnimating;

    void Setup(int points, int combo, const std::string& stuntName, bool ignited, PointsAddedCallback callback);
    // Without the combo.
    int Points() const { return m_points; }
    void AnimateAddPoints() { StartRoutine(AddPoints()); }
    void AnimateMoveUp(int spacing);
    // Counts the points, once. The popup does so by itself at the latest when it goes.
    void PointsAdded();
    // Its points count at once, and it is seen to go.
    void Leave(float duration);
    // For a stunt that others wait behind: it is shown for less time.
    void SetShortAndSweet() { m_shortAndSweet = true; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Routine AddPoints();
    void FlyToScore();
    void PunchName();
    void ShowFlame();
    void OnLanguageChanged();

    int m_points = 0;
    int m_combo = 1;
    double m_setupTime = 0;
    bool m_shortAndSweet = false;
    bool m_hasMovedUp = false;
    PointsAddedCallback m_callback;
    std::string m_stuntName;
};

} // namespace vantrel
