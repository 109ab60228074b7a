// Small things of the world that answer once when somebody runs through them. Goals, stunts and the commentator count
// them by their category.
#pragma once

#include "core/Common.h"
#include "engine/physics/Contact2D.h"
#include "engine/system/Range.h"
#include "presentation/audio/SoundKinds.h"

namespace engine {
class AnimationClip;
class ClipPlayer;
class ParticleSystem;
} // namespace engine

namespace vantrel {

class ModelLookNode;
class Player;

// Set off by any player's body; answers in the next step.
class EffectTrigger : public Component, public TriggerReceiver {
    COMPONENT(EffectTrigger, Component)
public:
    std::string effectCategory = "snowman_hat";
    Ref<Object> effectPrefab;
    // Once triggered, its colliders and the objects right below it are switched off.
    bool disableOnTrigger = false;

    // Always with the hero of this computer, also when another body has set it off.
    static inline StaticEvent<Player&, EffectTrigger&> OnPlayerTriggerEffect;

    bool IsTriggered() const { return m_triggered; }
    void OnTriggerEnter(Collider2D& other) override;

protected:
    virtual void OnTriggered();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    std::vector<Ref<Collider2D>> m_colliders;
    bool m_triggered = false;
    bool m_handled = false;
};

// Sleeps until somebody comes, then turns its head after him.
class OwlTrigger : public EffectTrigger {
    COMPONENT(OwlTrigger, EffectTrigger)
public:
    Needed<ClipPlayer> anim;
    Needed<AnimationClip> sleepAnimClip;
    Needed<AnimationClip> wakeAnimClip;
    float wakeAnimSpeed = 2;
    Ref<ModelLookNode> modelLookNode;
    Ref<Transform> headNode;

protected:
    void OnTriggered() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    void SetLookAt(bool enabled);
};

// Spins the way he went: the faster he was, the faster it spins.
class SpinEffectTrigger : public EffectTrigger {
    COMPONENT(SpinEffectTrigger, EffectTrigger)
public:
    // Degrees a second.
    FloatRange rotationSpeedRange{90, 1080};
    // The hero's speeds that belong to them.
    FloatRange playerTriggerSpeedRange{10, 50};

protected:
    void OnTriggered() override;
    void OnLateFrame() override;

private:
    Vec3 m_rotationVelocity;
};

// Set off at once by whatever comes first, creatures too, but not by what chases the hero.
class MultiEffectTrigger : public Component, public TriggerReceiver {
    COMPONENT(MultiEffectTrigger, Component)
public:
    struct TriggerSpawnData {
        RECORD(TriggerSpawnData)
        Needed<Object> spawnPrefab;
        // Without one it appears at the trigger itself.
        Ref<Transform> spawnTransform;
    };

    std::string category;
    std::vector<TriggerSpawnData> spawnOnTrigger;
    // Seen only afterwards.
    std::vector<Ref<Object>> enableOnTrigger;
    // Seen only before.
    std::vector<Ref<Object>> disableOnTrigger;
    bool disableEmissionOnTrigger = false;
    Ref<Object> findParticleSystemsRoot;

    static inline StaticEvent<Player&, MultiEffectTrigger&> PlayerTriggeredMultiEffect;

    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnEnabled() override;
    void OnStarted() override;

private:
    void ShowTriggered(bool isTriggered);

    bool m_isTriggered = false;
    std::vector<Ref<ParticleSystem>> m_particleSystems;
};

// Brought down by the hero, but only in a body of one of these categories.
class DestroyTrigger : public Component, public TriggerReceiver {
    COMPONENT(DestroyTrigger, Component)
public:
    std::string category = "tower";
    std::vector<std::string> allowedPlayerCategories;
    Ref<Object> destroyEffectPrefab;
    // What is seen of it.
    Needed<Transform> target;

    static inline StaticEvent<Player&, DestroyTrigger&> Triggered;

    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    bool m_triggered = false;
    bool m_handled = false;
};

// The hero calls out as he comes through here; `voEvent` says why.
class VOTrigger : public Component, public TriggerReceiver {
    COMPONENT(VOTrigger, Component)
public:
    VOEvent voEvent{};
    bool excludePlayer = true;

    void OnTriggerEnter(Collider2D& other) override;
};

} // namespace vantrel
