#include "ui/hub/GUIDragRotation.h"

#include "engine/content/Fields.h"
#include "engine/picture/Screen.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(GUIDragRotation, rotationNode, rotationFilter, rotationSpeedFilter, dragSensitivity, model, modelIdleDelay,
       rotationCumulativeDecay, rotationCumulativeDizzyhreshold)

void DragSpin::Drag(Vec2 pixels, const Settings& settings)
{
    float turn = settings.sensitivity * pixels.x / float(Screen::Width());
    m_target -= turn;
    m_speed = Time::Delta() > 0 ? -turn / Time::Delta() : 0;
}

void DragSpin::Update(const Settings& settings)
{
    float delta = Time::Delta();
    // Also under a finger that rests: what is let go then doesn't spin on.
    m_speed = Lerp(m_speed, 0, settings.speedFilter * delta);
    if (!m_isDragging)
        m_target += m_speed * delta;
    m_cumulative += std::fabs(m_speed) * delta;
    m_cumulative = std::max(0.0f, m_cumulative - settings.cumulativeDecay * delta);
    m_rotation = LerpAngle(m_rotation, m_target, settings.rotationFilter * delta);
}

DragSpin::Settings GUIDragRotation::Settings() const
{
    return {rotationFilter, rotationSpeedFilter, dragSensitivity, rotationCumulativeDecay,
            rotationCumulativeDizzyhreshold};
}

void GUIDragRotation::OnEnabled()
{
    m_spin = {};
    m_idleStartTime = Time::RealSinceStart() + modelIdleDelay;
    if (model)
        model->SetInteger("idle", 1);
}

void GUIDragRotation::OnFrame()
{
    m_spin.Update(Settings());
    rotationNode->SetRotation(Quat::Euler({0, m_spin.Rotation(), 0}));
    if (!model)
        return;
    if (m_spin.IsDizzy(Settings()))
        model->SetInteger("idle", 4);
    else if (Time::RealSinceStart() >= m_idleStartTime)
        model->SetInteger("idle", Random::Range(2, 4));
}

} // namespace vantrel
