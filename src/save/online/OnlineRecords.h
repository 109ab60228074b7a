// What online data would bring into the game. Only events have a source: missions/EventCalendar.h
#pragma once

#include "save/online/OnlineClient.h"

#include <map>

namespace vantrel {

class OnlineAccount;

// What an operation has ended with, for those who waited for it.
class OnlineTask {
public:
    virtual ~OnlineTask() = default;
    OnlineClient::Result LastResult() const { return m_lastResult; }
    const std::shared_ptr<const Hashtable>& ResultObj() const { return m_resultObj; }

protected:
    OnlineClient::Result m_lastResult = OnlineClient::Result::InProgress;
    std::shared_ptr<const Hashtable> m_resultObj;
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
