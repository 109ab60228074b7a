#include "engine/system/Text.h"
#include "net/NetMessage.h"
#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class MessagesTest : public TestGame {
protected:
    MessagesTest() { router.Add<&MessagesTest::Msg_SetMission>(*this, NetMessageType::SetMission, "Msg_SetMission"); }

    void Msg_SetMission(int uid, std::string mission) { heard += engine::Concat(uid, mission, " "); }

    NetMsgRouter router;
    std::string heard;
};

TEST_F(MessagesTest, TravelAsAgreed)
{
    struct {
        NetMessage message;
        NetBytes bytes;
    } cases[] = {
        {{NetMessageType::ServerQuitting, {}}, {202, 0}},
        {{NetMessageType::IsPaused, MakeNetArgs(true, 0x01020304, NetPauseReason::UserInput)},
         {180, 3, 1, 1, 4, 4, 3, 2, 1, 2, 2}},
        {{NetMessageType::PingRequest, MakeNetArgs(1.5f)}, {220, 1, 6, 0, 0, 0xc0, 0x3f}},
        {{NetMessageType::SendSpeech, MakeNetArgs(-1, 0, "\xc3\xa4", std::monostate())},
         {160, 4, 4, 255, 255, 255, 255, 4, 0, 0, 0, 0, 7, 2, 0xc3, 0xa4, 0}},
    };
    for (auto& [message, bytes] : cases) {
        EXPECT_EQ(message.Write(), bytes) << NameOf(message.type);
        EXPECT_EQ(NetMessage::Read(bytes).args, message.args) << NameOf(message.type);
    }
    // Greater lengths take more bytes.
    NetBytes update = NetMessage{NetMessageType::BlackboardUpdate, MakeNetArgs(NetBytes(300))}.Write();
    EXPECT_EQ(NetBytes(update.begin(), update.begin() + 8), (NetBytes{210, 1, 102, 255, 44, 1, 0, 0}));
    NetBytes name = NetMessage{NetMessageType::SetMission, MakeNetArgs(std::string(300, 'a'))}.Write();
    EXPECT_EQ(NetBytes(name.begin(), name.begin() + 5), (NetBytes{119, 1, 7, 0xac, 2}));
}

TEST_F(MessagesTest, ReachNobodyWhenTheyAreWrong)
{
    struct {
        NetBytes body;
        const char* error;
    } cases[] = {
        {{}, "end too early"},
        {{119, 2, 4, 1, 0, 0}, "end too early"},
        {{119, 2, 4, 1, 0, 0, 0, 7, 200, 1, 'a'}, "end too early"},
        {{119, 2, 4, 1, 0, 0, 0, 7, 255, 255, 255, 255, 15}, "too long"},
        {{119, 255, 255, 255, 255, 127}, "longer than what holds it"},
        {{119, 255, 255, 255, 255, 255}, "longer than what holds it"},
        {{119, 1, 102, 255, 0, 0, 0, 64, 1}, "longer than what holds it"},
        {{119, 1, 3, 0, 0}, "unknown kind 3"},
        {{119, 1, 4, 1, 0, 0, 0}, "wrong number"},
        {{210, 0}, "No handler method for message type: BlackboardUpdate"},
        {{7, 0}, "No handler method for message type: 7"},
        // An int where a text belongs is only worth a warning.
        {{119, 2, 4, 1, 0, 0, 0, 4, 1, 0, 0, 0}, ""},
    };
    for (auto& [body, error] : cases) {
        EXPECT_FALSE(NetUtils::RouteRawPacket(router, body));
        EXPECT_NE(TakeErrors().find(error), std::string::npos) << error;
    }
    EXPECT_EQ(heard, "");
    // An absent text is empty, and what follows the last argument is nobody's business.
    EXPECT_TRUE(NetUtils::RouteRawPacket(router, {119, 2, 4, 1, 0, 0, 0, 0, 99, 99}));
    EXPECT_EQ(heard, "1 ");
}

} // namespace
