// What the save game keeps of coins, tokens and purchases, of devices, friends and rewards.
#pragma once

#include "save/SaveGameElement.h"

#include <string>

namespace vantrel {

// Something that counts exactly once on every copy of the save game. Never changed once it is in the ledger.
class SaveGameTransaction : public SaveGameRecord {
public:
    std::string id;
    // What the totals and the item's count gain; negative when they lose.
    int coins = 0;
    int tokens = 0;
    std::string itemName;
    int itemCount = 0;

    const std::string& Key() const { return id; }
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
    bool IsFixed() const override { return true; }
};

// An install of the game on a device, with what was earned there in play.
class SaveGameDevice : public SaveGameRecord {
public:
    std::string id;
    int instanceId = 0;
    int coins = 0;
    int tokens = 0;
    std::string playerName;
    std::string deviceName;
    std::string deviceModel;
    std::string deviceOS;
    std::string deviceStore;

    bool Is(const std::string& deviceId, int deviceInstanceId) const
    {
        return id == deviceId && instanceId == deviceInstanceId;
    }
    std::string Key() const;
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

class SaveGameString : public SaveGameElement<SaveGameString> {
public:
    std::string key;
    std::string value;
    // When it was last changed, in seconds since 1970.
    int timestamp = 0;

    const std::string& Key() const { return key; }
    MergeResult MergeFrom(const SaveGameString& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

class SaveGameFriend : public SaveGameElement<SaveGameFriend> {
public:
    std::string id;

    const std::string& Key() const { return id; }
    MergeResult MergeFrom(const SaveGameFriend& other) { return MergeUtils::Different(id, other.id); }
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

// Granted and not yet claimed.
class SaveGamePendingReward : public SaveGameElement<SaveGamePendingReward> {
public:
    // The id of the transaction that claiming it makes.
    std::string transactionId;
    std::string itemName;
    int itemCount = 0;
    std::string reason;

    const std::string& Key() const { return transactionId; }
    MergeResult MergeFrom(const SaveGamePendingReward& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;
};

} // namespace vantrel
