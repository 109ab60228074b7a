#include "presentation/effects/FXTrail.h"

#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundEffect.h"

namespace vantrel {

FIELDS(FXTrail, maxSegments, minSegmentDistance, startWidth, endWidth, startColor, endColor, material, steepest)
FIELDS(FXBoostTrail, lifeTime)
FIELDS(FXAirEffect, glideTrail, glideTrailMaxStartWidth, particles)
FIELDS(FXBackflipEffect, backflipTrail, backflipMaxStartWidth, otherTrail, otherMaxStartWidth, backflipDecayFilter)

void FXTrail::OnCreated()
{
    m_lineRenderer = &GetObject().AddComponent<LineRenderer>();
    maxSegments = std::max(maxSegments, 1);
    m_lineRenderer->points.reserve(size_t(maxSegments));
    m_lineRenderer->endWidth = endWidth;
    m_lineRenderer->endColor = endColor;
    m_lineRenderer->steepest = steepest;
    m_lineRenderer->SetSharedMaterial(material);
    SetStartWidth(startWidth);
    SetStartColor(startColor);
}

void FXTrail::OnEnabled()
{
    Clear();
    m_fade.reset();
    m_lineRenderer->color = {};
    m_lineRenderer->SetEnabled(true);
    Listen(WorldEvents::OriginChanged, &FXTrail::OnLocationOriginChanged);
}

void FXTrail::OnDisabled() { m_lineRenderer->SetEnabled(false); }

void FXTrail::SetStartWidth(float width)
{
    startWidth = width;
    if (m_lineRenderer)
        m_lineRenderer->startWidth = width;
}

void FXTrail::SetStartColor(Color color)
{
    startColor = color;
    if (m_lineRenderer)
        m_lineRenderer->startColor = color;
}

void FXTrail::SetAlpha(float alpha)
{
    SetStartColor(startColor.WithAlpha(alpha));
    endColor.a = alpha;
    m_lineRenderer->endColor = endColor;
}

void FXTrail::Clear()
{
    // A trail that was never active has no line yet.
    if (!m_lineRenderer)
        return;
    m_lineRenderer->points.clear();
    GenerateSegment(GetTransform().WorldPosition());
}

void FXTrail::FadeAway()
{
    if (!m_fade)
        m_fade = 1;
}

void FXTrail::GenerateSegment(Vec3 position)
{
    std::vector<Vec3>& points = m_lineRenderer->points;
    if (int(points.size()) >= maxSegments)
        points.pop_back();
    points.insert(points.begin(), position);
    m_lastPosition = position;
}

void FXTrail::OnLateFrame()
{
    if (m_fade) {
        constexpr float lasts = 0.25f;
        m_fade = *m_fade - Time::Delta() / lasts;
        m_lineRenderer->color = m_lineRenderer->color.WithAlpha(std::max(0.0f, *m_fade));
        if (*m_fade <= 0)
            GetObject().SetActive(false);
        return;
    }
    Vec3 position = GetTransform().WorldPosition();
    if (Distance(position, m_lastPosition) >= minSegmentDistance)
        GenerateSegment(position);
    else
        m_lineRenderer->points[0] = position;
}

void FXTrail::OnLocationOriginChanged(Vec3 offset)
{
    for (Vec3& point : m_lineRenderer->points)
        point += offset;
    m_lastPosition += offset;
}

void FXBoostTrail::OnEnabled()
{
    Super::OnEnabled();
    m_timer = 0;
    SetAlpha(1);
}

void FXBoostTrail::OnFrame()
{
    if (lifeTime <= 0)
        return;
    m_timer += Time::Delta();
    if (m_timer >= lifeTime)
        GetObject().SetActive(false);
    else
        SetAlpha(1 - m_timer / lifeTime);
}

void FXAirEffect::SetTrailNode(Transform* node)
{
    if (!node || !glideTrail)
        return;
    glideTrail->GetTransform().SetParent(node, false);
    glideTrail->GetTransform().SetPosition({});
    glideTrail->GetTransform().SetRotation({});
}

void FXAirEffect::OnEnabled()
{
    m_soundEffect = GetComponent<SoundEffect>();
    m_gliding = true;
    SetGlidingRatio(0);
    if (glideTrail)
        glideTrail->GetObject().SetActive(false);
    Listen(WorldEvents::PreOriginChanged, &FXAirEffect::OnLocationPreOriginChanged);
}

// When the world shifts back to its origin the particles would stay behind.
void FXAirEffect::OnLocationPreOriginChanged()
{
    SetGlidingRatio(0);
    if (particles)
        particles->Clear();
}

void FXAirEffect::SetGlidingRatio(float ratio)
{
    if (!glideTrail)
        return;
    bool glides = ratio > 0;
    if (glides != std::exchange(m_gliding, glides)) {
        if (!glides)
            glideTrail->FadeAway();
        if (particles)
            particles->SetEmitting(glides);
    }
    if (m_soundEffect)
        m_soundEffect->GetAudioSource()->volume = std::max(ratio, 0.0f);
    if (!glides)
        return;
    // A streak of the last glide fades to its end first, and switches itself off: then this one begins.
    glideTrail->GetObject().SetActive(true);
    glideTrail->SetStartWidth(glideTrailMaxStartWidth * ratio);
}

void FXBackflipEffect::OnEnabled()
{
    m_backflipRatio = 0;
    m_targetBackflipRatio = 0;
    backflipTrail->GetObject().SetActive(false);
}

void FXBackflipEffect::OnLateFrame()
{
    if (m_backflipRatio < m_targetBackflipRatio) {
        if (m_backflipRatio == 0)
            backflipTrail->GetObject().SetActive(true);
        m_backflipRatio = m_targetBackflipRatio;
    } else if (m_backflipRatio > 0) {
        m_backflipRatio = std::max(m_targetBackflipRatio, m_backflipRatio - backflipDecayFilter * Time::Delta());
        if (m_backflipRatio <= 0.01f) {
            OnEnabled();
            return;
        }
    } else {
        return;
    }
    backflipTrail->SetStartWidth(m_backflipRatio * backflipMaxStartWidth);
    if (otherTrail)
        otherTrail->SetStartWidth(m_backflipRatio * otherMaxStartWidth);
}

} // namespace vantrel
