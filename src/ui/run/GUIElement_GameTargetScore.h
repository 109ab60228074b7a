// The next score to beat, and the mark that it gets once it is reached.
#pragma once

#include "engine/gui/Pictures.h"
#include "missions/TargetScore.h"
#include "save/Leaderboard.h"
#include "ui/core/GUILabelTheme.h"
#include "ui/core/GUITransition.h"

namespace vantrel {

class GUIElement_GameTargetScore : public Component {
    COMPONENT(GUIElement_GameTargetScore, Component)
public:
    // The picture of a player to beat, and that of a medal.
    Needed<Sprite> iconSprite, medalSprite;
    Needed<Label> nameLabel;
    Needed<GUILabelTheme> normalNameLabelTheme, completeNameLabelTheme;
    Needed<Label> scoreLabel;
    // One of them marks a target that is reached, by what it pays.
    Needed<GUITransition> tickTransition, starTransition, rewardTransition;
    Ref<Object> unitsIndicatorSeconds;

    // What the run has reached by now.
    int PlayerScore = 0;
    LeaderboardSorting Sorting = LeaderboardSorting::Descending;

    void SetupScore(const TargetScore& targetScoreData);

protected:
    void OnFrame() override;

private:
    void UpdateScoreText();

    int m_targetScore = 0;
    int m_rewardStars = 0;
    Ref<Reward> m_reward;
};

} // namespace vantrel
