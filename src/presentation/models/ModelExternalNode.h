// Hangs its object on a node of a model, whichever mesh that has.
#pragma once

#include "presentation/models/ModelRenderer.h"

namespace vantrel {

class ModelExternalNode : public Component {
    COMPONENT(ModelExternalNode, Component)
public:
    Ref<ModelRenderer> model;
    std::string nodeName;
    bool warnIfNotFound = true;
    // The object keeps its own scale. Otherwise it is set to 1.
    bool overrideScale = false;

    bool IsAttached() const { return m_isAttached; }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void AttachToModel();
    void OnPreMeshChange();

    bool m_isAttached = false;
};

} // namespace vantrel
