// When the commentator speaks, and when he holds his tongue.
#include "core/BundleManager.h"
#include "engine/input/Input.h"
#include "engine/language/Language.h"
#include "engine/system/Preferences.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"
#include "player/PlayerManager.h"
#include "player/Player_Mounted.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/comments/CompanyComments.h"
#include "scoring/comments/FeatComments.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "scoring/comments/MishapComments.h"
#include "scoring/stunts/Stunts.h"
#include "threats/Collectable.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/LowGravity.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/LessonComments.h"
#include "ui/run/TrickShotManager.h"
#include "world/life/GhostBehaviour.h"
#include "world/life/ReactiveProps.h"

#include "tests/player/SlopeGame.h"

using namespace vantrel;

namespace {

class CommentsTest : public SlopeGame {
protected:
    CommentsTest()
    {
        Object::Create("Bundles").AddComponent<BundleManager>();
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
        Object::Create("Items").AddComponent<ItemManager>();
        Object::Create("Missions").AddComponent<MissionManager>();
        ranks = &Object::Create("Ranks").AddComponent<RankManager>();
        Instantiate(Content::Load<Object>("interface/Interface"));
        Instantiate(Content::Load<Object>("interface/pieces/Commentator"));
        piece = GUIPiece::Get<GUIPiece_Commentator>();
        manager = &Object::Create("Comments").AddComponent<CommentManager>();
        templates = &Object::Create("templates", nullptr, false);
    }
    // Never active, but its copies are.
    template <class T>
    T& Template(const char* name)
    {
        return Object::Create(name, templates).AddComponent<T>();
    }
    // A comment that may come in every run, and has something to say.
    template <class Kind>
    Kind& Says(const char* name, const char* term = "TALK_FIRST_1", int runs = 0)
    {
        Kind& comment = Template<Kind>(name);
        comment.messageChains.push_back({{{.text = {term}}}});
        comment.minRunsForReplay = comment.maxRunsForReplay = runs;
        return comment;
    }
    void Arm(Comment& comment) { manager->LoadComments({&comment}); }
    template <class Kind = Player_Skier>
    Kind& Hero(const char* category = "hero")
    {
        Kind& player = Body<Actor_Skier>(category).GetObject().template AddComponent<Kind>();
        player.category = category;
        return player;
    }
    // What the commentator has begun to say since the last time.
    std::string TakeSpeech()
    {
        std::string text = piece->IsShowing() ? piece->messageText->GetText() : "";
        piece->SnapHide();
        return text;
    }
    bool IsArmed(const Comment& comment) const
    {
        const Transform& all = manager->GetTransform();
        for (int i = 0; i < all.ChildCount(); i++)
            if (Object& one = all.Child(i)->GetObject(); one.Name() == comment.Name() && one.IsActive())
                return true;
        return false;
    }

    Ref<RankManager> ranks;
    Ref<CommentManager> manager;
    Object* templates;
    GUIPiece_Commentator* piece;
};

} // namespace

TEST_F(CommentsTest, ALineNamesTheButtonOfWhatOneHolds)
{
    auto says = [this](const char* term, const char* expected) {
        RunFrames(1);
        piece->ShowMessage({.text = {term}});
        EXPECT_EQ(TakeSpeech(), Language::Translate(expected));
    };
    says("TALK_JUMP_1", "TALK_JUMP_1");
    Input::PressPadButton(0, true);
    says("TALK_JUMP_1", "TALK_JUMP_1_PAD");
    Input::SetSignPad(true);
    Input::PressPadButton(1, true);
    says("TALK_JUMP_1", "TALK_JUMP_1_SIGN_PAD");
    // Most lines have no button to name.
    says("TALK_FIRST_1", "TALK_FIRST_1");
    Input::PressKey(Key::Space, true);
    says("TALK_JUMP_1", "TALK_JUMP_1_KEYS");
}

TEST_F(CommentsTest, EachKindSpeaksAtItsMomentAndAtNoOther)
{
    Player &hero = Hero(), &goat = Hero<Player_Mounted>("goat"), &tumble = Hero<Player_Tumble>("tumble"),
           &head = Hero<Player_Piledrive>("head"), &dead = Hero<Player_Dead>("dead");
    PlayerManager::SpawnPlayer(&hero, PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {});
    auto& interaction = Template<InteractionTrigger>("trigger");
    interaction.category = "bear";
    auto& line = Template<CollisionHandler>("line");
    line.category = "rope";
    auto& coin = Template<Collectable_Coin>("coin");
    coin.category = "coin";
    auto& hat = Template<EffectTrigger>("hat");
    auto& ghost = Template<GhostBehaviour>("ghost");
    auto& magnet = Template<Item_CoinMagnet>("magnet");
    auto& other = Template<Item_CoinMagnet>("other");

    struct Case {
        Comment* comment;
        std::function<void()> other, fitting;
    };
    std::vector<Case> cases;
    auto add = [&](auto& comment, auto setUp, std::function<void()> passesOver, std::function<void()> speaks) {
        setUp(comment);
        cases.push_back({&comment, std::move(passesOver), std::move(speaks)});
    };
    add(
        Says<Comment_Backflip>("Backflip"), [](auto& it) { it.requiredConsecutiveCount = 2; },
        [] { Stunt_Backflip::OnBackflipLanded.Raise(1, ""); }, [] { Stunt_Backflip::OnBackflipLanded.Raise(2, ""); });
    add(
        Says<Comment_Glide>("Glide"), [](auto& it) { it.requiredLevel = FlamePowerup::Level::Red; },
        [&] { Stunt_Glide::Ignited.Raise(hero, FlamePowerup::Level::Yellow); },
        [&] { Stunt_Glide::Ignited.Raise(hero, FlamePowerup::Level::Red); });
    add(
        Says<Comment_LineSlide>("LineSlide"),
        [](auto& it) {
            it.playerCategories = {"hero"};
            it.chance = 1;
        },
        [&] { Stunt_LineSlide::OnLineSlide.Raise(goat, line); },
        [&] { Stunt_LineSlide::OnLineSlide.Raise(hero, line); });
    add(
        Says<Comment_Booster>("Booster"), [&](auto& it) { it.booster = &magnet; },
        [&] { Item_Booster::Used.Raise(other); }, [&] { Item_Booster::Used.Raise(magnet); });
    add(
        Says<Comment_Collect>("Collect"), [](auto& it) { it.chance = 1; }, [&] { Player::Burned.Raise(hero); },
        [&] { Collectable::OnPlayerCollect.Raise(hero, coin); });
    add(
        Says<Comment_Die>("Die"), [](auto&) {}, [&] { PlayerManager::PlayerAdded.Raise(tumble, &hero); },
        [&] { PlayerManager::PlayerAdded.Raise(dead, &hero); });
    add(
        Says<Comment_TakeDamage>("Head"),
        [](auto& it) {
            it.piledrive = true;
            it.chance = 1;
        },
        [&] { Player::DamageTaken.Raise(hero, tumble); }, [&] { Player::DamageTaken.Raise(hero, head); });
    add(
        Says<Comment_TakeDamage>("Fall"),
        [](auto& it) {
            it.previousPlayerCategories = {"goat"};
            it.playerCategories = {"tumble"};
            it.chance = 1;
        },
        [&] { Player::DamageTaken.Raise(hero, tumble); }, [&] { Player::DamageTaken.Raise(goat, tumble); });
    add(
        Says<Comment_HardLanding>("Hard"),
        [](auto& it) {
            it.categories = {"hero", "goat"};
            it.chance = 1;
        },
        [&] { Player::LandedHard.Raise(tumble); }, [&] { Player::LandedHard.Raise(goat); });
    add(
        Says<Comment_Burn>("Burn"), [](auto& it) { it.chance = 1; }, [&] { Player::LandedHard.Raise(hero); },
        [&] { Player::Burned.Raise(hero); });
    add(
        Says<Comment_BurnOnBypass>("Singed"),
        [](auto& it) {
            it.interactionCategories = {"bear"};
            it.burnCategory = "flame";
            it.chance = 1;
        },
        [&] { BurnOnBypass::BurnedOnBypass.Raise(hero, interaction, "rocket"); },
        [&] { BurnOnBypass::BurnedOnBypass.Raise(hero, interaction, "flame"); });
    add(
        Says<Comment_Freeze>("Freeze"), [](auto&) {}, [&] { Player::IgnoredFreeze.Raise(hero); },
        [&] { Player::Frozen.Raise(hero, hero); });
    add(
        Says<Comment_Follow>("Follow"),
        [](auto& it) {
            it.category = "hero";
            it.maxFollowers = 0;
        },
        [&] { Player::LeaderFollowed.Raise(goat); }, [&] { Player::LeaderFollowed.Raise(hero); });
    add(
        Says<Comment_Mount>("Mount"), [](auto& it) { it.category = "goat"; },
        [&] { Player::Mounted.Raise(hero, goat, nullptr, true); },
        [&] { Player::Mounted.Raise(hero, goat, nullptr, false); });
    add(
        Says<Comment_Mount>("MountInTheAir"),
        [](auto& it) {
            it.category = "goat";
            it.airOnly = true;
        },
        [&] { Player::Mounted.Raise(hero, tumble, nullptr, false); },
        [&] { Player::Mounted.Raise(hero, goat, nullptr, false); });
    add(
        Says<Comment_Tired>("Tired"), [](auto& it) { it.category = "goat"; },
        [&] { Player::Dismounted.Raise(goat, hero); },
        [&] { Player_Mounted::MountWillDetach.Raise(static_cast<Player_Mounted&>(goat)); });
    add(
        Says<Comment_TriggerEffect>("Hat"), [](auto& it) { it.chance = 1; },
        [&] {
            hat.effectCategory = "bell";
            EffectTrigger::OnPlayerTriggerEffect.Raise(hero, hat);
        },
        [&] {
            hat.effectCategory = "snowman_hat";
            EffectTrigger::OnPlayerTriggerEffect.Raise(hero, hat);
        });
    add(
        Says<Comment_GhostHaunt>("Ghost"), [](auto&) {}, [&] { GhostBehaviour::GhostSpawned.Raise(ghost); },
        [&] { GhostBehaviour::GhostHaunt.Raise(ghost); });
    add(
        Says<Comment_LowGravity>("Light"), [](auto&) {}, [] { LowGravity::Deactivated.Raise(); },
        [] { LowGravity::Activated.Raise(); });
    add(
        Says<Comment_RestoreGravity>("Heavy"), [](auto&) {}, [] { LowGravity::Activated.Raise(); },
        [] { LowGravity::Deactivated.Raise(); });
    add(
        Says<Comment_TapToRecover>("Up"), [](auto&) {}, [&] { Player::DamageTaken.Raise(hero, head); },
        [&] { Player::DamageTaken.Raise(hero, tumble); });
    add(
        Says<Comment_TrickShot>("Photo"), [](auto&) {}, [] { TrickShotManager::TrickShotTaken.Raise(); },
        [] { TrickShotManager::Offered.Raise(); });

    for (const Case& one : cases) {
        SCOPED_TRACE(one.comment->Name());
        Arm(*one.comment);
        one.other();
        EXPECT_EQ(TakeSpeech(), "");
        one.fitting();
        EXPECT_EQ(TakeSpeech(), "Off you go! I’ve got the best seat.");
        EXPECT_FALSE(IsArmed(*one.comment));
    }
}

TEST_F(CommentsTest, CompanyCountsWhereverItSits)
{
    auto& comment = Says<Comment_Attach>("Company");
    comment.categories = {"penguin"};
    comment.requiredAttachmentCount = 2;
    Arm(comment);
    Player &sled = Hero<Player_Mounted>("sled"), &hero = Hero();
    auto sit = [&](const char* category) {
        auto& node = Template<AttachNode>("node");
        auto& rider = Template<Attachment>("rider");
        rider.attachmentCategory = category;
        node.Attach(rider);
        sled.attachmentSettings.seats.emplace_back().nodes = {&node};
        Player::AttachmentAdded.Raise(sled, rider);
    };
    sit("penguin");
    sit("yeti");
    EXPECT_EQ(TakeSpeech(), "");
    sit("penguin");
    EXPECT_NE(TakeSpeech(), "");
    Arm(comment);
    Player::Mounted.Raise(hero, sled, nullptr, true);
    EXPECT_EQ(TakeSpeech(), "");
    Player::Mounted.Raise(hero, sled, nullptr, false);
    EXPECT_NE(TakeSpeech(), "");
}

TEST_F(CommentsTest, TheFirstStonesAndThoseOfOthersPassInSilence)
{
    auto& comment = Says<Comment_HitHazard>("Stone");
    comment.chance = 1;
    Arm(comment);
    auto& rock = Template<Hazard>("rock");
    rock.category = "rock";
    auto& cactus = Template<Hazard>("cactus");
    cactus.category = "cactus";
    Player &hero = Hero(), &goat = Hero<Player_Mounted>("goat");
    auto hit = [&](Player& player, Hazard& hazard) { Player::HitHazard.Raise(player, hazard, {}); };
    hit(goat, rock);
    hit(hero, cactus);
    hit(hero, rock);
    EXPECT_EQ(TakeSpeech(), "");
    hit(hero, rock);
    EXPECT_NE(TakeSpeech(), "");
}

TEST_F(CommentsTest, AControlIsTaughtOnlyWhileItIsNew)
{
    auto& mission = Template<Mission_Escape>("mission");
    auto& jump = Says<Comment_TapToJump>("Jump");
    auto& flip = Says<Comment_HoldToBackflip>("Flip");
    jump.showAfterTime = 1;
    flip.showAfterTime = 2;
    Player& prefab = Hero();
    auto begin = [&] {
        Arm(jump);
        Arm(flip);
        Mission::MissionStarted.Raise(mission);
    };
    begin();
    RunSteps(40);
    EXPECT_EQ(TakeSpeech(), "") << "nobody is there to learn";
    Player& hero = *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, {0, 50, 0}, {});
    RunSteps(1);
    EXPECT_NE(TakeSpeech(), "");
    EXPECT_FALSE(IsArmed(jump));
    EXPECT_TRUE(IsArmed(flip));
    RunSteps(25);
    EXPECT_NE(TakeSpeech(), "");

    begin();
    Actor::ActorJumped.Raise(hero.GetActor());
    EXPECT_FALSE(IsArmed(jump));
    EXPECT_TRUE(IsArmed(flip));
    Player::Backflipped.Raise(hero);
    RunSteps(70);
    EXPECT_EQ(TakeSpeech(), "");

    begin();
    Mission::Stopped.Raise();
    RunSteps(70);
    EXPECT_EQ(TakeSpeech(), "");

    // In a match a dare may be to press nothing: then he teaches no control.
    auto& match = Object::Create("Client").AddComponent<NetClient>();
    auto& host = *Object::Create("Host").AddComponent<NetServer>().GetServerBlackboard();
    auto copy = [&] {
        ByteWriter writer;
        host.Serialise(writer);
        match.GetClientBlackboard()->Deserialise(writer.Bytes());
    };
    host.SetChallenge("Hands off", 30, false, false);
    copy();
    begin();
    RunSteps(70);
    EXPECT_EQ(TakeSpeech(), "");
    host.Reset();
    copy();
    RunSteps(1);
    EXPECT_NE(TakeSpeech(), "");
    begin();
    Item_Booster::Used.Raise(Template<Item_CoinMagnet>("magnet"));
    EXPECT_FALSE(IsArmed(jump));
    EXPECT_FALSE(IsArmed(flip));
}

TEST_F(CommentsTest, APowerupThatLiesInHisHandIsMentioned)
{
    auto& comment = Says<Comment_PressPowerupButton>("Power");
    comment.buttonNotPressedDuration = 1;
    auto& powerup = Template<Collectable_RandomPowerup>("powerup");
    Arm(comment);
    Collectable_RandomPowerup::Collected.Raise(powerup);
    RunSteps(20);
    Collectable_RandomPowerup::Collected.Raise(powerup);
    RunSteps(8);
    EXPECT_EQ(TakeSpeech(), "");
    RunSteps(4);
    EXPECT_NE(TakeSpeech(), "") << "the first one counts";
    Arm(comment);
    Collectable_RandomPowerup::Collected.Raise(powerup);
    Mission::Stopped.Raise();
    RunSteps(40);
    EXPECT_EQ(TakeSpeech(), "");
}

TEST_F(CommentsTest, HeightIsMeasuredOnlyWhereThereIsGround)
{
    auto& comment = Says<Comment_HeightAboveGround>("High");
    comment.requiredHeight = 18;
    comment.checkHeightPeriod = 0.1f;
    Arm(comment);
    Line({{-100, 10}, {100, 10}});
    Player& prefab = Hero();
    Player& hero = *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, {0, 25, 0}, {});
    auto isHeardAt = [&](Vec3 place) {
        hero.GetTransform().SetPosition(place);
        RunSteps(4);
        return TakeSpeech() != "";
    };
    EXPECT_FALSE(isHeardAt({0, 27, 0}));
    EXPECT_FALSE(isHeardAt({300, 90, 0})) << "over a gap";
    EXPECT_TRUE(isHeardAt({0, 40, 0}));
}

TEST_F(CommentsTest, OfTwoTheFirstSpeaksAndTheOtherWaitsAndNoneComesBackTooSoon)
{
    auto& first = Says<Comment_Freeze>("First", "TALK_FREEZE_1", 2);
    auto& second = Says<Comment_Freeze>("Second", "TALK_FREEZE_2", 0);
    manager->commonComments = {&first, &second};
    Player& hero = Hero();
    auto say = [&] {
        Arm(first);
        Arm(second);
        Player::Frozen.Raise(hero, hero);
        return TakeSpeech();
    };
    EXPECT_EQ(say(), "Press fast to crack it! Cool, eh?");
    EXPECT_TRUE(IsArmed(second));
    EXPECT_EQ(say(), "Press fast! Ice cubes never jump.");
    manager->IncrementRuns();
    EXPECT_EQ(say(), "Press fast! Ice cubes never jump.") << "the first sits out one run";
    manager->IncrementRuns();
    EXPECT_EQ(say(), "Press fast to crack it! Cool, eh?");

    SaveGameManager::ProgressReset.Raise();
    EXPECT_TRUE(first.CanActivate());
    ranks->SetCurrentRank(16);
    EXPECT_FALSE(first.CanActivate()) << "too old for it";
    first.maxLevel = -1;
    EXPECT_TRUE(first.CanActivate());
}

TEST_F(CommentsTest, WhatTwoCostumesSayOutlivesTheChange)
{
    auto& shared = Says<Comment_Freeze>("Shared");
    auto& own = Says<Comment_Burn>("Own");
    auto& fox = Template<Item>("fox");
    auto& miner = Template<Item>("miner");
    fox.comments = {&shared, &own};
    miner.comments = {&shared};
    ItemManager& items = *ItemManager::Instance();
    ItemSet& set = items.itemSets.emplace_back();
    set.name = "costume";
    set.items = {&fox, &miner};
    set.onlyLoadIfReferenced = false;
    items.Load(true);
    EXPECT_TRUE(IsArmed(own));
    items.EquipItem(&miner);
    EXPECT_TRUE(IsArmed(shared));
    EXPECT_FALSE(IsArmed(own));
}

TEST_F(CommentsTest, ChatterKeepsItsPausesAndDoesntRepeatItself)
{
    auto& bag = Template<CommentMessageBag>("bag");
    bag.Speak();
    EXPECT_EQ(TakeSpeech(), "");
    for (const char* term : {"CHAT_BYE_1", "CHAT_BYE_2", "CHAT_BYE_3"})
        bag.chains.push_back({{{.text = {term}}}});
    bag.delayUntilNextSpeak = {3, 3};
    std::string previous;
    for (int i = 0; i < 8; i++) {
        bag.Speak();
        std::string said = TakeSpeech();
        EXPECT_NE(said, previous);
        previous = said;
        for (int pause = 0; pause < 2; pause++) {
            bag.Speak();
            EXPECT_EQ(TakeSpeech(), "");
        }
    }
}

TEST_F(CommentsTest, WhatManyGoalsShareIsSaidOnceInAWhile)
{
    auto say = [&](const char* term) {
        CommentManager::ShowFreshMessages({{.text = {term}}});
        return !TakeSpeech().empty();
    };
    EXPECT_TRUE(say("SAY_DONE_1"));
    EXPECT_FALSE(say("SAY_DONE_1"));
    EXPECT_TRUE(say("SAY_DONE_2"));
    for (bool isFresh : {false, false, true}) {
        manager->IncrementRuns();
        EXPECT_EQ(say("SAY_DONE_1"), isFresh);
    }
}

TEST_F(CommentsTest, HeSaysOneThingAfterTheOtherAndThenGoes)
{
    piece->expressionSounds.resize(2);
    std::vector<CommentMessage> messages{{.text = {"CHAT_BYE_1"}, .expression = CommentExpression::Roar_Wide},
                                         {.expression = CommentExpression::Talk_Blink},
                                         {.text = {"CHAT_BYE_2"}}};
    CommentManager::ShowMessages(messages, false);
    EXPECT_TRUE(*GUIPiece_GameScore::SuppressStyleText);
    auto seen = [&] {
        std::string parts;
        for (const auto& part : piece->expressionSprites)
            if (part.sprite->GetObject().IsActive())
                parts += part.sprite->Name() + " ";
        return parts + (piece->speechBubbleRoot->GetTransform().Scale().x > 0.9f ? piece->messageText->GetText() : "");
    };
    RunFrames(60);
    EXPECT_EQ(seen(), "EyesWide MouthRoar BrowsRoar Go ahead. The mountain needs a nap.");
    RunFrames(180);
    EXPECT_EQ(seen(), "EyesBlink MouthTalk ") << "a face without a word";
    RunFrames(180);
    EXPECT_EQ(seen(), "EyesBlink MouthTalk Wrap up warm, it’s fresh out there.");
    // Another line that cuts him short doesn't send him away.
    CommentManager::ShowMessages({messages[0]}, true);
    EXPECT_EQ(piece->transition->GetTransform().Scale().x, 1);
    RunFrames(60);
    EXPECT_EQ(seen(), "EyesWide MouthRoar BrowsRoar Go ahead. The mountain needs a nap.");
    RunFrames(180);
    EXPECT_FALSE(piece->IsShowing());
    EXPECT_FALSE(*GUIPiece_GameScore::SuppressStyleText);
}
