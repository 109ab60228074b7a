// What models wear and do when they are told: parts that come and go, effects, other looks.
#pragma once

#include "presentation/models/ModelMesh.h"

namespace engine {
class Material;
class ParticleSystem;
class Renderer;
} // namespace engine

namespace vantrel {

// Shows parts of a model on one event and hides them on another.
class ModelFixture : public Component, public ModelEventReceiver {
    COMPONENT(ModelFixture, Component)
public:
    std::vector<Ref<Object>> objects;
    bool startEnabled = false;
    std::string enableEventName = "coal_enable";
    std::string disableEventName = "coal_disable";

    void OnModelEvent(const ModelMesh::ModelEvent& ev) override;

protected:
    void OnCreated() override { m_shouldEnable = startEnabled; }
    void OnEnabled() override { Show(m_shouldEnable); }
    void OnDisabled() override { m_shouldEnable = startEnabled; }

private:
    void Show(bool isShown);

    bool m_shouldEnable = false;
};

class ModelEffectSpawner : public Component, public ModelEventReceiver {
    COMPONENT(ModelEffectSpawner, Component)
public:
    std::string eventName;
    Ref<Object> effectPrefab;
    bool inheritRotation = true;

    void OnModelEvent(const ModelMesh::ModelEvent& ev) override;
};

// Particles that run as long as the model may have effects.
class ModelEffects : public ModelDecoration {
    COMPONENT(ModelEffects, ModelDecoration)
public:
    std::vector<Ref<ParticleSystem>> particleSystems;

    ModelDecorationCategory Category() const override { return ModelDecorationCategory::Effects; }

protected:
    void OnEnabled() override { SetEmitting(true); }
    void OnDisabled() override { SetEmitting(false); }

private:
    void SetEmitting(bool isEmitting);
};

// Shows one part of a figure by itself, as the wearer of a costume has it now: the head that looks out of a snowball.
class ModelPart : public Component {
    COMPONENT(ModelPart, Component)
public:
    Needed<Model> model;
    // From the top of the figure: Hips/Torso/Head.
    std::string part;

protected:
    void OnEnabled() override;
};

// Several looks of one model. It begins with the first.
class ModelMakeup : public Component {
    COMPONENT(ModelMakeup, Component)
public:
    struct Variant {
        RECORD(Variant)
        std::string name;
        std::vector<Ref<Object>> objects;
        // One for each of the `renderers` below, in their order.
        std::vector<Ref<Material>> materials;
    };

    std::string category;
    std::vector<Variant> variants;
    std::vector<Ref<Renderer>> renderers;

    static inline StaticEvent<ModelMakeup&> Enabled;
    static inline StaticEvent<ModelMakeup&> Disabled;

    const std::string& CurrentVariantName() const { return m_currentVariantName; }
    void SetVariant(const std::string& variantName);
    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnDisabled() override { Disabled.Raise(*this); }

private:
    std::string m_currentVariantName;
};

} // namespace vantrel
