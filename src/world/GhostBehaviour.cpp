#include "world/GhostBehaviour.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(GhostBehaviour)

} // namespace vantrel
