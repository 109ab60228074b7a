#include "phones/Multipeer.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "phones/MultipeerTestGUI.h"
#include "tests/TestGame.h"

#include <thread>

using namespace vantrel;
using Quenlow::MultipeerClient;
using Quenlow::MultipeerManager;
using Quenlow::MultipeerServer;

namespace {

class MultipeerTest : public TestGame {
protected:
    MultipeerManager& manager = Object::Create("Multipeer").AddComponent<MultipeerManager>();
};

TEST_F(MultipeerTest, DataFromOtherThreadsWaitsForItsFrame)
{
    auto send = [] {
        std::thread([] {
            for (uint8_t i = 0; i < 150; i++)
                MultipeerManager::OnServerDataReceived("Mira", &i, 1);
        }).join();
    };
    // What comes while nobody listens is lost.
    send();
    RunFrames();
    std::vector<int> received;
    MultipeerServer::DataReceived.Add([&](const std::string&, const NetBytes& data) { received.push_back(data[0]); });
    RunFrames();
    EXPECT_TRUE(received.empty());
    send();
    RunFrames();
    EXPECT_EQ(received.size(), 100u);
    RunFrames();
    ASSERT_EQ(received.size(), 150u);
    EXPECT_TRUE(std::is_sorted(received.begin(), received.end()));
    // Data that still waits goes with the server.
    send();
    MultipeerServer::Stop();
    RunFrames();
    EXPECT_EQ(received.size(), 150u);
}

TEST_F(MultipeerTest, PeersAreHostsToTheDiscovery)
{
    auto& discovery = Object::Create("Discovery").AddComponent<NetDiscoveryImpl_MultiPeer>();
    std::string seen;
    discovery.ServerAdded.Add([&](const NetDiscoveryServerRef& server) { seen += "+" + server->ServerName; });
    discovery.ServerRemoved.Add([&](const NetDiscoveryServerRef& server) { seen += "-" + server->Address; });
    EXPECT_TRUE(discovery.Init());
    manager.OnDiscoveryPeerFound("{\"peer\": \"m1\", \"name\": \"Mira\"}");
    manager.OnDiscoveryPeerFound("no table");
    manager.OnDiscoveryPeerLost("m1");
    EXPECT_EQ(seen, "+Mira+-m1");
    manager.OnDiscoveryPeerLost("m1");
    EXPECT_NE(TakeErrors().find("Did not have record of server: m1"), std::string::npos);
    discovery.Shutdown();
    manager.OnDiscoveryPeerFound("{\"peer\": \"m2\", \"name\": \"Otto\"}");
    EXPECT_EQ(seen, "+Mira+-m1");
}

TEST_F(MultipeerTest, TheirScreenListsThem)
{
    Instantiate(Content::Load<Object>("interface/Interface"));
    Object* screen = Instantiate(Content::Load<Object>("interface/screens/MultipeerTest"));
    auto* gui = screen->GetComponent<Quenlow::MultipeerTestGUI>();
    RunFrames(2);
    manager.OnDiscoveryPeerFound("{\"peer\": \"Mira\"}");
    manager.OnDiscoveryPeerFound("{\"peer\": \"Otto\"}");
    manager.OnServerPeerConnected("Otto");
    manager.OnDiscoveryPeerLost("Mira");
    ASSERT_EQ(gui->discoveredPeerList->ElementCount(), 1);
    auto* found = gui->discoveredPeerList->GetElementAt<Quenlow::GUIElement_MultipeerPeer>(0);
    EXPECT_EQ(found->label->GetText(), "Connect: Otto");
    auto* joined = gui->connectedPeerList->GetElementAt<Quenlow::GUIElement_MultipeerPeer>(0);
    EXPECT_EQ(joined->label->GetText(), "Drop: Otto");
    found->button->Clicked.Raise(*found->button);
    joined->button->Clicked.Raise(*joined->button);
    manager.OnClientConnecting("Otto");
    EXPECT_EQ(gui->stateLabel->GetText(), "Connecting");
    RunFrames();
    for (const char* line : {"[MultipeerClient] Connect Otto", "Client couldn't start connecting", "DropPeer Otto"})
        EXPECT_NE(gui->logLabel->GetText().find(line), std::string::npos) << line;
}

} // namespace
