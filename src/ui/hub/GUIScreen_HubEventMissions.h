// The arcade: events that are open today, one at a time, each for a few tokens.
#pragma once

#include "core/SimpleStateMachine.h"
#include "missions/EventCalendar.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIInput.h"
#include "ui/hub/HubPieces.h"

namespace engine {
class Renderer;
}

namespace vantrel {

class GUILeaderboard;
class Item;
class MissionMedal;

// A medal of an event: what it takes, and what it brings.
class GUIElement_HubMissionObjective : public GUIElement_Base {
    COMPONENT(GUIElement_HubMissionObjective, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    Needed<Label> descriptionLabel;
    Needed<GUILabelTheme> descriptionNormalTheme, descriptionCompleteTheme;
    Needed<Sprite> giftSprite, rewardSprite;
    Needed<Object> tickObject;

    void Setup(const MissionMedal& medal);
};

class GUIScreen_HubEventMissions : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubEventMissions, GUIScreen_HubPlace)
public:
    enum class State { LoadingEvents, ShowingEvent, StartingEvent, HidingEvent, OutOfTokens, NoEvents, Error, Closing };
    struct Tab {
        RECORD(Tab)
        Needed<GUIButton> button;
        Needed<GUITransition> transition;
    };
    struct InfoTab : Tab {
        RECORD(InfoTab)
        Needed<Label> descriptionLabel, timeRemainingLabel;
        Color timeRemainingNormalColor, timeRemainingUrgentColor;
        Needed<GUIElementList> objectiveList;
    };
    struct Rating {
        RECORD(Rating)
        int value = 0;
        Needed<GUIButton> button;
        Needed<GUITransition> speechTransition;
        Ref<Sound> selectSound;
    };
    struct RatingTab : Tab {
        RECORD(RatingTab)
        std::vector<Rating> ratings;
    };
    struct LeaderboardsTab : Tab {
        RECORD(LeaderboardsTab)
        Needed<GUILeaderboard> leaderboardRef;
    };

    std::string titleText;
    GUITransitions mainTransitions, tabTransitions;
    Needed<GUIButton> goButton;
    Needed<GUITransition> goButtonTransition;
    Ref<Sound> goButtonClickedSound;
    float startMissionDelay = 0.5f;
    // The cabinet, which comes nearer when an event starts, as if the player went in.
    Needed<Transform> arcadePivot, arcadeShowNode, arcadeZoomNode;
    Ease arcadeZoomEaseType = Ease::SineInOut;
    float arcadeZoomDuration = 0.5f;
    // On the cabinet's screen: the event's picture.
    Needed<Renderer> screenImageTexture;
    Needed<GUITouchInteraction> touchInteraction;
    Needed<Transform> joystickTransform;
    Vec3 joystickRotationAxis = Vec3::Up;
    float joystickSpringDuration = 0.35f;
    Ease joystickSpringEaseType = Ease::BounceOut;
    // Degrees: pushed beyond the second the next event comes, and the stick has to come back below the first.
    FloatRange joystickAngleNavigateThreshold{10, 25};
    Needed<GUITransition> tokensToPlayTransition;
    Needed<Label> tokensToPlayLabel;
    Needed<Panel> header;
    float headerTransitionOffset = 400;
    float headerTransitionDuration = 0.5f;
    Ease headerTransitionEaseType = Ease::QuintOut;
    Needed<Label> missionNameLabel;
    Needed<Sprite> missionIconSprite;
    Needed<GUIButton> leftButton, rightButton;
    Needed<GUITransition> leftButtonTransition, rightButtonTransition;
    InfoTab infoTab;
    RatingTab ratingTab;
    LeaderboardsTab leaderboardsTab;
    Needed<GUITransition> loadingIndicatorTransition;
    float loadingIndicatorDelay = 0.75f;
    Needed<GUITransition> noEventsTransition, errorTransition;
    Needed<Label> eventsErrorReasonLabel;
    // A term with a place for the reason.
    std::string eventsErrorReasonText = "ERROR_CODE";
    Needed<GUITransition> noTokensTransition;
    Needed<GUIButton> noTokensShopButton, noTokensCloseButton;
    Needed<Item> defaultTokenPack;

    GUIScreen_HubEventMissions() { cameraEaseType = Ease::QuintOut; }

    // Shown first when the arcade opens.
    void SelectEvent(const std::string& eventId) { m_lastEventId = eventId; }
    State CurrentState() const { return m_stateMachine.State(); }
    const std::string& CurrentEventId() const { return m_lastEventId; }

    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosing() override;
    void OnUpdate() override;

private:
    void OnEventsLoaded(const OnlineTask& task);
    void OnStateEntered(State state);
    void OnStateExited(State state, State next);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void MoveJoystick();
    const OnlineEvent* CurrentEvent() const;
    void ShowNextEvent();
    void ShowEvent(const OnlineEvent& event);
    void ShowArrows(bool left, bool right) const;
    void ShowTimeRemaining(int hours) const;
    void ShowScreenImage(const std::string& imageName) const;
    bool GoToNeighbour(int direction);
    void StepToNeighbour(int direction);
    bool OnNavigateEvents(GUIButton& button, GUINavigationDir navigationDir, bool isRepeat);
    void MoveHeader(float from, float to, float alpha) const;
    void LeaveTab();
    void SelectTab(const Tab& tab);
    void ShowRating() const;
    void Rate(const Rating& rating);
    void Start();
    void ZoomTo(const Transform& node, float duration) const;

    SimpleStateMachine<State> m_stateMachine;
    std::vector<OnlineEvent> m_openOnlineEvents;
    // The event that is shown, or will be first when the arcade opens.
    std::string m_lastEventId;
    // From where its name comes: -1 from the left, 1 from the right.
    int m_direction = 0;
    const Tab* m_currentTab = nullptr;
    bool m_hasLoadedEvents = false;
    bool m_hasError = false;
    bool m_wasTouchInteractionPressed = false;
    bool m_wasTouchNavigationTriggered = false;
};

} // namespace vantrel
