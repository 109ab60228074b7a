// Several copies of the game on one computer.
#include "tests/net/MatchGame.h"
#include "tests/net/PeerProcess.h"
#include "tools/riders/Relay.h"

using vantrel::MatchDevice;

namespace {

// A host's name, as others on this computer may host too.
std::string HostName() { return "Host" + std::to_string(getpid()); }

TEST(TogetherTest, TwoFindEachOtherAndPlay)
{
    PeerProcess host(MatchDevice::OwnAddress(), HostName()), mira(MatchDevice::OwnAddress(), "Mira");
    host.Tell("host");
    mira.Tell("find " + HostName());
    ASSERT_TRUE(mira.Sees(HostName() + " 3, Mira 3"));
    mira.Tell("points 2");
    host.Tell("points 1");
    for (PeerProcess* one : {&host, &mira})
        EXPECT_TRUE(one->Sees(HostName() + " 4, Mira 5"));
    // A player who says goodbye is forgotten.
    mira.Tell("leave");
    EXPECT_TRUE(host.Sees(HostName() + " 4"));
}

TEST(TogetherTest, FourShareOneMatchAndLoseNobodysPoints)
{
    std::string address = MatchDevice::OwnAddress(), name = HostName();
    PeerProcess host(address, name), mira(address, "Mira"), otto(address, "Otto"), pia(address, "Pia");
    auto allSee = [&](const std::string& match) {
        for (PeerProcess* one : {&host, &mira, &otto})
            if (!one->Sees(match))
                return false;
        return true;
    };
    host.Tell("host");
    for (PeerProcess* one : {&mira, &otto, &pia})
        one->Tell("find " + name);
    ASSERT_TRUE(allSee(name + " 3, Mira 3, Otto 3, Pia 3"));
    mira.Tell("points 1");
    otto.Tell("points 3");
    pia.Tell("points -2");
    ASSERT_TRUE(allSee(name + " 3, Mira 4, Otto 6, Pia 1"));
    // Otto's line is cut. He comes back to what he had.
    otto.Tell("lose");
    EXPECT_TRUE(mira.Sees(name + " 3, Mira 4, Otto 6 (Lost), Pia 1"));
    otto.Tell("return");
    ASSERT_TRUE(allSee(name + " 3, Mira 4, Otto 6, Pia 1"));
    otto.Tell("points 1");
    ASSERT_TRUE(allSee(name + " 3, Mira 4, Otto 7, Pia 1"));
    // Pia's game ends without a word. Started anew she is a new player, and takes the free place.
    pia.Kill();
    ASSERT_TRUE(allSee(name + " 3, Mira 4, Otto 7, Pia 1 (Lost)"));
    PeerProcess paul(address, "Paul");
    paul.Tell("find " + name);
    ASSERT_TRUE(allSee(name + " 3, Mira 4, Otto 7, Paul 3"));
}

TEST(TogetherTest, BadNetworksOnlyMakeThemWait)
{
    Relay relay(MatchDevice::OtherAddress(), MatchDevice::OwnAddress());
    PeerProcess host(MatchDevice::OwnAddress(), "Hanna"), mira(MatchDevice::OwnAddress(), "Mira");
    host.Tell("host");
    ASSERT_TRUE(host.Sees("Hanna 3"));
    relay.delay = 0.3 / PeerProcess::Speed;
    relay.lossChance = 0.1;
    mira.Tell("join " + MatchDevice::OtherAddress());
    for (PeerProcess* one : {&host, &mira})
        ASSERT_TRUE(one->Sees("Hanna 3, Mira 3"));
    for (int i = 0; i < 3; i++) {
        mira.Tell("points 1");
        host.Tell("points 1");
    }
    for (PeerProcess* one : {&host, &mira})
        EXPECT_TRUE(one->Sees("Hanna 6, Mira 6"));
    // 20 seconds without a single byte, while both play on.
    relay.isStalled = true;
    int passed = relay.BytesPassed();
    mira.Tell("points 1");
    host.Tell("points 1");
    EXPECT_TRUE(host.Sees("Hanna 7, Mira 6"));
    std::this_thread::sleep_for(std::chrono::duration<double>(20 / PeerProcess::Speed));
    EXPECT_EQ(relay.BytesPassed(), passed);
    EXPECT_EQ(host.Match(), "Hanna 7, Mira 6");
    relay.isStalled = false;
    for (PeerProcess* one : {&host, &mira})
        EXPECT_TRUE(one->Sees("Hanna 7, Mira 7"));
}

} // namespace
