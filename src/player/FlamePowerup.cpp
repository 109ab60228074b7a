#include "player/FlamePowerup.h"

#include "core/GeometryUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "player/Actor_Skier.h"
#include "presentation/audio/SoundEffect.h"

namespace vantrel {

FIELDS(FlamePowerup::Flame, available, duration, speedIncrease, minSpeedIncrease, minSpeedRatioOnIgnite,
       lateralDragScale, douseImmediately, fireParticlesPrefab, fireTrailPrefab, igniteSound)
FIELDS(FlamePowerup, pivotOffset, flameTrailOffset, yellowFlame, redFlame, blueFlame, superBlueFlame, stage1Ratio,
       stage1ParticlesPrefab, stage2Ratio, stage2ParticlesPrefab, directionFilter)

using Level = FlamePowerup::Level;

static void PutOut(ParticleSystem* particles)
{
    if (!particles)
        return;
    particles->SetEmitting(false);
    particles->Clear();
}

void FlamePowerup::Flame::SetRatio(float ratio)
{
    if (ratio >= 1 && !std::exchange(m_isFlaming, true)) {
        if (m_fireParticles)
            m_fireParticles->SetEmitting(true);
        if (m_fireTrail) {
            // Begun anew, as the trail of the last fire may still be fading.
            m_fireTrail->GetObject().SetActive(false);
            m_fireTrail->GetObject().SetActive(true);
        }
    }
    if (m_isFlaming)
        Show(ratio);
}

void FlamePowerup::Flame::Show(float ratio)
{
    if (ratio <= 0) {
        m_isFlaming = false;
        if (m_fireParticles)
            m_fireParticles->SetEmitting(false);
        if (m_fireTrail)
            m_fireTrail->FadeAway();
    } else if (m_fireTrail) {
        m_fireTrail->SetStartWidth((1 - Square(1 - Clamp01(ratio))) * fireTrailPrefab->startWidth);
        m_fireTrail->SetStartColor(fireTrailPrefab->startColor.WithAlpha(Lerp(0.3f, 1, ratio)));
    }
}

void FlamePowerup::Flame::Reset()
{
    m_isFlaming = false;
    PutOut(m_fireParticles);
    if (m_fireTrail)
        m_fireTrail->GetObject().SetActive(false);
}

void FlamePowerup::OnCreated()
{
    m_pivot = &TransformUtils::CreateChild("Pivot", &GetTransform());
    m_pivot->SetPosition(pivotOffset);
    m_soundEffect = GetComponent<SoundEffect>();
    m_stage1Particles = TransformUtils::Instantiate(stage1ParticlesPrefab.Get(), m_pivot);
    m_stage2Particles = TransformUtils::Instantiate(stage2ParticlesPrefab.Get(), m_pivot);
    for (Flame* flame : {&yellowFlame, &redFlame, &blueFlame, &superBlueFlame}) {
        if (!flame->available)
            continue;
        flame->m_fireParticles = TransformUtils::Instantiate(flame->fireParticlesPrefab.Get(), m_pivot);
        flame->m_fireTrail = TransformUtils::Instantiate(flame->fireTrailPrefab.Get(), m_pivot);
        if (flame->m_fireTrail) {
            Transform& trail = flame->m_fireTrail->GetTransform();
            trail.SetPosition(trail.Position() + flameTrailOffset);
        }
    }
}

void FlamePowerup::OnEnabled()
{
    m_state = {};
    m_state.nextFlame = &yellowFlame;
    PutOut(m_stage1Particles);
    PutOut(m_stage2Particles);
    for (Flame* flame : {&yellowFlame, &redFlame, &blueFlame, &superBlueFlame})
        flame->Reset();
}

Actor* FlamePowerup::GetActor() const { return m_actor; }

void FlamePowerup::SetActor(Actor* actor)
{
    if (m_actor)
        m_actor->basePhysics.maxSpeed.addCallback.Remove(this, &FlamePowerup::ModifyMaxSpeed);
    if (m_actorSkier) {
        m_actorSkier->groundPhysics.minSpeed.addCallback.Remove(this, &FlamePowerup::ModifyMinSpeed);
        m_actorSkier->airPhysics.minLateralDrag.multiplyCallback.Remove(this, &FlamePowerup::ModifyLateralDrag);
        m_actorSkier->airPhysics.maxLateralDrag.multiplyCallback.Remove(this, &FlamePowerup::ModifyLateralDrag);
    }
    m_actor = actor;
    m_actorSkier = actor ? actor->As<Actor_Skier>() : nullptr;
    if (m_actor)
        m_actor->basePhysics.maxSpeed.addCallback.Add(this, &FlamePowerup::ModifyMaxSpeed);
    if (m_actorSkier) {
        m_actorSkier->groundPhysics.minSpeed.addCallback.Add(this, &FlamePowerup::ModifyMinSpeed);
        m_actorSkier->airPhysics.minLateralDrag.multiplyCallback.Add(this, &FlamePowerup::ModifyLateralDrag);
        m_actorSkier->airPhysics.maxLateralDrag.multiplyCallback.Add(this, &FlamePowerup::ModifyLateralDrag);
    }
}

void FlamePowerup::ModifyMaxSpeed(float& value)
{
    value += m_state.activeFlame ? m_state.activeFlame->speedIncrease : 0;
}
void FlamePowerup::ModifyMinSpeed(float& value)
{
    value += m_state.activeFlame ? m_state.activeFlame->minSpeedIncrease : 0;
}
void FlamePowerup::ModifyLateralDrag(float& value)
{
    value *= m_state.activeFlame ? m_state.activeFlame->lateralDragScale : 1;
}

void FlamePowerup::SetOffsetNode(Transform* node)
{
    m_pivot->SetParent(node ? node : &GetTransform(), false);
    m_pivot->SetPosition(pivotOffset);
    m_pivot->SetRotation({});
}

bool FlamePowerup::IsEmitting() const
{
    return (m_stage1Particles && m_stage1Particles->IsEmitting()) ||
           (m_stage2Particles && m_stage2Particles->IsEmitting());
}

bool FlamePowerup::CanIgniteToLevel(Level level) const
{
    return (level == m_state.activeLevel && m_state.touchedGroundAfterIgnite) || GetFlame(level);
}

FlamePowerup::Flame* FlamePowerup::GetFlame(Level level)
{
    Flame* flame = level == Level::Yellow      ? &yellowFlame
                   : level == Level::Red       ? &redFlame
                   : level == Level::Blue      ? &blueFlame
                   : level == Level::SuperBlue ? &superBlueFlame
                                               : nullptr;
    return flame && flame->available ? flame : nullptr;
}

bool FlamePowerup::Ignite(Level minLevel)
{
    if (m_state.activeLevel == Level::SuperBlue)
        return false;
    if (m_state.activeLevel >= minLevel) {
        if (m_state.activeLevel > Level::Red) {
            RefillActiveLevel();
            return true;
        }
        minLevel = Level(int(m_state.activeLevel) + 1);
    }
    if (Flame* flame = GetFlame(minLevel)) {
        if (m_state.activeFlame)
            m_state.activeFlame->SetRatio(0);
        m_state.activeLevel = minLevel;
        m_state.activeFlame = flame;
        RefillActiveLevel();
        m_state.nextFlame = minLevel < Level::Blue ? GetFlame(Level(int(minLevel) + 1)) : nullptr;
        return true;
    }
    if (!m_state.activeFlame)
        return false;
    RefillActiveLevel();
    return true;
}

void FlamePowerup::RefillActiveLevel()
{
    if (!m_state.activeFlame)
        return;
    PutOut(m_stage1Particles);
    PutOut(m_stage2Particles);
    m_state.lastRatio = 1;
    m_state.activeFlame->SetRatio(1);
    m_state.flameTimer = m_state.activeFlame->duration;
    m_state.touchedGroundAfterIgnite = m_state.activeFlame->douseImmediately;
    if (m_soundEffect && m_soundEffect->GetAudioSource()) {
        m_soundEffect->GetAudioSource()->volume = 1;
        // The sound of the last fire may still loop, and would be heard twice.
        if (!m_soundEffect->GetAudioSource()->IsLooping())
            m_soundEffect->PlaySound();
        m_soundEffect->PlaySound(m_state.activeFlame->igniteSound);
    }
    if (m_actor)
        KickSpeed();
}

void FlamePowerup::KickSpeed()
{
    float speed = m_actor->basePhysics.maxSpeed * m_state.activeFlame->minSpeedRatioOnIgnite;
    if (m_actor->OnGround()) {
        Vec2 downhill = GeometryUtils::RotateRight(m_actor->LastGroundContactNormal());
        if (Dot(m_actor->Velocity(), downhill) < speed)
            m_actor->SetVelocity(downhill * speed);
    }
    Vec2 velocity = m_actor->Velocity();
    if (velocity.x < std::numeric_limits<float>::epsilon())
        m_actor->SetVelocity({speed, 0});
    else if (velocity.Length() < speed)
        m_actor->SetVelocity(velocity.Normalized() * speed);
}

void FlamePowerup::Douse()
{
    if (!m_state.activeFlame)
        return;
    // So little is left that the next step ends the fire.
    m_state.touchedGroundAfterIgnite = true;
    m_state.flameTimer = std::numeric_limits<float>::min();
}

void FlamePowerup::GoOut()
{
    m_state.flameTimer = 0;
    if (m_state.nextFlame)
        m_state.nextFlame->SetRatio(0);
    m_state.activeFlame->SetRatio(0);
    if (m_soundEffect)
        m_soundEffect->StopSound();
    m_state.activeLevel = Level::None;
    m_state.activeFlame = nullptr;
    m_state.nextFlame = &yellowFlame;
}

void FlamePowerup::OnFixedStep()
{
    if (!IsIgnited())
        return;
    if (!m_state.touchedGroundAfterIgnite) {
        if (!m_actor || (!m_actor->OnGround() && !m_actor->InWater()))
            return;
        if (m_state.nextFlame)
            m_state.nextFlame->SetRatio(0);
        m_state.touchedGroundAfterIgnite = true;
        // The duration once more: when a new body took over the fire, the hero's items hadn't changed it yet.
        m_state.flameTimer = m_state.activeFlame->duration;
    }
    m_state.flameTimer -= Time::FixedStep;
    if (m_state.flameTimer <= 0) {
        GoOut();
        return;
    }
    m_state.activeFlame->SetRatio(std::min(FlameRatio(), 0.999f));
    if (m_soundEffect && m_soundEffect->GetAudioSource())
        m_soundEffect->GetAudioSource()->volume = FlameRatio();
}

void FlamePowerup::ShowStage(ParticleSystem* particles, float threshold, float ratio) const
{
    bool was = m_state.lastRatio > threshold, is = ratio > threshold;
    if (!particles || was == is)
        return;
    particles->Clear();
    particles->SetEmitting(is);
}

void FlamePowerup::PreIgnite(float ratio)
{
    if (m_state.nextFlame)
        m_state.nextFlame->SetRatio(ratio);
    ShowStage(m_stage1Particles, stage1Ratio, ratio);
    ShowStage(m_stage2Particles, stage2Ratio, ratio);
    m_state.lastRatio = ratio;
}

void FlamePowerup::OnLateFrame()
{
    if (!m_actor)
        return;
    Vec3 direction = Vec3(m_actor->Velocity()).Normalized();
    bool follows = !m_actor->OnGround() && IsEmitting();
    m_state.filteredDir = follows && m_state.wasEmittingFlameEffects
                              ? Lerp(m_state.filteredDir, direction, directionFilter * Time::Delta())
                              : direction;
    m_state.wasEmittingFlameEffects = follows;
    if (m_state.filteredDir != Vec3())
        m_pivot->SetWorldRotation(
            GeometryUtils::QuaternionFromUp(Cross(Vec3::Forward, m_state.filteredDir).Normalized().XY()));
}

} // namespace vantrel
