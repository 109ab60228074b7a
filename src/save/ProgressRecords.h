// What the save game keeps of items, challenges and missions.
#pragma once

#include "save/SaveGameLeaderboard.h"

#include <string>
#include <vector>

namespace vantrel {

class SaveGameItem : public SaveGameElement<SaveGameItem> {
public:
    bool HasBeenViewed = false;
    // How many of the item's challenges the player has seen.
    int ChallengesViewedCount = 0;
    bool HasBeenUsed = false;
    // How many the player owns. Not stored, but counted from the ledger.
    int Count = 0;

    MergeResult MergeFrom(const SaveGameItem& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

class SaveGameChallenge : public SaveGameElement<SaveGameChallenge> {
public:
    int value = 0;
    bool isNew = true;
    // Completed, and its reward handed out.
    bool isFinalised = false;
    // The same before the player reset the progress.
    bool wasCompletedBefore = false;

    MergeResult MergeFrom(const SaveGameChallenge& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

// What a mission gives once, a medal or a starting mount.
template <class T>
class SaveGameFinalisable : public SaveGameElement<T> {
public:
    explicit SaveGameFinalisable(std::string id = "") : Id(std::move(id)) {}

    std::string Id;
    // Its reward was handed out.
    bool IsFinalised = false;

    MergeResult MergeFrom(const T& other)
    {
        return Id == other.Id ? MergeUtils::Max(IsFinalised, other.IsFinalised) : MergeResult::AcceptMine;
    }
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

class SaveGameMedal : public SaveGameFinalisable<SaveGameMedal> {
    using SaveGameFinalisable::SaveGameFinalisable;
};

class SaveGameStartingMount : public SaveGameFinalisable<SaveGameStartingMount> {
    using SaveGameFinalisable::SaveGameFinalisable;
};

// What the player thinks of a mission.
class SaveGameRating : public SaveGameElement<SaveGameRating> {
public:
    static constexpr int InvalidValue = 0;

    int Value() const { return m_value; }
    void SetValue(int value);
    // Changed since it was last submitted.
    bool RequiresSubmit = false;

    MergeResult MergeFrom(const SaveGameRating& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;

    int m_value = InvalidValue;
};

class SaveGameMission : public SaveGameElement<SaveGameMission> {
public:
    SaveGameMission() = default;
    SaveGameMission(std::string missionId, LeaderboardUnits units, LeaderboardSorting sorting);

    const std::string& Id() const { return m_id; }
    const std::string& Key() const { return m_id; }
    const std::shared_ptr<SaveGameLeaderboard>& Leaderboard() const { return m_leaderboard; }
    std::vector<SaveGameMedal>& Medals() { return m_medals; }
    std::vector<SaveGameStartingMount>& StartingMounts() { return m_startingMounts; }
    int BestDistance() const { return m_bestDistance; }
    void SetBestDistance(int distance) { m_bestDistance = distance; }
    int Rating() const { return m_rating.Value(); }
    void SetRating(int rating) { m_rating.SetValue(rating); }
    bool RatingRequiresSubmit() const { return m_rating.RequiresSubmit; }
    void SetRatingRequiresSubmit(bool requiresSubmit) { m_rating.RequiresSubmit = requiresSubmit; }

    MergeResult MergeFrom(const SaveGameMission& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;

    std::string m_id;
    SharedRecord<SaveGameLeaderboard> m_leaderboard;
    std::vector<SaveGameMedal> m_medals;
    std::vector<SaveGameStartingMount> m_startingMounts;
    int m_bestDistance = 0;
    SaveGameRating m_rating;
};

} // namespace vantrel
