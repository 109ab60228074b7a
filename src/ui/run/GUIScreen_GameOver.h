// What the run has brought, over the place where it ended: the score, its place among others, and the way on.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"
#include "ui/run/ThreatView.h"

namespace vantrel {

class CommentMessageBag;
class GUIPlayerName;
class Item;
class LeaderboardGroup;
class PrefabReference;
class SaveGameLeaderboardEntry;
enum class LeaderboardUnits;

class GUIScreen_GameOver : public GUIScreen {
    COMPONENT(GUIScreen_GameOver, GUIScreen)
public:
    // Up to this aspect the canvas has no room beside the sheet.
    static constexpr float NarrowAspect = 1.35f;
    Needed<GUITransition> missionTitleTransition;
    Needed<Sprite> missionIconSprite;
    Needed<Label> missionNameLabel;

    // All that belongs to the score; runs that failed have none.
    Needed<Object> scoreRoot;
    // Seen when it was the threat that ended the run.
    Needed<GUITransition> caughtTransition;
    Needed<Label> scoreLabel, scoreUnitsLabel;
    // Real seconds in which it counts up.
    float scoreCountDuration = 1;
    // On the hard difficulty.
    Needed<Widget> difficultySprite;
    // The first says that this is the player's best run, the second how good his best one was.
    Needed<GUITransition> bestScoreTransition;
    Needed<Label> bestScoreLabel;
    // Played instead of what the run has ended with.
    Ref<Sound> bestScoreSting;

    // With a place among the ten best the player first enters his name and face.
    Needed<GUITransition> highScoreWindowTransition;
    Needed<Label> highScoreLabel;
    Needed<GUIPlayerName> playerName;
    Needed<GUIButton> submitButton;
    Needed<GUITransition> submitButtonTransition;
    // Holds a GUILeaderboard.
    Needed<GUITransition> leaderboardTransition;
    Needed<PrefabReference> leaderboardRef;
    Ref<CommentMessageBag> goodScoreComments, badScoreComments;

    Needed<GUITransition> failWindowTransition;
    Needed<Label> failDescriptionLabel;

    // As long as reached goals wait for their stars, only this one leads on.
    Needed<GUIButton> nextButton;
    Needed<GUITransition> nextButtonTransition;
    Needed<GUIButton> homeButton, restartButton, tokenRestartButton;
    Needed<GUITransition> homeButtonTransition, restartButtonTransition, tokenRestartButtonTransition;
    Needed<Label> tokenRestartCostLabel;
    Needed<Object> tokenRestartFreeObject;
    Ref<Sound> tokenRestartClickedSound;
    // A present for an advert.
    Needed<GUIButton> adButton;
    Needed<GUITransition> adTransition;
    std::string adZoneId = "game_over";
    // Photos of this ride, the newest first. They lead to all the others.
    struct Photo {
        RECORD(Photo)
        Ref<TextureWidget> texture;
        Ref<Transform> pivot;
    };
    std::vector<Photo> photos;
    Needed<GUIButton> photosButton;
    Needed<GUITransition> photosButtonTransition;
    // Behind the buttons, in windows that are hardly wider than high.
    Ref<GUITransition> buttonShowTransition;

    CameraTargetSettings cameraTargetSettings;
    // The camera's x in mirrored rides, where the hero comes from the side of the board, and its x and y in upright
    // windows, where he stands on the board.
    float mirroredCameraOffset = 0;
    Vec2 uprightCameraOffset;
    Ease cameraEaseType = Ease::QuintOut;
    float cameraEaseDuration = 2;
    // The camera looks this far above the ground under the threat.
    float threatCameraVerticalOffset = 5;
    // The hero is removed once he is this far beyond the edges of the picture.
    float cullPlayerOffScreenThreshold = 10;

    // The entry is written down as soon as the player has signed it. With a threshold of 0 no score is bad.
    void Setup(int score, const std::string& leaderboardId, std::shared_ptr<SaveGameLeaderboardEntry> leaderboardEntry,
               int badScoreThreshold);
    // A term that says why there is no score.
    void SetupFail(const std::string& reason);
    bool UseCameraShake() const override { return false; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // Ends writing the name. There is no way back from here.
    bool OnBack() override;
    // What was pressed for the ride neither signs the result nor leads on.
    bool HeedsKeys() const override { return m_hands.HaveRested() || HasHammeredOn(); }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    // The run that has just ended.
    struct Result {
        bool isFail = false;
        bool wasCaught = false;
        bool isPersonalBest = false;
        // Among the others; 0 is the best.
        int place = 0;
        bool isBadScore = false;
        // It has a place among the best, and isn't written down yet.
        bool isHighScore = false;
        std::shared_ptr<LeaderboardGroup> group;
        std::shared_ptr<SaveGameLeaderboardEntry> entry;
    };

    // The player is told once that nothing can be saved, until something can be again.
    enum class SaveError { None, New, Told };

    void ShowScore(int score, LeaderboardUnits units, int personalBest);
    void ShowResult();
    void ShowLeaderboard();
    void ShowNormalButtons();
    void ShowGiftButton();
    void ShowPhotos();
    void UnloadPhotos();
    void EnterScore();
    void Save();
    void OnAvatarChanged(Item& avatar);
    void OnNameChanged(const std::string& newName);
    void OnSubmitButtonClicked(GUIButton& button);
    bool HasHammeredOn() const;
    std::array<GUIButton*, 4> ContinueButtons() const;
    void OnContinueButtonClicked(GUIButton& button);
    void OnAdButtonClicked(GUIButton& button);
    void OnPhotosButtonClicked(GUIButton& button);
    // Opens a screen over the result, which comes back as it was.
    void CoverWith(GUIScreen* screen, const std::string& backgroundName = "");

    Result m_result;
    HandsAtRest m_hands;
    // The ids of the photos that are seen, in the order of the field photos.
    std::vector<int> m_shownPhotos;
    SaveError m_saveError = SaveError::None;
    bool m_isCovered = false;
    ThreatView m_threatView;
    bool m_isMusicLowpassApplied = false;
};

} // namespace vantrel
