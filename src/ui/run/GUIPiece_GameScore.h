// The score of the run, the stunts that count into it one after the other, and the combo.
#pragma once

#include "core/PoolList.h"
#include "engine/system/Range.h"
#include "engine/tween/Tween.h"
#include "ui/core/GUIPiece.h"
#include "ui/run/GUIGameScoreStunt.h"

namespace vantrel {

class GUIPiece_GameScore : public GUIPiece {
    COMPONENT(GUIPiece_GameScore, GUIPiece)
public:
    using PointsAddedCallback = GUIGameScoreStunt::PointsAddedCallback;

    // One of them is shown, as the mission counts.
    Needed<GUITransition> pointsTransition, distanceTransition, timeTransition;
    Needed<Label> pointsLabel, distanceLabel, timeLabel;
    Needed<Transform> pointsLabelPivot;
    Color pointsLabelHighlightColour;
    Ref<GUIGameScoreStunt> stuntPrefab;
    Ref<Transform> stuntNode;
    // Where their points fly.
    Ref<Transform> stuntDestination;
    int stuntSpacing = 130;
    int maxActiveStunts = 10;
    Needed<GUITransition> comboTransition;
    Needed<Label> comboLabel, comboMaxLabel;
    Color comboMaxPulseColour;
    // From the lowest combo to the highest; one is shown at a time.
    std::vector<Ref<Widget>> comboFillRenderers;
    Ref<Object> comboGlassObject, comboGlassBrokenObject;
    float comboBreakDuration = 1;
    // Degrees.
    float comboBreakRotationAmount = 15;
    Ref<Sound> breakComboSound;

    // While somebody else speaks, stunts count without being shown.
    static inline PerGame<bool> SuppressStyleText;

    void SetScore(int score, bool highlight);
    // Calls back exactly once.
    void AddStuntPoints(int points, int combo, const std::string& stuntName, bool ignited,
                        PointsAddedCallback pointsAddedCallback);
    void BreakCombo();

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnUpdate() override;
    void OnHiding() override;

private:
    void OnStuntFinished(GUIGameScoreStunt& stunt);
    void HighlightScore();
    void UpdateCombo(int combo);
    void ShowComboFill(int stage);
    void ShatterGlass();
    void FinishBreakCombo();
    void ClearComboBreak();

    Color m_pointsLabelStartColor;
    Color m_comboMaxStartColor;
    std::optional<PoolList<GUIGameScoreStunt>> m_stuntPool;
    bool m_maxComboShown = false;
};

} // namespace vantrel
