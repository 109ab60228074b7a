#include "save/online/OnlineAccount.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(OnlineAccount)

} // namespace vantrel
