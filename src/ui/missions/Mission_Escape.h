// The endless ride: down the mountain with the threat behind until it catches the hero.
#pragma once

#include "ui/missions/Mission_Singleplayer.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class TerrainChunkSet;

class Mission_Escape : public Mission_Singleplayer {
    COMPONENT(Mission_Escape, Mission_Singleplayer)
public:
    // Where the threat begins, in metres from the start of the run.
    float threatStartDistance = -200;
    int scorePerDistance = 1;
    int scorePerDistanceHard = 4;
    // Coins. 0 for none.
    int scorePerCollectable = 10;
    // Shines where the hero is when one of the run's challenges advances.
    Ref<ParticleSystem> challengeIncrementEffectPrefab;
    // Seconds.
    float challengeIncrementEffectDuration = 0.75f;

    static constexpr size_t MaxActiveChallenges = 3;

    // The goals of the next run: first one of each equipped item and one of this direction of the slope, then more of
    // them; at last those that can't be played yet.
    ChallengeList GenerateChallengeList() const override;
    const ChallengeList& ActiveChallenges() const { return m_activeChallenges; }
    bool IsChallengeActive(const Challenge& challenge) const;
    // The challengeFlags of equipped items, and those of a world's pieces of slope. Nobody asks for them yet.
    using Flags = std::vector<std::string>;
    [[deprecated("challengeFlags must be plain fields first")]] static Flags CalculateChallengeFlags();
    [[deprecated("challengeFlags must be plain fields first")]] static Flags
    CalculateChallengeFlags(const TerrainChunkSet& curveSet);

    void OnInstantiated() override;
    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return true; }
    bool AllowSecondChanceItem() const override { return true; }
    bool AllowItemChallenges() const override { return true; }
    bool AllowStuntPoints() const override { return true; }

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;
    void InvokeSpawnPlayer() override;
    void OnGameScreenOpening(GUIScreen& screen) override;
    void OnPauseScreenOpening(GUIScreen& screen) override;
    void OnTrickShotScreenOpening(GUIScreen& screen) override;
    void OnGameDeadScreenOpening(GUIScreen& screen) override;
    void OnIncrementCoinCount(int count) override;
    void OnChallengeIncrement(Challenge& challenge) override;

private:
    void CreateActiveChallenges(const ChallengeList& templates);
    void ClearActiveChallenges();
    void DisableChallengeIncrementEffect();

    float m_currentScorePerDistance = 0;
    int m_lastDistance = 0;
    ChallengeList m_activeChallenges;
    // In this run.
    bool m_hasShownInitialChallenges = false;
    Ref<ParticleSystem> m_incrementEffect;
};

} // namespace vantrel
