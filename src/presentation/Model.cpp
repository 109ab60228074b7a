#include "presentation/Model.h"

#include "engine/content/Fields.h"
#include "presentation/Sound.h"

namespace vantrel {

FIELDS(Sound, clip)
FIELDS(Model, mesh)
FIELDS(ModelMesh, category, iconName)

} // namespace vantrel
