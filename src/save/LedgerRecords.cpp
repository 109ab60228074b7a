#include "save/LedgerRecords.h"

#include "engine/system/Text.h"
#include "save/RecordFields.h"

namespace vantrel {

void SaveGameTransaction::Describe(RecordFields& fields)
{
    fields.Add("id", id);
    fields.AddUnlessEmpty("coins", coins);
    fields.AddUnlessEmpty("tokens", tokens);
    fields.AddUnlessEmpty("item_name", itemName);
    fields.AddUnlessEmpty("item_count", itemCount);
}

void SaveGameDevice::Describe(RecordFields& fields)
{
    fields.Add("id", id);
    fields.Add("instance_id", instanceId);
    fields.Add("coins", coins);
    fields.Add("tokens", tokens);
    fields.Add("player_name", playerName);
    fields.Add("dev_name", deviceName);
    fields.Add("dev_model", deviceModel);
    fields.Add("dev_os", deviceOS);
    fields.Add("dev_store", deviceStore);
}

std::string SaveGameDevice::Key() const { return engine::Concat(instanceId, " ", id); }

void SaveGameString::Describe(RecordFields& fields)
{
    fields.Add("key", key);
    fields.Add("value", value);
    fields.Add("timestamp", timestamp);
}

// The latest change wins.
MergeResult SaveGameString::MergeFrom(const SaveGameString& other)
{
    return MergeUtils::Max(timestamp, other.timestamp, [&](int otherTimestamp) {
        timestamp = otherTimestamp;
        value = other.value;
    });
}

void SaveGameFriend::Describe(RecordFields& fields) { fields.Add("id", id); }

void SaveGamePendingReward::Describe(RecordFields& fields)
{
    fields.Add("transaction_id", transactionId);
    fields.AddUnlessEmpty("item_name", itemName);
    fields.AddUnlessEmpty("item_count", itemCount);
    fields.AddUnlessEmpty("reason", reason);
}

MergeResult SaveGamePendingReward::MergeFrom(const SaveGamePendingReward& other)
{
    if (transactionId != other.transactionId)
        return MergeResult::AcceptMine;
    return MergeUtils::Different(itemName, other.itemName) | MergeUtils::Different(itemCount, other.itemCount) |
           MergeUtils::Different(reason, other.reason);
}

} // namespace vantrel
