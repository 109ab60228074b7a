// A car that keeps right behind the hero, and a policeman on it who leaps at him.
#pragma once

#include "core/WorldPoint.h"
#include "engine/object/Transform.h"
#include "threats/Threat.h"

namespace engine {
class Animator;
class Body2D;
} // namespace engine

namespace vantrel {

class Policeman : public Component {
    COMPONENT(Policeman, Component)
public:
    enum class State { OnVehicle, WindUp, AwaitingLaunch, InAir, OnGround };

    // A hero this near to him while he leaps is caught.
    float collisionRadius = 2;
    float gravity = 30;
    // Seconds.
    float launchDelay = 0.5f;
    // Added to the car's velocity.
    Vec3 launchVelocity{10, 8, 0};
    // Where his figure stands, as seen from the hero whom he has caught.
    Vec3 triumphPosition{0.2f, 3.4f, 0};

    bool IsAttachedToVehicle() const { return GetTransform().Parent(); }
    bool IsAttacking() const { return m_state != State::OnVehicle; }
    bool IsLaunched() const { return m_state == State::InAir; }
    bool IsCollisionEnabled() const { return m_state == State::InAir; }
    bool CanAttack() const { return m_state == State::OnVehicle; }
    bool CanLaunch() const { return true; }

    bool Contains(Vec3 position) const;
    void Attack();
    void Launch();
    // Back to his place on the car.
    void Reset(Vec3 localPos, const Quat& localRot, Transform& parent);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnFixedStep() override;

private:
    void SetState(State state);
    void Move();
    void OnLocationOriginChanged(Vec3 offset);

    State m_state = State::OnVehicle;
    Vec3 m_velocity;
    WorldPoint m_lastPosition;
    float m_launchTimer = 0;
    float m_groundHeight = 0;
    Vec2 m_groundNormal{0, 1};
    // How much of the way back to the car is left, from 1 to 0, and where it began, as seen from his place on the car.
    float m_leap = 0;
    Vec3 m_leapFrom;
    Ref<Animator> m_animator;
    // Moves him while he flies. On the car it is switched off.
    Ref<Body2D> m_rigidbody;
};

class Police : public Threat {
    COMPONENT(Police, Threat)
public:
    struct VehicleStage {
        RECORD(VehicleStage)
        Ref<Object> prefab;
        float gravity = 30;
        // Where the policeman stands on it.
        Vec3 standPosition{1.6f, 1.2f, 0};
    };

    Ref<Policeman> policemanPrefab;
    // Only the first one is ever driven.
    std::vector<VehicleStage> vehicles;
    // Nearer than this the policeman winds up; further than that he gives it up.
    float attackPlayerDistance = 6;
    float forgetPlayerDistance = 16;
    // Nearer than this the car brakes, and keeps that distance.
    float slowDistance = 8;
    float stopDistance = 3;
    std::vector<DistanceModifier> distanceModifiers;

    Police() { closeSpeed = 15, farSpeed = 30; }
    bool CanAttack() const { return m_policeman && m_policeman->CanAttack(); }
    bool Contains(Vec3 position) const override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnLocationOriginChanged(Vec3 offset) override;
    void OnStarted() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void UpdateVehicle();
    void ShowVehicle();
    void UpdatePoliceman();
    void ResetPoliceman();

    Ref<Object> m_vehicle;
    Ref<Policeman> m_policeman;
    Ref<Body2D> m_rigidbody;
    Vec3 m_velocity;
    float m_groundHeight = 0;
    Vec2 m_groundNormal{0, 1};
};

} // namespace vantrel
