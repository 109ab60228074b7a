#include "presentation/camera/RideFraming.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/camera/WindowShape.h"

namespace vantrel {

FIELDS(RideFraming, uprightBehind, uprightAhead, uprightWarning, lowestHero, lowestWayAhead, highestHero, lowestLanding,
       landingTime, openingRate, closingRate)

// Half of how much is usually seen of the plane that he rides in.
static Vec2 UsualHalfView(const CameraTarget& target, const MainCamera& camera)
{
    float aspect = camera.GetCamera().Aspect();
    float degrees = FitToWindow(std::min(camera.maxFOV, camera.defaultFOV * target.fovScale), aspect);
    float halfHeight = -target.offset.z * std::tan(degrees / 2 * DegToRad);
    return {halfHeight * aspect, halfHeight};
}

// Below him, up to so far ahead.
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

void RideFraming::StepNearer(CameraTarget& target, const MainCamera& camera, float speed, float deltaTime, bool snap)
{
    if (camera.GetCamera().Aspect() >= 1)
        return;
    float wanted = Clamp(speed * uprightWarning, uprightAhead.min, uprightAhead.max);
    // The target's own filter lets it open softly.
    m_ahead = Ease(m_ahead, wanted, false, deltaTime, snap || wanted > m_ahead);
    Vec3& offset = target.offset;
    float halfWidth = UsualHalfView(target, camera).x;
    float behind = std::min(halfWidth - offset.x,
                            uprightBehind.GetValue(InverseLerp(uprightAhead.min, uprightAhead.max, m_ahead)));
    float ahead = std::min(2 * halfWidth - behind, m_ahead);
    offset.x = (ahead - behind) / 2;
    offset.z *= (ahead + behind) / (2 * halfWidth);
}

void RideFraming::KeepGroundInView(CameraTarget& target, const MainCamera& camera, float speed, float deltaTime,
                                   bool snap)
{
    Vec2 half = UsualHalfView(target, camera);
    float height = 2 * half.y;
    float middle = target.offset.y + target.offset.z * std::tan(target.rotation.x * DegToRad);
    float landing = LowestGround(target.pos, speed * landingTime) / height;
    float widening = std::max(1.0f, -landing / (highestHero - lowestLanding));
    m_widening = Ease(m_widening, widening, widening > m_widening, deltaTime, snap);

    float hero = 0.5f - middle / height / m_widening;
    float way = hero + LowestGround(target.pos, target.offset.x + half.x) / height / m_widening;
    float shift = std::min(0.0f, std::max(lowestHero - hero, lowestWayAhead - way));
    shift = std::max(shift, std::min(highestHero - hero, lowestLanding - hero - landing / m_widening));
    m_shift = Ease(m_shift, shift, shift > m_shift, deltaTime, snap);
    target.centre.y += m_shift;
}

void RideFraming::ForgetGround(CameraTarget& target, float deltaTime, bool snap)
{
    m_widening = Ease(m_widening, 1, false, deltaTime, snap);
    m_shift = Ease(m_shift, 0, m_shift < 0, deltaTime, snap);
    target.centre.y += m_shift;
}

float RideFraming::FovScale(float usual, const MainCamera& camera) const
{
    float half = std::tan(camera.defaultFOV * usual / 2 * DegToRad) * m_widening;
    return 2 * std::atan(half) * RadToDeg / camera.defaultFOV;
}

} // namespace vantrel
