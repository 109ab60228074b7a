// Rows that tell what there is to reach and what it brings.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class IObjective;
class Item;
class Item_ChallengeStar;
class Mission;
class PrefabReference;

// A goal that is still to come, with a way round it for a player who has had enough of it.
class GUIElement_HubChallenge : public GUIElement_Base {
    COMPONENT(GUIElement_HubChallenge, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    Needed<Sprite> medalIconSprite;
    Needed<Label> descriptionLabel;
    Needed<GUILabelTheme> descriptionEnabledTheme;
    Needed<GUILabelTheme> descriptionDisabledTheme;
    Needed<GUIButton> skipButton;

    // What skips this goal in the shop. The screen that lists the row sets it.
    Ref<Item_ChallengeStar> ChallengeStar;

    IObjective* Objective() const { return m_objective; }
    void SetObjective(IObjective* objective);

private:
    IObjective* m_objective = nullptr;
};

// A world or a thing that brings stars, and how many of them the player has.
class GUIElement_HubItemProgress : public GUIElement_Base {
    COMPONENT(GUIElement_HubItemProgress, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Needed<GUIButtonTheme> normalButtonTheme;
    Needed<GUIButtonTheme> lockedButtonTheme;
    Needed<GUIButtonTheme> equippedButtonTheme;
    Needed<Sprite> iconSprite;
    Needed<Label> nameLabel;
    // Holds a GUIElement_CommonStar.
    Needed<PrefabReference> starRef;
    Needed<Widget> equipppedWidget;
    Needed<Widget> lockedWidget;

    Item* GetItem() const { return m_item; }
    void SetItem(Item* item);

private:
    Ref<Item> m_item;
};

// A goal on the rank's page: reached, with its star or its present still to fly, or one to come.
class GUIElement_RankUpObjective : public GUIElement_Base {
    COMPONENT(GUIElement_RankUpObjective, GUIElement_Base)
public:
    Needed<Sprite> icon;
    Needed<Label> descriptionLabel;
    Needed<GUILabelTheme> descriptionNormalTheme;
    Needed<GUILabelTheme> descriptionCompleteTheme;
    Needed<GUILabelTheme> descriptionDisabledTheme;
    // The whole row.
    Needed<Panel> fadeWidget;
    Needed<Object> medalObjectiveContainer;
    Needed<Sprite> medalIcon;
    Needed<Label> medalNameLabel;
    Needed<Label> medalMissionNameLabel;
    std::string medalMissionNameTerm = "ON_MISSION_NAME";
    Needed<Object> starCountObjectiveContainer;
    Needed<Label> starCountLabel;
    Needed<Label> starCountMissionLabel;
    std::string starCountMissionTerm = "ON_MISSION_NAME";
    Needed<Object> starContainer;
    Needed<Widget> starSprite;
    Needed<Widget> starGlowSprite;
    Needed<Widget> starBackgroundSprite;
    Needed<Object> rewardContainer;
    Needed<Widget> rewardIconSprite;
    Needed<Widget> rewardIconBackgroundSprite;

    IObjective* Objective() const { return m_objective; }
    void Setup(IObjective& objective);
    // Stars and presents leave their row and come back to it.
    static void MoveWidget(Widget& widget, Transform& parent, bool keepWorldPose);

private:
    void ShowKind(const IObjective& objective);
    void ShowReward(const IObjective& objective);
    static void SetMissionName(Label& label, const std::string& term, const Mission& mission);
    static void PutBack(Widget& widget, const Object& container);

    IObjective* m_objective = nullptr;
};

} // namespace vantrel
