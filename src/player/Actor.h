// Moves a body of the game's world: the hero in each of his states, what he rides, what flies and swims and rolls.
//
// Physics only keeps positions and finds contacts. Gravity, the pull to the ground and the limit of speed are applied
// here, once in every fixed step, and what others write to the velocity and the rotation waits for the next step.
#pragma once

#include "core/Common.h"
#include "core/WorldPoint.h"
#include "engine/content/Layers.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Contact2D.h"
#include "engine/physics/Physics2D.h"
#include "player/ModifiableValue.h"
#include "presentation/models/ModelMesh.h"

namespace engine {
class Body2D;
class Collider2D;
class PhysicsMaterial2D;
} // namespace engine

namespace vantrel {

enum class VOEvent;
class ActorEffects;
class CollisionHandler;
class FXWaterEffects;
class ModelRenderer;
class VOSource;

class Actor : public Component, public ContactReceiver, public TriggerReceiver {
    COMPONENT(Actor, Component)
public:
    static constexpr int MaxCollisionSweepResultCount = 4;
    static constexpr float MaxGroundRaycastDistance = 1000;

    struct BasePhysics {
        RECORD(BasePhysics)
        // Layers whose collision handlers are asked before the body touches them. Empty: none.
        LayerMask sweepTestLayerMask;
        LayerMask groundRaycastLayerMask;
        Vec2 initialVelocity;
        ModifiableFloat maxSpeed = 100;
        ModifiableFloat gravityScale = 1;
        float suction = 0;
        float ceilingContactTimeThreshold = 0.1f;
        float waterContactTimeThreshold = 0.1f;
        bool collideWithRails = false;
        std::vector<std::string> breakOnTouchCategories;
        float breakOnTouchNormalAngleThreshold = 0;
        std::vector<std::string> destroyOnBreakCategories;
    };
    struct BurnSettings {
        RECORD(BurnSettings)
        ModifiableBool immuneToBurn = false;
        float multiplyVelocityOnBurn = 0.9f;
        Vec2 launchVelocity{30, 30};
        float extraMaxSpeed = 15;
        float burnDuration = 1;
    };
    struct ActorVOSettings {
        RECORD(ActorVOSettings)
        bool enableInitialVO = false;
        float initialVODelay = 0;
        bool enableChatterVO = true;
        float minTimeBetweenChatterVO = 3;
        float maxTimeBetweenChatterVO = 10;
    };
    struct ModelEventSettings {
        RECORD(ModelEventSettings)
        std::vector<ModelMesh::ModelEvent> jumpEvents;
    };

    // One for each actor, written anew for every contact. To keep it, copy it.
    struct ContactInfo {
        Ref<Collider2D> collider;
        Ref<CollisionHandler> collisionHandler;
        Vec2 position;
        // Out of the other one, towards the actor.
        Vec2 normal;
        // Positive when moving into the surface.
        float normalSpeed = 0;
        Vec2 relativeVelocity;
        bool isGroundContact = false;
        bool isCeilingContact = false;
    };

    // Seconds for which the last ground still counts.
    float GroundContactTimeThreshold = 0.15f;
    BasePhysics basePhysics;
    Ref<ModelRenderer> model;
    ModelEventSettings modelEventSettings;
    std::vector<Ref<PhysicsMaterial2D>> grindAnimationMaterials;
    BurnSettings burnSettings;
    Ref<FXWaterEffects> waterEffectsPrefab;
    ActorVOSettings voSettings;

    Event<const ContactInfo&> Collided;
    // A handler has refused the contact.
    Event<const ContactInfo&> AbortedCollision;
    Event<> Burned;
    // There is no ground below the body, nor above it. Raised in every frame until there is.
    Event<> GroundMissing;
    static inline StaticEvent<Actor&> ActorJumped;
    static inline StaticEvent<Actor&> ActorEnabled;
    static inline StaticEvent<Actor&> ActorDisabled;
    // In the order in which they were enabled. It changes when they come and go: take a copy before calling them.
    static const std::vector<Actor*>& AllActors();

    // With what was written since the last step.
    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    // 0 for a body that stands on the ground. Velocity() never is, as gravity pulls at it in every step.
    float SettledSpeed() const { return m_life.settledVelocity.Length(); }
    // Degrees, any number of turns.
    float Rotation() const;
    void SetRotation(float degrees);
    Vec2 Right() const { return GetTransform().WorldRight().XY(); }
    Vec2 Up() const { return GetTransform().WorldUp().XY(); }

    bool OnGround() const;
    // Whether it will still count as on the ground in its next step. For presses, which come before that.
    bool OnGroundNextStep() const;
    bool OnGroundRightNow() const;
    bool OnCeiling() const;
    bool InWater() const;
    bool IsBurning() const { return m_life.burnTimer > 0 && !burnSettings.immuneToBurn; }
    bool IsOffScreen() const { return m_life.isOffScreen; }
    // The jump and lift control, by the player or by an animal's own mind.
    virtual float LiftInput() const { return m_life.liftInput; }
    virtual void SetLiftInput(float liftInput) { m_life.liftInput = liftInput; }
    float CurrentDrag() const;
    void SetCurrentDrag(float drag);
    float CurrentGroundSuction() const { return m_life.currentGroundSuction; }
    void SetCurrentGroundSuction(float suction) { m_life.currentGroundSuction = suction; }

    Vec2 LastGroundContactPosition() const { return m_life.lastGround.position.XY(); }
    Vec2 LastGroundContactNormal() const { return m_life.lastGround.normal; }
    float LastGroundContactNormalSpeed() const { return m_life.lastGround.normalSpeed; }
    Collider2D* LastGroundContactCollider() const { return m_life.lastGround.collider; }
    PhysicsMaterial2D* LastGroundContactMaterial() const { return m_life.lastGround.material; }
    CollisionHandler* LastGroundContactCollisionHandler() const;
    // What the last look straight down has met; without a collider nothing.
    RayHit2D LastGroundRaycastResult() const;
    float HeightAboveGround() const { return m_life.lastHeightAboveGround; }
    // From the actor's place down to the bottom of its collider. Templates answer too.
    float MinHeightAboveGround() const;

    // A water body tells this in every step in which it touches the actor.
    void TouchWater(Vec2 position, Vec2 normal, float depth, float submergeSpeed);
    Vec2 LastWaterNormal() const { return m_life.lastWater.normal; }
    float LastWaterDepth() const { return m_life.lastWater.depth; }
    float HeightAboveWater() const { return -m_life.lastWater.depth; }
    float SubmergeSpeed() const { return m_life.lastWater.submergeSpeed; }

    ActorEffects* Effects() const;
    VOSource* VO() const;
    void SendVOEvent(VOEvent ev, VOSource* target = nullptr);
    Body2D& GetRigidbody() const { return *m_rigidbody; }
    Collider2D* GetCollider() const { return m_collider; }

    // The body counts as off the ground at once.
    void ApplyJumpImpulse(Vec2 impulse);
    void IgnoreCollision(Collider2D* other, bool ignore);
    void Burn() { OnBurn(); }
    // For a body that has just taken another's place: in the middle of a step, physics moves it, and lets it meet
    // things, before it has taken its own first one.
    void BeginWith(Vec2 velocity);
    // A whole step right now, for a body that has just taken another's place.
    void ForceInitialStep() { TakeStep(); }
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFixedStep() override { TakeStep(); }
    void OnFrame() override;

    virtual void OnContactHit(ContactInfo& contact);
    virtual void OnContactAbort(ContactInfo& contact);
    virtual void OnEnterWater(Vec2 waterPosition, Vec2 waterNormal);
    virtual void OnBurn();
    // How this kind of body moves, in each step.
    virtual void OnUpdateMovement() {}
    virtual void OnUpdateVisuals() {}

    void SetModelBool(const char* parameter, bool value) const;

    static constexpr double Never = std::numeric_limits<double>::lowest();

    struct GroundContact {
        double time = Never;
        WorldPoint position;
        Vec2 normal{0, 1};
        float normalSpeed = 0;
        // The angle of the normal, from straight up.
        float normalRotation = 0;
        Ref<PhysicsMaterial2D> material;
        Ref<Collider2D> collider;
        Ref<CollisionHandler> collisionHandler;
    };
    struct WaterContact {
        double time = Never;
        Vec2 normal{0, 1};
        // Negative above the surface.
        float depth = std::numeric_limits<float>::lowest();
        float submergeSpeed = 0;
    };

    // A line of ground or rock that lets the body through, until it has left it.
    struct Passing {
        Ref<CollisionHandler> handler;
        double since;
    };
    // What belongs to one life of a pooled body.
    struct Life {
        float liftInput = 0;
        double jumpStartTime = Never;
        Vec2 velocityDelta;
        float rotationDelta = 0;
        // At the end of the last step. New contacts are judged by this speed, as physics has already changed the
        // present one.
        Vec2 lastVelocity;
        // As physics left it, before the next step pulls at it.
        Vec2 settledVelocity;
        float currentGroundSuction = 0;
        GroundContact lastGround;
        WaterContact lastWater;
        double lastCeilingContactTime = Never;
        RayHit2D groundRaycastResult;
        WorldPoint pointBelow;
        Ref<Collider2D> colliderBelow;
        float lastHeightAboveGround = 0;
        bool isOffScreen = false;
        float burnTimer = 0;
        float initialVOTimer = 0;
        float chatterVOTimer = 0;
        std::vector<Passing> passing;
    };
    Life m_life;
    Ref<FXWaterEffects> m_waterEffects;

private:
    void LeaveLines();

    void TakeStep();
    void UpdateBurning();
    void SweepForCollisions();
    void LimitSpeed();
    void LowerMaxSpeed();
    void ModifyMaxSpeedWhenBurning(float& maxSpeed);

    void OnContactBegin(const Contact2D& contact) override;
    void OnContactStay(const Contact2D& contact) override;
    void OnTriggerEnter(Collider2D& other) override;
    void OnTriggerExit(Collider2D& other) override;
    void FillContact(Collider2D& other, const ContactPoint2D& point);
    void RecordContact();

    void UpdateAnimator() const;
    void UpdateHeightAboveGround();
    bool ReturnFromBelow();
    void UpdateVO();

    Ref<Collider2D> m_collider;
    Ref<Body2D> m_rigidbody;
    Ref<ActorEffects> m_effects;
    int m_startingLayer = 0;
    // Measured when the body was created, as it turns later.
    std::optional<float> m_minHeightAboveGround;

    // Whether ModifyMaxSpeedWhenBurning is hooked into the greatest speed.
    bool m_isMaxSpeedRaised = false;
    ContactInfo m_contactInfo;
};

} // namespace vantrel
