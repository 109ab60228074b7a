// Coins, the chains that they come in, and the way along which these are laid.
#include "threats/Collectable.h"
#include "engine/gui/Label.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Mixing.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "player/Player_Skier.h"
#include "presentation/camera/MainCamera.h"
#include "threats/CollectableChain.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/TrickShotManager.h"
#include "world/GroundLine.h"
#include "world/Location.h"
#include "world/SpawnManager.h"
#include "world/Terrain.h"

#include "tests/player/SlopeGame.h"
#include "tools/riders/Rider.h"

using namespace vantrel;

namespace {

class CollectableTest : public SlopeGame {
protected:
    CollectableTest() : manager(Object::Create("manager").AddComponent<CollectableManager>())
    {
        manager.collisionLayerMask = Ground();
        CollectableChain::ChainCollected.Add([this](Player&, const std::string& category, const std::string& chain) {
            log += Concat(category, " ", chain, ";");
        });
        Collectable_Coin::Collected.Add([this](Collectable_Coin& coin) { coins += coin.coinCount; });
    }

    template <class Kind = Collectable_Coin>
    static Kind& Thing(const char* category = "coin")
    {
        Object& object = Object::Create(category, nullptr, false);
        object.SetLayer(Layers::Number("Collectable"));
        object.AddComponent<CircleCollider2D>().SetTrigger(true);
        Kind& made = object.AddComponent<Kind>();
        made.category = category;
        return made;
    }
    static CollectableChain_Line& LineOf(Collectable& thing, int count, const char* name = "line")
    {
        auto& chain = Object::Create(name, nullptr, false).AddComponent<CollectableChain_Line>();
        chain.collectablePrefab = &thing;
        chain.chainCategory = name;
        chain.lineCount = count;
        chain.radius = 3;
        return chain;
    }
    Player& Hero(Vec3 position)
    {
        auto& actor = Body<Actor_Skier>("hero");
        actor.basePhysics.gravityScale = 0;
        Player& prefab = actor.GetObject().AddComponent<Player_Skier>();
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, position, {});
    }
    // The newest chain that has been laid.
    static CollectableChain& Laid()
    {
        return *Object::Find("Collectables")->Children().back()->GetComponent<CollectableChain>();
    }
    static std::vector<Vec2> Places(const CollectableChain& chain)
    {
        std::vector<Vec2> places;
        for (const Object* one : chain.GetObject().Children())
            places.push_back(one->WorldPosition().XY());
        return places;
    }

    CollectableManager& manager;
    std::string log;
    int coins = 0;
};

// A world whose view is moved by hand.
class CoinWayTest : public CollectableTest {
protected:
    void Begin(CollectableChain& chain)
    {
        Object& eye = Object::Create("eye");
        eye.AddComponent<Camera>();
        camera = &eye.AddComponent<MainCamera>();
        camera->SetEnabled(false);
        Object::Create("terrain").AddComponent<Terrain>();
        manager.maxSpawnAheadDistance = 60;
        manager.AddChainPrefabs({&chain});
        Location::Load(&Object::Create("world", nullptr, false).AddComponent<Location>());
        LookAtStart();
    }
    void LookAtStart() { camera->GetTransform().SetPosition({0, 0, -40}); }
    // Moves the view there, and gives where the chains on the way begin.
    std::vector<float> RideTo(float x)
    {
        std::vector<float> starts;
        while (camera->GetTransform().Position().x < x) {
            camera->GetTransform().Move({1, 0, 0});
            RunSteps(1);
            for (Object* chain : Object::Find("Collectables")->Children())
                if (starts.empty() || chain->WorldPosition().x > starts.back())
                    starts.push_back(chain->WorldPosition().x);
        }
        return starts;
    }

    MainCamera* camera = nullptr;
};

// With the game's own content.
class CoinRideTest : public TestGame {};

} // namespace

TEST_F(CollectableTest, OnlyWholeChainsAreRewarded)
{
    Player& hero = Hero({});
    auto& chain = LineOf(Thing(), 2);
    auto collect = [&](size_t index) {
        Laid().GetObject().Children()[index]->GetComponent<Collectable>()->Collect(hero);
    };
    std::vector<CollectableManager::PositionNode> nodes{{{50, 0, 0}, Vec3::Up}, {{53, 0, 0}, Vec3::Up}};
    manager.SpawnChain(chain, nodes);
    collect(0);
    EXPECT_EQ(log, "");
    collect(0);
    EXPECT_EQ(log, "coin line;");
    EXPECT_EQ(coins, 2);
    EXPECT_FALSE(Laid().HasCollectables());

    manager.SpawnChain(chain, nodes);
    Pool::Despawn(Laid().GetObject().Children()[0]);
    collect(0);
    EXPECT_EQ(log, "coin line;") << "one was lost";

    chain.chainSettings.chainIgnitionLevel = FlamePowerup::Level::None;
    manager.SpawnChain(chain, nodes);
    collect(0);
    collect(0);
    EXPECT_EQ(log, "coin line;") << "no reward is set";

    // A coin that already flies to the hero when its chain goes is his, the rest is gone.
    manager.SpawnChain(chain, nodes);
    Laid().GetObject().Children()[1]->GetComponent<Collectable>()->AttractToPlayer();
    coins = 0;
    manager.ClearCurrentSpawns();
    EXPECT_EQ(coins, 1);
    EXPECT_TRUE(Object::Find("Collectables")->Children().empty());
}

TEST_F(CollectableTest, TouchedOrDrawnInThroughARing)
{
    auto& ring = Object::Create("ring", nullptr, false).AddComponent<CollectableChain_Ring>();
    ring.GetObject().AddComponent<CircleCollider2D>().SetTrigger(true);
    ring.collectablePrefab = &Thing();
    ring.ringRadius = 4;
    ring.radius = 4;
    ring.ringDivisions = 6;
    manager.SpawnChain(ring, {{{20, 0, 0}, Vec3::Up}});
    manager.SpawnChain(LineOf(Thing(), 1), {{{10, 0, 0}, Vec3::Up}});
    Player& hero = Hero({});
    hero.GetActor().SetVelocity({30, 0});
    RunSteps(15);
    EXPECT_EQ(coins, 1) << "only the one in his way";
    RunSteps(40);
    EXPECT_EQ(coins, 7);

    // What is left of the hero after a catch rolls through coins and takes none.
    auto& dead = Body<Actor_Skier>("dead");
    dead.basePhysics.gravityScale = 0;
    PlayerManager::ReplacePlayer(hero, &dead.GetObject().AddComponent<Player_Dead>(), {}, {}, {30, 0}, {});
    manager.SpawnChain(ring, {{{20, 0, 0}, Vec3::Up}});
    manager.SpawnChain(LineOf(Thing(), 1), {{{10, 0, 0}, Vec3::Up}});
    RunSteps(55);
    EXPECT_GT(Player::Instance()->GetTransform().WorldPosition().x, 30);
    EXPECT_EQ(coins, 7);
}

TEST_F(CollectableTest, AMagnetDrawsInWhatLiesAroundTheLiving)
{
    Player& hero = Hero({});
    auto& dead = Body<Actor_Skier>("dead");
    dead.basePhysics.gravityScale = 0;
    Player& caught = *PlayerManager::ReplacePlayer(hero, &dead.GetObject().AddComponent<Player_Dead>(), {}, {}, {}, {});
    Instantiate(Content::Load<Object>("player/MagnetBackpack"));
    manager.SpawnChain(LineOf(Thing(), 1), {{{8, 0, 0}, Vec3::Up}});
    RunSteps(30);
    EXPECT_EQ(coins, 0);
    PlayerManager::ReplacePlayer(caught, &Body<Actor_Skier>("again").GetObject().AddComponent<Player_Skier>(), {}, {},
                                 {}, {});
    RunSteps(30);
    EXPECT_EQ(coins, 1) << "it lay there when he was brought back";
}

TEST_F(CollectableTest, SomeLieAboutOnlyAtTimes)
{
    auto& items = Object::Create("items").AddComponent<ItemManager>();
    items.monthFlags.assign(12, {"", {"easter"}});
    auto& egg = Thing<Collectable_EasterEgg>("egg");
    egg.requiredOnlineFlag = "easter";
    EXPECT_FALSE(egg.CanSpawn());
    items.CheckMonthFlags();
    EXPECT_TRUE(egg.CanSpawn());
    auto& photo = Thing<Collectable_TrickShot>("trickshot");
    EXPECT_TRUE(photo.CanSpawn());
    TrickShotManager::SetDisableAutomaticPhotos(true);
    EXPECT_FALSE(photo.CanSpawn());
}

// Pieces of slope only say where a row begins. What leads down through the air ends on the ground, not in it.
TEST_F(CollectableTest, RowsKeepToTheGroundOfTheirPiece)
{
    // Another way above it.
    Line({{-10, 6}, {100, 6}});
    Object& piece = Object::Create("piece", nullptr, false);
    piece.GetTransform().SetPosition({-10, 0, 0});
    auto& ground = piece.AddComponent<GroundLine>();
    ground.nodes = {{0, 0}, {18, 0}, {20, 0}, {22, -10}, {24, -10}, {100, -10}};
    ground.startSlope = ground.endSlope = 0;
    auto& row = Object::Create("row", &piece).AddComponent<CollectableChainSpawner>();
    row.prefab = Content::Load<CollectableChain>("collectables/mountain/LongLeadPart");
    row.spawnChance = 1;
    row.GetTransform().SetPosition({10, 10, 0});
    row.GetTransform().SetEulerAngles({0, 0, -45});
    for (bool onGround : {false, true}) {
        piece.SetActive(false);
        row.onGround = onGround;
        piece.SetActive(true);
        RunSteps(2);
        std::vector<float> heights;
        for (Vec2 place : Places(Laid()))
            heights.push_back(std::round(place.y * 10) / 10);
        EXPECT_EQ(heights, onGround ? std::vector<float>({1.3f, 1.3f, 1.3f, -8.7f, -8.7f})
                                    : std::vector<float>({10, 5.1f, 1.3f, -4.8f, -8.7f}));
    }
}

// Nobody has to look whether he has caught something.
TEST_F(CollectableTest, WhateverIsCollectedIsHeard)
{
    Instantiate(Content::Load<Object>("core/SoundManager"));
    int kinds = 0;
    for (const std::string& address : Content::Addresses("collectables/")) {
        auto* thing = ThingAs<Object>(Content::LoadThing(address));
        auto* collectable = thing ? thing->GetComponent<Collectable>() : nullptr;
        // Cameras have an answer of their own: the photo.
        if (!collectable || !collectable->collectEffect || collectable->As<Collectable_TrickShot>())
            continue;
        kinds++;
        size_t before = Mixing::Get().voices.size();
        Pool::Spawn(collectable->collectEffect.Get(), Vec3{}, {});
        RunFrames(2);
        EXPECT_GT(Mixing::Get().voices.size(), before) << address;
        RunFrames(240);
    }
    EXPECT_GT(kinds, 3);
}

TEST_F(CoinWayTest, ChainsFollowTheGroundAndRepeatWithTheWorld)
{
    Line({{-100, 20}, {0, 0}, {1000, -200}});
    auto& chain = LineOf(Thing(), 5);
    chain.height = 1;
    chain.spawnSettings.minSeparation = 40;
    chain.spawnSettings.maxSeparation = 120;
    Begin(chain);
    std::vector<float> first = RideTo(700);
    ASSERT_GE(first.size(), 3u);
    auto places = Places(Laid());
    ASSERT_EQ(places.size(), 5u);
    for (size_t i = 0; i < places.size(); i++) {
        EXPECT_NEAR(places[i].y, 1 - places[i].x * 0.2f, 0.1f);
        EXPECT_NEAR(Distance(places[i], places[i > 0 ? i - 1 : 1]), 3, 0.01f);
    }

    // Whatever else draws random numbers, the same world has the same coins, and none where a hut keeps them away.
    Random::Seed(99);
    Location::Instance()->Reload();
    LookAtStart();
    EXPECT_EQ(RideTo(700), first);

    Location::Instance()->Reload();
    LookAtStart();
    Object& hut = Object::Create("hut", nullptr, false);
    hut.GetTransform().SetPosition({first[0] + 5, 0, 0});
    hut.AddComponent<CollectableClearRegion>().size = {20, 1000};
    hut.SetActive(true);
    EXPECT_GT(RideTo(700).at(0), first[0] + 15);
}

TEST_F(CoinWayTest, NoCoinsClimbWhereNobodyRides)
{
    // A wall leads up to a terrace.
    Line({{-100, 0}, {200, 0}, {205, 10}, {1000, 10}});
    auto& chain = LineOf(Thing(), 5);
    chain.spawnSettings.maxInitialHeightAboveGround = chain.spawnSettings.maxDistanceAfterLaunch = 60;
    Begin(chain);
    float highest = 0;
    for (float x = 10; x < 300; x += 10) {
        RideTo(x);
        for (Vec2 place : Places(Laid()))
            highest = std::max(highest, place.y);
    }
    EXPECT_NEAR(highest, 10, 0.5f);
}

TEST_F(CoinWayTest, TheWorldShiftsUnderThem)
{
    Line({{-12000, 0}, {12000, 0}});
    auto& chain = LineOf(Thing(), 3);
    chain.spawnSettings.minSeparation = chain.spawnSettings.maxSeparation = 50;
    Begin(chain);
    RideTo(200);
    float place = Places(Laid())[0].x;
    camera->GetTransform().Move({-200, 0, 0});
    WorldEvents::ShiftOrigin({-200, 0, 0});
    EXPECT_NEAR(Places(Laid())[0].x, place - 200, 0.01f);
    EXPECT_GE(RideTo(200).size(), 3u);
    EXPECT_LT(Object::Find("Collectables")->Children().size(), 6u) << "those behind are taken away";
}

// On the way are gaps without ground, and the world is shifted back to its origin.
TEST_F(CoinRideTest, CoinsNeverCeaseOnARide)
{
    Random::Seed(1);
    Instantiate(Content::Load<Object>("demo/Slopes"));
    RunFrames(60);
    Mission::Instance()->Begin();
    // Coins hang where jumps lead, which a good rider knows.
    Object::Create("rider").AddComponent<Rider>().Begin(*FindSkill("good"), 1);
    int coins = 0;
    Collectable_Coin::Collected.Add([&](Collectable_Coin&) { coins++; });
    for (int part = 1; part <= 3; part++) {
        int before = coins;
        RunFrames(30 * 60);
        EXPECT_GT(coins, before + 3) << "after " << Mission::Instance()->CurrentDistance() << " m";
        if (part == 2)
            Location::Instance()->RecentreOrigin();
    }
    EXPECT_EQ(Mission::Instance()->Purse().PendingCoins(), coins);
}

TEST_F(CoinRideTest, CoinsComeAfterWhatTheyLeadAround)
{
    int coins = Content::Load<CollectableManager>("core/CollectableManager")->maxSpawnAheadDistance;
    int things = Content::Load<SpawnManager>("core/SpawnManager")->spawnDistance;
    for (const char* hurts : {"ice/Frost", "moonlight/Lantern", "town/Fence", "town/StickySnow"}) {
        const auto* region = Content::Load<Object>(Concat("obstacles/", hurts))->GetComponent<CollectableClearRegion>();
        ASSERT_TRUE(region) << hurts;
        EXPECT_LT(float(coins) + region->size.x / 2, float(things)) << hurts;
    }
}

TEST_F(CoinRideTest, CoinsAndTokensShareTheirCorner)
{
    Instantiate(Content::Load<Object>("interface/Interface"));
    Instantiate(Content::Load<Object>("interface/pieces/CoinCount"));
    auto& piece = *GUIPiece::Get<GUIPiece_GameCoinCount>();
    piece.autoHideDelay = 2;
    auto seen = [&] {
        if (!piece.IsShowingCoinsOrTokens())
            return std::string();
        bool isCoins = piece.coinsContainer->GetObject().IsActive();
        return Concat(isCoins ? "coins " : "tokens ",
                      (isCoins ? piece.coinCountText : piece.tokenCountText)->GetText());
    };
    piece.Show();
    RunFrames(10);
    EXPECT_EQ(seen(), "");
    piece.SetCoinCount(12345);
    RunFrames(30);
    EXPECT_EQ(seen(), "coins 12,345");
    // Tokens wait until the coins have been seen.
    piece.SetTokenCount(3);
    RunFrames(60);
    EXPECT_EQ(seen(), "coins 12,345");
    RunFrames(80);
    EXPECT_EQ(seen(), "tokens 3");
    RunFrames(140);
    EXPECT_EQ(seen(), "");
    piece.SetCoinCount(12345);
    RunFrames(5);
    EXPECT_EQ(seen(), "") << "nothing has changed";
    // A present brings coins, which are shown at once, and then tokens have their turn again.
    piece.ShowAddedCoinCount({}, 10);
    RunFrames(30);
    EXPECT_EQ(seen(), "coins 12,345");
    piece.SetTokenCount(4);
    RunFrames(170);
    EXPECT_EQ(seen(), "tokens 4");
    RunFrames(140);
    EXPECT_EQ(seen(), "");
    piece.BlockAutoShow = true;
    piece.SetCoinCount(12346);
    RunFrames(5);
    EXPECT_EQ(seen(), "");
    piece.BlockAutoShow = false;
    RunFrames(5);
    EXPECT_EQ(seen(), "coins 12,346");
}
