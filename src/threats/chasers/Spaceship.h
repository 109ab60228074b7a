// A saucer over the slope. What its beam catches floats up, shrinks and is swallowed; the hero it keeps.
#pragma once

#include "engine/object/Transform.h"
#include "engine/physics/Contact2D.h"
#include "threats/LiftedProp.h"
#include "threats/WallThreat.h"

namespace engine {
class ClipPlayer;
class Collider2D;
class ParticleSystem;
} // namespace engine

namespace vantrel {

class Player;
class Sound;
class Spaceship;

// Up the beam, smaller and smaller.
class SpaceshipDebris : public LiftedProp {
public:
    SpaceshipDebris(ThreatDestroyable& destroyable, const Spaceship& spaceship);

    // The hero, or null when it is a prop.
    Player* PlayerRef() const { return m_player; }
    // False when it is over. A prop has its own size again by then; the hero stays small, in the saucer.
    bool Run(Spaceship& spaceship);

private:
    Ref<Player> m_player;
    Vec3 m_originalScale;
    Vec3 m_finalScale;
    float m_liftVerticalOffset;
    float m_liftVerticalSpeed;
    // Degrees a second.
    Vec3 m_liftSelfAngularVelocity;
};

// What breaks when the saucer touches it.
class SpaceshipDestroyable : public Component {
    COMPONENT(SpaceshipDestroyable, Component)
public:
    Needed<Object> root;
    Ref<Object> effect;

    void Destroy();
};

class Spaceship : public WallThreat, public TriggerReceiver {
    COMPONENT(Spaceship, WallThreat)
public:
    static Ref<Spaceship> Instance() { return *s_instance; }

    // Its place is where the beam meets the ground.
    Needed<Transform> beam;
    float beamHeight = 10;
    Ref<Transform> saucer;
    // A hero above the saucer is pushed on, less and less over this width ahead of its middle.
    float aboveSaucerPushAcceleration = 50;
    float aboveSaucerPushRegionWidth = 0.5f;
    Ref<ClipPlayer> saucerRotateAnim;
    FloatRange saucerRotateAnimSpeed{1, 3};
    // Metres.
    float saucerRotateAnimMaxDistance = 20000;
    // Breaks what it touches, once the run has begun.
    Ref<Collider2D> collision;
    // Anybody in the beam is lost. For that it reaches this far ahead, below its foot and above its top.
    FloatRange destroyDistance{-1, 1};
    float destroyHeightBelowTolerance = 2;
    float destroyHeightAboveTolerance = 2;

    // Seconds.
    FloatRange liftDuration{0.8f, 1};
    float liftVerticalAlignmentFilter = 5;
    Vector3Range liftSelfAngularVelocityRange{{30, 30, 0}, {90, 90, 30}};
    FloatRange scaleTarget{0.1f, 0.15f};
    Ease scaleEaseType = Ease::QuadIn;
    Ref<ParticleSystem> consumeParticles;
    Ref<Sound> consumePlayerSound;
    std::vector<Ref<ParticleSystem>> groundParticles;

    // What menus look at swings up and down.
    Ease cameraEaseType = Ease::QuadInOut;
    float cameraEaseDuration = 10;
    Vector3Range cameraOffsetRange{{0, 0, 0}, {0, 10, 0}};

    Vec3 GroundPosition() const { return beam->WorldPosition(); }
    Vec3 SaucerPosition() const { return (saucer ? *saucer : GetTransform()).WorldPosition(); }
    float BeamHeight() const { return beamHeight; }
    bool Contains(Vec3 position) const override;
    Vec3 GetCameraTarget() const override;
    void OnTriggerEnter(Collider2D& other) override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLiftDestroyable(ThreatDestroyable& prop) override;
    void OnUpdate() override;
    void OnFixedUpdate() override;

private:
    friend class SpaceshipDebris;

    void OnDebrisConsumed(const SpaceshipDebris& debris);
    void OnPlayerKilled();
    void LetPlayerPass();
    void UpdateEffects();
    void UpdateCameraSwing();
    void UpdateDebris();

    static inline PerGame<Ref<Spaceship>> s_instance;
    double m_cameraEaseStartTime = 0;
    bool m_cameraEaseReversed = false;
    float m_cameraOffsetPercent = 0;
    std::vector<SpaceshipDebris> m_debrisList;
};

} // namespace vantrel
