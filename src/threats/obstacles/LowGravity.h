// A while in which hardly anything weighs anything.
#pragma once

#include "core/Singleton.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"

namespace engine {
class Material;
class ParticleSystem;
class Renderer;
} // namespace engine

namespace vantrel {

class DisorientAcceleration;
class FXCameraShake;
class MultiEffectTrigger;
class Player;
class Sound;

// One in a world where triggers of its kind stand.
class LowGravity : public Singleton<LowGravity> {
    COMPONENT(LowGravity, Singleton<LowGravity>)
public:
    std::string multiEffectTriggerCategory = "gravitron";
    // Seconds, counted anew with each trigger.
    float duration = 12;
    // The world pulls no stronger than this meanwhile.
    float gravity = -20;
    Ref<Sound> soundOnEnable;
    Ref<Sound> soundBeforeDisable;
    float soundBeforeDisableTime = 11;
    // Stays with the viewer, and is only there while it lasts.
    Ref<Transform> effectsNode;
    // The shaking and the pushes fade as the end comes near.
    Ref<FXCameraShake> cameraShake;
    Ease cameraShakeEaseFunc = Ease::QuartIn;
    Ref<DisorientAcceleration> disorientAccel;
    Ease disorientAccelEaseFunc = Ease::QuartIn;
    // Loose things float, and fall again a moment before the hero does.
    Ref<ParticleSystem> particleSystem;
    float particleGravityBeforeDisable = -30;
    float particleGravityBeforeDisableTime = 10;

    static inline StaticEvent<> Activated;
    static inline StaticEvent<> Deactivated;

    bool IsActive() const { return m_isActive; }
    float TimeRemaining() const { return duration - Age(); }
    const std::string& AudioDuckGroupName() const { return Name(); }
    void Activate();
    void Deactivate();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { Deactivate(); }

private:
    void OnPlayerTriggerMultiEffect(Player& player, MultiEffectTrigger& multiEffectTrigger);
    void OnLocationOriginChanged(Vec3 offset);
    void ModifyGravity(float& val);
    float Age() const;
    void LetParticlesFall();

    float m_originalCameraShakeMagnitude = 0;
    bool m_isActive = false;
    double m_activateTime = 0;
    bool m_hasPlayedDisableSound = false;
};

// Spins while it lasts, and comes to rest in its last second.
class LowGravityRotator : public Component {
    COMPONENT(LowGravityRotator, Component)
public:
    // Degrees a second, about its own upright axis.
    float rotationSpeed = -55;
    Ease easeOutFunc = Ease::BackOut;
    float easeOutDuration = 1;
    // Meanwhile the texture of this one is stretched.
    Ref<Renderer> stretchMaterialRenderer;
    Vec2 stretchMaterialTargetTiling{1, 15};

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    void SetTiling(Vec2 tiling);
    void EaseOut();

    float m_easeOutTimer = 0;
    float m_easeOutStartRotation = 0;
    Ref<Material> m_stretchMaterial;
    Vec2 m_stretchMaterialBaseScale;
};

} // namespace vantrel
