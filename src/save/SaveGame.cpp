#include "save/SaveGame.h"

#include "core/AnalyticsManager.h"
#include "core/GZip.h"
#include "core/TimeUtils.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "save/RecordFields.h"
#include "save/online/OnlineAccount.h"
#include "save/sync/FileManager.h"

namespace vantrel {

using Orwick::Rimvale::Sync::FileManager;

// More than anybody can play together. A file that unpacks to more is none of ours.
constexpr size_t MostText = size_t(12) << 20;
// A longer text may ask for more memory than reading grants. So it is read once before it is written.
constexpr size_t AlwaysRead = size_t(512) << 10;
// Who has saved it last.
constexpr const char* LastDeviceKey = "last_device_id";
constexpr const char* LastInstanceKey = "last_device_instance_id";
constexpr const char* LastAccountKey = "last_account_name";

SaveGame::SaveGame() { ResetInstallDate(); }

void SaveGame::Describe(RecordFields& fields)
{
    fields.Add("install_date", m_installDate);
    fields.Add("time_played", m_timePlayed);
    fields.AddForShow("coins", m_coins);
    fields.AddForShow("tokens", m_tokens);
    fields.AddList("transactions", m_transactions);
    fields.AddList("devices", m_devices);
    fields.AddStrict("properties", m_properties);
    fields.AddList("strings", m_strings);
    fields.AddMap("items", m_items);
    fields.AddMap("challenges", m_challenges);
    fields.AddList("missions", m_missions);
    fields.AddList("friends", m_friends);
    fields.AddStrict("recent_player_names", m_recentPlayerNames);
    fields.AddStrict("news", m_viewedNewsItemIds);
    fields.AddList("pending_rewards", m_pendingRewards);
}

void SaveGame::FromHashtable(Hashtable&& data, std::deque<SaveGameTransaction> ledger)
{
    ClearAll();
    m_transactions = std::move(ledger);
    if (data.empty())
        return;
    try {
        SaveGameRecord::FromHashtable(std::move(data));
    } catch (...) {
        // What was read before the fault still counts.
        PostLoad();
        throw;
    }
    PostLoad();
}

bool SaveGame::Save(const std::string& path)
{
    if (!IsModified() || !Write(path))
        return false;
    ClearIsModified();
    return true;
}

bool SaveGame::Write(const std::string& path)
{
    const SaveGameDevice& device = UpdateCurrentDevice();
    SetString(LastDeviceKey, device.id);
    SetProperty(LastInstanceKey, device.instanceId);
    // The preferences tell which install this is: without them the next start would take it for a new device. The disk
    // takes both files at once.
    Preferences::BeginSave();
    if (OnlineAccount* account = OnlineAccount::Instance(); account && account->IsAuthenticated())
        SetString(LastAccountKey, account->AccountName());
    double now = Time::RealSinceStart();
    m_timePlayed = Sum(m_timePlayed, std::nearbyint((now - std::exchange(m_lastSaveTime, now)) * 1000));

    try {
        m_compressedBytes = ToBytes();
    } catch (const std::exception& error) {
        Log::Error("The save game can't be packed: ", error.what());
        return false;
    }
    bool isWritten = FileManager::WriteBytes(path, m_compressedBytes);
    Preferences::Save();
    return isWritten;
}

std::string SaveGame::Progress()
{
    Hashtable progress = ToHashtable();
    progress.erase("time_played");
    // What the devices have earned is in the totals.
    progress.erase("devices");
    progress["properties"].erase(LastInstanceKey);
    Hashtable& strings = progress["strings"];
    auto isOfSave = [](const Hashtable& one) { return one["key"] == LastDeviceKey || one["key"] == LastAccountKey; };
    strings.erase(std::remove_if(strings.begin(), strings.end(), isOfSave), strings.end());
    return HashtableUtils::Encode(progress);
}

bool SaveGame::GainsFrom(const SaveGame& other)
{
    std::string before = Progress();
    Merge(other);
    return Progress() != before;
}

std::string SaveGame::ToBytes()
{
    std::string text = HashtableUtils::Encode(ToHashtable());
    // The last save, which can be read, is worth more than one that can't.
    if (text.size() > MostText)
        throw std::length_error("it has become too long");
    if (text.size() > AlwaysRead)
        SaveGame().LoadText(text);
    std::string bytes = CompressionUtils::CompressBinaryGzip(text);
    MixUpData(bytes);
    return bytes;
}

bool SaveGame::Load(const std::string& path)
{
    auto bytes = FileManager::ReadAllBytes(path);
    return bytes && LoadBytes(std::move(*bytes));
}

bool SaveGame::LoadBytes(std::string bytes)
{
    UnmixUpData(bytes);
    auto text = CompressionUtils::DecompressTextGzip(bytes, MostText);
    if (!text) {
        // Some were stored as plain gzip.
        MixUpData(bytes);
        text = CompressionUtils::DecompressTextGzip(bytes, MostText);
    }
    if (!text) {
        Log::Warning("The save game can't be unpacked");
        AnalyticsManager::SendEvent("save_game_load_fail_zip", "neither form of the save game can be unpacked");
        return false;
    }
    bytes = {};
    try {
        LoadText(std::exchange(*text, {}));
        return true;
    } catch (const std::exception& error) {
        Log::Warning("The save game can't be read: ", error.what());
        AnalyticsManager::SendEvent("save_game_load_fail", error.what());
        return false;
    }
}

void SaveGame::LoadText(std::string text)
{
    // The ledger grows for as long as somebody plays. Its entries go right into their records, or the tables that they
    // are read from would fill the memory.
    std::deque<SaveGameTransaction> ledger;
    RecordFields::ListReader reader(ledger);
    auto document = HashtableUtils::Decode(text, [&](std::string_view key, Hashtable& element) {
        if (key != "transactions")
            return false;
        reader.Read(std::move(element));
        return true;
    });
    text = {};
    if (!document || !document->is_object())
        throw std::runtime_error("it is no JSON object, or asks for too much memory");
    FromHashtable(std::move(*document), std::move(ledger));
}

static void SwapMixBytes(std::string& bytes)
{
    if (bytes.size() >= 8)
        for (auto [a, b] : SaveGameFormat::SwapsWithin8)
            std::swap(bytes[a], bytes[b]);
    if (bytes.size() >= 16)
        for (auto [a, b] : SaveGameFormat::SwapsWithin16)
            std::swap(bytes[a], bytes[b]);
}

static void ApplyMixBytes(std::string& bytes)
{
    const std::string& key = *SaveGame::MixHeadersData;
    for (size_t i = 0; i < std::min(bytes.size(), key.size()); i++)
        bytes[i] ^= key[i];
}

void SaveGame::MixUpData(std::string& bytes)
{
    SwapMixBytes(bytes);
    ApplyMixBytes(bytes);
}

void SaveGame::UnmixUpData(std::string& bytes)
{
    ApplyMixBytes(bytes);
    SwapMixBytes(bytes);
}

int SaveGame::Sum(double a, double b)
{
    return int(std::clamp(a + b, double(std::numeric_limits<int>::min()), double(std::numeric_limits<int>::max())));
}

void SaveGame::AddChanges(int count) { SetChangesSinceSave(Sum(ChangesSinceSave(), count)); }

void SaveGame::SetInstallDate(const std::string& installDate) { Change(m_installDate, installDate); }
void SaveGame::ResetInstallDate() { m_installDate = TimeUtils::ToSortable(Time::WallClock()); }

void SaveGame::ClearAll()
{
    ForgetTable();
    ClearTransactions();
    ResetInstallDate();
    m_timePlayed = 0;
    m_properties.clear();
    m_strings.clear();
    m_challenges.clear();
    m_missions.clear();
    m_friends.clear();
    m_recentPlayerNames.clear();
    m_viewedNewsItemIds.clear();
    m_pendingRewards.clear();
    ClearIsModified();
}

} // namespace vantrel
