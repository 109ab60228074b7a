// Waits until the hero has passed, aims, and shoots something after him that he rides on.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Player_Mounted;

class MountainLauncherTrigger : public Component {
    COMPONENT(MountainLauncherTrigger, Component)
public:
    enum class State { Idle, Aiming = 2, Following, Disabled };

    Needed<Transform> pivot;
    Ref<Object> ignitionEffects;
    Ref<Object> launchEffects;
    // The shot, an object below the launcher.
    Needed<Object> projectile;
    // How far he has to be past it.
    float triggerThresholdDistance = 10;
    // Degrees, from straight ahead.
    float minLaunchAngle = 20;
    float maxLaunchAngle = 70;
    // How fast the shot is, and the hero when he begins to ride on it.
    float launchSpeed = 200;
    float mountRadius = 3;
    float aimTime = 0.75f;
    Needed<Player_Mounted> playerPrefab;
    Ref<Object> fizzleEffectPrefab;

    // Where the hero will be when the shot can reach him.
    Vec3 GetTargetPos() const;
    void Mount();
    void SetState(State state);
    State GetState() const { return m_state; }
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void Aim();
    void Follow();
    void Fizzle();

    Vec3 m_initialProjectilePosition;
    Quat m_initialProjectileRotation;
    float m_startingAngle = 0;
    State m_state = State::Idle;
    float m_stateTimer = 0;
};

} // namespace vantrel
