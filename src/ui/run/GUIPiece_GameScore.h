// The score of the run, the stunts that count into it one after the other, and the combo.
#pragma once

#include "core/PoolList.h"
#include "engine/system/Range.h"
#include "engine/tween/Tween.h"
#include "scoring/comments/GUIPiece_Commentator.h"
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
    // On the hard difficulty there is a badge, for which the score moves aside by this much.
    int pointsLabelDifficultyOffset = -50;
    Ref<Widget> difficultySprite;
    Ref<GUIGameScoreStunt> stuntPrefab;
    Ref<Transform> stuntNode;
    // Where the points of stunts fly.
    Ref<Transform> stuntDestination;
    int stuntSpacing = 130;
    int maxActiveStunts = 10;
    Needed<GUITransition> comboTransition;
    Needed<Label> comboLabel, comboMaxLabel;
    Color comboMaxPulseColour;
    // Behind the combo each time it grows.
    Ref<Object> comboUpEffect;
    std::vector<Ref<Widget>> comboFillRenderers;
    Color easyComboFillColour, hardComboFillColour;
    // Runs round the gauge. Rounds a second, from the lowest combo to the highest.
    Ref<Transform> comboShine;
    FloatRange comboFillScrollSpeed;
    Ref<Object> hardDifficultyObject;
    Ref<Object> comboGlassObject, comboGlassBrokenObject;
    float comboBreakDuration = 1;
    // Degrees.
    float comboBreakRotationAmount = 15;
    Ref<Sound> breakComboSound;

    // While somebody else speaks, stunts count without being shown.
    static constexpr auto& SuppressStyleText = GUIPiece_Commentator::SuppressStyleText;

    void SetScore(int score, bool highlight);
    // Calls back exactly once.
    void AddStuntPoints(int points, int combo, const std::string& stuntName, bool ignited,
                        PointsAddedCallback pointsAddedCallback);
    void BreakCombo();
    // True while the name of a stunt is seen.
    bool IsPraising() const { return m_stuntPool && m_stuntPool->Count() > 0; }

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnUpdate() override;
    void OnHiding() override;

private:
    // False when there is none.
    bool MakeRoomFor(int points);
    void OnStuntFinished(GUIGameScoreStunt& stunt);
    void LetStuntsLeave();
    void HighlightScore();
    void UpdateCombo(int combo);
    void ShowDifficulty();
    void ShatterGlass();
    void FinishBreakCombo();
    void ClearComboBreak();

    Color m_pointsLabelStartColor;
    Vec3 m_pointsLabelStartPosition;
    float m_currentComboFillScrollSpeed = 0;
    Color m_comboMaxStartColor;
    std::optional<PoolList<GUIGameScoreStunt>> m_stuntPool;
    // Seconds since stunts began to leave, as somebody else has the word.
    float m_leavingFor = 0;
    bool m_maxComboShown = false;
    // The combo that was shown last: only a higher one is seen to grow.
    int m_shownCombo = 0;
};

} // namespace vantrel
