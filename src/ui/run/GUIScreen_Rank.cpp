#include "ui/run/GUIScreen_Rank.h"

#include "core/GUIUtils.h"
#include "core/Pool.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "missions/IObjective.h"
#include "missions/Mission.h"
#include "missions/Rewards.h"
#include "presentation/audio/Sound.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/RunScreens.h"
#include "ui/run/TokenRestart.h"
#include "ui/run/WaitForSecondsOrInteraction.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_Rank, cameraTargetSettings, mainWindowTransition, rankWidget, rankDetails, rankNumberLabel,
       rankNameLabel, rankNameNormalColour, rankNameHighlightColour, currentStarsList, presentObject,
       objectivesWindowTransition, objectivesWindow, objectiveList, maxObjectives, objectivesWindowBaseHeight,
       objectivesWindowItemSize, minObjectivesForMoreHints, moreObjectivesHintObject, moreObjectivesHintListOffset,
       equipItemsObject, equipItemsWindowIncrease, switchDirectionObject, switchDirectionDescriptionLabel,
       switchDirectionDescriptionTerm, currentDirectionSprite, switchedDirectionSprite, switchedDirectionLabel,
       switchDirectionStarRef, normalDirectionTerm, mirrorDirectionTerm, switchDirectionWindowIncrease,
       switchDirectionButton, allChallengesCompleteObject, allChallengesCompleteSound, allChallengsCompleteWindowHeight,
       showNextObjectivesWindowSound, showNextObjectiveSounds, addStarMoveSound, addStarPreDetachEffect,
       addStarDetachEffect, addStarHoverEffect, addStarSpinEffect, addStarLandEffect, rankUpStarLandEffect,
       changeRankSound, changeRankCheerSound, changeRankEffect, rewardMoveSound, giftSwapEffect, buttonShowTransition,
       homeButton, homeButtonTransition, restartButton, restartButtonTransition, tokenRestartButton,
       tokenRestartButtonTransition, tokenRestartCostLabel, tokenRestartFreeObject, tokenRestartClickedSound,
       continueButton, continueButtonTransition, cullPlayerOffScreenThreshold)

std::array<GUIButton*, 5> GUIScreen_Rank::Buttons() const
{
    return {homeButton, restartButton, tokenRestartButton, continueButton, switchDirectionButton};
}

bool GUIScreen_Rank::CanSkipScreen()
{
    Ref<ChallengeManager> manager = ChallengeManager::Instance();
    if (!manager || !SaveGameManager::IsLoaded())
        return true;
    bool hasBoxes = GUIPiece::Get<GUIPiece_Gift>() && !RankManager::Instance()->UnopenedRewards().empty();
    return !hasBoxes && manager->GetAllUnfinalisedObjectives().empty();
}

void GUIScreen_Rank::Show(bool wantsHome)
{
    auto* screen = GUIScreen::Get<GUIScreen_Rank>();
    screen->m_wantsHome = wantsHome;
    GUIScreenManager::SetScreens({screen, GUIScreen::Get<GUIScreen_Title>()}, true);
}

// Over the result of a run the camera stays with it.
bool GUIScreen_Rank::UpdateCameraTarget(float, float elapsedTime, const CameraTarget& initialTarget,
                                        CameraTarget& currentTarget)
{
    if (GUIScreenManager::IsScreenInStack(GUIScreen::Get<GUIScreen_GameOver>()))
        return false;
    currentTarget = initialTarget;
    currentTarget.EaseToSettings(cameraTargetSettings, Ease::QuintOut, elapsedTime, 0.5f);
    return true;
}

void GUIScreen_Rank::OnCreated()
{
    Super::OnCreated();
    m_badgePlace = rankWidget->GetTransform().Position();
}

void GUIScreen_Rank::OnOpening()
{
    Super::OnOpening();
    Title::Hide();
    RestBadge();
    ShowRank();
    rankNameLabel->SetColor(rankNameNormalColour);
    for (GUIButton* button : Buttons())
        Listen(button->Clicked, &GUIScreen_Rank::OnButtonClick);
    if (auto* gifts = GUIPiece::Get<GUIPiece_Gift>())
        Listen(gifts->FinishedShowingGifts, &GUIScreen_Rank::OnFinishedShowingGifts);
    StartRoutine(AnimateCompletedObjectives());
}

void GUIScreen_Rank::OnClosing()
{
    Super::OnClosing();
    DespawnEffects();
    SaveGameManager::Save();
    for (GUIButton* button : Buttons())
        Unlisten(button->Clicked, &GUIScreen_Rank::OnButtonClick);
    if (auto* gifts = GUIPiece::Get<GUIPiece_Gift>())
        Unlisten(gifts->FinishedShowingGifts, &GUIScreen_Rank::OnFinishedShowingGifts);
}

void GUIScreen_Rank::OnDisabled()
{
    StopRoutines();
    DespawnEffects();
}

void GUIScreen_Rank::DespawnEffects()
{
    for (Effects* effects : {&m_activeMainWindowEffects, &m_activeRankUpEffects})
        for (const Ref<Object>& effect : std::exchange(*effects, {}))
            Pool::Despawn(effect.Get());
}

void GUIScreen_Rank::OnUpdate()
{
    ThreatView::RemovePlayerOutOfSight(cullPlayerOffScreenThreshold);
    // The key that jumps leads on from here, too.
    if (!GUIScreenManager::IsBlocked() &&
        (restartButtonTransition->IsShown() || tokenRestartButtonTransition->IsShown() ||
         continueButtonTransition->IsShown()))
        GUICustomInput::PressSelected(Actions::JumpKey);
}

void GUIScreen_Rank::OnButtonClick(GUIButton& button)
{
    Mission& mission = *Mission::Instance();
    // A player who has hammered his way here has to see first what is next.
    if (!m_hands.IsAnswer())
        return;
    if (&button == restartButton) {
        mission.Restart();
    } else if (&button == tokenRestartButton) {
        if (m_hands.MaySpend() && TokenRestart::Pay(tokenRestartClickedSound))
            mission.Restart();
    } else if (&button == homeButton || &button == continueButton) {
        RunScreens::ReturnToTitle();
    } else if (&button == switchDirectionButton) {
        mission.Loadout().SetMirrorMode(!mission.Loadout().MirrorMode());
        RunScreens::ReturnToTitle();
    } else {
        Log::Warning("Unknown button in Rank screen");
    }
}

bool GUIScreen_Rank::OnBack()
{
    if (homeButtonTransition->IsShowing()) {
        Controls::SetScheme(ControlScheme::Controller);
        Interface::Select(&homeButton->GetObject());
    }
    return false;
}

// As it is when nothing shakes it.
void GUIScreen_Rank::RestBadge()
{
    Transform& badge = rankWidget->GetTransform();
    Tween::KillAll(badge);
    badge.SetPosition(m_badgePlace);
    badge.SetRotation({});
    badge.SetScale(1);
}

void GUIScreen_Rank::ShowRank()
{
    const RankManager& ranks = *RankManager::Instance();
    const auto& descriptor = *ranks.CurrentRankDescriptor();
    rankNumberLabel->SetText(Concat(ranks.CurrentRank()));
    rankNameLabel->SetTerm(descriptor.name);
    if (presentObject)
        presentObject->SetActive(ranks.IsPresentAhead());
    UpdateStarDisplay(descriptor.starsToComplete, ranks.StarsForCurrentRank());
}

void GUIScreen_Rank::UpdateStarDisplay(int starCount, int starsOwned)
{
    currentStarsList->Resize(starCount);
    for (int i = 0; i < currentStarsList->ElementCount(); i++) {
        auto* star = currentStarsList->GetElementAt<GUIElement_CommonStar>(i);
        star->Setup(i < starsOwned, true);
        star->GetTransform().SetRotation({});
    }
    currentStarsList->UpdateElementPositions();
}

GUIElement_RankUpObjective* GUIScreen_Rank::AddRow(IObjective& objective)
{
    auto* row = objectiveList->AddElement<GUIElement_RankUpObjective>();
    row->Setup(objective);
    return row;
}

Routine GUIScreen_Rank::AnimateCompletedObjectives()
{
    mainWindowTransition->Show();
    moreObjectivesHintObject->SetActive(false);
    allChallengesCompleteObject->SetActive(false);
    std::vector<IObjective*> pending = ChallengeManager::Instance()->GetAllUnfinalisedObjectives();
    while (!pending.empty()) {
        ShowBatch(pending);
        co_await WaitForSeconds(mainWindowTransition->showDuration);
        co_await WaitForSecondsOrInteraction(1);
        for (int i = 0; i < objectiveList->ElementCount(); i++) {
            // Presents and new ranks have taken the place of the windows: they come back for the next goal.
            if (!objectivesWindowTransition->IsShowing() || !mainWindowTransition->IsShowing()) {
                objectivesWindowTransition->Show();
                mainWindowTransition->Show();
                co_await WaitForSeconds(0.5f);
            }
            co_await AnimateObjectiveCompletion(*objectiveList->GetElementAt<GUIElement_RankUpObjective>(i));
            co_await WaitForSecondsOrInteraction(0.5f);
        }
        if (objectivesWindowTransition->IsShowing())
            co_await WaitForSeconds(objectivesWindowTransition->Hide());
    }
    // A goal that brings several stars lets only one fly: the rank may be higher than its row has shown.
    co_await AnimateRankUp();
    co_await ShowUnopenedRewards();

    mainWindowTransition->Show();
    Vec2 size = GUIUtils::UISize();
    if (buttonShowTransition && size.x / size.y <= GUIScreen_GameOver::NarrowAspect)
        buttonShowTransition->Show();
    homeButtonTransition->Show();
    bool canRepeat = Mission::Instance() && Mission::Instance()->IsRunningOrStopped();
    // A player who has paid in the pause already begins without paying here.
    bool costsTokens = canRepeat && Mission::Instance()->tokensToPlay > 0 && !Mission::Instance()->StartAutomatically();
    if (costsTokens)
        TokenRestart::ShowCost(*tokenRestartButton, *tokenRestartCostLabel, *tokenRestartFreeObject);
    (costsTokens ? tokenRestartButtonTransition
     : canRepeat ? restartButtonTransition
                 : continueButtonTransition)
        ->Show();
    if (std::exchange(m_wantsHome, false))
        Interface::Select(&homeButton->GetObject());
    m_hands.Begin();
    StartRoutine(ShowNextObjectives());
}

void GUIScreen_Rank::ShowBatch(std::vector<IObjective*>& pending)
{
    objectiveList->ClearElements();
    size_t count = std::min(pending.size(), size_t(std::max(maxObjectives, 1)));
    for (size_t i = 0; i < count; i++)
        AddRow(*pending[i]);
    pending.erase(pending.begin(), pending.begin() + ptrdiff_t(count));
    objectiveList->UpdateElementPositions();
    objectivesWindow->SetHeight(objectivesWindowBaseHeight + objectivesWindowItemSize * int(count));
    objectivesWindowTransition->Show();
}

} // namespace vantrel
