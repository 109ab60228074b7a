#include "core/Pool.h"
#include "core/PoolList.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "tests/TestGame.h"
#include "world/Location.h"

using namespace vantrel;

namespace {

class Coin : public Component, public DespawnReceiver {
    COMPONENT(Coin, Component)
public:
    int enabled = 0;
    int despawned = 0;
    static inline PerGame<std::function<void(Coin&)>> s_atEnable;
    static inline PerGame<std::function<void(Coin&)>> s_atDespawn;

    void OnDespawn() override
    {
        despawned++;
        if (*s_atDespawn)
            (*s_atDespawn)(*this);
    }

protected:
    void OnEnabled() override
    {
        enabled++;
        if (*s_atEnable)
            (*s_atEnable)(*this);
    }
};
FIELDS(Coin)

class PoolTest : public TestGame {
protected:
    PoolTest() : pool(Object::Create("Pool").AddComponent<Pool>()), prefab(&MakePrefab("coin")) {}

    static Object& MakePrefab(const char* name)
    {
        Object& made = Object::Create(name, nullptr, false);
        made.AddComponent<Coin>();
        return made;
    }

    Pool& pool;
    Object* prefab;
};

} // namespace

TEST_F(PoolTest, WhatIsDespawnedIsUsedAgainFromTheNextFrameOn)
{
    auto table = Pool::GetTable(prefab);
    Object* first = Pool::Spawn(prefab, {3, 2}, Quat::Euler(0, 0, 90));
    EXPECT_EQ(first->Name(), "coin");
    EXPECT_EQ(first->WorldPosition(), Vec3(3, 2));
    EXPECT_EQ(first->Parent(), &pool.GetObject());

    first->GetTransform().SetScale({1, 3, 1});
    Pool::Despawn(first);
    EXPECT_EQ(first->Parent(), nullptr);
    EXPECT_FALSE(first->IsActive());
    EXPECT_EQ(first->GetComponent<Coin>()->despawned, 1);
    EXPECT_EQ(table->ActiveCount(), 1);
    Object* second = Pool::Spawn(prefab);
    EXPECT_NE(second, first);

    RunFrames();
    EXPECT_EQ(table->ActiveCount(), 1);
    // Given back twice, it would have two owners.
    Pool::Despawn(first);
    RunFrames();
    EXPECT_EQ(Pool::Spawn(prefab, {7, 0}), first);
    EXPECT_EQ(first->WorldPosition(), Vec3(7, 0));
    EXPECT_EQ(first->GetTransform().Scale(), Vec3::One);
    EXPECT_NE(Pool::Spawn(prefab), first);

    // What the pool doesn't know is destroyed.
    Ref<Object> stranger = &Object::Create("stranger");
    Pool::Despawn(stranger);
    RunFrames();
    EXPECT_EQ(stranger.Get(), nullptr);
}

TEST_F(PoolTest, ABodyComesBackAtRest)
{
    prefab->AddComponent<Body2D>();
    Object* coin = Pool::Spawn(prefab);
    coin->GetComponent<Body2D>()->SetVelocity({9, 9});
    coin->GetComponent<Body2D>()->SetAngularVelocity(90);
    Pool::Despawn(coin);
    RunFrames();
    ASSERT_EQ(Pool::Spawn(prefab), coin);
    EXPECT_EQ(coin->GetComponent<Body2D>()->Velocity(), Vec2());
    EXPECT_EQ(coin->GetComponent<Body2D>()->AngularVelocity(), 0);
}

TEST_F(PoolTest, ThePoolSurvivesWhatHooksDo)
{
    auto table = Pool::GetTable(prefab);
    // A coin that gives itself back as soon as it comes isn't lost to the pool.
    Coin::s_atEnable = [](Coin& coin) { Pool::Despawn(&coin); };
    Object* fleeting = Pool::Spawn(prefab);
    Coin::s_atEnable = nullptr;
    EXPECT_FALSE(fleeting->IsActive());
    RunFrames();
    EXPECT_EQ(table->ActiveCount(), 0);
    EXPECT_EQ(Pool::Spawn(prefab), fleeting);

    // A coin that dies with its parent is neither counted nor handed out.
    Object& cart = Object::Create("cart");
    fleeting->SetParent(&cart);
    DestroyNow(&cart);
    EXPECT_EQ(table->ActiveCount(), 0);
    Ref<Object> next = Pool::Spawn(prefab);
    ASSERT_TRUE(next);

    // Given back from below something inactive, it doesn't come to life on the way.
    Object& wreck = Object::Create("wreck");
    next->SetParent(&wreck);
    wreck.SetActive(false);
    Pool::Despawn(next);
    DestroyNow(&wreck);
    RunFrames();
    EXPECT_EQ(next->GetComponent<Coin>()->enabled, 1);
    EXPECT_EQ(Pool::Spawn(prefab), next);

    // A hook that fails keeps nobody from going.
    Coin::s_atDespawn = [](Coin&) { throw std::runtime_error("stuck"); };
    Pool::Despawn(next);
    EXPECT_FALSE(next->IsActive());
    EXPECT_NE(TakeErrors().find("stuck"), std::string::npos);
}

TEST_F(PoolTest, TheWorldFillsAndEmptiesIt)
{
    Object& busy = MakePrefab("busy");
    auto& location = Object::Create("Location").AddComponent<Location>();
    location.preallocations.resize(2);
    location.preallocations[0].prefab = &busy;
    location.preallocations[0].count = 5;
    auto table = Pool::GetTable(&busy);
    Ref<Object> first = Pool::Spawn(&busy);
    Pool::Spawn(&busy);
    Location::Loaded.Raise();
    EXPECT_EQ(table->ActiveCount(), 2);
    // One of the three that the world has had made ahead. Its hooks run only now, when it comes out.
    EXPECT_EQ(Pool::Spawn(&busy)->GetComponent<Coin>()->enabled, 1);

    pool.GetTransform().SetPosition({5, 0});
    Vec3 before = first->WorldPosition();
    WorldEvents::ShiftOrigin(Vec3(-10, 0));
    EXPECT_EQ(first->WorldPosition(), before + Vec3(-10, 0));
    EXPECT_EQ(pool.GetTransform().Position(), Vec3(5, 0));

    // While a world goes nothing comes out, whatever the hooks ask for.
    Ref<Object> born;
    Coin::s_atDespawn = [&](Coin& coin) {
        born = Pool::Spawn(prefab);
        Pool::Despawn(&coin);
    };
    Location::Unloaded.Raise();
    EXPECT_EQ(first.Get(), nullptr);
    EXPECT_FALSE(born.WasSet());
    EXPECT_TRUE(Pool::Tables().empty());
    EXPECT_EQ(table->ActiveCount(), 0);
    EXPECT_EQ(table->Spawn({}, {}), nullptr);
    Coin::s_atDespawn = nullptr;
    EXPECT_NE(Pool::Spawn(&busy), nullptr);
}

TEST_F(PoolTest, AListOfOnesOwn)
{
    Object& panel = Object::Create("panel");
    int made = 0;
    PoolList<Coin> coins(prefab->GetComponent<Coin>(), &panel.GetTransform(), 3, [&](Coin&) { made++; });
    EXPECT_EQ(coins.Count(), 0);
    Coin* first = coins.Spawn();
    for (int i = 0; i < 3; i++)
        coins.Spawn();
    EXPECT_EQ(made, 4);
    EXPECT_EQ(coins.Count(), 4);
    EXPECT_TRUE(coins.IsFull());
    EXPECT_EQ(first->GetObject().Parent(), &panel);

    coins.Despawn(first);
    coins.Despawn(first);
    EXPECT_EQ(coins.Count(), 3);
    EXPECT_FALSE(first->GetObject().IsActive());
    EXPECT_EQ(coins.Spawn(), first);
    EXPECT_EQ(coins.IndexOf(first), 3);
    coins.Reverse();
    EXPECT_EQ(coins[0], first);
    DestroyNow(&first->GetObject());
    coins.DespawnAll();
    EXPECT_EQ(coins.Count(), 0);
    for (int i = 0; i < 3; i++)
        EXPECT_NE(coins.Spawn(), nullptr);
    EXPECT_TRUE(coins.IsFull());
}

TEST_F(PoolTest, PlaceholdersMakeTheirTemplates)
{
    auto place = [&](PrefabReference::InstantiateMode mode) {
        Object& holder = Object::Create("holder", nullptr, false);
        holder.GetTransform().SetPosition({4, 5});
        Object& placeholder = Object::Create("placeholder", &holder);
        auto& reference = placeholder.AddComponent<PrefabReference>();
        reference.prefab = prefab;
        reference.instantiateMode = mode;
        holder.SetActive(true);
        return std::pair(&holder, Ref(&reference));
    };
    prefab->SetActive(true);
    auto [nest, nesting] = place(PrefabReference::InstantiateMode::Nest);
    EXPECT_EQ(TransformUtils::GetPath(nesting->Instance()->GetTransform()), "holder/placeholder/Instance");
    EXPECT_EQ(nesting->GetInstance<Coin>()->enabled, 1);
    EXPECT_EQ(nesting->SpawnDuplicate()->Name(), "coin-Duplicate");

    auto [replace, replaced] = place(PrefabReference::InstantiateMode::Replace);
    EXPECT_FALSE(replaced);
    ASSERT_EQ(replace->Children().size(), 1u);
    EXPECT_EQ(replace->Children()[0]->Name(), "coin");
    EXPECT_EQ(replace->Children()[0]->WorldPosition(), Vec3(4, 5));
}
