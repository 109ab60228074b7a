// Six chasers on one slope: each comes near, catches the hero and keeps its distance when the world is shifted.
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Renderer.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "threats/ThreatDestroyable.h"
#include "threats/chasers/Chomper.h"
#include "threats/chasers/DustStorm.h"
#include "threats/chasers/Police.h"
#include "threats/chasers/Spaceship.h"
#include "threats/chasers/Tornado.h"
#include "threats/chasers/Tsunami.h"
#include "world/Location.h"
#include "world/Terrain.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class ChasersTest : public TestGame {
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
    static Threat& Chase(const std::string& name, float distance)
    {
        Location& world = *Location::Instance();
        world.deadPlayerPrefab = Content::Load<Player>("player/HeroCaught");
        world.spawnSettings.threatPrefab = Content::Load<Threat>("threats/" + name);
        world.SpawnThreat(Player::Instance()->GetTransform().WorldPosition().x - distance);
        return *Threat::Instance();
    }
    static float Lead(const Threat& threat)
    {
        return Player::Instance()->GetTransform().WorldPosition().x - threat.GetTransform().WorldPosition().x;
    }
    static bool IsCaught() { return Player::Instance() && Player::Instance()->IsCaught(); }
    static Ref<ThreatDestroyable> PlaceProp(Vec3 position)
    {
        Object& object = Object::Create("prop", nullptr, false);
        object.GetTransform().SetPosition(position);
        // Like barrels and carts the prop breaks when a chaser reaches it, unless it is lifted.
        object.AddComponent<AvalancheDestroyable>().mode = AvalancheDestroyable::DestroyMode::Disable;
        auto& prop = object.AddComponent<ThreatDestroyable>();
        prop.target = &Object::Create("look", &object).GetTransform();
        object.SetActive(true);
        return &prop;
    }
};

class EachChaserTest : public ChasersTest, public testing::WithParamInterface<const char*> {};

} // namespace

TEST_P(EachChaserTest, ComesNearSurvivesShiftsAndCatches)
{
    Ride();
    Threat& chaser = Chase(GetParam(), 90);
    RunFrames(30);
    EXPECT_FALSE(IsCaught());
    float nearest = Lead(chaser);
    EXPECT_GT(nearest, 60);
    Vec3 lookedAt;
    Player::ViewJumped.Add([&](Vec3 offset) { lookedAt += offset; });
    int frames = 0;
    for (; frames < 60 * 60 && !IsCaught(); frames++) {
        if (frames % 120 == 60) {
            Vec3 before = Player::Instance()->GetTransform().WorldPosition() - chaser.GetTransform().WorldPosition();
            Location::Instance()->RecentreOrigin();
            Vec3 after = Player::Instance()->GetTransform().WorldPosition() - chaser.GetTransform().WorldPosition();
            EXPECT_LT(Distance(before, after), 0.01f);
        }
        // From now on the hero is slow, so that he can be caught.
        if (frames > 240)
            Player::Instance()->GetActor().SetVelocity({12, Player::Instance()->GetActor().Velocity().y});
        lookedAt = Player::Instance()->LookAtPos();
        RunFrames();
        nearest = std::min(nearest, Lead(chaser));
        // The chaser neither runs away nor falls through the world.
        ASSERT_LT(std::fabs(Lead(chaser)), 160);
        Vec3 place = chaser.GetTransform().WorldPosition();
        float ground = PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(place.y);
        ASSERT_TRUE(chaser.As<Tsunami>() || std::fabs(place.y - ground) < 12) << place.y - ground;
    }
    EXPECT_TRUE(IsCaught()) << "nearest " << nearest;
    EXPECT_GT(frames, 60);
    EXPECT_LT(Distance(Player::Instance()->LookAtPos(), lookedAt), 1.5f) << "the picture jumps";
    // The chaser that holds him stays, also through another shift.
    Location::Instance()->RecentreOrigin();
    RunFrames(120);
    EXPECT_EQ(Threat::Instance(), &chaser);
    EXPECT_LT(std::fabs(chaser.GetTransform().WorldPosition().x), 1000);
}

INSTANTIATE_TEST_SUITE_P(Chasers, EachChaserTest,
                         testing::Values("Tornado", "Spaceship", "Chomper", "Police", "Tsunami", "DustStorm"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(EachChaserTest, IsFasterOnHard)
{
    Ride();
    Threat& chaser = Chase(GetParam(), 90);
    RunFrames(4);
    float closeSpeed = chaser.closeSpeed, farSpeed = chaser.farSpeed;
    Instantiate(Content::Load<Object>("missions/HardRide"));
    RunFrames(4);
    EXPECT_NEAR(chaser.closeSpeed, closeSpeed + 0.6f, 0.1f);
    EXPECT_NEAR(chaser.farSpeed, farSpeed + 6.4f, 0.1f);
}

TEST_F(ChasersTest, WhatFliesWithTornadoOrSaucerGoesAndComesBackWhole)
{
    Ride();
    for (const char* name : {"Tornado", "Spaceship"}) {
        SCOPED_TRACE(name);
        Threat& chaser = Chase(name, 60);
        RunFrames(2);
        auto prop = PlaceProp(chaser.GetTransform().WorldPosition() + Vec3{1, 0.5f});
        RunFrames(20);
        ASSERT_TRUE(prop->IsContainedByThreat());
        EXPECT_GT(prop->target->WorldPosition().y - chaser.GetTransform().WorldPosition().y, 1);
        for (int i = 0; i < 600 && prop->target->GetObject().IsActive(); i++)
            RunFrames();
        EXPECT_FALSE(prop->target->GetObject().IsActive());
        prop->GetObject().SetActive(false);
        prop->GetObject().SetActive(true);
        EXPECT_TRUE(prop->target->GetObject().IsActive());
        EXPECT_EQ(prop->target->Position(), Vec3());
        EXPECT_EQ(prop->target->Scale(), Vec3::One);
        EXPECT_TRUE(prop->GetComponent<AvalancheDestroyable>()->IsEnabled());
        DestroyNow(&prop->GetObject());
        DestroyNow(&chaser.GetObject());
    }
}

TEST_F(ChasersTest, ThePolicemanWindsUpLeapsAndIsPickedUpAgain)
{
    Ride();
    Police& police = *Chase("Police", 40).As<Police>();
    RunFrames(4);
    Ref<Policeman> man = police.GetComponentInChildren<Policeman>();
    ASSERT_TRUE(man && man->CanAttack());
    for (int i = 0; i < 3600 && !man->IsAttacking(); i++) {
        Player::Instance()->GetActor().SetVelocity({12, Player::Instance()->GetActor().Velocity().y});
        RunFrames();
    }
    EXPECT_LT(Lead(police), police.attackPlayerDistance + 1);
    int windUp = 0;
    for (; windUp < 120 && !man->IsLaunched(); windUp++)
        RunFrames();
    EXPECT_NEAR(float(windUp) / 60, man->launchDelay, 0.1f);
    Vec3 place = man->GetTransform().WorldPosition();
    EXPECT_TRUE(police.Contains(place + Vec3{1.5f, 1}));
    EXPECT_FALSE(police.Contains(place + Vec3{1.5f, 3}));
    Vec3 before = place - police.GetTransform().WorldPosition();
    Location::Instance()->RecentreOrigin();
    EXPECT_LT(Distance(man->GetTransform().WorldPosition() - police.GetTransform().WorldPosition(), before), 0.01f);
    // The policeman is left behind, far from his car.
    man->GetTransform().Move({-30, 0});
    RunFrames(4);
    const Transform& figure = *man->GetTransform().Find("Figure");
    EXPECT_LT(figure.Position().x, -10) << "he is seen to come back";
    RunFrames(30);
    EXPECT_LT(figure.Position().Length(), 0.01f);
    EXPECT_TRUE(man->IsAttachedToVehicle());
}

TEST_F(ChasersTest, TheGulpShakesIciclesLooseBeforeItIsThere)
{
    Ride();
    Vec3 place = Chase("Chomper", 90).GetTransform().WorldPosition() + Vec3{30, 0};
    place.y = PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(0);
    Pool::Spawn(Content::Load<Object>("obstacles/ice/Curtain"), place);
    int framesOfFalling = 0;
    for (int frame = 0; frame < 180; frame++) {
        RunFrames();
        auto icicles = Pool::GetTable(Content::Load<Object>("props/ice/FallingIcicle"));
        framesOfFalling += icicles && icicles->ActiveCount() > 0;
    }
    EXPECT_GT(framesOfFalling, 15);
}

TEST_F(ChasersTest, TheArchOfACurtainFallsOnceTheGulpIsBelowIt)
{
    Ride();
    Threat& gulp = Chase("Chomper", 90);
    for (int time : {1, 2}) {
        SCOPED_TRACE(time);
        Vec3 place = gulp.GetTransform().WorldPosition() + Vec3{30, 0};
        place.y = PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(0);
        Object* curtain = Pool::Spawn(Content::Load<Object>("obstacles/ice/Curtain"), place);
        for (int frame = 0; frame < 300 && curtain->IsActive(); frame++)
            RunFrames();
        auto falling = Pool::GetTable(Content::Load<Object>("effects/ice/ArchFalls"));
        ASSERT_TRUE(falling && falling->ActiveCount() == 1);
        const Transform& arch = falling->ActiveObjects()[0]->GetComponentInChildren<MeshRenderer>()->GetTransform();
        auto height = [&] { return arch.ToWorld({0, 18}).y - place.y; };
        EXPECT_NEAR(height(), 18, 1) << "it leaps";
        RunFrames(45);
        EXPECT_LT(height(), 0);
        EXPECT_GT(arch.ToWorld({10, -4, 9}).z, 2) << "a foot comes out of the ice in front of the way";
        Pool::Despawn(curtain);
        RunFrames(120);
        EXPECT_EQ(falling->ActiveCount(), 0);
    }
}

TEST_F(ChasersTest, DustShootsUpToAHeroWhomTheStormCatchesFarAboveItself)
{
    Ride();
    auto& storm = *Chase("DustStorm", 90).As<DustStorm>();
    auto gustTop = [&storm] { return storm.gust->ToWorld({0, 1}).XY(); };
    auto heightOfGust = [&] { return gustTop().y - storm.GetTransform().WorldPosition().y; };
    for (float ahead = 30; ahead > -10 && !IsCaught(); ahead -= 0.25f) {
        Vec3 front = storm.GetTransform().WorldPosition();
        Player::Instance()->GetTransform().SetWorldPosition(front + Vec3{ahead, 40});
        RunFrames();
        if (ahead > 15) {
            EXPECT_LT(heightOfGust(), 12);
        }
    }
    ASSERT_TRUE(IsCaught());
    EXPECT_TRUE(storm.gustParticles->IsEmitting());
    EXPECT_LT(Distance(gustTop(), Player::Instance()->GetTransform().WorldPosition().XY()), 5);
    // In a match others ride on, and the gust must not stay up.
    Player::Instance()->GetTransform().Move({-40, 0});
    RunFrames(90);
    EXPECT_FALSE(storm.gustParticles->IsEmitting());
    EXPECT_LT(heightOfGust(), 12);
}

TEST_F(ChasersTest, WhatIsPressedThroughTheGroundComesUpAgain)
{
    Ride();
    for (const char* name : {"Chomper", "Police", "DustStorm"}) {
        SCOPED_TRACE(name);
        Threat& chaser = Chase(name, 60);
        RunFrames(30);
        Vec3 above = chaser.GetTransform().WorldPosition();
        // There is ground further down as well, where the chaser must not stay.
        Object& cellar = Object::Create("cellar");
        cellar.SetLayer(Layers::Number("Ground"));
        cellar.AddComponent<EdgeCollider2D>().SetPoints(
            {{above.x - 200, above.y - 150}, {above.x + 200, above.y - 150}});
        chaser.GetTransform().Move({0, -40});
        RunFrames(60);
        Vec3 place = chaser.GetTransform().WorldPosition();
        EXPECT_NEAR(place.y, PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(-999), 6);
        DestroyNow(&cellar);
        DestroyNow(&chaser.GetObject());
    }
}

// Far behind the hero the slope has been taken away. After the run there is no hero to lead the chasers back.
TEST_F(ChasersTest, AChaserComesBackToTheSlopeFromWhereItIsGone)
{
    Ride();
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    const Terrain& slope = *Terrain::Instance();
    for (const char* name : {"Chomper", "Police"}) {
        SCOPED_TRACE(name);
        Location::Instance()->spawnSettings.threatPrefab = Content::Load<Threat>(Concat("threats/", name));
        Location::Instance()->SpawnThreat(slope.Chunks().front().bounds.min.x - 40);
        Threat& chaser = *Threat::Instance();
        RunFrames(6 * 60);
        Vec3 place = chaser.GetTransform().WorldPosition();
        EXPECT_TRUE(slope.IsPositionInBounds(place.x));
        EXPECT_NEAR(place.y, PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(-999), 6);
        DestroyNow(&chaser.GetObject());
    }
}
