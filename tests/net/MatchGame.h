// A device with all that a match needs, and nothing to ride on. Its network is this computer alone: one address of it
// for each test program, so that many can run at once.
#pragma once

#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetDiscovery.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"
#include "tests/TestGame.h"

#include <functional>

namespace vantrel {

class Mission_Multiplayer;

struct MatchDevice {
    // The device plays in the network of this address, or with "-" in all that the computer has.
    MatchDevice(const std::string& address, const std::string& playerName);

    static std::string OwnAddress();
    // Another address of this computer, for others in the match.
    static std::string OtherAddress();

    ServerBlackboard& Host() const { return *server->GetServerBlackboard(); }
    ClientBlackboard& Mirror() const { return *client->GetClientBlackboard(); }

    Ref<NetServer> server;
    Ref<NetClient> client;
    Ref<NetDiscovery> discovery;
    // Ten points win.
    Ref<Mission_Multiplayer> mission;
};

class MatchTest : public TestGame, public MatchDevice {
protected:
    MatchTest() : MatchDevice(OwnAddress(), "Torvik") {}

    // Lets frames go by until this is so. False when that takes too long, however fast the computer is.
    static bool Until(const std::function<bool()>& condition, double mostSeconds = 60);
    // Returns when this device plays in its own match.
    void BeginHosting();
    BlackboardPlayer& Player(int uid) { return *Host().FindPlayerByUID(uid); }
};

} // namespace vantrel
