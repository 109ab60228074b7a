// What online data would bring into the game: events and players. Only events have a source.
#pragma once

#include "save/online/OnlineClient.h"

#include <map>

namespace vantrel {

class Mission;
class OnlineAccount;

// What an operation has ended with, for whoever waited for it.
class OnlineTask {
public:
    virtual ~OnlineTask() = default;
    OnlineClient::Result LastResult() const { return m_lastResult; }
    const std::shared_ptr<const Hashtable>& ResultObj() const { return m_resultObj; }

protected:
    OnlineClient::Result m_lastResult = OnlineClient::Result::InProgress;
    std::shared_ptr<const Hashtable> m_resultObj;
};

// A mission that is open for some hours.
class OnlineEvent {
public:
    // The mission is the one of these with the event's id for a name.
    void FromHashtable(const Hashtable& data, const std::vector<Ref<Mission>>& eventMissions);

    const std::string& Id() const { return m_id; }
    bool IsOpen() const { return m_isOpen; }
    int HoursUntilOpen() const { return m_hoursUntilOpen; }
    int HoursUntilClose() const { return m_hoursUntilClose; }
    // Null when there is none.
    Ref<Mission> GetMission() const { return m_mission; }

private:
    std::string m_id;
    bool m_isOpen = false;
    int m_hoursUntilOpen = 0;
    int m_hoursUntilClose = 0;
    Ref<Mission> m_mission;
};

// Somebody in the list of friends.
struct OnlinePlayer {
    struct AccountInfo {
        Ref<OnlineAccount> account;
        std::string id;
        std::string name;
    };

    std::string id;
    std::string name;
    int rank = 0;
    std::string avatar;
    int stars = 0;
    int coins = 0;
    int goldMedals = 0;
    int silverMedals = 0;
    int bronzeMedals = 0;
    std::vector<AccountInfo> accounts;
    std::vector<std::string> tags;

    // Below 0 when this one comes first: more stars, then fewer medals, then by name.
    int CompareTo(const OnlinePlayer& other) const;
};

} // namespace vantrel
