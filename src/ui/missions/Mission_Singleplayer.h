// One player against the threat or the clock, and the score of his run.
#pragma once

#include "missions/Mission.h"
#include "missions/RunView.h"

namespace vantrel {

class Mission_Singleplayer : public Mission {
    COMPONENT(Mission_Singleplayer, Mission)
public:
    // What changes the run on each difficulty, from its start until the next one begins.
    std::vector<Ref<Modifier>> easyModeModifiers;
    std::vector<Ref<Modifier>> hardModeModifiers;

    bool IsMultiplayer() const override { return false; }
    bool EnablePowerups() const override { return false; }
    int Score() const override { return m_score; }
    virtual bool AllowStuntPoints() const { return false; }

    void AddScore(int scoreToAdd, bool highlight);
    // Fractions are carried along. After a negative score, as for metres back uphill, that much has to be made up for
    // first.
    void AddScoreFloat(float scoreToAdd);
    // The display shows the points first; they are added to the score when it is done with them.
    void AddStuntPoints(int points, int combo, const std::string& description, bool ignited);

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnPauseMission() override { RunView::Get().Pause(); }
    void OnResumeMission() override { RunView::Get().Resume(); }
    void OnGameLoaded() override;
    void OnPlayerSpawned() override { RunView::Get().Ride(); }
    void OnPlayerKilled() override { Finish(); }
    void OnReadyToRestart() override;
    void OnGameScreenOpening(GUIScreen& screen) override;
    void OnTrickShotScreenOpening(GUIScreen& screen) override;
    void OnTrickShotScreenClosing(GUIScreen& screen) override;
    void OnGameDeadScreenOpening(GUIScreen& screen) override;
    void OnDestroyed() override;
    // Shows the time that is left, or what the player has to do. It is hidden while he frames a photo.
    virtual void SetTaskVisible(bool) {}

private:
    void OnStuntPointsAdded(int points, int combo, const std::string& description, bool ignited);
    void OnStuntPointsFinishAdded(int points, int combo);
    void OnStuntComboBroken();
    void ShowNotifications() const;
    void DestroyModifiers();

    int m_score = 0;
    float m_scoreToAdd = 0;
    std::vector<Ref<Modifier>> m_modifiers;
};

} // namespace vantrel
