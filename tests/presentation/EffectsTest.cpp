// All that flies, sparks and glows.
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "player/Actor.h"
#include "player/PlayerManager.h"
#include "player/effects/FXWaterEffects.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/FXBurnEffects.h"
#include "presentation/effects/FXEffects.h"
#include "presentation/effects/FXTrail.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class EffectsTest : public TestGame {
protected:
    static int Particles(Object& effect)
    {
        int count = 0;
        for (const ParticleSystem* particles : effect.GetComponentsInChildren<ParticleSystem>())
            count += particles->Count();
        return count;
    }
};

TEST_F(EffectsTest, EveryOneIsSeenEachTimeThePoolHandsItOut)
{
    Object::Create("Pool").AddComponent<Pool>();
    int checked = 0;
    std::vector<std::string> addresses = Content::Addresses("effects/");
    for (const std::string& address : Content::Addresses("threats/"))
        addresses.push_back(address);
    for (const std::string& address : addresses) {
        auto* prefab = dynamic_cast<Object*>(Content::LoadThing(address));
        if (!prefab || prefab->GetComponentsInChildren<ParticleSystem>(true).empty())
            continue;
        checked++;
        for (int life = 0; life < 2; life++) {
            Ref<Object> effect = Pool::Spawn(prefab, {}, Quat());
            ASSERT_TRUE(effect) << address;
            // An effect without a part that starts it is started by its owner, here by the test.
            if (!effect->GetComponentInChildren<FXEmissionController>())
                for (ParticleSystem* particles : effect->GetComponentsInChildren<ParticleSystem>())
                    particles->Play();
            int most = 0;
            // Trails are left only where the effect is moved.
            for (int i = 0; i < 90 && most == 0 && effect; i++) {
                effect->GetTransform().SetPosition({float(i) * 10, 0, 0});
                RunFrames();
                most = effect ? Particles(*effect) : 0;
            }
            EXPECT_GT(most, 0) << address << ", life " << life;
            if (effect && effect->IsActiveInHierarchy())
                Pool::Despawn(effect.Get());
            RunFrames(2);
        }
    }
    EXPECT_GT(checked, 100);
}

TEST_F(EffectsTest, FireIsSeenUntilItIsOut)
{
    Object* hero = Instantiate(Content::Load<Object>("player/Hero"), Vec3{0, 100});
    auto* fire = hero->GetComponentInChildren<FXBurnEffects>();
    ASSERT_TRUE(fire);
    RunFrames(10);
    EXPECT_EQ(Particles(fire->GetObject()), 0);
    hero->GetComponent<Actor>()->Burn();
    RunFrames(20);
    EXPECT_GT(Particles(fire->GetObject()), 3);
    // Flames point up, however the hero turns.
    EXPECT_LT(Angle(fire->identityRotationPivot->WorldUp(), Vec3::Up), 1);
    RunFrames(180);
    EXPECT_EQ(Particles(fire->GetObject()), 0);
}

TEST_F(EffectsTest, WaterSplashesWhenItIsLeftFastAndDripsThen)
{
    struct {
        float speed;
        bool splashes;
    } const cases[] = {{12, true}, {8, false}};
    for (auto [speed, splashes] : cases) {
        Object& body = Object::Create("body", nullptr, false);
        body.AddComponent<Body2D>();
        body.AddComponent<CircleCollider2D>();
        auto& actor = body.AddComponent<Actor>();
        actor.basePhysics.gravityScale = 0;
        body.SetActive(true);
        auto& water = *Instantiate(Content::Load<FXWaterEffects>("effects/water/Water"), &body);
        water.SetActor(actor);
        auto stay = [&, speed = speed](float depth, int steps) {
            for (int i = 0; i < steps; i++) {
                actor.SetVelocity({0, speed});
                if (depth > 0)
                    actor.TouchWater({}, {0, 1}, depth + float(i) * 0.001f, 0);
                RunFrames(2);
            }
        };
        stay(0.6f, 3);
        EXPECT_FALSE(water.underwaterTrail->GetObject().IsActive());
        stay(1.2f, 6);
        EXPECT_TRUE(water.underwaterTrail->GetObject().IsActive());
        EXPECT_EQ(water.exitSplashParticles->Count(), 0);
        stay(0, 6);
        EXPECT_FALSE(water.underwaterTrail->GetObject().IsActive());
        EXPECT_EQ(water.exitSplashParticles->Count() > 0, splashes) << speed;
        EXPECT_EQ(water.dripParticles->Count() > 0, splashes) << speed;
        DestroyNow(&body);
    }
}

TEST_F(EffectsTest, WhateverCarriesHimIntoTheSeaSplashes)
{
    Object::Create("Pool").AddComponent<Pool>();
    for (const std::string& address : Content::Addresses("player/")) {
        auto* prefab = dynamic_cast<Object*>(Content::LoadThing(address));
        // A hero who rolls or sticks in snow doesn't get into the sea.
        if (!prefab || !prefab->GetComponent<Player>() || address == "player/HeroSnowball" ||
            address == "player/HeroPiledrive")
            continue;
        SCOPED_TRACE(address);
        Object& body = *Instantiate(prefab, Vec3{0, 100});
        auto& actor = *body.GetComponent<Actor>();
        actor.SetVelocity({20, -75});
        actor.TouchWater({0, 99}, {0, 1}, 0.5f, 75);
        RunFrames();
        const auto* water = body.GetComponentInChildren<FXWaterEffects>();
        EXPECT_TRUE(water && water->enterSplashParticles->Count() > 0);
        DestroyNow(&body);
    }
}

TEST_F(EffectsTest, APushIsSeenInEachLifeOfAMount)
{
    Object::Create("Pool").AddComponent<Pool>();
    for (int life = 0; life < 2; life++) {
        PooledRef mount = Pool::Spawn(Content::Load<Object>("player/HeroOnCork"), {0, 100});
        RunFrames(5);
        auto* trail = mount.Get()->GetComponentInChildren<FXBoostTrail>(true);
        EXPECT_TRUE(trail->GetObject().IsActive()) << life;
        RunFrames(60);
        EXPECT_FALSE(trail->GetObject().IsActive()) << life;
        mount.Despawn();
        RunFrames(2);
    }
}

TEST_F(EffectsTest, TheViewGivesWayBelowHisOwnLandingsAlone)
{
    Object::Create("Pool").AddComponent<Pool>();
    const MainCamera& camera = *Instantiate(Content::Load<Object>("core/MainCamera"))->GetComponent<MainCamera>();
    Object& prefab = Object::Create("hero");
    prefab.SetActive(false);
    prefab.AddComponent<Body2D>();
    prefab.AddComponent<CircleCollider2D>();
    prefab.AddComponent<Actor>().basePhysics.gravityScale = 0;
    auto& hero = prefab.AddComponent<Player>();
    PlayerManager::SpawnPlayer(&hero, PlayerManager::PlayerType::Human_Local, {0, 500}, {});
    RunFrames(2);
    float rest = camera.GetTransform().WorldPosition().y;
    for (float away : {0, 30}) {
        Pool::Spawn(Content::Load<Object>("effects/surface/SnowLanding"), {away, 500}, {});
        float lowest = rest;
        for (int i = 0; i < 30; i++) {
            RunFrames();
            lowest = std::min(lowest, camera.GetTransform().WorldPosition().y);
        }
        EXPECT_NEAR(rest - lowest, away == 0 ? 0.9f : 0, 0.05f) << away;
        EXPECT_NEAR(camera.GetTransform().WorldPosition().y, rest, 0.001f) << away;
    }
}

} // namespace
