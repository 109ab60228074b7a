// Shows a Model, and tells it what happens. All of the game speaks to its figures through this.
#pragma once

#include "presentation/models/ModelMesh.h"

namespace vantrel {

enum class VOEvent;

class ModelRenderer : public Component {
    COMPONENT(ModelRenderer, Component)
public:
    using ModelEvents = std::vector<ModelMesh::ModelEvent>;

    Ref<Model> model;
    float scale = 1;
    // These hear every event that this one sends: a rider and his mount.
    std::vector<Ref<ModelRenderer>> otherEventHandlers;
    std::string initialAnimation;
    std::vector<ModelMesh::InitialBoolean> initialBooleans;
    std::vector<ModelMesh::InitialInteger> initialIntegers;
    ModelEvents initialEvents;
    ModelDecorationCategoryMask disabledDecorations = ModelDecorationCategoryMask::None;
    bool hackResetScaleAtRuntime = false;

    // Around the exchange of one mesh for another.
    Event<> PreMeshChange;
    Event<> PostMeshChange;

    // Without a mesh all of these do nothing, or answer false and 0.
    ModelMesh* Mesh() const { return m_meshInstance; }
    engine::Bounds Bounds() const;
    Transform* FindNode(std::string_view nodeName, bool allowNullReturn) const;
    void StopAnimating();
    void ResumeAnimating();
    void SetLookAtEnabled(bool enabled);
    void SetBool(std::string_view parameter, bool value);
    bool GetBool(std::string_view parameter) const;
    void SetInteger(std::string_view parameter, int value);
    int GetInteger(std::string_view parameter) const;
    bool HasFloat(std::string_view parameter) const;
    void SetFloat(std::string_view parameter, float value);
    float GetFloat(std::string_view parameter) const;
    void SetTrigger(std::string_view parameter);
    void SetDecorationsEnabled(bool enabled, ModelDecorationCategoryMask mask);

    void SendEvents(const ModelEvents& modelEvents);
    void SendInitialEvents() { SendEvents(initialEvents); }
    void SendVOEvent2D(VOEvent voEvent, bool ignoreChance) const;
    // Shows the mesh of a model that was changed now, not only in the next frame.
    void RefreshMeshInstance();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override { RefreshMeshInstance(); }

private:
    void InstantiateMeshes();
    void InitialiseAnimations();
    void DestroyMeshes();

    Ref<ModelMesh> m_meshInstance;
    // The template of the present mesh: tells when `model` has got another one.
    Ref<ModelMesh> m_meshPrefab;
    bool m_isSending = false;
};

} // namespace vantrel
