// What hangs over the way, and heads of all heights below it.
#include "threats/obstacles/YieldToHead.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "player/PlayerManager.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

// Stands in for the mission, which says who rides.
class Outing : public Component, public HeroSource {
    COMPONENT(Outing, Component)
public:
    Player* GetDefaultPlayerPrefab() const override
    {
        return Content::Load<Object>("player/Hero")->GetComponent<Player>();
    }
    Attachment* GetPlayerAttachment() const override
    {
        return Content::Load<Object>("player/HeroOnMount")->GetComponent<Attachment>();
    }
};

FIELDS(Outing)

class YieldToHeadTest : public SlopeGame {
protected:
    struct Passage {
        float highest = -Infinity;
        // Each of them makes a sound.
        int effects = 0;
        float speed = 0;
        std::string body;
    };

    YieldToHeadTest()
    {
        PlayerManager::Hero = &Object::Create("outing").AddComponent<Outing>();
        Line({{-50, 0}, {500, 0}});
    }

    // Where its lowest tip is, apart from the poles behind it.
    static float TipOf(const Object& hanging)
    {
        float tip = Infinity;
        for (Vec3 corner : hanging.GetComponentInChildren<YieldToHead>()->GetComponent<MeshRenderer>()->mesh->positions)
            if (std::abs(corner.z) < 1)
                tip = std::min(tip, corner.y);
        return tip;
    }
    // The hero rides below it on the ground. Tells how high the tips were at most, how many effects there were at a
    // time, and how fast he is afterwards.
    static Passage RideUnder(const char* body, const Object& hanging)
    {
        Player* prefab = Content::Load<Object>(body)->GetComponent<Player>();
        PlayerManager::SpawnPlayer(prefab, PlayerManager::PlayerType::Human_Local, {0, 1.1f, 0}, {});
        Player::Instance()->GetActor().SetVelocity({30, 0});
        Passage passage;
        auto tips = Pool::GetTable(Content::Load<Object>("effects/break/Tip"));
        for (int i = 0; i < 600 && Player::Instance()->GetTransform().WorldPosition().x < 70; i++) {
            RunFrames();
            passage.highest = std::max(passage.highest, TipOf(hanging));
            passage.effects = std::max(passage.effects, tips->ActiveCount());
        }
        passage.speed = Player::Instance()->GetActor().Velocity().x;
        passage.body = Concat("player/", Player::Instance()->Name());
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
        RunFrames(2);
        return passage;
    }
};

} // namespace

TEST_F(YieldToHeadTest, GivesWayToMountedHeadsAloneAndHangsAgainOnTheNextSlope)
{
    struct {
        const char* body;
        const char* kind;
        float height;
        bool givesWay;
        bool staysOff;
    } cases[] = {{"player/Hero", "obstacles/mountain/Curtain", 0, false, false},
                 {"player/HeroOnGoat", "obstacles/mountain/Curtain", 0, true, true},
                 {"player/HeroOnYeti", "obstacles/ice/Curtain", 0, true, true},
                 {"player/HeroOnGoat", "obstacles/town/FrozenWashing", 0, true, false},
                 // The hero passes above it.
                 {"player/Hero", "obstacles/town/FrozenSocks", -9, false, false}};
    for (const auto& one : cases) {
        SCOPED_TRACE(Concat(one.body, " under ", one.kind));
        Object* prefab = Content::Load<Object>(one.kind);
        Object* hanging = Pool::Spawn(prefab, {50, 300, 0});
        float tip = TipOf(*hanging);
        Passage free = RideUnder(one.body, *hanging);
        EXPECT_EQ(free.highest, tip);

        hanging->GetTransform().SetPosition({50, one.height, 0});
        Passage below = RideUnder(one.body, *hanging);
        EXPECT_EQ(below.highest > tip + 1.5f, one.givesWay) << below.highest;
        EXPECT_EQ(TipOf(*hanging) > tip, one.staysOff);
        EXPECT_EQ(below.effects, one.staysOff);
        EXPECT_EQ(below.body, one.body);
        EXPECT_EQ(below.speed, free.speed);

        Pool::Despawn(hanging);
        RunFrames(2);
        EXPECT_EQ(Pool::Spawn(prefab, {50, 0, 0}), hanging);
        EXPECT_EQ(TipOf(*hanging), tip);
        Pool::Despawn(hanging);
        RunFrames(2);
    }
}
