// What lies across the way: lines to slide along, to break through, to jump over, and ground to touch.
#pragma once

#include "core/WorldPoint.h"
#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

class CollisionHandler;
class Hurdle;

// Counts each ride along a line, once the hero leaves it.
class Challenge_LineContact : public Challenge_Count {
    COMPONENT(Challenge_LineContact, Challenge_Count)
public:
    struct LineContactRequirements {
        RECORD(LineContactRequirements)
        // Exactly this one; an empty one doesn't fit all.
        std::string lineColliderCategory;
        std::string playerCategory;
        // Leaving the line into the air counts, too.
        bool allowTakeoff = true;
        // Only jumps from line to line count: whatever else the hero touches ends the row.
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
        // Exactly this one; an empty one doesn't fit all.
        std::string lineColliderCategory;
        // The count begins anew when the hero touches anything.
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

// Hurdles that the hero flies over, from their first line to their second.
class Challenge_Hurdle : public Challenge_Count {
    COMPONENT(Challenge_Hurdle, Challenge_Count)
public:
    struct HurdleRequirements {
        RECORD(HurdleRequirements)
        std::string hurdleCategory;
        std::string playerCategory;
        // Only hurdles that ask whether the hero is in the cave with them: checkPlayerIsInsideCave.
        bool insideCave = false;
        // A trick counts when it is finished after the first line, or begun before the second.
        bool performTrick = false;
    };
    HurdleRequirements hurdleRequirements;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnDisabled() override { FailAll(); }

private:
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);
    // Both tell whether the hurdle is cleared now.
    bool Cross(Hurdle& hurdle, const Player& player, Vec2 from, Vec2 to);
    bool Clear(Hurdle& hurdle, const Player& player);
    bool IsSought(const Hurdle& hurdle, const Player& player, Vec3 start) const;
    void FailAll();

    // Hurdles of which the hero has crossed the first line, and those that only wait for the end of a trick.
    std::vector<Ref<Hurdle>> m_activeHurdles;
    std::vector<Ref<Hurdle>> m_pendingTrickHurdles;
    std::optional<WorldPoint> m_lastPos;
};

} // namespace vantrel
