// Challenges that follow a whole ride: from mount to mount, from line to line, over hurdles.
#include "missions/Mission.h"
#include "player/Follower.h"
#include "player/Player_Mounted.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/InteractionTrigger.h"
#include "scoring/challenges/LineChallenges.h"
#include "scoring/challenges/MountChallenges.h"
#include "threats/obstacles/Hurdle.h"
#include "world/life/ReactiveProps.h"

#include "tests/scoring/ChallengeGame.h"

using namespace vantrel;

namespace {

using RideChallengesTest = ChallengeGame;

// Steps past the time for which a touched ground still counts.
constexpr int UntilOffTheGround = 10;

TEST_F(RideChallengesTest, MountsCountUntilHeStandsOnTheGroundOnFoot)
{
    auto& ground = Line({{-20, 0}, {20, 0}});
    Player& hero = Spawn(Hero());
    Player& goat = Hero<Player_Mounted>("goat");
    Player& sled = Hero<Player_Mounted>("sled");
    auto mount = [](Player& from, Player& to) { Player::Mounted.Raise(from, to, nullptr, false); };
    RunSteps(UntilOffTheGround);

    auto& chain = Begin<Challenge_Mount>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.mountRequirements.chain = true;
    });
    auto& started = Begin<Challenge_Mount>(
        [](auto& goal) {
            goal.countRequirements.count = 9;
            goal.mountRequirements.countSpawnMount = false;
        },
        "OnTheWay");
    auto& flying = Begin<Challenge_Mount>(
        [](auto& goal) {
            goal.countRequirements.count = 9;
            goal.mountRequirements.airOnly = true;
        },
        "Flying");
    auto& transfers = Begin<Challenge_Transfer>(
        [](auto& goal) {
            goal.countRequirements.count = 3;
            goal.transferRequirements.playerCategories = {"", "", ""};
            goal.transferRequirements.airOnly = true;
        },
        "Transfers");
    Mission::PlayerSpawned.Raise(goat);
    mount(goat, sled);
    EXPECT_EQ(chain.Count(), 2);
    EXPECT_EQ(started.Count(), 0) << "before the first metre";
    EXPECT_EQ(flying.Count(), 1);
    EXPECT_EQ(transfers.Count(), 2);
    Player::Landed.Raise(sled);
    EXPECT_EQ(chain.Count(), 2) << "he still sits";
    Player::Dismounted.Raise(sled, hero);
    Player::Landed.Raise(hero);
    EXPECT_EQ(chain.Count(), 0);
    EXPECT_EQ(chain.BestCount(), 2);

    // How he came is asked of the body that he has left, whether it is still there or not.
    StandOnGround(hero, ground);
    hero.GetActor().Burn();
    hero.GetObject().SetActive(false);
    auto& burning = Begin<Challenge_Mount>([](auto& goal) { goal.mountRequirements.playerBurning = true; }, "Burning");
    mount(hero, goat);
    EXPECT_EQ(flying.Count(), 1);
    EXPECT_EQ(transfers.Count(), 0);
    EXPECT_TRUE(burning.IsComplete());
}

TEST_F(RideChallengesTest, TransfersFollowTheirOrder)
{
    Player& hero = Hero();
    Player& goat = Hero<Player_Mounted>("goat");
    Player& sled = Hero<Player_Mounted>("sled");
    Player& eagle = Hero<Player_Mounted>("eagle");
    auto mount = [&](Player& to, bool wasDamageDone = false) {
        Player::Mounted.Raise(hero, to, nullptr, wasDamageDone);
    };
    auto& transfer = Begin<Challenge_Transfer>([](auto& goal) {
        goal.countRequirements.count = 4;
        // One category too few, which the content check would report.
        goal.transferRequirements.playerCategories = {"goat", "", "eagle"};
    });
    EXPECT_NE(transfer.FindFault(), "");
    mount(goat);
    mount(sled);
    mount(goat);
    EXPECT_EQ(transfer.Count(), 0) << "the wrong one begins no new row";
    mount(goat);
    mount(sled, true);
    EXPECT_EQ(transfer.Count(), 0);
    mount(goat);
    mount(sled);
    mount(eagle);
    EXPECT_EQ(transfer.Count(), 3);
    mount(goat);
    EXPECT_FALSE(transfer.IsComplete());
    mount(goat);
    Player::Dismounted.Raise(goat, hero);
    EXPECT_EQ(transfer.Count(), 1) << "in the air nothing is lost";
    Player::Landed.Raise(hero);
    EXPECT_EQ(transfer.Count(), 0);
}

TEST_F(RideChallengesTest, RidersCountOneByOneOrAllTogether)
{
    auto& each = Begin<Challenge_Taxi>([](auto& goal) {
        goal.countRequirements.count = 4;
        goal.taxiRequirements.playerCategory = "sled";
        goal.taxiRequirements.attachmentCategories = {"penguin"};
        goal.taxiRequirements.attachmentMode = Challenge_Taxi::AttachmentMode::CountEachAttachment;
    });
    auto& together = Begin<Challenge_Taxi>(
        [](auto& goal) {
            goal.taxiRequirements.attachmentCategories = {"penguin", "yeti"};
            goal.taxiRequirements.allTogetherCount = 4;
        },
        "Together");
    auto& everyone =
        Begin<Challenge_EveryMount>([](auto& goal) { goal.everyMountRequirements.playerCategory = "sled"; });
    auto& pickups = Begin<Challenge_Mount>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.mountRequirements.mode = Challenge_Mount::Mode::Attach;
        goal.mountRequirements.playerCategory = "penguin";
    });
    int told = 0;
    for (Challenge* goal : {static_cast<Challenge*>(&together), static_cast<Challenge*>(&everyone)})
        goal->OnChallengeIncrement.Add([&](Challenge&) { told++; });

    Player& sled = Spawn(Hero<Player_Mounted>("sled"));
    for (const char* rider : {"penguin", "penguin", "eagle"})
        Carry(sled, Rider(rider));
    EXPECT_EQ(each.Count(), 2);
    EXPECT_EQ(pickups.Count(), 2);
    EXPECT_EQ(told, 4) << "the first of each kind";
    Player::Mounted.Raise(Hero(), sled, nullptr, false);
    EXPECT_TRUE(each.IsComplete()) << "they sit there already";
    EXPECT_FALSE(together.IsComplete());
    EXPECT_FALSE(everyone.IsComplete());
    Carry(sled, Rider("yeti"));
    EXPECT_TRUE(together.IsComplete());
    EXPECT_TRUE(everyone.IsComplete());
}

TEST_F(RideChallengesTest, CompanionsCountByWhoTheyAre)
{
    Player& hero = Hero();
    Player& goat = Hero<Player_Mounted>("goat");
    auto& trigger = Thing<InteractionTrigger>("goat");
    auto& yeti = Thing<InteractionTrigger>("yeti");
    Expect<Challenge_BypassMount>(
        [](auto& goal) {
            goal.bypassMountRequirements = {"hero", "yeti"};
        },
        [&] {
            Player::BypassedMount.Raise(hero, trigger);
            Player::BypassedMount.Raise(goat, yeti);
        },
        [&] { Player::BypassedMount.Raise(hero, yeti); });
    Expect<Challenge_BurnOnBypass>(
        [](auto& goal) {
            goal.burnRequirements = {{}, {"goat"}, "rocket"};
        },
        [&] {
            BurnOnBypass::BurnedOnBypass.Raise(hero, trigger, "campfire");
            BurnOnBypass::BurnedOnBypass.Raise(hero, yeti, "rocket");
        },
        [&] { BurnOnBypass::BurnedOnBypass.Raise(hero, trigger, "rocket"); });
    Expect<Challenge_Detach>([](auto& goal) { goal.detachRequirements.attachmentCategory = "penguin"; },
                             [&] { Player::AttachmentRemoved.Raise(hero, Rider("yeti")); },
                             [&] { Player::AttachmentRemoved.Raise(hero, Rider("penguin")); });
    Line({{-20, 10}, {20, 10}}, "Ceiling");
    Player& inCave = Spawn(Hero(), {0, 0, 0});
    Expect<Challenge_Dismount>(
        [](auto& goal) {
            goal.dismountRequirements = {"goat", Challenge_Dismount::Area::InsideCave};
        },
        [&] {
            Player::Dismounted.Raise(hero, inCave);
            Player::Mounted.Raise(goat, goat, nullptr, false);
            hero.GetTransform().SetPosition({50, 0, 0});
            Player::Dismounted.Raise(goat, hero);
        },
        [&] { Player::Dismounted.Raise(goat, inCave); });

    auto follower = [](const char* category) {
        auto& one = Object::Create(category, nullptr, false).AddComponent<Follower>();
        one.followerCategory = category;
        return Ref<Follower>(&one);
    };
    Player& leader = Hero("reindeer");
    auto lead = [&](Player::FollowerList followers) {
        leader.PopFollowers();
        leader.PushFollowers(followers);
        Player::LeaderFollowed.Raise(leader);
    };
    Expect<Challenge_Follow>(
        [](auto& goal) {
            goal.followRequirements = {"reindeer", {"reindeer", "hero"}};
        },
        [&] {
            lead({follower("hero"), follower("reindeer")});
            lead({follower("reindeer"), follower("hero"), follower("hero")});
        },
        [&] {
            lead({follower("reindeer"), follower("hero")});
        });
}

TEST_F(RideChallengesTest, LinesCountOnceHeHasLeftThem)
{
    Player& player = Spawn(Hero());
    auto line = [&](const char* category) {
        auto& handler = Object::Create(category, nullptr, false).AddComponent<CollisionHandler>();
        handler.category = category;
        return Ref<CollisionHandler>(&handler);
    };
    Ref<CollisionHandler> rail = line("rail"), other = line("rail"), rope = line("rope");
    auto touch = [&](Ref<CollisionHandler> handler, Vec2 normal = {0, 1}) {
        Player::Collided.Raise(player, {.collisionHandler = handler, .normal = normal});
    };
    auto& rides = Begin<Challenge_LineContact>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.lineContactRequirements.lineColliderCategory = "rail";
    });
    auto& row = Begin<Challenge_LineContact>(
        [](auto& goal) {
            goal.countRequirements.count = 9;
            goal.lineContactRequirements.lineColliderCategory = "rail";
            goal.lineContactRequirements.resetOnLand = true;
        },
        "Row");
    touch(nullptr);
    touch(rope);
    touch(rail, {0, -1});
    Player::LeftGround.Raise(player);
    EXPECT_EQ(rides.Count(), 0);
    for (auto& handler : {rail, other}) {
        touch(handler);
        touch(handler);
        Player::LeftGround.Raise(player);
    }
    EXPECT_EQ(rides.Count(), 2);
    EXPECT_EQ(row.Count(), 2);
    touch(rail);
    touch(nullptr);
    EXPECT_EQ(rides.Count(), 3) << "onto the snow";
    EXPECT_EQ(row.Count(), 0);

    auto& breaks = Begin<Challenge_BreakLine>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.breakLineRequirements.lineColliderCategory = "rope";
        goal.breakLineRequirements.chain = true;
    });
    Player::AbortedCollision.Raise(player, *rail);
    Player::AbortedCollision.Raise(player, *rope);
    Player::AbortedCollision.Raise(player, *rope);
    EXPECT_EQ(breaks.Count(), 2);
    touch(nullptr);
    EXPECT_EQ(breaks.Count(), 0);

    auto& ground = Line({{0, 0}, {1, 0}});
    ground.material = &Content::MakeAsset<PhysicsMaterial2D>();
    Expect<Challenge_TouchCollision>([&](auto& goal) { goal.physicsMaterial = smooth; },
                                     [&] { Player::Collided.Raise(player, {.collider = &ground}); },
                                     [&] {
                                         Player::Collided.Raise(player, {.collider = &Line({{0, 0}, {1, 0}})});
                                     });
}

class HurdlesTest : public ChallengeGame {
protected:
    // Upright lines at x 10 and, if there are two, 20.
    static Hurdle& Fence(bool useLine2)
    {
        auto& fence = Thing<Hurdle>("fence");
        fence.useLine2 = useLine2;
        fence.GetTransform().SetPosition({10, -5, 0});
        fence.GetObject().SetActive(true);
        return fence;
    }
    static void Fly(std::vector<float> places)
    {
        for (float x : places) {
            Player::Instance()->GetTransform().SetPosition({x, 0, 0});
            RunSteps(1);
        }
    }
    void Launch()
    {
        Spawn(Hero(), {0, 0, 0});
        RunSteps(10);
    }
};

TEST_F(HurdlesTest, CountWhenHeHasFlownOverAllOfThem)
{
    Fence(true);
    Launch();
    auto& hurdles = Begin<Challenge_Hurdle>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.hurdleRequirements.hurdleCategory = "fence";
    });
    Fly({25, 5, 15});
    Player::Landed.Raise(*Player::Instance());
    Fly({25});
    EXPECT_EQ(hurdles.Count(), 0) << "backwards, or with a landing in between";
    Fly({5, 15, 25});
    EXPECT_EQ(hurdles.Count(), 1);
    Fence(false);
    Fly({5, 15});
    EXPECT_EQ(hurdles.Count(), 2) << "a single line is all there is";
}

TEST_F(HurdlesTest, WantATrickOfTheirOwn)
{
    Fence(true);
    Launch();
    auto& hurdles = Begin<Challenge_Hurdle>([](auto& goal) {
        goal.countRequirements.count = 3;
        goal.hurdleRequirements.performTrick = true;
    });
    Player& player = *Player::Instance();
    player.tricks.resize(1);
    player.tricks[0].duration = 100;
    Fly({5, 15});
    Player::TrickFinished.Raise(player, player.tricks[0], true);
    Fly({25});
    EXPECT_EQ(hurdles.Count(), 1);
    Fly({5, 15, 25});
    EXPECT_EQ(hurdles.Count(), 1) << "the trick belonged to the jump before";

    // More hurdles than are wanted, all waiting for the same trick.
    for (int i = 0; i < 3; i++)
        Fence(true);
    player.StartTrick(Player::TrickDirection::Left);
    Fly({5, 15, 25});
    EXPECT_EQ(hurdles.Count(), 1);
    player.StopTrick(true);
    EXPECT_TRUE(hurdles.IsComplete());
    EXPECT_EQ(hurdles.Count(), 3);
}

} // namespace
