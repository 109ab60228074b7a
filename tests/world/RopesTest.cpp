// Ropes between two posts, who rides on them, and who leaves then.
#include "engine/figures/ClipPlayer.h"
#include "player/Actor_Skier.h"
#include "player/PlayerManager.h"
#include "presentation/camera/VisibilityMonitor.h"
#include "world/Terrain.h"
#include "world/life/Rope.h"
#include "world/life/RopeGuests.h"
#include "world/life/RopeHardpoints.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

class RopesTest : public SlopeGame {
protected:
    RopesTest()
    {
        Object::Create("Terrain").AddComponent<Terrain>();
        rope = &Template<Rope>("rope");
        rope->heightTestLayerMask = Ground();
        rope->minSlackness = rope->maxSlackness = 5;
        rope->minAttachmentDensity = rope->maxAttachmentDensity = 0;
    }

    template <class Kind>
    static Kind& Template(const char* name)
    {
        return Object::Create(name, nullptr, false).AddComponent<Kind>();
    }
    static RopeHardpointSlave& Slave(Vec2 place, const char* category = "")
    {
        auto& slave = Template<RopeHardpointSlave>("left");
        slave.visibilityMonitor = &slave.GetObject().AddComponent<VisibilityMonitor>();
        slave.ropeCategory = category;
        slave.GetTransform().SetPosition(Vec3(place));
        slave.GetObject().SetActive(true);
        return slave;
    }
    RopeHardpointMaster& Master(Vec2 place, const char* category = "")
    {
        auto& master = Template<RopeHardpointMaster>("right");
        master.ropePrefab = rope;
        master.ropeCategory = category;
        master.GetTransform().SetPosition(Vec3(place));
        master.GetObject().SetActive(true);
        return master;
    }
    Player& Hero(Vec2 place)
    {
        auto& hero = Body<Actor_Skier>("hero").GetObject().AddComponent<Player>();
        return *PlayerManager::SpawnPlayer(&hero, PlayerManager::PlayerType::Human_Local, Vec3(place), {});
    }
    RopeNPCBird& Bird()
    {
        auto& bird = Template<RopeNPCBird>("bird");
        bird.anim = &bird.GetObject().AddComponent<ClipPlayer>();
        bird.takeOffClip = bird.flyClip = &Content::MakeAsset<AnimationClip>();
        bird.flyAngle = {90, 90};
        bird.flyLifetime = 1;
        return bird;
    }
    Rope& Strung() { return *Pool::GetTable(&rope->GetObject())->ActiveObjects().at(0)->GetComponent<Rope>(); }

    Ref<Rope> rope;
};

} // namespace

TEST_F(RopesTest, APostTakesTheOneToItsLeftThatFits)
{
    // Ground that comes too near to the middle of a rope.
    Line({{400, -3}, {500, -3}});
    struct {
        const char* what;
        Vec2 left;
        Vec2 right;
        const char* leftCategory;
        const char* rightCategory;
        bool fits;
    } const cases[] = {
        {"nearest", {-10, 0}, {0, 0}, "mast", "", true},
        {"too near", {-9.9f, 0}, {0, 0}, "", "", false},
        {"farthest", {-80, 0}, {0, 0}, "mast", "mast", true},
        {"too far", {-80.1f, 0}, {0, 0}, "", "", false},
        {"to the right", {40, 0}, {0, 0}, "", "", false},
        {"of another kind", {-40, 0}, {0, 0}, "mast", "hut", false},
        {"as low as it may be near by", {-10, -6.2f}, {0, 0}, "", "", true},
        {"too low near by", {-10, -6.4f}, {0, 0}, "", "", false},
        {"low, but far away", {-70, -19.9f}, {0, 0}, "", "", true},
        {"too low for any", {-79, -20.1f}, {0, 0}, "", "", false},
        {"the ground is in the way", {420, 0}, {470, 0}, "", "", false},
    };
    for (const auto& one : cases) {
        RopeHardpointSlave& slave = Slave(one.left, one.leftCategory);
        RopeHardpointMaster& master = Master(one.right, one.rightCategory);
        EXPECT_FALSE(master.IsAttached());
        RunFrames(2);
        EXPECT_EQ(master.IsAttached(), one.fits) << one.what;
        EXPECT_EQ(slave.IsAttached(), one.fits) << one.what;
        DestroyNow(&master.GetObject());
        DestroyNow(&slave.GetObject());
    }
}

TEST_F(RopesTest, BarePostsGoAndThenStringNothing)
{
    // Neither a post that has been seen already gets a rope, nor one that is gone before it could look for another.
    RopeHardpointSlave& seen = Slave({0, 0});
    seen.visibilityMonitor->BecameVisible.Raise();
    RopeHardpointMaster& late = Master({40, 0});
    RunFrames(2);
    EXPECT_FALSE(late.IsAttached());
    RopeHardpointSlave& free = Slave({0, 0});
    RopeHardpointMaster& gone = Master({40, 0});
    gone.GetObject().SetActive(false);
    RunFrames(2);
    EXPECT_FALSE(free.IsAttached());

    // A rope that is too short for its points leaves both posts bare.
    rope->distanceBetweenPoints = 50;
    RopeHardpointMaster& near = Master({40, 0});
    auto& cull = near.GetObject().AddComponent<RopeAutoCullDetached>();
    cull.SetEnabled(false);
    cull.ropeMasters = {&near};
    cull.visibilityMonitor = free.visibilityMonitor;
    cull.cullMode = RopeAutoCullDetached::CullMode::Disable;
    cull.SetEnabled(true);
    RunFrames(2);
    EXPECT_NE(TakeErrors().find("Rope requires at least 2 points"), std::string::npos);
    EXPECT_FALSE(near.IsAttached() || free.IsAttached());
    EXPECT_EQ(Pool::GetTable(&rope->GetObject())->ActiveCount(), 0);
    free.visibilityMonitor->BecameVisible.Raise();
    EXPECT_FALSE(near.GetObject().IsActive());
}

TEST_F(RopesTest, TheSameSlopeHasTheSameRopes)
{
    rope->minSlackness = 1;
    rope->maxSlackness = 20;
    auto middle = [this](int otherDraws) {
        Random::Seed(5);
        RopeHardpointSlave& slave = Slave({0, 0});
        RopeHardpointMaster& master = Master({60, 0});
        // What draws between the two frames isn't part of the slope.
        for (int i = 0; i < otherDraws; i++)
            Random::Value();
        RunFrames(2);
        float height = Strung().CalculateAttachmentPosition(0.5f).y;
        DestroyNow(&master.GetObject());
        DestroyNow(&slave.GetObject());
        RunFrames(2);
        return height;
    };
    EXPECT_EQ(middle(0), middle(7));
}

TEST_F(RopesTest, WideThingsHangBetweenTheEndsOfARope)
{
    auto& flags = Template<RopeAttachment>("flags");
    flags.attachmentRadius = 4;
    rope->attachmentPrefabs = {&flags};
    rope->minAttachmentDensity = rope->maxAttachmentDensity = 10;
    rope->evenlySpaceAttachments = true;
    Slave({0, 20});
    Master({50, 20});
    RunFrames(2);
    const auto& hung = Pool::GetTable(&flags.GetObject())->ActiveObjects();
    ASSERT_EQ(hung.size(), 5u);
    EXPECT_NEAR(hung[0]->WorldPosition().x, 4, 0.01f);
    EXPECT_NEAR(hung[4]->WorldPosition().x, 46, 0.01f);
}

TEST_F(RopesTest, ARopeDipsUnderTheHeroAndThrowsOffItsGuests)
{
    rope->npcConfigs = {{&Bird(), {2, 2}, 1}};
    auto& sock = Template<RopeAttachment>("sock");
    sock.attachmentRadius = 100;
    sock.detachReplacementPrefab = &Object::Create("sock that flies", nullptr, false);
    rope->attachmentPrefabs = {&sock};
    rope->minAttachmentDensity = rope->maxAttachmentDensity = 10;
    int drivenOff = 0, landed = 0;
    RopeNPC::PlayerInteracted.Add([&] { drivenOff++; });
    Slave({0, 20});
    Master({50, 20});
    RunFrames(2);
    Rope& strung = Strung();
    strung.PlayerHitRope.Add([&] { landed++; });
    auto count = [](Component& prefab) { return Pool::GetTable(&prefab.GetObject())->ActiveCount(); };
    EXPECT_EQ(count(sock), 5);
    EXPECT_EQ(count(*rope->npcConfigs[0].prefab), 2);
    float atRest = strung.CalculateAttachmentPosition(0.5f).y;
    // Its deepest point is 2.5 below its ends; what is seen lies above that.
    EXPECT_NEAR(atRest, 17.5f + 0.75f - 0.125f, 0.05f);

    Player& hero = Hero({25, 20});
    RunFrames(45);
    EXPECT_NEAR(hero.GetTransform().WorldPosition().y, 18.5f, 0.2f);
    EXPECT_LT(strung.CalculateAttachmentPosition(0.5f).y, atRest - 0.5f);
    EXPECT_EQ(landed, 1);
    EXPECT_EQ(count(sock), 0);
    EXPECT_EQ(Pool::GetTable(sock.detachReplacementPrefab)->ActiveCount(), 5);
    RunFrames(15);
    EXPECT_EQ(drivenOff, 2);
    // A hero who stands in the rope's dip can't ride on, so it lets him fall.
    RunFrames(60);
    EXPECT_LT(hero.GetTransform().WorldPosition().y, 10);
    // The rope eases back, and the birds come back to the pool by themselves.
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    RunFrames(30);
    EXPECT_NEAR(strung.CalculateAttachmentPosition(0.5f).y, atRest, 0.08f);
    RunFrames(60);
    EXPECT_EQ(count(*rope->npcConfigs[0].prefab), 0);
}

TEST_F(RopesTest, OnlyAFallThroughItSnapsIt)
{
    rope = Content::Load<Rope>("obstacles/Rope");
    Slave({0, 20});
    Master({50, 20});
    RunFrames(2);
    std::string log;
    Player::AbortedCollision.Add([&](Player&, CollisionHandler&) { log += "snap "; });
    Player::Collided.Add([&](Player&, const Actor::ContactInfo&) { log += "land "; });
    Actor& hero = Hero({20, 12}).GetActor();
    hero.basePhysics.sweepTestLayerMask = Layers::Mask("Prop");
    hero.SetVelocity({0, 35});
    RunFrames(90);
    EXPECT_EQ(log, "land ");
    hero.GetTransform().SetWorldPosition({20, 22, 0});
    hero.SetVelocity({0, -70});
    RunFrames(10);
    EXPECT_EQ(log, "land snap ");
}

TEST_F(RopesTest, ASlowFrameDoesNotTearIt)
{
    Slave({0, 20});
    Master({50, 20});
    RunFrames(2);
    Hero({25, 20});
    RunFrames(45);
    for (int i = 0; i < 20; i++) {
        RunFrames(1, 0.2);
        EXPECT_NEAR(Strung().CalculateAttachmentPosition(0.5f).y, 17.5f, 1);
    }
}

TEST_F(RopesTest, InSlowFramesNothingIsLeftHangingBehindHim)
{
    auto& sock = Template<RopeAttachment>("sock");
    sock.detachReplacementPrefab = &Object::Create("sock that flies", nullptr, false);
    rope->attachmentPrefabs = {&sock};
    rope->evenlySpaceAttachments = true;
    rope->minAttachmentDensity = rope->maxAttachmentDensity = 41;
    Slave({0, 20});
    Master({50, 20});
    RunFrames(2);
    Player& hero = Hero({10, 20});
    hero.GetActor().SetVelocity({45, -10});
    for (int i = 0; i < 20 && hero.GetTransform().WorldPosition().x < 38; i++)
        RunFrames(1, 1 / 20.0);
    const std::vector<Ref<Object>>& socks = Pool::GetTable(&sock.GetObject())->ActiveObjects();
    EXPECT_TRUE(std::none_of(socks.begin(), socks.end(), [](const Ref<Object>& one) {
        return one && one->IsActive() && one->WorldPosition().x > 22 && one->WorldPosition().x < 36;
    }));
}
