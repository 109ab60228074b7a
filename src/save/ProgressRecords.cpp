#include "save/ProgressRecords.h"

#include "save/RecordFields.h"

namespace vantrel {

void SaveGameItem::Describe(RecordFields& fields)
{
    fields.Add("viewed", HasBeenViewed);
    fields.Add("chal", ChallengesViewedCount);
    fields.Add("used", HasBeenUsed);
}

MergeResult SaveGameItem::MergeFrom(const SaveGameItem& other)
{
    return MergeUtils::Max(HasBeenUsed, other.HasBeenUsed) | MergeUtils::Max(HasBeenViewed, other.HasBeenViewed) |
           MergeUtils::Max(ChallengesViewedCount, other.ChallengesViewedCount);
}

void SaveGameChallenge::Describe(RecordFields& fields)
{
    fields.Add("value", value);
    fields.Add("is_new", isNew);
    fields.Add("is_finalised", isFinalised);
    fields.Add("comp", wasCompletedBefore);
}

MergeResult SaveGameChallenge::MergeFrom(const SaveGameChallenge& other)
{
    return MergeUtils::Max(value, other.value) | MergeUtils::Min(isNew, other.isNew) |
           MergeUtils::Max(isFinalised, other.isFinalised) |
           MergeUtils::Max(wasCompletedBefore, other.wasCompletedBefore);
}

template <class T>
void SaveGameFinalisable<T>::Describe(RecordFields& fields)
{
    fields.AddStrict("id", Id);
    fields.AddStrict("is_finalised", IsFinalised);
}

template class SaveGameFinalisable<SaveGameMedal>;
template class SaveGameFinalisable<SaveGameStartingMount>;

void SaveGameRating::Describe(RecordFields& fields)
{
    fields.Add("value", m_value);
    fields.Add("requires_submit", RequiresSubmit);
}

void SaveGameRating::SetValue(int value)
{
    RequiresSubmit |= value != m_value;
    m_value = value;
}

MergeResult SaveGameRating::MergeFrom(const SaveGameRating& other)
{
    if (RequiresSubmit == other.RequiresSubmit)
        return MergeResult::None;
    // A rating that was submitted already replaces a new one only where it says something else.
    if (RequiresSubmit && (other.m_value == InvalidValue || other.m_value == m_value))
        return MergeResult::None;
    m_value = other.m_value;
    RequiresSubmit = other.RequiresSubmit;
    return MergeResult::AcceptOther;
}

SaveGameMission::SaveGameMission(std::string missionId, LeaderboardUnits units, LeaderboardSorting sorting)
    : m_id(std::move(missionId)), m_leaderboard(std::make_shared<SaveGameLeaderboard>(units, sorting))
{}

void SaveGameMission::Describe(RecordFields& fields)
{
    fields.Add("id", m_id);
    fields.Add("leaderboard", *m_leaderboard);
    fields.AddList("medals", m_medals);
    fields.AddList("starting_mounts", m_startingMounts);
    fields.Add("best_distance", m_bestDistance);
    fields.Add("rating", m_rating);
}

template <class T>
static MergeResult MergeById(std::vector<T>& records, const std::vector<T>& others)
{
    return MergeUtils::Array(
        records, others, [](const T& mine, const T& other) { return mine.Id == other.Id; },
        [](T& mine, const T& other) { return mine.Merge(other); }, [](const T& other) { return other; });
}

MergeResult SaveGameMission::MergeFrom(const SaveGameMission& other)
{
    return m_leaderboard->Merge(*other.m_leaderboard) | MergeById(m_medals, other.m_medals) |
           MergeById(m_startingMounts, other.m_startingMounts) | MergeUtils::Max(m_bestDistance, other.m_bestDistance) |
           m_rating.Merge(other.m_rating);
}

} // namespace vantrel
