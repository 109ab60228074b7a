#include "presentation/models/BackpackNode.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(BackpackNode)

} // namespace vantrel
