// Taking in another copy of the save game.
#include "save/SaveGame.h"

#include "engine/system/Log.h"

#include <algorithm>
#include <unordered_map>

namespace vantrel {

template <class List>
static std::unordered_map<std::string, size_t> PlacesOf(const List& list)
{
    std::unordered_map<std::string, size_t> places;
    for (size_t i = 0; i < list.size(); i++)
        places.emplace(list[i].Key(), i);
    return places;
}

// Of records with the same key the local one takes in the other; the rest is added.
template <class List>
static MergeResult MergeList(List& list, const List& otherList)
{
    MergeResult result = MergeResult::None;
    auto places = PlacesOf(list);
    for (const auto& other : otherList) {
        auto [place, isNew] = places.emplace(other.Key(), list.size());
        if (isNew) {
            list.push_back(other);
            result |= MergeResult::AcceptOther;
        } else {
            result |= list[place->second].Merge(other);
        }
    }
    return result;
}

// The same by name, except that the result doesn't tell of records that only the other copy had.
template <class T>
MergeResult SaveGame::MergeDictionary(std::map<std::string, T>& dictionary,
                                      const std::map<std::string, T>& otherDictionary)
{
    MergeResult result = MergeResult::None;
    for (const auto& [name, other] : otherDictionary) {
        auto [record, isNew] = dictionary.try_emplace(name, other);
        if (!isNew) {
            result |= record->second.Merge(other);
            continue;
        }
        AddChanges(1);
        // The player owns none: had the ledger accepted a purchase, there would be a record of the item already.
        if constexpr (std::is_same_v<T, SaveGameItem>)
            record->second.Count = 0;
    }
    return result;
}

MergeResult SaveGame::Merge(const SaveGame& other)
{
    MergeResult result = MergeUtils::Max(ResetCount(), other.ResetCount(), [&](int) {
        ForgetProgress();
        m_properties = other.m_properties;
        AddChanges(1);
    });
    // The player has begun anew here, and the other copy doesn't know: its progress is from before.
    bool isAhead = ResetCount() > other.ResetCount();
    result |= MergeUtils::Min(m_installDate, other.m_installDate,
                              [&](const std::string& installDate) { SetInstallDate(installDate); });
    result |= MergeUtils::Max(m_timePlayed, other.m_timePlayed);
    result |= MergeDevices(other);
    result |= MergeLedger(other);
    result |= MergeList(m_strings, other.m_strings);
    if (!isAhead) {
        result |= MergeProperties(other);
        result |= MergeDictionary(m_items, other.m_items);
        result |= MergeDictionary(m_challenges, other.m_challenges);
        result |= MergeList(m_missions, other.m_missions);
    }
    result |= MergeList(m_friends, other.m_friends);
    result |= MergeUtils::Array(m_recentPlayerNames, other.m_recentPlayerNames);
    TrimRecentPlayerNames();
    result |= MergeUtils::Array(m_viewedNewsItemIds, other.m_viewedNewsItemIds);
    result |= MergeList(m_pendingRewards, other.m_pendingRewards);
    // A reward with a transaction was claimed already, on one of the two copies.
    Remove(m_pendingRewards, [&](const SaveGamePendingReward& one) { return HasTransaction(one.transactionId); });
    if (MergeUtils::Contains(MergeKeys(other), MergeResult::AcceptOther))
        AddChanges(1);
    if (MergeUtils::Contains(result, MergeResult::AcceptOther))
        AddChanges(1);
    return result;
}

void SaveGame::MeetForTheFirstTime(SaveGame& other)
{
    auto known = PlacesOf(m_devices);
    if (std::ranges::any_of(other.m_devices,
                            [&](const SaveGameDevice& device) { return known.contains(device.Key()); }))
        return;
    int count = std::max(ResetCount(), other.ResetCount());
    for (SaveGame* one : {this, &other})
        if (one->ResetCount() < count)
            one->SetProperty(ResetProgressKey, count);
}

bool SaveGame::CanMerge(const SaveGame& other)
{
    try {
        SaveGame trial;
        trial.LoadText(HashtableUtils::Encode(ToHashtable()));
        trial.Merge(other);
        trial.ToBytes();
        return true;
    } catch (const std::exception& error) {
        Log::Error("Another copy of the save game can't be taken in: ", error.what());
        return false;
    }
}

// What a device has earned only grows: the higher number is the later one.
MergeResult SaveGame::MergeDevices(const SaveGame& other)
{
    MergeResult result = MergeResult::None;
    auto takeHigher = [&](int& mine, int theirs, int& total) {
        result |= MergeUtils::Max(mine, theirs, [&](int higher) {
            total = Sum(total, double(higher) - mine);
            mine = higher;
            AddChanges(1);
        });
    };
    std::string current = UpdateCurrentDevice().Key();
    auto places = PlacesOf(m_devices);
    for (const SaveGameDevice& theirs : other.m_devices) {
        std::string key = theirs.Key();
        auto [place, isNew] = places.emplace(key, m_devices.size());
        if (isNew) {
            m_devices.push_back(theirs);
            m_coins = Sum(m_coins, theirs.coins);
            m_tokens = Sum(m_tokens, theirs.tokens);
            AddChanges(1);
            result |= MergeResult::AcceptOther;
            continue;
        }
        SaveGameDevice& mine = m_devices[place->second];
        // An older copy of this install itself is of no use, not even in part.
        if (key == current && (theirs.coins < mine.coins || theirs.tokens < mine.tokens)) {
            result |= MergeResult::AcceptMine;
            continue;
        }
        takeHigher(mine.coins, theirs.coins, m_coins);
        takeHigher(mine.tokens, theirs.tokens, m_tokens);
    }
    return result;
}

MergeResult SaveGame::MergeLedger(const SaveGame& other)
{
    MergeResult result = MergeResult::None;
    auto accept = [&](const SaveGameTransaction& transaction) {
        if (!ProcessTransaction(transaction))
            return false;
        m_transactions.push_back(transaction);
        AddChanges(1);
        result |= MergeResult::AcceptOther;
        return true;
    };
    auto known = PlacesOf(m_transactions);
    std::vector<const SaveGameTransaction*> discarded;
    for (const SaveGameTransaction& transaction : other.m_transactions)
        if (!known.contains(transaction.id) && !accept(transaction))
            discarded.push_back(&transaction);
    // Those that were refused once more: what pays for them may have come after them.
    for (const SaveGameTransaction* transaction : discarded)
        if (!accept(*transaction))
            result |= MergeResult::AcceptMine;
    return result;
}

MergeResult SaveGame::MergeProperties(const SaveGame& other)
{
    MergeResult result = MergeResult::None;
    for (const auto& [key, value] : other.m_properties)
        if (key != ResetProgressKey)
            result |=
                MergeUtils::Max(GetProperty(key), value, [&, &key = key](int higher) { SetProperty(key, higher); });
    return result;
}

} // namespace vantrel
