#include "engine/system/EnumNames.h"
#include "net/PacketServer.h"
#include "net/SpeechBag.h"
#include "tests/net/MatchGame.h"

using namespace vantrel;

namespace {

using State = NetClient::State;

// This device joins a host that says whatever the test wants.
class ClientTest : public MatchTest {
protected:
    ClientTest()
    {
        host.PacketReceived.Add([this](PacketServer::Player&, uint8_t, ByteReader& reader) {
            heard.push_back(NetMessage::Read(reader.Raw(reader.Left())));
        });
        client->Disconnected.Add([this](NetDisconnectReason reason) { ends += Concat(EnumName(reason), " "); });
        EXPECT_TRUE(host.Start(OtherAddress(), NetManager::TCP_PORT));
    }

    bool Until(const std::function<bool()>& condition, double mostSeconds = 60)
    {
        return MatchTest::Until(
            [&] {
                host.Update();
                return condition();
            },
            mostSeconds);
    }
    template <class... Values>
    void Say(NetMessageType type, const Values&... values)
    {
        host.SendToAll(Packet::Frame(251, NetMessage{type, MakeNetArgs(values...)}.Write()));
    }
    bool HasHeard(NetMessageType type)
    {
        return std::any_of(heard.begin(), heard.end(), [&](auto& message) { return message.type == type; });
    }
    void Connect(State state)
    {
        ASSERT_TRUE(Until([&] { return client->IsReadyToConnect(); }));
        heard.clear();
        ends.clear();
        ASSERT_TRUE(client->Connect(OtherAddress(), NetCommType::WiFi));
        ASSERT_TRUE(Until([&] { return HasHeard(NetMessageType::NegotiateConnection); }));
        if (state == State::Negotiating)
            return;
        Say(NetMessageType::AcceptConnection, self);
        ASSERT_TRUE(Until([&] { return client->GetState() == State::WaitingForData; }));
        if (state == State::WaitingForData)
            return;
        SendMatch({self});
        ASSERT_TRUE(Until([&] { return client->IsConnected(); }));
    }
    // The state of this device's own server, which hosts nothing, serves as that of the other host.
    void SendMatch(std::initializer_list<int> players)
    {
        for (int uid : players)
            if (!Host().FindPlayerByUID(uid))
                Host().AddPlayer(uid);
        ByteWriter writer;
        Host().Serialise(writer);
        Say(NetMessageType::BlackboardUpdate, writer.Bytes());
    }

    int self = NetManager::LocalPlayerUID();
    PacketServer host;
    std::vector<NetMessage> heard;
    std::string ends;
};

TEST_F(ClientTest, IsReadyOnceTheMatchKnowsIt)
{
    Connect(State::WaitingForData);
    EXPECT_EQ(heard[0].args[0], NetValue(uint8_t(10)));
    EXPECT_EQ(heard[0].args[2], NetValue(self));
    EXPECT_TRUE(Until([&] { return HasHeard(NetMessageType::SetMissionUnlocked); }));
    SendMatch({5});
    EXPECT_TRUE(Until([&] { return Mirror().IsValid(); }));
    RunFrames(5);
    EXPECT_EQ(client->GetState(), State::WaitingForData);
    EXPECT_FALSE(client->Connect(OtherAddress(), NetCommType::WiFi));
    EXPECT_EQ(client->ErrorMessage(), "Expected State to be None (not WaitingForData); programmer error");
    TakeErrors();
    // The match keeps messages for each player and sends them with every snapshot: each is told once. What isn't a line
    // of the game isn't said at all.
    std::string told;
    client->BlackboardMessageReceived.Add([&](BlackboardMessage& message) { told += message.dataString + " "; });
    SendMatch({self});
    Host().HandleSpeech(5, self, "SPEECH_QUIT_1", "");
    Host().HandleSpeech(5, self, "What somebody typed", "");
    Host().SetMissionUnlocked(5, "Race");
    for (int i = 0; i < 3; i++)
        SendMatch({self});
    EXPECT_TRUE(Until([&] { return client->IsConnected(); }));
    RunFrames(5);
    EXPECT_EQ(told, " SPEECH_QUIT_1 Race ");
    EXPECT_EQ(client->UnlockedMissions(), std::vector<std::string>{"Race"});
    Say(NetMessageType::PingRequest, 4.5f);
    EXPECT_TRUE(Until([&] { return HasHeard(NetMessageType::PingResponse); }));
    EXPECT_EQ(heard.back().args[1], NetValue(4.5f));
    // The host isn't asked for a state that the player has already.
    heard.clear();
    Mirror().SetPlayerState(BlackboardPlayer::State::NotReady);
    Mirror().SetPlayerState(BlackboardPlayer::State::Ready);
    EXPECT_TRUE(Until([&] { return HasHeard(NetMessageType::SetPlayerState); }));
    EXPECT_EQ(heard.size(), 1u);
}

TEST_F(ClientTest, TellsWhyItEnds)
{
    struct {
        State state;
        std::function<void()> end;
        const char* reason;
    } cases[] = {
        {State::Negotiating, [&] { Say(NetMessageType::RejectConnection, self, uint8_t(1)); },
         "ServerVersionMismatch "},
        {State::Negotiating, [&] { Say(NetMessageType::RejectConnection, self, uint8_t(2)); }, "ServerFull "},
        {State::Negotiating, [&] { Say(NetMessageType::RejectConnection, self, uint8_t(3)); }, "ServerKicked "},
        {State::Negotiating, [&] { Say(NetMessageType::RejectConnection, self, uint8_t(7)); }, "ConnectionLost "},
        {State::Negotiating, [&] { client->Disconnect(); }, "UserInitiated "},
        {State::Ready, [&] { client->Disconnect(); }, "UserInitiated "},
        {State::Ready, [&] { client->DebugLoseConnection(); }, "ConnectionLost "},
        // What the host has said last counts, even if the line ends right behind it.
        {State::Ready,
         [&] {
             Say(NetMessageType::ServerQuitting);
             host.Stop();
             host.Start(OtherAddress(), NetManager::TCP_PORT);
         },
         "ServerShutdown "},
    };
    for (auto& [state, end, reason] : cases) {
        Connect(state);
        end();
        EXPECT_TRUE(Until([&] { return !ends.empty(); }, 4));
        EXPECT_EQ(ends, reason);
    }
    EXPECT_TRUE(HasHeard(NetMessageType::NegotiateConnection));
    // Nobody there, and an address that is none.
    host.Stop();
    for (const std::string& address : {OtherAddress(), std::string("nowhere"), std::string()}) {
        ASSERT_TRUE(Until([&] { return client->IsReadyToConnect(); }));
        ends.clear();
        client->Connect(address, NetCommType::WiFi);
        EXPECT_TRUE(Until([&] { return !ends.empty(); }, 12));
        EXPECT_EQ(ends, "ConnectionLost ") << address;
    }
    TakeErrors();
}

// Any complaint fails the test.
TEST_F(ClientTest, TurnsBackWhileItJoins)
{
    ASSERT_TRUE(client->Connect(OtherAddress(), NetCommType::WiFi));
    client->Disconnect();
    EXPECT_TRUE(Until([&] { return client->IsReadyToConnect(); }));
    EXPECT_EQ(ends, "UserInitiated ");
    for (bool isFull : {false, true}) {
        Connect(State::Negotiating);
        client->Disconnect();
        if (isFull)
            Say(NetMessageType::RejectConnection, self, NetRejectConnectionReason::ServerFull);
        else
            Say(NetMessageType::AcceptConnection, self);
        EXPECT_TRUE(Until([&] { return client->IsReadyToConnect(); }));
        EXPECT_EQ(ends, "UserInitiated ");
    }
}

TEST_F(ClientTest, BagsOfSpeechSpeakWhenTheyLike)
{
    Connect(State::Ready);
    // As content has them: never active.
    auto& bag = Object::Create("SpeechBored", nullptr, false).AddComponent<SpeechBag>();
    bag.speechLines = {"SPEECH_BORED_1"};
    auto spoken = [&](float seconds) {
        heard.clear();
        Until([] { return false; }, seconds);
        return std::count_if(heard.begin(), heard.end(),
                             [](auto& message) { return message.type == NetMessageType::SendSpeech; });
    };
    bag.Speak(5);
    EXPECT_EQ(spoken(0.2f), 1);
    EXPECT_EQ(heard.back().args[1], NetValue(5));
    bag.chanceToSpeak = -1;
    bag.Speak(0);
    EXPECT_EQ(spoken(0.2f), 0);
    bag.chanceToSpeak = 1;
    bag.repeat = true;
    bag.minDelayTime = 1;
    bag.maxDelayTime = 1.1f;
    bag.Speak(0);
    EXPECT_TRUE(bag.IsSpeaking());
    EXPECT_EQ(spoken(0.9f), 0);
    EXPECT_EQ(spoken(3), 3);
    bag.CancelSpeak();
    EXPECT_EQ(spoken(2), 0);
}

} // namespace
