#include "ui/run/GUIElement_GameTargetScore.h"

#include "engine/content/Fields.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/Rewards.h"

namespace vantrel {

FIELDS(GUIElement_GameTargetScore, iconSprite, medalSprite, nameLabel, normalNameLabelTheme, completeNameLabelTheme,
       scoreLabel, tickTransition, starTransition, rewardTransition, unitsIndicatorSeconds)

static LeaderboardUnits Units() { return Mission::Instance() ? Mission::Instance()->Units() : LeaderboardUnits::Point; }

static void ShowPicture(Sprite& sprite, const std::string& name, bool isShown)
{
    sprite.GetObject().SetActive(isShown);
    if (isShown)
        sprite.SetSpriteName(name);
}

void GUIElement_GameTargetScore::SetupScore(const TargetScore& targetScoreData)
{
    m_targetScore = targetScoreData.Score;
    m_rewardStars = targetScoreData.RewardStars;
    m_reward = targetScoreData.Reward;
    nameLabel->SetText(targetScoreData.DisplayName);
    normalNameLabelTheme->ApplyToLabel(*nameLabel);
    UpdateScoreText();
    bool isMedal = targetScoreData.Source == TargetScoreSource::Medal;
    ShowPicture(*medalSprite, targetScoreData.IconName, isMedal);
    ShowPicture(*iconSprite, targetScoreData.IconName, !isMedal && !targetScoreData.IconName.empty());
    if (unitsIndicatorSeconds)
        unitsIndicatorSeconds->SetActive(Units() == LeaderboardUnits::Second);
    for (GUITransition* mark : {tickTransition.Get(), starTransition.Get(), rewardTransition.Get()})
        mark->SnapHide();
}

void GUIElement_GameTargetScore::UpdateScoreText()
{
    scoreLabel->SetText(LeaderboardUnitsExtensions::FormatScore(Units(), m_targetScore));
}

void GUIElement_GameTargetScore::OnFrame()
{
    if (m_targetScore == 0 || !LeaderboardUtils::IsScoreEqualOrBetter(Sorting, PlayerScore, m_targetScore))
        return;
    GUITransition& mark = m_rewardStars > 0 ? *starTransition : m_reward ? *rewardTransition : *tickTransition;
    if (!mark.IsShowing())
        completeNameLabelTheme->ApplyToLabel(*nameLabel);
    mark.Show();
}

} // namespace vantrel
