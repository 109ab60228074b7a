// Figures by what they are: a Model says which mesh template shows it, and bundles can exchange that.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"

namespace vantrel {

// On the root of a figure's template.
class ModelMesh : public Component {
    COMPONENT(ModelMesh, Component)
public:
    std::string category;
    std::string iconName;
};

class Model : public Asset {
    ASSET(Model, Asset)
public:
    Ref<ModelMesh> mesh;
};

} // namespace vantrel
