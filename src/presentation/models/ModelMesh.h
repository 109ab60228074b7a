// What a Model looks like: a puppet with nodes to hang things on, decorations, and a voice.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"

namespace engine {
class Animator;
class ClipPlayer;
} // namespace engine

namespace vantrel {

class AnimatorEventHandler;
class Model;
class VOSource;

enum class ModelDecorationCategory { Physics, Audio, Effects };
// Bits of the categories.
enum class ModelDecorationCategoryMask { None, Physics, Audio, PhysicsAndAudio, Effects, All = 7 };

// Parts of a model that can be switched off where they would disturb.
class ModelDecoration : public Component {
    COMPONENT(ModelDecoration, Component)
public:
    virtual ModelDecorationCategory Category() const = 0;
};

class ModelMesh : public Component {
    COMPONENT(ModelMesh, Component)
public:
    struct FloatParam {
        RECORD(FloatParam)
        std::string name;
        Unused<float> defaultValue;
    };
    struct Node {
        RECORD(Node)
        std::string name;
        Ref<Transform> transform;
    };
    struct VariantPiece {
        RECORD(VariantPiece)
        Ref<Model> model;
        std::string node;
        Vec3 localPosition;
        Vec3 localRotation;
    };
    struct Variant {
        RECORD(Variant)
        std::string name;
        std::vector<VariantPiece> pieces;
    };
    struct InitialBoolean {
        RECORD(InitialBoolean)
        std::string name;
        bool value = false;
    };
    struct InitialInteger {
        RECORD(InitialInteger)
        std::string name;
        int value = 0;
    };
    struct ModelEvent {
        RECORD(ModelEvent)
        std::string name;
    };

    std::string category;
    std::string iconName;
    Ref<ClipPlayer> anim;
    Ref<Animator> animator;
    std::vector<FloatParam> floatParams;
    std::vector<Node> nodes;
    // Pieces that it may wear besides: each copy begins with one of these.
    std::vector<Variant> variants;

    // Raised with all that the model is told, for what the figure wears: a scarf or a board is a model of its own.
    Event<const ModelEvent&> EventSent;
    // The figure that something is part of, or null.
    static ModelMesh* WearerOf(const Object& worn);

    AnimatorEventHandler* AnimEventHandler() const;
    VOSource* VO() const;
    // Measured once for each variant.
    const engine::Bounds& Bounds() const;
    // An empty name means the root. For an unknown one it is null if that is allowed, and else the root, too.
    Transform* FindNode(std::string_view nodeName, bool allowNullReturn) const;

    void StopAnimating();
    void ResumeAnimating();
    void SetLookAtEnabled(bool enabled) { m_lookAtEnabled = enabled; }
    bool IsLookAtEnabled() const { return m_lookAtEnabled; }
    void SetBool(std::string_view parameter, bool value);
    bool GetBool(std::string_view parameter) const;
    void SetInteger(std::string_view parameter, int value);
    int GetInteger(std::string_view parameter) const;
    bool HasFloat(std::string_view parameter) const;
    void SetFloat(std::string_view parameter, float value);
    float GetFloat(std::string_view parameter) const;
    void SetTrigger(std::string_view parameter);
    void SetDecorationsEnabled(bool enabled, ModelDecorationCategoryMask decorationCategoryMask);

    // Exchanges the pieces of the last variant for those of this one. An unknown name only takes off the last ones.
    void SetVariant(std::string_view variantName);

    // A copy of this template.
    ModelMesh* Instantiate(Transform& parent, Vec3 localPosition, Vec3 localRotation, float scale) const;
    void InitialiseAnimation(const std::string& initialAnimation, const std::vector<InitialBoolean>& initialBooleans,
                             const std::vector<InitialInteger>& initialIntegers);

protected:
    void OnCreated() override;

private:
    std::vector<Ref<ModelMesh>> m_variantMeshes;
    std::vector<Ref<ModelDecoration>> m_decorations;
    Ref<AnimatorEventHandler> m_animatorEventHandler;
    mutable Ref<VOSource> m_voSource;
    mutable std::optional<engine::Bounds> m_bounds;
    bool m_lookAtEnabled = true;
};

// Told what happens to the model that it is on.
struct ModelEventReceiver {
    virtual void OnModelEvent(const ModelMesh::ModelEvent& ev) = 0;

protected:
    ~ModelEventReceiver() = default;
};

} // namespace vantrel
