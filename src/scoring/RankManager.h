// The player's rank, which the stars of challenges raise, and how hard he wants it.
#pragma once

#include "core/GameManager.h"
#include "engine/object/Asset.h"
#include "save/Leaderboard.h"

namespace vantrel {

class Reward;
class Sound;
struct PendingReward;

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
        // Given when this rank is reached. Saved games know them by their places in this list, which never change.
        std::vector<Ref<Reward>> rewards;
    };
    // The first is rank 1.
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

    // What the game begins to offer at higher ranks.
    static bool AllowGiftAds() { return Rank() > 1; }
    static bool AllowItemPromos() { return Rank() > 2; }
    static bool AllowGiftNotifications() { return Rank() > 3; }
    static bool AllowAppRating() { return Rank() > 5; }
    static bool AllowGamePromos() { return Rank() > 7; }

    // Null for ranks that don't exist.
    const RankDescriptor* GetRankDescriptor(int rank) const;
    const RankDescriptor* CurrentRankDescriptor() const { return GetRankDescriptor(m_currentRank); }
    std::vector<Ref<Reward>> GetRewardsForRank(int rank) const;
    // In the save game's ledger. Numbers count from 1.
    static std::string RewardId(int rank, int number);
    // Gives the presents of all ranks that the player's stars lead to by now, each once. Some stars may have come from
    // another computer. The rank that is shown changes only with Load.
    void GiveReachedRewards() const;
    // Whether the next rank brings something that the player hasn't got yet. A player who has begun anew has had most
    // of it before.
    bool IsPresentAhead() const;
    // Presents of the ranks up to now that the player has, but hasn't yet seen come out of their boxes.
    std::vector<PendingReward> UnopenedRewards() const;
    // The rank screen moves both on, star by star.
    int CurrentRank() const { return m_currentRank; }
    void SetCurrentRank(int rank) { m_currentRank = rank; }
    int StarsForCurrentRank() const { return m_starsForCurrentRank; }
    void SetStarsForCurrentRank(int stars) { m_starsForCurrentRank = stars; }
    // Counts all stars anew.
    void Load();
    void Load(int stars);

protected:
    void OnCreated() override;

private:
    void OnGameStateChanged(GameManager::State state);
    void ReadStars();
    // The rank that this many stars lead to, and how many of them are left over for the next.
    std::pair<int, int> Reckon(int stars) const;

    int m_currentRank = 0;
    int m_starsForCurrentRank = 0;
    Difficulty m_currentDifficulty = Difficulty::Easy;
};

} // namespace vantrel
