// What happens to the hero: falls, frost, hazards, the end of a ride, and how he comes back from them.
#pragma once

#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class Challenge_Tumble : public Challenge_Count {
    COMPONENT(Challenge_Tumble, Challenge_Count)
protected:
    void OnEnabled() override;
};

class Challenge_GetUp : public Challenge_Count {
    COMPONENT(Challenge_GetUp, Challenge_Count)
public:
    struct GetUpRequirements {
        RECORD(GetUpRequirements)
        // Before the hero has touched the ground again.
        bool airOnly = false;
    };
    GetUpRequirements getUpRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Piledrive : public Challenge_Count {
    COMPONENT(Challenge_Piledrive, Challenge_Count)
public:
    struct PiledriveRequirements {
        RECORD(PiledriveRequirements)
        // Any of them.
        std::vector<Ref<PhysicsMaterial2D>> materials;
        bool insideCave = false;
    };
    PiledriveRequirements piledriveRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_TakeDamage : public Challenge_Count {
    COMPONENT(Challenge_TakeDamage, Challenge_Count)
public:
    struct TakeDamageRequirements {
        RECORD(TakeDamageRequirements)
        // What the hero was before, and what it has made of him.
        Categories previousPlayerCategories;
        Categories playerCategories;
        bool piledrive = false;
    };
    TakeDamageRequirements takeDamageRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_HitHazard : public Challenge_Count {
    COMPONENT(Challenge_HitHazard, Challenge_Count)
public:
    struct HitHazardRequirements {
        RECORD(HitHazardRequirements)
        std::string hazardCategory;
        std::string playerCategory;
        Player::Level ignitionLevel = Player::Level::None;
        bool damageApplied = false;
        // The hit has made something else of the hero, as a fall does.
        bool playerChanged = false;
        // The hazard lies in a cave.
        bool insideCave = false;
        // The count begins anew when the hero leaves the cave, or his mount.
        bool chainInsideCave = false;
        bool chainWithoutDismount = false;
        bool performTrick = false;
        // Riders that the hero may have with him; -1 for no limit.
        int maxAttachmentCount = -1;
        // How many followed the hero before the hit.
        int minFollowerCount = 0;
    };
    HitHazardRequirements hitHazardRequirements;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo& info);
};

class Challenge_Freeze : public Challenge_Count {
    COMPONENT(Challenge_Freeze, Challenge_Count)
public:
    struct FreezeRequirements {
        RECORD(FreezeRequirements)
        // What the hero was before the frost.
        std::string playerCategory;
        // Riders that have to be in the ice with the hero, all of them.
        Categories attachmentCategories;
        // One of the two above is enough.
        bool allowMountOrAttachment = false;
    };
    FreezeRequirements freezeRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_BreakSnowball : public Challenge_Count {
    COMPONENT(Challenge_BreakSnowball, Challenge_Count)
public:
    struct BreakRequirements {
        RECORD(BreakRequirements)
        std::string playerCategory;
    };
    BreakRequirements breakRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Die : public Challenge_Count {
    COMPONENT(Challenge_Die, Challenge_Count)
protected:
    void OnEnabled() override;
};

// The threat catches the hero while he is stuck head first.
class Challenge_DiePiledrive : public Challenge_Count {
    COMPONENT(Challenge_DiePiledrive, Challenge_Count)
protected:
    void OnEnabled() override;
};

class Challenge_SecondChance : public Challenge_Count {
    COMPONENT(Challenge_SecondChance, Challenge_Count)
protected:
    void OnEnabled() override;
};

} // namespace vantrel
