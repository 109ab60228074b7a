// Plays by itself, as people of different skill do: he sees only what is in the picture, needs his time to react, errs
// by some hundredths of a second, and overlooks things.
#pragma once

#include "tools/riders/Sight.h"

#include <deque>
#include <optional>
#include <random>

namespace vantrel {

class Player;

// In seconds.
struct Rhythm {
    float hold = 0;
    // From one press to the next.
    float every = 0;
};

struct Skill {
    enum class Kind { NeverPresses, PressesAtRandom, PressesInRhythm, Looks };

    const char* name;
    Kind kind = Kind::Looks;
    // Seconds from when a thing is in the picture.
    float reaction = 0;
    // Standard deviation, in seconds.
    float error = 0;
    // These are shares of all things and of all jumps.
    float overlooks = 0;
    float flips = 0;
    float spins = 0;
    // Rides only when named.
    bool isSpecial = false;
    // Jumps only over what is in his way, and for the stars of a match.
    bool isSober = false;
    // Spins in each flight, as long as there is time.
    bool keepsSpinning = false;
    // Leaves these creatures standing.
    const char* spinsPast = nullptr;
    // Turns over as often as there is time in the air.
    bool keepsFlipping = false;
    // Falls into ice water, and slides on in the ice instead of tapping it to pieces.
    bool seeksIce = false;
    // Puts his head into the snow as soon as the chaser is right behind him, and waits.
    bool hidesHead = false;
    // Lets water carry him, and comes down on it with his nose low.
    bool knowsWater = false;
    // Means to tap, but holds for anything from 0.2 to 0.7 s.
    bool hasSlowHands = false;
};

const std::vector<Skill>& AllSkills();
const Skill* FindSkill(std::string_view name);

class Rider : public Component {
    COMPONENT(Rider, Component)
public:
    // Without a rhythm, a rider who needs one draws his own.
    void Begin(const Skill& skill, uint32_t seed, std::optional<Rhythm> rhythm = {});

protected:
    void OnFrame() override;
    void OnDisabled() override
    {
        Press(false);
        Spin(false);
        MoveThumbs();
    }

private:
    void PressAtRandom(double now);
    void PressInRhythm(double now);
    void Decide(double now);
    bool SpinPast(const Actor_Skier& skier, bool onGround);
    bool HideHead(const Actor_Skier& skier, bool onGround);
    static bool IsIceAhead();
    void DecideOnGround(double now);
    void DecideInAir(double now);
    void Spin(bool isDown) { m_isSpinning = isDown; }
    void JumpForJoy(double now);
    void PlanJump(double now, const Guess& unpressed);
    void PressAt(double time, Hold hold);
    void Press(bool isDown) { m_isDown = isDown; }
    void MoveThumbs();
    // How far he has seen and understood, in places of the world.
    float SeenTo(double now);
    bool Dice(float chance) { return std::uniform_real_distribution<float>(0, 1)(m_chance) < chance; }
    float Between(float min, float max) { return std::uniform_real_distribution<float>(min, max)(m_chance); }
    float Error() { return std::normal_distribution<float>(0, 1)(m_chance) * m_skill.error; }

    Skill m_skill{};
    Rhythm m_rhythm;
    // The body that he has steered last: the hero on his own feet, or on a mount.
    Ref<Player> m_body;
    // Chance of his own, as drawing from the game's would change the slope.
    std::minstd_rand m_chance;
    Sight m_sight;
    // Where the right edge of the picture was at what time, in metres of the run: he sees what is new only after his
    // reaction.
    struct Edge {
        double time;
        float metres;
    };
    std::deque<Edge> m_edges;
    double m_nextLook = 0;
    double m_press = 0;
    double m_release = 0;
    Hold m_hold = Hold::Nothing;
    bool m_isPlanned = false;
    bool m_isDown = false;
    bool m_isSpinning = false;
    bool m_isJumpHeld = false;
    bool m_isTrickHeld = false;
    double m_nextSpin = 0;
    bool m_wasOnGround = false;
    bool m_hasDecided = false;
    // Where the thing lies that he has overlooked for good, and the last one that he has noticed, in metres of the run.
    float m_overlooked = -1000;
    float m_noticed = -1000;
    float m_rotationAtJump = 0;
};

} // namespace vantrel
