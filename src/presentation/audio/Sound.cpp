#include "presentation/audio/Sound.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Sound, clip)

} // namespace vantrel
