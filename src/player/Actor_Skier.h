// A body on skis, a board, a sled or hooves. It follows the slope, jumps, and turns over in the air while the lift is
// held.
#pragma once

#include "player/Actor.h"

namespace vantrel {

class Actor_Skier : public Actor {
    COMPONENT(Actor_Skier, Actor)
public:
    struct GroundPhysics {
        RECORD(GroundPhysics)
        // Enforced at once; 0 is none.
        ModifiableFloat minSpeed = 0;
        ModifiableFloat acceleration = 0;
        float maxSpeedForAcceleration = 100;
        float pushSpeed = 0;
        float maxSpeedForPush = 0;
        float pushDuration = 0.5f;
        // Rates a second, and degrees.
        float rotationFilter = 5;
        float rotationOffset = 5;
        ModifiableFloat suction = 0;
        ModifiableFloat drag = 0;
    };
    struct AirPhysics {
        RECORD(AirPhysics)
        float acceleration = 0;
        float maxSpeedForAcceleration = 50;
        float drag = 0;
        // Brakes the fall of a body that lies flat on its board, so that it glides: without any speed, and at the
        // greatest.
        ModifiableFloat minLateralDrag = 5;
        ModifiableFloat maxLateralDrag = 50;
        float minGroundPaddingLateralDrag = 0;
        float maxGroundPaddingLateralDrag = 0;
        float maxGroundPaddingHeight = 0;
        // Above 0 the body can jump in the air, too. This time runs only in steps in which the lift was just pressed.
        float timeBetweenAirJumps = -1;
        float airRotationFilter = 20;
        // Without input the nose sinks: slowly at full speed, faster without any.
        bool alwaysApplyGravityRotation = false;
        float minGravityRotationSpeed = 30;
        float maxGravityRotationSpeed = 90;
        float minGravityRotation = -90;
        // When the lift has just been pressed, and when it was held for liftInputBlendDuration.
        ModifiableFloat minInputRotationSpeed = 90;
        ModifiableFloat maxInputRotationSpeed = 180;
        float maxInputRotation = 360;
        bool maxInputRotationIsRelativeToVelocity = false;
        // High above the terrain input turns the nose down. Off unless above 0.
        float maxHeightAboveTerrainForInput = -1;
        float minHeightAboveTerrainForInput = -1;
        float minForwardSpeedForGlide = 20;
        float maxLateralSpeedForGlide = 5;
    };
    struct WaterPhysics {
        RECORD(WaterPhysics)
        // Depth at which everything acts in full.
        float radius = 1;
        float acceleration = 10;
        float maxSpeedForAcceleration = 50;
        float brakeDeceleration = 40;
        float suction = 0;
        float drag = 0;
        float minLateralDrag = 0;
        float maxLateralDrag = 100;
        bool allowWaterJump = true;
        float maxHeightAboveWaterForJump = 1;
        float maxDepthBelowWaterForJump = 2;
        float minAngleForWaterJump = -10;
        float minInputRotationSpeed = 0;
        float maxInputRotationSpeed = 90;
        float minInputRotation = -45;
        float maxInputRotation = 45;
        bool inputRotationIsRelativeToVelocity = false;
        float buoyancy = 100;
        float maxBuoyancySpeed = 20;
        // What holds a floating body at the surface.
        float surfaceTension = 0;
        float surfaceTensionDownDrag = 0;
        float surfaceTensionUpDrag = 0;
        float maxSurfaceTensionSpeed = 0;
        float surfaceRotationFilter = 5;
        float surfaceRotationOffset = 5;
        float minSurfaceRotationSubmergeSpeed = -5;
        float maxSurfaceRotationSubmergeSpeed = 10;
        float diveSurfaceBreakAngle = 45;
        float diveSurfaceBreakSpeed = 40;
        // The body bounces off the water like a flat stone.
        float minSpeedToSkim = 100;
        float minAngleToSkim = 10;
        float maxAngleToSkim = 40;
        float skimBounce = 1;
        // How the water turns the body back towards level.
        float correctionRotationOffset = 20;
        float minCorrectionAngle = 20;
        float maxCorrectionAngle = 180;
        float maxCorrectionRotationSpeed = 360;
        bool useDepthCorrectionRotation = false;
        float minDesiredHeightAboveTerrain = 5;
        float maxDesiredHeightAboveTerrain = 15;
        float maxDepthCorrectionRotationSpeed = 360;
        float maxDepthCorrectionRotation = 45;
        float depthCorretionAngleThreshold = 30;
        float jumpTimeout = 0.2f;
    };

    // Without any speed, and at the greatest. A body whose maxJumpImpulse is 0 can't jump.
    ModifiableFloat minJumpImpulse = 10;
    ModifiableFloat maxJumpImpulse = 20;
    bool rotateTowardsVelocity = false;
    bool rotateTowardsVelocityWhenJumping = false;
    bool rotateTowardsVelocityOnCollision = false;
    bool rotateTowardsVelocityOnCeilingContact = false;
    bool applyJumpInLocalSpace = false;
    float jumpSnapRotation = 0;
    float liftInputBlendDuration = 0.5f;
    AirPhysics airPhysics;
    GroundPhysics groundPhysics;
    WaterPhysics waterPhysics;
    // A hero who hits the ground faster than this complains aloud.
    float badLandSpeed = 20;

    Event<> Jumped;
    Event<> Skimmed;
    static const std::vector<Actor_Skier*>& AllSkiers() { return *s_allSkiers; }

    // A press that begins is a wish to jump, until the next step.
    void SetLiftInput(float liftInput) override;
    bool IsGliding() const { return m_state.isGliding; }
    float LiftInputRatio() const { return liftInputBlendDuration > 0 ? LiftInputTimer / liftInputBlendDuration : 1; }
    bool IsRotatingFromInput() const { return LiftInputTimer >= liftInputBlendDuration; }
    // Seconds for which the lift has been held.
    float LiftInputTimer = 0;

    // With an absolute impulse the body has that speed after the jump. Otherwise it is added.
    void Jump(float forwardSpeedRatio, float minImpulse, float maxImpulse, bool useAbsoluteImpulse);
    void RotateTowardsVelocity();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdateVisuals() override;
    void OnUpdateMovement() override;
    void OnContactHit(ContactInfo& contact) override;
    void OnEnterWater(Vec2 waterPosition, Vec2 waterNormal) override;

private:
    // Seconds for which the body has been on the ground, in the air or in water: 0 where it isn't.
    struct Timers {
        float ground = 0;
        float air = 0;
        float water = 0;
        float groundPush = 0;
        float airJump = 0;
    };

    struct State {
        Timers timers;
        bool jumpInput = false;
        bool isJumpShown = false;
        bool isGliding = false;
        bool isSurfaceTensionBroken = false;
        bool isWaterJumping = false;
        bool isWaterSkimming = false;
    };

    void ChooseDragAndSuction();
    void ShowJump();
    void UpdateJump(float forwardSpeedRatio);
    bool TryWaterJump(float forwardSpeedRatio);
    void MoveOnGround();
    void MoveInAir(float forwardSpeed, float forwardSpeedRatio);
    float AirRotationSpeed(float forwardSpeedRatio);
    void ApplyAirDrag(float forwardSpeed, float forwardSpeedRatio);
    void MoveInWater(float forwardSpeed, float forwardSpeedRatio);
    void FloatAtSurface(float depthRatio);
    float WaterRotationSpeed() const;
    void AlignToGroundOrSurface();
    void TurnTowards(float degrees, float share);
    void SendLandingVO();

    static inline PerGame<std::vector<Actor_Skier*>> s_allSkiers;
    State m_state;
};

} // namespace vantrel
