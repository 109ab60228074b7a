#include "world/Location.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Location, preallocations, startTransform)

} // namespace vantrel
