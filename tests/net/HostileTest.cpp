// Somebody who wants to break the match. tools/hostile sends a million messages instead of the few of every day.
#include "engine/system/Files.h"
#include "tests/net/MatchGame.h"
#include "tests/net/WirePeer.h"
#include "ui/missions/Mission_Multiplayer.h"

#include <cstdlib>
#include <memory>
#include <random>

using namespace vantrel;

namespace {

constexpr int Victim = 2'000'000, Enemy = 3'000'000;

class Hostility {
public:
    explicit Hostility(uint32_t seed) : m_chance(seed) {}

    // One message more, of whatever kind.
    void Strike(WirePeer& peer)
    {
        switch (Below(10)) {
        case 0: return peer.SendPacket(250, Noise(Below(80)));
        case 1: return peer.SendPacket(int(Below(256)), Noise(Below(30)));
        case 2: return peer.SendPacket(250, Cut(Honest(Victim)));
        case 3: return peer.SendPacket(250, Garbled(Honest(Enemy)));
        case 4: return peer.SendPacket(250, Huge());
        case 5: return peer.SendPacket(250, Honest(Enemy));
        default: return peer.SendPacket(250, Honest(Below(2) ? Victim : NetManager::LocalPlayerUID()));
        }
    }
    // A packet of an impossible length, after which any sensible host hangs up.
    void BreakLine(WirePeer& peer)
    {
        static const char* const lengths[] = {"\0\0\0\0", "\xff\xff\xff\xff", "\0\0\0\x80", "\x01\0\x10\0"};
        peer.SendBytes(std::string(lengths[Below(4)], 4) + Noise(Below(50)));
    }
    uint32_t Below(uint32_t limit) { return uint32_t(m_chance() % limit); }

private:
    std::string Noise(size_t count)
    {
        std::string noise;
        while (noise.size() < count)
            noise += char(m_chance());
        return noise;
    }
    // What an honest device could say of this player.
    std::string Honest(int uid)
    {
        static constexpr int types[] = {101, 110, 111, 112, 113, 119, 120, 121, 122, 123,
                                        130, 131, 140, 141, 150, 160, 170, 180, 190, 100};
        // Every third message is talk, which the host has to keep for the others.
        int type = Below(3) == 0 ? 160 : types[Below(std::size(types))];
        Wire args;
        int count = 2;
        switch (type) {
        case 100: args.ByteArg(10).TextArg("").IntArg(uid).TextArg("{}"), count = 4; break;
        case 101:
        case 121:
        case 122:
        case 150: args.IntArg(uid), count = 1; break;
        case 113: args.IntArg(uid).ByteArg(int(Below(256))); break;
        case 131: args.IntArg(uid).IntArg(Below(50) ? int(Below(3)) - 1 : int(m_chance())); break;
        case 141:
        case 170: args.IntArg(uid).IntArg(m_chance()); break;
        case 160: args.IntArg(uid).IntArg(0).TextArg("MP_TITLE").TextArg(Noise(40)), count = 4; break;
        case 180: args.BoolArg(Below(2)).IntArg(uid).ByteArg(2), count = 3; break;
        case 190: args.IntArg(uid).Byte(6).Int(m_chance()); break;
        default: args.IntArg(uid).TextArg(Below(2) ? "Race" : Noise(Below(60)));
        }
        return Wire().Byte(type).Byte(count).bytes + args.bytes;
    }
    std::string Cut(const std::string& body) { return body.substr(0, Below(uint32_t(body.size()))); }
    std::string Garbled(std::string body)
    {
        for (uint32_t i = Below(4) + 1; i > 0; i--)
            body[Below(uint32_t(body.size()))] = char(m_chance());
        return body;
    }
    // Lengths and counts that would fill any memory.
    std::string Huge()
    {
        Wire message;
        message.Byte(110).Byte(Below(2) ? 2 : 255);
        if (Below(2))
            message.Int(0x7fffffff);
        return message.IntArg(Enemy).Byte(Below(2) ? 7 : 102).bytes + "\xff\xff\xff\xff\x07" + Noise(20);
    }

    std::mt19937 m_chance;
};

size_t MemoryInUse() // In pages.
{
    std::string all = Files::Read("/proc/self/statm").value_or("0 0");
    return size_t(std::atoll(all.c_str() + all.find(' ')));
}

TEST_F(MatchTest, EnemiesBreakNothing)
{
    const char* given = std::getenv("VANTREL_HOSTILE");
    const char* givenSeed = std::getenv("VANTREL_SEED");
    int left = given ? std::atoi(given) : 4000;
    Hostility hostility(givenSeed ? uint32_t(std::atoi(givenSeed)) : 7);
    BeginHosting();
    Host().PrepareForNewGame(mission->Name(), *mission);
    WirePeer victim(OwnAddress());
    victim.Join(Victim, "Mira");
    ASSERT_TRUE(Until([&] { return server->IsPlayerConnected(Victim); }));
    int self = NetManager::LocalPlayerUID();

    std::unique_ptr<WirePeer> enemy;
    size_t memory = 0, mostSnapshot = 0;
    int lines = 0, framesInside = 0;
    for (int sent = 0; sent < left;) {
        if (!enemy || enemy->IsClosed()) {
            enemy = std::make_unique<WirePeer>(OwnAddress());
            lines++;
            // Some never say who they are.
            if (hostility.Below(4) > 0)
                enemy->Join(Enemy, "Otto");
        }
        for (int i = 0; i < 10 && sent < left; i++, sent++)
            hostility.Strike(*enemy);
        if (hostility.Below(10) == 0)
            hostility.BreakLine(*enemy);
        enemy->Receive();
        for (const WirePeer::Packet& packet : victim.Receive())
            mostSnapshot = std::max(mostSnapshot, packet.body.size());
        // The victim has to be heard now and then, or he would be taken for dead.
        victim.SendPacket(5, "");
        RunFrames();
        TakeErrors();
        framesInside += server->IsPlayerConnected(Enemy);
        if (!memory && sent > 2000)
            memory = MemoryInUse();

        ASSERT_EQ(Player(Victim).gamePoints, 3);
        ASSERT_EQ(Player(self).gamePoints, 3);
        ASSERT_FALSE(Player(Victim).isDead || Player(self).isDead);
        ASSERT_TRUE(server->IsPlayerConnected(Victim) && server->IsPlayerConnected(self));
        ASSERT_LE(Host().Players().size(), 4u);
        // The enemy may claim points for himself, and so win. After that nobody's points would count.
        if (Host().IsAnyPlayerWinner())
            Host().PrepareForNewGame(mission->Name(), *mission);
    }
    // The enemy did get in, or all of this would show little.
    EXPECT_GT(framesInside, left / 100);
    EXPECT_LT(mostSnapshot, 40'000u);
    size_t grown = MemoryInUse() - std::min(MemoryInUse(), memory);
    EXPECT_LT(grown, 16'000u) << "pages";
    // The match goes on for those who play.
    Host().PrepareForNewGame(mission->Name(), *mission);
    victim.Say(131, 2, Wire().IntArg(Victim).IntArg(2));
    EXPECT_TRUE(Until([&] { return Player(Victim).gamePoints == 5; }));
    if (given)
        std::printf("%d messages by %d lines, %d frames inside; largest packet %zu bytes; memory grew by %zu pages\n",
                    left, lines, framesInside, mostSnapshot, grown);
    TakeErrors();
}

} // namespace
