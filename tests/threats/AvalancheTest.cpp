// The avalanche: whom it reaches, what it takes along, and how it grows.
#include "threats/Avalanche.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/picture/ParticleSystem.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/Hazard.h"
#include "presentation/camera/MainCamera.h"
#include "threats/AvalancheTendril.h"
#include "threats/ThreatDestroyable.h"
#include "threats/ThreatModifiers.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class AvalancheTest : public TestGame {
protected:
    static void Ride()
    {
        Instantiate(Content::Load<Object>("demo/Slopes"));
        RunFrames(60);
        Location::Load(Content::Load<Location>("test/Slope"));
        RunFrames(10);
        Mission::Instance()->Begin();
        RunFrames(160);
    }
    // Begins at this distance behind the hero.
    static Avalanche& Spawn(float distance, const char* prefab = "threats/Avalanche")
    {
        Location::Instance()->spawnSettings.threatPrefab = Content::Load<Threat>(prefab);
        Location::Instance()->SpawnThreat(Player::Instance()->GetTransform().WorldPosition().x - distance);
        return *static_cast<Avalanche*>(Threat::Instance().Get());
    }
    // A place, by its distance from the front and its height above the ground.
    static Vec3 At(const Avalanche& avalanche, float ahead, float height)
    {
        float x = avalanche.GetTransform().WorldPosition().x + ahead;
        return {x, PhysicsManager::Instance()->GetGroundHeight(x).value() + height};
    }
    static void ExpectBody(const Avalanche& avalanche)
    {
        EXPECT_FALSE(avalanche.Contains(At(avalanche, 0.5f, 0.5f)));
        EXPECT_TRUE(avalanche.Contains(At(avalanche, -1, 1)));
        EXPECT_FALSE(avalanche.Contains(At(avalanche, 1, 5)));
        EXPECT_TRUE(avalanche.Contains(At(avalanche, -15, 9)));
        EXPECT_FALSE(avalanche.Contains(At(avalanche, -15, 14)));
        EXPECT_FALSE(avalanche.Contains(At(avalanche, -15, -1)));
    }
};

} // namespace

TEST_F(AvalancheTest, HoldsABodyThatItsSnowCoversAtAnyFrameRateAndAfterAShiftOfTheWorld)
{
    Ride();
    Avalanche& avalanche = Spawn(60);
    for (int framesPerSecond : {60, 15}) {
        SCOPED_TRACE(framesPerSecond);
        RunFrames(framesPerSecond * 2, 1.0 / framesPerSecond);
        ExpectBody(avalanche);
    }
    float before = avalanche.GetTransform().WorldPosition().x;
    Location::Instance()->RecentreOrigin();
    EXPECT_LT(avalanche.GetTransform().WorldPosition().x, before - 50);
    ExpectBody(avalanche);
    RunFrames(2);
    ExpectBody(avalanche);
}

TEST_F(AvalancheTest, ItsPowderFliesBeforeItIsSeenWhicheverWayTheSlopeRuns)
{
    Ride();
    Avalanche& avalanche = Spawn(60);
    RunFrames(60);
    const auto& powder = *avalanche.GetObject().GetComponentInChildren<ParticleSystem>();
    MainCamera& camera = *MainCamera::Instance();
    for (bool isMirrored : {false, true}) {
        SCOPED_TRACE(isMirrored);
        camera.SnapFlipHorizontal(isMirrored);
        RunFrames(2);
        float edge = float(camera.GetCameraLeftPosX(0)), width = float(camera.GetCameraRightPosX(0)) - edge;
        for (float screensBehind : {0.0f, 2.0f, 0.2f}) {
            float height = Player::Instance()->GetTransform().WorldPosition().y;
            avalanche.GetTransform().SetWorldPosition({edge - width * screensBehind, height, 0});
            RunFrames(2);
            EXPECT_EQ(powder.IsEmitting(), screensBehind < 1) << screensBehind;
        }
    }
}

TEST_F(AvalancheTest, CatchesWhoComesDownOnItFromFarAbove)
{
    Ride();
    Location::Instance()->deadPlayerPrefab = Content::Load<Player>("player/HeroInSnow");
    Avalanche& avalanche = Spawn(60);
    bool isCaught = false;
    Mission::PlayerKilled.Add([&] { isCaught = true; });
    float x = Player::Instance()->GetTransform().WorldPosition().x, front = avalanche.GetTransform().WorldPosition().x;
    float lastStep = 0, jolt = 0;
    for (int frame = 0; frame < 600; frame++) {
        // Slower than the avalanche.
        x += 0.2f;
        float ground = PhysicsManager::Instance()->GetGroundHeight(x).value();
        Player::Instance()->GetTransform().SetWorldPosition({x, ground + 40});
        Player::Instance()->GetActor().SetVelocity({12, 0});
        RunFrames(1);
        float step = avalanche.GetTransform().WorldPosition().x - front;
        front += step;
        if (frame > 0)
            jolt = std::max(jolt, std::fabs(step - lastStep));
        lastStep = step;
    }
    EXPECT_LT(jolt, 0.15f);
    EXPECT_FALSE(isCaught);
    EXPECT_GT(front, x + 10);
    RunFrames(180);
    EXPECT_TRUE(isCaught);
}

TEST_F(AvalancheTest, TakesAlongWhatItReaches)
{
    Ride();
    Avalanche& avalanche = Spawn(60);
    RunFrames(60);
    Object& piece = Object::Create("piece", nullptr, false);
    Object& rock = Object::Create("rock", &piece);
    rock.AddComponent<AvalancheDestroyable>().mode = AvalancheDestroyable::DestroyMode::Disable;
    Object& goat = Object::Create("goat", &piece);
    Object& look = Object::Create("look", &goat);
    goat.AddComponent<ThreatDestroyable>().target = &look.GetTransform();
    Object* laid = Pool::Spawn(&piece, At(avalanche, 25, 1));
    Object *laidRock = &laid->GetTransform().Find("rock")->GetObject(),
           *laidLook = &laid->GetTransform().Find("goat")->Find("look")->GetObject();
    auto* prop = laidLook->Parent()->GetComponent<ThreatDestroyable>();
    ASSERT_EQ(ThreatDestroyable::FreeInstances(), std::vector{prop});

    RunFrames(180);
    EXPECT_FALSE(laidRock->IsActive());
    EXPECT_FALSE(laidLook->IsActive());
    EXPECT_TRUE(ThreatDestroyable::FreeInstances().empty());
    EXPECT_EQ(ThreatDestroyable::BoundInstances(), std::vector{prop});

    // When the piece of slope is laid again further down all on it is whole.
    Pool::Despawn(laid);
    RunFrames(2);
    EXPECT_TRUE(ThreatDestroyable::BoundInstances().empty());
    ASSERT_EQ(Pool::Spawn(&piece, At(avalanche, 100, 1)), laid);
    EXPECT_TRUE(laidRock->IsActiveInHierarchy());
    EXPECT_TRUE(laidLook->IsActiveInHierarchy());
    EXPECT_EQ(ThreatDestroyable::FreeInstances(), std::vector{prop});
}

TEST_F(AvalancheTest, ShakesIceLooseOnceEachTimeThatItIsLaid)
{
    Ride();
    Avalanche& avalanche = Spawn(60);
    RunFrames(60);
    auto* prefab = Content::Load<Object>("obstacles/mountain/Curtain");
    auto* icicle = Content::Load<Object>("props/ice/FallingIcicle");
    int hits = 0;
    for (int laid = 1; laid <= 2; laid++) {
        Object* curtain = Pool::Spawn(prefab, At(avalanche, 25, 0));
        if (laid == 1)
            curtain->GetComponentInChildren<Hazard>()->OnHitCallback.Add([&](bool) { hits++; });
        int framesOfFalling = 0;
        for (int frame = 0; frame < 180; frame++) {
            RunFrames();
            auto icicles = Pool::GetTable(icicle);
            framesOfFalling += icicles && icicles->ActiveCount() > 0;
        }
        EXPECT_EQ(hits, laid);
        EXPECT_GT(framesOfFalling, 15) << "they burst in the ice";
        Pool::Despawn(curtain);
        RunFrames(2);
    }
}

TEST_F(AvalancheTest, OfLavaThrowsOutWhatMayBurn)
{
    Ride();
    // So close that the avalanche is seen.
    Avalanche& avalanche = Spawn(24, "threats/LavaAvalanche");
    RunFrames(30);
    auto* prefab = Content::Load<ThreatDestroyable>("creatures/GoatRunning");
    ASSERT_TRUE(prefab->allowLavaBurn);
    ThreatDestroyable* goat = Pool::Spawn(prefab, At(avalanche, -4, 2));
    float highest = 0;
    for (int frame = 0; goat->GetObject().IsActive() && frame < 300; frame++) {
        RunFrames();
        highest = std::max(highest, goat->TargetPos().y - At(avalanche, 0, 0).y);
    }
    EXPECT_FALSE(goat->GetObject().IsActive()) << "she never leaves the picture";
    EXPECT_GT(highest, 5);
}

TEST_F(AvalancheTest, GrowsInStagesWithTheRun)
{
    Ride();
    Avalanche& avalanche = Spawn(100);
    avalanche.closeSpeed = 20;
    avalanche.farSpeed = 40;
    avalanche.trailHeight = 10;
    int start = Mission::Instance()->CurrentDistance();
    avalanche.distanceModifiers = {{float(start), 2, 4, 1, 0}, {100, 10, 5, 2, 0}};
    for (int i = 0; i < 4; i++) {
        RunFrames(45);
        float second = Clamp01(float(Mission::Instance()->CurrentDistance() - start) / 100);
        EXPECT_NEAR(avalanche.closeSpeed, 24 + 5 * second, 0.25f);
        EXPECT_NEAR(avalanche.farSpeed, 42 + 10 * second, 0.25f);
        EXPECT_NEAR(avalanche.trailHeight, 11 + 2 * second, 0.25f);
    }
    ASSERT_GT(Mission::Instance()->CurrentDistance(), start + 100);
    for (int i = 0; i < 2; i++)
        Object::Create("harder").AddComponent<Modifier_ThreatSpeed>();
    RunFrames(1);
    EXPECT_NEAR(avalanche.closeSpeed, 29 * 1.5625f + 10, 0.25f);
    EXPECT_NEAR(avalanche.farSpeed, 52 * 4 + 10, 0.25f);
    EXPECT_NEAR(avalanche.trailHeight, 13 + 10, 0.25f);
    // A copy of the grown one doesn't grow once more.
    Avalanche& next = *Instantiate(&avalanche);
    RunFrames(1);
    EXPECT_NEAR(next.trailHeight, avalanche.trailHeight, 0.25f);
}

TEST_F(AvalancheTest, StreaksOfSnowLandRaceOnOverTheSlopeAndEnd)
{
    Ride();
    Vec3 start = Player::Instance()->GetTransform().WorldPosition() + Vec3{-20, 6, 0};
    auto* prefab = Content::Load<AvalancheTendril>("threats/SnowTendril");
    // A streak's second life is as long and as fast as its first.
    for (int life = 0; life < 2; life++) {
        AvalancheTendril* streak = Pool::Spawn(prefab, start);
        RunFrames(40);
        Vec3 place = streak->GetTransform().WorldPosition();
        EXPECT_GT(place.x, start.x + 35);
        EXPECT_NEAR(place.y, PhysicsManager::Instance()->GetGroundHeight(place.x).value(), 0.1f);
        EXPECT_TRUE(streak->GetObject().IsActive());
        // Streaks glide, also between two steps.
        for (int frame = 0; frame < 2; frame++) {
            RunFrames(1);
            float x = streak->GetTransform().WorldPosition().x;
            EXPECT_GT(x, std::exchange(place.x, x) + 0.5f);
        }
        RunFrames(int(prefab->lifetime * 60) - 38);
        EXPECT_FALSE(streak->GetObject().IsActive());
    }
}
