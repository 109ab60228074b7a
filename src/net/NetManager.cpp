#include "net/NetManager.h"

#include "core/AppInfo.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/SecureBytes.h"
#include "missions/ItemManager.h"

#include <limits>

namespace vantrel {

FIELDS(NetManager::DisconnectedPopupData, title, disconnectReason, messages)
FIELDS(NetManager, popupStringsOnDisconnect)

int NetManager::LocalPlayerUID()
{
    // Not by the game's own chance: with equal seeds two devices would be one player to the host.
    constexpr uint64_t least = 1'000'000, count = uint64_t(std::numeric_limits<int>::max()) - least;
    int& uid = *s_localPlayerUID;
    if (uid == 0) {
        uint64_t bits;
        SecureBytes(&bits, sizeof bits);
        uid = int(least + bits % count);
        Log::Info("[NetClient] Local player UID: ", uid);
    }
    return uid;
}

Item* NetManager::LocalPlayerAvatar() { return ItemManager::LocalPlayerAvatar(); }

std::string NetManager::WritePlayerUID(int uid) { return Concat(uid); }

int NetManager::ParsePlayerUID(std::string_view text)
{
    long long uid = ParseInteger(text).value_or(0);
    return uid == int(uid) ? int(uid) : 0;
}

std::string NetManager::GetWiFiSSID()
{
    std::string name = WiFiUtils::GetSSID();
    size_t first = name.find_first_not_of('"');
    return first == name.npos ? "" : name.substr(first, name.find_last_not_of('"') + 1 - first);
}

void NetManager::GetNetPopupStrings(NetDisconnectReason reason, std::string& title, std::string& content)
{
    title = content = "";
    if (!Instance())
        return Log::Error("No NetManager instance");
    for (const DisconnectedPopupData& data : Instance()->popupStringsOnDisconnect)
        if (data.disconnectReason == reason) {
            title = data.title;
            content = Random::Pick(data.messages);
            return;
        }
    Log::Warning("Missing string data for disconnect popup: ", EnumName(reason));
}

} // namespace vantrel
