// Moving parts of vehicles: what bends, swings or rolls with the ground under a model. Nothing of it touches how it
// rides.
#pragma once

#include "core/WorldPoint.h"
#include "engine/content/Layers.h"
#include "engine/content/Unused.h"
#include "engine/object/Transform.h"
#include "engine/system/Range.h"
#include "presentation/models/ModelMesh.h"

namespace vantrel {

class ModelPhysics : public ModelDecoration, public ModelEventReceiver {
    COMPONENT(ModelPhysics, ModelDecoration)
public:
    LayerMask groundRaycastLayerMask;
    std::string modelEventEngineStart = "engine_start";

    ModelDecorationCategory Category() const override { return ModelDecorationCategory::Physics; }
    virtual bool IsOnGround() const = 0;
    bool IsEngineStarted() const { return m_isEngineStarted; }
    // All nodes that it moves were found. Without them it does nothing.
    bool ModelIsValid() const { return m_modelIsValid; }
    void OnModelEvent(const ModelMesh::ModelEvent& ev) override;

protected:
    void OnCreated() override;
    void OnEnabled() override { InitialiseVariables(); }
    void OnFixedStep() override;
    void OnDisabled() override { m_isEngineStarted = false; }

    virtual bool FindNodeTransforms() = 0;
    virtual void CacheInitialTransformStates() = 0;
    virtual void InitialiseVariables() = 0;
    virtual void UpdateTransforms(float deltaTime) = 0;

    // The nodes by their names, in order. False when one is missing.
    bool FindNodes(std::initializer_list<std::pair<const std::string*, Ref<Transform>*>> nodes) const;
    // Looks for the ground from the contact node along its forward axis. The spring gives way at once and comes back
    // softly; without ground it hangs all the way out. True on the ground.
    bool UpdateSuspension(const Transform& contact, FloatRange range, float filter, float deltaTime, float& distance,
                          Vec2& normal) const;
    // From the world into the model's own frame.
    Vec3 GetModelPos(Vec3 worldPos) const;
    Vec3 GetModelDir(Vec3 worldDir) const;
    // False without ground: distance and normal then stay as they are. The range may begin behind the start.
    bool GetGroundDistanceAndNormal(Vec3 start, Vec3 dir, FloatRange range, float& distance, Vec2& normal) const;
    bool GetGroundDistanceAndNormal(Vec3 start, Vec3 dir, float length, float& distance, Vec2& normal) const;

private:
    Ref<ModelMesh> m_modelMesh;
    bool m_modelIsValid = false;
    bool m_isEngineStarted = false;
};

// A spring leg.
class ModelPhysics_Suspension : public ModelPhysics {
    COMPONENT(ModelPhysics_Suspension, ModelPhysics)
public:
    std::string suspensionContactNode = "front_contact";
    FloatRange suspensionRange{-0.15f, 0.15f};
    float suspensionFilter = 10;
    std::string suspensionAnimNode = "front_suspension";
    Vec3 suspensionAnimLocalDir{0, 0, -1};

    bool IsOnGround() const override { return m_isOnGround; }

protected:
    bool FindNodeTransforms() override;
    void CacheInitialTransformStates() override { m_initialPosition = m_suspension->Position(); }
    void InitialiseVariables() override { m_suspensionDistance = 0; }
    void UpdateTransforms(float deltaTime) override;

    bool m_isOnGround = false;
    Vec2 m_groundNormal;

private:
    Ref<Transform> m_contact, m_suspension;
    Vec3 m_initialPosition;
    float m_suspensionDistance = 0;
};

// A spring leg with a ski under it that lies on the slope.
class ModelPhysics_Ski : public ModelPhysics_Suspension {
    COMPONENT(ModelPhysics_Ski, ModelPhysics_Suspension)
public:
    Unused<FloatRange> skiRotationRange{{-20, 30}};
    float skiRotationFilter = 10;
    std::string skiAnimNode = "front_ski";
    Vec3 skiAnimRotationAxis{0, 1, 0};

protected:
    bool FindNodeTransforms() override;
    void CacheInitialTransformStates() override;
    void InitialiseVariables() override;
    void UpdateTransforms(float deltaTime) override;

private:
    Ref<Transform> m_ski;
    Quat m_initialRotation;
    float m_skiRotation = 0;
};

// Turns about its bearing until its end is on the ground.
class ModelPhysics_Swingarm : public ModelPhysics {
    COMPONENT(ModelPhysics_Swingarm, ModelPhysics)
public:
    std::string contactNode = "rear_contact";
    FloatRange suspensionRange{-0.25f, 0.25f};
    float suspensionFilter = 10;
    std::string swingarmAnimNode = "rear_swingarm";
    Vec3 swingarmAnimRotationAxis{0, 0, -1};

    bool IsOnGround() const override { return m_isOnGround; }

protected:
    bool FindNodeTransforms() override;
    void CacheInitialTransformStates() override;
    void InitialiseVariables() override;
    void UpdateTransforms(float deltaTime) override;

private:
    Ref<Transform> m_contact, m_swingarm;
    Quat m_initialRotation;
    float m_swingarmAnimLength = 1;
    float m_suspensionDistance = 0;
    bool m_isOnGround = true;
};

// Rolls as fast as the ground goes by, and runs down in the air.
class ModelPhysics_Wheel : public ModelPhysics {
    COMPONENT(ModelPhysics_Wheel, ModelPhysics)
public:
    std::string node = "front_wheel";
    float radius = 0.5f;
    Vec3 rotationAxis{0, 1, 0};
    // Radians a second, each second.
    float deceleration = 90;
    float raycastPadding = 0.25f;

    bool IsOnGround() const override { return m_isOnGround; }

protected:
    void OnFrame() override;
    bool FindNodeTransforms() override { return FindNodes({{&node, &m_wheel}}); }
    void CacheInitialTransformStates() override { m_initialRotation = m_wheel->Rotation(); }
    void InitialiseVariables() override;
    void UpdateTransforms(float deltaTime) override;

private:
    Ref<Transform> m_wheel;
    Quat m_initialRotation;
    WorldPoint m_lastGroundPos;
    // Radians.
    float m_rotation = 0;
    float m_rotationSpeed = 0;
    bool m_isOnGround = false;
};

} // namespace vantrel
