#include "ui/hub/GUIScreen_HubEventMissions.h"

#include "core/GUIUtils.h"
#include "core/GameManager.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/language/Language.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Texture.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Log.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Rewards.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUILeaderboard.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/HubCounters.h"

namespace vantrel {

FIELDS(GUIElement_HubMissionObjective, iconSprite, descriptionLabel, descriptionNormalTheme, descriptionCompleteTheme,
       giftSprite, rewardSprite, tickObject)
FIELDS(GUIScreen_HubEventMissions::Tab, button, transition)
FIELDS(GUIScreen_HubEventMissions::InfoTab, button, transition, descriptionLabel, timeRemainingLabel,
       timeRemainingNormalColor, timeRemainingUrgentColor, objectiveList)
FIELDS(GUIScreen_HubEventMissions::Rating, value, button, speechTransition, selectSound)
FIELDS(GUIScreen_HubEventMissions::RatingTab, button, transition, ratings)
FIELDS(GUIScreen_HubEventMissions::LeaderboardsTab, button, transition, leaderboardRef)
FIELDS(GUIScreen_HubEventMissions, titleText, mainTransitions, tabTransitions, goButton, goButtonTransition,
       goButtonClickedSound, startMissionDelay, arcadePivot, arcadeShowNode, arcadeZoomNode, arcadeZoomEaseType,
       arcadeZoomDuration, screenImageTexture, touchInteraction, joystickTransform, joystickRotationAxis,
       joystickSpringDuration, joystickSpringEaseType, joystickAngleNavigateThreshold, tokensToPlayTransition,
       tokensToPlayLabel, header, headerTransitionOffset, headerTransitionDuration, headerTransitionEaseType,
       missionNameLabel, missionIconSprite, leftButton, rightButton, leftButtonTransition, rightButtonTransition,
       infoTab, ratingTab, leaderboardsTab, loadingIndicatorTransition, loadingIndicatorDelay, noEventsTransition,
       errorTransition, eventsErrorReasonLabel, eventsErrorReasonText, noTokensTransition, noTokensShopButton,
       noTokensCloseButton, defaultTokenPack)

void GUIElement_HubMissionObjective::Setup(const MissionMedal& medal)
{
    bool isComplete = medal.IsWon();
    iconSprite->SetSpriteName(medal.IconName());
    // Whole seconds only: "170.000" would be read as 170 thousand.
    bool isWholeTime = medal.ScoreUnits() == LeaderboardUnits::Second && medal.Score() % 1000 == 0;
    descriptionLabel->SetText(
        Concat(isWholeTime ? Language::Number(medal.Score() / 1000)
                           : LeaderboardManager::GetScoreString(medal.ScoreUnits(), medal.Score()),
               " ", LeaderboardManager::Instance()->GetUnitsString(medal.ScoreUnits(), medal.Score())));
    (isComplete ? descriptionCompleteTheme : descriptionNormalTheme)->ApplyToLabel(*descriptionLabel);
    const Reward* reward = isComplete ? medal.GetReward() : nullptr;
    if (reward)
        rewardSprite->SetSpriteName(reward->iconName);
    rewardSprite->GetObject().SetActive(reward);
    // A player who has begun anew may win the medal again, but not its prize.
    giftSprite->GetObject().SetActive(!reward && !SaveGameManager::HasTransaction(medal.UniqueId()));
    tickObject->SetActive(isComplete);
}

void GUIScreen_HubEventMissions::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateEntered, &GUIScreen_HubEventMissions::OnStateEntered);
    ListenForLife(m_stateMachine.StateExited, &GUIScreen_HubEventMissions::OnStateExited);
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_HubEventMissions::OnStateUpdated);
    for (const Tab* tab : std::initializer_list<const Tab*>{&infoTab, &ratingTab, &leaderboardsTab})
        ListenForLife(tab->button->Clicked, [this, tab](GUIButton&) { SelectTab(*tab); });
    for (const Rating& rating : ratingTab.ratings)
        ListenForLife(rating.button->Clicked, [this, &rating](GUIButton&) { Rate(rating); });
    ListenForLife(goButton->Clicked, [this](GUIButton&) { Start(); });
    goButton->CustomNavigate = {this, &GUIScreen_HubEventMissions::OnNavigateEvents};
    ListenForLife(leftButton->Clicked, [this](GUIButton&) { GoToNeighbour(-1); });
    ListenForLife(rightButton->Clicked, [this](GUIButton&) { GoToNeighbour(1); });
    ListenForLife(noTokensCloseButton->Clicked, [this](GUIButton&) {
        if (CurrentState() == State::OutOfTokens)
            ShowNextEvent();
    });
    ListenForLife(noTokensShopButton->Clicked, [this](GUIButton&) {
        if (CurrentState() == State::OutOfTokens)
            GUIScreen_HubShop::OpenAt(*defaultTokenPack);
    });
}

void GUIScreen_HubEventMissions::OnOpening()
{
    Super::OnOpening();
    GUIPiece_HubScreenTitle::SetTitleText(titleText);
    ZoomTo(*arcadeShowNode, 0);
    header->SetAlpha(0);
    m_hasLoadedEvents = m_hasError = false;
    m_stateMachine.SetState(State::LoadingEvents, true);
    Listen(MissionManager::Instance()->EventsLoaded, &GUIScreen_HubEventMissions::OnEventsLoaded);
    MissionManager::Instance()->LoadEvents();
    // An event may close, or open, while the player looks on. One that he is starting begins all the same.
    Listen(GameManager::HourChanged, [this] {
        if (CurrentState() != State::StartingEvent)
            MissionManager::Instance()->LoadEvents();
    });
}

void GUIScreen_HubEventMissions::OnClosing()
{
    Super::OnClosing();
    m_stateMachine.SetState(State::Closing);
    LeaveTab();
    Unlisten(MissionManager::Instance()->EventsLoaded, &GUIScreen_HubEventMissions::OnEventsLoaded);
    SaveGameManager::Save();
}

void GUIScreen_HubEventMissions::OnEventsLoaded(const OnlineTask& task)
{
    Log::Info("Events loaded : ", MissionManager::Instance()->Events().size(),
              ", result: ", EnumName(task.LastResult()), ", ", EnumName(CurrentState()));
    m_hasLoadedEvents = true;
    m_hasError = task.LastResult() != OnlineClient::Result::OK;
    if (m_hasError)
        GUIUtils::SetTerm(*eventsErrorReasonLabel, eventsErrorReasonText,
                          GUIUtils::GetTermTranslation(OnlineClient::GetDisplayErrorMessage(task.LastResult())));
    m_openOnlineEvents.clear();
    for (const OnlineEvent& event : MissionManager::Instance()->Events())
        if (event.IsOpen())
            m_openOnlineEvents.push_back(event);
    if (CurrentState() == State::ShowingEvent)
        ShowNextEvent();
}

void GUIScreen_HubEventMissions::OnUpdate()
{
    Super::OnUpdate();
    MoveJoystick();
    m_stateMachine.UpdateState();
}

void GUIScreen_HubEventMissions::MoveJoystick()
{
    bool isPressed = touchInteraction->IsPressed();
    if (isPressed) {
        if (!m_wasTouchInteractionPressed) {
            Tween::KillAll(*joystickTransform);
            m_wasTouchNavigationTriggered = false;
        }
        float angle = touchInteraction->DragX();
        joystickTransform->SetRotation(Quat::AngleAxis(angle, joystickRotationAxis));
        const FloatRange& threshold = joystickAngleNavigateThreshold;
        if (std::fabs(angle) > threshold.max && !m_wasTouchNavigationTriggered) {
            m_wasTouchNavigationTriggered = true;
            StepToNeighbour(angle < 0 ? 1 : -1);
        } else if (std::fabs(angle) > threshold.min && std::fabs(angle) <= threshold.max) {
            m_wasTouchNavigationTriggered = false;
        }
    } else if (m_wasTouchInteractionPressed) {
        // Back to the middle, or the next pull would begin where this one has ended.
        touchInteraction->Reset();
        Quat from = joystickTransform->Rotation();
        Tween::Custom(*joystickTransform, joystickSpringDuration, [this, from](float ratio) {
            joystickTransform->SetRotation(Slerp(from, Quat(), ratio));
        }).SetEase(joystickSpringEaseType);
    }
    m_wasTouchInteractionPressed = isPressed;
}

void GUIScreen_HubEventMissions::OnStateEntered(State state)
{
    switch (state) {
    case State::ShowingEvent:
        GUITransitionUtils::ShowAll(mainTransitions);
        GUITransitionUtils::ShowAll(tabTransitions);
        goButtonTransition->Show();
        tokensToPlayTransition->Show();
        break;
    case State::StartingEvent:
        GUITransitionUtils::HideAll(mainTransitions);
        GUIPiece::Get<GUIPiece_HubScreenTitle>()->Hide();
        GUIPiece::Get<GUIPiece_HubTokenCount>()->Hide();
        ZoomTo(*arcadeZoomNode, arcadeZoomDuration);
        break;
    case State::OutOfTokens:
        GUITransitionUtils::HideAll(mainTransitions);
        noTokensTransition->Show();
        break;
    case State::NoEvents:
        GUITransitionUtils::HideAll(mainTransitions);
        noEventsTransition->Show();
        break;
    case State::Error:
        GUITransitionUtils::HideAll(mainTransitions);
        errorTransition->Show();
        break;
    case State::LoadingEvents:
    case State::HidingEvent:
    case State::Closing: break;
    }
}

void GUIScreen_HubEventMissions::OnStateExited(State state, State next)
{
    switch (state) {
    case State::LoadingEvents: loadingIndicatorTransition->Hide(); break;
    case State::ShowingEvent:
        // From one event to the next only the name changes. The arrows stay, so that keys can press on.
        if (next == State::HidingEvent)
            break;
        leftButtonTransition->Hide();
        rightButtonTransition->Hide();
        GUITransitionUtils::HideAll(tabTransitions);
        goButtonTransition->Hide();
        tokensToPlayTransition->Hide();
        break;
    case State::OutOfTokens: noTokensTransition->Hide(); break;
    case State::NoEvents: noEventsTransition->Hide(); break;
    case State::Error: errorTransition->Hide(); break;
    case State::StartingEvent:
    case State::HidingEvent:
    case State::Closing: break;
    }
}

void GUIScreen_HubEventMissions::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::LoadingEvents) {
        if (m_hasLoadedEvents && !m_openOnlineEvents.empty() && SaveGameManager::Tokens() <= 0)
            m_stateMachine.SetState(State::OutOfTokens);
        else if (m_hasLoadedEvents)
            ShowNextEvent();
        else if (realTime >= loadingIndicatorDelay)
            loadingIndicatorTransition->Show();
    } else if (state == State::HidingEvent && realTime > headerTransitionDuration) {
        ShowNextEvent();
    } else if (state == State::StartingEvent && realTime >= startMissionDelay) {
        MissionManager::Instance()->StartTemporaryMission(*CurrentEvent()->GetMission());
    }
}

const OnlineEvent* GUIScreen_HubEventMissions::CurrentEvent() const
{
    auto found = std::find_if(m_openOnlineEvents.begin(), m_openOnlineEvents.end(),
                              [this](const OnlineEvent& event) { return event.Id() == m_lastEventId; });
    return found == m_openOnlineEvents.end() ? nullptr : &*found;
}

// The same as before, a new one, or simply the first.
void GUIScreen_HubEventMissions::ShowNextEvent()
{
    if (m_openOnlineEvents.empty()) {
        m_stateMachine.SetState(m_hasError ? State::Error : State::NoEvents);
        return;
    }
    const OnlineEvent* event = CurrentEvent();
    for (const OnlineEvent& one : m_openOnlineEvents)
        if (!event && one.GetMission()->IsNew())
            event = &one;
    ShowEvent(event ? *event : m_openOnlineEvents.front());
}

void GUIScreen_HubEventMissions::ShowEvent(const OnlineEvent& event)
{
    Mission& mission = *event.GetMission();
    m_lastEventId = event.Id();
    mission.SetIsNew(false);
    missionNameLabel->SetTerm(mission.displayName);
    missionIconSprite->SetSpriteName(mission.iconName);
    infoTab.descriptionLabel->SetText(mission.Description());
    ShowScreenImage(mission.imageName);
    ShowTimeRemaining(event.HoursUntilClose());
    infoTab.objectiveList->ClearElements();
    for (auto medal = mission.medals.rbegin(); medal != mission.medals.rend(); ++medal)
        infoTab.objectiveList->AddElement<GUIElement_HubMissionObjective>()->Setup(**medal);
    infoTab.objectiveList->UpdateElementPositions();
    tokensToPlayLabel->SetText(Concat(mission.tokensToPlay));
    goButton->SetDisabled(SaveGameManager::Tokens() < mission.tokensToPlay);
    m_stateMachine.SetState(State::ShowingEvent);
    SelectTab(m_currentTab ? *m_currentTab : infoTab);
    ShowArrows(&event != &m_openOnlineEvents.front(), &event != &m_openOnlineEvents.back());
    MoveHeader(headerTransitionOffset * float(m_direction), 0, 1);
    m_direction = 0;
}

// At either end keys go over to the other arrow, or one press too many would pay for a ride.
void GUIScreen_HubEventMissions::ShowArrows(bool left, bool right) const
{
    const Object* selected = GUICustomInput::Framed();
    leftButtonTransition->SetVisible(left);
    rightButtonTransition->SetVisible(right);
    if (!right && selected == &rightButton->GetObject())
        Interface::Select(&leftButton->GetObject());
    else if (!left && selected == &leftButton->GetObject())
        Interface::Select(&rightButton->GetObject());
}

void GUIScreen_HubEventMissions::ShowScreenImage(const std::string& imageName) const
{
    std::string address = Concat("Textures/", imageName, ".png");
    Texture* image = Content::Exists(address) ? Content::Load<Texture>(address) : nullptr;
    if (!image)
        Log::Warning("Could not load event image: ", imageName);
    screenImageTexture->OwnMaterial().texture = image;
    screenImageTexture->GetObject().SetActive(image);
}

void GUIScreen_HubEventMissions::ShowTimeRemaining(int hours) const
{
    static constexpr int Day = 24, Week = 7 * Day;
    Label& label = *infoTab.timeRemainingLabel;
    if (hours >= 2 * Week)
        GUIUtils::SetTerm(label, "TIME_REMAINING_WEEKS", hours / Week);
    else if (hours >= Week)
        label.SetTerm("TIME_REMAINING_WEEK");
    else if (hours >= 2 * Day)
        GUIUtils::SetTerm(label, "TIME_REMAINING_DAYS", hours / Day);
    else if (hours >= Day)
        label.SetTerm("TIME_REMAINING_DAY");
    else if (hours > 1)
        GUIUtils::SetTerm(label, "TIME_REMAINING_HOURS", hours);
    else
        label.SetTerm("TIME_REMAINING_CLOSING");
    label.SetColor(hours >= Day ? infoTab.timeRemainingNormalColor : infoTab.timeRemainingUrgentColor);
}

bool GUIScreen_HubEventMissions::GoToNeighbour(int direction)
{
    const OnlineEvent* event = CurrentEvent();
    if (CurrentState() != State::ShowingEvent || !event)
        return false;
    auto index = event - m_openOnlineEvents.data() + direction;
    if (index < 0 || index >= std::ssize(m_openOnlineEvents))
        return false;
    m_lastEventId = m_openOnlineEvents[size_t(index)].Id();
    m_direction = direction;
    MoveHeader(0, -headerTransitionOffset * float(direction), 0);
    m_stateMachine.SetState(State::HidingEvent);
    return true;
}

// For a key or the stick, which press no button that would be heard.
void GUIScreen_HubEventMissions::StepToNeighbour(int direction)
{
    if (GoToNeighbour(direction))
        SoundManager::PlaySound(SoundManager::GetButtonPressSound(ButtonSoundType::Subtle), SoundGroup::UI);
}

// Nothing stands beside "Play": left and right change the event there.
bool GUIScreen_HubEventMissions::OnNavigateEvents(GUIButton&, GUINavigationDir navigationDir, bool isRepeat)
{
    bool isSideways = navigationDir == GUINavigationDir::Left || navigationDir == GUINavigationDir::Right;
    if (isSideways && !isRepeat)
        StepToNeighbour(navigationDir == GUINavigationDir::Left ? -1 : 1);
    return isSideways;
}

void GUIScreen_HubEventMissions::MoveHeader(float from, float to, float alpha) const
{
    Transform& place = header->GetTransform();
    Vec3 position = place.Position();
    Tween::KillAll(place);
    Tween::KillAll(*header);
    header->SetAlpha(1 - alpha);
    place.SetPosition({from, position.y, position.z});
    Tween::Value(*header, &Panel::Alpha, &Panel::SetAlpha, alpha, headerTransitionDuration)
        .SetEase(headerTransitionEaseType);
    Tween::Position(place, {to, position.y, position.z}, headerTransitionDuration).SetEase(headerTransitionEaseType);
}

void GUIScreen_HubEventMissions::LeaveTab()
{
    if (const Tab* tab = std::exchange(m_currentTab, nullptr)) {
        tab->transition->Hide();
        tab->button->SetSelected(false);
    }
}

void GUIScreen_HubEventMissions::SelectTab(const Tab& tab)
{
    if (m_currentTab != &tab)
        LeaveTab();
    m_currentTab = &tab;
    tab.button->SetSelected(true);
    tab.transition->Show();
    if (&tab == &ratingTab)
        ShowRating();
    else if (&tab == &leaderboardsTab && LeaderboardManager::Instance())
        leaderboardsTab.leaderboardRef->Setup(
            LeaderboardManager::Instance()->GetLeaderboardGroup(CurrentEvent()->GetMission()->MissionId()),
            leaderboardsTab.leaderboardRef->Scope());
}

void GUIScreen_HubEventMissions::ShowRating() const
{
    int given = SaveGameManager::GetMissionRating(CurrentEvent()->GetMission()->MissionId());
    for (const Rating& rating : ratingTab.ratings) {
        rating.button->SetSelected(rating.value == given);
        rating.speechTransition->SetVisible(rating.value == given);
    }
}

void GUIScreen_HubEventMissions::Rate(const Rating& rating)
{
    SoundManager::PlaySound(rating.selectSound, SoundGroup::UI);
    SaveGameManager::SetMissionRating(CurrentEvent()->GetMission()->MissionId(), rating.value);
    ShowRating();
}

void GUIScreen_HubEventMissions::Start()
{
    // It may have closed meanwhile.
    if (CurrentState() != State::ShowingEvent || !CurrentEvent()->IsOpen())
        return;
    if (SaveGameManager::Tokens() < CurrentEvent()->GetMission()->tokensToPlay) {
        m_stateMachine.SetState(State::OutOfTokens);
        return;
    }
    SoundManager::PlaySound(goButtonClickedSound, SoundGroup::UI);
    m_stateMachine.SetState(State::StartingEvent);
}

void GUIScreen_HubEventMissions::ZoomTo(const Transform& node, float duration) const
{
    Vec3 position = arcadePivot->Position(), scale = arcadePivot->Scale();
    Quat rotation = arcadePivot->Rotation();
    Tween::KillAll(*arcadePivot);
    auto place = [this, &node, position, rotation, scale](float ratio) {
        arcadePivot->SetPosition(Lerp(position, node.Position(), ratio));
        arcadePivot->SetRotation(Slerp(rotation, node.Rotation(), ratio));
        arcadePivot->SetScale(Lerp(scale, node.Scale(), ratio));
    };
    if (duration > 0)
        Tween::Custom(*arcadePivot, duration, place).SetEase(arcadeZoomEaseType);
    else
        place(1);
}

bool GUIScreen_HubEventMissions::OnBack()
{
    if (CurrentState() == State::StartingEvent)
        return false;
    if (CurrentState() == State::OutOfTokens && m_hasLoadedEvents) {
        ShowNextEvent();
        return true;
    }
    return Super::OnBack();
}

} // namespace vantrel
