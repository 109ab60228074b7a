// What the ground under an actor looks and sounds like: spray, tracks, the hiss of the board, steps and landings, and
// the shadow that tells how high he is.
#pragma once

#include "engine/system/Range.h"
#include "presentation/audio/SoundKinds.h"
#include "presentation/effects/FXTrail.h"
#include "presentation/models/AnimatorEventHandler.h"

namespace engine {
class PhysicsMaterial2D;
class SpriteRenderer;
} // namespace engine

namespace vantrel {

class Actor;
class FXBurnEffects;
class FXCameraShake;

struct SurfaceEffect {
    RECORD(SurfaceEffect)

    struct FootstepSoundConfig {
        RECORD(FootstepSoundConfig)
        FootstepType footstepType = FootstepType::Any;
        std::vector<Ref<Sound>> sounds;
    };

    // Empty for ground without a material.
    Ref<PhysicsMaterial2D> material;
    Ref<ParticleSystem> moveParticles;
    // These thin out after the actor has left the surface.
    Ref<ParticleSystem> stickyParticles;
    Ref<ParticleSystem> hoverParticles;
    Ref<Sound> moveSound;
    Ref<Sound> jumpSound;
    std::vector<Ref<Sound>> landSounds;
    std::vector<FootstepSoundConfig> footstepSounds;
    // Where the actor pushes off, and where it knocks against the surface.
    Ref<Object> jumpEffect;
    // Where the actor falls, and where it lands well.
    Ref<Object> impactEffect;
    Ref<Object> landingEffect;
};

// Shared by many actors. The first that fits counts.
class SurfaceEffectSet : public Component {
    COMPONENT(SurfaceEffectSet, Component)
public:
    std::vector<SurfaceEffect> list;
};

// One surface as one actor has it.
class SurfaceEffectInstance {
public:
    static constexpr float MaxStickyDuration = 2;
    static constexpr float MaxHoverDistance = 7;

    SurfaceEffectInstance(const SurfaceEffect& surfaceEffect, AudioSource* audio, Transform& moveEffects,
                          Transform& hoverEffects);

    const SurfaceEffect& SurfaceConfig() const { return *m_surfaceEffect; }
    void SetMovingOnSurface(bool isMoving);
    void SetHeightAboveGround(float height);
    bool IsHovering() const { return m_heightAboveGround <= MaxHoverDistance; }
    void UpdateEffects(float deltaTime);
    void Deactivate();
    // Takes away what flies already, too.
    void Clear();

private:
    const SurfaceEffect* m_surfaceEffect;
    Ref<AudioSource> m_audio;
    Ref<ParticleSystem> m_moveParticles, m_stickyParticles, m_hoverParticles;
    bool m_isMovingOnSurface = false;
    float m_heightAboveGround = 0;
    float m_stickyDisableTimer = 0;
};

class ActorEffects : public Component {
    COMPONENT(ActorEffects, Component)
public:
    static constexpr int FrameOrder = 40;
    static constexpr float MinTimeBetweenJumps = 0.5f;
    static constexpr float MinTimeBetweenLands = 0.5f;
    static constexpr float MaxBlobShadowDistance = 20;
    static constexpr float LandSoundMinContactNormalSpeed = 3;
    static constexpr float LandSoundLoudestContactNormalSpeed = 40;
    static constexpr float LandSoundQuietestVolume = 0.4f;
    // From this speed into the ground on, a body runs against a step. Rolling over bends is slower.
    static constexpr float StepMinContactNormalSpeed = 15;
    static constexpr float MoveTrailHideDuration = 0.25f;
    // What slides sounds higher, the faster it is.
    static constexpr FloatRange MoveSoundSpeeds{20, 65};
    static constexpr FloatRange MoveSoundPitches{0.8f, 1.3f};

    Ref<SurfaceEffectSet> surfaceEffectSet;
    Ref<FXTrail> moveTrail;
    Ref<Transform> moveTrailNode;
    Vec3 moveTrailOffset;
    Ref<SpriteRenderer> blobShadow;
    Ref<AudioSourceSettings> audioSourceSettings;
    // Shakes the view while the actor is on the ground. For heavy ones.
    Ref<FXCameraShake> groundCameraShake;
    Ref<FXBurnEffects> burnEffectsPrefab;
    float footstepVolume = 1;

    bool IsHovering() const { return m_lastSurfaceEffect && m_lastSurfaceEffect->IsHovering(); }
    // The sound of leaving the ground.
    void Jump();
    // 1 has just caught fire, 0 doesn't burn.
    void SetBurnAmount(float burnPercent);
    void PlayImpactEffect(Vec2 normal) { PlayEffect(&SurfaceEffect::impactEffect, normal); }
    void PlayLandingEffect(Vec2 normal) { PlayEffect(&SurfaceEffect::landingEffect, normal); }
    // Finds out which surface counts now.
    void CalculateSurfaceEffect();
    // Told of all that the actor touches, with the speed into it. Steps and roofs stop it without a landing.
    void Knock(const PhysicsMaterial2D* material, Vec2 position, Vec2 normal, float speed);
    void PlaySound(const Sound* sound, float volume);
    void PlayOneOf(const std::vector<Ref<Sound>>& sounds, float volume);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    SurfaceEffectInstance* FindSurface(const PhysicsMaterial2D* material) const;
    void PlayEffect(Ref<Object> SurfaceEffect::*effect, Vec2 normal);
    void PlayLandSound(const SurfaceEffect& surface, float speed);
    void UpdateBlobShadow();
    void UpdateOnGround();
    void UpdateInAir();
    void UpdateMoveTrail(bool isOnGround);
    void OnFootstep(FootstepType footstepType);
    void OnStopSFX();
    void OnLocationPreOriginChanged();

    Ref<Actor> m_actor;
    Ref<Transform> m_moveEffectsTransform, m_hoverEffectsTransform;
    Ref<FXTrail> m_moveTrailInstance;
    Ref<SpriteRenderer> m_blobShadowInstance;
    Ref<FXBurnEffects> m_burnEffectsInstance;
    Ref<AudioSource> m_audio;
    std::vector<std::unique_ptr<SurfaceEffectInstance>> m_surfaceEffectInstances;
    SurfaceEffectInstance* m_lastSurfaceEffect = nullptr;
    double m_lastJumpTime = 0;
    double m_lastLandTime = 0;
    double m_lastKnockTime = 0;
    Ref<Sound> m_lastStep;
    float m_trailDisableTimer = 0;
    bool m_wasOnGround = false;
};

} // namespace vantrel
