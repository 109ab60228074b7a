// A world of lines with a saved game, in which challenges count what a test lets happen.
#pragma once

#include "player/PlayerManager.h"
#include "player/Player_Skier.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/BasicChallenges.h"

#include "tests/player/SlopeGame.h"

namespace vantrel {

class ChallengeGame : public SlopeGame {
protected:
    using Level = Player::Level;

    ChallengeGame()
    {
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
    }

    template <class Kind>
    static Kind& Thing(const char* category)
    {
        Kind& thing = Object::Create(category, nullptr, false).AddComponent<Kind>();
        thing.category = category;
        return thing;
    }
    // A weightless hero, who stays where he is put.
    template <class Kind = Player_Skier, class Movement = Actor_Skier>
    Kind& Hero(const char* category = "hero", Level fire = Level::None)
    {
        auto& actor = Body<Movement>(category);
        actor.basePhysics.gravityScale = 0;
        Kind& player = actor.GetObject().template AddComponent<Kind>();
        player.category = category;
        player.invulnerabilitySettings.ignitionLevelOverride = fire;
        return player;
    }
    static Player& Spawn(Player& prefab, Vec3 position = {0, 50, 0})
    {
        return *PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, position, {});
    }
    static void StandOnGround(Player& player, Collider2D& ground) { Touch(player.GetActor(), ground, {0, 1}); }
    static void Carry(Player& player, Attachment& rider)
    {
        auto& node = Object::Create("seat", &player.GetObject()).AddComponent<AttachNode>();
        player.attachmentSettings.nodes.push_back(&node);
        node.Attach(rider);
        Player::AttachmentAdded.Raise(player, *node.GetAttachment());
    }
    static Attachment& Rider(const char* category)
    {
        auto& rider = Object::Create(category, nullptr, false).AddComponent<Attachment>();
        rider.attachmentCategory = category;
        return rider;
    }

    // A goal that counts from now on.
    template <class Kind>
    static Kind& Begin(const std::function<void(Kind&)>& set = {}, const char* name = Kind::StaticType().Name())
    {
        Kind& goal = Object::Create(name, nullptr, false).AddComponent<Kind>();
        if (set)
            set(goal);
        goal.GetObject().SetActive(true);
        goal.Load();
        return goal;
    }
    template <class Kind>
    static void Expect(const std::function<void(Kind&)>& set, const std::function<void()>& misses,
                       const std::function<void()>& fits)
    {
        Kind& goal = Begin(set);
        misses();
        EXPECT_FALSE(goal.IsComplete()) << goal.Name() << " took what doesn't fit";
        fits();
        EXPECT_TRUE(goal.IsComplete()) << goal.Name() << " didn't take what fits";
        EXPECT_FALSE(goal.GetObject().IsActive());
        // The player is told of a goal only when its ratio is full.
        EXPECT_GE(goal.CompletionRatio(), std::max(1.0f, goal.BestCompletionRatio())) << goal.Name();
    }
};

} // namespace vantrel
