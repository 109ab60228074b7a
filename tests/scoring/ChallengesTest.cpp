// Each kind of challenge counts what fits and nothing else. The events are raised as the game would raise them.
#include "engine/content/Fields.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "player/Player_Frozen.h"
#include "player/Player_Mounted.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Tumble.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "scoring/challenges/LineChallenges.h"
#include "scoring/challenges/MishapChallenges.h"
#include "scoring/challenges/MountChallenges.h"
#include "scoring/challenges/PropChallenges.h"
#include "scoring/challenges/StuntChallenges.h"
#include "scoring/stunts/Stunts.h"
#include "threats/Collectable.h"
#include "threats/CollectableChain.h"
#include "threats/Threat.h"
#include "threats/obstacles/BoostTrigger.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/ElectricityTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/TrickShotManager.h"
#include "world/life/Ghosts.h"
#include "world/life/RopeGuests.h"

#include "tests/scoring/ChallengeGame.h"

using namespace vantrel;

namespace {

class QuietThreat : public Threat {
    COMPONENT(QuietThreat, Threat)
public:
    bool Contains(Vec3) const override { return false; }
};

FIELDS(QuietThreat)

using ChallengesTest = ChallengeGame;

TEST_F(ChallengesTest, ThingsOnTheSlopeCountByWhatTheyAre)
{
    Player& hero = Hero("hero", Level::Red);
    Player& goat = Hero("goat");

    auto& coin = Thing<Collectable_Coin>("coin");
    auto& token = Thing<Collectable_Token>("token");
    coin.coinCount = 10;
    Expect<Challenge_Collect>(
        [](auto& goal) {
            goal.countRequirements.count = 2;
            goal.collectRequirements.collectableCategory = "coin";
        },
        [&] {
            Collectable::OnPlayerCollect.Raise(hero, token);
            Collectable::OnPlayerCollect.Raise(hero, coin);
        },
        [&] { Collectable::OnPlayerCollect.Raise(goat, coin); });
    Expect<Challenge_CollectChain>([](auto& goal) { goal.collectChainRequirements.chainCategory = "jump"; },
                                   [&] { CollectableChain::ChainCollected.Raise(hero, "coin", "arc"); },
                                   [&] { CollectableChain::ChainCollected.Raise(hero, "coin", "jump"); });

    auto& fence = Thing<AvalancheDestroyable>("fence");
    auto& rock = Thing<AvalancheDestroyable>("rock");
    Expect<Challenge_Destroy>(
        [](auto& goal) {
            goal.destroyRequirements = {"fence", "hero"};
        },
        [&] {
            AvalancheDestroyable::DestroyedByPlayer.Raise(rock, hero);
            AvalancheDestroyable::DestroyedByPlayer.Raise(fence, goat);
        },
        [&] { AvalancheDestroyable::DestroyedByPlayer.Raise(fence, hero); });
    auto& tower = Thing<DestroyTrigger>("tower");
    Expect<Challenge_TriggerDestroy>(
        [](auto& goal) {
            goal.triggerDestroyRequirements = {"tower", "goat"};
        },
        [&] { DestroyTrigger::Triggered.Raise(hero, tower); }, [&] { DestroyTrigger::Triggered.Raise(goat, tower); });

    auto& snowman = Thing<InteractionTrigger>("snowman");
    auto& barrel = Thing<InteractionTrigger>("barrel");
    Expect<Challenge_TriggerPass>(
        [](auto& goal) {
            goal.triggerPassRequirements.interactionCategory = "snowman";
            goal.triggerPassRequirements.ignitionLevel = Level::Yellow;
        },
        [&] {
            InteractionTrigger::Passed.Raise(barrel, hero);
            InteractionTrigger::Passed.Raise(snowman, goat);
        },
        [&] { InteractionTrigger::Passed.Raise(snowman, hero); });
    Expect<Challenge_TriggerTumble>([](auto& goal) { goal.triggerTumbleRequirements.interactionCategory = "barrel"; },
                                    [&] { InteractionTrigger::Tumbled.Raise(snowman, hero); },
                                    [&] { InteractionTrigger::Tumbled.Raise(barrel, hero); });

    auto& moonstone = Thing<MultiEffectTrigger>("moonstone");
    auto& hat = Object::Create("hat", nullptr, false).AddComponent<EffectTrigger>();
    Expect<Challenge_TriggerEffect>(
        [](auto& goal) {
            goal.triggerEffectRequirements.effectCategory = "moonstone";
            goal.triggerEffectRequirements.playerCategory = "goat";
            goal.triggerEffectRequirements.attachmentCategory = "penguin";
        },
        [&] {
            EffectTrigger::OnPlayerTriggerEffect.Raise(goat, hat);
            MultiEffectTrigger::PlayerTriggeredMultiEffect.Raise(hero, moonstone);
        },
        [&] { MultiEffectTrigger::PlayerTriggeredMultiEffect.Raise(goat, moonstone); });

    GhostSpawner::Spawned.Raise();
    Expect<Challenge_SpawnGhost>([](auto& goal) { goal.spawnGhostRequirements.ignitionLevel = Level::Red; },
                                 [&] { GhostSpawner::Spawned.Raise(); },
                                 [&] {
                                     Spawn(hero);
                                     GhostSpawner::Spawned.Raise();
                                 });
    Expect<Challenge_InteractRopeNPC>(
        {}, [] {}, [] { RopeNPC::PlayerInteracted.Raise(); });
}

TEST_F(ChallengesTest, BoostsOfOneStretchAndZapsFromOnePlaceCountOnce)
{
    Player& hero = Hero("hero");
    // Active itself, so that its copies are.
    Object& shelf = Object::Create("shelf", nullptr, false);
    hero.invulnerabilitySettings.flamePowerupPrefab = &Object::Create("flame", &shelf).AddComponent<FlamePowerup>();
    Player& player = Spawn(hero);
    auto& boosts = Begin<Challenge_UseBoostTrigger>([](auto& goal) { goal.countRequirements.count = 9; });
    BoostTrigger::Boosted.Raise();
    EXPECT_EQ(boosts.Count(), 0) << "he didn't burn";
    player.Ignite();
    for (int expected : {1, 1, 2}) {
        BoostTrigger::Boosted.Raise();
        EXPECT_EQ(boosts.Count(), expected);
        RunSteps(50);
        player.Ignite();
    }

    auto& zaps = Begin<Challenge_ZapCount>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.zapRequirements.airChainCount = 3;
    });
    ElectricityTrigger* crystals[2];
    for (ElectricityTrigger*& crystal : crystals)
        crystal = &Object::Create("crystal", nullptr, false).AddComponent<ElectricityTrigger>();
    auto zap = [&](std::vector<int> which) {
        for (int index : which)
            FXElectricityArc::PlayerZapBegin.Raise(player, crystals[index]);
    };
    zap({0, 0, 1});
    EXPECT_EQ(zaps.Count(), 0);
    zap({0});
    EXPECT_EQ(zaps.Count(), 1);
    zap({1, 0});
    Player::Collided.Raise(player, {});
    zap({1, 0});
    EXPECT_EQ(zaps.Count(), 1) << "the ground is in between";
    zap({1});
    EXPECT_EQ(zaps.Count(), 2);
}

TEST_F(ChallengesTest, MishapsCountByWhatBecameOfHim)
{
    Player& hero = Hero();
    Player& goat = Hero<Player_Mounted>("goat");
    auto& tumbling = Hero<Player_Tumble>("tumble");
    auto& stuck = Hero<Player_Piledrive>("stuck");
    Player& dead = Hero<Player_Dead>("dead");

    Expect<Challenge_Tumble>(
        {}, [&] { PlayerManager::PlayerAdded.Raise(hero, &tumbling); },
        [&] { PlayerManager::PlayerAdded.Raise(tumbling, &hero); });
    Expect<Challenge_DiePiledrive>(
        {},
        [&] {
            PlayerManager::PlayerAdded.Raise(dead, nullptr);
            PlayerManager::PlayerAdded.Raise(dead, &hero);
            PlayerManager::PlayerAdded.Raise(hero, &stuck);
        },
        [&] { PlayerManager::PlayerAdded.Raise(dead, &stuck); });
    Expect<Challenge_Die>(
        {}, [] {}, [] { Mission::PlayerKilled.Raise(); });
    stuck.SetPiledriveMaterial(smooth);
    Ref<PhysicsMaterial2D> wood = &Content::MakeAsset<PhysicsMaterial2D>();
    Begin<Challenge_Piledrive>([&](auto& goal) { goal.piledriveRequirements.materials = {wood}; }, "OnWood");
    Expect<Challenge_Piledrive>(
        [&](auto& goal) {
            goal.piledriveRequirements.materials = {wood, smooth};
        },
        [&] { Player::DamageTaken.Raise(hero, tumbling); }, [&] { Player::DamageTaken.Raise(hero, stuck); });
    EXPECT_EQ(SaveGameManager::GetChallengeValue("OnWood"), 0);
    Expect<Challenge_TakeDamage>(
        [](auto& goal) {
            goal.takeDamageRequirements.previousPlayerCategories = {"cart", "goat"};
            goal.takeDamageRequirements.playerCategories = {"hero"};
        },
        [&] {
            Player::DamageTaken.Raise(hero, hero);
            Player::DamageTaken.Raise(goat, tumbling);
        },
        [&] { Player::DamageTaken.Raise(goat, hero); });

    auto& rock = Thing<Hazard>("rock");
    rock.count = 3;
    Player& burning = Hero("hero", Level::Yellow);
    Expect<Challenge_HitHazard>(
        [](auto& goal) {
            goal.countRequirements.count = 3;
            goal.hitHazardRequirements.hazardCategory = "rock";
            goal.hitHazardRequirements.ignitionLevel = Level::Yellow;
            goal.hitHazardRequirements.minFollowerCount = 1;
        },
        [&] {
            Player::HitHazard.Raise(hero, rock, {.oldFollowerCount = 1});
            Player::HitHazard.Raise(burning, rock, {});
            Player::HitHazard.Raise(burning, Thing<Hazard>("tree"), {.oldFollowerCount = 1});
        },
        [&] { Player::HitHazard.Raise(burning, rock, {.oldFollowerCount = 1}); });

    Player& frozen = Hero<Player_Frozen>("frozen");
    auto freeze = [](bool eitherIsEnough) {
        return [=](Challenge_Freeze& goal) { goal.freezeRequirements = {"goat", {"penguin"}, eitherIsEnough}; };
    };
    Begin<Challenge_Freeze>(freeze(true), "EitherFreeze");
    Expect<Challenge_Freeze>(
        freeze(false), [&] { Player::Frozen.Raise(goat, frozen); },
        [&] {
            EXPECT_EQ(SaveGameManager::GetChallengeValue("EitherFreeze"), 1);
            frozen.GetObject().SetActive(true);
            Carry(frozen, Rider("penguin"));
            Player::Frozen.Raise(goat, frozen);
        });
}

TEST_F(ChallengesTest, AHeroCaughtAndCarriedOnGetsNoFurther)
{
    Player& hero = Hero();
    Player& dead = Hero<Player_Dead>("dead");
    Spawn(hero);
    auto goOnAs = [&](Player& prefab) {
        Player& player = *PlayerManager::ReplacePlayer(*Player::Instance(), &prefab, {0, 50, 0}, {}, {}, {});
        for (float x : {0.0f, 40.0f, 80.0f}) {
            player.GetTransform().SetPosition({x, 50, 0});
            RunSteps(1);
        }
        Player::Collided.Raise(player, {.collider = &Line({{0, 0}, {1, 0}})});
    };
    Expect<Challenge_Distance>([](auto& goal) { goal.distanceRequirements.distance = 70; }, [&] { goOnAs(dead); },
                               [&] { goOnAs(hero); });
    Expect<Challenge_TouchCollision>([&](auto& goal) { goal.physicsMaterial = smooth; }, [&] { goOnAs(dead); },
                                     [&] { goOnAs(hero); });
    // A hero who is brought back goes on from there, also where it has to be in one go.
    Expect<Challenge_Distance>([](auto& goal) { goal.distanceRequirements.distance = 150; },
                               [&] {
                                   goOnAs(hero);
                                   goOnAs(dead);
                               },
                               [&] { goOnAs(hero); });
    // A mount that brings him back counts as any other.
    Player& goat = Hero<Player_Mounted>("goat");
    Expect<Challenge_Mount>([](auto& goal) { goal.mountRequirements.countSpawnMount = true; }, [] {},
                            [&] { Player::Mounted.Raise(dead, goat, nullptr, false); });
}

// The new body hasn't touched anything yet: only the old one knows whether he was on the ground.
TEST_F(ChallengesTest, AHeroWhoGetsUpInTheAirWasNotOnTheGround)
{
    auto& ground = Line({{-20, 0}, {20, 0}});
    Player& old = Spawn(Hero<Player_Tumble>("tumble"));
    Player& risen = Hero();
    StandOnGround(old, ground);
    old.GetObject().SetActive(false);
    Expect<Challenge_GetUp>([](auto& goal) { goal.getUpRequirements.airOnly = true; },
                            [&] { Player_Tumble::OnPlayerGetUp.Raise(old, risen); },
                            [&] {
                                RunSteps(10);
                                Player_Tumble::OnPlayerGetUp.Raise(old, risen);
                            });
}

TEST_F(ChallengesTest, FlipsAndTricksCountByTheJump)
{
    Player& player = Spawn(Hero());
    Player::Trick left, up;
    up.direction = Player::TrickDirection::Up;
    auto turn = [&](const Player::Trick& trick, bool success = true) {
        Player::TrickFinished.Raise(player, trick, success);
    };

    auto& flips = Begin<Challenge_Backflip>([](auto& goal) {
        goal.countRequirements.count = 90;
        goal.backflipRequirements.consecutiveTrickCount = 2;
        goal.backflipRequirements.trickDirectionMask = Player::TrickDirectionMask::UpDown;
    });
    auto& lands = Begin<Challenge_Backflip>(
        [](auto& goal) {
            goal.countRequirements.count = 90;
            goal.countMultipleBackflipsPerLand = false;
        },
        "Lands");
    auto& near = Begin<Challenge_Backflip>([](auto& goal) { goal.backflipRequirements.maxDistance = 100; }, "Near");
    auto& tricks = Begin<Challenge_Trick>([](auto& goal) {
        goal.countRequirements.count = 6;
        goal.trickRequirements.consecutiveCount = 3;
    });
    Player::LeftGround.Raise(player);
    turn(up);
    turn(left);
    turn(up, false);
    Stunt_Backflip::OnBackflipLanded.Raise(5, "hero");
    EXPECT_EQ(flips.Count(), 0) << "one of the right tricks only";
    EXPECT_EQ(lands.Count(), 1);
    EXPECT_EQ(near.Count(), 0) << "nobody knows how far he is";
    EXPECT_EQ(tricks.Count(), 0);
    EXPECT_FLOAT_EQ(tricks.CompletionRatio(), 2 / 3.0f);

    Player::LeftGround.Raise(player);
    turn(up);
    turn(up);
    Stunt_Backflip::OnBackflipLanded.Raise(5, "hero");
    EXPECT_EQ(flips.Count(), 2);
    EXPECT_EQ(tricks.Count(), 0) << "the jump before doesn't help";
    turn(left);
    EXPECT_EQ(tricks.Count(), 3);
}

TEST_F(ChallengesTest, FiresJumpsAndPhotosAsTheyAreAskedFor)
{
    Player& other = Hero("other", Level::Blue);
    auto& threat = Object::Create("threat").AddComponent<QuietThreat>();
    Expect<Challenge_RideAvalanche>([](auto& goal) { goal.rideAvalancheRequirements.threatCategory = "tornado"; },
                                    [&] { Stunt_NarrowEscape::RideAvalanche.Raise(other); },
                                    [&] {
                                        threat.category = "tornado";
                                        Stunt_NarrowEscape::RideAvalanche.Raise(other);
                                    });
    Expect<Challenge_IgniteFromGlide>([](auto& goal) { goal.igniteFromGlideRequirements.ignitionLevel = Level::Red; },
                                      [&] { Stunt_Glide::Ignited.Raise(other, Level::Yellow); },
                                      [&] { Stunt_Glide::Ignited.Raise(other, Level::Red); });

    auto& ground = Line({{-20, 0}, {20, 0}});
    Player& player = Spawn(Hero("hero", Level::Red));
    Expect<Challenge_Jump>(
        {}, [&] { Actor::ActorJumped.Raise(other.GetActor()); }, [&] { Actor::ActorJumped.Raise(player.GetActor()); });
    StandOnGround(player, ground);
    Expect<Challenge_Ignite>(
        [](auto& goal) {
            goal.igniteRequirements.ignitionLevel = Level::Red;
            goal.igniteRequirements.airOnly = true;
        },
        [&] { Player::Ignited.Raise(player, Level::Red); },
        [&] {
            RunSteps(10);
            Actor::ActorJumped.Raise(player.GetActor());
        });

    Expect<Challenge_Photo>(
        [](auto& goal) {
            goal.photoRequirements.photoType = Challenge_Photo::PhotoType::Manual;
            goal.photoRequirements.isUpsideDown = true;
        },
        [&] {
            player.GetTransform().SetWorldRotation(Quat::Euler(0, 0, 180));
            TrickShotManager::PhotoTaken.Raise(1, true);
            player.GetTransform().SetWorldRotation(Quat::Euler(0, 0, 134));
            TrickShotManager::PhotoTaken.Raise(2, false);
        },
        [&] {
            player.GetTransform().SetWorldRotation(Quat::Euler(0, 0, -140));
            TrickShotManager::PhotoTaken.Raise(3, false);
        });

    auto& burns = Begin<Challenge_Burn>([](auto& goal) {
        goal.countRequirements.count = 9;
        goal.burnRequirements.chain = true;
    });
    for (auto [stepsOnGround, expected] : {std::pair{0, 1}, {12, 2}, {18, 1}}) {
        if (stepsOnGround > 0)
            Player::Landed.Raise(player);
        RunSteps(stepsOnGround);
        Player::Burned.Raise(player);
        EXPECT_EQ(burns.Count(), expected) << stepsOnGround;
    }
    EXPECT_EQ(burns.BestCount(), 2);
}

} // namespace
