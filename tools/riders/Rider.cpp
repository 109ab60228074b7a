#include "tools/riders/Rider.h"

#include "engine/content/Fields.h"
#include "engine/content/Layers.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/Camera.h"
#include "engine/system/Time.h"
#include "player/Actor_Skier.h"
#include "player/Player.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Snowball.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "threats/obstacles/Zones.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Rider)

namespace {

constexpr double TimeBetweenLooks = 0.1;
constexpr float Foresight = 3;
// Seconds without anything in the way, before and after a jump that nothing asks for.
constexpr float ClearForJoy = 0.9f;
constexpr float SpinLasts = 0.7f;
// Seconds for one more flip, when he has nearly finished one.
constexpr float NextFlipLasts = 1;
// In metres: what lies closer together is one thing to him.
constexpr float ThingSize = 12;
constexpr float FurthestIce = 150;
constexpr float RightBehind = 25;
// How many seconds ahead he plans a jump for a star.
constexpr float LatestPressForStar = 1.5f;

float Metres(float x) { return x - Location::Instance()->AccumulatedOriginOffset().x; }

Skill Aiming(const char* name, float flips, void (*aim)(Skill&))
{
    Skill skill{name, Skill::Kind::Looks, 0.25f, 0.05f, 0.03f, flips, 0, true};
    aim(skill);
    return skill;
}

} // namespace

const std::vector<Skill>& AllSkills()
{
    using Kind = Skill::Kind;
    static const std::vector<Skill> skills{
        {"never", Kind::NeverPresses},
        {"random", Kind::PressesAtRandom},
        {"rhythm", Kind::PressesInRhythm},
        {"fair", Kind::Looks, 0.35f, 0.09f, 0.12f, 0.25f, 0.2f},
        {"good", Kind::Looks, 0.25f, 0.05f, 0.03f, 0.8f, 0.5f},
        // As `rhythm`, and hammers an arrow key.
        {.name = "hammer", .kind = Kind::PressesInRhythm, .isSpecial = true, .keepsSpinning = true},
        // As good, with other habits.
        {"sober", Kind::Looks, 0.25f, 0.05f, 0.03f, 0, 0, true, true},
        {"spins", Kind::Looks, 0.25f, 0.05f, 0.03f, 0, 1, true, false, true},
        // And with a goal in mind.
        Aiming("dodger", 0,
               [](Skill& skill) {
                   skill.isSober = true;
                   skill.spinsPast = "yeti";
               }),
        Aiming("acrobat", 1, [](Skill& skill) { skill.keepsFlipping = true; }),
        Aiming("frozen", 0,
               [](Skill& skill) {
                   skill.isSober = true;
                   skill.seeksIce = true;
               }),
        Aiming("ostrich", 0,
               [](Skill& skill) {
                   skill.isSober = true;
                   skill.hidesHead = true;
               }),
        // Overlooks nothing, hardly errs, and knows how to land on water.
        {.name = "master",
         .reaction = 0.2f,
         .error = 0.015f,
         .flips = 0.8f,
         .spins = 0.5f,
         .isSpecial = true,
         .knowsWater = true},
        // Somebody of seventy, for first rides on Easy: reacts late, overlooks a quarter, jumps only over what is in
        // his way, and often holds for so long that he lands on his head.
        {.name = "slow",
         .reaction = 0.6f,
         .error = 0.15f,
         .overlooks = 0.25f,
         .isSpecial = true,
         .isSober = true,
         .hasSlowHands = true},
    };
    return skills;
}

const Skill* FindSkill(std::string_view name)
{
    for (const Skill& skill : AllSkills())
        if (name == skill.name)
            return &skill;
    return nullptr;
}

void Rider::Begin(const Skill& skill, uint32_t seed, std::optional<Rhythm> rhythm)
{
    m_skill = skill;
    m_sight.knowsWater = skill.knowsWater;
    m_chance.seed(seed + 1);
    if (skill.kind == Skill::Kind::PressesInRhythm) {
        // The first numbers of neighbouring seeds are nearly the same.
        m_chance.discard(4);
        m_rhythm = rhythm ? *rhythm : Rhythm{Between(0.15f, 0.35f), Between(1, 2.5f)};
    }
}

void Rider::OnFrame()
{
    MoveThumbs();
    double now = Time::Now();
    if (!Player::Instance() || m_skill.kind == Skill::Kind::NeverPresses)
        return;
    if (m_skill.kind == Skill::Kind::PressesAtRandom)
        PressAtRandom(now);
    else if (m_skill.kind == Skill::Kind::PressesInRhythm)
        PressInRhythm(now);
    else
        Decide(now);
}

// His thumbs do in the next frame what he wants in this one.
void Rider::MoveThumbs()
{
    if (std::exchange(m_isJumpHeld, m_isDown) != m_isDown)
        Input::PressKey(Key::Space, m_isDown);
    if (std::exchange(m_isTrickHeld, m_isSpinning) != m_isSpinning)
        Input::PressKey(Key::Left, m_isSpinning);
}

void Rider::PressAtRandom(double now)
{
    if (now < m_press)
        return;
    Press(!m_isDown);
    m_press = now + (m_isDown ? Between(0.08f, 0.58f) : Between(0.5f, 3));
}

void Rider::PressInRhythm(double now)
{
    if (m_skill.keepsSpinning && now >= m_nextSpin) {
        Spin(!m_isSpinning);
        m_nextSpin = now + 0.1;
    }
    if (now < m_press)
        return;
    Press(!m_isDown);
    m_press = now + (m_isDown ? m_rhythm.hold : m_rhythm.every - m_rhythm.hold);
}

float Rider::SeenTo(double now)
{
    const MainCamera& camera = *MainCamera::Instance();
    m_edges.push_back({now, Metres(float(camera.GetCameraRightPosX(0)))});
    while (m_edges.size() > 1 && m_edges[1].time <= now - m_skill.reaction)
        m_edges.pop_front();
    return m_edges.front().metres + Location::Instance()->AccumulatedOriginOffset().x;
}

void Rider::PressAt(double time, Hold hold)
{
    m_press = time;
    m_hold = hold;
    m_isPlanned = true;
}

void Rider::Decide(double now)
{
    // Hands off: a ball grows as long as it rolls, and if he sought the ice or hides his head he is where he wanted to
    // be.
    const Player& player = *Player::Instance();
    if (player.As<Player_Snowball>() || (m_skill.seeksIce && player.IsFrozen()) ||
        (m_skill.hidesHead && player.As<Player_Piledrive>()))
        return Press(false);
    auto* skier = Player::Instance()->GetComponent<Actor_Skier>();
    if (!skier || skier->maxJumpImpulse <= 0) {
        // In the snow he presses until he stands.
        m_isPlanned = false;
        if (now >= m_press) {
            Press(!m_isDown);
            m_press = now + (m_isDown ? 0.08 : 0.2);
        }
        return;
    }
    Spin(false);
    // When a mount puts him down in the middle of a leap he lets go: only a new press counts.
    if (std::exchange(m_body, Player::Instance()) != Player::Instance() && m_isDown)
        m_release = std::min(m_release, now + m_skill.reaction);
    bool onGround = skier->OnGround() || skier->InWater();
    if (onGround != std::exchange(m_wasOnGround, onGround)) {
        m_hasDecided = false;
        if (onGround) {
            m_isPlanned = false;
            Press(false);
        }
    }
    if (m_isPlanned && now >= m_press) {
        m_isPlanned = false;
        m_rotationAtJump = skier->Rotation();
        if (m_skill.hasSlowHands)
            m_release = now + Between(0.2f, 0.7f);
        else
            m_release = m_hold == Hold::Flip ? now + 5 : now + 0.25 + Error();
        Press(true);
    } else if (m_isDown && now >= m_release) {
        Press(false);
    }
    if ((m_skill.spinsPast && SpinPast(*skier, onGround)) || (m_skill.hidesHead && HideHead(*skier, onGround)))
        return;
    if (now < m_nextLook)
        return;
    m_nextLook = now + TimeBetweenLooks;
    if (m_skill.seeksIce && IsIceAhead()) {
        m_isPlanned = false;
        return;
    }
    m_sight.Look(*skier, SeenTo(now));
    if (onGround)
        DecideOnGround(now);
    else
        DecideInAir(now);
}

// Ice water lies where others jump over it. This near to it he doesn't jump, as he wants to fall in.
bool Rider::IsIceAhead()
{
    const Water* ice = Object::FindComponent<Water>();
    float way = ice ? ice->GetTransform().WorldPosition().x - Player::Instance()->GetTransform().WorldPosition().x : 0;
    return way > 0 && way < FurthestIce;
}

// Jumps right before the creature and spins at once, while he is still low enough to touch it.
bool Rider::SpinPast(const Actor_Skier& skier, bool onGround)
{
    float ahead = 0.05f * skier.Velocity().x;
    Collider2D* near[8] = {};
    int count = Physics2D::OverlapCircle(skier.GetTransform().WorldPosition().XY() + Vec2{ahead, 0}, ahead + 1,
                                         Layers::Mask("Creature"), near);
    bool isNear = std::any_of(near, near + std::min(count, 8), [this](const Collider2D* one) {
        auto* creature = one->GetComponent<InteractionTrigger>();
        return creature && creature->category == m_skill.spinsPast;
    });
    if (!isNear)
        return false;
    m_isPlanned = false;
    Press(onGround);
    Spin(!onGround);
    return true;
}

// Jumps and makes half a turn, so that he lands on his head.
bool Rider::HideHead(const Actor_Skier& skier, bool onGround)
{
    const Threat* chaser = Threat::Instance().Get();
    if (!chaser || chaser->GetDistanceToPoint(skier.GetTransform().WorldPosition()) > RightBehind)
        return false;
    m_isPlanned = false;
    if (onGround)
        m_rotationAtJump = skier.Rotation();
    Press(onGround ? !m_isDown : skier.Rotation() < m_rotationAtJump + 180);
    return true;
}

void Rider::DecideOnGround(double now)
{
    if (m_isPlanned || m_isDown)
        return;
    Guess unpressed = m_sight.Imagine(0, Hold::Nothing, Foresight);
    if (unpressed.trouble < Infinity) {
        float thing = Metres(unpressed.troubleX);
        if (std::fabs(thing - m_noticed) > ThingSize && Dice(m_skill.overlooks))
            m_overlooked = thing;
        m_noticed = thing;
        if (std::fabs(thing - m_overlooked) > ThingSize)
            PlanJump(now, unpressed);
    } else if (m_sight.SeesStars()) {
        PlanJump(now, unpressed);
    }
    if (!m_isPlanned && unpressed.trouble > ClearForJoy)
        JumpForJoy(now);
}

// Once for each landing. He knows the mountain well enough to feel where such a jump would end.
void Rider::JumpForJoy(double now)
{
    if (m_skill.knowsWater && Player::Instance()->GetActor().InWater())
        return;
    if (std::exchange(m_hasDecided, true) || m_skill.isSober)
        return;
    Hold hold = Dice(m_skill.flips) ? Hold::Flip : Hold::Tap;
    m_sight.Look(*Player::Instance()->GetComponent<Actor_Skier>(), Infinity);
    Guess guess = m_sight.Imagine(0, hold, Foresight);
    if (guess.trouble > guess.landing + ClearForJoy)
        PressAt(now + std::fabs(Error()), hold);
}

// The middle of the time in which a press gets him over what is in his way, and to the most stars. With nothing in his
// way, he jumps only for a star that he would miss otherwise.
void Rider::PlanJump(double now, const Guess& unpressed)
{
    bool isForStar = unpressed.trouble == Infinity;
    float trouble = isForStar ? LatestPressForStar : unpressed.trouble;
    Hold wish = Dice(m_skill.flips) ? Hold::Flip : Hold::Tap;
    for (Hold hold : {wish, wish == Hold::Flip ? Hold::Tap : Hold::Flip}) {
        float from = -1, to = -1, begin = -1;
        int stars = isForStar ? unpressed.stars + 1 : 0;
        for (float press = 0; press < trouble; press += Time::FixedStep) {
            Guess guess = m_sight.Imagine(press, hold, trouble + 1.5f);
            bool works = guess.trouble > std::max(isForStar ? 0 : trouble, guess.landing) + 0.5f;
            if (!works || guess.stars < stars) {
                begin = -1;
                continue;
            }
            if (guess.stars > stars) {
                stars = guess.stars;
                from = to = begin = -1;
            }
            if (begin < 0)
                begin = press;
            if (press - begin >= to - from) {
                from = begin;
                to = press;
            }
        }
        if (from >= 0) {
            PressAt(now + (from + to) / 2 + Error(), hold);
            return;
        }
    }
}

void Rider::DecideInAir(double now)
{
    auto& skier = *Player::Instance()->GetComponent<Actor_Skier>();
    if (m_isDown && m_hold == Hold::Flip) {
        if (skier.Rotation() <= m_rotationAtJump + 300)
            return;
        // Round: he lets go and lands on his board.
        if (m_skill.keepsFlipping && m_sight.Imagine(0, Hold::Nothing, Foresight).landing > NextFlipLasts)
            m_rotationAtJump += 360;
        else
            m_release = std::min(m_release, now + std::fabs(Error()));
        return;
    }
    if (m_isDown || m_isPlanned)
        return;
    if (m_skill.keepsSpinning && now >= m_nextSpin &&
        m_sight.Imagine(0, Hold::Nothing, Foresight).landing > SpinLasts) {
        m_nextSpin = now + SpinLasts + 0.05;
        return Spin(true);
    }
    if (std::exchange(m_hasDecided, true))
        return;
    // Thrown up by a ramp, he has time for a flip.
    if (!Dice(m_skill.flips)) {
        Spin(Dice(m_skill.spins));
        return;
    }
    Guess flip = m_sight.Imagine(0, Hold::Flip, Foresight);
    if (flip.landing > 1.1f && flip.landing < Infinity && flip.trouble == Infinity)
        PressAt(now + std::fabs(Error()), Hold::Flip);
}

} // namespace vantrel
