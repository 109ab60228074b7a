// What the account keeps: achievements, boards of scores, the copy of the progress.
#pragma once

#include "save/Leaderboard.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class GUIElement_OnlineAchievement : public GUIElement_Base {
    COMPONENT(GUIElement_OnlineAchievement, GUIElement_Base)
public:
    Ref<Label> nameLabel;
    Ref<Label> textLabel;
    Ref<Sprite> medalSprite;
    Ref<Object> progressRoot;
    Ref<Sprite> progressFill;
    Ref<Label> progressLabel;
    Ref<Object> doneObject;

    // In per cent.
    void Setup(const std::string& id, double progress);
};

class GUIScreen_OnlineAchievements : public GUIScreen {
    COMPONENT(GUIScreen_OnlineAchievements, GUIScreen)
public:
    Ref<GUIElementList> list;
    Ref<Label> countLabel;

    bool OnBack() override;

protected:
    void OnOpening() override;
};

class GUIElement_OnlineBoard : public GUIElement_Base {
    COMPONENT(GUIElement_OnlineBoard, GUIElement_Base)
public:
    Ref<GUIButton> button;
    Ref<Sprite> iconSprite;
    Ref<Label> nameLabel;

    std::string LeaderboardId;
    LeaderboardUnits Units = LeaderboardUnits::Point;
};

class GUIElement_OnlineScore : public GUIElement_Base {
    COMPONENT(GUIElement_OnlineScore, GUIElement_Base)
public:
    Ref<Label> placeLabel;
    Ref<Sprite> iconSprite;
    Ref<Label> nameLabel;
    Ref<Label> scoreLabel;
};

class GUIScreen_OnlineLeaderboards : public GUIScreen {
    COMPONENT(GUIScreen_OnlineLeaderboards, GUIScreen)
public:
    Ref<GUIElementList> boardList;
    Ref<GUIElementList> scoreList;
    Ref<Label> emptyLabel;

    // Shown first the next time that it opens; otherwise the first one is.
    std::string LeaderboardId;

    bool OnBack() override;

protected:
    void OnOpening() override;

private:
    void OnBoardClicked(GUIButton& button);
    void ShowBoard(const std::string& leaderboardId);
};

class GUIElement_OnlineSaveGame : public GUIElement_Base {
    COMPONENT(GUIElement_OnlineSaveGame, GUIElement_Base)
public:
    Ref<Sprite> iconSprite;
    Ref<Label> nameLabel;
    Ref<Label> dateLabel;
    Ref<Label> starsLabel;
    Ref<Label> coinsLabel;
    Ref<Label> timeLabel;
};

class GUIScreen_OnlineSaveGames : public GUIScreen {
    COMPONENT(GUIScreen_OnlineSaveGames, GUIScreen)
public:
    Ref<GUIElementList> list;
    Ref<Label> emptyLabel;

    bool OnBack() override;

protected:
    void OnOpening() override;
};

} // namespace vantrel
