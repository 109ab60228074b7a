#include "ui/front/GUIScreen_Tutorials.h"

#include "core/AnalyticsManager.h"
#include "engine/content/Fields.h"
#include "missions/Item.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/Hover.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/CommentManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/LocManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_Tutorials, pageButton, pageButtonLabel, pageButtonTransitions, pagePivot, pageTouchInteraction,
       pagePicture, pageDescriptionLabel, pageHover, pageEnterNode, pageShowNode, pageExitNode, pageShowSound,
       pageHideSound, nextButton, prevButton, continueButton, nextButtonTransition, prevButtonTransition,
       continueButtonTransition, firstPageShowDelay, basicPageSets, pageCommentaryDelay, pageEnterScale,
       pageEnterDuration, pageEnterEaseType, pageExitScale, pageExitDuration, pageExitEaseType, pageSwipeExitEaseType,
       pageChangeDistance, pageChangeSpeed, chooseCostumeTransition, maleButton, femaleButton, maleCostume, maleAvatar,
       femaleCostume, femaleAvatar, maleModel, femaleModel, chooseCostumeComments, chooseEquipmentTransition,
       skisButton, snowboardButton, defaultSkis, defaultSnowboard, chooseEquipmentComments, chooseDifficultyTransition,
       easyButton, hardButton, chooseDifficultyComments, cameraTargetSettings, cameraEaseType, cameraEaseDuration,
       returnToTitleDuration, returnToTitleCameraEaseType)

bool GUIScreen_Tutorials::HasShownIntro() { return SaveGameManager::GetProperty(HasShownIntroKey) == 1; }
void GUIScreen_Tutorials::SetHasShownIntro(bool hasShown) { SaveGameManager::SetProperty(HasShownIntroKey, hasShown); }

bool GUIScreen_Tutorials::HasNewTutorials()
{
    return !HasShownIntro() || (TutorialManager::Instance() && TutorialManager::Instance()->HasUnviewedPageSets());
}

// How far a tap may drag a page.
static constexpr float TapReach = 30;

void GUIScreen_Tutorials::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_state.StateUpdated, &GUIScreen_Tutorials::OnStateUpdated);
    // A player who has followed a page and gone on from there, to a ride say, isn't coming back to the pages.
    ListenForLife(GUIScreen::AnyOpening,
                  [this](GUIScreen&) { m_isReturning = m_isReturning && GUIScreenManager::IsScreenInStack(this); });
    ListenForLife(SaveGameManager::ProgressReset, [] { SetHasShownIntro(false); });
    for (GUIButton* button : {nextButton.Get(), prevButton.Get(), continueButton.Get()})
        ListenForLife(button->Clicked, &GUIScreen_Tutorials::OnPageButtonClicked);
    // A tap on the page itself turns it over too.
    ListenForLife(pageTouchInteraction->Pressed, [this](bool isPressed) {
        Vec2 drag{pageTouchInteraction->DragX(), pageTouchInteraction->DragY()};
        if (!isPressed && CurrentState() == State::ShowingPage && !m_isDragOver && drag.Length() < TapReach &&
            m_hands.IsAnswer())
            TurnPage(true, pageExitEaseType);
    });
    ListenForLife(pageButton->Clicked, [this](GUIButton&) { FollowPage(); });
    // A choice counts once: a button does nothing unless its question is open.
    ListenForLife(maleButton->Clicked, [this](GUIButton&) { ChooseCostume(*maleCostume, *maleAvatar, maleModel); });
    ListenForLife(femaleButton->Clicked,
                  [this](GUIButton&) { ChooseCostume(*femaleCostume, *femaleAvatar, femaleModel); });
    ListenForLife(skisButton->Clicked, [this](GUIButton&) { ChooseEquipment(*defaultSkis); });
    ListenForLife(snowboardButton->Clicked, [this](GUIButton&) { ChooseEquipment(*defaultSnowboard); });
    ListenForLife(easyButton->Clicked, [this](GUIButton&) { ChooseDifficulty(Difficulty::Easy); });
    ListenForLife(hardButton->Clicked, [this](GUIButton&) { ChooseDifficulty(Difficulty::Hard); });
}

void GUIScreen_Tutorials::OnOpening()
{
    Super::OnOpening();
    m_state.SetState(State::Opening, true);
    pagePivot->GetObject().SetActive(false);
    Title::Hide();
}

void GUIScreen_Tutorials::OnOpened()
{
    Super::OnOpened();
    AnalyticsManager::SendEvent("open_tutorials");
}

void GUIScreen_Tutorials::OnUpdate()
{
    GUICustomInput::PressSelected(Actions::JumpKey);
    m_state.UpdateState();
}

bool GUIScreen_Tutorials::UpdateCameraTarget(float, float elapsedTime, const CameraTarget& initialTarget,
                                             CameraTarget& currentTarget)
{
    if (!Mission::Instance())
        return false;
    currentTarget = initialTarget;
    currentTarget.pos = Mission::Instance()->StartPos();
    currentTarget.EaseToSettings(cameraTargetSettings, cameraEaseType, elapsedTime, std::max(0.1f, cameraEaseDuration));
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    if (title && (CurrentState() == State::ReturningToTitle || CurrentState() == State::StartingMission))
        currentTarget.EaseToSettings(title->cameraTargetSettings, returnToTitleCameraEaseType,
                                     CurrentState() == State::StartingMission ? returnToTitleDuration
                                                                              : m_state.StateRealTime(),
                                     returnToTitleDuration);
    return true;
}

void GUIScreen_Tutorials::OnStateUpdated(State state, float realTime, float)
{
    switch (state) {
    case State::Opening:
        if (realTime >= firstPageShowDelay)
            ShowFirstPage();
        break;
    case State::LoadingPage:
        // One that can't be loaded leaves its paper empty.
        if (m_loading.IsDone())
            ShowLoadedPage();
        break;
    case State::ShowingPage: UpdatePage(realTime); break;
    case State::ReturningToTitle:
        if (realTime > returnToTitleDuration)
            ReturnToTitle();
        break;
    default: UpdateChoices(state);
    }
}

void GUIScreen_Tutorials::ReturnToTitle()
{
    Title::Show(false);
    if (HasShownIntro()) {
        GUIScreenManager::PopScreen();
        return;
    }
    SetHasShownIntro(true);
    SaveGameManager::Save();
    m_state.SetState(State::StartingMission);
    Mission::Instance()->Begin();
}

void GUIScreen_Tutorials::ShowFirstPage()
{
    if (std::exchange(m_isReturning, false))
        return NextPage();
    m_pageSets.clear();
    if (TutorialManager* tutorials = TutorialManager::Instance()) {
        m_pageSets = tutorials->GetPageSetsToShow();
        // Without new pages the player has opened them himself: he finds what everybody needs, and then what he has
        // seen. A player who begins anew is only asked who rides.
        if (m_pageSets.empty() && HasShownIntro()) {
            for (const std::string& name : basicPageSets)
                if (const TutorialManager::PageSet* set = tutorials->GetPageSet(name))
                    m_pageSets.push_back(set);
            for (const auto* set : tutorials->GetViewedPageSets())
                if (std::ranges::find(m_pageSets, set) == m_pageSets.end())
                    m_pageSets.push_back(set);
        }
    }
    m_pageSet = 0;
    m_page = -1;
    NextPage();
}

const TutorialManager::Page* GUIScreen_Tutorials::PageAt(size_t set, int page) const
{
    bool exists = set < m_pageSets.size() && page >= 0 && page < int(m_pageSets[set]->pages.size());
    return exists ? &m_pageSets[set]->pages[size_t(page)] : nullptr;
}

const TutorialManager::Page* GUIScreen_Tutorials::PageAfter() const
{
    const Page* inSet = PageAt(m_pageSet, m_page + 1);
    return inSet ? inSet : PageAt(m_pageSet + 1, 0);
}

// Null before the first page, and after a set without any.
const TutorialManager::Page* GUIScreen_Tutorials::PageBefore() const
{
    if (m_page > 0 || m_pageSet == 0)
        return PageAt(m_pageSet, m_page - 1);
    return PageAt(m_pageSet - 1, int(m_pageSets[m_pageSet - 1]->pages.size()) - 1);
}

void GUIScreen_Tutorials::NextPage()
{
    const Page* next = PageAfter();
    if (!next)
        return EndPages();
    if (PageAt(m_pageSet, m_page + 1)) {
        m_page++;
    } else {
        m_pageSet++;
        m_page = 0;
    }
    LoadPage(*next, *pageEnterNode, pageEnterScale, true);
}

void GUIScreen_Tutorials::PreviousPage()
{
    if (--m_page < 0)
        m_page = int(m_pageSets[--m_pageSet]->pages.size()) - 1;
    LoadPage(*PageAt(m_pageSet, m_page), *pageExitNode, pageExitScale, false);
}

void GUIScreen_Tutorials::EndPages()
{
    for (const TutorialManager::PageSet* set : m_pageSets)
        TutorialManager::MarkPageSetViewed(*set);
    if (HasShownIntro())
        m_state.SetState(State::ReturningToTitle);
    else
        AskForCostume();
}

void GUIScreen_Tutorials::LoadPage(const Page& page, Transform& from, float scale, bool withComments)
{
    m_currentPage = &page;
    m_isCommentDue = withComments;
    m_loading = Content::LoadLater<Object>(page.textureName);
    pageDescriptionLabel->GetObject().SetActive(!page.Description().empty());
    pageDescriptionLabel->SetTerm(TermInHand(page.Description()));
    pagePivot->SetWorldPosition(from.WorldPosition());
    pagePivot->SetScale(scale);
    m_state.SetState(State::LoadingPage);
}

void GUIScreen_Tutorials::ShowLoadedPage()
{
    for (int i = pagePicture->ChildCount(); i-- > 0;)
        DestroyNow(&pagePicture->Child(i)->GetObject());
    if (m_loading.HasSucceeded())
        Instantiate(m_loading.Result(), &pagePicture->GetObject());
    m_loading.Release();
    pagePivot->GetObject().SetActive(true);
    Tween::KillAll(*pagePivot);
    Tween::Position(*pagePivot, pageShowNode->Position(), pageEnterDuration).SetEase(pageEnterEaseType);
    Tween::Scale(*pagePivot, Vec3::One, pageEnterDuration).SetEase(pageEnterEaseType);
    SoundManager::PlaySound(pageShowSound, SoundGroup::World);
    (PageAfter() ? nextButtonTransition : continueButtonTransition)->Show();
    pageButtonLabel->SetTerm(m_currentPage->buttonText);
    GUITransitionUtils::SetVisibleAll(pageButtonTransitions,
                                      m_currentPage->buttonAction != TutorialButtonAction::NoButton);
    if (PageBefore() && HasShownIntro())
        prevButtonTransition->Show();
    // With a button selected, the first key press already turns the page.
    if (!Interface::Selected())
        GUIButton::SelectDefault();
    m_state.SetState(State::ShowingPage, true);
    m_isDragOver = true;
    m_hands.Begin();
}

void GUIScreen_Tutorials::UpdatePage(float realTime)
{
    // Like the page's picture, the text follows what the player holds: keys, a pad or the mouse.
    pageDescriptionLabel->SetTerm(TermInHand(m_currentPage->Description()));
    if (realTime >= pageCommentaryDelay && std::exchange(m_isCommentDue, false))
        CommentManager::ShowMessages(m_currentPage->commentMessages, true);
    if (realTime < pageEnterDuration)
        return;
    GUITouchInteraction& touch = *pageTouchInteraction;
    if (m_isDragOver) {
        touch.Reset();
        m_isDragOver = touch.IsPressed();
    }
    if (pageHover)
        pageHover->SetEnabled(!touch.IsPressed());
    float x = touch.DragX(), speed = touch.IsPressed() ? 0 : touch.DragX().Speed();
    pagePivot->SetPosition(pageShowNode->Position() + Vec3{x, touch.DragY(), 0});
    pagePivot->SetScale(pageShowNode->Scale() * float(touch.zoom));
    if (x < -pageChangeDistance || speed < -pageChangeSpeed)
        TurnPage(true, pageSwipeExitEaseType);
    else if (PageBefore() && (x > pageChangeDistance || speed > pageChangeSpeed))
        TurnPage(false, pageSwipeExitEaseType);
}

Tween GUIScreen_Tutorials::FlyOut(bool forwards, Ease easeType)
{
    GUITransitionUtils::HideAll(pageButtonTransitions);
    for (GUITransition* button :
         {nextButtonTransition.Get(), prevButtonTransition.Get(), continueButtonTransition.Get()})
        button->Hide();
    Tween::KillAll(*pagePivot);
    Tween::Scale(*pagePivot, Vec3::One * (forwards ? pageExitScale : pageEnterScale), pageExitDuration)
        .SetEase(easeType);
    SoundManager::PlaySound(pageHideSound, SoundGroup::World);
    m_state.SetState(State::HidingPage);
    return Tween::Position(*pagePivot, (forwards ? pageExitNode : pageEnterNode)->Position(), pageExitDuration)
        .SetEase(easeType);
}

void GUIScreen_Tutorials::TurnPage(bool forwards, Ease easeType)
{
    m_turnsForwards = forwards;
    FlyOut(forwards, easeType).OnDone(this, &GUIScreen_Tutorials::OnPageHidden);
}

void GUIScreen_Tutorials::OnPageHidden()
{
    CommentManager::Hide();
    pagePivot->GetObject().SetActive(false);
    m_turnsForwards ? NextPage() : PreviousPage();
}

void GUIScreen_Tutorials::OnPageButtonClicked(GUIButton& button)
{
    if (CurrentState() == State::ShowingPage && m_hands.IsAnswer())
        TurnPage(&button != prevButton, pageExitEaseType);
}

// Opens the place of which the page speaks. With pages left the player comes back to them. After the last one he has
// seen them all.
void GUIScreen_Tutorials::FollowPage()
{
    bool hasMore = PageAfter();
    if (CurrentState() != State::ShowingPage ||
        !OpenPlace(m_currentPage->buttonAction, hasMore ? HubReturn::ToHere : HubReturn::ToTitle))
        return;
    m_isReturning = hasMore;
    if (!hasMore)
        for (const TutorialManager::PageSet* set : m_pageSets)
            TutorialManager::MarkPageSetViewed(*set);
    FlyOut(true, pageExitEaseType);
}

bool GUIScreen_Tutorials::OpenPlace(TutorialButtonAction place, HubReturn back)
{
    if (place == TutorialButtonAction::ShowPhotos)
        return GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_HubPhotos>("photos", back);
    if (place == TutorialButtonAction::ShowShopBoosters) {
        if (auto* shop = GUIScreen::Get<GUIScreen_HubShop>())
            shop->SelectItemSet("booster");
        return GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_HubShop>("shop", back);
    }
    if (place != TutorialButtonAction::ShowWorldMap ||
        !GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_HubMainMissions>("map", back))
        return false;
    // Shows the first world that the player can afford.
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
        if (!mission->Unlocked() && mission->CurrentCost() <= SaveGameManager::Coins()) {
            GUIScreen::Get<GUIScreen_HubMainMissions>()->SelectMission(mission);
            break;
        }
    return true;
}

bool GUIScreen_Tutorials::OnBack()
{
    if (!HasShownIntro() || CurrentState() != State::ShowingPage)
        return false;
    m_pageSet = m_pageSets.size();
    TurnPage(true, pageExitEaseType);
    return true;
}

} // namespace vantrel
