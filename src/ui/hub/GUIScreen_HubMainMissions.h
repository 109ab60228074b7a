// The map: one world at a time, with what it costs or a button that takes the player there. How he rides in it is
// chosen here too. On his first visit he sees all of them from above.
#pragma once

#include "core/SimpleStateMachine.h"
#include "scoring/comments/CommentMessage.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIInput.h"
#include "ui/hub/GUIMap.h"
#include "ui/hub/HubPieces.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class GUIButton_MapEasterEgg;
class PrefabReference;

class GUIScreen_HubMainMissions : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubMainMissions, GUIScreen_HubPlace)
public:
    enum class State {
        LoadingMap,
        TransitioningToIntro,
        ShowingIntro,
        TransitioningCamera,
        LoadingMission,
        ShowingMission,
        TravellingToMission,
        FinishedTravellingToMission,
        GetCoins,
        Closing
    };
    struct MissionHeader {
        RECORD(MissionHeader)
        Needed<Label> nameLabel;
        Needed<Sprite> iconSprite;
        Needed<Label> descriptionLabel;
        Needed<PrefabReference> starRef;
        // Keys go from world to world on it.
        Needed<GUIButton> missionButton;
    };
    // One of the containers is seen.
    struct MissionButtons {
        RECORD(MissionButtons)
        Needed<Object> buyContainer;
        Needed<GUIButton> buyButton;
        Needed<Label> buyCostLabel;
        Ref<Sound> buySound;
        Ref<Object> buyEffect;
        Needed<Object> buyDiscountedContainer;
        Needed<GUIButton> buyDiscountedButton;
        Needed<Label> buyDiscountedCostLabel, buyDiscountedNormalCostLabel;
        Needed<Object> selectContainer;
        Needed<GUIButton> selectButton;
        Ref<Sound> selectSound;
        Needed<Object> selectedContainer;
        Needed<GUIButton> selectedButton;
    };
    struct SettingsTab {
        RECORD(SettingsTab)
        Needed<GUITransition> transition;
        Needed<GUIButton> button;
    };
    struct StartingMountTab : SettingsTab {
        RECORD(StartingMountTab)
        Needed<GUIElementList> list;
        float selectedScale = 1.15f;
        Needed<Widget> background;
        int backgroundPadding = 60;
    };
    struct Direction {
        RECORD(Direction)
        Needed<GUIButton> button;
        Needed<PrefabReference> starRef;
    };
    struct DirectionTab : SettingsTab {
        RECORD(DirectionTab)
        Needed<Sprite> buttonSprite;
        Needed<Label> buttonLabel;
        Direction forward, reverse;
    };
    struct MusicTrackTab : SettingsTab {
        RECORD(MusicTrackTab)
        Needed<GUIElementList> list;
        Needed<Widget> background;
        int backgroundPadding = 60;
    };

    static constexpr const char* ShownIntroKey = "world_map_intro_shown";

    Needed<GUITransition> backButtonTransition;
    GUITransitions mainTransitions;
    MissionHeader missionHeader;
    Needed<GUIButton> missionLeftButton, missionRightButton;
    // How many new worlds lie that way.
    Needed<Label> missionLeftIndicator, missionRightIndicator;
    MissionButtons missionButtons;
    Needed<GUITransition> settingsButtonTransition;
    StartingMountTab startingMountTab;
    DirectionTab directionTab;
    MusicTrackTab musicTrackTab;
    GUITransitions introTransitions;
    std::vector<CommentMessage> introComments;
    Ref<Transform> introCommentatorPosition;
    Needed<GUIElementList> introMapOverlayList;
    Needed<GUIButton> continueButton;
    Needed<GUIMap> mapModel;
    Ref<GUIButton_MapEasterEgg> easterEgg;
    // Seconds.
    float screenOverlayHideDuration = 0.5f;
    float screenOverlayShowDuration = 0.5f;
    // The first flight of a visit, and those that follow.
    float cameraInitialTransitionDuration = 2;
    Ease cameraInitialTransitionEaseType = Ease::QuintOut;
    float cameraTransitionDuration = 1;
    Ease cameraTransitionEaseType = Ease::QuintOut;
    float cameraZoomTransitionDuration = 1;
    Ease cameraZoomTransitionEaseType = Ease::QuintOut;
    float travelFadeOutDelay = 0.5f;
    // To a world that the player has just bought: slower, as he is to see it open.
    float openingDuration = 1.9f;
    Ease openingEaseType = Ease::QuadInOut;
    float openingFadeOutDelay = 1.6f;
    Needed<GUITouchInteraction> touchInteraction;
    // Dragged this far or this fast, the next world comes.
    float missionChangeDragDistance = 600;
    float missionChangeDragSpeed = 2000;

    GUIScreen_HubMainMissions() { cameraEaseType = Ease::SineInOut; }

    // The world at which the map opens next.
    void SelectMission(Mission* mission) { m_lastMission = mission; }
    // Null for the world that the player saw last.
    static bool OpenAt(Mission* mission);

    State CurrentState() const { return m_stateMachine.State(); }
    Mission* CurrentMission() const { return m_currentMission; }

    Transform* CurrentCommentatorPosition() const override;
    bool OnBack() override;
    void OnGesture(GUIGestureType gesture) override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnClosing() override;
    void OnClosed() override;
    void OnUpdate() override;

private:
    void OnStateUpdated(State state, float realTime, float gameTime);
    static bool IsCovered();
    void BeginVisit();
    void ShowIntro();
    void LeaveIntro();
    void HideOverlays() const;
    void FlyTo(const std::string& nodeName);
    void ShowMission(Mission& mission, bool snap);
    void FinishShowMission();
    void ShowPrice(const Mission& mission) const;
    void ShowNeighbours(const Mission& mission) const;
    void HideMission(bool goesOn);
    void Look();
    void CheckSwipe();
    void GoToNeighbour(int direction);
    bool OnHeaderNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    void OnBuyClicked(GUIButton& button);
    void OnGetCoinsHiding();
    void OnHeaderClicked(GUIButton& button);
    void Travel(bool isJustBought);

    // How the player rides in the world that is shown: these stand in HubMissionSettings.cpp.
    void WireSettings();
    void OnSettingsTabClicked(const SettingsTab& tab, void (GUIScreen_HubMainMissions::*setUp)());
    void SelectSettingsTab(const SettingsTab* tab);
    bool OnSettingsNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    void SetUpStartingMounts();
    void OnStartingMountClicked(GUIButton& button);
    void SetUpDirections();
    void ShowDirection() const;
    void ChooseDirection(bool isMirrored);
    void SetUpMusicTracks();
    void OnMusicTrackClicked(GUIButton& button);
    void LoadMusicTrack();
    void UnloadMusicTrack();

    SimpleStateMachine<State> m_stateMachine;
    // The copy of mapModel that is seen; null while the map is closed.
    Ref<GUIMap> m_map;
    // Where the next visit begins. Null from the beginning of a visit until its first world shows.
    Ref<Mission> m_lastMission;
    Ref<Mission> m_currentMission;
    Ref<Mission> m_nextMission;
    float m_flightDuration = 0;
    float m_travelDelay = 0;
    // Keys were on the heading. That holds while the camera flies, when the heading is hidden.
    bool m_isHeaderSelected = false;
    BundleList m_musicTrackBundles;
    const SettingsTab* m_currentSettingsTab = nullptr;
    Ref<GUIButton> m_lastBuyButton;
    HandsAtRest m_hands;
};

} // namespace vantrel
