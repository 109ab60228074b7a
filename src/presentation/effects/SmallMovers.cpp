#include "presentation/effects/SmallMovers.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(Bounce, bounceMagnitude, bounceFrequency)
FIELDS(Rotator, axis, speed, useRealtime)
FIELDS(Translator, velocity)
FIELDS(ScaleTween, duration, fromScale, toScale)
FIELDS(Parallax, parallaxScale)
FIELDS(TimedDestroy, duration)

void Bounce::OnEnabled() { m_initialLocalPosition = GetTransform().Position(); }

void Bounce::OnLateFrame()
{
    auto wave = float(std::sin(Time::RealSinceStart() * std::numbers::pi * bounceFrequency));
    GetTransform().SetPosition(m_initialLocalPosition + Vec3::Up * (wave * bounceMagnitude));
}

void Rotator::OnFrame()
{
    float turn = speed * (useRealtime ? Time::UnscaledDelta() : Time::Delta());
    // The errors of thousands of small turns would stretch the object.
    GetTransform().SetRotation((GetTransform().Rotation() * Quat::AngleAxis(turn, axis)).Normalized());
}

void Translator::OnFrame()
{
    GetTransform().SetWorldPosition(GetTransform().WorldPosition() + velocity * Time::Delta());
}

void ScaleTween::OnEnabled()
{
    GetTransform().SetScale(fromScale);
    if (m_tween.IsPaused())
        m_tween.Restart();
    else
        m_tween = Tween::Scale(GetTransform(), Vec3::One * toScale, duration).SetEase(Ease::QuadOut);
}

void Parallax::OnFrame()
{
    const MainCamera* camera = MainCamera::Instance();
    if (!camera)
        return;
    Vec2 place = camera->GetTransform().WorldPosition().XY() * parallaxScale;
    GetTransform().SetWorldPosition({place.x, place.y, GetTransform().WorldPosition().z});
}

void TimedDestroy::Despawn() { Pool::Despawn(this); }

} // namespace vantrel
