// What others do to this player, on his own device.
#include "core/TimeScaleManager.h"
#include "engine/system/Log.h"
#include "net/BlackboardPlayer.h"
#include "net/NetClient.h"
#include "net/powerups/MissileBehaviour.h"
#include "net/powerups/ObeliskBehaviour.h"
#include "net/powerups/PowerupKinds.h"
#include "net/powerups/PowerupManager.h"
#include "net/powerups/PowerupOwner.h"
#include "player/PlayerManager.h"
#include "player/Player_Skier.h"
#include "player/contacts/Hazard.h"
#include "tests/player/SlopeGame.h"
#include "world/Location.h"
#include "world/life/ReactiveProps.h"

using namespace vantrel;

namespace {

constexpr int Greta = 7;

class PowerupsTest : public SlopeGame {
protected:
    PowerupsTest() : manager(Object::Create("Powerups").AddComponent<PowerupManager>())
    {
        Log::AddListener(Hear);
        s_warnings.clear();
    }
    ~PowerupsTest() override { Log::RemoveListener(Hear); }

    static void Hear(Severity, std::string_view line) { s_warnings += Concat(line, "\n"); }
    template <class Kind>
    static Kind& Template(const char* name)
    {
        return Object::Create(name, nullptr, false).AddComponent<Kind>();
    }
    Player& Hero(Vec3 position)
    {
        auto& actor = Body<Actor_Skier>("hero");
        actor.basePhysics.gravityScale = 0;
        auto& prefab = actor.GetObject().AddComponent<Player_Skier>();
        prefab.invulnerabilitySettings.initialInvulnerabilityTime = 0;
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, position, {});
    }

    static inline std::string s_warnings;
    PowerupManager& manager;
};

TEST_F(PowerupsTest, CopiesOfAKindActTogetherAndNoneOutlivesItsWorld)
{
    auto& client = Object::Create("Client").AddComponent<NetClient>();
    manager.SetPowerupList({Content::Load<Powerup>("powerups/Powerup_Reverse")});
    auto use = [&](const char* name) {
        BlackboardMessage message(BlackboardMessageType::ApplyPowerup, name, Greta);
        client.BlackboardMessageReceived.Raise(message);
    };
    RunFrames();
    EXPECT_FALSE(*Player::ReverseControls);
    use("Nonsense");
    EXPECT_FALSE(*Player::ReverseControls);
    use("Powerup_Reverse");
    RunFrames(180);
    use("Powerup_Reverse");
    // Nearly three seconds after the end of the first one the second one still acts.
    RunFrames(280);
    EXPECT_TRUE(*Player::ReverseControls);
    RunFrames(30);
    EXPECT_FALSE(*Player::ReverseControls);

    use("Powerup_Reverse");
    EXPECT_TRUE(*Player::ReverseControls);
    Location::Unloaded.Raise();
    RunFrames();
    EXPECT_FALSE(*Player::ReverseControls);
    EXPECT_TRUE(manager.GetObject().Children().empty());
    // The next world doesn't have it, and nothing happens.
    use("Powerup_Reverse");
    EXPECT_FALSE(*Player::ReverseControls);
}

TEST_F(PowerupsTest, MissilesFlyToWhereHeWillBe)
{
    struct {
        Vec2 target, velocity, aim;
    } cases[] = {
        {{100, 0}, {0, 0}, {100, 0}},
        // The hero comes towards the missile at half its speed.
        {{90, 0}, {-25, 0}, {60, 0}},
        {{30, 0}, {0, 40}, {30, 40}},
        // Somebody on a rocket is faster than the missile, and is only hit when he comes towards it.
        {{130, 0}, {-80, 0}, {50, 0}},
        {{100, 0}, {80, 0}, {100, 0}},
        {{100, 0}, {0, 80}, {100, 0}},
        {{100, 0}, {50, 0}, {100, 0}},
        {{0, 0}, {50, 0}, {0, 0}},
    };
    for (auto& [target, velocity, aim] : cases) {
        Vec2 found = MissileBehaviour::InterceptionPoint({}, 50, target, velocity);
        EXPECT_LT(Distance(found, aim), 0.01f) << target.x << ": " << found.x << " " << found.y;
    }
}

TEST_F(PowerupsTest, AMissileAnswersOnceWhateverBecomesOfItAndOfHim)
{
    Object::Create("Time").AddComponent<TimeScaleManager>();
    Player& hero = Hero({0, 100, 0});
    // The coin magnet that the hero wears lies in his layer, too, and must not hide him from a missile.
    auto& magnet = Object::Create("magnet").AddComponent<CircleCollider2D>();
    magnet.GetObject().SetLayer(Layers::Number("Player"));
    magnet.GetTransform().SetPosition({0, 100, 0});
    magnet.SetTrigger(true);
    magnet.SetRadius(12);
    struct {
        Hazard::OnHitBehaviour onHit;
        float invulnerability;
        const char* answer;
    } cases[] = {
        {Hazard::OnHitBehaviour::Despawn, 0, "owner:7, hitPlayer:true"},
        {Hazard::OnHitBehaviour::Nothing, 0, "owner:7, hitPlayer:true"},
        {Hazard::OnHitBehaviour::Despawn, 100, "owner:7, hitPlayer:false"},
    };
    for (auto& [onHit, invulnerability, answer] : cases) {
        auto& missile = Template<MissileBehaviour>("missile");
        missile.collisionLayerMask = Layers::Mask("Player");
        missile.warningDuration = 0;
        missile.GetObject().AddComponent<PowerupOwner>();
        missile.GetObject().AddComponent<Hazard>().onHit = onHit;
        hero.SetInvulnerabilityTimer(invulnerability);
        s_warnings.clear();
        Object* flying = Pool::Spawn(&missile.GetObject(), {50, 100, 0});
        flying->GetComponent<PowerupOwner>()->SetOwnerPlayerUID(Greta);
        float slowest = 1;
        for (int i = 0; i < 600; i++) {
            RunFrames();
            slowest = std::min(slowest, Time::Scale());
        }
        EXPECT_LT(slowest, 0.15f);
        EXPECT_EQ(Time::Scale(), 1);
        size_t first = s_warnings.find("return speech");
        ASSERT_NE(first, s_warnings.npos);
        EXPECT_NE(s_warnings.find(answer, first), s_warnings.npos) << s_warnings;
        EXPECT_EQ(s_warnings.find("return speech", first + 1), s_warnings.npos) << s_warnings;
        EXPECT_EQ(flying->IsActive(), onHit == Hazard::OnHitBehaviour::Nothing);
    }
}

TEST_F(PowerupsTest, AStoneTellsOnceWhetherItWasAnyGood)
{
    auto& powerup = Template<Powerup>("Powerup_Obelisk");
    manager.SetPowerupList({&powerup});
    Player& hero = Hero({0, 0, 0});
    struct {
        float height, invulnerability;
        const char* answer;
    } cases[] = {{0, 0, "speech for hit"}, {0, 100, "speech for denied"}, {9, 0, "speech for denied"}};
    for (auto& [height, invulnerability, answer] : cases) {
        auto& stone = Template<ObeliskBehaviour>("stone");
        stone.ownerLabelAttachPoint = &stone.GetObject();
        stone.GetObject().AddComponent<Erupt>();
        stone.GetObject().AddComponent<PowerupOwner>();
        stone.GetObject().AddComponent<Hazard_Rect>().onHit = Hazard::OnHitBehaviour::Nothing;
        Object* standing = Pool::Spawn(&stone.GetObject(), {5, 0, 0});
        standing->GetComponent<PowerupOwner>()->SetOwnerPlayerUID(Greta);
        hero.SetInvulnerabilityTimer(invulnerability);
        s_warnings.clear();
        for (float x = 0; x < 20; x++) {
            hero.GetTransform().SetPosition({x, height, 0});
            RunSteps(1);
        }
        size_t first = s_warnings.find("return speech");
        ASSERT_NE(first, s_warnings.npos);
        EXPECT_NE(s_warnings.find(answer, first), s_warnings.npos) << s_warnings;
        EXPECT_EQ(s_warnings.find("return speech", first + 1), s_warnings.npos) << s_warnings;
        Pool::Despawn(standing);
        hero.GetTransform().SetPosition({});
        RunSteps(2);
    }
}

TEST_F(PowerupsTest, ARocketUnfoldsForHalfASecondAndIsGone)
{
    Player& hero = Hero({0, 100, 0});
    Player* rocket = hero.Mount(Content::Load<PlayerReference>("player/RocketReference")->playerPrefab, {0, 100, 0}, {},
                                false, {30, 0}, nullptr, true);
    ASSERT_NE(rocket, &hero);
    auto speed = [&] { return rocket->GetActor().Velocity().Length(); };
    RunSteps(13);
    EXPECT_LT(speed(), 40);
    RunSteps(4);
    EXPECT_NEAR(speed(), 80, 3);
}

} // namespace
