#include "core/AnalyticsManager.h"

#include "core/AppInfo.h"
#include "engine/content/Fields.h"
#include "platform/Device.h"

namespace vantrel {

FIELDS(AnalyticsManager)
FIELDS(AnalyticsManager_None)
FIELDS(AnalyticsManager_Test)
FIELDS(AnalyticsManager_Engine)

void AnalyticsManager::OnStarted() { SendEvent("app_start", "build", AppInfo::Version()); }

std::string AnalyticsManager::GetBucketValue(float value, int bucketSize)
{
    if (!Instance() || !Instance()->RequiresBucketing())
        return Concat(value);
    if (!(value > std::numeric_limits<float>::denorm_min()))
        return "none";
    if (value < float(bucketSize))
        return Concat("<", bucketSize);
    return Concat(int64_t(std::floor(value / float(bucketSize))) * bucketSize);
}

void AnalyticsManager_Engine::DoSendEvent(const std::string& eventName, const Params& params)
{
    platform::Analytics::Write(eventName, params);
}

} // namespace vantrel
