// What the hero does, the points that it brings, and the combo that they build up.
#include "scoring/stunts/Stunts.h"
#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Preferences.h"
#include "player/Follower.h"
#include "player/PlayerManager.h"
#include "player/Player_Frozen.h"
#include "player/Player_Mounted.h"
#include "player/Player_Snowball.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "presentation/models/ModelRenderer.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/EventStunts.h"
#include "threats/Threat.h"
#include "threats/obstacles/DoorTrigger.h"
#include "threats/obstacles/EffectTrigger.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/TrickShotManager.h"
#include "world/Location.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

class NearThreat : public Threat {
    COMPONENT(NearThreat, Threat)
public:
    bool Contains(Vec3) const override { return false; }
    float GetDistanceToPoint(Vec3) const override { return distance; }
    float distance = 100;
};

FIELDS(NearThreat)

class StuntsTest : public SlopeGame {
protected:
    StuntsTest()
    {
        Object& object = Object::Create("StuntManager", nullptr, false);
        manager = &object.AddComponent<StuntManager>();
        manager->PointsAdded.Add([this](int points, int combo, const std::string& description, bool ignited) {
            log += Concat(description, " ", points, " x", combo, ignited ? " burning" : "", "\n");
        });
        manager->ComboBroken.Add([this] { log += "broken\n"; });
        manager->SetTemporaryMaxCombo(5);
    }
    template <class Kind>
    static Kind& StuntTemplate()
    {
        return Object::Create("stunt", nullptr, false).AddComponent<Kind>();
    }
    // From here on these stunts count.
    void Begin(std::vector<Ref<Stunt>> stunts = {}, bool withMission = true)
    {
        manager->stunts = std::move(stunts);
        manager->GetObject().SetActive(true);
        // Copies of what isn't active aren't either.
        for (int i = 0; i < manager->GetTransform().ChildCount(); i++)
            manager->GetTransform().Child(i)->GetObject().SetActive(true);
        if (withMission) {
            Object::Create("AssetManager").AddComponent<AssetManager>();
            auto& mission = Object::Create("mission").AddComponent<Mission_Escape>();
            mission.location = {"test/Place"};
            Object& rider = Object::Create("rider", nullptr, false);
            mission.playerReference = &rider.AddComponent<PlayerReference>();
            mission.playerReference->playerPrefab = &rider.AddComponent<Player_Dead>();
            mission.OnInstantiated();
        }
        RunFrames(2);
        log.clear();
    }
    template <class Kind = Player_Skier>
    Kind& Hero(const char* category = "hero")
    {
        auto& actor = Body<Actor_Skier>(category);
        Kind& player = actor.GetObject().template AddComponent<Kind>();
        player.category = category;
        return player;
    }
    static Player& Spawn(Player& prefab, Vec3 position = {0, 50, 0})
    {
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, position, {});
    }
    std::string TakeLog() { return std::exchange(log, {}); }

    StuntManager* manager;
    std::string log;
};

} // namespace

TEST_F(StuntsTest, CombosGrowToTheirLimitAndEndOnce)
{
    Begin({}, false);
    manager->AddScore(10, "early", 1, false);
    EXPECT_EQ(TakeLog(), "") << "outside of missions nothing counts";
    Begin();
    manager->AddScore(10, "plain", 0, false);
    manager->AddScore(10, "first", 1, true);
    manager->AddScore(10, "second", 2, false);
    manager->AddScore(10, "third", 4, false);
    EXPECT_EQ(TakeLog(), "plain 10 x0\nfirst 10 x2 burning\nsecond 10 x4\nthird 10 x5\n");
    manager->SetTemporaryMaxCombo(3);
    manager->AddScore(10, "lowered", 1, false);
    manager->BreakCombo();
    manager->BreakCombo();
    EXPECT_EQ(TakeLog(), "lowered 10 x5\nbroken\n");
    manager->AddScore(10, "again", 1, false);
    Location::Unloaded.Raise();
    EXPECT_EQ(TakeLog(), "again 10 x2\n");
    EXPECT_EQ(manager->Combo(), 0);
}

TEST_F(StuntsTest, AFallEndsTheComboUnlessHeStaysWhatHeWas)
{
    Begin();
    Player& hero = Hero();
    Player& other = Hero("other");
    Player& tumbling = Hero<Player_Tumble>("tumble");
    manager->AddScore(10, "one", 1, false);
    TakeLog();
    // Both bodies have no model, and so the same look: he is still what he was.
    Player::DamageTaken.Raise(hero, other);
    EXPECT_EQ(TakeLog(), "");
    Player::DamageTaken.Raise(hero, tumbling);
    EXPECT_EQ(TakeLog(), "broken\n");
}

TEST_F(StuntsTest, TheHardDifficultyMultipliesTheLimit)
{
    auto& rank = Object::Create("rank").AddComponent<RankManager>();
    EXPECT_EQ(RankManager::CurrentDifficulty(), Difficulty::Hard) << "until the player chooses";
    Begin();
    EXPECT_EQ(manager->MaxCombo(), 5) << "a limit for a while is taken as it is";
    manager->ClearTemporaryMaxCombo();
    EXPECT_EQ(manager->MaxCombo(), 8);
    EXPECT_EQ(manager->MaxComboFillRatio(), 6 / 46.0f);
    rank.SetCurrentDifficulty(Difficulty::Easy);
    EXPECT_EQ(manager->MaxCombo(), 2);
    rank.SetCurrentDifficulty(Difficulty::Unknown);
    EXPECT_NE(TakeErrors().find("unknown difficulty"), std::string::npos);
    rank.UpdateDifficulty();
    EXPECT_EQ(RankManager::CurrentDifficulty(), Difficulty::Easy) << "is kept";
    Preferences::SetInt(RankManager::DifficultyKey, 7);
    rank.UpdateDifficulty();
    EXPECT_EQ(RankManager::CurrentDifficulty(), Difficulty::Easy);
}

TEST_F(StuntsTest, StarsRaiseTheRankToTheHighest)
{
    auto& rank = Object::Create("rank").AddComponent<RankManager>();
    for (int stars : {3, 5, 8, 8})
        rank.rankDescriptors.emplace_back().starsToComplete = stars;
    for (auto [stars, expectedRank, left] : {std::array{0, 1, 0}, {3, 2, 0}, {10, 3, 2}, {40, 4, 24}}) {
        rank.Load(stars);
        EXPECT_EQ(RankManager::Rank(), expectedRank) << stars;
        EXPECT_EQ(rank.StarsForCurrentRank(), left) << stars;
    }
}

TEST_F(StuntsTest, FlipsCountWhenTheyAreLanded)
{
    auto& flips = StuntTemplate<Stunt_Backflip>();
    flips.defaultDescriptor.descriptions = {"flip", "double"};
    Begin({&flips});
    Player& player = Spawn(Hero());
    auto flip = [&](int count) {
        for (int i = 0; i < count; i++)
            Player::Backflipped.Raise(player);
    };
    flip(2);
    Player::DamageTaken.Raise(player, player);
    Player::Landed.Raise(player);
    EXPECT_EQ(TakeLog(), "") << "lost";
    flip(1);
    Player::Landed.Raise(player);
    flip(3);
    Player::PreMounted.Raise(player);
    Player::Landed.Raise(player);
    EXPECT_EQ(TakeLog(), "flip 50 x2 burning\nBackflips! 150 x5 burning\n");
}

TEST_F(StuntsTest, TricksOfOneJumpAreWorthMoreAndMore)
{
    auto& tricks = StuntTemplate<Stunt_Trick>();
    tricks.consecutiveTricks.resize(2);
    tricks.consecutiveTricks[1].comboIncrease = 1;
    Begin({&tricks});
    Player& player = Spawn(Hero());
    Player::Trick trick;
    trick.description = "spin";
    for (int i = 0; i < 3; i++)
        Player::TrickFinished.Raise(player, trick, true);
    EXPECT_EQ(TakeLog(), "spin 50 x0\nspin 50 x2\nspin 50 x3\n");
    Player::TrickFinished.Raise(player, trick, false);
    Player::TrickFinished.Raise(player, trick, true);
    EXPECT_EQ(TakeLog(), "spin 50 x3\n") << "begins anew";
    // A mount that he meets in mid-air doesn't end the jump.
    Player& mount = *player.Mount(&Hero("goat"), {0, 50, 0}, {}, false, {}, nullptr, true);
    RunSteps(2);
    Player::TrickFinished.Raise(mount, trick, true);
    EXPECT_EQ(TakeLog(), "spin 50 x4\n");
    Line({{-100, 40}, {2000, 40}});
    RunSteps(60);
    ASSERT_TRUE(mount.GetActor().OnGround());
    Player::TrickFinished.Raise(mount, trick, true);
    Player::TrickFinished.Raise(mount, trick, true);
    EXPECT_EQ(TakeLog(), "spin 50 x4\nspin 50 x4\n") << "one that ended on the ground isn't the first of the next jump";
}

TEST_F(StuntsTest, RailsPayByTheMetreHoweverLongTheyAre)
{
    auto& rails = StuntTemplate<Stunt_RailSlide>();
    rails.lineDescriptors.emplace_back().lineCategory = "rail";
    rails.lineDescriptors[0].playerDescriptors.emplace_back().playerCategory = "hero";
    Begin({&rails});
    Player& player = Spawn(Hero());
    player.GetObject().GetComponent<Body2D>()->SetEnabled(false);
    // Until the ground that he has touched counts no longer.
    RunSteps(10);
    auto& handler = Object::Create("rail", nullptr, false).AddComponent<PassableCollisionHandler>();
    handler.category = "rail";
    Actor::ContactInfo rail, snow;
    rail.collisionHandler = &handler;
    rail.normal = snow.normal = {0, 1};

    Player::Collided.Raise(player, rail);
    Player::LeftGround.Raise(player);
    EXPECT_EQ(TakeLog(), "Grind! 100 x2\n");
    Player::Collided.Raise(player, rail);
    // The world may shift meanwhile, which isn't a metre of the rail.
    WorldEvents::ShiftOrigin({-500, 0, 0});
    for (int i = 0; i < 3; i++) {
        player.GetTransform().Move({0.7f, 0, 0});
        RunSteps(1);
    }
    Player::Collided.Raise(player, snow);
    Player::LeftGround.Raise(player);
    EXPECT_EQ(TakeLog(), "Grind! 160 x3\n");
}

TEST_F(StuntsTest, RidingRightBeforeTheThreatPaysOnceHeIsAway)
{
    auto& escapes = StuntTemplate<Stunt_NarrowEscape>();
    escapes.threatDescriptors.resize(1);
    Begin({&escapes});
    Spawn(Hero());
    auto& threat = Object::Create("threat").AddComponent<NearThreat>();
    threat.category = "avalanche";
    for (auto [steps, expected] : {std::pair{12, ""}, {17, "STUNT_NARROWESCAPE_AVALANCHE 400 x2\n"}}) {
        threat.distance = 8;
        RunSteps(steps);
        threat.distance = 11;
        RunSteps(2);
        EXPECT_EQ(TakeLog(), expected) << steps;
    }
    Spawn(Hero<Player_Sleeping>("asleep"));
    threat.distance = 8;
    RunSteps(17);
    threat.distance = 11;
    RunSteps(2);
    EXPECT_EQ(TakeLog(), "") << "in his bed he didn't ride";
}

TEST_F(StuntsTest, MountsPayByWhereHeCameFrom)
{
    auto& mounts = StuntTemplate<Stunt_Mount>();
    auto& descriptor = mounts.mountDescriptors.emplace_back();
    descriptor.ground.description = "ground";
    descriptor.air.description = "air";
    descriptor.airTransfer.description = "from mount to mount";
    Begin({&mounts});
    Player& hero = Spawn(Hero());
    RunSteps(10);
    Player& goat = Hero<Player_Mounted>("goat");
    Player& other = Hero<Player_Mounted>("other");
    Player::Mounted.Raise(hero, goat, nullptr, false);
    Player::Mounted.Raise(goat, other, nullptr, false);
    Player::Mounted.Raise(hero, goat, nullptr, true);
    EXPECT_EQ(TakeLog(), "air 100 x2\nfrom mount to mount 100 x3\n");
}

TEST_F(StuntsTest, WhatHappensOnceScoresByWhatItWas)
{
    auto& effects = StuntTemplate<Stunt_TriggerEffect>();
    effects.triggerDescriptors = {{}, {.category = "owl"}, {.description = "again"}};
    auto& snowballs = StuntTemplate<Stunt_BreakSnowball>();
    snowballs.snowballDescriptors.resize(1);
    auto& photos = StuntTemplate<Stunt_TrickShot>();
    auto& doors = StuntTemplate<Stunt_PassThroughDoor>();
    doors.mountDescriptors.resize(1);
    auto& followers = StuntTemplate<Stunt_Follow>();
    followers.leaderDescriptors.resize(1);
    followers.leaderDescriptors[0].followDescriptors = {{"one", 1}, {"two", 2}};
    auto& stones = StuntTemplate<Stunt_SmashHazard>();
    stones.hazardDescriptors = {{.defaultDescriptor = {.description = "smash", .score = 1}}};
    Begin({&effects, &snowballs, &photos, &doors, &followers, &stones});
    Player& hero = Hero();

    EffectTrigger::OnPlayerTriggerEffect.Raise(hero,
                                               Object::Create("hat", nullptr, false).AddComponent<EffectTrigger>());
    EXPECT_EQ(TakeLog(), "Hat Trick! 200 x2\nagain 200 x3\n");
    Player_Snowball::BreakOnCollision.Raise(Hero<Player_Snowball>("snowball"));
    TrickShotManager::TrickShotTaken.Raise();
    EXPECT_EQ(TakeLog(), "Strike! 1000 x4\nTrick shot! 1000 x5 burning\n");
    DoorTrigger::OnPlayerOpenDoor.Raise(hero, Object::Create("door", nullptr, false).AddComponent<DoorTrigger>());
    EXPECT_EQ(TakeLog(), "") << "he has hardly begun";
    auto& stone = Object::Create("stone", nullptr, false).AddComponent<Hazard>();
    hero.SetInvulnerabilityTimer(1);
    Player::HitHazard.Raise(hero, stone, {.wasDamageDone = true});
    EXPECT_EQ(TakeLog(), "") << "it has cost him his passenger";
    Player::HitHazard.Raise(hero, stone, {.wasInvulnerable = true});
    EXPECT_EQ(TakeLog(), "smash 1 x5\n");

    Player& leader = Hero("reindeer");
    for (const char* expected : {"", "one 1 x5\n", "two 2 x5\n", ""}) {
        Player::LeaderFollowed.Raise(leader);
        EXPECT_EQ(TakeLog(), "") << "not before all are there";
        RunFrames();
        EXPECT_EQ(TakeLog(), expected);
        leader.PushFollowers({&Object::Create("follower", nullptr, false).AddComponent<Follower>()});
    }
}

TEST_F(StuntsTest, ALineOfTheLastRunDoesntScoreInTheNext)
{
    auto& slide = StuntTemplate<Stunt_LineSlide>();
    slide.lineDescriptors = {{.colliderCategory = "rope", .minSpeed = 0}};
    Begin({&slide});
    Player& player = Spawn(Hero());
    auto& rope = Line({{0, 0}, {10, 0}}).GetObject().AddComponent<CollisionHandler>();
    rope.category = "rope";
    for (bool isNextRun : {false, true}) {
        Player::Collided.Raise(player, {.collisionHandler = &rope, .normal = {0, 1}});
        if (isNextRun)
            Location::Unloaded.Raise();
        Player::LeftGround.Raise(player);
        EXPECT_EQ(TakeLog(), isNextRun ? "" : "Slide! 50 x2\n");
    }
}

TEST_F(StuntsTest, ACaughtHeroScoresNothingMore)
{
    auto& flips = StuntTemplate<Stunt_Backflip>();
    auto& slide = StuntTemplate<Stunt_LineSlide>();
    slide.lineDescriptors = {{.colliderCategory = "rope", .minSpeed = 0}};
    auto& rails = StuntTemplate<Stunt_RailSlide>();
    rails.lineDescriptors = {{.lineCategory = "rope", .playerDescriptors = {{.playerCategory = "hero"}}}};
    Begin({&flips, &slide, &rails});
    Player& player = Spawn(Hero());
    auto& rope = Line({{0, 0}, {10, 0}}).GetObject().AddComponent<CollisionHandler>();
    rope.category = "rope";
    Player::Backflipped.Raise(player);
    Player::Collided.Raise(player, {.collisionHandler = &rope, .normal = {0, 1}});
    Player& caught = *PlayerManager::ReplacePlayer(player, &Hero<Player_Dead>("dead"), {0, 50, 0}, {}, {}, {});
    EXPECT_EQ(TakeLog(), "Grind! 100 x2\n") << "the metres are his";
    Player::Collided.Raise(caught, {.collisionHandler = &rope, .normal = {0, 1}});
    Player::Collided.Raise(caught, {.normal = {0, 1}});
    Player::Landed.Raise(caught);
    // Caught, he may still roll through a door.
    manager->AddScore(100, "door", 1, false);
    EXPECT_EQ(TakeLog(), "");
    PlayerManager::ReplacePlayer(caught, &Hero(), {0, 50, 0}, {}, {}, {});
    manager->AddScore(100, "door", 1, false);
    EXPECT_EQ(TakeLog(), "door 100 x3\n") << "he was brought back";
}

TEST_F(StuntsTest, WhatDoesntBurnCantBePutOut)
{
    auto& flame = Object::Create("flame").AddComponent<FlamePowerup>();
    flame.Douse();
    EXPECT_FALSE(flame.IsIgnited());
    EXPECT_TRUE(flame.Ignite(FlamePowerup::Level::Yellow));
    flame.Douse();
    RunSteps(1);
    EXPECT_FALSE(flame.IsIgnited());
}
