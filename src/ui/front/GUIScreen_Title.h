// The main menu, over the place where the next ride starts. What lies behind its small buttons are panels of this same
// screen: while one of them is open, the main menu is away.
#pragma once

#include "ui/core/CameraSway.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIInput.h"
#include "ui/front/TitleItems.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class CommentMessageBag;
class GUIDifficultyWidget;
class GUIElement_HubSettingsAccount;
class GUILeaderboard;
class GUIMaxCombo;
class GUINotificationIndicator;
class GUIPlayerName;
class GUITitleNotification;
class IObjective;
class Mission;

class GUIScreen_Title : public GUIScreen {
    COMPONENT(GUIScreen_Title, GUIScreen)
public:
    // A panel and the small button that opens it.
    struct SubScreen {
        RECORD(SubScreen)
        Needed<GUIButton> button;
        Needed<GUITransition> transition;
    };
    struct Info : SubScreen {
        RECORD(Info)
        Needed<GUIButton> creditsButton, tutorialsButton, supportButton, facebookButton;
        // A button without an address stays away, and without both addresses the whole group does.
        Needed<Object> webButtonsGroup;
        std::string supportAddress;
        std::string pageAddress;
    };
    struct Account : SubScreen {
        RECORD(Account)
        // The picture of its button.
        Needed<Sprite> sprite;
        Needed<GUIElement_HubSettingsAccount> settings;
    };
    struct LanguageButtonData {
        RECORD(LanguageButtonData)
        std::string languageName;
        Needed<GUIButton> languageButton;
    };
    struct Languages : SubScreen {
        RECORD(Languages)
        std::vector<LanguageButtonData> languageButtons;

        // Lights up the button of the present language, and gives it.
        const GUIButton* Refresh() const;
    };
    struct GeneralSettings : SubScreen {
        RECORD(GeneralSettings)
        Needed<GUIButton> showChallengesButton, notificationsButton, musicButton, sfxButton, difficultyButton;
        Needed<GUIButton> automaticPhotosButton, highQualityPhotosButton, fullScreenButton;
        Needed<GUIDifficultyWidget> difficultyWidget;

        void Refresh() const;
    };
    struct Progress : SubScreen {
        RECORD(Progress)
        Needed<Label> coinCountLabel, rankLabel, rankNameLabel, starCountLabel;
        // Missions with a medal of the kind, of all there are.
        Needed<Label> goldMedalsLabel, silverMedalsLabel, bronzeMedalsLabel;
        Needed<GUIMaxCombo> maxCombo;
        Needed<GUIButton> difficultyButton;
        Needed<GUIDifficultyWidget> difficultyWidget;
        Needed<GUIButton> resetProgressButton;

        void Refresh() const;
    };
    // The boards of all worlds, one at a time.
    struct Leaderboard : SubScreen {
        RECORD(Leaderboard)
        Needed<Sprite> missionIconSprite;
        Needed<Label> missionNameLabel;
        Needed<GUIButton> missionButton, leftButton, rightButton;
        // The same board as the account shows it.
        Needed<GUIButton> accountButton;
        Needed<Sprite> accountSprite;
        Needed<GUILeaderboard> leaderboardRef;

        // Shows the board that was seen last, at first that of the present world.
        void Refresh();
        void ShowNext(int direction);
        void ShowInAccount() const;

    private:
        void Show(const Mission& mission);

        std::string m_missionId;
    };
    // What is to be reached in this world, and where else there are stars. It stands in TitleGoals.cpp.
    struct Challenges : SubScreen {
        RECORD(Challenges)
        Needed<GUIElementList> challengeList, itemList;
        // One of these stands in the place of the goals when there are none left: in this world, in this direction of
        // it, or anywhere.
        Needed<Object> noChallengesObject, toggleMirrorModeObject, allChallengesCompleteObject;
        Needed<Sprite> mirrorModeSprite;
        // To the map, where the player chooses other places, or the other direction, with goals of their own.
        Needed<GUIButton> worldMapButton;
        Needed<Sprite> worldMapMissionIconSprite;
        Needed<Widget> itemListBackground;
        int itemListBackgroundBaseHeight = 240;
        Needed<Label> starCountLabel;

        void Refresh();
        // The button on which the player was last, or null when it is gone.
        const GUIButton* LastButton() const;

    private:
        void AddChallenge(IObjective& objective, Item* star);
        void ListChallenges();
        void ListItems();
        void Wire(GUIButton& button, Item* sold);

        Ref<GUIButton> m_lastButton;
    };
    // Who the player is, and his three ways into a match.
    struct Versus : SubScreen {
        RECORD(Versus)
        Needed<GUIButton> chooseGameButton, joinGameButton, hostGameButton;
        Needed<GUIPlayerName> playerName;
    };

    // What is seen while no panel is.
    GUITransitions mainTransitions;
    Needed<GUITransition> backButtonTransition;
    // Dragged, it turns the view; pinched, it brings the camera closer.
    Needed<GUITouchInteraction> touchInteraction;
    Needed<GUIButton> settingsButton, profileButton;
    // News that the player hasn't read: how many on the button, and the way to them in its menu.
    Needed<GUINotificationIndicator> settingsNotificationIndicator;
    Needed<GUITitleNotification> newsNotification;
    GUITransitions settingsExpandedTransitions, profileExpandedTransitions;
    // Shows the costume that the hero wears.
    Needed<Sprite> profileSprite;
    Needed<GUIButton> locationButton, shopButton, photosButton;
    ItemCycler locationItemCycler, shopItemCycler;
    float shopItemBoosterChance = 0.1f;
    // Offers a present, only while an advert can pay for one.
    Needed<GUITransition> adGiftTransition;
    Needed<GUIButton> adGiftButton;
    std::string adZoneId = "cabin";
    Info info;
    Account account;
    Languages languages;
    GeneralSettings generalSettings;
    Progress progress;
    Leaderboard leaderboard;
    Challenges challenges;
    Versus versus;
    Needed<GUITransition> quitConfirmTransition;
    Needed<GUIButton> quitButton, quitConfirmOkayButton, quitConfirmCancelButton;
    Ref<CommentMessageBag> quitConfirmComments;
    Needed<GUITransition> resetProgressConfirmTransition;
    Needed<GUIButton> resetProgressConfirmOkayButton, resetProgressConfirmCancelButton;

    // What the commentator says when nobody has touched anything for this many real seconds.
    Ref<CommentMessageBag> commentMessageBag;
    float noInteractionCommentDelay = 30;

    // Where the camera looks, as seen from the start of the ride.
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::SineInOut;
    float cameraEaseDuration = 0.5f;
    // Added to the camera's place as the player zooms in, all of it at the nearest.
    Vec3 cameraOffsetFromMaxZoom{0, -3, 0};
    // The camera sways from one of these places to the next, and rests for a while where the player has turned it.
    FloatRange cameraIdlePeriod{2, 4};
    Vector3Range cameraIdleOffset{{-0.25f, -0.15f, -20}, {0.25f, 0.15f, -20}};
    Vector3Range cameraIdleRotation;
    float cameraIdleTouchDelay = 3;
    // Real seconds from "Ride!" until the ride: the hero steps onto his board, and the camera follows.
    float rideDuration = 0.5f;
    // Whether the hut can be entered. Without it the shop, the photos and the map are reached from here only.
    bool enableWorldHub = true;
    // Seconds until something points at its door.
    float hubHintShowDelay = 4;

    static inline StaticEvent<> ShowingMainTransitions;
    static inline StaticEvent<> HidingMainTransitions;

    // Forgets the button from which the player left, so that the menu won't begin there again.
    void ClearAutoSelectButton() { m_autoSelectButton = nullptr; }
    void ResetIdleTime();
    bool ShouldShowHubHint() const
    {
        return enableWorldHub && IsMainMenuShowing() && !ExpandedMenu() && TimeSinceOpen() >= hubHintShowDelay;
    }
    // What the player is told or given as soon as he is in a menu, here or in the hut.
    static void OpenWhatWaits();
    bool IsMainMenuShowing() const { return !mainTransitions.empty() && mainTransitions[0]->IsShowing(); }
    // The button of the small menu that is unfolded, or null.
    const GUIButton* ExpandedMenu() const;

    void OnPress(bool isPressed) override;
    bool HeedsKeys() const override;
    bool OnBack() override;
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    float ClosingDuration(const GUIScreen* next) const override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosing() override;
    void OnUpdate() override;

private:
    using Action = void (GUIScreen_Title::*)();

    void OnClick(GUIButton& button, Action action);
    void WirePlaces();
    void ShowMainMenu();
    void HideMainMenu();
    void Ask(GUITransition& question);
    // What stands in the place of the main menu: a panel or a question, or null.
    GUITransition* OpenedSheet() const;
    void CloseSheet(GUITransition& sheet);
    void ExpandMenu(const GUIButton* button);
    void AutoSelect();
    bool OnNavigate(GUIButton& button, GUINavigationDir navigationDir, bool isRepeat);
    void OnGoClicked(GUIButton& button);
    void OnMenuClicked(GUIButton& button);
    void UpdateNotifications();
    void AskToQuit();
    void Quit();
    void UpdateSway(float deltaTime);
    void LookAside(float deltaTime);

    // The panels stand in TitlePanels.cpp.
    void WirePanels();
    void WireLinks();
    void WireBoards();
    void WireSwitches();
    void WireVersus();
    std::array<const SubScreen*, 8> AllPanels() const;
    const SubScreen* OpenedPanel() const;
    void OpenPanel(const SubScreen& panel, const Component* selected);
    void OpenInfo();
    void ShowCredits();
    void ShowTutorials();
    void SetUpAccount();
    void OpenAccount();
    void OpenLanguages();
    void ChooseLanguage(const LanguageButtonData& language);
    void OpenGeneralSettings();
    void ChooseDifficulty();
    void OpenProgress();
    void AskToResetProgress();
    void ResetProgress();
    void OpenVersus();
    void OpenLeaderboard();
    void EnableVersusButtons() const;
    void OpenChallenges();
    void OpenMapForGoals();

    TitleItems m_items;
    CameraSway m_sway;
    // How far the camera has moved aside, so that the hero isn't hidden by a panel.
    Vec3 m_aside;
    HandsAtRest m_hands;
    double m_lastTouchTime = 0;
    double m_nextCommentTime = 0;
    Ref<GUIButton> m_autoSelectButton;
    // Where the choice of difficulty leads back to.
    Action m_difficultyOrigin = nullptr;
    // Opens the panel again that was open when one of the account's own screens came over the title.
    Action m_accountOrigin = nullptr;
    bool m_isResettingProgress = false;
};

} // namespace vantrel
