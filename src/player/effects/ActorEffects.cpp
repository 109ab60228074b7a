#include "player/effects/ActorEffects.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/Actor.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXBurnEffects.h"
#include "presentation/effects/FXEffects.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

using FootstepSoundConfig = SurfaceEffect::FootstepSoundConfig;
FIELDS(FootstepSoundConfig, footstepType, sounds)
FIELDS(SurfaceEffect, material, moveParticles, stickyParticles, hoverParticles, moveSound, jumpSound, landSounds,
       footstepSounds, jumpEffect, impactEffect, landingEffect)
FIELDS(SurfaceEffectSet, list)
FIELDS(ActorEffects, surfaceEffectSet, moveTrail, moveTrailNode, moveTrailOffset, blobShadow, audioSourceSettings,
       groundCameraShake, burnEffectsPrefab, footstepVolume)

SurfaceEffectInstance::SurfaceEffectInstance(const SurfaceEffect& surfaceEffect, AudioSource* audio,
                                             Transform& moveEffects, Transform& hoverEffects)
    : m_surfaceEffect(&surfaceEffect), m_audio(audio)
{
    auto make = [](const Ref<ParticleSystem>& prefab, Transform& parent) {
        auto* particles = TransformUtils::Instantiate(prefab.Get(), &parent);
        if (particles)
            particles->SetEmitting(false);
        return particles;
    };
    m_moveParticles = make(surfaceEffect.moveParticles, moveEffects);
    m_stickyParticles = make(surfaceEffect.stickyParticles, moveEffects);
    m_hoverParticles = make(surfaceEffect.hoverParticles, hoverEffects);
}

void SurfaceEffectInstance::SetMovingOnSurface(bool isMoving)
{
    if (std::exchange(m_isMovingOnSurface, isMoving) == isMoving)
        return;
    if (m_moveParticles)
        m_moveParticles->SetEmitting(isMoving);
    m_stickyDisableTimer = isMoving ? 0 : MaxStickyDuration;
    if (m_stickyParticles && isMoving) {
        m_stickyParticles->rate = m_surfaceEffect->stickyParticles->rate;
        m_stickyParticles->SetEmitting(true);
    }
    const Sound* sound = m_surfaceEffect->moveSound;
    if (!m_audio || !sound || !sound->clip)
        return;
    m_audio->Stop();
    if (!isMoving)
        return;
    m_audio->clip = sound->clip;
    m_audio->loops = true;
    m_audio->Play();
    m_audio->SetTimeSamples(Random::Range(0, sound->clip->LengthInSamples()));
}

void SurfaceEffectInstance::SetHeightAboveGround(float height)
{
    m_heightAboveGround = height;
    if (m_hoverParticles)
        m_hoverParticles->SetEmitting(IsHovering());
}

void SurfaceEffectInstance::UpdateEffects(float deltaTime)
{
    if (m_stickyDisableTimer <= 0)
        return;
    m_stickyDisableTimer -= deltaTime;
    if (!m_stickyParticles)
        return;
    m_stickyParticles->SetEmitting(m_stickyDisableTimer > 0);
    m_stickyParticles->rate =
        m_surfaceEffect->stickyParticles->rate * std::max(0.0f, m_stickyDisableTimer) / MaxStickyDuration;
}

void SurfaceEffectInstance::Deactivate()
{
    SetMovingOnSurface(false);
    m_heightAboveGround = 0;
    if (m_hoverParticles)
        m_hoverParticles->SetEmitting(false);
}

void SurfaceEffectInstance::Clear()
{
    Deactivate();
    m_stickyDisableTimer = 0;
    for (ParticleSystem* particles : {m_moveParticles.Get(), m_stickyParticles.Get(), m_hoverParticles.Get()})
        if (particles) {
            particles->SetEmitting(false);
            particles->Clear();
        }
}

void ActorEffects::OnCreated()
{
    m_actor = GetComponent<Actor>();
    m_moveEffectsTransform = &TransformUtils::CreateChild("ActorEffects-Move", &GetTransform());
    m_hoverEffectsTransform = &TransformUtils::CreateChild("ActorEffects-Hover", &GetTransform());
    if (moveTrail) {
        Transform* node = moveTrailNode ? moveTrailNode.Get() : m_moveEffectsTransform.Get();
        m_moveTrailInstance = TransformUtils::Instantiate(moveTrail.Get(), node);
        m_moveTrailInstance->GetTransform().SetPosition(moveTrailOffset);
        m_moveTrailInstance->GetObject().SetActive(false);
    }
    if (blobShadow)
        m_blobShadowInstance =
            TransformUtils::Instantiate(blobShadow.Get(), &TransformUtils::CreateChild("BlobShadow", &GetTransform()));
    if (audioSourceSettings)
        m_audio = &audioSourceSettings->CreateSource(m_moveEffectsTransform->GetObject());
    if (surfaceEffectSet)
        for (const SurfaceEffect& effect : surfaceEffectSet->list)
            m_surfaceEffectInstances.push_back(std::make_unique<SurfaceEffectInstance>(
                effect, m_audio, *m_moveEffectsTransform, *m_hoverEffectsTransform));
    m_burnEffectsInstance = TransformUtils::Instantiate(burnEffectsPrefab.Get(), &GetTransform());
}

void ActorEffects::OnEnabled()
{
    m_wasOnGround = false;
    m_lastSurfaceEffect = nullptr;
    m_lastJumpTime = 0;
    m_lastLandTime = 0;
    m_lastKnockTime = 0;
    SetBurnAmount(0);
    if (groundCameraShake)
        groundCameraShake->SetEnabled(false);
    ModelMesh* mesh = m_actor->model ? m_actor->model->Mesh() : nullptr;
    if (mesh && mesh->AnimEventHandler())
        Listen(mesh->AnimEventHandler()->Footstepped, &ActorEffects::OnFootstep);
    Listen(SoundManager::StopSFX, &ActorEffects::OnStopSFX);
    Listen(WorldEvents::PreOriginChanged, &ActorEffects::OnLocationPreOriginChanged);
}

void ActorEffects::OnDisabled()
{
    if (m_lastSurfaceEffect)
        m_lastSurfaceEffect->Deactivate();
    m_lastSurfaceEffect = nullptr;
}

void ActorEffects::OnStopSFX()
{
    if (m_audio)
        m_audio->StopAll();
}

void ActorEffects::OnLocationPreOriginChanged()
{
    for (auto& instance : m_surfaceEffectInstances)
        instance->Clear();
    m_lastSurfaceEffect = nullptr;
}

void ActorEffects::PlaySound(const Sound* sound, float volume)
{
    if (m_audio && sound && sound->clip)
        m_audio->PlayOneShot(sound->clip, volume);
}

// Never the same twice running.
void ActorEffects::PlayOneOf(const std::vector<Ref<Sound>>& sounds, float volume)
{
    if (sounds.empty())
        return;
    auto which = size_t(Random::Range(0, int(sounds.size())));
    if (sounds[which] == m_lastStep)
        which = (which + 1) % sounds.size();
    m_lastStep = sounds[which];
    PlaySound(m_lastStep, volume);
}

void ActorEffects::Jump()
{
    if (m_lastSurfaceEffect)
        PlaySound(m_lastSurfaceEffect->SurfaceConfig().jumpSound, 1);
    PlayEffect(&SurfaceEffect::jumpEffect, m_actor->LastGroundContactNormal());
    // Leaving the ground a moment later is the same jump.
    m_lastJumpTime = Time::Now();
}

void ActorEffects::SetBurnAmount(float burnPercent)
{
    if (m_burnEffectsInstance)
        m_burnEffectsInstance->SetBurnAmount(burnPercent);
}

void ActorEffects::PlayEffect(Ref<Object> SurfaceEffect::*effect, Vec2 normal)
{
    if (m_lastSurfaceEffect)
        Pool::Spawn((m_lastSurfaceEffect->SurfaceConfig().*effect).Get(), Vec3(m_actor->LastGroundContactPosition()),
                    GeometryUtils::QuaternionFromUp(normal));
}

SurfaceEffectInstance* ActorEffects::FindSurface(const PhysicsMaterial2D* material) const
{
    auto found = std::find_if(m_surfaceEffectInstances.begin(), m_surfaceEffectInstances.end(),
                              [&](auto& one) { return one->SurfaceConfig().material.Get() == material; });
    return found == m_surfaceEffectInstances.end() ? nullptr : found->get();
}

void ActorEffects::CalculateSurfaceEffect()
{
    const PhysicsMaterial2D* material =
        m_lastSurfaceEffect ? m_lastSurfaceEffect->SurfaceConfig().material.Get() : nullptr;
    if (m_actor->OnGround())
        material = m_actor->LastGroundContactMaterial();
    else if (const Collider2D* below = m_actor->LastGroundRaycastResult().collider)
        material = below->material;
    SurfaceEffectInstance* found = FindSurface(material);
    if (m_lastSurfaceEffect && m_lastSurfaceEffect != found)
        m_lastSurfaceEffect->Deactivate();
    m_lastSurfaceEffect = found;
}

void ActorEffects::OnLateFrame()
{
    UpdateBlobShadow();
    CalculateSurfaceEffect();
    bool isOnGround = m_actor->OnGround();
    if (m_lastSurfaceEffect) {
        if (isOnGround)
            UpdateOnGround();
        else
            UpdateInAir();
        const RayHit2D& below = m_actor->LastGroundRaycastResult();
        // Swimming above the ground of the sea doesn't stir it up.
        m_lastSurfaceEffect->SetHeightAboveGround(m_actor->InWater() ? Infinity : m_actor->HeightAboveGround());
        m_hoverEffectsTransform->SetWorldPose(Vec3(below.point), GeometryUtils::QuaternionFromUp(below.normal));
    }
    m_wasOnGround = isOnGround;
    for (auto& instance : m_surfaceEffectInstances)
        instance->UpdateEffects(Time::Delta());
    if (groundCameraShake)
        groundCameraShake->SetEnabled(isOnGround);
    UpdateMoveTrail(isOnGround);
}

void ActorEffects::UpdateBlobShadow()
{
    if (!m_blobShadowInstance)
        return;
    const RayHit2D& below = m_actor->LastGroundRaycastResult();
    Transform& pivot = *m_blobShadowInstance->GetTransform().Parent();
    pivot.SetWorldPose({below.point.x, below.point.y, GetTransform().WorldPosition().z},
                       GeometryUtils::QuaternionFromUp(below.normal));
    float height = std::max(0.0f, m_actor->HeightAboveGround());
    m_blobShadowInstance->color.a = std::max(0.0f, 1 - height / MaxBlobShadowDistance);
}

void ActorEffects::UpdateOnGround()
{
    Vec2 normal = m_actor->LastGroundContactNormal();
    Vec3 foot = GetTransform().WorldPosition() - Vec3(normal * m_actor->MinHeightAboveGround());
    m_moveEffectsTransform->SetWorldPose(foot, GeometryUtils::QuaternionFromUp(normal));
    m_lastSurfaceEffect->SetMovingOnSurface(true);
    if (m_audio)
        m_audio->pitch = MoveSoundPitches.GetValue(MoveSoundSpeeds.GetNormalisedValue(m_actor->Velocity().Length()));

    float speed = m_actor->LastGroundContactNormalSpeed();
    if (m_wasOnGround || Time::Now() - m_lastLandTime <= MinTimeBetweenLands || speed < LandSoundMinContactNormalSpeed)
        return;
    PlayLandSound(m_lastSurfaceEffect->SurfaceConfig(), speed);
    m_lastLandTime = Time::Now();
}

void ActorEffects::PlayLandSound(const SurfaceEffect& surface, float speed)
{
    float volume = (speed - LandSoundMinContactNormalSpeed) / LandSoundLoudestContactNormalSpeed;
    PlayOneOf(surface.landSounds, Clamp(volume, LandSoundQuietestVolume, 1.0f));
}

void ActorEffects::Knock(const PhysicsMaterial2D* material, Vec2 position, Vec2 normal, float speed)
{
    bool isRoof = normal.y <= 0;
    const SurfaceEffectInstance* surface = FindSurface(material);
    // A body that comes down out of the air lands instead, see UpdateOnGround.
    if (!surface || (!isRoof && !m_wasOnGround) || Time::Now() - m_lastKnockTime <= MinTimeBetweenLands ||
        speed < (isRoof ? LandSoundMinContactNormalSpeed : StepMinContactNormalSpeed))
        return;
    PlayLandSound(surface->SurfaceConfig(), speed);
    // In front of a roof, which hangs down before the hero and would hide it.
    Pool::Spawn(surface->SurfaceConfig().jumpEffect.Get(), {position.x, position.y, isRoof ? -3.0f : 0},
                GeometryUtils::QuaternionFromUp(normal));
    m_lastKnockTime = Time::Now();
}

void ActorEffects::UpdateInAir()
{
    Vec3 foot = GetTransform().WorldPosition() - GetTransform().WorldUp() * m_actor->MinHeightAboveGround();
    m_moveEffectsTransform->SetWorldPose(foot, GetTransform().WorldRotation());
    m_lastSurfaceEffect->SetMovingOnSurface(false);
    if (!m_wasOnGround || Time::Now() - m_lastJumpTime <= MinTimeBetweenJumps)
        return;
    Jump();
}

void ActorEffects::UpdateMoveTrail(bool isOnGround)
{
    if (!m_moveTrailInstance)
        return;
    Object& trail = m_moveTrailInstance->GetObject();
    if (isOnGround) {
        bool wasShrinking = m_trailDisableTimer < MoveTrailHideDuration;
        if (!trail.IsActive() || wasShrinking) {
            m_moveTrailInstance->SetStartWidth(moveTrail->startWidth);
            if (trail.IsActive())
                m_moveTrailInstance->Clear();
            trail.SetActive(true);
        }
        m_trailDisableTimer = MoveTrailHideDuration;
    } else if (m_trailDisableTimer > 0) {
        m_trailDisableTimer -= Time::Delta();
        if (m_trailDisableTimer <= 0)
            trail.SetActive(false);
        else
            m_moveTrailInstance->SetStartWidth(m_trailDisableTimer / MoveTrailHideDuration * moveTrail->startWidth);
    }
}

void ActorEffects::OnFootstep(FootstepType footstepType)
{
    if (!m_lastSurfaceEffect || !m_actor->OnGround())
        return;
    for (const FootstepSoundConfig& config : m_lastSurfaceEffect->SurfaceConfig().footstepSounds)
        if (int(config.footstepType) & int(footstepType)) {
            PlayOneOf(config.sounds, footstepVolume);
            return;
        }
}

} // namespace vantrel
