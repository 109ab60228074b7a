// The seven slopes without their game: each is laid before the hero as he rides, and what lives there hunts him down.
// What they need is linked here, and nothing above them.
#include "core/GameManager.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "player/Attachment.h"
#include "player/PlayerManager.h"
#include "player/Player_Mounted.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "world/Location.h"
#include "world/Ride.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

// Stands in for the mission: the hero rides, and nothing is at stake.
class Outing : public Component, public Ride {
    COMPONENT(Outing, Component)
public:
    int CurrentDistance() const override
    {
        const Player* player = Player::Instance();
        return player
                   ? int(player->GetTransform().WorldPosition().x - Location::Instance()->AccumulatedOriginOffset().x)
                   : 0;
    }
    int BestDistance() const override { return 0; }
    bool IsStopped() const override { return false; }
    bool IsRunningOrStopped() const override { return true; }
    bool IsMultiplayer() const override { return false; }
    bool ShowDistanceSigns() const override { return true; }
    StartingMount* GetCurrentStartingMount() const override { return nullptr; }
    Ref<Object> CurrentStartingMountNPC() const override { return nullptr; }
    Player* GetDefaultPlayerPrefab() const override
    {
        return Content::Load<Object>("player/Hero")->GetComponent<Player>();
    }
    Attachment* GetPlayerAttachment() const override { return nullptr; }

protected:
    void OnCreated() override
    {
        s_now = this;
        PlayerManager::Hero = this;
    }
};

FIELDS(Outing)

class SlopeTest : public TestGame, public testing::WithParamInterface<const char*> {
protected:
    SlopeTest()
    {
        for (const char* manager : {"AssetManager", "Pool", "PhysicsManager", "MainCamera", "Terrain", "SpawnManager",
                                    "BackgroundSpawnManager", "CollectableManager"})
            CreateManagers({Content::Load<Object>(Concat("core/", manager))}, nullptr);
        Object::Create("outing").AddComponent<Outing>();
        // No screen directs the camera here, so the test moves it.
        MainCamera::Instance()->SetEnabled(false);
    }
    static Vec3 Place() { return Player::Instance()->GetTransform().WorldPosition(); }
    static void Watch(Vec3 place) { MainCamera::Instance()->GetTransform().SetWorldPosition(place - Vec3{0, 0, 40}); }
};

} // namespace

TEST_P(SlopeTest, IsLaidAndHuntedDown)
{
    Location::Load({Concat("world/", GetParam())});
    RunFrames(10);
    ASSERT_TRUE(Location::Instance());
    Vec3 start = Location::Instance()->StartPos();
    PlayerManager::SpawnPlayer(PlayerManager::GetHeroPrefab(), PlayerManager::PlayerType::Human_Local, start, {});
    Location::Instance()->SpawnThreat(start.x - 200);
    // Content of tricks, items and goals also names classes that aren't linked here.
    TakeErrors();

    float nearest = Infinity;
    int second = 0;
    for (; second < 600 && !Threat::Instance()->Contains(Place()); second++) {
        // He jumps without looking, trips and gets up.
        Player::Instance()->SetLiftInput(second % 4 == 0);
        for (int frame = 0; frame < 60 && !Threat::Instance()->Contains(Place()); frame++) {
            Watch(Place());
            RunFrames();
        }
        ASSERT_TRUE(PhysicsManager::Instance()->GetGroundHeight(Place().x + 30))
            << Ride::Distance() << " m from the start";
        nearest = std::min(nearest, Threat::Instance()->GetDistanceToPoint(Place()));
    }
    EXPECT_TRUE(Threat::Instance()->Contains(Place())) << "not nearer than " << nearest;
    EXPECT_GT(Ride::Distance(), 300);
}

TEST_P(SlopeTest, TakesBackAllThatHeHasPutDown)
{
    Location::Load({Concat("world/", GetParam())});
    RunFrames(10);
    Vec3 start = Location::Instance()->StartPos();
    Watch(start);
    std::vector<std::pair<std::string, PooledRef>> left;
    auto leave = [&](const Ref<Object>& prefab) {
        if (prefab)
            left.emplace_back(prefab->Name(), Pool::Spawn(prefab.Get(), start - Vec3{300, 0, 0}));
    };
    for (const std::string& address : Content::Addresses("player/")) {
        auto* body = dynamic_cast<Object*>(Content::LoadThing(address));
        if (auto* mount = body ? body->GetComponent<Player_Mounted>() : nullptr)
            leave(mount->dismountSettings.mounteePrefab);
        if (auto* guest = body ? body->GetComponent<Attachment>() : nullptr)
            leave(guest->detachedPrefab);
    }
    EXPECT_GT(left.size(), 10u);
    RunFrames(4);
    for (const auto& [name, one] : left)
        EXPECT_FALSE(one.Get()) << "world/LeftBehind should name " << name;
    TakeErrors();
}

INSTANTIATE_TEST_SUITE_P(All, SlopeTest,
                         testing::Values("FirstMountain", "AmberDunes", "EmberGorge", "GlimmerIce", "LighthouseBay",
                                         "MoonlightPeaks", "RooftopTown"),
                         [](auto& info) { return std::string(info.param); });
