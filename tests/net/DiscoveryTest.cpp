#include "net/NetUtilsTNet.h"
#include "net/PacketSocket.h"
#include "platform/Device.h"
#include "tests/net/MatchGame.h"

using namespace vantrel;

namespace {

class DiscoveryTest : public MatchTest {
protected:
    DiscoveryTest()
    {
        discovery->Init();
        discovery->OnServerListChanged.Add([this] { changes++; });
    }

    // Other tests on this computer may host too.
    NetDiscoveryServerRef Find(const std::string& address)
    {
        for (const NetDiscoveryServerRef& one : discovery->ServerList)
            if (one->Address == address)
                return one;
        return nullptr;
    }
    static NetBytes Advert(const std::string& name)
    {
        ByteWriter writer;
        writer.Int(0x1337BEEF);
        writer.Text(name);
        writer.Text("Fox");
        return writer.Take();
    }

    int changes = 0;
};

TEST_F(DiscoveryTest, FindsHostsWhileTheyHaveRoom)
{
    BeginHosting();
    ASSERT_TRUE(Until([&] { return Find(OwnAddress()) != nullptr; }));
    EXPECT_EQ(Find(OwnAddress())->ServerName, "Torvik");
    EXPECT_EQ(Find(OwnAddress())->GameCode, server->GameCode());
    EXPECT_EQ(NetUtilsTNet::LookupGameCode(server->GameCode()), OwnAddress());
    // A full match falls silent, and is forgotten after 10 s.
    for (int uid : {1, 2, 3}) {
        Host().AddPlayer(uid);
        Host().SetPlayerConnectionState(uid, BlackboardPlayer::ConnectionState::Connected);
    }
    EXPECT_TRUE(Until([&] { return !Find(OwnAddress()); }, 14));
    Host().RemovePlayer(1);
    EXPECT_TRUE(Until([&] { return Find(OwnAddress()) != nullptr; }, 4));
    // A goodbye is heard at once.
    server->Shutdown();
    EXPECT_TRUE(Until([&] { return !Find(OwnAddress()); }, 2));
}

TEST_F(DiscoveryTest, FindsEachMatchOnceHoweverOftenHeLooks)
{
    BeginHosting();
    auto isOwn = [](const NetDiscoveryServerRef& one) { return one->Address == OwnAddress(); };
    for (int look = 0; look < 2; look++) {
        ASSERT_TRUE(Until([&] { return Find(OwnAddress()) != nullptr; }));
        EXPECT_EQ(std::ranges::count_if(discovery->ServerList, isOwn), 1);
        discovery->Shutdown();
        ASSERT_TRUE(Until([&] { return discovery->GetState() == NetDiscovery::State::None; }));
        discovery->Init();
        EXPECT_FALSE(Find(OwnAddress()));
    }
}

TEST_F(DiscoveryTest, IsNotFooledByOthers)
{
    PacketSocket sender;
    ASSERT_TRUE(sender.Start(OtherAddress(), 0));
    NetBytes advert = Advert("Mira");
    sender.Broadcast(5130, 241, {0xef, 0xbe, 0x37, 0x13});
    sender.Broadcast(5130, 240, {1, 2, 3});
    sender.Broadcast(5130, 240, {1, 2, 3, 4, 5, 6});
    sender.Broadcast(5130, 240, {advert.begin(), advert.begin() + 6});
    sender.Broadcast(5130, 77, advert);
    sender.Broadcast(5130, 240, Advert("Mira\nand whatever else fits"));
    ASSERT_TRUE(Until([&] { return Find(OtherAddress()) != nullptr; }));
    EXPECT_EQ(Find(OtherAddress())->ServerName, "Mira");
    // Another advert is only news about the same host.
    NetDiscoveryServerRef host = Find(OtherAddress());
    sender.Broadcast(5130, 240, Advert("Otto"));
    EXPECT_TRUE(Until([&] { return host->ServerName == "Otto"; }));
    EXPECT_EQ(Find(OtherAddress()), host);
    sender.Broadcast(5130, 241, {0xef, 0xbe, 0x37, 0x13});
    EXPECT_TRUE(Until([&] { return !Find(OtherAddress()); }, 5));
}

TEST_F(DiscoveryTest, NobodyCanTakeAMatchOffTheList)
{
    // Sixty addresses copy the match's advert before its own is heard.
    PacketSocket senders[60];
    std::string begin = OtherAddress().substr(0, OtherAddress().rfind('.', OtherAddress().rfind('.') - 1));
    for (int i = 0; i < 60; i++) {
        ASSERT_TRUE(senders[i].Start(Concat(begin, ".255.", 255 - i), 0));
        senders[i].Broadcast(5130, 240, Advert("Torvik"));
    }
    ASSERT_TRUE(Until([&] { return discovery->ServerList.size() >= 60; }));
    BeginHosting();
    EXPECT_TRUE(Until([&] { return Find(OwnAddress()) != nullptr; }));
}

TEST_F(DiscoveryTest, ShortCodesLeadToTheSameNetwork)
{
    platform::Device::UseNetworkAddress("192.168.5.20");
    struct {
        const char* code;
        const char* address;
    } cases[] = {{"333", "192.168.1.77"},
                 {"0333", "192.168.1.77"},
                 {"0", "192.168.0.0"},
                 {"65536", "192.168.0.0"},
                 {"", ""},
                 {"12a", ""},
                 {"99999999999", ""}};
    for (auto& [code, address] : cases)
        EXPECT_EQ(NetUtilsTNet::LookupGameCode(code).value_or(""), address) << code;
    EXPECT_EQ(NetUtilsTNet::GenerateGameCode("192.168.1.77"), "333");
    EXPECT_EQ(NetUtilsTNet::GenerateGameCode("fe80::1"), "");
}

} // namespace
