// What stands on the way and answers to the hero.
#include "core/TimeScaleManager.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/physics/BoxVolume.h"
#include "engine/picture/ParticleSystem.h"
#include "player/Actor_Flyer.h"
#include "player/Chaser.h"
#include "player/PlayerManager.h"
#include "player/Player_Mounted.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "threats/obstacles/BoostTrigger.h"
#include "threats/obstacles/DoorTrigger.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/ElectricityTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"
#include "threats/obstacles/Hurdle.h"
#include "threats/obstacles/LowGravity.h"
#include "threats/obstacles/MountainLauncherTrigger.h"
#include "threats/obstacles/Zones.h"
#include "world/Location.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

// A chaser that comes along far behind.
class FarChaser : public Chaser {
    COMPONENT(FarChaser, Chaser)
public:
    bool Contains(Vec3) const override { return false; }
};
FIELDS(FarChaser)

class ObstaclesTest : public SlopeGame {
protected:
    template <class Kind>
    Kind& Template(const char* name)
    {
        auto& actor = Body<Actor_Skier>(name);
        actor.basePhysics.gravityScale = 0;
        Kind& player = actor.GetObject().template AddComponent<Kind>();
        player.category = name;
        player.invulnerabilitySettings.initialInvulnerabilityTime = 0;
        return player;
    }
    // The hero floats where he is put.
    static Player& Spawn(Player& prefab, Vec3 position = {})
    {
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, position, {});
    }
    // Inactive, so that a test can fill it.
    template <class Kind>
    static Kind& Prop(const char* name, Vec3 position = {})
    {
        Object& object = Object::Create(name, nullptr, false);
        object.GetTransform().SetPosition(position);
        return object.AddComponent<Kind>();
    }
    static Object& Part(Component& owner, const char* name) { return Object::Create(name, &owner.GetObject()); }
    static void Again(Component& component)
    {
        component.GetObject().SetActive(false);
        component.GetObject().SetActive(true);
    }
    static void MoveTo(Vec3 position) { Player::Instance()->GetTransform().SetPosition(position); }
    static Collider2D& ColliderOf(Component& body) { return *body.GetComponent<Collider2D>(); }
    static int Flying()
    {
        int count = 0;
        for (const Renderer* one : Renderer::All())
            if (auto* particles = one->As<ParticleSystem>())
                count += particles->Count();
        return count;
    }
};

TEST_F(ObstaclesTest, RectanglesMeetTheHeroOnceEachTimeHeCrossesThem)
{
    int hits = 0;
    Player::HitHazard.Add([&](Player&, Hazard&, const Player::HitHazardInfo&) { hits++; });
    auto& hazard = Prop<Hazard_Rect>("spikes", {5, 0, 0});
    hazard.onHit = Hazard::OnHitBehaviour::Nothing;
    hazard.GetObject().SetActive(true);
    Spawn(Template<Player>("hero"));
    struct {
        Vec3 place;
        int hits;
    } steps[] = {{{0, 0, 0}, 0}, {{4, 0, 0}, 0}, {{6, 0, 0}, 1}, {{8, 0, 0}, 1},    {{5, 0, 0}, 2},
                 {{5, 0, 0}, 2}, {{5, 3, 0}, 2}, {{8, 3, 0}, 2}, {{4.3f, -1, 0}, 3}};
    for (const auto& step : steps) {
        MoveTo(step.place);
        RunSteps(1);
        EXPECT_EQ(hits, step.hits) << step.place.x << " " << step.place.y;
    }
    // What is left of the hero after a catch meets nothing.
    PlayerManager::ReplacePlayer(*Player::Instance(), &Template<Player_Dead>("dead"), {5, 0, 0}, {}, {},
                                 FlamePowerup::Level::None);
    RunSteps(2);
    EXPECT_EQ(hits, 3);
}

TEST_F(ObstaclesTest, TheBrokenVersionTakesThePlaceOfTheIntactOne)
{
    auto& hazard = Prop<Hazard>("crate");
    auto& collider = hazard.GetObject().AddComponent<CircleCollider2D>();
    Object &intact = Part(hazard, "intact"), &broken = Part(hazard, "broken");
    hazard.replacementObject = &broken;
    auto looks = [&] { return Concat(collider.IsEnabled(), intact.IsActive(), broken.IsActive()); };
    hazard.GetObject().SetActive(true);
    RunSteps(1);
    EXPECT_EQ(looks(), "truetruefalse");
    hazard.OnHit(true);
    EXPECT_EQ(looks(), "falsefalsetrue");
    Again(hazard);
    EXPECT_EQ(looks(), "truetruefalse");
}

TEST_F(ObstaclesTest, TriggersAnswerOnceAndOnlyToThoseTheyAreFor)
{
    std::string log;
    EffectTrigger::OnPlayerTriggerEffect.Add([&](Player&, EffectTrigger& one) { log += one.effectCategory + " "; });
    MultiEffectTrigger::PlayerTriggeredMultiEffect.Add([&](Player&, MultiEffectTrigger& one) { log += one.category; });
    DestroyTrigger::Triggered.Add([&](Player&, DestroyTrigger& one) { log += one.category + " "; });
    auto& effect = Prop<EffectTrigger>("hat");
    effect.effectCategory = "hat";
    effect.disableOnTrigger = true;
    Object& hat = Part(effect, "look");
    auto& multi = Prop<MultiEffectTrigger>("stone");
    multi.category = "stone ";
    Object &before = Part(multi, "before"), &after = Part(multi, "after");
    multi.disableOnTrigger = {&before};
    multi.enableOnTrigger = {&after};
    auto& tower = Prop<DestroyTrigger>("tower");
    tower.allowedPlayerCategories = {"goat"};
    tower.target = &Part(tower, "look").GetTransform();
    Component* all[] = {&effect, &multi, &tower};
    for (Component* one : all)
        one->GetObject().SetActive(true);

    auto touch = [&](Component& body) {
        for (int twice = 0; twice < 2; twice++)
            for (Component* one : all)
                one->As<TriggerReceiver>()->OnTriggerEnter(ColliderOf(body));
        RunSteps(2);
        return std::exchange(log, "");
    };
    Player& hero = Spawn(Template<Player>("hero"), {50, 0, 0});
    EXPECT_FALSE(after.IsActive());
    auto& saucer = Place(Body<Actor>("saucer"), {70, 0});
    saucer.GetObject().AddComponent<FarChaser>();
    EXPECT_EQ(touch(saucer), "");
    // Other creatures than the hero set off only the stone.
    EXPECT_EQ(touch(Place(Body<Actor>("hen"), {90, 0})), "stone ");
    EXPECT_TRUE(after.IsActive() && !before.IsActive() && hat.IsActive());
    EXPECT_EQ(touch(hero), "hat ");
    EXPECT_FALSE(hat.IsActive());
    Player* goat =
        PlayerManager::ReplacePlayer(hero, &Template<Player>("goat"), {50, 0, 0}, {}, {}, FlamePowerup::Level::None);
    EXPECT_EQ(touch(*goat), "tower ");
    for (Component* one : all)
        Again(*one);
    EXPECT_TRUE(before.IsActive() && !after.IsActive() && hat.IsActive() && tower.target->GetObject().IsActive());
    EXPECT_EQ(touch(*goat), "stone tower hat ");
}

TEST_F(ObstaclesTest, WhatBreaksIsInPiecesInTheSamePicture)
{
    auto& hut = Prop<AvalancheDestroyable>("hut");
    hut.mode = AvalancheDestroyable::DestroyMode::Disable;
    hut.destroyEffect = Content::Load<Object>("effects/break/Hut");
    hut.GetObject().SetActive(true);
    for (int time = 0; time < 2; time++) {
        hut.Destroy(nullptr);
        RunFrames();
        int atOnce = Flying();
        EXPECT_GT(atOnce, 20);
        RunFrames(3);
        EXPECT_EQ(Flying(), atOnce) << "only once";
        RunFrames(90);
        EXPECT_EQ(Flying(), 0);
    }
}

TEST_F(ObstaclesTest, SmokeDriftsAwayWhenItsChimneyBreaks)
{
    auto& chimney = Prop<AvalancheDestroyable>("chimney");
    chimney.mode = AvalancheDestroyable::DestroyMode::Disable;
    Object::Create("smoke", &chimney.GetObject()).AddComponent<ParticleSystem>().lifetime = {2, 2};
    auto breakIt = [&] {
        Again(chimney);
        RunFrames(60);
        int before = Flying();
        EXPECT_GT(before, 5);
        chimney.Destroy(nullptr);
        RunFrames(6);
        EXPECT_EQ(Flying(), before);
    };
    for (int time = 0; time < 2; time++) {
        breakIt();
        RunFrames(120);
        EXPECT_EQ(Flying(), 0);
    }
    breakIt();
    WorldEvents::Unloaded.Raise();
    RunFrames();
    EXPECT_EQ(Flying(), 0) << "not in the next ride";
}

TEST_F(ObstaclesTest, WhatIsLeftOfHimDoesNothingThatCounts)
{
    std::string log;
    DoorTrigger::OnPlayerOpenDoor.Add([&](Player&, DoorTrigger&) { log += "door "; });
    EffectTrigger::OnPlayerTriggerEffect.Add([&](Player&, EffectTrigger&) { log += "hat "; });
    MultiEffectTrigger::PlayerTriggeredMultiEffect.Add([&](Player&, MultiEffectTrigger&) { log += "stone "; });
    InteractionTrigger::Passed.Add([&](InteractionTrigger&, Player&) { log += "snowman "; });
    AvalancheDestroyable::DestroyedByPlayer.Add([&](AvalancheDestroyable&, Player&) { log += "broken "; });
    Player::HitHazard.Add([&](Player&, Hazard&, const Player::HitHazardInfo&) { log += "crate "; });
    Player::AbortedCollision.Add([&](Player&, CollisionHandler&) { log += "fence "; });
    BoostTrigger::Boosted.Add([&] { log += "boost "; });
    FXElectricityArc::PlayerZapBegin.Add([&](Player&, ElectricityTrigger*) { log += "zap "; });

    auto& door = Prop<DoorTrigger>("door");
    door.doorPivot = &Part(door, "pivot").GetTransform();
    auto& hat = Prop<EffectTrigger>("hat");
    auto& stone = Prop<MultiEffectTrigger>("stone");
    auto& snowman = Prop<InteractionTrigger>("snowman");
    snowman.passConfig.disableOnPass = true;
    snowman.destroyableOwner = &snowman.GetObject().AddComponent<AvalancheDestroyable>();
    snowman.destroyableOwner->mode = AvalancheDestroyable::DestroyMode::Disable;
    auto& crate = Prop<Hazard>("crate");
    crate.onHit = Hazard::OnHitBehaviour::Nothing;
    auto& rail = Prop<BoostTrigger>("rail", {0, 50, 0});
    rail.GetObject().AddComponent<CircleCollider2D>();
    auto& arc = Prop<FXElectricityArc>("arc");

    auto meetAll = [&](Player& player) {
        for (Component* one : std::initializer_list<Component*>{&door, &hat, &stone, &snowman, &crate, &rail})
            Again(*one);
        RunSteps(30);
        log.clear();
        for (TriggerReceiver* one : std::initializer_list<TriggerReceiver*>{&door, &stone, &snowman, &hat})
            one->OnTriggerEnter(ColliderOf(player));
        EXPECT_FALSE(snowman.GetObject().IsActive());
        player.Hit(crate);
        player.GetActor().AbortedCollision.Raise({.collisionHandler = &rail});
        arc.SetTarget(&player.GetActor());
        arc.SetTarget(nullptr);
        rail.CollisionEnter(player.GetActor(), {});
        RunSteps(2);
        rail.CollisionStay(player.GetActor(), {});
        RunSteps(1);
        return log;
    };
    Player& hero = Spawn(Template<Player>("hero"));
    EXPECT_EQ(meetAll(hero), "door stone snowman broken crate fence zap hat boost ");
    EXPECT_EQ(meetAll(*PlayerManager::ReplacePlayer(hero, &Template<Player_Dead>("dead"), {}, {}, {}, {})), "");
}

TEST_F(ObstaclesTest, HotGroundLightsAHeroWhoStaysAndTossesOneWhoTouchesIt)
{
    int boosts = 0;
    BoostTrigger::Boosted.Add([&] { boosts++; });
    auto& rail = Prop<BoostTrigger>("rail", {0, 50, 0});
    rail.GetObject().AddComponent<CircleCollider2D>();
    rail.GetObject().SetActive(true);
    Player& hero = Spawn(Template<Player>("hero"));
    RunSteps(30);
    rail.CollisionEnter(hero.GetActor(), {});
    RunSteps(5);
    EXPECT_EQ(boosts, 0) << "touched for an instant";
    rail.CollisionEnter(hero.GetActor(), {});
    std::vector<int> after;
    for (int step = 1; step <= 34; step++) {
        int before = boosts;
        RunSteps(1);
        if (boosts > before)
            after.push_back(step);
        rail.CollisionStay(hero.GetActor(), {});
    }
    ASSERT_EQ(after.size(), 3u);
    EXPECT_EQ(after[0], 2);
    EXPECT_NEAR(after[1], 17, 1);

    auto& fire = Prop<BurnTrigger>("fire", {0, 50, 0});
    fire.GetObject().AddComponent<CircleCollider2D>();
    fire.GetObject().SetActive(true);
    auto& hen = Body<Actor>("hen");
    Actor& first = *Pool::Spawn(&hen);
    int burns = 0;
    first.Burned.Add([&] { burns++; });
    fire.CollisionEnter(first, {});
    fire.CollisionEnter(first, {});
    RunSteps(4);
    EXPECT_EQ(burns, 1);
    // The next one who gets the same body has touched nothing.
    fire.CollisionEnter(first, {});
    Pool::Despawn(&first);
    Pool::Instance()->Update();
    EXPECT_EQ(Pool::Spawn(&hen), &first);
    RunSteps(4);
    EXPECT_EQ(burns, 1);
}

TEST_F(ObstaclesTest, TimeFadesInAndOutAcrossItsZone)
{
    Object::Create("time").AddComponent<TimeScaleManager>();
    auto& zone = Prop<SlowMotionTrigger>("zone", {100, 0, 0});
    zone.GetObject().SetActive(true);
    Spawn(Template<Player>("hero"));
    auto scaleAt = [](Vec3 place) {
        MoveTo(place);
        RunFrames(1);
        return Time::Scale();
    };
    struct {
        Vec3 place;
        float scale;
    } cases[] = {{{100, 0, 0}, 0.1f}, {{102, 5, 0}, 0.55f}, {{98, 5, 0}, 0.55f}, {{103, 0, 0}, 1}, {{100, 6, 0}, 1}};
    for (const auto& one : cases)
        EXPECT_NEAR(scaleAt(one.place), one.scale, 0.001f) << one.place.x << " " << one.place.y;
    EXPECT_LT(scaleAt({100, 0, 0}), 1);
    zone.GetObject().SetActive(false);
    EXPECT_EQ(Time::Scale(), 1);
    zone.GetObject().SetActive(true);
    PlayerManager::ReplacePlayer(*Player::Instance(), &Template<Player_Dead>("dead"), {100, 0, 0}, {}, {},
                                 FlamePowerup::Level::None);
    EXPECT_EQ(scaleAt({100, 0, 0}), 1) << "behind the result";
}

TEST_F(ObstaclesTest, UpdraftsLiftABodyThatFliesInThem)
{
    auto& updraft = Prop<Updraft>("air");
    updraft.speed = 40;
    auto& volume = updraft.GetObject().AddComponent<BoxVolume>();
    volume.center = {0, 10, 0};
    volume.size = {20, 20, 20};
    updraft.GetObject().SetActive(true);
    auto& inside = Place(Body<Actor_Flyer>("inside"), {-4, 5});
    auto& outside = Place(Body<Actor_Flyer>("outside"), {-40, 5});
    RunSteps(2);
    EXPECT_GT(inside.Velocity().y, outside.Velocity().y + 1);
}

TEST_F(ObstaclesTest, DoorsFlyOpenAndSwingAnew)
{
    int opened = 0;
    DoorTrigger::OnPlayerOpenDoor.Add([&](Player&, DoorTrigger&) { opened++; });
    auto& door = Prop<DoorTrigger>("door");
    door.doorPivot = &Part(door, "pivot").GetTransform();
    door.doorStartYaw = 10;
    door.doorEndYaw = 90;
    door.GetObject().SetActive(true);
    auto yaw = [&] { return door.doorPivot->EulerAngles().y; };
    EXPECT_NEAR(yaw(), 10, 0.01f);
    door.OnTriggerEnter(ColliderOf(Spawn(Template<Player>("hero"))));
    RunSteps(15);
    EXPECT_LT(yaw(), 90.01f);
    EXPECT_GT(yaw(), 80);
    RunSteps(1);
    EXPECT_NEAR(yaw(), 90, 0.01f);
    door.OnTriggerEnter(ColliderOf(Place(Body<Actor>("hen"), {})));
    RunSteps(1);
    EXPECT_LT(yaw(), 20);
    EXPECT_EQ(opened, 1);
}

TEST_F(ObstaclesTest, LightningClingsToAHeroWhoIsNear)
{
    std::string log;
    FXElectricityArc::PlayerZapBegin.Add([&](Player&, ElectricityTrigger* from) { log += from ? "begin " : "?"; });
    FXElectricityArc::PlayerZapEnd.Add([&](Player&, ElectricityTrigger* from) { log += from ? "end " : "?"; });
    ElectricityTrigger::Disabled.Add([&](ElectricityTrigger&) { log += "off "; });
    auto& arc = Prop<FXElectricityArc>("arc");
    arc.root = &Part(arc, "root").GetTransform();
    auto& pylon = Prop<ElectricityTrigger>("pylon");
    pylon.arcPrefab = &arc;
    pylon.parentNode = &pylon.GetTransform();
    pylon.GetObject().SetActive(true);
    auto& lamp = Prop<ElectricityListener>("lamp");
    lamp.effects = &Part(lamp, "sparks");
    lamp.GetObject().SetActive(true);
    Player& hero = Spawn(Template<Player>("hero"), {17, 0, 0});
    hero.GetActor().basePhysics.gravityScale = 1;
    hero.GetActor().GetRigidbody().SetSimulated(false);
    auto stay = [&](float x, int steps) {
        MoveTo({x, 0, 0});
        RunSteps(steps);
        return std::exchange(log, "");
    };
    EXPECT_EQ(stay(17, 3), "");
    EXPECT_FALSE(lamp.effects->IsActive());
    EXPECT_EQ(stay(10, 3), "begin ");
    EXPECT_TRUE(lamp.effects->IsActive());
    EXPECT_EQ(hero.GetActor().basePhysics.gravityScale, 2);
    auto* live = pylon.GetComponentInChildren<FXElectricityArc>();
    ASSERT_TRUE(live);
    EXPECT_NEAR(live->root->Scale().x, 8.5f / 8, 0.001f);
    stay(0.2f, 2);
    EXPECT_EQ(live->root->Scale().x, 0) << "never turned inside out";
    EXPECT_EQ(stay(17, 60), "");
    EXPECT_EQ(stay(19, 16), "");
    EXPECT_NEAR(hero.GetActor().basePhysics.gravityScale, 1.5f, 0.04f);
    EXPECT_EQ(stay(19, 30), "end ");
    EXPECT_EQ(hero.GetActor().basePhysics.gravityScale, 1);
    EXPECT_TRUE(lamp.effects->IsActive());
    EXPECT_EQ(stay(10, 3), "begin ");
    pylon.GetObject().SetActive(false);
    EXPECT_EQ(std::exchange(log, ""), "end off ");
    EXPECT_EQ(hero.GetActor().basePhysics.gravityScale, 1);
    RunSteps(66);
    EXPECT_FALSE(lamp.effects->IsActive());
}

TEST_F(ObstaclesTest, TheLauncherShootsAfterTheLiving)
{
    auto& ride = Template<Player_Mounted>("cork");
    ride.autoDismountSettings.delay = 2;
    auto& launcher = Prop<MountainLauncherTrigger>("launcher");
    launcher.pivot = &Part(launcher, "pivot").GetTransform();
    launcher.projectile = &Part(launcher, "shot");
    launcher.playerPrefab = &ride;
    launcher.launchSpeed = 60;
    launcher.GetObject().SetActive(true);
    using State = MountainLauncherTrigger::State;
    Spawn(Template<Player>("hero"), {9, 30, 0});
    RunSteps(2);
    EXPECT_EQ(launcher.GetState(), State::Idle);
    MoveTo({10, 30, 0});
    RunSteps(1);
    EXPECT_EQ(launcher.GetState(), State::Aiming);
    RunSteps(24);
    // The launcher shoots no steeper than this, though the hero is higher up.
    EXPECT_NEAR(launcher.pivot->WorldEulerAngles().z, 70, 0.1f);
    RunSteps(20);
    EXPECT_EQ(Player::Instance()->category, "cork");
    EXPECT_FALSE(launcher.projectile->IsActive());
    EXPECT_GT(Player::Instance()->GetActor().Velocity().Length(), 50);
    EXPECT_LT(Player::Instance()->TimeToLiveRatio(), 0.85f) << "less what the shot took";

    PlayerManager::ReplacePlayer(*Player::Instance(), &Template<Player_Dead>("dead"), {10, 30, 0}, {}, {},
                                 FlamePowerup::Level::None);
    Again(launcher);
    RunSteps(60);
    EXPECT_EQ(launcher.GetState(), State::Idle);
    EXPECT_EQ(Player::Instance()->category, "dead");
}

TEST_F(ObstaclesTest, HardlyAnythingWeighsAnythingForAWhile)
{
    auto& world = Prop<Location>("world");
    world.GetObject().SetActive(true);
    Location::Load(&world);
    RunFrames(10);
    auto& gravity = Location::Instance()->environmentSettings.gravity;
    auto& low = Prop<LowGravity>("low gravity");
    low.effectsNode = &Object::Create("effects", &low.GetObject()).GetTransform();
    low.GetObject().SetActive(true);
    int begun = 0, ended = 0;
    LowGravity::Activated.Add([&] { begun++; });
    LowGravity::Deactivated.Add([&] { ended++; });
    auto touch = [&](const char* category) {
        auto& stone = Prop<MultiEffectTrigger>("stone");
        stone.category = category;
        MultiEffectTrigger::PlayerTriggeredMultiEffect.Raise(Prop<Player>("somebody"), stone);
    };
    touch("lantern");
    EXPECT_EQ(gravity, -50);
    touch("gravitron");
    EXPECT_EQ(gravity, -20);
    EXPECT_TRUE(low.effectsNode->GetObject().IsActive());
    // A second stone, just before the end, begins the time anew and nothing else.
    RunSteps(345);
    touch("gravitron");
    RunSteps(355);
    EXPECT_EQ(gravity, -20);
    RunSteps(10);
    EXPECT_EQ(gravity, -50);
    EXPECT_FALSE(low.effectsNode->GetObject().IsActive());
    EXPECT_EQ(begun, 1);
    EXPECT_EQ(ended, 1);
    // A new run begins with full gravity.
    touch("gravitron");
    Location::Instance()->Reload();
    EXPECT_EQ(gravity, -50);
    low.GetObject().SetActive(false);
    EXPECT_EQ(ended, 2);
}

TEST_F(ObstaclesTest, HurdlesStayWhereTheyAreWhenTheWorldShifts)
{
    auto& hurdle = Prop<Hurdle>("hurdle", {100, 5, 0});
    hurdle.GetObject().SetActive(true);
    ASSERT_EQ(hurdle.GetWorldPoints().size(), 4u);
    EXPECT_EQ(Hurdle::Instances(), std::vector<Hurdle*>{&hurdle});
    WorldEvents::ShiftOrigin({-60, 20, 0});
    EXPECT_EQ(hurdle.GetWorldPoints()[3], Vec3(50, 35, 0));
    hurdle.useLine2 = false;
    Again(hurdle);
    EXPECT_EQ(hurdle.GetWorldPoints().size(), 2u);
    hurdle.GetObject().SetActive(false);
    EXPECT_TRUE(Hurdle::Instances().empty());
}

} // namespace
