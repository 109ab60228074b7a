#include "platform/Sockets.h"
#include "tests/net/MatchGame.h"
#include "tests/net/WirePeer.h"
#include "ui/missions/Mission_Multiplayer.h"

using namespace vantrel;

namespace {

using ConnectionState = BlackboardPlayer::ConnectionState;
using PingState = BlackboardPlayer::PingState;

constexpr int Mira = 2'000'000, Otto = 3'000'000;

// Others join the match of this device, byte by byte.
class HostingTest : public MatchTest {
protected:
    HostingTest() { BeginHosting(); }

    ConnectionState StateOf(int uid) { return Host().GetPlayerConnectionState(uid); }
    bool IsIn(int uid) { return StateOf(uid) == ConnectionState::Connected; }
    void LetIn(WirePeer& peer, int uid, const char* name = "Mira")
    {
        peer.Join(uid, name);
        EXPECT_TRUE(Until([&] { return peer.HasHeard(200, Wire().IntArg(uid).bytes); })) << uid;
    }
    // Long enough for whatever was sent to be answered.
    void Settle()
    {
        WirePeer last(OwnAddress());
        last.SendPacket(1, Wire().Text("1").bytes);
        Until([&] { return !last.Receive().empty(); });
        RunFrames(3);
    }
};

TEST_F(HostingTest, PlayersShareOneMatch)
{
    int self = NetManager::LocalPlayerUID();
    EXPECT_EQ(server->State(), NetServer::NetState::Ready);
    EXPECT_EQ(Player(self).displayName, "Torvik");
    WirePeer mira(OwnAddress());
    LetIn(mira, Mira, "Mira, whose name is far too long");
    EXPECT_EQ(Player(Mira).displayName, "Mira, whose name is ");
    EXPECT_EQ(Player(Mira).avatar, "Fox");
    // Mira's device is sent the whole match, with all who play.
    EXPECT_TRUE(Until([&] { return mira.HasHeard(210, "Torvik"); }));
    EXPECT_TRUE(Until([&] { return Mirror().FindPlayerByUID(Mira) != nullptr; }));

    mira.Say(119, 2, Wire().IntArg(Mira).TextArg("Nonsense"));
    mira.Say(119, 2, Wire().IntArg(Mira).TextArg("Race"));
    mira.Say(121, 1, Wire().IntArg(Mira));
    EXPECT_TRUE(Until([&] { return Mirror().ScreenState() == BlackboardScreenState::Countdown; }));
    EXPECT_EQ(Mirror().MissionName(), "Race");
    client->GetClientBlackboard()->CancelStartGame();
    EXPECT_EQ(Host().ScreenState(), BlackboardScreenState::Lobby);
    RunFrames();
    EXPECT_EQ(Mirror().CountdownCancelPlayerUID(), self);

    // A new game is told in its own frame. Points that come soon after each other share one snapshot, a third of a
    // second after the first.
    Host().PrepareForNewGame(mission->Name(), *mission);
    RunFrames();
    int updates = 0;
    client->BlackboardUpdated.Add([&](ClientBlackboard&) { updates++; });
    Mirror().AddPoints(1);
    RunFrames(6);
    Mirror().AddPoints(1);
    RunFrames(11);
    EXPECT_EQ(updates, 0);
    RunFrames(3);
    EXPECT_EQ(updates, 1);
    EXPECT_EQ(Mirror().GetPoints(), 5);

    // A player who says goodbye has left for good; one who only loses the line may come back.
    mira.Say(101, 1, Wire().IntArg(Mira));
    EXPECT_TRUE(Until([&] { return StateOf(Mira) == ConnectionState::ManualQuit; }));
    server->Shutdown();
    EXPECT_TRUE(Until([&] { return mira.HasHeard(202) && mira.IsClosed(); }));
    EXPECT_TRUE(Until([&] { return client->IsReadyToConnect(); }));
}

TEST_F(HostingTest, NoTwoHaveOneName)
{
    WirePeer mira(OwnAddress()), otto(OwnAddress()), pia(OwnAddress());
    LetIn(mira, Mira, "Mira, whose name is far too long");
    LetIn(otto, Otto, "Torvik");
    LetIn(pia, Otto + 1, "Mira, whose name is gone");
    EXPECT_EQ(Player(Otto).displayName, "Torvik 2");
    EXPECT_EQ(Player(Otto + 1).displayName, "Mira, whose name i 2");
}

TEST_F(HostingTest, APlayerWhoseGameWasKilledComesBackUnderHerName)
{
    {
        WirePeer killed(OwnAddress());
        LetIn(killed, Mira);
    }
    EXPECT_TRUE(Until([&] { return StateOf(Mira) == ConnectionState::Lost; }));
    WirePeer back(OwnAddress());
    LetIn(back, Mira + 1);
    EXPECT_EQ(Player(Mira + 1).displayName, "Mira");
    // The first Mira has only lost her line. When she comes back her name is taken.
    WirePeer other(OwnAddress());
    LetIn(other, Mira);
    EXPECT_EQ(Player(Mira).displayName, "Mira 2");
}

TEST_F(HostingTest, NobodySpeaksForAnother)
{
    Host().PrepareForNewGame(mission->Name(), *mission);
    WirePeer mira(OwnAddress()), otto(OwnAddress());
    // A player who hasn't been let in yet has no say.
    otto.Greet(std::to_string(Otto));
    otto.Say(131, 2, Wire().IntArg(NetManager::LocalPlayerUID()).IntArg(1));
    LetIn(mira, Mira);
    mira.Say(131, 2, Wire().IntArg(NetManager::LocalPlayerUID()).IntArg(1));
    mira.Say(150, 1, Wire().IntArg(NetManager::LocalPlayerUID()));
    mira.Say(180, 3, Wire().BoolArg(true).IntArg(NetManager::LocalPlayerUID()).ByteArg(2));
    mira.Say(160, 4, Wire().IntArg(Mira).IntArg(0).TextArg("What I typed").TextArg(""));
    mira.Say(190, 2, Wire().IntArg(Mira).FloatArg(std::nanf("")));
    mira.Say(190, 2, Wire().IntArg(Mira).FloatArg(-1e30f));
    mira.Say(131, 2, Wire().IntArg(Mira).IntArg(1));
    EXPECT_TRUE(Until([&] { return Player(Mira).gamePoints == 4; }));
    const BlackboardPlayer& self = Player(NetManager::LocalPlayerUID());
    EXPECT_EQ(self.gamePoints, 3);
    EXPECT_FALSE(self.isDead);
    EXPECT_FALSE(Host().IsPaused());
    EXPECT_TRUE(std::none_of(self.messages.begin(), self.messages.end(),
                             [](auto& message) { return message->type == BlackboardMessageType::Speech; }));
    RunFrames(200);
    EXPECT_TRUE(IsIn(Mira));
}

TEST_F(HostingTest, OnlyThoseComeInWhoAreWhoTheySay)
{
    WirePeer mira(OwnAddress());
    LetIn(mira, Mira);
    // Turned away with another number than on the line, with none at all, the host's, or that of a player who is in.
    struct {
        std::string name;
        int uid;
        std::string from;
    } cases[] = {
        {std::to_string(Otto), Otto + 1, ""},
        {"Otto", 0, ""},
        {"-5", -5, ""},
        {std::to_string(NetManager::LocalPlayerUID()), NetManager::LocalPlayerUID(), ""},
        {std::to_string(Mira), Mira, OtherAddress()},
    };
    for (auto& [name, uid, from] : cases) {
        WirePeer stranger(OwnAddress(), from);
        stranger.Greet(name);
        stranger.Say(100, 4, Wire().ByteArg(10).TextArg("").IntArg(uid).TextArg("{}"));
        EXPECT_TRUE(Until([&] { return stranger.IsClosed(); })) << name;
    }
    Settle();
    EXPECT_TRUE(IsIn(Mira));
    EXPECT_EQ(Host().Players().size(), 2u);

    // Mira herself may come back before her old line is known to be dead, and its end doesn't count any more.
    WirePeer again(OwnAddress());
    LetIn(again, Mira);
    EXPECT_TRUE(Until([&] { return mira.IsClosed(); }));
    Settle();
    EXPECT_TRUE(IsIn(Mira));

    // Turned away are another version of the game, a table that can't be read, and a fifth player.
    WirePeer old(OwnAddress()), silent(OwnAddress());
    old.Join(Otto, "Otto", 9);
    EXPECT_TRUE(Until([&] { return old.HasHeard(201, Wire().IntArg(Otto).ByteArg(1).bytes); }));
    silent.Greet(std::to_string(Otto));
    silent.Say(100, 4, Wire().ByteArg(10).TextArg("").IntArg(Otto).TextArg("[1"));
    EXPECT_TRUE(Until([&] { return silent.HasHeard(201, Wire().IntArg(Otto).ByteArg(1).bytes); }));
    WirePeer third(OwnAddress()), fourth(OwnAddress()), fifth(OwnAddress());
    LetIn(third, Otto + 3);
    LetIn(fourth, Otto + 4);
    fifth.Join(Otto + 5, "Otto");
    EXPECT_TRUE(Until([&] { return fifth.HasHeard(201, Wire().IntArg(Otto + 5).ByteArg(2).bytes); }));
}

TEST_F(HostingTest, NobodyTakesAnothersPlaceOrKeepsAllOut)
{
    auto introduce = [](WirePeer& peer, const std::string& key) {
        peer.Greet(std::to_string(Mira));
        peer.Say(100, 4, Wire().ByteArg(10).TextArg(key).IntArg(Mira).TextArg("{}"));
    };
    auto lose = [&](std::unique_ptr<WirePeer>& peer) {
        peer.reset();
        EXPECT_TRUE(Until([&] { return StateOf(Mira) == ConnectionState::Lost; }));
    };
    auto mira = std::make_unique<WirePeer>(OwnAddress());
    introduce(*mira, "secret");
    ASSERT_TRUE(Until([&] { return IsIn(Mira); }));
    lose(mira);
    // All in the match know Mira's number: it takes her key as well.
    for (const char* key : {"", "guess"}) {
        WirePeer thief(OwnAddress());
        introduce(thief, key);
        EXPECT_TRUE(Until([&] { return thief.IsClosed(); }));
        EXPECT_FALSE(IsIn(Mira));
    }
    // One address opens lines without a word, again and again, and must not fill the host with them.
    std::vector<std::unique_ptr<WirePeer>> silent;
    for (int i = 0; i < 60; i++) {
        silent.push_back(std::make_unique<WirePeer>(OwnAddress(), OtherAddress()));
        RunFrames();
    }
    // Mira herself still gets in.
    mira = std::make_unique<WirePeer>(OwnAddress());
    introduce(*mira, "secret");
    EXPECT_TRUE(Until([&] { return IsIn(Mira); }, 5));
}

TEST_F(HostingTest, SilenceTellsWhoIsGone)
{
    WirePeer mira(OwnAddress());
    LetIn(mira, Mira);
    // Mira can only fall behind once she has answered.
    auto answer = [&] {
        for (const WirePeer::Packet& packet : mira.Receive())
            if (packet.id == 251 && uint8_t(packet.body[0]) == 220)
                mira.Say(190, 2, Wire{Wire().IntArg(Mira).bytes + packet.body.substr(2)});
        return Player(Mira).lastPingResponse > 0;
    };
    EXPECT_TRUE(Until(answer));
    EXPECT_TRUE(Until([&] { return Player(Mira).pingState == PingState::High; }, 8));
    EXPECT_TRUE(Until([&] { return answer() && Player(Mira).pingState == PingState::Low; }));
    EXPECT_EQ(Player(NetManager::LocalPlayerUID()).pingState, PingState::Low);
    // A world may take 20 s to load. Much more is a dead line.
    double fellSilent = Time::RealSinceStart();
    EXPECT_TRUE(Until([&] { return !IsIn(Mira); }));
    EXPECT_GT(Time::RealSinceStart() - fellSilent, 25);
    EXPECT_EQ(StateOf(Mira), ConnectionState::Lost);
}

TEST_F(HostingTest, AHostWhoHasClosedTheMatchHearsNoMoreOfIt)
{
    WirePeer mira(OwnAddress());
    LetIn(mira, Mira);
    server->Shutdown();
    ASSERT_TRUE(Until([&] { return client->IsReadyToConnect(); }));
    ASSERT_FALSE(Mirror().IsValid());
    mira.Say(101, 1, Wire().IntArg(Mira));
    ASSERT_TRUE(Until([&] { return StateOf(Mira) == ConnectionState::ManualQuit; }));
    RunFrames(60);
    EXPECT_FALSE(Mirror().IsValid());
}

TEST_F(HostingTest, CanBeginAgainAtOnce)
{
    server->Shutdown();
    client->Disconnect();
    EXPECT_TRUE(server->Init());
    EXPECT_TRUE(server->IsHosting());
    EXPECT_EQ(server->ErrorMessage(), "");
    EXPECT_TRUE(Until([&] { return server->State() == NetServer::NetState::Ready && client->IsConnected(); }));
    // Where somebody else hosts already it says why it can't.
    server->Shutdown();
    Until([&] { return server->State() == NetServer::NetState::None && client->IsReadyToConnect(); });
    platform::TcpListener other;
    ASSERT_TRUE(other.Listen(*platform::Address::Parse(OwnAddress(), NetManager::TCP_PORT)));
    EXPECT_FALSE(server->Init());
    EXPECT_EQ(server->ErrorMessage(), "MP_ERROR_COULD_NOT_START_SERVER_MESSAGE");
    TakeErrors();
}

} // namespace
