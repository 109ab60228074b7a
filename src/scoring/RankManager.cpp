#include "scoring/RankManager.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(RankManager)

void RankManager::Load()
{
    m_rank = 1;
    Loaded.Raise();
}

} // namespace vantrel
