// Walls that chase: here one without a look.
#include "threats/WallThreat.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/sound/AudioSource.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "threats/ThreatDestroyable.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class Wall : public WallThreat {
    COMPONENT(Wall, WallThreat)
public:
    std::vector<Ref<ThreatDestroyable>> lifted;

    // Reaches props, which stand further back, and spares the riders.
    bool Contains(Vec3 position) const override
    {
        return position.z > 1 && position.x <= GetTransform().WorldPosition().x;
    }
    float Speed() const { return m_currentSpeed; }
    float LastDelta() const { return m_lastHeightDelta; }
    using WallThreat::OnLocationOriginChanged;

protected:
    void OnLiftDestroyable(ThreatDestroyable& prop) override { lifted.push_back(&prop); }
};
FIELDS(Wall)

class WallThreatTest : public TestGame {
protected:
    static Wall& Chase(float lead)
    {
        Instantiate(Content::Load<Object>("demo/Slopes"));
        RunFrames(60);
        Location::Load(Content::Load<Location>("test/Slope"));
        RunFrames(10);
        Mission::Instance()->Begin();
        RunFrames(160);
        Object& object = Object::Create("wall", nullptr, false);
        object.AddComponent<AudioSource>();
        object.GetTransform().SetPosition(Player::Instance()->GetTransform().WorldPosition() - Vec3{lead, 0});
        auto& wall = object.AddComponent<Wall>();
        wall.groundLayerMask = Layers::Mask("Ground");
        object.SetActive(true);
        return wall;
    }
    static void Hold(Wall& wall, float lead)
    {
        for (int i = 0; i < 120; i++) {
            Vec3 hero = Player::Instance()->GetTransform().WorldPosition();
            wall.GetTransform().SetWorldPosition({hero.x - lead, wall.GetTransform().WorldPosition().y});
            RunFrames();
        }
    }
};

} // namespace

TEST_F(WallThreatTest, RunsAsFastAsThePlayersLeadAndFollowsTheGround)
{
    Wall& wall = Chase(60);
    EXPECT_EQ(Threat::Instance(), &wall);
    for (auto [lead, speed] : {std::pair{10.0f, 20.0f}, {60.0f, 30.0f}, {150.0f, 40.0f}, {-10.0f, 10.0f}}) {
        Hold(wall, lead);
        EXPECT_NEAR(wall.Speed(), speed, 0.3f) << lead;
        EXPECT_NEAR(wall.GetDistanceToPoint(Player::Instance()->GetTransform().WorldPosition()), lead, 2);
    }
    Hold(wall, 50);
    RunFrames(120);
    EXPECT_NEAR(wall.GetTransform().WorldPosition().y, wall.LastGroundHeight(), 2);
    EXPECT_GT(wall.LastDelta(), 0);
    // The wall's track stays on the ground when the wall is lifted.
    wall.track = &Object::Create("track", &wall.GetObject()).GetTransform();
    wall.GetTransform().Move({0, 8});
    RunFrames();
    EXPECT_GT(wall.GetTransform().WorldPosition().y, wall.LastGroundHeight() + 4);
    EXPECT_NEAR(wall.track->WorldPosition().y, wall.LastGroundHeight(), 0.5f);
    Vec3 before = wall.GetTransform().WorldPosition();
    wall.OnLocationOriginChanged({-100, 5});
    EXPECT_EQ(wall.GetTransform().WorldPosition(), (before + Vec3{-100, 5}));
    EXPECT_EQ(wall.LastDelta(), 0);

    // The wall slows down once it is past the hero it has caught, while time itself goes slowly.
    Hold(wall, 10);
    Player& hero = *Player::Instance();
    PlayerManager::ReplacePlayer(hero, Content::Load<Player>("player/HeroCaught"), hero.GetTransform().WorldPosition(),
                                 {}, {}, FlamePowerup::Level::None);
    ASSERT_TRUE(Player::Instance()->IsCaught());
    wall.GetTransform().Move({20, 0});
    RunFrames(10);
    EXPECT_LT(wall.Speed(), 18);
}

TEST_F(WallThreatTest, KeepsToTheGroundAndItsSpeedOnSlowComputers)
{
    Wall& wall = Chase(60);
    // Springs as stiff as the tornado's.
    wall.verticalSpringConstant = 300;
    wall.verticalSpringDamping = 12;
    RunFrames(60);
    constexpr float Seconds = 1 / 8.0f;
    for (int i = 0; i < 24; i++) {
        RunFrames(1, Seconds);
        EXPECT_NEAR(wall.GetTransform().WorldPosition().y, wall.LastGroundHeight(), 1.5f);
        EXPECT_GT(wall.LastDelta(), wall.Speed() * Seconds * 0.85f);
    }
}

TEST_F(WallThreatTest, ShakesWhatIsNearAndTakesWhatItReaches)
{
    Wall& wall = Chase(60);
    float front = wall.GetTransform().WorldPosition().x;
    auto place = [&](float ahead, bool mayLift) {
        Object& object = Object::Create("prop", nullptr, false);
        object.GetTransform().SetPosition({front + ahead, 0, 5});
        auto& prop = object.AddComponent<ThreatDestroyable>();
        prop.allowTornadoShake = true;
        prop.allowTornadoLift = mayLift;
        object.SetActive(true);
        return Ref<ThreatDestroyable>(&prop);
    };
    auto near = place(9, true), heavy = place(9, false), far = place(300, true);
    RunFrames(12);
    EXPECT_NE(near->GetTransform().WorldRotation(), Quat());
    EXPECT_EQ(far->GetTransform().WorldRotation(), Quat());
    EXPECT_TRUE(wall.lifted.empty());
    RunFrames(60);
    EXPECT_EQ(wall.lifted, std::vector{near});
    EXPECT_EQ(ThreatDestroyable::BoundInstances(), (std::vector{near.Get(), heavy.Get()}));
    // A prop may go while it trembles.
    auto next = place(wall.GetTransform().WorldPosition().x - front + 9, true);
    RunFrames(5);
    DestroyNow(&next->GetObject());
    RunFrames(30);
    EXPECT_EQ(ThreatDestroyable::FreeInstances(), std::vector{far.Get()});
}
