// Figures by what they are: a Model says which mesh template shows it, and bundles can exchange that.
#pragma once

#include "presentation/models/ModelMesh.h"

namespace vantrel {

class Model : public Asset {
    ASSET(Model, Asset)
public:
    Ref<ModelMesh> mesh;
};

} // namespace vantrel
