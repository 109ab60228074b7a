#include "ui/run/GUIPiece_Commentator.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(GUIPiece_Commentator)

} // namespace vantrel
