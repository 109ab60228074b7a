#include "tools/riders/Sight.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Time.h"
#include "player/Actor_Skier.h"
#include "threats/Collectable.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

namespace {

// What he can't see he takes for the average of the mountain.
constexpr float AverageSlope = -0.27f;
constexpr float FurthestLook = 160;
// Below this share of his speed a bump counts as a stop.
constexpr float Stopped = 0.65f;
// Metres up for each metre along.
constexpr float SteepestClimb = 1;
constexpr float SafeTilt = 100;
constexpr float SafeTiltOnWater = 30;
constexpr float HardestLanding = 70;
constexpr float TapLasts = 0.25f;

float RayDown(Vec2 from, LayerMask layers)
{
    RayHit2D hit;
    return Physics2D::RayCast(from, {0, -1}, 1000, layers, {&hit, 1}, {0, 0}) > 0 ? hit.point.y : -Infinity;
}

} // namespace

void Sight::Look(const Actor_Skier& skier, float seenTo)
{
    m_skier = &skier;
    m_radius = skier.MinHeightAboveGround();
    Vec2 place = skier.GetTransform().WorldPosition().XY();
    m_now = {place, skier.Velocity(), skier.Rotation(), skier.LiftInputTimer, skier.OnGround() || skier.InWater()};

    LayerMask ground = PhysicsManager::Instance()->groundLayerMask;
    LayerMask shelves = Layers::Mask("Prop"), dangers = Layers::Mask("Hazard");
    m_start = place.x - 2;
    m_ground.clear();
    m_isWater.clear();
    m_shelves.clear();
    float height = place.y;
    for (float x = m_start; x <= std::min(seenTo, place.x + FurthestLook); x++) {
        // Looks down from little above the last height, and so from below the roofs of caves.
        float found = RayDown({x, std::max(height + 14, m_ground.size() < 4 ? place.y : -Infinity)}, ground);
        if (found == -Infinity)
            found = height + AverageSlope;
        height = found;
        // Water holds him, too.
        if (Ref<Ocean> ocean = Ocean::Instance())
            found = std::max(found, ocean->GetHeight(x).value_or(ocean->SeaLevel()));
        m_ground.push_back(found);
        m_isWater.push_back(found > height);
        m_shelves.push_back(RayDown({x, height + 40}, shelves));
    }
    if (m_ground.empty())
        m_ground.push_back(place.y - m_radius);

    m_dangers.clear();
    Collider2D* colliders[32];
    int count = Physics2D::OverlapCircle({place.x + 80, place.y - 20}, 100, dangers, colliders);
    for (int i = 0; i < count; i++) {
        Bounds bounds = colliders[i]->GetBounds();
        if (bounds.min.x < seenTo && !colliders[i]->IsTrigger())
            m_dangers.push_back({bounds.min.XY(), bounds.max.XY()});
    }
    FindStars(seenTo);
}

void Sight::FindStars(float seenTo)
{
    m_stars.clear();
    Collider2D* colliders[64];
    int count = Physics2D::OverlapCircle(m_now.place + Vec2{80, -20}, 100, Layers::Mask("Collectable"), colliders);
    for (int i = 0; i < count; i++) {
        Bounds star = colliders[i]->GetBounds();
        float x = star.Center().x;
        if (!colliders[i]->GetComponent<Collectable_Point>() || x < m_now.place.x || x > seenTo)
            continue;
        m_stars.push_back(star.Center().XY());
        m_starReach = m_radius + (star.max.x - star.min.x) / 2;
    }
}

float Sight::Height(float x, float before) const
{
    float index = std::max(0.0f, x - m_start);
    size_t left = size_t(index), last = m_ground.size() - 1;
    if (left >= last)
        return m_ground[last] + (index - float(last)) * AverageSlope;
    float share = index - float(left);
    float shelf = Lerp(m_shelves[left], m_shelves[left + 1], share);
    // Where a rail begins or ends only one of the two heights is known.
    if (!std::isfinite(shelf))
        shelf = std::max(m_shelves[left], m_shelves[left + 1]);
    float ground = Lerp(m_ground[left], m_ground[left + 1], share);
    return std::isfinite(shelf) && before >= shelf - 0.5f ? std::max(shelf, ground) : ground;
}

bool Sight::IsHurtAt(Vec2 place) const
{
    float reach = m_radius * 0.9f;
    return std::any_of(m_dangers.begin(), m_dangers.end(), [&](const Danger& danger) {
        return place.x > danger.min.x - reach && place.x < danger.max.x + reach && place.y > danger.min.y - reach &&
               place.y < danger.max.y + reach;
    });
}

// A step up, such as a ledge or a terrace: it stops a rider who isn't above it in time, even if he has just jumped.
bool Sight::HitsWall(Vec2 from, Vec2 to) const
{
    constexpr float Half = 0.5f;
    for (float x = from.x; x < to.x; x += Half) {
        float feet = Lerp(from.y, to.y, (x - from.x) / (to.x - from.x)) - m_radius;
        float top = Height(x + Half, feet);
        if (feet < top - Half && top - Height(x - Half, feet) > SteepestClimb)
            return true;
    }
    return false;
}

bool Sight::IsUpright(Vec2 place, float tilt) const
{
    auto index = size_t(std::max(0.0f, place.x - m_start));
    bool isWater = knowsWater && index < m_isWater.size() && m_isWater[index];
    return std::fabs(tilt) <= SafeTilt && (!isWater || tilt <= SafeTiltOnWater);
}

void Sight::Turn(Body& body, bool isHeld, float step) const
{
    const Actor_Skier::AirPhysics& air = m_skier->airPhysics;
    Vec2 right = engine::Rotate({1, 0}, body.rotation), up = engine::Rotate({0, 1}, body.rotation);
    float speedRatio = Clamp01(Dot(right, body.velocity) / m_skier->basePhysics.maxSpeed);
    body.held = isHeld ? std::min(m_skier->liftInputBlendDuration, body.held + step) : 0;
    float angle = Repeat(body.rotation, 360);
    // What he rides may not turn over.
    if (isHeld && (angle >= 180 || angle < air.maxInputRotation))
        body.rotation += step * Lerp(air.minInputRotationSpeed, air.maxInputRotationSpeed,
                                     body.held / std::max(0.01f, m_skier->liftInputBlendDuration));
    else if (!isHeld && GeometryUtils::NormaliseAngle180(body.rotation) > air.minGravityRotation)
        body.rotation -= step * Lerp(air.maxGravityRotationSpeed, air.minGravityRotationSpeed, speedRatio);
    float falling = -Dot(up, body.velocity) * std::max(0.0f, right.x);
    float drag =
        Lerp(air.minLateralDrag, air.maxLateralDrag, speedRatio) * PhysicsManager::Instance()->LateralDragMultiplier();
    if (falling > 0)
        body.velocity += up * std::min(falling, drag * step);
    body.velocity = body.velocity * (1 - air.drag * step);
}

Guess Sight::Imagine(float press, Hold hold, float seconds) const
{
    const Actor_Skier& skier = *m_skier;
    const Actor_Skier::GroundPhysics& ground = skier.groundPhysics;
    const float step = Time::FixedStep, maxSpeed = skier.basePhysics.maxSpeed;
    Body body = m_now;
    Guess guess;
    bool hasPressed = false;
    float jumpedAt = -1, rotationAtJump = body.rotation;
    bool flies = !body.onGround;
    std::vector<Vec2> stars = m_stars;

    for (float time = 0; time < seconds; time += step) {
        float slope =
            Height(body.place.x + 0.7f, body.place.y - m_radius) - Height(body.place.x - 0.7f, body.place.y - m_radius);
        Vec2 forward = Vec2{1.4f, slope}.Normalized(), normal{-forward.y, forward.x};
        bool presses = hold != Hold::Nothing && !hasPressed && time >= press;
        hasPressed |= presses;
        if (body.onGround && presses) {
            float ratio = Clamp01(Dot(forward, body.velocity) / maxSpeed);
            float impulse = Lerp(skier.minJumpImpulse, skier.maxJumpImpulse, ratio);
            body.velocity += (normal.x > 0 ? normal : Vec2{0, 1}) * impulse;
            body.onGround = false;
            jumpedAt = time;
            flies = true;
            rotationAtJump = body.rotation = std::atan2(forward.y, forward.x) * RadToDeg;
        } else if (body.onGround) {
            float along = Dot(forward, body.velocity);
            if (along < ground.minSpeed)
                body.velocity += forward * (ground.minSpeed - along);
            if (along < ground.maxSpeedForAcceleration)
                body.velocity += forward * (ground.acceleration * step);
            body.velocity = body.velocity * (1 - ground.drag * step) - normal * (ground.suction * step);
            body.rotation = std::atan2(forward.y, forward.x) * RadToDeg;
        } else {
            // A flip is held until it is round.
            bool isHeld =
                hasPressed && (hold == Hold::Flip ? body.rotation < rotationAtJump + 330 : time < press + TapLasts);
            Turn(body, isHeld, step);
        }
        body.velocity += Physics2D::Gravity() * (skier.basePhysics.gravityScale * step);
        if (float speed = body.velocity.Length(); speed > maxSpeed)
            body.velocity = body.velocity * (maxSpeed / speed);

        Vec2 before = body.place;
        body.place += body.velocity * step;
        if (IsHurtAt(body.place) || IsHurtAt((before + body.place) * 0.5f) || HitsWall(before, body.place)) {
            guess.trouble = time;
            guess.troubleX = body.place.x;
            return guess;
        }
        guess.stars += int(std::erase_if(
            stars, [&](Vec2 star) { return Distance(star, (before + body.place) * 0.5f) < m_starReach; }));
        float rest = Height(body.place.x, before.y - m_radius) + m_radius;
        if (body.place.y > rest || (jumpedAt >= 0 && time < jumpedAt + 0.1f)) {
            body.onGround = body.onGround && body.place.y < rest + 0.4f;
            continue;
        }
        // The slope where the body comes down.
        slope =
            Height(body.place.x + 0.7f, body.place.y - m_radius) - Height(body.place.x - 0.7f, body.place.y - m_radius);
        forward = Vec2{1.4f, slope}.Normalized();
        normal = {-forward.y, forward.x};
        body.place.y = rest;
        float speed = body.velocity.Length(), into = -Dot(body.velocity, normal);
        bool lands = !body.onGround;
        if (into > 0)
            body.velocity += normal * into;
        float tilt = DeltaAngle(std::atan2(forward.y, forward.x) * RadToDeg, body.rotation);
        bool isStopped = normal.x < 0 && body.velocity.Length() < speed * Stopped;
        if (isStopped || (lands && (!IsUpright(body.place, tilt) || into > HardestLanding))) {
            guess.trouble = time;
            guess.troubleX = body.place.x;
            return guess;
        }
        if (lands && flies && guess.landing == Infinity)
            guess.landing = time;
        body.onGround = true;
    }
    return guess;
}

} // namespace vantrel
