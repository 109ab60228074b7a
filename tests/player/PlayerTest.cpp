// The hero's bodies: how one takes the place of another, what hurts, who rides along and who follows.
#include "core/WorldEvents.h"
#include "engine/figures/Animator.h"
#include "engine/picture/ParticleSystem.h"
#include "player/FlamePowerup.h"
#include "player/Follower.h"
#include "player/PlayerManager.h"
#include "player/Player_Mounted.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelDressing.h"
#include "presentation/models/ModelRenderer.h"
#include "world/life/AI.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

class PlayerTest : public SlopeGame {
protected:
    template <class Kind>
    Kind& Template(const char* name, float radius = 1)
    {
        auto& actor = Body<Actor_Skier>(name, radius);
        Kind& player = actor.GetObject().template AddComponent<Kind>();
        player.invulnerabilitySettings.initialInvulnerabilityTime = 0;
        return player;
    }
    static Player& Spawn(Player& prefab, Vec3 position = {0, 1.02f, 0})
    {
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, position, {});
    }
    static std::string NameOfNow() { return Player::Instance() ? Player::Instance()->Name() : "nobody"; }

    Attachment& Rider(const char* name, const char* category, int priority)
    {
        auto& rider = Object::Create(name, nullptr, false).AddComponent<Attachment>();
        rider.attachmentCategory = category;
        rider.priority = priority;
        rider.detachedPrefab = &Object::Create(Concat(name, "Fallen"), nullptr, false);
        return rider;
    }
    static void AddSeat(Player& player, std::vector<std::string> categories)
    {
        AttachmentSeat seat;
        for (const std::string& category : categories) {
            auto& node = Object::Create(category, &player.GetObject()).AddComponent<AttachNode>();
            node.allowedCategories = {category};
            seat.nodes.push_back(&node);
        }
        player.attachmentSettings.seats.push_back(seat);
    }
    static std::string Riders(const Player& player)
    {
        std::string names;
        player.ForEachAttachment([&](AttachNode& node) { names += node.GetAttachment()->Name() + " "; });
        return names;
    }
    // Steps until another body has taken over.
    static int StepsUntil(const char* name, int most)
    {
        for (int i = 1; i <= most; i++) {
            RunSteps(1);
            if (NameOfNow() == name)
                return i;
        }
        return -1;
    }
};

TEST_F(PlayerTest, ANewBodyTakesThePlaceOfTheOld)
{
    Line({{-50, 0}, {500, 0}});
    auto& hero = Template<Player_Skier>("hero");
    auto& giant = Template<Player_Skier>("giant", 1.5f);
    std::string log;
    PlayerManager::PlayerRemoved.Add([&](Player& player) {
        log += Concat("-", player.Name(), player.GetObject().IsActiveInHierarchy() ? " " : "(gone) ");
    });
    PlayerManager::PlayerAdded.Add(
        [&](Player& player, Player* old) { log += Concat("+", player.Name(), old ? " for " + old->Name() : "", " "); });
    Player& first = Spawn(hero);
    Player* second = PlayerManager::ReplacePlayer(first, &giant, {5, 1, 0}, {}, {30, 0}, FlamePowerup::Level::None);
    EXPECT_EQ(log, "+hero -hero +giant for hero ");
    EXPECT_EQ(Player::Instance(), second);
    EXPECT_TRUE(first.IsDisabling);
    EXPECT_NEAR(second->GetTransform().Position().y, 1.5f, 0.05f);
    RunSteps(1);
    EXPECT_NEAR(second->GetActor().Velocity().x, 30, 0.01f);
    // A body that has gone can't be replaced again, nor any body by nothing.
    EXPECT_EQ(PlayerManager::ReplacePlayer(first, &hero, {}, {}, {}, FlamePowerup::Level::None), &first);
    EXPECT_EQ(PlayerManager::ReplacePlayer(*second, nullptr, {}, {}, {}, FlamePowerup::Level::None), second);
    EXPECT_EQ(NameOfNow(), "giant");
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    EXPECT_EQ(NameOfNow(), "nobody");
    EXPECT_TRUE(PlayerManager::GetPlayers(PlayerManager::PlayerGroup::All).empty());
}

TEST_F(PlayerTest, AChangeOfBodyIsNotSeen)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& goat = Template<Player_Mounted>("goat");
    goat.dismountSettings.overridePrefab = &hero;
    goat.autoDismountSettings.delay = 0.4f;
    for (Player* player : {static_cast<Player*>(&hero), static_cast<Player*>(&goat)})
        player->GetActor().basePhysics.gravityScale = 0;
    hero.mountSettings.allowedCategories = {"goat"};
    Object& place = Object::Create("trigger", nullptr, false);
    place.GetTransform().SetPosition({60, 0, 0});
    auto& trigger = place.AddComponent<InteractionTrigger>();
    trigger.category = "goat";
    trigger.initialDelay = 0;
    trigger.mountConfig.prefab = &goat;
    place.SetActive(true);
    Spawn(hero, {}).GetActor().SetVelocity({60, 0});
    RunSteps(5);
    float last = Player::Instance()->GetTransform().Position().x;
    std::set<std::string> bodies;
    for (int i = 0; i < 240; i++) {
        RunFrames(1, 1.0 / 144);
        bodies.insert(NameOfNow());
        float now = Player::Instance()->GetTransform().Position().x;
        EXPECT_NEAR(now - last, 60.0f / 144, 0.01f) << NameOfNow() << " in frame " << i;
        last = now;
    }
    EXPECT_EQ(bodies, (std::set<std::string>{"hero", "goat"}));
    EXPECT_EQ(NameOfNow(), "hero");
}

TEST_F(PlayerTest, LandingsAreSoftHardOrHeadFirst)
{
    Collider2D& snow = Line({{900, 0}, {901, 0}});
    Collider2D& bare = Line({{900, 0}, {901, 0}});
    bare.material = nullptr;
    auto& cushion = snow.GetObject().AddComponent<CollisionHandler>();
    cushion.normalSoftenSpeed = 10;
    auto& hero = Template<Player_Skier>("hero");
    hero.piledriveSettings.allowedMaterials.push_back({smooth, nullptr});
    auto& player = static_cast<Player_Skier&>(Spawn(hero));
    struct Case {
        float speed, tilt;
        Collider2D* ground;
        CollisionHandler* handler;
        const char* landing;
    };
    for (const Case& one : {
             Case{49, 100, &snow, nullptr, "soft"},
             Case{51, 0, &snow, nullptr, "hard"},
             Case{55, 0, &snow, &cushion, "soft"},
             Case{4, 180, &snow, nullptr, "soft"},
             Case{6, 140, &snow, nullptr, "hard"},
             Case{19, 170, &snow, nullptr, "hard"},
             Case{21, 170, &snow, nullptr, "head first"},
             Case{21, -170, &bare, nullptr, "hard"},
         }) {
        player.GetTransform().SetEulerAngles({0, 0, one.tilt});
        bool isPiledrive = false;
        bool isHard = player.IsHardLanding(
            {.collider = one.ground, .collisionHandler = one.handler, .normal = {0, 1}, .normalSpeed = one.speed},
            isPiledrive);
        EXPECT_STREQ(isPiledrive ? "head first"
                     : isHard    ? "hard"
                                 : "soft",
                     one.landing)
            << one.speed << " " << one.tilt;
    }
    bool isPiledrive = false;
    player.SetInvulnerabilityTimer(1);
    EXPECT_FALSE(player.IsHardLanding({.collider = &snow, .normal = {0, 1}, .normalSpeed = 90}, isPiledrive));
}

TEST_F(PlayerTest, FireCarriesHimThroughAFallButNotOnHisHead)
{
    int hard = 0;
    Player::LandedHard.Add([&](Player&) { hard++; });
    auto& bridge = Line({{900, 0}, {901, 0}}).GetObject().AddComponent<PassableCollisionHandler>();
    for (Player::Level fire : {Player::Level::None, Player::Level::Blue})
        for (float tilt : {0.0f, 140.0f}) {
            auto& player = static_cast<Player_Skier&>(Spawn(Template<Player_Skier>("hero")));
            player.invulnerabilitySettings.ignitionLevelOverride = fire;
            player.GetTransform().SetEulerAngles({0, 0, tilt});
            hard = 0;
            Actor::ContactInfo landing{.normal = {0, 1}, .normalSpeed = 60};
            // Where fire carries the hero a bridge holds him as the snow does. Otherwise he lands so hard that he falls
            // through.
            EXPECT_EQ(player.ShouldPass(bridge, landing), fire == Player::Level::None || tilt > 0);
            player.GetActor().Collided.Raise(landing);
            EXPECT_EQ(hard, fire == Player::Level::None || tilt > 0) << int(fire) << " " << tilt;
        }
}

TEST_F(PlayerTest, AHeroWhoMountsInTheMiddleOfAFlipStaysOn)
{
    Line({{-50, 0}, {500, 0}});
    auto& flame = Object::Create("flame", &Object::Create("shelf", nullptr, false)).AddComponent<FlamePowerup>();
    auto& hero = Template<Player_Skier>("hero");
    auto& goat = Template<Player_Mounted>("goat");
    goat.dismountSettings.overridePrefab = &hero;
    for (Player* body : std::initializer_list<Player*>{&hero, &goat}) {
        body->invulnerabilitySettings.initialInvulnerabilityTime = 1;
        body->invulnerabilitySettings.flamePowerupPrefab = &flame;
    }
    // A soup pot sets fire to him.
    for (auto [burns, startIgnited] : {std::pair{false, false}, {true, false}, {false, true}}) {
        Player& player = Spawn(hero, {0, 2, 0});
        if (burns)
            player.Ignite();
        player.Mount(&goat, {0, 2, 0}, Quat::Euler({0, 0, 180}), startIgnited, {30, -20}, nullptr, true);
        RunSteps(10);
        EXPECT_EQ(NameOfNow(), "goat") << burns << startIgnited;
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    }
}

TEST_F(PlayerTest, ARiderWhoHoldsOnInAFallIsThereWhenTheHeroGetsUp)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& tumble = Template<Player_Tumble>("tumble");
    hero.playerPrefabs.collision = &tumble;
    tumble.getUpSettings.playerPrefab = &hero;
    tumble.getUpSettings.getUpOnIgnite = true;
    for (Player* body : std::initializer_list<Player*>{&hero, &tumble})
        AddSeat(*body, {"pet"});
    Player& player = Spawn(hero);
    player.TryAttach(Rider("pet", "pet", 0), Player::Arrival::JumpsOn);
    // As when the hero falls on his head, where no rider takes the blow.
    player.TakeDamage(Player::IgnoreInvulnerability);
    EXPECT_EQ(NameOfNow() + " " + Riders(*Player::Instance()), "tumble pet ");
    Player::Instance()->Ignite();
    EXPECT_EQ(NameOfNow() + " " + Riders(*Player::Instance()), "hero pet ");
}

TEST_F(PlayerTest, DamageTakesTheRiderFirstAndThenTheFeet)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& tumble = Template<Player_Tumble>("tumble");
    hero.playerPrefabs.collision = &tumble;
    AddSeat(hero, {"pet"});
    Attachment& pet = Rider("pet", "pet", 0);
    auto& hazard = Object::Create("hazard").AddComponent<Hazard>();
    hazard.category = "spike";
    hazard.onHit = Hazard::OnHitBehaviour::Nothing;
    std::string log;
    Player::DamageTaken.Add([&](Player& from, Player& to) { log += Concat(from.Name(), " to ", to.Name(), " "); });
    Player::HitHazard.Add([&](Player&, Hazard&, const Player::HitHazardInfo& info) {
        log += info.wasInvulnerable ? "safe " : info.wasDamageDone ? "hurt " : "immune ";
    });

    auto hit = [&](bool fromAbove) {
        hazard.isCeilingHazard = fromAbove;
        Player::Instance()->GetActor().GetRigidbody().SetVelocity({20, 0});
        Player::Instance()->Hit(hazard);
        return Player::Instance()->GetActor().Velocity();
    };
    Player& player = Spawn(hero);
    player.invulnerabilitySettings.hazardImmunities = {"spike"};
    hit(false);
    player.invulnerabilitySettings.hazardImmunities = {};
    EXPECT_TRUE(player.TryAttach(pet, Player::Arrival::JumpsOn));
    Vec2 thrown = hit(false);
    EXPECT_NEAR(thrown.x, 20 * Cos(30), 0.01f);
    EXPECT_NEAR(thrown.y, 10, 0.01f);
    EXPECT_TRUE(Object::Find("petFallen"));
    EXPECT_FALSE(player.TryAttach(pet, Player::Arrival::JumpsOn)) << "too soon";
    hit(false);
    EXPECT_EQ(log, "immune hurt safe ") << "the pet paid for the first hit";
    RunSteps(31);
    log.clear();
    thrown = hit(true);
    EXPECT_EQ(log, "hero to tumble hurt ");
    EXPECT_NEAR(thrown.x, 20, 0.01f);
    EXPECT_NEAR(thrown.y, 0, 0.01f);
}

TEST_F(PlayerTest, RidersMakeRoomForMoreImportantOnes)
{
    auto& hero = Template<Player_Skier>("hero");
    AddSeat(hero, {"pet"});
    AddSeat(hero, {"pet"});
    std::string fallen;
    Player::AttachmentRemoved.Add([&](Player&, Attachment& rider) { fallen += rider.Name(); });
    Player& player = Spawn(hero);
    Attachment &low = Rider("low", "pet", 1), &middle = Rider("middle", "pet", 2), &high = Rider("high", "pet", 3);
    // A rider who falls off loses feathers.
    auto& figure = Object::Create("figure", nullptr, false).AddComponent<ModelMesh>();
    auto& feathers = figure.GetObject().AddComponent<ModelEffectSpawner>();
    feathers.eventName = "detach";
    feathers.effectPrefab = &Object::Create("feathers", nullptr, false);
    auto& model = Content::MakeAsset<Model>();
    model.mesh = &figure;
    low.detachedPrefab->AddComponent<ModelRenderer>().model = &model;
    EXPECT_TRUE(player.TryAttach(low, Player::Arrival::JumpsOn));
    EXPECT_TRUE(player.TryAttach(middle, Player::Arrival::JumpsOn));
    EXPECT_FALSE(Object::Find("feathers"));
    EXPECT_EQ(Riders(player), "middle low ");
    EXPECT_FALSE(player.TryAttach(Rider("stranger", "bear", 9), Player::Arrival::ComesAlong));
    EXPECT_TRUE(player.TryAttach(high, Player::Arrival::JumpsOn));
    EXPECT_EQ(Riders(player), "high middle ");
    EXPECT_EQ(fallen, "low");
    EXPECT_TRUE(Object::Find("feathers"));
    EXPECT_FALSE(player.TryAttach(low, Player::Arrival::ComesAlong));

    // The riders go on to the next body, where only one finds a seat.
    auto& small = Template<Player_Skier>("small");
    AddSeat(small, {"pet"});
    // The seat is squeezed, as while a figure springs up. A rider who sits down just then keeps his own size.
    small.attachmentSettings.seats[0].nodes[0]->GetTransform().SetScale({1.3f, 0.45f, 1});
    auto riders = player.PopAttachments();
    Player* next = PlayerManager::ReplacePlayer(player, &small, {}, {}, {}, FlamePowerup::Level::None);
    next->PushAttachments(riders);
    EXPECT_EQ(Riders(*next), "high ");
    next->ForEachAttachment(
        [](AttachNode& node) { EXPECT_EQ(node.GetAttachment()->GetTransform().Scale(), Vec3::One); });
    EXPECT_TRUE(Object::Find("middleFallen"));

    // Three riders of the same importance on two seats don't chase each other for ever.
    auto& bench = Template<Player_Skier>("bench");
    AddSeat(bench, {"a", "b", "c"});
    AddSeat(bench, {"a", "b", "c"});
    next = PlayerManager::ReplacePlayer(*next, &bench, {}, {}, {}, FlamePowerup::Level::None);
    for (const char* kind : {"a", "b", "c"})
        EXPECT_TRUE(next->TryAttach(Rider(kind, kind, 0), Player::Arrival::ComesAlong));
    EXPECT_EQ(next->GetAttachmentCount(), 2);
}

TEST_F(PlayerTest, WhenTheSledBreaksAGuestCarriesHimOn)
{
    Line({{-100, 0}, {2000, 0}});
    auto& hero = Template<Player_Skier>("hero");
    hero.mountSettings.allowedCategories = {"yeti"};
    auto &yeti = Template<Player_Mounted>("yeti"), &sled = Template<Player_Mounted>("sled");
    sled.dismountSettings.overridePrefab = &hero;
    sled.dismountSettings.allowTransferToAttachments = true;
    for (Player* body : {&yeti, &sled, &yeti, &sled})
        AddSeat(*body, {"yeti", "pet"});
    Attachment& guest = Rider("guest", "yeti", 2);
    guest.interactionTrigger = &guest.GetObject().AddComponent<InteractionTrigger>();
    guest.interactionTrigger->category = "yeti";
    guest.interactionTrigger->initialDelay = 0;
    guest.interactionTrigger->mountConfig.prefab = &yeti;
    Player& player = Spawn(sled);
    EXPECT_TRUE(player.TryAttach(guest, Player::Arrival::JumpsOn));
    EXPECT_TRUE(player.TryAttach(Rider("bird", "pet", 1), Player::Arrival::JumpsOn));
    player.TakeDamage(Player::IgnoreInvulnerability);
    EXPECT_EQ(NameOfNow(), "yeti");
    EXPECT_EQ(Riders(*Player::Instance()), "bird ");
}

TEST_F(PlayerTest, FollowersKeepToTheTrailAndOneTakesOver)
{
    Line({{-100, 0}, {20, 0}, {200, 90}});
    auto& hero = Template<Player_Skier>("hero");
    auto& dog = Template<Player_Skier>("dog");
    dog.followSettings.maxDistance = 10;
    dog.GetActor().basePhysics.gravityScale = 0;
    // The harness is a part of the figure. Without a figure the dog's whole body would be stretched to the sled.
    dog.model = &Object::Create("look", &dog.GetObject()).AddComponent<ModelRenderer>();
    auto& sled = Object::Create("sled", nullptr, false).AddComponent<Follower>();
    sled.followDistance = 3;
    sled.leaderPrefab = &hero;
    hero.followSettings.followerPrefab = &sled;
    hero.followSettings.allowedLeaders = {&dog};
    Player& player = Spawn(hero, {0, 1.02f, 0});
    Object& place = Object::Create("place");
    place.GetTransform().SetPosition({4, 1.02f, 0});
    EXPECT_FALSE(player.TryFollow(&hero, place.GetTransform()));
    Player* leader = player.TryFollow(&dog, place.GetTransform());
    ASSERT_TRUE(leader);
    ASSERT_EQ(leader->Followers().size(), 1u);
    leader->GetActor().SetVelocity({30, 0});
    RunFrames(30);
    float x = leader->GetTransform().Position().x;
    EXPECT_GT(x, 15);
    Vec3 behind = leader->Followers()[0]->GetTransform().Position();
    EXPECT_NEAR(behind.x, x - 3, 0.1f);
    EXPECT_NEAR(leader->Followers()[0]->GetTransform().WorldUp().y, 1, 0.01f);
    // Round a corner the sled keeps its distance along the trail, though it may cut the corner a little.
    leader->GetActor().SetVelocity({0, 30});
    RunFrames(6);
    Vec3 now = leader->GetTransform().Position();
    behind = leader->Followers()[0]->GetTransform().Position();
    EXPECT_GT(now.y, 2.5f);
    EXPECT_NEAR((now.y - 1.02f) + (now.x - behind.x), 3, 0.4f);

    Player* again = leader->TryLoseLeader();
    ASSERT_TRUE(again);
    EXPECT_EQ(NameOfNow(), "hero");
    EXPECT_NEAR(again->GetTransform().Position().x, behind.x, 0.1f);
    EXPECT_EQ(again->InvulnerabilityTimer(), 1);
    EXPECT_EQ(Object::Find("sled"), nullptr);
}

TEST_F(PlayerTest, ANewlyHarnessedBodyFallsBackWithoutAJump)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& dog = Template<Player_Skier>("dog");
    auto& wolf = Template<Player_Skier>("wolf");
    auto& follower = Object::Create("follower", nullptr, false).AddComponent<Follower>();
    follower.followDistance = 7;
    for (Player_Skier* player : {&hero, &dog, &wolf}) {
        player->GetActor().basePhysics.gravityScale = 0;
        Object& figure = Object::Create("figure", &player->GetObject());
        figure.GetTransform().SetScale(1.5f);
        player->model = &Object::Create("harness", &figure).AddComponent<ModelRenderer>();
        player->followSettings.maxDistance = 30;
        player->followSettings.followerPrefab = &follower;
    }
    hero.followSettings.allowedLeaders = {&dog};
    dog.followSettings.allowedLeaders = {&wolf};
    for (float x : {60.0f, 160.0f}) {
        Object& place = Object::Create("trigger", nullptr, false);
        place.GetTransform().SetPosition({x, 0, 0});
        auto& trigger = place.AddComponent<InteractionTrigger>();
        trigger.initialDelay = 0;
        trigger.followConfig.leaderPrefabs = {&dog, &wolf};
        place.SetActive(true);
    }
    Spawn(hero, {}).GetActor().SetVelocity({60, 0});
    RunSteps(5);
    float last = Player::Instance()->LookAtPos().x;
    for (int i = 0; i < 600; i++) {
        RunFrames(1, 1.0 / 144);
        float now = Player::Instance()->LookAtPos().x;
        EXPECT_NEAR(now - last, 55.0f / 144, 0.1f) << NameOfNow() << " in frame " << i;
        last = now;
    }
    EXPECT_EQ(NameOfNow(), "wolf");
    EXPECT_NEAR(Player::Instance()->GetTransform().Position().x - last, 14, 0.1f);
    // The strap reaches just to the follower, however large the leader is.
    Vec3 end = Player::Instance()->model->GetTransform().ToWorld({0, 0, 1});
    EXPECT_LT(Distance(end, Player::Instance()->Followers()[0]->GetTransform().WorldPosition()), 0.1f);
}

TEST_F(PlayerTest, OneThatStoodFurtherBackTurnsNobodyOver)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& dog = Template<Player_Skier>("dog");
    auto& wolf = Template<Player_Skier>("wolf");
    auto& pulled = Object::Create("pulled", nullptr, false).AddComponent<Follower>();
    pulled.followDistance = 7;
    for (Player_Skier* player : {&hero, &dog, &wolf}) {
        player->GetActor().basePhysics.gravityScale = 0;
        player->model = &Object::Create("look", &player->GetObject()).AddComponent<ModelRenderer>();
        player->followSettings.maxDistance = 30;
        player->followSettings.followerPrefab = &pulled;
    }
    hero.followSettings.allowedLeaders = {&dog};
    dog.followSettings.allowedLeaders = {&wolf};
    Object& place = Object::Create("place");
    place.GetTransform().SetPosition({1, 0, 0});
    Player* leader = Spawn(hero).TryFollow(&dog, place.GetTransform());
    ASSERT_TRUE(leader);
    leader->GetActor().SetVelocity({40, 0});
    RunFrames(90);
    place.GetTransform().SetPosition(leader->GetTransform().Position() - Vec3{2, 1.5f, 0});
    leader = leader->TryFollow(&wolf, place.GetTransform());
    ASSERT_TRUE(leader);
    leader->GetActor().SetVelocity({40, 0});
    ASSERT_EQ(leader->Followers().size(), 2u);
    WorldEvents::ShiftOrigin({-1000, 0, 0});
    RunFrames(2);
    Vec3 last[] = {leader->Followers()[0]->GetTransform().Position(),
                   leader->Followers()[1]->GetTransform().Position()};
    for (int frame = 0; frame < 60; frame++) {
        RunFrames();
        for (int i = 0; i < 2; i++) {
            const Transform& one = leader->Followers()[size_t(i)]->GetTransform();
            Vec3 way = one.Position() - last[i];
            EXPECT_GT(one.WorldUp().y, 0.7f) << i << " in frame " << frame;
            EXPECT_NEAR(way.x, 40.0f / 60, 0.5f) << i << " in frame " << frame;
            EXPECT_NEAR(way.y, 0, 0.3f) << i << " in frame " << frame;
            last[i] = one.Position();
        }
    }
}

TEST_F(PlayerTest, TheTailOfAFlameIsSeenToGo)
{
    Object& rider = Object::Create("rider");
    auto& flame = *Instantiate(Content::Load<FlamePowerup>("scoring/Flame"), &rider);
    auto ride = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            rider.GetTransform().SetPosition(rider.GetTransform().Position() + Vec3{0.7f, 0, 0});
            RunFrames();
        }
    };
    flame.Ignite(FlamePowerup::Level::Yellow);
    ride(30);
    const auto& tail = *flame.yellowFlame.m_fireTrail->GetComponent<LineRenderer>();
    EXPECT_GT(tail.points.size(), 10u);
    flame.Ignite(FlamePowerup::Level::Red);
    ride(6);
    EXPECT_TRUE(tail.IsActiveAndEnabled());
    EXPECT_LT(tail.color.a, 0.9f);
    ride(15);
    EXPECT_FALSE(tail.IsActiveAndEnabled());
}

TEST_F(PlayerTest, AHeroWhoGetsOffDoesNotSinkIntoHisMount)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& dog = Template<Player_Mounted>("dog");
    dog.dismountSettings.overridePrefab = &hero;
    dog.autoDismountSettings.delay = 0.1f;
    for (Player* one : std::initializer_list<Player*>{&hero, &dog})
        one->GetActor().model = &Object::Create("look", &one->GetObject()).AddComponent<ModelRenderer>();
    auto height = [] { return Player::Instance()->GetActor().model->GetTransform().Scale().y; };
    PlayerManager::ReplacePlayer(Spawn(hero), &dog, {}, {}, {}, FlamePowerup::Level::None);
    EXPECT_LT(height(), 0.6f) << "it springs up";
    ASSERT_GT(StepsUntil("hero", 10), 0);
    EXPECT_EQ(height(), 1);
}

TEST_F(PlayerTest, AHeroWhoIsPutDownInHangingIceBreaksThroughAtFullSpeed)
{
    Line({{-50, 0}, {500, 0}});
    auto& hero = Template<Player_Skier>("hero");
    auto& dog = Template<Player_Mounted>("dog");
    dog.dismountSettings.overridePrefab = &hero;
    dog.dismountSettings.offset = {0, 3};
    dog.autoDismountSettings.delay = 0.1f;
    Object& ice = Line({{-50, 4.2f}, {500, 4.2f}}, "Prop").GetObject();
    ice.AddComponent<BreakableCollisionHandler>().maxNormalAngle = 0;
    Spawn(dog).GetActor().SetVelocity({40, 0});
    ASSERT_GT(StepsUntil("hero", 10), 0);
    EXPECT_GT(Player::Instance()->GetActor().Velocity().x, 35);
}

TEST_F(PlayerTest, WhatTrailsBehindHimIsSeenToGoWithHisBody)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& other = Template<Player_Skier>("other");
    hero.GetActor().basePhysics.gravityScale = other.GetActor().basePhysics.gravityScale = 0;
    Object::Create("tail", &hero.GetObject()).AddComponent<FXTrail>();
    Player& player = Spawn(hero);
    player.GetActor().SetVelocity({30, 0});
    RunFrames(30);
    auto lines = [] {
        return std::count_if(Renderer::All().begin(), Renderer::All().end(), [](const Renderer* one) {
            auto* line = one->As<LineRenderer>();
            return line && line->points.size() > 10 && line->color.a > 0;
        });
    };
    ASSERT_EQ(lines(), 1);
    PlayerManager::ReplacePlayer(player, &other, player.GetTransform().Position(), {}, {30, 0},
                                 FlamePowerup::Level::None);
    RunFrames(6);
    EXPECT_EQ(lines(), 1);
    RunFrames(20);
    EXPECT_EQ(lines(), 0);
    EXPECT_FALSE(Object::Find("TrailLeft"));
}

TEST_F(PlayerTest, WhatFliesBehindHimFliesOnWithoutHisBody)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& other = Template<Player_Skier>("other");
    hero.GetActor().basePhysics.gravityScale = other.GetActor().basePhysics.gravityScale = 0;
    Object::Create("spray", &hero.GetObject()).AddComponent<ParticleSystem>().rate = 60;
    Player& player = Spawn(hero);
    RunFrames(30);
    auto flying = [] {
        int count = 0;
        for (const Renderer* one : Renderer::All())
            if (auto* particles = one->As<ParticleSystem>())
                count += particles->Count();
        return count;
    };
    int before = flying();
    ASSERT_GT(before, 10);
    PlayerManager::ReplacePlayer(player, &other, player.GetTransform().Position(), {}, {}, FlamePowerup::Level::None);
    RunFrames(6);
    EXPECT_EQ(flying(), before);
    RunFrames(70);
    EXPECT_EQ(flying(), 0);
    EXPECT_FALSE(Object::Find("spray"));
}

TEST_F(PlayerTest, AHeroWhoIsLetGoRidesOnWhereHeWasPulled)
{
    Line({{-100, 0}, {400, 0}});
    auto& hero = Template<Player_Skier>("hero");
    auto& dog = Template<Player_Mounted>("dog");
    dog.followSettings.maxDistance = 10;
    dog.autoDismountSettings.delay = 1;
    dog.dismountSettings.overridePrefab = &hero;
    dog.model = &Object::Create("look", &dog.GetObject()).AddComponent<ModelRenderer>();
    auto& sled = Object::Create("sled", nullptr, false).AddComponent<Follower>();
    sled.followDistance = 7;
    sled.leaderPrefab = &hero;
    hero.followSettings.followerPrefab = &sled;
    hero.followSettings.allowedLeaders = {&dog};
    Object& place = Object::Create("place");
    place.GetTransform().SetPosition({1, 1.02f, 0});
    Player* leader = Spawn(hero).TryFollow(&dog, place.GetTransform());
    ASSERT_TRUE(leader);
    leader->GetActor().SetVelocity({30, 0});
    float last = leader->LookAtPos().x;
    for (int i = 0; i < 90; i++) {
        RunFrames();
        float now = Player::Instance()->LookAtPos().x;
        EXPECT_NEAR(now - last, 0.5f, 0.6f) << NameOfNow() << " in frame " << i;
        last = now;
    }
    EXPECT_EQ(NameOfNow(), "hero");
}

TEST_F(PlayerTest, ABodyHarnessedInTheAirStaysUprightAndRunsAlong)
{
    Line({{-100, 0}, {400, 0}});
    auto& deer = Template<Player_Skier>("deer");
    auto& leading = Template<Player_Skier>("leading");
    leading.GetActor().basePhysics.gravityScale = 0;
    leading.followSettings.maxDistance = 30;
    leading.model = &Object::Create("look", &leading.GetObject()).AddComponent<ModelRenderer>();
    auto& pulled = Object::Create("pulled", nullptr, false).AddComponent<Follower>();
    pulled.followDistance = 7;
    pulled.model = &Object::Create("look", &pulled.GetObject()).AddComponent<ModelRenderer>();
    pulled.model->model = Content::Load<Model>("figures/reindeer/Model");
    deer.followSettings.followerPrefab = &pulled;
    deer.followSettings.allowedLeaders = {&leading};
    Object& place = Object::Create("place");
    place.GetTransform().SetPosition({1, 1.02f, 0});
    Player* leader = Spawn(deer, {0, 4, 0}).TryFollow(&leading, place.GetTransform());
    ASSERT_TRUE(leader);
    Follower& follower = *leader->Followers()[0];
    auto run = [&](Vec2 velocity) {
        leader->GetActor().SetVelocity(velocity);
        for (int i = 0; i < 60; i++) {
            RunFrames(1);
            EXPECT_GT(follower.GetTransform().WorldUp().y, 0.8f) << "in frame " << i;
        }
        return follower.GetComponentInChildren<Animator>()->CurrentState();
    };
    EXPECT_EQ(run({50, 0}), "Run");
    EXPECT_GT(follower.GetTransform().Position().x, 30);
    EXPECT_EQ(run({50, 10}), "Air");
}

TEST_F(PlayerTest, MountsAreTakenAndLeftByTheirRules)
{
    Line({{-100, 0}, {2000, 0}});
    auto& hero = Template<Player_Skier>("hero");
    hero.mountSettings.allowedCategories = {"goat"};
    auto& goat = Template<Player_Mounted>("goat");
    goat.dismountSettings.overridePrefab = &hero;
    goat.dismountSettings.speedKick = 5;
    goat.dismountSettings.mounteePrefab = &Object::Create("grazing", nullptr, false);
    goat.autoDismountSettings.delay = 2;
    auto& trigger = Object::Create("trigger").AddComponent<InteractionTrigger>();
    trigger.category = "goat";
    trigger.mountConfig.prefab = &goat;
    trigger.disableOnTrigger = true;
    int warnings = 0;
    Player_Mounted::MountWillDetach.Add([&](Player_Mounted&) { warnings++; });
    Spawn(hero);
    EXPECT_FALSE(Player::Instance()->TryMount(trigger, true)) << "not yet awake";
    RunSteps(31);
    trigger.GetTransform().SetPosition({3, 0, 0});
    Vec3 place = Player::Instance()->GetTransform().WorldPosition();
    ASSERT_TRUE(Player::Instance()->TryMount(trigger, true));
    EXPECT_EQ(NameOfNow(), "goat");
    EXPECT_EQ(Player::Instance()->GetTransform().WorldPosition(), place) << "nobody leaps aside";
    EXPECT_NEAR(Player::Instance()->TimeToLiveRatio(), 1, 0.01f);
    RunSteps(14);
    EXPECT_EQ(warnings, 0);
    EXPECT_NEAR(StepsUntil("hero", 100), 46, 1);
    EXPECT_EQ(std::exchange(warnings, 0), 1) << "a moment before";
    EXPECT_TRUE(Object::Find("grazing"));

    // The bird gets tired after two jumps, and soon lets him go.
    goat.autoDismountSettings.delay = -1;
    goat.autoDismountSettings.jumps = 2;
    goat.GetActor().basePhysics.gravityScale = 0;
    auto& bird = Template<Player_Mounted>("bird");
    bird.dismountSettings.overridePrefab = &hero;
    bird.autoDismountSettings.jumps = 2;
    auto& flight = *bird.GetComponent<Actor_Skier>();
    flight.basePhysics.gravityScale = 0;
    flight.airPhysics.timeBetweenAirJumps = 0.01f;
    Player* mounted = Player::Instance()->Mount(&bird, {0, 50, 0}, {}, false, {}, nullptr, true);
    RunSteps(2);
    for (int jump = 0; jump < 2; jump++) {
        EXPECT_EQ(warnings, 0);
        mounted->SetLiftInput(1);
        RunSteps(1);
        mounted->SetLiftInput(0);
        RunSteps(1);
    }
    EXPECT_EQ(warnings, 1);
    EXPECT_NEAR(StepsUntil("hero", 100), 29, 2);

    // Damage throws the hero off his mount, with a kick.
    mounted = Player::Instance()->Mount(&bird, {0, 50, 0}, {}, false, {10, 0}, nullptr, true);
    mounted->GetActor().GetRigidbody().SetVelocity({10, 0});
    bird.dismountSettings.speedKick = 5;
    mounted->TakeDamage(Player::NoDamageFlags);
    EXPECT_EQ(NameOfNow(), "hero");

    // Jumping off, he doesn't get into the roof of a cave.
    Line({{-100, 52}, {100, 52}}, "Ceiling");
    bird.dismountSettings.offset = {0, 3};
    mounted = Player::Instance()->Mount(&bird, {0, 50, 0}, {}, false, {}, nullptr, true);
    mounted->TakeDamage(Player::NoDamageFlags);
    EXPECT_NEAR(Player::Instance()->GetTransform().Position().y, 51, 0.1f);

    // A flip that he still holds when he mounts doesn't steer.
    Player::Instance()->SetLiftInput(1);
    for (auto [press, heeded] : {std::pair{1.0f, 0.0f}, {1, 0}, {0, 0}, {1, 1}}) {
        if (NameOfNow() == "hero")
            mounted = Player::Instance()->Mount(&bird, {0, 50, 0}, {}, false, {}, nullptr, true);
        mounted->SetLiftInput(press);
        EXPECT_EQ(mounted->LiftInput(), heeded);
    }
}

TEST_F(PlayerTest, AFallenHeroGetsUpAndTapsHelp)
{
    Line({{-500, 0}, {2000, 0}});
    auto& hero = Template<Player_Skier>("hero");
    auto& tumble = Template<Player_Tumble>("tumble");
    tumble.getUpSettings.playerPrefab = &hero;
    tumble.getUpSettings.maxDelay = 2;
    tumble.GetComponent<Actor_Skier>()->maxJumpImpulse = 0;
    auto& stuck = Template<Player_Piledrive>("stuck");
    stuck.getUpSettings.playerPrefab = &hero;
    auto steps = [&](Player& prefab, int taps) {
        Player& player = Spawn(prefab);
        RunSteps(8);
        if (&prefab == &tumble) {
            EXPECT_NEAR(player.GetActor().Velocity().x, 20, 0.5f) << "kicked along the slope";
        }
        for (int i = 0; i < taps * 2; i++)
            player.SetLiftInput(float(i % 2 == 0));
        int count = StepsUntil("hero", 200);
        EXPECT_GT(Player::Instance()->GetActor().Velocity().y, 5);
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
        return count;
    };
    EXPECT_NEAR(steps(tumble, 0), 60 + 30 - 8, 3);
    // Only one of several quick taps counts.
    EXPECT_NEAR(steps(tumble, 5), 60 + 30 - 8 - 3, 3);
    int calm = steps(stuck, 0);
    EXPECT_NEAR(calm, 90 + 30 - 8, 2);
    EXPECT_EQ(steps(stuck, 5), calm - 3);

    Spawn(tumble);
    EXPECT_TRUE(Player::Instance()->Ignite());
    EXPECT_EQ(NameOfNow(), "hero");
}

TEST_F(PlayerTest, TricksEndWithTheirTimeOrOnTheGround)
{
    Collider2D& ground = Line({{900, 0}, {901, 0}});
    auto& hero = Template<Player_Skier>("hero");
    hero.GetActor().basePhysics.gravityScale = 0;
    hero.tricks = {{.direction = Player::TrickDirection::Up, .duration = 0.5f, .crashOnGround = true}};
    Player& player = Spawn(hero);
    std::string log;
    Player::TrickFinished.Add(
        [&](Player&, const Player::Trick&, bool success) { log += success ? "done " : "failed "; });
    player.StartTrick(Player::TrickDirection::Left);
    EXPECT_FALSE(player.IsPerformingTrick());
    player.StartTrick(Player::TrickDirection::Up);
    RunFrames(29);
    EXPECT_EQ(log, "");
    RunFrames(2);
    EXPECT_EQ(log, "done ");
    player.StartTrick(Player::TrickDirection::Up);
    Touch(player.GetActor(), ground, {0, 1});
    EXPECT_EQ(log, "done failed ");
    player.StartTrick(Player::TrickDirection::Up);
    EXPECT_FALSE(player.IsPerformingTrick()) << "on the ground";
}

TEST_F(PlayerTest, ATrickEndsOnceThoughItsEndExchangesTheBody)
{
    auto& hero = Template<Player_Skier>("hero");
    auto& giant = Template<Player_Skier>("giant");
    hero.tricks = {{.direction = Player::TrickDirection::Left, .duration = 10}};
    int ends = 0;
    Player::TrickFinished.Add([&](Player& player, const Player::Trick&, bool) {
        ends++;
        PlayerManager::ReplacePlayer(player, &giant, {0, 50, 0}, {}, {}, FlamePowerup::Level::None);
    });
    Player& player = Spawn(hero, {0, 50, 0});
    player.StartTrick(Player::TrickDirection::Left);
    player.StopTrick(true);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(NameOfNow(), "giant");
}

TEST_F(PlayerTest, EachLifeIsSeenForWhatItIs)
{
    struct Case {
        const char *body, *state;
    };
    for (const Case& test :
         {Case{"HeroTumble", "Tumble"}, Case{"HeroFrozen", "Frozen"}, Case{"HeroPiledrive", "Piledrive"},
          Case{"HeroAsleep", "Lie"}, Case{"HeroOnSled", "Sit"}, Case{"HeroOnMineCart", "Stand"},
          Case{"HeroInIceCube", "Freeze"}, Case{"vehicles/SoupPot", "Stand"}, Case{"vehicles/Bathtub", "Sit"},
          Case{"vehicles/Plough", "Sit"}, Case{"vehicles/TeaSaucer", "Stand"}, Case{"vehicles/Bed", "Sit"},
          Case{"vehicles/RowingBoat", "Sit"}, Case{"vehicles/Sofa", "Lounge"}})
        for (int life = 1; life <= 2; life++) {
            PooledRef body = Pool::Spawn(Content::Load<Object>(Concat("player/", test.body)), {0, 100});
            body.Get()->GetComponent<Player>()->TryAttach(*Content::Load<Attachment>("player/HeroOnMount"),
                                                          Player::Arrival::ComesAlong);
            RunFrames(10);
            auto figures = body.Get()->GetComponentsInChildren<Animator>();
            EXPECT_TRUE(std::ranges::any_of(figures,
                                            [&](Animator* one) { return one->CurrentState().starts_with(test.state); }))
                << test.body << " in life " << life;
            body.Despawn();
            RunFrames(2);
        }
}

TEST_F(PlayerTest, AHeroWhoLiesStillGetsUp)
{
    Line({{-50, 0}, {500, 0}});
    auto& tumble = Template<Player_Tumble>("tumble");
    tumble.tumbleSettings.initialTangentKickSpeed = 0;
    tumble.getUpSettings.minSpeedOnGround = 0.5f;
    tumble.getUpSettings.animationDuration = 0;
    tumble.getUpSettings.playerPrefab = &Template<Player_Skier>("hero");
    Spawn(tumble);
    EXPECT_GT(StepsUntil("hero", 60), 0);
}

TEST_F(PlayerTest, AHeroWhoSlipsBetweenTwoLinesOfGroundGoesOn)
{
    Line({{-100, 0}, {0, 0}});
    Line({{6, -14}, {200, -14}});
    Spawn(Template<Player_Skier>("hero"), {3, -10, 0});
    RunFrames(90);
    EXPECT_GT(Player::Instance()->GetTransform().WorldPosition().y, -14);
    EXPECT_GT(Player::Instance()->GetTransform().WorldPosition().x, 5);
}

TEST_F(PlayerTest, SwimmersWaitForThePlayer)
{
    Spawn(Template<Player_Skier>("hero"));
    for (auto [ahead, speed] : {std::pair(5.0f, 40.0f), {55, 30}, {200, 20}}) {
        auto& penguin = Body<Actor_Skier>("penguin");
        penguin.basePhysics.maxSpeed = 40;
        penguin.GetObject().AddComponent<AI_Swimmer>();
        Place(penguin, {ahead, 50});
        RunSteps(1);
        EXPECT_NEAR(penguin.basePhysics.maxSpeed, speed, 1);
    }
}

} // namespace
