#include "ui/hub/GUIScreen_HubMainMissions.h"

#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "engine/language/Language.h"
#include "engine/picture/Camera.h"
#include "engine/system/Lists.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/CommentManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIButton_MapEasterEgg.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/HubCounters.h"
#include "ui/hub/MapRows.h"

namespace vantrel {

FIELDS(GUIScreen_HubMainMissions::MissionHeader, nameLabel, iconSprite, descriptionLabel, starRef, missionButton)
FIELDS(GUIScreen_HubMainMissions::MissionButtons, buyContainer, buyButton, buyCostLabel, buySound, buyEffect,
       buyDiscountedContainer, buyDiscountedButton, buyDiscountedCostLabel, buyDiscountedNormalCostLabel,
       selectContainer, selectButton, selectSound, selectedContainer, selectedButton)
FIELDS(GUIScreen_HubMainMissions, backButtonTransition, mainTransitions, missionHeader, missionLeftButton,
       missionRightButton, missionLeftIndicator, missionRightIndicator, missionButtons, settingsButtonTransition,
       startingMountTab, directionTab, musicTrackTab, introTransitions, introComments, introCommentatorPosition,
       introMapOverlayList, continueButton, mapModel, easterEgg, screenOverlayHideDuration, screenOverlayShowDuration,
       cameraInitialTransitionDuration, cameraInitialTransitionEaseType, cameraTransitionDuration,
       cameraTransitionEaseType, cameraZoomTransitionDuration, cameraZoomTransitionEaseType, travelFadeOutDelay,
       openingDuration, openingEaseType, openingFadeOutDelay, touchInteraction, missionChangeDragDistance,
       missionChangeDragSpeed)

static const std::vector<Ref<Mission>>& Worlds() { return MissionManager::Instance()->mainMissions; }

static int IndexOf(const Mission& mission)
{
    return int(std::find(Worlds().begin(), Worlds().end(), &mission) - Worlds().begin());
}

bool GUIScreen_HubMainMissions::OpenAt(Mission* mission)
{
    auto* map = GUIScreen::Get<GUIScreen_HubMainMissions>();
    if (!map || !GUIScreen_HubScreenTransition::TransitionTo(map, "map"))
        return false;
    if (mission)
        map->SelectMission(mission);
    return true;
}

void GUIScreen_HubMainMissions::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_HubMainMissions::OnStateUpdated);
    ListenForLife(continueButton->Clicked, [this](GUIButton&) { LeaveIntro(); });
    ListenForLife(missionLeftButton->Clicked, [this](GUIButton&) { GoToNeighbour(-1); });
    ListenForLife(missionRightButton->Clicked, [this](GUIButton&) { GoToNeighbour(1); });
    ListenForLife(missionButtons.buyButton->Clicked, &GUIScreen_HubMainMissions::OnBuyClicked);
    ListenForLife(missionButtons.buyDiscountedButton->Clicked, &GUIScreen_HubMainMissions::OnBuyClicked);
    ListenForLife(missionButtons.selectButton->Clicked, [this](GUIButton&) {
        if (CurrentState() == State::ShowingMission)
            Travel(false);
    });
    ListenForLife(missionHeader.missionButton->Clicked, &GUIScreen_HubMainMissions::OnHeaderClicked);
    ListenForLife(missionButtons.selectedButton->Clicked, &GUIScreen_HubMainMissions::OnHeaderClicked);
    missionHeader.missionButton->CustomNavigate = {this, &GUIScreen_HubMainMissions::OnHeaderNavigate};
    ListenForLife(missionHeader.missionButton->Focused, [this](GUIButton&, bool isFocused) {
        missionLeftButton->SetFocused(isFocused);
        missionRightButton->SetFocused(isFocused);
    });
    WireSettings();
    ListenForLife(GUICustomInput::BackButtonsNeeded, [this] {
        if (CurrentState() == State::ShowingMission)
            backButtonTransition->Show();
    });
}

void GUIScreen_HubMainMissions::OnUpdate()
{
    Super::OnUpdate();
    m_hands.Update();
    m_stateMachine.UpdateState();
}

void GUIScreen_HubMainMissions::OnOpening()
{
    Super::OnOpening();
    if (auto* getCoins = GUIPiece::Get<GUIPiece_HubGetCoins>())
        Listen(getCoins->Hiding, &GUIScreen_HubMainMissions::OnGetCoinsHiding);
    if (m_map)
        Destroy(&m_map->GetObject());
    m_map = Instantiate(mapModel.Get());
    m_map->PlaceCamera("camera_none");
    m_map->ShowUnlocked(Worlds());
    if (easterEgg)
        easterEgg->Follow(*m_map);
    m_nextMission = std::exchange(m_lastMission, nullptr);
    if (!m_nextMission)
        m_nextMission = MissionManager::Instance()->CurrentMainMission();
    if (!m_nextMission)
        m_nextMission = Worlds().front();
    m_currentMission = nullptr;
    m_isHeaderSelected = false;
    m_stateMachine.SetState(State::LoadingMap, true);
}

void GUIScreen_HubMainMissions::OnOpened()
{
    Super::OnOpened();
    AnalyticsManager::SendEvent("open_map");
}

void GUIScreen_HubMainMissions::OnClosing()
{
    Super::OnClosing();
    if (auto* getCoins = GUIPiece::Get<GUIPiece_HubGetCoins>()) {
        Unlisten(getCoins->Hiding, &GUIScreen_HubMainMissions::OnGetCoinsHiding);
        getCoins->Hide();
    }
    GUIPiece::Hide<GUIPiece_HubCoinCount>();
    m_stateMachine.SetState(State::Closing);
    if (auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>())
        backdrop->ShowCurrentScreenOverlay(screenOverlayShowDuration);
    HideOverlays();
    SelectSettingsTab(nullptr);
    // The player may leave before any world has shown: the map opens at the same one again.
    if (!m_lastMission)
        m_lastMission = m_nextMission;
    SaveGameManager::Save();
}

void GUIScreen_HubMainMissions::OnClosed()
{
    Super::OnClosed();
    UnloadMusicTrack();
    introMapOverlayList->ClearElements();
    if (m_map)
        Destroy(&m_map->GetObject());
    m_map = nullptr;
}

bool GUIScreen_HubMainMissions::OnBack()
{
    switch (CurrentState()) {
    case State::TravellingToMission:
    case State::FinishedTravellingToMission: return false;
    case State::GetCoins: GUIPiece::Get<GUIPiece_HubGetCoins>()->Hide(); return true;
    default: return Super::OnBack();
    }
}

Transform* GUIScreen_HubMainMissions::CurrentCommentatorPosition() const
{
    // In a window like 4:3 the commentator's words would lie on the button.
    float aspect = float(GUIUtils::UIWidth()) / float(GUIUtils::UIHeight());
    bool hasRoomBelow = aspect < 1 || aspect > 1.7f;
    return CurrentState() == State::ShowingIntro && hasRoomBelow && introCommentatorPosition
               ? introCommentatorPosition.Get()
               : Super::CurrentCommentatorPosition();
}

void GUIScreen_HubMainMissions::OnStateUpdated(State state, float realTime, float)
{
    switch (state) {
    case State::LoadingMap:
        if (!IsCovered())
            BeginVisit();
        break;
    case State::TransitioningToIntro:
        if (realTime >= m_flightDuration)
            ShowIntro();
        break;
    case State::ShowingIntro: Look(); break;
    case State::TransitioningCamera:
        if (realTime >= m_flightDuration)
            m_stateMachine.SetState(State::LoadingMission);
        break;
    case State::LoadingMission:
        if (!IsLoading(m_musicTrackBundles))
            FinishShowMission();
        break;
    case State::ShowingMission:
        SoundManager::PlayMusic(music, true);
        Look();
        CheckSwipe();
        break;
    case State::TravellingToMission:
        if (realTime > m_travelDelay) {
            m_stateMachine.SetState(State::FinishedTravellingToMission);
            MissionManager::Instance()->SelectMainMission(*m_currentMission, false);
        }
        break;
    case State::FinishedTravellingToMission:
    case State::GetCoins:
    case State::Closing: break;
    }
}

// The backdrop of the place from which the player comes back may still be fading away.
bool GUIScreen_HubMainMissions::IsCovered()
{
    auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>();
    return backdrop && backdrop->IsTransitioning();
}

void GUIScreen_HubMainMissions::BeginVisit()
{
    if (auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>())
        backdrop->HideCurrentScreenOverlay(screenOverlayHideDuration);
    if (SaveGameManager::GetProperty(ShownIntroKey) != 0) {
        ShowMission(*m_nextMission, true);
        return;
    }
    m_map->ring->GetObject().SetActive(false);
    FlyTo("camera_intro");
    m_stateMachine.SetState(State::TransitioningToIntro);
}

void GUIScreen_HubMainMissions::ShowIntro()
{
    // First, as it decides where the commentator speaks.
    m_stateMachine.SetState(State::ShowingIntro);
    GUITransitionUtils::ShowAll(introTransitions);
    Interface::Select(&continueButton->GetObject());
    CommentManager::ShowMessages(introComments, true);
    introMapOverlayList->ClearElements();
    for (const Ref<Mission>& mission : Worlds()) {
        const GUIMap::LocationConfig* location = m_map->FindLocation(mission->mapCameraNode);
        if (!location)
            continue;
        auto* overlay = introMapOverlayList->AddElement<GUIElement_HubMainMissionOverlay>();
        overlay->Setup(*mission, m_map->Node(location->labelNodeName), *m_map->camera);
        overlay->button->Clicked.Set({this, [this, overlay](GUIButton&) {
                                          m_nextMission = overlay->GetMission();
                                          LeaveIntro();
                                      }});
    }
}

void GUIScreen_HubMainMissions::LeaveIntro()
{
    if (CurrentState() != State::ShowingIntro)
        return;
    GUITransitionUtils::HideAll(introTransitions);
    HideOverlays();
    // The commentator's words would lie on what comes now.
    CommentManager::Hide();
    SaveGameManager::SetProperty(ShownIntroKey, 1);
    ShowMission(*m_nextMission, false);
}

void GUIScreen_HubMainMissions::HideOverlays() const
{
    for (int i = 0; i < introMapOverlayList->ElementCount(); i++)
        introMapOverlayList->GetElementAt<GUIElement_HubMainMissionOverlay>(i)->transition->Hide();
}

void GUIScreen_HubMainMissions::FlyTo(const std::string& nodeName)
{
    m_flightDuration = m_lastMission ? cameraTransitionDuration : cameraInitialTransitionDuration;
    m_map->FlyTo(nodeName, m_flightDuration,
                 m_lastMission ? cameraTransitionEaseType : cameraInitialTransitionEaseType);
}

void GUIScreen_HubMainMissions::ShowMission(Mission& mission, bool snap)
{
    if (m_currentMission)
        HideMission(true);
    m_currentMission = &mission;
    mission.SetIsNew(false);
    ShowNeighbours(mission);
    LoadMusicTrack();
    const GUIMap::LocationConfig* location = m_map->SetLocation(mission.mapCameraNode, snap);
    if (snap || !location) {
        if (location)
            m_map->PlaceCamera(location->cameraNodeName);
        m_stateMachine.SetState(State::LoadingMission);
    } else {
        FlyTo(location->cameraNodeName);
        m_stateMachine.SetState(State::TransitioningCamera, true);
    }
}

// The arrows stay when the player goes on to the next world.
void GUIScreen_HubMainMissions::HideMission(bool goesOn)
{
    m_isHeaderSelected &= !Interface::Selected();
    m_isHeaderSelected |= missionHeader.missionButton->IsFocused();
    auto isArrow = [this](const GUITransition& one) {
        return &one.GetObject() == &missionLeftButton->GetObject() ||
               &one.GetObject() == &missionRightButton->GetObject();
    };
    for (const auto& transition : mainTransitions)
        if (!goesOn || !isArrow(*transition))
            transition->Hide();
    settingsButtonTransition->Hide();
    backButtonTransition->Hide();
    SelectSettingsTab(nullptr);
}

void GUIScreen_HubMainMissions::FinishShowMission()
{
    Mission& mission = *m_currentMission;
    backButtonTransition->SetVisible(GUICustomInput::NeedsBackButtons());
    GUITransitionUtils::ShowAll(mainTransitions);
    missionHeader.nameLabel->SetTerm(mission.displayName);
    missionHeader.iconSprite->SetSpriteName(mission.iconName);
    missionHeader.descriptionLabel->SetText(mission.Description());
    missionHeader.starRef->GetInstance<GUIElement_CommonStar>()->Setup(mission.CurrentStars(), mission.MaxStars());
    ShowPrice(mission);
    ShowNeighbours(mission);
    settingsButtonTransition->SetVisible(mission.Unlocked());
    ShowDirection();
    // Keys go from world to world on the heading: they are on it again.
    if (std::exchange(m_isHeaderSelected, false))
        Interface::Select(&missionHeader.missionButton->GetObject());
    touchInteraction->Reset();
    m_lastMission = m_currentMission;
    m_stateMachine.SetState(State::ShowingMission);
}

void GUIScreen_HubMainMissions::ShowPrice(const Mission& mission) const
{
    bool isOwned = mission.Unlocked();
    bool isHere = &mission == MissionManager::Instance()->CurrentMainMission();
    missionButtons.selectContainer->SetActive(isOwned && !isHere);
    missionButtons.selectedContainer->SetActive(isOwned && isHere);
    missionButtons.buyContainer->SetActive(!isOwned && !mission.IsDiscounted());
    missionButtons.buyDiscountedContainer->SetActive(!isOwned && mission.IsDiscounted());
    bool canBuy = SaveGameManager::Coins() >= mission.CurrentCost();
    missionButtons.buyButton->SetDisabled(!canBuy);
    missionButtons.buyDiscountedButton->SetDisabled(!canBuy);
    missionButtons.buyCostLabel->SetText(Language::Number(mission.CurrentCost()));
    missionButtons.buyDiscountedCostLabel->SetText(Language::Number(mission.CurrentCost()));
    missionButtons.buyDiscountedNormalCostLabel->SetText(Language::Number(mission.cost));
}

// At either end keys go over to the other arrow, or one press too many could buy a world.
void GUIScreen_HubMainMissions::ShowNeighbours(const Mission& mission) const
{
    const Object* selected = GUICustomInput::Framed();
    auto here = Worlds().begin() + IndexOf(mission);
    auto show = [](const GUIButton& button, Label& indicator, auto begin, auto end) {
        button.GetObject().SetActive(begin != end);
        auto isNew = std::count_if(begin, end, [](const Ref<Mission>& one) { return one->IsNew(); });
        indicator.SetText(Concat(isNew));
        indicator.GetTransform().Parent()->GetObject().SetActive(isNew > 0);
    };
    show(*missionLeftButton, *missionLeftIndicator, Worlds().begin(), here);
    show(*missionRightButton, *missionRightIndicator, here + 1, Worlds().end());
    for (const auto& [one, other] : {std::pair{missionLeftButton.Get(), missionRightButton.Get()},
                                     std::pair{missionRightButton.Get(), missionLeftButton.Get()}})
        if (selected == &one->GetObject() && !selected->IsActive())
            Interface::Select(&other->GetObject());
    missionLeftButton->SetFocused(missionHeader.missionButton->IsFocused());
    missionRightButton->SetFocused(missionHeader.missionButton->IsFocused());
}

void GUIScreen_HubMainMissions::Look()
{
    m_map->TurnCamera({0, 0, touchInteraction->zoom}, {touchInteraction->DragY(), touchInteraction->DragX(), 0});
}

void GUIScreen_HubMainMissions::CheckSwipe()
{
    const MomentumScalar& drag = touchInteraction->DragX();
    if (drag > missionChangeDragDistance || drag.Speed() > missionChangeDragSpeed)
        GoToNeighbour(1);
    else if (drag < -missionChangeDragDistance || drag.Speed() < -missionChangeDragSpeed)
        GoToNeighbour(-1);
}

void GUIScreen_HubMainMissions::GoToNeighbour(int direction)
{
    if (CurrentState() != State::ShowingMission && CurrentState() != State::TransitioningCamera)
        return;
    int index = IndexOf(*m_currentMission) + direction;
    // What isn't on the map is passed over.
    while (index >= 0 && index < int(Worlds().size()) && !m_map->FindLocation(Worlds()[size_t(index)]->mapCameraNode))
        index += direction;
    if (index >= 0 && index < int(Worlds().size()))
        ShowMission(*Worlds()[size_t(index)], false);
}

bool GUIScreen_HubMainMissions::OnHeaderNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat)
{
    if (direction != GUINavigationDir::Left && direction != GUINavigationDir::Right)
        return false;
    if (!isRepeat)
        GoToNeighbour(direction == GUINavigationDir::Left ? -1 : 1);
    return true;
}

// The heading, on which keys go from world to world, is hidden while the camera flies. They go on all the same.
void GUIScreen_HubMainMissions::OnGesture(GUIGestureType gesture)
{
    bool isSideways = gesture == GUIGestureType::SwipeLeft || gesture == GUIGestureType::SwipeRight;
    bool isByKey = Controls::Scheme() == ControlScheme::Controller;
    if (CurrentState() == State::TransitioningCamera && m_isHeaderSelected && isByKey && isSideways)
        GoToNeighbour(gesture == GUIGestureType::SwipeLeft ? -1 : 1);
    else
        Super::OnGesture(gesture);
}

// Takes the player to this world, or home if he is there already. Where it costs something keys only go to the price.
void GUIScreen_HubMainMissions::OnHeaderClicked(GUIButton&)
{
    if (CurrentState() != State::ShowingMission)
        return;
    if (!m_currentMission->Unlocked()) {
        // Nothing would frame the price for the mouse, and the next key would buy.
        if (Controls::Scheme() != ControlScheme::Controller)
            return;
        m_hands.Begin();
        Interface::Select(
            &(m_currentMission->IsDiscounted() ? missionButtons.buyDiscountedButton : missionButtons.buyButton)
                 ->GetObject());
    } else if (m_currentMission == MissionManager::Instance()->CurrentMainMission()) {
        GUIScreenManager::OnBack();
    } else {
        Travel(false);
    }
}

void GUIScreen_HubMainMissions::OnBuyClicked(GUIButton& button)
{
    // The button takes a moment to go, and a second press would pay again. Nor does a double press on the heading buy.
    if (CurrentState() != State::ShowingMission || m_currentMission->Unlocked() || !m_hands.MaySpend())
        return;
    Mission& mission = *m_currentMission;
    if (SaveGameManager::Coins() < mission.CurrentCost()) {
        m_lastBuyButton = &button;
        m_stateMachine.SetState(State::GetCoins);
        GUIPiece::Show<GUIPiece_HubCoinCount>();
        GUIPiece::Show<GUIPiece_HubGetCoins>();
        return;
    }
    AnalyticsManager::SendEvent("buy_location", "name", mission.MissionId());
    SaveGameManager::BuyForGood(mission.CurrentCost(), mission.Name());
    SaveGameManager::Save();
    SoundManager::PlaySound(missionButtons.buySound, SoundGroup::UI);
    if (missionButtons.buyEffect)
        GUIUtils::Spawn(missionButtons.buyEffect, button.GetComponent<Widget>());
    ItemManager::Instance()->EquipDependentItems(&mission);
    Travel(true);
}

void GUIScreen_HubMainMissions::OnGetCoinsHiding()
{
    if (CurrentState() != State::GetCoins)
        return;
    GUIPiece::Hide<GUIPiece_HubCoinCount>();
    if (m_lastBuyButton)
        Interface::Select(&m_lastBuyButton->GetObject());
    m_stateMachine.SetState(State::ShowingMission);
}

void GUIScreen_HubMainMissions::Travel(bool isJustBought)
{
    HideMission(false);
    m_travelDelay = isJustBought ? openingFadeOutDelay : travelFadeOutDelay;
    if (const GUIMap::LocationConfig* location = m_map->FindLocation(m_currentMission->mapCameraNode)) {
        if (isJustBought)
            m_map->Open(*location);
        m_map->FlyTo(location->cameraZoomNodeName, isJustBought ? openingDuration : cameraZoomTransitionDuration,
                     isJustBought ? openingEaseType : cameraZoomTransitionEaseType);
    }
    SoundManager::PlaySound(missionButtons.selectSound, SoundGroup::UI);
    // A player who closes the window on the way begins there the next time.
    SaveGameManager::SetProfileString(MissionManager::CurrentMainMissionKey, m_currentMission->Name());
    m_stateMachine.SetState(State::TravellingToMission);
}

} // namespace vantrel
