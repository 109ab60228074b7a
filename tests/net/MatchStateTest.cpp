#include "engine/system/Lists.h"
#include "engine/system/Random.h"
#include "net/PlayerColour.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"
#include "tests/net/MatchGame.h"
#include "ui/missions/Mission_Multiplayer.h"

using namespace vantrel;

namespace {

using ConnectionState = BlackboardPlayer::ConnectionState;

// The host's state alone, without a network.
class MatchStateTest : public MatchTest {
protected:
    void Join(std::initializer_list<int> uids)
    {
        for (int uid : uids) {
            EXPECT_TRUE(Host().AddPlayer(uid));
            Host().SetPlayerConnectionState(uid, ConnectionState::Connected);
        }
    }
    // What all devices see of it.
    void Copy()
    {
        ByteWriter writer;
        Host().Serialise(writer);
        Mirror().Deserialise(writer.Bytes());
    }
    std::string Uids(const Blackboard& match)
    {
        std::string uids;
        for (const auto& player : match.Players())
            uids += Concat(player->uid, " ");
        return uids;
    }
    std::string Points()
    {
        std::string points;
        for (const auto& player : Host().Players())
            points += Concat(player->gamePoints, player->isWinner ? "! " : " ");
        return points;
    }
};

TEST_F(MatchStateTest, IsTheSameOnEveryDevice)
{
    ByteWriter empty;
    Host().Serialise(empty);
    EXPECT_EQ(empty.Bytes().size(), 33u);

    Join({11, 12, 13});
    Host().PrepareForNewGame(mission->Name(), *mission);
    Host().SetPlayerDisplayName(12, "Mira");
    Host().SetChallenge("Flips", 30, true, false);
    Host().SetIsPaused(true, 12, NetPauseReason::UserInput);
    Host().HandleSpeech(11, 12, "HI", "Mira");
    Copy();
    EXPECT_EQ(Uids(Mirror()), "11 12 13 ");
    EXPECT_EQ(Mirror().MissionName(), "Race");
    EXPECT_EQ(Mirror().GetPausePlayerName(), "Mira");
    EXPECT_TRUE(Mirror().ChallengeFailOnComplete());
    EXPECT_NEAR(Mirror().ChallengeEndTime(), Host().GetCurrentGameTime() + 30, 0.001);
    auto speech = Mirror().FindPlayerByUID(12)->messages.at(0);
    EXPECT_EQ(speech->dataString + speech->extraDataString, "HIMira");
    EXPECT_EQ(speech->dataInt, 11);

    // A player who comes back stands last, and a message that stays is the same as before.
    speech->isRead = true;
    Host().SetPlayerConnectionState(11, ConnectionState::ManualQuit);
    Host().RemovePlayer(11);
    Copy();
    Join({11});
    Copy();
    EXPECT_EQ(Uids(Mirror()), "12 13 11 ");
    EXPECT_EQ(Mirror().FindPlayerByUID(12)->messages.at(0), speech);
    Host().RemovePlayerMessage(12, speech->Id());
    Copy();
    EXPECT_TRUE(Mirror().FindPlayerByUID(12)->messages.empty());
    // Nobody's pause reaches into the next game.
    Host().PrepareForNewGame(mission->Name(), *mission);
    EXPECT_FALSE(Host().IsPaused());

    // However garbled a snapshot is, a device takes over no more players than a match has.
    ByteWriter writer;
    Host().Serialise(writer);
    for (int i = 0; i < 3000; i++) {
        NetBytes snapshot = writer.Bytes();
        for (int faults = Random::Range(1, 9); faults > 0; faults--)
            snapshot[size_t(Random::Range(0, int(snapshot.size())))] = uint8_t(Random::Range(0, 256));
        snapshot.resize(size_t(Random::Range(0, int(snapshot.size()) + 1)));
        try {
            Mirror().Deserialise(snapshot);
            ASSERT_LE(Mirror().Players().size(), 4u);
        } catch (const std::runtime_error&) {
            ASSERT_LE(Mirror().Players().size(), 8u);
        }
    }
    // Points that a host makes up don't run over when they are added.
    Player(12).gamePoints = Player(12).challengePoints = INT_MAX;
    Copy();
    EXPECT_EQ(Mirror().Players().size(), 3u);
    const BlackboardPlayer& copy = *Mirror().FindPlayerByUID(12);
    EXPECT_GT(copy.gamePoints + copy.challengePoints, 0);
}

TEST_F(MatchStateTest, EachKeepsHisColourOnAllDevices)
{
    Join({11, 12, 13, 14});
    Copy();
    // Player 15 takes the free place on the host, and stands last on all other devices.
    Host().RemovePlayer(12);
    Join({15});
    Host().SetScreenState(BlackboardScreenState::Loading);
    Copy();
    ASSERT_NE(Uids(Host()), Uids(Mirror()));
    auto coloursOn = [](const Blackboard& device) {
        std::vector<Color> colours;
        for (int uid : {13, 14, 15})
            colours.push_back(PlayerColour(device, uid));
        return colours;
    };
    std::vector<Color> colours = coloursOn(Host());
    EXPECT_EQ(coloursOn(Mirror()), colours);

    Host().SetScreenState(BlackboardScreenState::Game);
    Host().SetPlayerConnectionState(11, ConnectionState::ManualQuit);
    Host().RemovePlayer(11);
    Copy();
    ASSERT_EQ(Mirror().Players().size(), 3u);
    EXPECT_EQ(coloursOn(Mirror()), colours);
    // A newcomer gets the colour of the one who has left.
    Join({10});
    EXPECT_EQ(coloursOn(Host()), colours);
    EXPECT_FALSE(Contains(colours, PlayerColour(Host(), 10)));
}

TEST_F(MatchStateTest, ALatecomerSeesTheColoursThatAllOthersSee)
{
    Join({13, 12});
    Host().SetScreenState(BlackboardScreenState::Loading);
    auto colours = [this] {
        Copy();
        std::vector<Color> colours;
        for (int uid : {11, 12, 13})
            colours.push_back(PlayerColour(Mirror(), uid));
        return colours;
    };
    colours();
    Host().SetScreenState(BlackboardScreenState::Game);
    Join({11});
    std::vector<Color> seen = colours();
    // A match that this device hasn't seen loading: the colours that it gave in the one before don't count.
    RunFrames(10);
    Host().PrepareForNewGame(mission->Name(), *mission);
    EXPECT_EQ(colours(), seen);
}

TEST_F(MatchStateTest, HasRoomForFour)
{
    Join({1, 2, 3, 4});
    EXPECT_FALSE(Host().HasFreePlayerSlot());
    EXPECT_FALSE(Host().AddPlayer(5));
    Host().AddPoints(2, 1);
    Host().PrepareForNewGame(mission->Name(), *mission);
    Host().AddPoints(2, 3);
    Host().SetPlayerDead(2);
    Host().RemovePlayer(2);
    EXPECT_EQ(Host().GetPlayerConnectionState(2), ConnectionState::Lost);
    // A player who comes back has what he had; his mailbox didn't grow for ever meanwhile.
    for (int i = 0; i < 1000; i++)
        Host().HandleSpeech(1, 0, "HI", "");
    EXPECT_LE(int(Player(2).messages.size()), BlackboardPlayer::MostMessages);
    Join({2});
    EXPECT_EQ(Player(2).gamePoints, 6);
    EXPECT_TRUE(Player(2).isDead);
    EXPECT_EQ(Player(2).messages.size(), 1u);
    // A stranger gets the place of one who has left by himself before that of one who may come back.
    Host().RemovePlayer(2);
    Host().SetPlayerConnectionState(3, ConnectionState::ManualQuit);
    Join({5});
    EXPECT_EQ(Uids(Host()), "1 2 5 4 ");
    EXPECT_EQ(Player(5).gamePoints, 3);
    Join({6});
    EXPECT_EQ(Uids(Host()), "1 6 5 4 ");
}

TEST_F(MatchStateTest, PointsDecideWhoHasWon)
{
    Join({1, 2});
    Host().AddPoints(1, 5);
    EXPECT_EQ(Points(), "0 0 ");
    Host().PrepareForNewGame(mission->Name(), *mission);
    Host().AddPoints(1, 2'000'000'000);
    EXPECT_EQ(Points(), "10! 3 ");
    Host().AddPoints(2, 7);
    EXPECT_EQ(Points(), "10! 3 ");
    Host().PrepareForNewGame(mission->Name(), *mission);
    Host().AddPoints(1, -2'147'483'647);
    EXPECT_EQ(Points(), "0 3 ");
}

TEST_F(MatchStateTest, ChallengesGiveAndTakePoints)
{
    struct {
        bool failOnComplete;
        std::vector<int> done;
        bool isResolved;
        const char* points;
    } cases[] = {
        {false, {2}, false, "3 4 3 "},
        // The only one who hasn't done the flips loses a point.
        {false, {3, 1}, true, "3 2 4 "},
        {false, {}, false, "3 3 3 "},
        {true, {2}, false, "4 3 4 "},
        {true, {1, 2, 3}, true, "3 3 3 "},
    };
    Join({1, 2, 3});
    for (auto& [failOnComplete, done, isResolved, points] : cases) {
        Host().PrepareForNewGame(mission->Name(), *mission);
        Host().SetChallenge("Flips", 30, failOnComplete, false);
        for (int uid : done) {
            Host().SetPlayerChallengeComplete(uid, "Spins");
            Host().SetPlayerChallengeComplete(uid, "Flips");
            Host().SetPlayerChallengeComplete(uid, "Flips");
        }
        EXPECT_EQ(Host().IsChallengeResolved(), isResolved) << points;
        Host().CalculateChallengeResults();
        Host().AddChallengePointsAndReset();
        EXPECT_EQ(Points(), points);
        EXPECT_FALSE(Host().HasChallenge());
    }
    // Time ends every challenge. After the last one the leader has won, even if nobody has done it.
    Host().AddPoints(2, 2);
    Host().AddPoints(3, 2);
    Host().SetChallenge("Last", 0.5f, false, true);
    RunFrames(31);
    EXPECT_TRUE(Host().IsChallengeResolved());
    Host().CalculateChallengeResults();
    Host().AddChallengePointsAndReset();
    EXPECT_EQ(Points(), "3 5! 5! ");
    Host().CalculateGamePlacements();
    EXPECT_EQ(Player(1).gamePlacement, 3);
    EXPECT_EQ(Player(2).gamePlacement + Player(3).gamePlacement, 2);
}

TEST_F(MatchStateTest, TheRideDecidesNotTheLine)
{
    auto& host = Host();
    Join({1, 2, 3});
    host.PrepareForNewGame(mission->Name(), *mission);
    host.SetScreenState(BlackboardScreenState::Game);
    // The first stays the first, and a failure stays a failure, however often their lines end.
    for (bool failOnComplete : {false, true}) {
        host.SetChallenge("Flips", 30, failOnComplete, false);
        host.SetPlayerChallengeComplete(1, "Flips");
        host.RemovePlayer(1);
        EXPECT_FALSE(host.IsChallengeResolved());
        Join({1});
        host.SetPlayerChallengeComplete(2, "Flips");
        host.CalculateChallengeResults();
        host.AddChallengePointsAndReset();
        EXPECT_EQ(Points(), failOnComplete ? "4 3 3 " : "4 3 2 ");
    }
    // The last one alive may come back when his line ends: until then the match isn't over, and somebody else leads.
    host.SetPlayerDead(2);
    host.SetPlayerDead(3);
    host.RemovePlayer(1);
    EXPECT_FALSE(host.AreAllPlayersDead());
    EXPECT_NE(host.GetLeaderUID(BlackboardPlayer::INVALID_UID), 1);
    Join({1});
    // A winner who goes home has won. His place stays his until the lobby.
    host.AddPoints(1, 10);
    host.SetPlayerConnectionState(1, ConnectionState::ManualQuit);
    host.RemovePlayer(1);
    EXPECT_TRUE(host.IsAnyPlayerWinner());
    Join({4});
    EXPECT_FALSE(host.AddPlayer(5));
    host.CalculateGamePlacements();
    EXPECT_EQ(Player(1).gamePlacement, 1);
    EXPECT_EQ(Player(2).gamePlacement, 2);
    host.RemoveDisconnectedPlayers();
    host.SetScreenState(BlackboardScreenState::Lobby);
    EXPECT_EQ(Uids(host), "2 3 4 ");

    // The last one left has won, though not before the others could have come back.
    host.PrepareForNewGame(mission->Name(), *mission);
    host.AddPoints(3, 5);
    host.SetPlayerConnectionState(4, ConnectionState::ManualQuit);
    host.RemovePlayer(4);
    host.RemovePlayer(3);
    RunFrames(29 * 60);
    EXPECT_FALSE(host.IsDeserted());
    RunFrames(2 * 60);
    EXPECT_TRUE(host.IsDeserted());
    host.DecideByPoints();
    host.CalculateGamePlacements();
    EXPECT_EQ(Points(), "3! 8 ");
    EXPECT_EQ(Player(2).gamePlacement, 1);
}

TEST_F(MatchStateTest, PowerupsReachTheirTargets)
{
    auto& powerup = Object::Create("Slap", nullptr, false).AddComponent<Powerup>();
    Object::Create("Powerups").AddComponent<PowerupManager>().SetPowerupList({&powerup});
    Join({1, 2, 3});
    Host().PrepareForNewGame(mission->Name(), *mission);
    Host().AddPoints(3, 2);
    struct {
        PowerupTarget target;
        int chosen;
        const char* hit;
    } cases[] = {
        {PowerupTarget::Myself, 2, "1 "}, {PowerupTarget::AllOthers, 0, "2 3 "}, {PowerupTarget::SingleOther, 2, "2 "},
        {PowerupTarget::Leader, 0, "3 "}, {PowerupTarget::All, 0, "1 2 3 "},
    };
    for (auto& [target, chosen, hit] : cases) {
        powerup.target = target;
        Host().GivePowerupToPlayer(1, "Slap");
        Host().ApplyPlayerPowerup(1, chosen);
        std::string got;
        for (const auto& player : Host().Players()) {
            for (const auto& message : player->messages)
                if (message->type == BlackboardMessageType::ApplyPowerup && message->dataInt == 1)
                    got += Concat(player->uid, " ");
            player->messages.clear();
        }
        EXPECT_EQ(got, hit);
        EXPECT_EQ(Player(1).powerupName, "");
    }
    // Of two leaders it hits the one at whom its user has seen it fly.
    Host().AddPoints(2, 2);
    powerup.target = PowerupTarget::Leader;
    for (int seen : {2, 3, 3, 2, 2, 3, 2, 3}) {
        Host().GivePowerupToPlayer(1, "Slap");
        Host().ApplyPlayerPowerup(1, seen);
        EXPECT_EQ(Player(seen).messages.size(), 1u);
        Player(seen).messages.clear();
    }
    // Nobody gets a powerup that the game doesn't know.
    Host().GivePowerupToPlayer(2, "Nonsense");
    Host().ApplyPlayerPowerup(2, 0);
    EXPECT_EQ(Player(2).powerupName, "");
}

} // namespace
