// Computers with several networks, made of the kernel's own: only for root.
#include "tests/net/MatchGame.h"
#include "tests/net/PeerProcess.h"

#include <cstdlib>
#include <thread>

using namespace vantrel;

namespace {

class NetworksTest : public testing::Test {
protected:
    // Two computers with two cards each, of which one pair is connected, and beside them tunnels and a bridge with the
    // addresses of most homes.
    void SetUp() override
    {
        if (geteuid() != 0 || !Run("ip netns add " + home) || !Run("ip netns add " + away))
            GTEST_SKIP() << "no right to make networks";
        std::string inHome = "ip -n " + home + " ", inAway = "ip -n " + away + " ";
        ASSERT_TRUE(Run(inHome + "link set lo up") && Run(inAway + "link set lo up"));
        ASSERT_TRUE(Run(inHome + "link add eth0 type veth peer name eth1 netns " + away));
        for (auto& [in, card, address] :
             std::initializer_list<std::array<std::string, 3>>{{inHome, "eth0", "172.20.0.5/24"},
                                                               {inHome, "eth1", "10.5.0.9/24"},
                                                               {inHome, "wg0", "192.168.99.2/24"},
                                                               {inHome, "br0", "192.168.122.1/24"},
                                                               {inAway, "eth0", "10.7.0.4/24"},
                                                               {inAway, "eth1", "172.20.0.6/24"},
                                                               {inAway, "wg0", "192.168.98.2/24"}}) {
            // All other cards lead to an end that nobody listens at.
            if (card == "br0") {
                ASSERT_TRUE(Run(in + "link add br0 type bridge") && Run(in + "link set far-wg0 master br0"));
            } else if (!address.starts_with("172")) {
                ASSERT_TRUE(Run(in + "link add " + card + " type veth peer name far-" + card));
                ASSERT_TRUE(Run(in + "link set far-" + card + " up"));
            }
            ASSERT_TRUE(SwitchOn(in, card, address));
        }
    }
    void TearDown() override
    {
        for (const std::string& space : {home, away})
            Run("ip netns delete " + space);
    }
    static bool SwitchOn(const std::string& in, const std::string& card, const std::string& address)
    {
        return Run(in + "address add " + address + " dev " + card) && Run(in + "link set " + card + " up");
    }
    static bool Run(const std::string& command) { return std::system((command + " 2> /dev/null").c_str()) == 0; }

    std::string home = "vantrel-home-" + std::to_string(getpid()), away = "vantrel-away-" + std::to_string(getpid());
};

TEST_F(NetworksTest, FriendsFindEachOtherPastTunnelsAndBridges)
{
    PeerProcess host("-", "Hanna", home), mira("-", "Mira", away), otto("-", "Otto", away),
        pia("10.5.0.9", "Pia", home);
    host.Tell("host");
    ASSERT_TRUE(host.Sees("Hanna 3"));
    host.Tell("code");
    EXPECT_TRUE(host.Sees("5"));
    // One hears of the match, one types its code, and one plays on the same computer by its other card.
    mira.Tell("find Hanna");
    ASSERT_TRUE(mira.Sees("Hanna 3, Mira 3"));
    otto.Tell("type 5");
    ASSERT_TRUE(otto.Sees("Hanna 3, Mira 3, Otto 3"));
    pia.Tell("find Hanna");
    EXPECT_TRUE(pia.Sees("Hanna 3, Mira 3, Otto 3, Pia 3"));
}

TEST_F(NetworksTest, AMatchIsFoundAlsoByACardThatWasUnplugged)
{
    PeerProcess host("-", "Hanna", home), mira("-", "Mira", away);
    host.Tell("host");
    ASSERT_TRUE(host.Sees("Hanna 3"));
    // To the system a card that is plugged in again is another one, though it has its old address.
    std::string inHome = "ip -n " + home + " ", inAway = "ip -n " + away + " ";
    ASSERT_TRUE(Run(inHome + "link delete eth0"));
    mira.Tell("find Hanna");
    ASSERT_TRUE(Run(inHome + "link add eth0 type veth peer name eth1 netns " + away));
    ASSERT_TRUE(SwitchOn(inHome, "eth0", "172.20.0.5/24") && SwitchOn(inAway, "eth1", "172.20.0.6/24"));
    EXPECT_TRUE(mira.Sees("Hanna 3, Mira 3"));
}

TEST_F(NetworksTest, WithoutANetworkThereIsNoMatch)
{
    for (const char* card : {"eth0", "eth1", "wg0", "br0"})
        ASSERT_TRUE(Run("ip -n " + home + " link set " + card + " down"));
    PeerProcess host("-", "Hanna", home);
    host.Tell("host");
    host.Tell("code");
    EXPECT_TRUE(host.Sees("none"));
    // Once there is a network the host only has to try again.
    ASSERT_TRUE(Run("ip -n " + home + " link set eth0 up"));
    for (int tries = 0; tries < 50 && host.Match() != "Hanna 3"; tries++) {
        host.Tell("host");
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    EXPECT_TRUE(host.Sees("Hanna 3"));
}

} // namespace
