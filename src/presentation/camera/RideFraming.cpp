#include "presentation/camera/RideFraming.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/Camera.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/camera/WindowShape.h"

namespace vantrel {

FIELDS(RideFraming, uprightBehind, uprightAhead, uprightWarning, lowestHero, lowestWayAhead, highestHero, easyHero,
       lowestLanding, landingTime, openingTime, openingRate, closingRate)

// Half the width and height that are usually seen of the plane in which the hero rides.
static Vec2 UsualHalfView(const CameraTarget& target, const MainCamera& camera)
{
    float aspect = camera.GetCamera().Aspect();
    float degrees = FitToWindow(std::min(camera.maxFOV, camera.defaultFOV * target.fovScale), aspect);
    float halfHeight = -target.offset.z * std::tan(degrees / 2 * DegToRad);
    return {halfHeight * aspect, halfHeight};
}

// How high above the target's place the middle of the picture lies.
static float MiddleAbove(const CameraTarget& target)
{
    return target.offset.y + target.offset.z * std::tan(target.rotation.x * DegToRad);
}

// How much higher somebody gets who rises at this speed, at most until he begins to fall.
static float Rise(float speed, float time)
{
    float gravity = -Physics2D::Gravity().y;
    time = Clamp(speed / gravity, 0.0f, time);
    return speed * time - gravity * Square(time) / 2;
}

// The lowest ground up to this far ahead of the hero, measured from him: 0 or less.
static float LowestGround(Vec3 hero, float ahead)
{
    constexpr int looks = 5;
    float lowest = 0;
    for (int i = 1; i <= looks; i++)
        if (auto ground = PhysicsManager::Instance()->GetGroundHeight(hero.x + ahead * float(i) / looks))
            lowest = std::min(lowest, *ground - hero.y);
    return lowest;
}

float RideFraming::Ease(float now, float wanted, bool isOpening, float deltaTime, bool snap) const
{
    return snap ? wanted : Lerp(now, wanted, (isOpening ? openingRate : closingRate) * deltaTime);
}

void RideFraming::Widen(float wanted, float deltaTime, bool snap)
{
    // Twice the rate, as one filter follows the other.
    m_nextWidening = Ease(m_nextWidening, wanted, wanted > m_nextWidening, 2 * deltaTime, snap);
    m_widening = Ease(m_widening, m_nextWidening, m_nextWidening > m_widening, 2 * deltaTime, snap);
}

void RideFraming::StepNearer(CameraTarget& target, const MainCamera& camera, float speed, float deltaTime, bool snap)
{
    if (camera.GetCamera().Aspect() >= 1)
        return;
    float wanted = Clamp(speed * uprightWarning, uprightAhead.min, uprightAhead.max);
    // Opens at once: the screen eases towards the whole target anyway.
    m_ahead = Ease(m_ahead, wanted, false, deltaTime, snap || wanted > m_ahead);
    Vec3& offset = target.offset;
    float halfWidth = UsualHalfView(target, camera).x;
    float behind = std::min(halfWidth - offset.x,
                            uprightBehind.GetValue(InverseLerp(uprightAhead.min, uprightAhead.max, m_ahead)));
    float ahead = std::min(2 * halfWidth - behind, m_ahead);
    offset.x = (ahead - behind) / 2;
    offset.z *= (ahead + behind) / (2 * halfWidth);
}

void RideFraming::KeepGroundInView(CameraTarget& target, const MainCamera& camera, Vec2 velocity, float deltaTime,
                                   bool snap)
{
    Vec2 half = UsualHalfView(target, camera);
    float height = 2 * half.y;
    float middle = MiddleAbove(target);
    float landing = (LowestGround(target.pos, velocity.x * landingTime) - Rise(velocity.y, openingTime)) / height;
    Widen(std::max(1.0f, -landing / (highestHero - lowestLanding)), deltaTime, snap);

    float hero = 0.5f - middle / height / m_widening;
    float way = hero + LowestGround(target.pos, target.offset.x + half.x) / height / m_widening;
    float shift = std::min(0.0f, std::max(lowestHero - hero, lowestWayAhead - way));
    shift = std::max(shift, std::min(highestHero - hero, lowestLanding - hero - landing / m_widening));
    m_shift = Ease(m_shift, shift, shift > m_shift, deltaTime, snap);
    target.centre.y += m_shift;
}

void RideFraming::ForgetGround(CameraTarget& target, float deltaTime, bool snap)
{
    Widen(1, deltaTime, snap);
    m_shift = Ease(m_shift, 0, m_shift < 0, deltaTime, snap);
    target.centre.y += m_shift;
}

void RideFraming::Open(CameraTarget& target, const MainCamera& camera, float heroHeight) const
{
    float half = std::tan(camera.defaultFOV * target.fovScale / 2 * DegToRad) * m_widening;
    target.fovScale = 2 * std::atan(half) * RadToDeg / camera.defaultFOV;

    float height = 2 * UsualHalfView(target, camera).y;
    float hero = target.centre.y + (heroHeight - target.pos.y - MiddleAbove(target)) / height;
    float room = highestHero - easyHero;
    if (hero > easyHero)
        target.centre.y += easyHero + room * std::tanh((hero - easyHero) / room) - hero;
}

} // namespace vantrel
