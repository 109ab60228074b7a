// Stunts that are over in the moment in which something happens. Each looks for the first description of what it was.
#pragma once

#include "player/Player.h"
#include "scoring/StuntManager.h"

namespace vantrel {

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
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string modelCategory;
        std::string description = "Slide!";
        int score = 50;
    };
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

// What should have hurt him didn't.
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
        // Not when he is merely invulnerable for now.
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

} // namespace vantrel
