// Small duties around models: hold still, and move a skin onto another figure.
#pragma once

#include "core/Common.h"

namespace engine {
class Skin;
}

namespace vantrel {

class ModelRenderer;

// Keeps a model in the pose that it has when this is switched on.
class StopAnimating : public Component {
    COMPONENT(StopAnimating, Component)
public:
    Needed<ModelRenderer> model;

protected:
    // Not at once: the model must have its mesh and its first pose by then.
    void OnEnabled() override { Invoke(&StopAnimating::Stop, 0); }
    void OnDisabled() override { CancelInvokes(); }

private:
    void Stop();
};

// Puts clothes that were made for one figure on another with the same bones.
class SkinnedMeshTransfer : public Component {
    COMPONENT(SkinnedMeshTransfer, Component)
public:
    std::vector<Ref<Skin>> renderers;
    Needed<Transform> newRoot;

protected:
    void OnStarted() override;

private:
    Transform* Counterpart(const Transform* bone) const;
};

} // namespace vantrel
