// Moving parts of vehicles: what bends, swings or rolls with the ground under a model. Nothing of it touches how it
// rides.
#pragma once

#include "engine/content/Layers.h"
#include "engine/system/Range.h"
#include "presentation/ModelMesh.h"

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

    ModelMesh* GetModelMesh() const { return m_modelMesh; }
    // From the world into the model's own frame.
    Vec3 GetModelPos(Vec3 worldPos) const;
    Vec3 GetModelDir(Vec3 worldDir) const;
    // False without ground; what was passed then stays as it is. The range may begin behind the start.
    bool GetGroundDistanceAndNormal(Vec3 start, Vec3 dir, FloatRange range, float& distance, Vec2& normal) const;
    bool GetGroundDistanceAndNormal(Vec3 start, Vec3 dir, float length, float& distance, Vec2& normal) const;

private:
    Ref<ModelMesh> m_modelMesh;
    bool m_modelIsValid = false;
    bool m_isEngineStarted = false;
};

} // namespace vantrel
