// The rank screen's last page: what the player can do next in this world, and what else brings stars.
#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/WaitForSecondsOrInteraction.h"

namespace vantrel {

// Seconds from one row to the next.
static constexpr float RevealStep = 0.3f;

bool GUIScreen_Rank::SetupNextObjectives()
{
    Ref<Mission> mission = Mission::Instance();
    ChallengeManager& challenges = *ChallengeManager::Instance();
    moreObjectivesHintObject->SetActive(false);
    allChallengesCompleteObject->SetActive(false);
    objectiveList->ClearElements();
    challenges.CountStars();
    if (mission) {
        for (const Ref<Challenge>& challenge : mission->GenerateChallengeList())
            AddRow(*challenge);
        if (MissionMedal* medal = mission->Scores().GetNextTargetMedal())
            AddRow(*medal);
        objectiveList->UpdateElementPositions();
    }
    if (challenges.HasAllStars()) {
        allChallengesCompleteObject->SetActive(true);
        objectivesWindow->SetHeight(allChallengsCompleteWindowHeight);
        SoundManager::PlaySound(allChallengesCompleteSound, SoundGroup::UI);
        return true;
    }
    int rows = objectiveList->ElementCount();
    int hintHeight = rows <= minObjectivesForMoreHints ? SetupMoreHints() : 0;
    objectivesWindow->SetHeight(objectivesWindowBaseHeight + objectivesWindowItemSize * rows + hintHeight);
    return rows > 0 || hintHeight > 0;
}

// The player has something that he doesn't wear, with goals that he could reach on the next ride.
static bool HasGoalsToPutOn()
{
    auto isOpen = [](const Ref<Challenge>& goal) { return !goal->IsComplete() && goal->HasBasicRequirements(); };
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        for (const Ref<Item>& item : set.items)
            if (set.canEquipItems && item.Get() != set.EquippedItem() && item->Unlocked() &&
                std::any_of(item->challenges.begin(), item->challenges.end(), isOpen))
                return true;
    return false;
}

// Gives how much higher the window becomes.
int GUIScreen_Rank::SetupMoreHints()
{
    Ref<Mission> mission = Mission::Instance();
    if (!mission)
        return 0;
    bool isMirrored = mission->Loadout().MirrorMode();
    int doneHere = 0, doneThere = 0, allThere = 0;
    for (const Ref<Challenge>& challenge : mission->challenges) {
        int done = challenge->IsComplete() ? challenge->rewardStars : 0;
        if (challenge->mirrorMode == isMirrored) {
            doneHere += done;
        } else {
            doneThere += done;
            allThere += challenge->rewardStars;
        }
    }
    bool hasMoreThere = doneThere < doneHere && doneThere < allThere;
    bool canEquip = !hasMoreThere && mission->AllowItemChallenges() && HasGoalsToPutOn();
    switchDirectionObject->SetActive(hasMoreThere);
    equipItemsObject->SetActive(canEquip);
    if (!hasMoreThere && !canEquip)
        return 0;
    moreObjectivesHintObject->SetActive(true);
    float end = objectiveList->AccumulatedSizeOffset().y + float(moreObjectivesHintListOffset);
    moreObjectivesHintObject->GetTransform().SetPosition(objectiveList->GetTransform().Position() + Vec3{0, end, 0});
    if (canEquip)
        return equipItemsWindowIncrease;
    GUIUtils::SetTerm(*switchDirectionDescriptionLabel, switchDirectionDescriptionTerm,
                      GUIUtils::GetTermTranslation(mission->displayName));
    currentDirectionSprite->SetMirrored(isMirrored);
    switchedDirectionSprite->SetMirrored(!isMirrored);
    switchedDirectionLabel->SetTerm(isMirrored ? normalDirectionTerm : mirrorDirectionTerm);
    switchDirectionStarRef->GetInstance<GUIElement_CommonStar>()->Setup(doneThere, allThere);
    return switchDirectionWindowIncrease;
}

Routine GUIScreen_Rank::ShowNextObjectives()
{
    if (objectivesWindowTransition->IsShowing())
        co_await WaitForSeconds(objectivesWindowTransition->Hide());
    if (!SetupNextObjectives())
        co_return;
    float delay = objectivesWindowTransition->Show();
    Tween last;
    int rows = objectiveList->ElementCount();
    for (int i = 0; i < rows; i++) {
        Panel& row = *objectiveList->GetElementAt<GUIElement_RankUpObjective>(i)->fadeWidget;
        row.SetAlpha(0);
        last = Tween::Value(row, &Panel::Alpha, &Panel::SetAlpha, 1, 0.2f)
                   .SetEase(Ease::QuintOut)
                   .SetDelay(delay + RevealStep * float(i));
    }
    if (moreObjectivesHintObject->IsActive()) {
        Transform& hint = moreObjectivesHintObject->GetTransform();
        hint.SetScale({1, 0, 1});
        last = Tween::Scale(hint, Vec3::One, 0.5f).SetEase(Ease::BackOut).SetDelay(delay + RevealStep * float(rows));
    } else {
        SoundManager::PlaySound(showNextObjectivesWindowSound, SoundGroup::UI);
    }
    double nextSoundTime = Time::RealSinceStart() + delay;
    for (size_t sounds = 0; last.IsRunning(); co_await NextFrame()) {
        if (Time::RealSinceStart() >= nextSoundTime) {
            if (!showNextObjectiveSounds.empty())
                SoundManager::PlaySound(showNextObjectiveSounds[std::min(sounds, showNextObjectiveSounds.size() - 1)],
                                        SoundGroup::UI);
            sounds++;
            nextSoundTime += RevealStep;
        }
        if (IsHurrying()) {
            FinishReveal();
            co_return;
        }
    }
}

void GUIScreen_Rank::FinishReveal()
{
    objectiveList->ForEachElement<GUIElement_RankUpObjective>([](GUIElement_RankUpObjective& row) {
        Tween::KillAll(*row.fadeWidget);
        row.fadeWidget->SetAlpha(1);
    });
    if (moreObjectivesHintObject->IsActive()) {
        Tween::KillAll(moreObjectivesHintObject->GetTransform());
        moreObjectivesHintObject->GetTransform().SetScale(1);
    }
}

} // namespace vantrel
