// Stunts that are over in the moment in which something happens. Each looks for the first description of what it was.
#pragma once

#include "scoring/stunts/Stunts.h"

namespace vantrel {

class DoorTrigger;
class EffectTrigger;
class Player_Snowball;

// A rider came along.
class Stunt_Attach : public Stunt {
    COMPONENT(Stunt_Attach, Stunt)
public:
    struct AttachmentDescriptor {
        RECORD(AttachmentDescriptor)
        std::string attachmentCategory;
        std::string description = "Taxi!";
        int score = 100;
    };
    std::vector<AttachmentDescriptor> attachmentDescriptors;

protected:
    void OnEnabled() override { Listen(Player::AttachmentAdded, &Stunt_Attach::OnAttachmentAdded); }

private:
    void OnAttachmentAdded(Player& player, Attachment& attachment);
};

// Right through something that would have stopped others.
class Stunt_BreakLine : public Stunt {
    COMPONENT(Stunt_BreakLine, Stunt)
public:
    using MountDescriptor = Stunt_LineSlide::MountDescriptor;
    struct LineDescriptor {
        RECORD(LineDescriptor)
        std::string colliderCategory;
        std::vector<MountDescriptor> mountDescriptors;
        MountDescriptor defaultDescriptor;
    };
    std::vector<LineDescriptor> lineDescriptors;

protected:
    void OnEnabled() override { Listen(Player::AbortedCollision, &Stunt_BreakLine::OnAbortedCollision); }

private:
    void OnAbortedCollision(Player& player, CollisionHandler& line);
};

// The snowball that the hero was has burst.
class Stunt_BreakSnowball : public Stunt {
    COMPONENT(Stunt_BreakSnowball, Stunt)
public:
    struct SnowballDescriptor {
        RECORD(SnowballDescriptor)
        std::string category = "snowball";
        std::string description = "Strike!";
        int score = 1000;
    };
    std::vector<SnowballDescriptor> snowballDescriptors;

protected:
    void OnEnabled() override;

private:
    void OnBreak(Player_Snowball& player);
};

class Stunt_BypassMount : public Stunt {
    COMPONENT(Stunt_BypassMount, Stunt)
public:
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string category = "yeti";
        std::string description = "Yeti dodger!";
        int score = 100;
    };
    std::vector<MountDescriptor> mountDescriptors;

protected:
    void OnEnabled() override { Listen(Player::BypassedMount, &Stunt_BypassMount::OnBypassedMount); }

private:
    void OnBypassedMount(Player& player, InteractionTrigger& interaction);
};

// All things of a chain were collected, which also sets the hero on fire.
class Stunt_Collect : public Stunt {
    COMPONENT(Stunt_Collect, Stunt)
public:
    struct ChainScore {
        RECORD(ChainScore)
        std::string category = "coin";
        std::string description = "Gold rush!";
        int score = 50;
    };
    std::vector<ChainScore> chainScores;

protected:
    void OnEnabled() override;

private:
    void OnChainCollected(Player& player, const std::string& collectableCategory, const std::string& chainCategory);
};

// Others run after the hero: the more, the better.
class Stunt_Follow : public Stunt {
    COMPONENT(Stunt_Follow, Stunt)
public:
    struct FollowDescriptor {
        RECORD(FollowDescriptor)
        std::string description = "Dasher!";
        int score = 500;
    };
    struct MakeupDescriptor {
        RECORD(MakeupDescriptor)
        std::string variant = "rudolf";
        std::string description = "Rudolf!";
        int score = 2000;
    };
    struct LeaderDescriptor {
        RECORD(LeaderDescriptor)
        std::string category = "reindeer";
        // For leaders who look so, however many follow.
        std::vector<MakeupDescriptor> makeupDescriptors;
        // For one follower, for two...
        std::vector<FollowDescriptor> followDescriptors;
    };
    std::vector<LeaderDescriptor> leaderDescriptors;

protected:
    void OnEnabled() override { Listen(Player::LeaderFollowed, &Stunt_Follow::OnLeaderFollowed); }
    // Late in the frame, when all followers have joined.
    void OnLateFrame() override;
    void OnDisabled() override { m_newLeader = nullptr; }

private:
    void OnLeaderFollowed(Player& player) { m_newLeader = &player; }
    void CheckLeader(const Player& leader);

    Ref<Player> m_newLeader;
};

class Stunt_InteractionPass : public Stunt {
    COMPONENT(Stunt_InteractionPass, Stunt)
public:
    struct InteractionDescriptor {
        RECORD(InteractionDescriptor)
        std::string category = "snowman";
        std::string description = "Hit and run!";
        int score = 100;
    };
    std::vector<InteractionDescriptor> interactionDescriptors;

protected:
    void OnEnabled() override;

private:
    void OnPassed(InteractionTrigger& trigger, Player& player);
};

class Stunt_Mount : public Stunt {
    COMPONENT(Stunt_Mount, Stunt)
public:
    struct MountScore {
        RECORD(MountScore)
        std::string description = "Mounted!";
        int score = 100;
    };
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string modelCategory;
        // Transfers lead from one mount to the next.
        MountScore ground, groundTransfer, air, airTransfer;
    };
    std::vector<MountDescriptor> mountDescriptors;

protected:
    void OnEnabled() override { Listen(Player::Mounted, &Stunt_Mount::OnMounted); }

private:
    void OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool wasDamageDone);
};

class Stunt_PassThroughDoor : public Stunt {
    COMPONENT(Stunt_PassThroughDoor, Stunt)
public:
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string modelCategory;
        std::string description = "Mounted!";
        int score = 100;
        // Breaks the house, too.
        bool destroy = false;
    };
    std::vector<MountDescriptor> mountDescriptors;

    static inline StaticEvent<Player&, const MountDescriptor&> OnPassThroughDoor;

protected:
    void OnEnabled() override;

private:
    void OnPlayerOpenDoor(Player& player, DoorTrigger& door);
};

// What should have hurt the hero didn't.
class Stunt_SmashHazard : public Stunt {
    COMPONENT(Stunt_SmashHazard, Stunt)
public:
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string category;
        std::string description = "Smashing!";
        int score = 100;
    };
    struct HazardDescriptor {
        RECORD(HazardDescriptor)
        std::string hazardCategory;
        // Not when the hero is merely invulnerable for now.
        bool immunitiesOnly = false;
        std::vector<MountDescriptor> mountDescriptors;
        MountDescriptor defaultDescriptor;
    };
    std::vector<HazardDescriptor> hazardDescriptors;

protected:
    void OnEnabled() override { Listen(Player::HitHazard, &Stunt_SmashHazard::OnHitHazard); }

private:
    void OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo& info);
};

class Stunt_TrickShot : public Stunt {
    COMPONENT(Stunt_TrickShot, Stunt)
public:
    int points = 1000;
    std::string description = "Trick shot!";
    Player::Level ignitionLevel = Player::Level::Blue;

protected:
    void OnEnabled() override;

private:
    void OnTrickShotTaken();
};

class Stunt_TriggerEffect : public Stunt {
    COMPONENT(Stunt_TriggerEffect, Stunt)
public:
    struct TriggerDescriptor {
        RECORD(TriggerDescriptor)
        std::string category = "snowman_hat";
        std::string description = "Hat Trick!";
        int score = 200;
    };
    // All that fit score.
    std::vector<TriggerDescriptor> triggerDescriptors;

protected:
    void OnEnabled() override;

private:
    void OnPlayerTriggerEffect(Player& player, EffectTrigger& trigger);
};

} // namespace vantrel
