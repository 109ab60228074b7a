// Challenges that measure: seconds and metres for which something has to last, depth, height, and a snowball's size.
#include "scoring/challenges/LastingChallenges.h"
#include "player/Actor_Snowball.h"
#include "player/Player_Snowball.h"
#include "player/Player_Tumble.h"
#include "player/contacts/Hazard.h"
#include "scoring/challenges/MishapChallenges.h"
#include "scoring/challenges/PropChallenges.h"
#include "threats/Collectable.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"
#include "ui/run/GUIScreen_Game.h"

#include "tests/scoring/ChallengeGame.h"

using namespace vantrel;

namespace {

using LastingChallengesTest = ChallengeGame;

// Steps past the time for which a touched ground still counts.
constexpr int UntilInAir = 10;

TEST_F(LastingChallengesTest, SecondsCountWhileItLasts)
{
    auto& rock = Thing<Hazard>("rock");
    auto& clean = Begin<Challenge_AvoidHazards>([](auto& goal) { goal.hazardCategories = {"rock"}; });
    auto& onFoot = Begin<Challenge_AvoidMounts>([](auto& goal) { goal.desiredCategory = "hero"; });
    auto& onGoats = Begin<Challenge_TravelTime>([](auto& goal) {
        goal.playerCategory = "goat";
        goal.resetOnCategoryMismatch = false;
    });
    auto& zapped = Begin<Challenge_ZapTime>([](auto& goal) { goal.zapRequirements = {"hero", true}; });
    auto seconds = [](const Challenge& goal) { return int(std::lround(goal.CompletionRatio() * 10)); };

    Player& hero = Spawn(Hero());
    Player& goat = Hero("goat");
    FXElectricityArc::PlayerZapBegin.Raise(hero, nullptr);
    FXElectricityArc::PlayerZapEnd.Raise(goat, nullptr);
    RunFrames(120);
    EXPECT_EQ(seconds(clean), 2);
    EXPECT_EQ(seconds(onFoot), 2);
    EXPECT_EQ(seconds(onGoats), 0);
    EXPECT_EQ(seconds(zapped), 2);
    Player::HitHazard.Raise(hero, Thing<Hazard>("tree"), {});
    EXPECT_EQ(seconds(clean), 2);
    Player::HitHazard.Raise(hero, rock, {});
    EXPECT_EQ(seconds(clean), 0);
    FXElectricityArc::PlayerZapEnd.Raise(hero, nullptr);

    Player& mounted = *PlayerManager::ReplacePlayer(hero, &goat, {0, 50, 0}, {}, {}, Level::None);
    RunFrames(185);
    EXPECT_EQ(seconds(onFoot), 0);
    EXPECT_FLOAT_EQ(std::round(onFoot.BestCompletionRatio() * 10), 2);
    EXPECT_EQ(seconds(onGoats), 3);
    EXPECT_EQ(seconds(zapped), 0);
    PlayerManager::ReplacePlayer(mounted, &Hero(), {0, 50, 0}, {}, {}, Level::None);
    RunFrames(60);
    EXPECT_EQ(seconds(onGoats), 3) << "goes on with the next goat";
    EXPECT_EQ(SaveGameManager::GetChallengeValue(onGoats.Name()), 3);

    auto& rolling = Begin<Challenge_TumbleTime>();
    RunFrames(30);
    EXPECT_EQ(rolling.CompletionRatio(), 0);
    PlayerManager::ReplacePlayer(*Player::Instance(), &Hero<Player_Tumble>("tumble"), {0, 50, 0}, {}, {20, 0},
                                 Level::None);
    RunFrames(30);
    EXPECT_NEAR(rolling.CompletionRatio(), 0.05f, 0.01f);

    float before = clean.CompletionRatio();
    PlayerManager::ReplacePlayer(*Player::Instance(), &Hero<Player_Dead>("dead"), {0, 50, 0}, {}, {}, Level::None);
    RunFrames(60);
    EXPECT_EQ(clean.CompletionRatio(), before) << "what is left of him touches nothing that counts";
}

TEST_F(LastingChallengesTest, MetresBeginAnewWithWhatWasToBeAvoided)
{
    Player& player = Spawn(Hero());
    RunSteps(UntilInAir);
    auto far = [](auto& goal) { goal.distanceRequirements.distance = 1000; };
    auto& handsOff = Begin<Challenge_NoInputDistance>(far);
    auto& noCoins = Begin<Challenge_AvoidCollect>([&](auto& goal) {
        far(goal);
        goal.collectableCategories = {"coin"};
    });
    auto& quiet = Begin<Challenge_AvoidTriggerEffect>([&](auto& goal) {
        far(goal);
        goal.effectCategories = {"owl"};
    });
    auto ride = [&] {
        for (int step = 0; step < 5; step++) {
            RunSteps(1);
            player.GetTransform().Move({25, 0, 0});
        }
        RunSteps(1);
    };
    auto metres = [](const Challenge& goal) { return int(std::lround(goal.CompletionRatio() * 1000)); };
    ride();
    for (const Challenge* goal :
         {static_cast<Challenge*>(&handsOff), static_cast<Challenge*>(&noCoins), static_cast<Challenge*>(&quiet)})
        EXPECT_EQ(metres(*goal), 125) << goal->Name();

    EffectTrigger& owl = Object::Create("owl", nullptr, false).AddComponent<EffectTrigger>();
    owl.effectCategory = "owl";
    GUIScreen_Game::PlayerInput.Raise();
    EXPECT_EQ(metres(handsOff), 0);
    EXPECT_EQ(metres(noCoins), 125);
    Collectable::OnPlayerCollect.Raise(player, Thing<Collectable_Coin>("coin"));
    EXPECT_EQ(metres(noCoins), 0);
    EXPECT_EQ(metres(quiet), 125);
    EffectTrigger::OnPlayerTriggerEffect.Raise(player, owl);
    EXPECT_EQ(metres(quiet), 0);
    EXPECT_FLOAT_EQ(quiet.BestCompletionRatio(), 0.125f);
}

TEST_F(LastingChallengesTest, CavesCountOnlyIfHeLeavesThemAsHeCame)
{
    Line({{-20, 10}, {20, 10}}, "Ceiling");
    Player& goat = Hero("goat");
    auto goTo = [](float x) {
        Player::Instance()->GetTransform().SetPosition({x, 0, 0});
        RunSteps(1);
    };
    Spawn(Hero());
    Expect<Challenge_PassThroughCave>([](auto& goal) { goal.passThroughCaveRequirements.playerCategory = "goat"; },
                                      [&] {
                                          goTo(-50);
                                          goTo(0);
                                          PlayerManager::ReplacePlayer(*Player::Instance(), &goat, {}, {}, {},
                                                                       Level::None);
                                          goTo(50);
                                      },
                                      [&] {
                                          goTo(0);
                                          goTo(-50);
                                      });
    Expect<Challenge_Depth>([](auto& goal) { goal.depthRequirements.depth = 5; },
                            [&] {
                                Player::Instance()->GetActor().TouchWater({}, {0, 1}, 4, 0);
                                RunSteps(1);
                            },
                            [&] {
                                Player::Instance()->GetActor().TouchWater({}, {0, 1}, 6, 0);
                                RunSteps(1);
                            });
}

TEST_F(LastingChallengesTest, SnowballsGrowUntilTheyBurst)
{
    auto& ball = Hero<Player_Snowball, Actor_Snowball>("snowball");
    auto& actor = static_cast<Actor_Snowball&>(ball.GetActor());
    Spawn(ball);
    auto& grown = Begin<Challenge_GrowSnowball>([](auto& goal) { goal.growRequirements = {"snowball", 60}; });
    Actor_Snowball::Grown.Raise(actor, 0.41f);
    Expect<Challenge_BreakSnowball>(
        {}, [] {}, [&] { Player_Snowball::BreakOnCollision.Raise(ball); });
    EXPECT_EQ(grown.CompletionRatio(), 0);
    EXPECT_FLOAT_EQ(grown.BestCompletionRatio(), 0.41f);
    EXPECT_EQ(SaveGameManager::GetChallengeValue(grown.Name()), 0);
    Actor_Snowball::Grown.Raise(actor, 0.61f);
    EXPECT_TRUE(grown.IsComplete());
}

// In a race everybody begins at nothing, and what the career holds stays.
TEST_F(LastingChallengesTest, RacesForgetWhatWasReachedAndNeverLowerIt)
{
    SaveGameManager::SetChallengeValue("Race", 5);
    auto& race = Begin<Challenge_Count>(
        [](auto& goal) {
            goal.countRequirements = {Challenge_Count::PersistentMode::MultipleRuns, 3};
            goal.DeleteSaveGameState();
        },
        "Race");
    EXPECT_FALSE(race.IsComplete());
    EXPECT_EQ(race.BestCompletionRatio(), 0);
    for (int i = 0; i < 3; i++)
        race.IncrementCount();
    EXPECT_TRUE(race.IsComplete());
    EXPECT_EQ(SaveGameManager::GetChallengeValue("Race"), 5);
}

// Nobody knows how high he is where nothing lies below him.
TEST_F(LastingChallengesTest, AGapWithoutAFloorIsNoHeight)
{
    Line({{-20, 0}, {20, 0}});
    auto& height = Begin<Challenge_Height>([](auto& goal) { goal.heightRequirements.height = 30; });
    Player& player = Spawn(Hero(), {100, 20, 0});
    RunSteps(3);
    EXPECT_EQ(height.CompletionRatio(), 0);
    player.GetTransform().SetPosition({0, 16, 0});
    RunSteps(3);
    EXPECT_NEAR(height.CompletionRatio(), 0.5f, 0.1f);
}

} // namespace
