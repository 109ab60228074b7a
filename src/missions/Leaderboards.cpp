#include "missions/Leaderboards.h"

#include "core/GUIUtils.h"
#include "core/HashtableUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGame.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "ui/core/LocManager.h"

#include <nlohmann/json.hpp>

namespace vantrel {

FIELDS(LeaderboardManager::UnitsString, units, singularString, pluralString)
FIELDS(LeaderboardManager, unitsStrings)

bool LeaderboardUtils::IsHighScore(const ILeaderboard& board, int score, int maxEntries)
{
    if (board.EntryCount() < maxEntries)
        return true;
    for (int i = 0; i < board.EntryCount(); i++)
        if (IsScoreBetter(board.Sorting(), score, board.GetEntry(i)->Score()))
            return true;
    return false;
}

std::string LeaderboardUnitsExtensions::FormatScore(LeaderboardUnits units, int value)
{
    return units == LeaderboardUnits::Second ? Language::Number(value / 1000.0, 2) : Language::Number(value);
}

void CustomDataLeaderboard::Sort()
{
    std::stable_sort(m_entries.begin(), m_entries.end(), [this](const auto& a, const auto& b) {
        return LeaderboardUtils::IsScoreBetter(m_sorting, a->Score(), b->Score());
    });
}

void CustomDataLeaderboard::Trim(int maxSize)
{
    if (EntryCount() > maxSize)
        m_entries.resize(size_t(maxSize));
}

LeaderboardGroup::LeaderboardGroup(Mission& missionPrefab)
    : m_missionId(missionPrefab.MissionId()),
      m_missionPrefab(&missionPrefab),
      m_name(missionPrefab.displayName),
      m_iconName(missionPrefab.iconName),
      m_units(missionPrefab.Units()),
      m_sorting(missionPrefab.Sorting()),
      m_friendsLeaderboard(
          m_missionId, m_units, LeaderboardScope::Friends,
          [this](OnlineLeaderboard& board, OnlineClient::Result result) { OnFriendsLoaded(board, result); }),
      m_globalLeaderboard(
          m_missionId, m_units, LeaderboardScope::Global,
          [this](OnlineLeaderboard& board, OnlineClient::Result result) { OnGlobalLoaded(board, result); })
{
    RefreshPersonalBest();
}

void LeaderboardGroup::RefreshPersonalBest()
{
    auto board = SaveGameManager::IsLoaded() ? SaveGameManager::GetLeaderboard(m_missionId) : nullptr;
    if (board && board->EntryCount() > 0)
        OfferPersonalBest(board->GetEntry(0));
}

void LeaderboardGroup::OfferPersonalBest(std::shared_ptr<ILeaderboardEntry> entry)
{
    if (!m_personalBest || LeaderboardUtils::IsScoreBetter(m_sorting, entry->Score(), m_personalBest->Score()))
        m_personalBest = std::move(entry);
}

const ILeaderboard& LeaderboardGroup::GetLocalLeaderboard()
{
    if (!m_localLeaderboard)
        m_localLeaderboard = GenerateLocalLeaderboard();
    return *m_localLeaderboard;
}

std::shared_ptr<ILeaderboard> LeaderboardGroup::GenerateLocalLeaderboard() const
{
    std::shared_ptr<ILeaderboard> saved = SaveGameManager::GetLeaderboard(m_missionId);
    if (saved && !m_missionPrefab->HasLeaderboard())
        return saved;
    auto board = std::make_shared<CustomDataLeaderboard>(m_units, m_sorting);
    auto add = [&](auto... values) { board->AddEntry(std::make_shared<CustomDataLeaderboardEntry>(values...)); };
    for (int i = 0; saved && i < saved->EntryCount(); i++) {
        auto entry = saved->GetEntry(i);
        add(LeaderboardEntryCategory::SaveGame, entry->IconName(), entry->PlayerId(), entry->PlayerName(),
            entry->Score(), entry->GetDifficulty(), nullptr);
    }
    for (const DummyScore& rival : m_missionPrefab->dummyScores)
        add(LeaderboardEntryCategory::Dummy, rival.iconName, "", GUIUtils::GetTermTranslation(rival.displayName),
            rival.score, Difficulty::Easy, nullptr);
    for (const Ref<MissionMedal>& medal : m_missionPrefab->medals)
        if (!medal->IsFinalised())
            add(LeaderboardEntryCategory::Medal, medal->iconName, "", GUIUtils::GetTermTranslation(medal->description),
                medal->score, Difficulty::Easy, medal.Get());
    board->Sort();
    board->Trim(MaxLocalEntries);
    return board;
}

void LeaderboardGroup::ClearCachedData()
{
    ClearGeneratedLocalLeaderboard();
    m_friendsLeaderboard.ClearCachedData();
    m_globalLeaderboard.ClearCachedData();
    m_personalBest = nullptr;
    RefreshPersonalBest();
    m_loadState = LoadState::None;
}

bool LeaderboardGroup::HasLeaderboard(LeaderboardScope scope) const
{
    return scope == LeaderboardScope::Friends  ? m_friendsLeaderboard.IsLoaded()
           : scope == LeaderboardScope::Global ? m_globalLeaderboard.IsLoaded()
                                               : true;
}

void LeaderboardGroup::LoadLeaderboard(LeaderboardScope scope)
{
    if (scope == LeaderboardScope::Local || scope == LeaderboardScope::Custom) {
        if (LocalLeaderboardLoaded.HasListeners())
            LocalLeaderboardLoaded.Raise(GetLocalLeaderboard());
    } else if (scope == LeaderboardScope::Friends) {
        if (m_loadState == LoadState::None || m_loadState == LoadState::LoadingFriends)
            LoadNext();
        else
            Tell(FriendsLeaderboardLoaded, m_friendsLeaderboard, OnlineClient::Result::OK);
    } else if (m_loadState == LoadState::LoadedFriends || m_loadState == LoadState::None) {
        // The global board follows the friends'.
        LoadNext();
    }
}

void LeaderboardGroup::LoadPredictedRank()
{
    m_loadState = LoadState::LoadedPredictedRank;
    LoadNext();
}

void LeaderboardGroup::LoadNext()
{
    if (m_loadState == LoadState::LoadedFriends || m_loadState == LoadState::LoadedPredictedRank) {
        m_loadState = LoadState::LoadingGlobal;
        m_globalLeaderboard.Load();
    } else if (m_loadState == LoadState::None) {
        m_loadState = LoadState::LoadingFriends;
        m_friendsLeaderboard.Load();
    }
}

void LeaderboardGroup::OnFriendsLoaded(const OnlineLeaderboard& board, OnlineClient::Result result)
{
    if (result != OnlineClient::Result::OK) {
        HandleError(result);
        m_loadState = LoadState::None;
        return;
    }
    m_loadState = LoadState::LoadedFriends;
    if (auto own = board.FindEntry([](const auto& entry) { return entry.PlayerId() == RunScores::LocalPlayerId; }))
        OfferPersonalBest(own);
    Tell(FriendsLeaderboardLoaded, board, result);
    LoadNext();
}

void LeaderboardGroup::OnGlobalLoaded(const OnlineLeaderboard& board, OnlineClient::Result result)
{
    if (result != OnlineClient::Result::OK) {
        HandleError(result);
        m_loadState = LoadState::LoadedPredictedRank;
        return;
    }
    m_loadState = LoadState::None;
    Tell(GlobalLeaderboardLoaded, board, result);
}

void LeaderboardGroup::HandleError(OnlineClient::Result result)
{
    if (m_loadState == LoadState::None || m_loadState == LoadState::LoadingFriends)
        Tell(FriendsLeaderboardLoaded, m_friendsLeaderboard, result);
    Tell(GlobalLeaderboardLoaded, m_globalLeaderboard, result);
}

// The predicted rank is always 0, as no server tells one.
void LeaderboardGroup::Tell(Event<const LoadedLeaderboard&>& event, const OnlineLeaderboard& board,
                            OnlineClient::Result result)
{
    event.Raise({board, m_personalBest, 0, result});
}

void LeaderboardManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(LocManager::LanguageChanged, &LeaderboardManager::OnLanguageChanged);
    ListenForLife(SaveGame::LeaderboardEntryAdded, &LeaderboardManager::OnEntryAdded);
    ListenForLife(SaveGameManager::ProgressReset, &LeaderboardManager::ClearCachedData);
    ListenForLife(SaveGameManager::ProgressReplaced, &LeaderboardManager::ClearCachedData);
}

std::shared_ptr<LeaderboardGroup> LeaderboardManager::GetLeaderboardGroup(std::string_view leaderboardId) const
{
    for (const auto& group : m_leaderboardGroups)
        if (group->MissionId() == leaderboardId)
            return group;
    return nullptr;
}

void LeaderboardManager::AddLeaderboardGroup(Mission& missionPrefab)
{
    if (!GetLeaderboardGroup(missionPrefab.MissionId()))
        m_leaderboardGroups.push_back(std::make_shared<LeaderboardGroup>(missionPrefab));
}

void LeaderboardManager::ClearCachedData()
{
    for (const auto& group : m_leaderboardGroups)
        group->ClearCachedData();
}

// The boards made here hold translated names.
void LeaderboardManager::OnLanguageChanged()
{
    for (const auto& group : m_leaderboardGroups)
        group->ClearGeneratedLocalLeaderboard();
}

void LeaderboardManager::OnEntryAdded(const std::string& missionId, const SaveGameLeaderboardEntry&)
{
    auto group = GetLeaderboardGroup(missionId);
    if (!group)
        return;
    group->RefreshPersonalBest();
    // A result would make the board anew, but none comes when the player has given up the ride.
    group->ClearGeneratedLocalLeaderboard();
}

// Kept on this device alone: on another one with the same account the result would stand on the board twice, unsigned
// and signed.
static constexpr const char* UnsignedKey = "unsigned_result";

void LeaderboardManager::KeepUnsigned(const std::string& missionId, SaveGameLeaderboardEntry& entry)
{
    Preferences::SetString(UnsignedKey,
                           HashtableUtils::Encode({{"mission", missionId},
                                                   {"resets", SaveGameManager::GetProperty(SaveGame::ResetProgressKey)},
                                                   {"entry", entry.ToHashtable()}}));
}

void LeaderboardManager::ForgetUnsigned() { Preferences::DeleteKey(UnsignedKey); }

void LeaderboardManager::EnterUnsigned()
{
    auto kept = HashtableUtils::Decode(Preferences::GetString(UnsignedKey));
    auto board = kept ? SaveGameManager::GetLeaderboard(HashtableUtils::GetString(*kept, "mission")) : nullptr;
    // The player may have begun all over on another computer since.
    if (board && HashtableUtils::GetInt(*kept, "resets") == SaveGameManager::GetProperty(SaveGame::ResetProgressKey)) {
        auto entry = std::make_shared<SaveGameLeaderboardEntry>();
        entry->FromHashtable(Hashtable(HashtableUtils::GetHashtable(*kept, "entry")));
        // The power may also have failed right after the player had signed.
        bool isSigned = false;
        board->ForEach([&](ILeaderboardEntry& one) {
            isSigned |= one.Score() == entry->Score() &&
                        static_cast<SaveGameLeaderboardEntry&>(one).ExtraData() == entry->ExtraData();
        });
        if (!isSigned) {
            SaveGameManager::AddLeaderboardEntry(HashtableUtils::GetString(*kept, "mission"), entry);
            SaveGameManager::Save();
        }
    }
    ForgetUnsigned();
}

std::string LeaderboardManager::GetScoreString(LeaderboardUnits units, int value)
{
    return units == LeaderboardUnits::Second ? Language::Number(value / 1000.0, 3) : Language::Number(value);
}

std::string LeaderboardManager::GetUnitsString(LeaderboardUnits units, int value) const
{
    for (const UnitsString& words : unitsStrings)
        if (words.units == units)
            return GUIUtils::GetTermTranslation(value == 1 ? words.singularString : words.pluralString);
    Log::Error("Could not find units string for: ", EnumName(units));
    return {};
}

} // namespace vantrel
