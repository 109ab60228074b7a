// The player's rank, which the stars of challenges raise, and how hard he wants it.
#pragma once

#include "core/Singleton.h"
#include "engine/object/Asset.h"
#include "save/Leaderboard.h"

namespace vantrel {

class Sound;

class RankManager : public Singleton<RankManager> {
    COMPONENT(RankManager, Singleton<RankManager>)
public:
    static constexpr const char* DifficultyKey = "difficulty";

    struct RankDescriptor {
        RECORD(RankDescriptor)
        // A term.
        std::string name;
        // That lead to the next rank.
        int starsToComplete = 3;
        Ref<Sound> rankUpSound;
    };
    // From rank 1 on.
    std::vector<RankDescriptor> rankDescriptors;
    // Until the player has chosen.
    Difficulty defaultDifficulty = Difficulty::Hard;

    static inline StaticEvent<> Loaded;
    static inline StaticEvent<Difficulty> DifficultyChanged;

    // 0 without a manager.
    static int Rank() { return Instance() ? Instance()->m_currentRank : 0; }
    // Easy without a manager.
    static Difficulty CurrentDifficulty();
    // Kept on this device.
    void SetCurrentDifficulty(Difficulty difficulty);
    void UpdateDifficulty();

    // Null for ranks that don't exist.
    const RankDescriptor* GetRankDescriptor(int rank) const;
    int StarsForCurrentRank() const { return m_starsForCurrentRank; }
    // Counts anew.
    void Load() { Load(0); }
    void Load(int stars);

protected:
    void OnCreated() override;

private:
    int m_currentRank = 0;
    int m_starsForCurrentRank = 0;
    Difficulty m_currentDifficulty = Difficulty::Easy;
};

} // namespace vantrel
