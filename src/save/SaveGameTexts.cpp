// What a save game holds, in words for developers: --debug-log shows it after loading.
#include "engine/system/EnumNames.h"
#include "engine/system/Text.h"
#include "save/SaveGame.h"

namespace vantrel {

std::string SaveGameTransaction::ToString() const
{
    std::string text = id;
    if (coins != 0)
        text += Concat(", ", coins, " coins");
    if (tokens != 0)
        text += Concat(", ", tokens, " tokens");
    if (!itemName.empty())
        text += Concat(", ", itemName, " ", itemCount);
    return text;
}

std::string SaveGameDevice::ToString() const
{
    return Concat(id, "-", instanceId, ": ", coins, " coins, ", tokens, " tokens, ", playerName, ", ", deviceName, ", ",
                  deviceModel, ", ", deviceOS, ", ", deviceStore);
}

std::string SaveGameString::ToString() const { return Concat(key, ": ", value, " (", timestamp, ")"); }

std::string SaveGameFriend::ToString() const { return id; }

std::string SaveGamePendingReward::ToString() const
{
    std::string text = transactionId;
    if (!itemName.empty())
        text += Concat(", ", itemName, " ", itemCount);
    return reason.empty() ? text : Concat(text, ", ", reason);
}

std::string SaveGameItem::ToString() const
{
    return Concat(Count > 0 ? Concat("count: ", Count, " ") : "", HasBeenViewed ? "" : "[new] ",
                  ChallengesViewedCount > 0 ? Concat("(", ChallengesViewedCount, ") ") : "",
                  HasBeenUsed ? " <used>" : "");
}

std::string SaveGameChallenge::ToString() const
{
    return Concat(value, isNew ? " (new)" : "", isFinalised ? " *" : "");
}

template <class T>
std::string SaveGameFinalisable<T>::ToString() const
{
    return Concat("  ", Id, IsFinalised ? " *" : "");
}

template std::string SaveGameFinalisable<SaveGameMedal>::ToString() const;
template std::string SaveGameFinalisable<SaveGameStartingMount>::ToString() const;

std::string SaveGameRating::ToString() const
{
    return Concat(m_value == InvalidValue ? "invalid" : Concat(m_value), RequiresSubmit ? " (not yet submitted)" : "");
}

std::string SaveGameLeaderboardEntry::ToString() const
{
    return Concat(m_iconName, ", \"", m_playerName, "\", ", m_score, ", ", EnumName(m_difficulty), ", ", m_isSubmitted);
}

template <class List>
static std::string Lines(const List& records)
{
    std::string lines;
    for (const auto& record : records)
        lines += Concat(record.ToString(), "\n");
    return lines.empty() ? "<no entries>\n" : lines;
}

std::string SaveGameLeaderboard::ToString() const
{
    std::string text = Concat(EnumName(m_units), ", ", EnumName(m_sorting), "\n");
    for (size_t i = 0; i < m_entries.size(); i++)
        text += Concat(i, ": ", m_entries[i]->ToString(), "\n");
    return m_entries.empty() ? text + "<no entries>\n" : text;
}

std::string SaveGameMission::ToString() const
{
    return Concat(m_id, "\n", m_leaderboard->ToString(), "[Medals]\n", Lines(m_medals), "[Starting Mounts]\n",
                  Lines(m_startingMounts), "[Best Distance] ", m_bestDistance, "\n[Rating] ", m_rating.ToString());
}

std::string SaveGame::ToString() const
{
    std::string text =
        Concat("Save game of ", m_installDate, ": ", m_coins, " coins, ", m_tokens, " tokens\n", "[Devices]\n",
               Lines(m_devices), "[Transactions]\n", Lines(m_transactions), "[Strings]\n", Lines(m_strings),
               "[Missions]\n", Lines(m_missions), "[Pending Rewards]\n", Lines(m_pendingRewards), "[Properties]\n");
    for (const auto& [key, value] : m_properties)
        text += Concat(key, ": ", value, "\n");
    text += "[Items]\n";
    for (const auto& [name, item] : m_items)
        text += Concat(name, ": ", item.ToString(), "\n");
    text += "[Challenges]\n";
    for (const auto& [name, challenge] : m_challenges)
        text += Concat(name, ": ", challenge.ToString(), "\n");
    return text;
}

} // namespace vantrel
