// What a scripted rider sees ahead of him, and what he expects to come of it.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

#include <vector>

namespace vantrel {

class Actor_Skier;

// How the next moments would go. Times are seconds from now.
struct Guess {
    // He is hurt, or runs into something that nearly stops him.
    float trouble = Infinity;
    float troubleX = 0;
    // On the ground again after the jump, or after the flight in which he is.
    float landing = Infinity;
    // How many of the stars in view he catches before any trouble.
    int stars = 0;
};

enum class Hold { Nothing, Tap, Flip };

class Sight {
public:
    // Whether he knows that water lets nobody in whose nose points up.
    bool knowsWater = false;

    // Places beyond are guessed with the slope of the mountain.
    void Look(const Actor_Skier& skier, float seenTo);
    bool SeesStars() const { return !m_stars.empty(); }
    // The press comes this many seconds from now. In the air it goes on with what he does already.
    Guess Imagine(float press, Hold hold, float seconds) const;

private:
    struct Body {
        Vec2 place, velocity;
        float rotation, held;
        bool onGround;
    };

    // Where a body rests. Rails, roofs and bridges hold it only if it was above them before.
    float Height(float x, float before) const;
    void Turn(Body& body, bool isHeld, float step) const;
    bool IsHurtAt(Vec2 place) const;
    void FindStars(float seenTo);
    bool HitsWall(Vec2 from, Vec2 to) const;
    // The tilt is against the surface, in degrees.
    bool IsUpright(Vec2 place, float tilt) const;

    const Actor_Skier* m_skier = nullptr;
    Body m_now{};
    float m_radius = 1;
    // Heights, one for each unit from the start on.
    float m_start = 0;
    std::vector<float> m_ground;
    std::vector<bool> m_isWater;
    // Rails, roofs and bridges: they hold a body that comes from above.
    std::vector<float> m_shelves;
    struct Danger {
        Vec2 min, max;
    };
    std::vector<Danger> m_dangers;
    // Ahead of him. Only those that count in a match.
    std::vector<Vec2> m_stars;
    float m_starReach = 0;
};

} // namespace vantrel
