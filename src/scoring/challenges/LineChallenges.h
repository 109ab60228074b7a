// What lies across the way: lines to slide along, to break through, to jump over, and ground to touch.
#pragma once

#include "core/WorldPoint.h"
#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class CollisionHandler;
class Hurdle;

// One for each ride along a line, once he leaves it.
class Challenge_LineContact : public Challenge_Count {
    COMPONENT(Challenge_LineContact, Challenge_Count)
public:
    struct LineContactRequirements {
        RECORD(LineContactRequirements)
        // Exactly this one.
        std::string lineColliderCategory;
        std::string playerCategory;
        // Into the air counts too.
        bool allowTakeoff = true;
        // From line to line: whatever else he touches ends the row.
        bool resetOnLand = false;
        bool insideCave = false;
        Player::Level ignitionLevel = Player::Level::None;
    };
    LineContactRequirements lineContactRequirements;

protected:
    void OnEnabled() override;

private:
    void OnCollided(Player& player, const Actor::ContactInfo& contact);
    void OnLeftGround(Player& player);
    bool IsOnLine(Player& player, const Actor::ContactInfo& contact) const;

    Ref<CollisionHandler> m_lastCollisionHandler;
};

class Challenge_BreakLine : public Challenge_Count {
    COMPONENT(Challenge_BreakLine, Challenge_Count)
public:
    struct BreakLineRequirements {
        RECORD(BreakLineRequirements)
        // Exactly this one.
        std::string lineColliderCategory;
        // Begins anew when he touches anything.
        bool chain = false;
        std::string playerCategory;
        Player::Level ignitionLevel = Player::Level::None;
        bool performTrick = false;
    };
    BreakLineRequirements breakLineRequirements;

protected:
    void OnEnabled() override;
};

class Challenge_TouchCollision : public Challenge_Count {
    COMPONENT(Challenge_TouchCollision, Challenge_Count)
public:
    Needed<PhysicsMaterial2D> physicsMaterial;

protected:
    void OnEnabled() override;
};

// Flown over from the first line to the second.
class Challenge_Hurdle : public Challenge_Count {
    COMPONENT(Challenge_Hurdle, Challenge_Count)
public:
    struct HurdleRequirements {
        RECORD(HurdleRequirements)
        std::string hurdleCategory;
        std::string playerCategory;
        // Only those that look at the roof above him.
        bool insideCave = false;
        // Finished after the first line, or begun before the second.
        bool performTrick = false;
    };
    HurdleRequirements hurdleRequirements;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnDisabled() override { FailAll(); }

private:
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);
    // Each says whether it was cleared by that.
    bool Cross(Hurdle& hurdle, const Player& player, Vec2 from, Vec2 to);
    bool Clear(Hurdle& hurdle, const Player& player);
    bool IsSought(const Hurdle& hurdle, const Player& player, Vec3 start) const;
    void FailAll();

    // Between their lines; and those that wait for the end of a trick.
    std::vector<Ref<Hurdle>> m_activeHurdles;
    std::vector<Ref<Hurdle>> m_pendingTrickHurdles;
    std::optional<WorldPoint> m_lastPos;
};

} // namespace vantrel
