// Props that answer in one way each to one thing that happens.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/physics/Contact2D.h"
#include "engine/system/Range.h"
#include "presentation/audio/SoundKinds.h"
#include "world/SpawnManager.h"

namespace engine {
class AnimationClip;
class ClipPlayer;
} // namespace engine

namespace vantrel {

class Hazard;
class InteractionTrigger;
class Player;

// Pushes the hero about, now here, now there.
class DisorientAcceleration : public Component {
    COMPONENT(DisorientAcceleration, Component)
public:
    Vector2Range accelRange{{-10, -20}, {20, 20}};
    // Seconds from one push to the next.
    FloatRange period{0.3f, 1};

    float Strength() const { return m_strength; }
    void SetStrength(float strength) { m_strength = strength; }

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void PickNextTarget();

    float m_strength = 1;
    Vec2 m_lerpStartValue;
    Vec2 m_lerpEndValue;
    double m_lerpStartTime = 0;
    double m_lerpEndTime = 0;
};

// Lays a row of things to its right. They stay when it goes.
class TrajectorySpawner : public Component {
    COMPONENT(TrajectorySpawner, Component)
public:
    Needed<SpawnParams> spawnParams;
    SpawnManager::SpawnFlags spawnFlags = SpawnManager::SpawnFlags::None;
    float totalDistance = 10;
    float randomChance = 0.5f;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
};

// Goes off just as it comes into view.
class Erupt : public Component {
    COMPONENT(Erupt, Component)
public:
    Ref<ClipPlayer> eruptAnimation;
    Ref<AnimationClip> eruptAnimationClip;
    Ref<Object> eruptEffect;
    // It goes off this many seconds before the hero's speed brings it into view.
    float eruptLookaheadTime = 0.2f;
    Ref<Sound> soundOnErupt;

    Event<Erupt&> Erupted;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    bool m_hasErupted = false;
};

// One in a world: creatures catch fire that the hero could ride, but passes in the middle of a trick.
class BurnOnBypass : public Component {
    COMPONENT(BurnOnBypass, Component)
public:
    // An empty list stands for all.
    std::vector<std::string> playerCategories;
    std::vector<std::string> interactionCategories;
    Ref<Object> effectPrefab;
    // What goals and remarks call it.
    std::string burnSourceCategory;

    static inline StaticEvent<Player&, InteractionTrigger&, const std::string&> BurnedOnBypass;

protected:
    void OnEnabled() override;

private:
    void OnBypassedMount(Player& player, InteractionTrigger& interaction);
};

// Actors bounce off it; anything else that it meets breaks it.
class BreakOnImpact : public Component, public ContactReceiver {
    COMPONENT(BreakOnImpact, Component)
public:
    Ref<Object> breakEffect;

    void OnContactBegin(const Contact2D& contact) override;
};

class HazardOnHitSpawner : public Component {
    COMPONENT(HazardOnHitSpawner, Component)
public:
    Needed<Hazard> hazard;
    Needed<Object> spawnPrefab;
    float spawnChance = 1;

protected:
    void OnEnabled() override;

private:
    void OnHitHazard(bool wasDamageDone);
};

// Shows how something breaks off, whenever anything comes against it.
class HingeTrigger : public Component, public TriggerReceiver {
    COMPONENT(HingeTrigger, Component)
public:
    Needed<ClipPlayer> breakAnimation;
    Needed<AnimationClip> breakAnimationClip;
    Ref<Object> breakEffect;
    // Seen only afterwards.
    std::vector<Ref<Object>> linkedObjects;

    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnEnabled() override;

private:
    void ShowLinkedObjects(bool isShown) const;
};

// Goes as soon as the hero has a body of another category.
class RequirePlayerCategory : public Component {
    COMPONENT(RequirePlayerCategory, Component)
public:
    std::string playerCategory = "sleeping";

protected:
    void OnFrame() override;
};

} // namespace vantrel
