// The board of one mission: the scores of this device with medals and rivals around them, those of friends, or those of
// everybody.
#pragma once

#include "save/online/OnlineLeaderboard.h"
#include "ui/core/GUIAutoScroll.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class LeaderboardGroup;
struct LoadedLeaderboard;

class GUIElement_CommonLeaderboardEntry : public GUIElement_Base {
    COMPONENT(GUIElement_CommonLeaderboardEntry, GUIElement_Base)
public:
    Needed<Label> rankLabel;
    Needed<Sprite> iconSprite;
    Needed<Sprite> medalSprite;
    Needed<Label> playerNameLabel;
    Needed<Label> scoreLabel;
    Needed<GUILabelTheme> normalPlayerNameTheme;
    Needed<GUILabelTheme> medalPlayerNameTheme;
    Needed<GUILabelTheme> medalCompletePlayerNameTheme;
    // For the names of made-up rivals.
    Needed<GUILabelTheme> dummyPlayerNameTheme;
    Needed<Sprite> difficultySprite;
    std::string hardDifficultySpriteName = "gui_icon_hard";
    // What a medal brings: something of its own, or stars.
    Needed<Sprite> rewardSprite;
    std::string customRewardSpriteName;
    std::string customCompleteRewardSpriteName;
    std::string starRewardSpriteName;
    std::string starCompleteRewardSpriteName;
    Needed<Sprite> highlightSprite;
    int highlightIconSize = 128;

    // The first has rank 1.
    void Setup(int rank, const ILeaderboardEntry& entry, LeaderboardUnits units, const std::string& playerName,
               bool highlight);
    const GUILabelTheme& GetPlayerNameTheme(const ILeaderboardEntry& entry) const;

private:
    void ShowReward(const MissionMedal& medal);
};

class GUILeaderboard : public Component {
    COMPONENT(GUILeaderboard, Component)
public:
    Needed<GUIElementList> entryList;
    Needed<Object> noEntriesObject;
    Needed<GUITransition> loadingTransition;
    Needed<Object> errorObject;
    Needed<Object> noFriendsObject;
    Needed<Label> errorLabel;
    // A term with a place for the reason.
    std::string errorLabelText = "ERROR_CODE";
    Needed<ScrollView> scrollPanel;
    Ref<GUIAutoScroll> autoScroll;
    // Lets the board be dragged between its rows.
    Needed<Object> scrollCollider;
    float scrollPanelFadeInDuration = 0.5f;
    Ease scrollPanelFadeEaseType = Ease::QuadOut;
    Needed<GUIButton> localScopeButton, friendsScopeButton, globalScopeButton;
    // How much higher the rows get where there is only one scope, and so no buttons to choose one.
    float scopeButtonsHeight = 0;

    // A run that has just ended is marked and scrolled to; null for none.
    void Setup(std::shared_ptr<LeaderboardGroup> leaderboardGroup, LeaderboardScope scope,
               std::shared_ptr<ILeaderboardEntry> recentEntry = nullptr);
    void SetScope(LeaderboardScope scope);
    const std::shared_ptr<LeaderboardGroup>& GetLeaderboardGroup() const { return m_leaderboardGroup; }
    LeaderboardScope Scope() const { return m_leaderboardScope; }

protected:
    void OnCreated() override;
    void OnEnabled() override { ListenToGroup(); }

private:
    void ListenToGroup();
    void GrowRows(float height);
    void OnLocalLoaded(const ILeaderboard& board);
    void OnFriendsLoaded(const LoadedLeaderboard& loaded);
    void OnGlobalLoaded(const LoadedLeaderboard& loaded);
    void UpdateEntries(const ILeaderboard& board, OnlineClient::Result result);
    bool IsHighlighted(const ILeaderboardEntry& entry, bool isFirst) const;
    std::string NameOf(const ILeaderboardEntry& entry) const;
    void ScrollTo(int row);

    std::shared_ptr<LeaderboardGroup> m_leaderboardGroup;
    LeaderboardScope m_leaderboardScope = LeaderboardScope::Local;
    std::shared_ptr<ILeaderboardEntry> m_recentEntry;
    float m_rowsGrowth = 0;
};

} // namespace vantrel
