// What the commentator says about those whom the hero meets, and about odd things on the way.
#pragma once

#include "scoring/comments/Comment.h"

namespace vantrel {

class Actor;
class Attachment;
class EffectTrigger;
class Player;
class Player_Mounted;

// Somebody rides along, or this many of them do.
class Comment_Attach : public Comment {
    COMPONENT(Comment_Attach, Comment)
public:
    // Those who ride along. Nobody fits an empty list.
    Categories categories;
    int requiredAttachmentCount = 1;
    // The body that carries them.
    std::string requiredMountCategory;

protected:
    void OnEnabled() override;

private:
    void OnAttachmentAdded(Player& player, Attachment& attachment);
    void OnMounted(Player& before, Player& now, Actor* source, bool wasDamageDone);
    void CheckRiders(const Player& player);
};

class Comment_Follow : public Comment {
    COMPONENT(Comment_Follow, Comment)
public:
    // Exactly this one, even when it is empty.
    std::string category = "reindeer";
    int minFollowers = 0;
    int maxFollowers = 1;

protected:
    void OnEnabled() override;

private:
    void OnLeaderFollowed(Player& leader);
};

class Comment_Mount : public Comment {
    COMPONENT(Comment_Mount, Comment)
public:
    // Exactly this one, even when it is empty.
    std::string category = "penguin";
    bool groundOnly = false;
    bool airOnly = false;

protected:
    void OnEnabled() override;

private:
    void OnMounted(Player& before, Player& now, Actor* source, bool wasDamageDone);
};

// The mount is about to throw the hero off.
class Comment_Tired : public Comment {
    COMPONENT(Comment_Tired, Comment)
public:
    // Exactly this one, even when it is empty.
    std::string category = "penguin";

protected:
    void OnEnabled() override;

private:
    void OnMountWillDetach(Player_Mounted& player);
};

class Comment_TriggerEffect : public Comment {
    COMPONENT(Comment_TriggerEffect, Comment)
public:
    std::string effectCategory = "snowman_hat";
    float chance = 0.5f;

protected:
    void OnEnabled() override;

private:
    void OnPlayerTriggerEffect(Player& player, EffectTrigger& effectTrigger);
};

class Comment_GhostHaunt : public Comment {
    COMPONENT(Comment_GhostHaunt, Comment)
public:
    float chance = 1;

protected:
    void OnEnabled() override;
};

class Comment_LowGravity : public Comment {
    COMPONENT(Comment_LowGravity, Comment)
public:
    float chance = 1;

protected:
    void OnEnabled() override;
};

class Comment_RestoreGravity : public Comment {
    COMPONENT(Comment_RestoreGravity, Comment)
public:
    float chance = 1;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
