#include "player/Chaser.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Chaser)

} // namespace vantrel
