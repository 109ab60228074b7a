#include "ui/hub/ObjectiveRows.h"

#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/Challenge.h"
#include "ui/hub/GUIElement_CommonStar.h"

namespace vantrel {

FIELDS(GUIElement_HubChallenge, iconSprite, medalIconSprite, descriptionLabel, descriptionEnabledTheme,
       descriptionDisabledTheme, skipButton)
FIELDS(GUIElement_HubItemProgress, button, normalButtonTheme, lockedButtonTheme, equippedButtonTheme, iconSprite,
       nameLabel, starRef, equipppedWidget, lockedWidget)
FIELDS(GUIElement_RankUpObjective, icon, descriptionLabel, descriptionNormalTheme, descriptionCompleteTheme,
       descriptionDisabledTheme, fadeWidget, medalObjectiveContainer, medalIcon, medalNameLabel, medalMissionNameLabel,
       medalMissionNameTerm, starCountObjectiveContainer, starCountLabel, starCountMissionLabel, starCountMissionTerm,
       starContainer, starSprite, starGlowSprite, starBackgroundSprite, rewardContainer, rewardIconSprite,
       rewardIconBackgroundSprite)

void GUIElement_HubChallenge::SetObjective(IObjective* objective)
{
    m_objective = objective;
    auto* medal = dynamic_cast<MissionMedal*>(objective);
    auto* challenge = dynamic_cast<Challenge*>(objective);
    if (!medal && !challenge)
        return;
    Sprite& shown = medal ? *medalIconSprite : *iconSprite;
    shown.SetSpriteName(objective->IconName());
    medalIconSprite->GetObject().SetActive(medal);
    iconSprite->GetObject().SetActive(challenge);
    bool canBePlayed = medal || challenge->HasBasicRequirements();
    if (challenge)
        iconSprite->SetMirrored(challenge->mirrorMode);
    descriptionLabel->SetText(objective->Description());
    (canBePlayed ? descriptionEnabledTheme : descriptionDisabledTheme)->ApplyToLabel(*descriptionLabel);
    skipButton->GetObject().SetActive(challenge && canBePlayed);
}

void GUIElement_HubItemProgress::SetItem(Item* item)
{
    m_item = item;
    if (!item)
        return;
    const Item* current = item->As<Mission>() ? MissionManager::Instance()->CurrentMainMission() : nullptr;
    bool isEquipped = item->As<Mission>() ? item == current : ItemManager::Instance()->IsItemEquipped(item);
    bool isLocked = !isEquipped && !item->Unlocked();
    iconSprite->SetSpriteName(item->iconName);
    nameLabel->SetTerm(item->displayName);
    if (auto* star = starRef->GetInstance<GUIElement_CommonStar>())
        star->Setup(*item);
    equipppedWidget->GetObject().SetActive(isEquipped);
    lockedWidget->GetObject().SetActive(isLocked);
    button->SetTheme(isEquipped ? equippedButtonTheme : isLocked ? lockedButtonTheme : normalButtonTheme);
}

void GUIElement_RankUpObjective::Setup(IObjective& objective)
{
    m_objective = &objective;
    fadeWidget->SetAlpha(1);
    if (!objective.IconName().empty())
        icon->SetSpriteName(objective.IconName());
    icon->SetMirrored(false);
    ShowKind(objective);
    ShowReward(objective);
}

void GUIElement_RankUpObjective::ShowKind(const IObjective& objective)
{
    const GUILabelTheme& theme = objective.IsComplete() ? *descriptionCompleteTheme : *descriptionNormalTheme;
    auto* medal = dynamic_cast<const MissionMedal*>(&objective);
    auto* mount = dynamic_cast<const MissionStartingMount*>(&objective);
    medalObjectiveContainer->SetActive(medal);
    starCountObjectiveContainer->SetActive(mount);
    descriptionLabel->GetObject().SetActive(!medal && !mount);
    if (medal) {
        const Mission& mission = *medal->mission;
        icon->SetSpriteName(mission.iconName);
        medalIcon->SetSpriteName(medal->IconName());
        medalNameLabel->SetTerm(medal->description);
        theme.ApplyToLabel(*medalNameLabel);
        bool isHere = Mission::Instance() && Mission::Instance()->Name() == mission.Name();
        medalMissionNameLabel->GetObject().SetActive(!isHere);
        if (!isHere)
            SetMissionName(*medalMissionNameLabel, medalMissionNameTerm, mission);
    } else if (mount) {
        starCountLabel->SetText(Concat(mount->requiredStars));
        SetMissionName(*starCountMissionLabel, starCountMissionTerm, *mount->mission);
        theme.ApplyToLabel(*starCountMissionLabel);
        // The words follow the number closely, whether that has one digit or two.
        constexpr float Space = 22;
        Transform& words = starCountMissionLabel->GetTransform();
        Vec3 place = words.Position();
        place.x = starCountLabel->GetTransform().Position().x + starCountLabel->PrintedSize().x + Space;
        words.SetPosition(place);
    } else {
        auto* challenge = dynamic_cast<const Challenge*>(&objective);
        bool canBePlayed = !challenge || challenge->IsComplete() || challenge->HasBasicRequirements();
        icon->SetMirrored(challenge && challenge->mirrorMode);
        descriptionLabel->SetText(objective.Description());
        (canBePlayed ? theme : *descriptionDisabledTheme).ApplyToLabel(*descriptionLabel);
    }
}

void GUIElement_RankUpObjective::SetMissionName(Label& label, const std::string& term, const Mission& mission)
{
    GUIUtils::SetTerm(label, term, GUIUtils::GetTermTranslation(mission.displayName));
}

void GUIElement_RankUpObjective::ShowReward(const IObjective& objective)
{
    bool hasStars = objective.RewardStars() != 0;
    bool isComplete = objective.IsComplete();
    if (hasStars && objective.GetReward())
        Log::Error("Reward stars plus an additional reward is currently not supported on objective: ",
                   objective.Description());
    // A prize comes once, also for a player who has begun anew.
    bool hasPrize = !hasStars && objective.GetReward() && !SaveGameManager::HasTransaction(objective.UniqueId());
    starContainer->SetActive(hasStars && isComplete);
    rewardContainer->SetActive(hasPrize);
    if (hasStars && isComplete) {
        PutBack(*starSprite, *starContainer);
        starGlowSprite->GetObject().SetActive(false);
        starBackgroundSprite->GetObject().SetActive(true);
    } else if (hasPrize) {
        PutBack(*rewardIconSprite, *rewardContainer);
        rewardIconSprite->GetObject().SetActive(isComplete);
        rewardIconBackgroundSprite->GetObject().SetActive(isComplete);
    }
}

void GUIElement_RankUpObjective::PutBack(Widget& widget, const Object& container)
{
    Tween::KillAll(widget.GetTransform());
    MoveWidget(widget, container.GetTransform(), false);
    widget.GetTransform().SetPosition({});
    widget.GetTransform().SetRotation({});
    widget.GetTransform().SetScale(1);
}

// Switched off and on, as widgets look for their panel only then.
void GUIElement_RankUpObjective::MoveWidget(Widget& widget, Transform& parent, bool keepWorldPose)
{
    widget.GetObject().SetActive(false);
    widget.GetTransform().SetParent(&parent, keepWorldPose);
    widget.GetObject().SetActive(true);
}

} // namespace vantrel
