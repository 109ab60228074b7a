// The hero without the game around him, on a slope. What he needs is linked here, and no room that stands above his.
#include "engine/content/Fields.h"
#include "player/PlayerManager.h"
#include "player/contacts/Hazard.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

// Stands in for the mission, which says who rides.
class Mountain : public Component, public HeroSource {
    COMPONENT(Mountain, Component)
public:
    Player* GetDefaultPlayerPrefab() const override
    {
        return Content::Load<Object>("player/Hero")->GetComponent<Player>();
    }
    Attachment* GetPlayerAttachment() const override { return nullptr; }
};

FIELDS(Mountain)

class HeroTest : public SlopeGame {
protected:
    HeroTest()
    {
        PlayerManager::Hero = &Object::Create("run").AddComponent<Mountain>();
        PlayerManager::GetHeroPrefab();
        // Content of tricks and animals also names classes that aren't linked here.
        TakeErrors();
    }

    // Gives the seconds that it took.
    static float RunUntil(const char* what, const std::function<bool()>& condition)
    {
        int steps = 0;
        for (; !condition() && steps < 300; steps++)
            RunSteps(1);
        EXPECT_TRUE(condition()) << "not " << what << " after 10 s, at " << Place().x << " " << Place().y;
        return float(steps) * Time::FixedStep;
    }
    static Actor& Now() { return Player::Instance()->GetActor(); }
    static Vec3 Place() { return Player::Instance()->GetTransform().WorldPosition(); }
    static const std::string& Name() { return Player::Instance()->Name(); }
    static void Press(bool isDown) { Player::Instance()->SetLiftInput(isDown ? 1 : 0); }
};

} // namespace

TEST_F(HeroTest, RidesJumpsFlipsFallsAndGetsUp)
{
    // A slope that ends at an edge, and another one that goes on far below it.
    Line({{-50, 15}, {200, -60}});
    Line({{150, -150}, {3000, -1005}});
    int landings = 0, flips = 0;
    Player::Landed.Add([&](Player&) { landings++; });
    Player::Backflipped.Add([&](Player&) { flips++; });
    PlayerManager::SpawnPlayer(PlayerManager::GetHeroPrefab(), PlayerManager::PlayerType::Human_Local, {0, 2, 0}, {});

    RunUntil("on the slope", [] { return Now().OnGround(); });
    float speed = Now().Velocity().x;
    RunSteps(30);
    EXPECT_GT(Now().Velocity().x, speed);

    Press(true);
    RunSteps(3);
    Press(false);
    EXPECT_FALSE(Now().OnGround());
    int before = landings;
    EXPECT_GT(RunUntil("back on the slope", [&] { return landings > before; }), 0.3f);
    EXPECT_EQ(flips, 0);

    RunUntil("over the edge", [] { return Place().x > 205; });
    Press(true);
    RunUntil("through his flip", [&] { return flips == 1; });
    Press(false);
    RunUntil("down", [] { return Now().OnGround(); });
    EXPECT_EQ(Name(), "Hero");

    auto& stone = Object::Create("stone").AddComponent<Hazard_Rect>();
    stone.width = stone.height = 6;
    stone.onHit = Hazard::OnHitBehaviour::Nothing;
    stone.GetTransform().SetPosition(Place() + Vec3(100, -30, 0));
    RunUntil("fallen", [] { return Name() == "HeroTumble"; });
    float fallen = Place().x;
    RunUntil("up again", [] { return Name() == "Hero"; });
    EXPECT_GT(Place().x, fallen);
}
