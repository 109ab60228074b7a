// What the hero can do by himself: jumps, flips, tricks, fires, rides right before the threat, and photos of it all.
#pragma once

#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class Challenge_Jump : public Challenge_Count {
    COMPONENT(Challenge_Jump, Challenge_Count)
public:
    struct JumpRequirements {
        RECORD(JumpRequirements)
        std::string playerCategory;
    };
    JumpRequirements jumpRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Backflip : public Challenge_Count {
    COMPONENT(Challenge_Backflip, Challenge_Count)
public:
    struct BackflipRequirements {
        RECORD(BackflipRequirements)
        std::string playerCategory;
        // Flips in one jump. What follows has to be true of the same jump.
        int consecutiveCount = 1;
        bool insideCave = false;
        int consecutiveTrickCount = 0;
        Player::TrickDirectionMask trickDirectionMask = Player::TrickDirectionMask::Any;
        Player::Level ignitionLevel = Player::Level::None;
        // The ground on which the hero lands.
        Ref<PhysicsMaterial2D> physicsMaterial;
        std::string jumpSurfaceCategory;
        std::string landSurfaceCategory;
        // Metres from the start. Negative for no limit.
        float maxDistance = -1;
    };
    BackflipRequirements backflipRequirements;
    bool countMultipleBackflipsPerLand = true;

    std::string Description() const override;

protected:
    void OnEnabled() override;

private:
    void OnLeftGround(Player& player);
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);
    void OnBackflipLanded(int consecutiveCount, const std::string& category);

    // Tricks since the last takeoff, and what the hero took off from.
    int m_consecutiveTrickCount = 0;
    std::string m_previousColliderCategory;
};

class Challenge_Trick : public Challenge_Count {
    COMPONENT(Challenge_Trick, Challenge_Count)
public:
    struct TrickRequirements {
        RECORD(TrickRequirements)
        std::string playerCategory;
        Categories attachmentCategories;
        Player::TrickDirectionMask directionMask = Player::TrickDirectionMask::Any;
        // This many tricks in one jump. They count all at once.
        int consecutiveCount = 1;
    };
    TrickRequirements trickRequirements;

    std::string Description() const override;
    float CompletionRatio() const override;
    float BestCompletionRatio() const override;
    std::string FindFault() const override;

protected:
    void OnEnabled() override;

private:
    void OnLeftGround(Player&) { m_consecutiveCount = 0; }
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);

    int m_consecutiveCount = 0;
    int m_bestConsecutiveCount = 0;
};

// Hot ground tosses the hero up.
class Challenge_Burn : public Challenge_Count {
    COMPONENT(Challenge_Burn, Challenge_Count)
public:
    struct BurnRequirements {
        RECORD(BurnRequirements)
        Categories playerCategories;
        // The count begins anew once the hero has been on the ground for this many seconds.
        bool chain = false;
        float breakChainOnGroundTime = 0.5f;
    };
    BurnRequirements burnRequirements;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnBurned(Player& player);
    void OnLanded(Player&);

    bool m_hasRecentlyLanded = false;
    double m_landedTime = 0;
};

class Challenge_Ignite : public Challenge_Count {
    COMPONENT(Challenge_Ignite, Challenge_Count)
public:
    struct IgniteRequirements {
        RECORD(IgniteRequirements)
        std::string playerCategory;
        Player::Level ignitionLevel = Player::Level::None;
        // Only while the hero is in the air. Jumps with such a fire count, too.
        bool airOnly = false;
    };
    IgniteRequirements igniteRequirements;

protected:
    void OnEnabled() override;

private:
    bool IsIgnited(Player& player) const;
};

class Challenge_IgniteFromGlide : public Challenge_Count {
    COMPONENT(Challenge_IgniteFromGlide, Challenge_Count)
public:
    struct IgniteFromGlideRequirements {
        RECORD(IgniteFromGlideRequirements)
        std::string playerCategory;
        Player::Level ignitionLevel = Player::Level::None;
    };
    IgniteFromGlideRequirements igniteFromGlideRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_RideAvalanche : public Challenge_Count {
    COMPONENT(Challenge_RideAvalanche, Challenge_Count)
public:
    struct RideAvalancheRequirements {
        RECORD(RideAvalancheRequirements)
        std::string playerCategory;
        std::string threatCategory;
    };
    RideAvalancheRequirements rideAvalancheRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_Photo : public Challenge_Count {
    COMPONENT(Challenge_Photo, Challenge_Count)
public:
    // Automatic ones are those for which the game has chosen the moment.
    enum class PhotoType { Any, Automatic, Manual };
    struct PhotoRequirements {
        RECORD(PhotoRequirements)
        PhotoType photoType = PhotoType::Any;
        std::string playerCategory;
        Categories attachmentCategories;
        bool isBurning = false;
        bool isUpsideDown = false;
        bool isPerformingTrick = false;
        // Ghosts that are about, however far away.
        int nearGhostCount = 0;
    };
    PhotoRequirements photoRequirements;

protected:
    void OnEnabled() override;

private:
    bool IsRightMoment(Player& player) const;
};

} // namespace vantrel
