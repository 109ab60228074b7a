// What the hero rides, and who comes along.
#pragma once

#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class Challenge_Mount : public Challenge_Count {
    COMPONENT(Challenge_Mount, Challenge_Count)
public:
    // Bits. Content writes both as Mount | Attach.
    enum class Mode { Mount = 1, Attach = 2, MountOrAttach = 255 };
    struct MountRequirements {
        RECORD(MountRequirements)
        // What the hero is before he gets on; with Mode::Attach, what he rides when somebody comes along.
        std::string existingMountCategory;
        // What the hero gets on, or who comes along.
        std::string playerCategory;
        // The same, by its subcategory.
        std::string playerSubCategory;
        Mode mode = Mode::Mount;
        bool airOnly = false;
        // The hero may not stand on the ground in between.
        bool chain = false;
        // The hero burns; what he gets on burns.
        bool playerBurning = false;
        bool mounteeBurning = false;
        // Counts also the mount on which the hero starts, and any before the first metre.
        bool countSpawnMount = true;
    };
    MountRequirements mountRequirements;

protected:
    void OnEnabled() override;

private:
    void OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool wasDamageDone);
    void OnDismounted(Player& previousPlayer, Player& player);
    void OnLanded(Player& player);
    void OnPlayerSpawned(Player& player);
    bool FitsMount(Player& previousPlayer, Player& mountedPlayer, const Actor* sourceActor) const;
    bool FitsRider(Player& player, const Attachment& attachment) const;

    bool m_isMounted = false;
};

// From one mount to the next, in this order and without the ground in between.
class Challenge_Transfer : public Challenge_Count {
    COMPONENT(Challenge_Transfer, Challenge_Count)
public:
    struct TransferRequirements {
        RECORD(TransferRequirements)
        // One for each mount that has to be counted. An empty one takes any.
        Categories playerCategories;
        // Only out of the air.
        bool airOnly = false;
    };
    TransferRequirements transferRequirements;

    std::string FindFault() const override;

protected:
    void OnLoad() override;
    void OnEnabled() override;

private:
    void OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool wasDamageDone);
    void OnDismounted(Player& previousPlayer, Player& player);
    void OnLanded(Player& player);
    void OnPlayerSpawned(Player& player);
    bool IsNext(const Player& player) const;

    bool m_isMounted = false;
};

class Challenge_Taxi : public Challenge_Count {
    COMPONENT(Challenge_Taxi, Challenge_Count)
public:
    enum class AttachmentMode { AllTogether, CountEachAttachment };
    struct TaxiRequirements {
        RECORD(TaxiRequirements)
        std::string playerCategory;
        std::string playerSubCategory;
        Categories attachmentCategories;
        AttachmentMode attachmentMode = AttachmentMode::AllTogether;
        // Riders in all, when they have to sit there together.
        int allTogetherCount = 0;
    };
    TaxiRequirements taxiRequirements;

protected:
    void OnEnabled() override;

private:
    void OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool wasDamageDone);
    void OnAttachmentAdded(Player& player, Attachment& attachment);
    void CheckBody(Player& player);
};

// A penguin, a yeti and an eagle at once.
class Challenge_EveryMount : public Challenge_Count {
    COMPONENT(Challenge_EveryMount, Challenge_Count)
public:
    struct EveryMountRequirements {
        RECORD(EveryMountRequirements)
        // Exactly this one; an empty one doesn't fit all.
        std::string playerCategory;
    };
    EveryMountRequirements everyMountRequirements;

protected:
    void OnEnabled() override;

private:
    void OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool wasDamageDone);
    void OnAttachmentAdded(Player& player, Attachment& attachment);
    void CheckBody(const Player& player);
};

// The hero leaves such a mount, for another one or for his own feet.
class Challenge_Dismount : public Challenge_Count {
    COMPONENT(Challenge_Dismount, Challenge_Count)
public:
    enum class Area { Any, InsideCave };
    struct DismountRequirements {
        RECORD(DismountRequirements)
        std::string playerCategory;
        Area area = Area::Any;
    };
    DismountRequirements dismountRequirements;

protected:
    void OnEnabled() override;

private:
    bool HasLeft(const Player& previousPlayer, const Player& player) const;
};

class Challenge_BypassMount : public Challenge_Count {
    COMPONENT(Challenge_BypassMount, Challenge_Count)
public:
    struct BypassMountRequirements {
        RECORD(BypassMountRequirements)
        std::string playerCategory;
        std::string mountCategory;
    };
    BypassMountRequirements bypassMountRequirements;

protected:
    void OnEnabled() override;
};

// Creatures that catch fire because the hero does a trick past them.
class Challenge_BurnOnBypass : public Challenge_Count {
    COMPONENT(Challenge_BurnOnBypass, Challenge_Count)
public:
    struct BurnRequirements {
        RECORD(BurnRequirements)
        Categories playerCategories;
        Categories interactionCategories;
        std::string burnCategory;
    };
    BurnRequirements burnRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Detach : public Challenge_Count {
    COMPONENT(Challenge_Detach, Challenge_Count)
public:
    struct DetachRequirements {
        RECORD(DetachRequirements)
        std::string playerCategory;
        std::string attachmentCategory;
    };
    DetachRequirements detachRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Follow : public Challenge_Count {
    COMPONENT(Challenge_Follow, Challenge_Count)
public:
    struct FollowRequirements {
        RECORD(FollowRequirements)
        std::string leaderCategory;
        // These and no others, in their order behind the leader.
        Categories followerCategories;
    };
    FollowRequirements followRequirements;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
