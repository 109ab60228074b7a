// Items and missions change the hero, in the body that he has and in the next ones, and leave no trace when they are
// over.
#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "missions/modifiers/FireModifiers.h"
#include "missions/modifiers/RunModifiers.h"
#include "player/Actor_Snowball.h"
#include "player/PlayerManager.h"
#include "player/Player_Snowball.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "scoring/stunts/Stunts.h"
#include "threats/Threat.h"
#include "threats/ThreatModifiers.h"
#include "ui/missions/Mission_Escape.h"
#include "world/SpawnModifiers.h"
#include "world/SpawnParams.h"
#include "world/life/GhostBehaviour.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

class SomeThreat : public Threat {
    COMPONENT(SomeThreat, Threat)
public:
    bool Contains(Vec3) const override { return false; }
    float GetDistanceToPoint(Vec3) const override { return 20; }
};

FIELDS(SomeThreat)

class ModifiersTest : public SlopeGame {
protected:
    template <class Kind, class Movement = Actor_Skier>
    Kind& Spawn(const char* category)
    {
        Kind& prefab = Body<Movement>(category).GetObject().template AddComponent<Kind>();
        prefab.category = category;
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {})
                    ->template As<Kind>();
    }
    // A modifier that isn't in force yet.
    template <class Kind>
    static Kind& Make()
    {
        return Object::Create("modifier", nullptr, false).AddComponent<Kind>();
    }
    static void Switch(Component& modifier, bool on)
    {
        modifier.GetObject().SetActive(on);
        RunFrames(2);
    }
};

} // namespace

TEST_F(ModifiersTest, TunablesChangeWhileTheModifierLasts)
{
    auto& hero = Spawn<Player_Skier>("hero");
    Actor_Skier& actor = *hero.Skier();
    struct Case {
        Modifier& modifier;
        const ModifiableFloat& value;
        float factor, sum;
    };
    const Case cases[] = {
        {Make<Modifier_PlayerMaxSpeed>(), actor.basePhysics.maxSpeed, 1, 10},
        {Make<Modifier_PlayerGravity>(), actor.basePhysics.gravityScale, 1.5f, 0},
        {Make<Modifier_PlayerGroundAcceleration>(), actor.groundPhysics.acceleration, 1, 10},
        {Make<Modifier_PlayerJump>(), actor.minJumpImpulse, 1, 20},
        {Make<Modifier_PlayerJump>(), actor.maxJumpImpulse, 1, 20},
        {Make<Modifier_PlayerGlide>(), actor.airPhysics.minLateralDrag, 1, 20},
        {Make<Modifier_PlayerGlide>(), actor.airPhysics.maxLateralDrag, 1, 20},
        {Make<Modifier_PlayerInputRotationSpeed>(), actor.airPhysics.minInputRotationSpeed, 1, 90},
        {Make<Modifier_PlayerInputRotationSpeed>(), actor.airPhysics.maxInputRotationSpeed, 1, 90},
        {Make<Modifier_PlayerHardLanding>(), hero.hardLandingSettings.speed, 1, 10},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.modifier.GetType().Name());
        float before = one.value;
        Switch(one.modifier, true);
        EXPECT_FLOAT_EQ(one.value, before * one.factor + one.sum);
        Switch(one.modifier, false);
        EXPECT_FLOAT_EQ(one.value, before);
    }

    Object::Create("threat").AddComponent<SomeThreat>();
    auto& escape = Make<Modifier_PlayerEscapeBoost>();
    float before = actor.basePhysics.maxSpeed;
    Switch(escape, true);
    EXPECT_FLOAT_EQ(actor.basePhysics.maxSpeed, before + 5) << "half of it, half way";
}

TEST_F(ModifiersTest, SnowballsLastLongerAndFallsAreShorter)
{
    auto& longer = Make<Modifier_PlayerSnowball>();
    longer.lifetimeMultiplier = 2;
    longer.growRateMultiplier = 3;
    Switch(longer, true);
    auto& ball = Spawn<Player_Snowball, Actor_Snowball>("snowball");
    EXPECT_FLOAT_EQ(ball.breakSettings.lifeTime, 20);
    EXPECT_FLOAT_EQ(static_cast<Actor_Snowball&>(ball.GetActor()).growRate, 1.5f);
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);

    // With less than no time to lie the hero gets up at once. A hero who would lie for good gets up as well.
    auto& recovery = Make<Modifier_PlayerRecovery>();
    Switch(recovery, true);
    Line({{-50, 48.9f}, {500, 48.9f}});
    auto& hero = Body<Actor_Skier>("hero").GetObject().AddComponent<Player_Skier>();
    for (auto [maxDelay, added] : {std::pair{3.0f, -5.0f}, {-1.0f, 1.2f}}) {
        recovery.recoveryTimeToAdd = added;
        auto& falling = Body<Actor_Skier>("falling").GetObject().AddComponent<Player_Tumble>();
        falling.getUpSettings.playerPrefab = &hero;
        falling.getUpSettings.maxDelay = maxDelay;
        falling.getUpSettings.animationDuration = 0;
        PlayerManager::SpawnPlayer(&falling, PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {});
        RunFrames(30);
        EXPECT_EQ(Player::Instance()->Name(), "hero") << maxDelay;
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    }
}

TEST_F(ModifiersTest, HotSolesLightOneFireInEachRun)
{
    Object& shelf = Object::Create("shelf", nullptr, false);
    auto& flame = Object::Create("flame", &shelf).AddComponent<FlamePowerup>();
    auto makeBody = [&](const char* name) {
        auto* body = &Body<Actor_Skier>(name).GetObject().AddComponent<Player_Skier>();
        body->invulnerabilitySettings.flamePowerupPrefab = &flame;
        return body;
    };
    Player *hero = makeBody("hero"), *goat = makeBody("goat");
    int fires = 0;
    Player::Ignited.Add([&](Player&, Player::Level) { fires++; });
    Switch(Make<Modifier_Ignition>(), true);
    Modifier_PlayerFlameMaxSpeed &faster = Make<Modifier_PlayerFlameMaxSpeed>(),
                                 &fasterOnGround = Make<Modifier_PlayerFlameMinSpeed>();
    for (int run = 1; run <= 2; run++) {
        PlayerManager::SpawnPlayer(hero, PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {});
        RunFrames(2);
        EXPECT_EQ(fires, run);
        auto* skier = Player::Instance()->GetComponent<Actor_Skier>();
        for (auto [modifier, speed] :
             {std::pair{&faster, &skier->basePhysics.maxSpeed}, {&fasterOnGround, &skier->groundPhysics.minSpeed}}) {
            float before = *speed;
            Switch(*modifier, true);
            EXPECT_FLOAT_EQ(*speed, before + modifier->yellowSpeedToAdd);
            Switch(*modifier, false);
            EXPECT_FLOAT_EQ(*speed, before);
        }
        Player::Instance()->Mount(goat, {0, 50, 0}, {}, false, {}, nullptr, true);
        RunFrames(2);
        EXPECT_EQ(Player::Instance()->IgnitionLevel(), Player::Level::Yellow);
        EXPECT_EQ(fires, run) << "the same fire on another body";
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    }
}

TEST_F(ModifiersTest, EachLightsHisFireByWhatItIsFor)
{
    Object& shelf = Object::Create("shelf", nullptr, false);
    auto& body = Body<Actor_Skier>("hero").GetObject().AddComponent<Player_Skier>();
    body.GetActor().basePhysics.gravityScale = 0;
    body.invulnerabilitySettings.flamePowerupPrefab = &Object::Create("flame", &shelf).AddComponent<FlamePowerup>();
    body.tricks.resize(1);
    Player& hero = *PlayerManager::SpawnPlayer(&body, PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {});
    auto& goat = Body<Actor_Skier>("goat").GetObject().AddComponent<Player_Skier>();
    goat.category = "goat";
    auto &cloud = shelf.AddComponent<CollisionHandler>(), &rock = shelf.AddComponent<CollisionHandler>();
    cloud.category = "cloud";
    rock.category = "rock";
    auto& cane = shelf.AddComponent<InteractionTrigger>();
    cane.category = "candycane";
    auto& ghost = shelf.AddComponent<GhostBehaviour>();
    auto& dismount = Make<Modifier_PlayerDismountIgnite>();
    dismount.dismountPlayerCategory = {"goat"};

    using Level = Player::Level;
    const struct {
        Modifier& modifier;
        Level level;
        std::function<void()> act;
    } cases[] = {
        {Make<Modifier_PlayerBurnIgnite>(), Level::Red, [&] { hero.GetActor().Burn(); }},
        {Make<Modifier_PlayerAbortCollisionIgnite>(), Level::Yellow,
         [&] { hero.GetActor().AbortedCollision.Raise({.collisionHandler = &cloud}); }},
        {Make<Modifier_PlayerSlideIgnite>(), Level::Yellow,
         [&] {
             hero.GetActor().Collided.Raise({.collisionHandler = &rock});
             Player::LeftGround.Raise(hero);
         }},
        {Make<Modifier_PlayerTriggerTrickIgnite>(), Level::Yellow,
         [&] {
             hero.StartTrick(Player::TrickDirection::Left);
             InteractionTrigger::Passed.Raise(cane, hero);
         }},
        {dismount, Level::Blue, [&] { Player::Dismounted.Raise(goat, hero); }},
        {Make<Modifier_PlayerSpawnGhostIgnite>(), Level::Blue, [&] { GhostBehaviour::GhostSpawned.Raise(ghost); }},
    };
    for (const auto& one : cases)
        for (bool isOn : {false, true, false}) {
            SCOPED_TRACE(Concat(one.modifier.GetType().Name(), " ", isOn));
            Switch(one.modifier, isOn);
            one.act();
            EXPECT_EQ(hero.IgnitionLevel(), isOn ? one.level : Level::None);
            hero.Douse();
        }

    Switch(Make<Modifier_PlayerBurnImmunity>(), true);
    hero.GetActor().SetVelocity({});
    hero.GetActor().Burn();
    EXPECT_EQ(hero.GetActor().Velocity(), Vec2()) << "no fire tosses him up";
}

TEST_F(ModifiersTest, AFireThatIsHandedOnBurnsAsLongAsANewOne)
{
    Object& shelf = Object::Create("shelf", nullptr, false);
    auto& flame = Object::Create("flame", &shelf).AddComponent<FlamePowerup>();
    Line({{-50, 48.9f}, {500, 48.9f}});
    auto makeBody = [&](const char* name) {
        auto* body = &Body<Actor_Skier>(name).GetObject().AddComponent<Player_Skier>();
        body->invulnerabilitySettings.flamePowerupPrefab = &flame;
        return body;
    };
    Player* goat = makeBody("goat");
    Switch(Make<Modifier_PlayerFlameDuration>(), true);
    PlayerManager::SpawnPlayer(makeBody("hero"), PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {});
    auto burnsFor = [] {
        int frames = 0;
        for (; Player::Instance()->IgnitionLevel() != Player::Level::None && frames < 1000; frames++)
            RunFrames(1);
        return frames / 60.0;
    };
    Player::Instance()->Ignite();
    double anew = burnsFor();
    Player::Instance()->Ignite();
    Player::Instance()->Mount(goat, {0, 50, 0}, {}, false, {}, nullptr, true);
    EXPECT_NEAR(burnsFor(), anew, 0.3);
}

TEST_F(ModifiersTest, TricksAndHitsBringCoinsOnlyToTheHeroTheyAreFor)
{
    Object::Create("AssetManager").AddComponent<AssetManager>();
    auto& mission = Object::Create("mission").AddComponent<Mission_Escape>();
    mission.location = {"test/Place"};
    auto& reference = Object::Create("reference", nullptr, false).AddComponent<PlayerReference>();
    reference.playerPrefab = &Body<Actor_Skier>("hero").GetObject().AddComponent<Player_Skier>();
    mission.playerReference = &reference;
    mission.OnInstantiated();
    auto& tricks = Make<Modifier_PlayerTrickCoins>();
    tricks.effect = &Object::Create("coins", nullptr, false);
    auto& hits = Make<Modifier_PlayerHitHazardCoins>();
    hits.hazardCategories = {"rock"};
    Switch(tricks, true);
    Switch(hits, true);
    auto& hero = Spawn<Player_Skier>("hero");
    auto& hazard = Object::Create("hazard", nullptr, false).AddComponent<Hazard>();
    int before = mission.Purse().PendingCoins();
    Player::TrickFinished.Raise(hero, {}, false);
    Player::TrickFinished.Raise(hero, {}, true);
    hazard.category = "fence";
    Player::HitHazard.Raise(hero, hazard, {});
    EXPECT_EQ(mission.Purse().PendingCoins() - before, 1);
    hazard.category = "rock";
    Player::HitHazard.Raise(hero, hazard, {});
    EXPECT_EQ(mission.Purse().PendingCoins() - before, 6);
    hits.playerCategories = {"goat"};
    Player::HitHazard.Raise(hero, hazard, {});
    EXPECT_EQ(mission.Purse().PendingCoins() - before, 6);
}

TEST_F(ModifiersTest, ACaughtHeroGetsNoMount)
{
    Object::Create("AssetManager").AddComponent<AssetManager>();
    auto& mount = Make<Modifier_Mount>();
    mount.playerAssetRef = {"player/GoatReference"};
    Spawn<Player_Dead>("caught");
    Switch(mount, true);
    EXPECT_EQ(Player::Instance()->category, "caught");
    Switch(mount, false);
    Spawn<Player_Skier>("hero");
    Switch(mount, true);
    EXPECT_EQ(Player::Instance()->category, "goat");
}

TEST_F(ModifiersTest, StuntsAreChangedAndMayGoFirst)
{
    Object& stunts = Object::Create("stunts", nullptr, false);
    auto& trick = stunts.AddComponent<Stunt_Trick>();
    auto& glide = stunts.AddComponent<Stunt_Glide>();
    glide.descriptors = {{"hero", {{}, {}}}};
    stunts.SetActive(true);
    auto& points = Make<Modifier_PlayerTrickMultiplier>();
    auto& delay = Make<Modifier_PlayerFlameDelay>();
    delay.playerCategories = {"hero", "nobody"};
    delay.level = FlamePowerup::Level::Yellow;
    Switch(points, true);
    Switch(delay, true);
    EXPECT_EQ(trick.scoreMultiplier, 2);
    EXPECT_EQ(glide.descriptors[0].glideLevels[0].minGlideDuration, 0);
    EXPECT_EQ(glide.descriptors[0].glideLevels[1].minGlideDuration, 1);
    Switch(points, false);
    EXPECT_EQ(trick.scoreMultiplier, 1);
    Switch(points, true);
    DestroyNow(&stunts);
    Switch(points, false);
    Switch(delay, false);
}

TEST_F(ModifiersTest, EntriesOfACategoryAreChanged)
{
    auto& params = Object::Create("penguins", nullptr, false).AddComponent<SpawnParams>();
    auto& others = Object::Create("goats", nullptr, false).AddComponent<SpawnParams>();
    params.category = "penguin";
    others.category = "goat";
    auto state = [](const SpawnParams& entry) {
        return Concat(int(entry.PreventSpawning()), int(entry.IgnoreRequiredDistance()), " ",
                      entry.MaxActiveSpawnsMultiplier(), " ", entry.SeparationMultiplier());
    };
    Object& all = Object::Create("modifiers", nullptr, false);
    all.AddComponent<Modifier_SpawnParamsPreventSpawning>().category = "penguin";
    all.AddComponent<Modifier_SpawnParamsIgnoreRequiredDistance>().category = "penguin";
    for (float multiplier : {2.0f, 3.0f}) {
        auto& more = all.AddComponent<Modifier_SpawnParamsMaxActiveSpawns>();
        more.category = "penguin";
        more.maxActiveSpawnsMultiplier = multiplier;
    }
    all.AddComponent<Modifier_SpawnParamsSeparationMultiplier>().category = "penguin";
    all.SetActive(true);
    EXPECT_EQ(state(params), "11 6 2");
    EXPECT_EQ(state(others), "00 1 1");
    all.SetActive(false);
    EXPECT_EQ(state(params), "00 1 1");
}

TEST_F(ModifiersTest, AnotherThreatTakesOverBehindThePlayer)
{
    auto& modifier = Make<Modifier_Threat>();
    Object& templates = Object::Create("templates", nullptr, false);
    modifier.prefab = &Object::Create("next", &templates).AddComponent<SomeThreat>();
    Ref<Threat> before = &Object::Create("before").AddComponent<SomeThreat>();
    Switch(modifier, true);
    EXPECT_EQ(Threat::Instance(), before) << "there is nobody to chase";
    Switch(modifier, false);
    Spawn<Player_Skier>("hero");
    Switch(modifier, true);
    EXPECT_FALSE(before);
    ASSERT_TRUE(Threat::Instance());
    EXPECT_EQ(Threat::Instance()->Name(), "next");
    EXPECT_NEAR(Threat::Instance()->GetTransform().WorldPosition().x, -200, 1);
}
