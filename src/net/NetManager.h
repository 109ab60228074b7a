// What everything of a match shares: ports, this device's uid, and why a connection ended, in words.
#pragma once

#include "core/Singleton.h"
#include "net/NetTypes.h"

#include <vector>

namespace vantrel {

class Item;

enum class NetWiFiStatus { NotConnected, Connected };
enum class NetBluetoothStatus { Unsupported, Supported };

class NetManager : public Singleton<NetManager> {
    COMPONENT(NetManager, Singleton<NetManager>)
public:
    struct DisconnectedPopupData {
        RECORD(DisconnectedPopupData)
        // Terms. Chance picks the message that is shown.
        std::string title;
        NetDisconnectReason disconnectReason = NetDisconnectReason::UserInitiated;
        std::vector<std::string> messages;
    };
    static constexpr int TCP_PORT = 5129;
    static constexpr int UDP_SEARCH_PORT = 5130;
    static constexpr uint8_t PROTOCOL_VERSION = 10;

    std::vector<DisconnectedPopupData> popupStringsOnDisconnect;

    // Another one each time the game starts, and never 0.
    static int LocalPlayerUID();
    // The face that the player has everywhere in the game.
    static Item* LocalPlayerAvatar();
    static std::string WritePlayerUID(int uid);
    // 0 for anything but a number.
    static int ParsePlayerUID(std::string_view text);
    static NetWiFiStatus GetWiFiStatus() { return NetWiFiStatus::Connected; }
    static NetBluetoothStatus GetBluetoothStatus() { return NetBluetoothStatus::Unsupported; }
    static std::string GetWiFiSSID();
    // Both are empty for a reason that needs no words.
    static void GetNetPopupStrings(NetDisconnectReason reason, std::string& title, std::string& content);

private:
    static inline PerGame<int> s_localPlayerUID;
};

} // namespace vantrel
