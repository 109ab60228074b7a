// Coins, tokens and what was bought with them.
#include "core/AppInfo.h"
#include "core/DataUtils.h"
#include "engine/system/Preferences.h"
#include "engine/system/SecureBytes.h"
#include "engine/system/Text.h"
#include "platform/Device.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"

#include <unistd.h>

namespace vantrel {

// Tells installs on one device apart.
static int CurrentInstance()
{
    constexpr const char* key = "device_instance_id";
    int instance = Preferences::GetInt(key);
    while (instance == 0) {
        SecureBytes(&instance, sizeof instance);
        instance &= INT_MAX;
        if (instance == INT_MAX)
            instance = 0;
        Preferences::SetInt(key, instance);
    }
    return instance;
}

SaveGameDevice& SaveGame::GetOrCreateDevice(const std::string& deviceId, int deviceInstanceId)
{
    for (SaveGameDevice& device : m_devices)
        if (device.Is(deviceId, deviceInstanceId))
            return device;
    SaveGameDevice& device = m_devices.emplace_back();
    device.id = deviceId;
    device.instanceId = deviceInstanceId;
    return device;
}

SaveGameDevice& SaveGame::GetOrCreateCurrentDevice()
{
    return GetOrCreateDevice(UUIDUtils::GetUniqueDeviceId(), CurrentInstance());
}

SaveGameDevice& SaveGame::UpdateCurrentDevice()
{
    char hostName[256] = "";
    gethostname(hostName, sizeof hostName - 1);
    SaveGameDevice& device = GetOrCreateCurrentDevice();
    device.playerName = SaveGameManager::LocalPlayerName();
    device.deviceName = hostName;
    device.deviceModel = platform::Device::Model();
    device.deviceOS = platform::Device::OperatingSystem();
    device.deviceStore = AppInfo::StoreName();
    return device;
}

void SaveGame::AddCoinsToCurrentDevice(int coins)
{
    SaveGameDevice& device = GetOrCreateCurrentDevice();
    device.coins = Sum(device.coins, coins);
    m_coins = Sum(m_coins, coins);
    AddChanges(1);
}

void SaveGame::AddTokensToCurrentDevice(int tokens)
{
    SaveGameDevice& device = GetOrCreateCurrentDevice();
    device.tokens = Sum(device.tokens, tokens);
    m_tokens = Sum(m_tokens, tokens);
    AddChanges(1);
}

bool SaveGame::HasTransaction(const std::string& transactionId) const
{
    return std::any_of(m_transactions.begin(), m_transactions.end(),
                       [&](const SaveGameTransaction& one) { return one.id == transactionId; });
}

std::string SaveGame::GenerateUniqueTransactionId(const std::string& prefix) const
{
    for (int i = 0; i < 100; i++) {
        std::string id = prefix + SecureHex(8);
        if (!HasTransaction(id))
            return id;
    }
    return prefix + UUIDUtils::GenerateUUID();
}

bool SaveGame::ProcessTransaction(const SaveGameTransaction& transaction)
{
    auto isAffordable = [](int total, int change) { return change >= 0 || int64_t(total) + change >= 0; };
    if (!isAffordable(m_coins, transaction.coins) || !isAffordable(m_tokens, transaction.tokens))
        return false;
    if (transaction.itemCount != 0) {
        int& count = GetItem(transaction.itemName).Count;
        if (!isAffordable(count, transaction.itemCount))
            return false;
        count = Sum(count, transaction.itemCount);
    }
    m_coins = Sum(m_coins, transaction.coins);
    m_tokens = Sum(m_tokens, transaction.tokens);
    return true;
}

void SaveGame::AddTransaction(const std::string& id, int coins, int tokens, const std::string& itemName, int itemCount)
{
    if (!id.empty() && HasTransaction(id))
        return;
    SaveGameTransaction transaction;
    transaction.id = id.empty() ? GenerateUniqueTransactionId("") : id;
    transaction.coins = coins;
    transaction.tokens = tokens;
    transaction.itemName = itemName;
    transaction.itemCount = itemCount;
    ProcessTransaction(transaction);
    m_transactions.push_back(std::move(transaction));
    AddChanges(1);
}

void SaveGame::BuyItem(int coinCost, const std::string& itemName, int itemCount, const std::string& transactionId)
{
    if (coinCost >= 0 && !itemName.empty() && itemCount != 0)
        AddTransaction(transactionId, -coinCost, 0, itemName, itemCount);
}

void SaveGame::BuyForGood(int coinCost, const std::string& itemName)
{
    std::string id = Concat("shop-", itemName, "-", coinCost);
    // The purchase is there already, and yet the player buys again: it was refused then, and must not be paid as well
    // once there are more coins.
    Remove(m_transactions, [&](const SaveGameTransaction& one) { return one.id == id; });
    BuyItem(coinCost, itemName, 1, id);
}

void SaveGame::ConsumeItem(const std::string& itemName, int itemCount)
{
    if (!itemName.empty() && itemCount > 0)
        AddTransaction("", 0, 0, itemName, -itemCount);
}

void SaveGame::AddCoins(int coins, const std::string& transactionId)
{
    if (coins >= 0)
        AddTransaction(transactionId, coins, 0);
}

void SaveGame::RemoveCoins(int coins)
{
    if (coins >= 0 && coins <= m_coins)
        AddTransaction("", -coins, 0);
}

void SaveGame::AddTokens(int tokens, const std::string& transactionId)
{
    if (tokens >= 0)
        AddTransaction(transactionId, 0, tokens);
}

void SaveGame::RemoveTokens(int tokens)
{
    if (tokens >= 0 && tokens <= m_tokens)
        AddTransaction("", 0, -tokens);
}

void SaveGame::ClearTransactions()
{
    m_coins = 0;
    m_tokens = 0;
    m_transactions.clear();
    m_devices.clear();
    m_items.clear();
}

void SaveGame::PostLoad()
{
    TrimRecentPlayerNames();
    Remove(m_missions, [](const SaveGameMission& one) { return one.Id().empty(); });
    m_coins = 0;
    m_tokens = 0;
    for (auto& [name, item] : m_items)
        item.Count = 0;
    // Earnings first: they may pay for what was too dear when it was bought.
    for (SaveGameDevice& device : m_devices) {
        // Nobody earns less than nothing: such a record was forged.
        device.coins = std::max(device.coins, 0);
        device.tokens = std::max(device.tokens, 0);
        m_coins = Sum(m_coins, device.coins);
        m_tokens = Sum(m_tokens, device.tokens);
    }
    for (const SaveGameTransaction& transaction : m_transactions)
        ProcessTransaction(transaction);
    Remove(m_pendingRewards, [](const SaveGamePendingReward& one) { return one.transactionId.empty(); });
}

} // namespace vantrel
