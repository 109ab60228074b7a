#include "threats/Threat.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Threat)

} // namespace vantrel
