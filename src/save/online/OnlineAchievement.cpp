#include "save/online/OnlineAchievement.h"

#include "engine/content/Fields.h"
#include "save/online/OnlineAccount.h"

namespace vantrel {

FIELDS(OnlineAchievement)
FIELDS(OnlineStatistic)

void OnlineAchievement::Load()
{
    if (!std::exchange(m_isLoaded, true))
        DoLoad();
}

void OnlineAchievement::Unload()
{
    if (std::exchange(m_isLoaded, false))
        DoUnload();
}

void OnlineStatistic::Load()
{
    if (!std::exchange(m_isLoaded, true))
        DoLoad();
}

void OnlineStatistic::Unload()
{
    if (std::exchange(m_isLoaded, false))
        DoUnload();
}

} // namespace vantrel
