#include "world/Daylight.h"

#include "engine/content/Fields.h"
#include "engine/picture/Lighting.h"
#include "world/Ride.h"
#include "world/SkyDome.h"

namespace vantrel {

FIELDS(Daylight::Hour, distance, sunDirection, sunColour, ambientColour, fogColour)
FIELDS(Daylight, roundLength, hours)

std::string Daylight::FindFault() const
{
    bool isSorted = std::is_sorted(hours.begin(), hours.end(),
                                   [](const Hour& a, const Hour& b) { return a.distance < b.distance; });
    return hours.empty() || !isSorted || roundLength <= hours.back().distance
               ? "hours: at least one, the earliest first, all within roundLength"
               : "";
}

Daylight::Hour Daylight::At(float distance) const
{
    if (hours.empty())
        return {};
    distance = Repeat(distance, roundLength);
    size_t current = hours.size() - 1;
    for (size_t i = 0; i < hours.size(); i++)
        if (hours[i].distance <= distance)
            current = i;
    bool isLast = current + 1 == hours.size();
    const Hour &from = hours[current], &to = hours[isLast ? 0 : current + 1];
    float end = isLast ? roundLength + to.distance : to.distance;
    float t = Clamp01(1 - (end - distance) / (roundLength * LeadShare));
    t = t * t * (3 - 2 * t);
    return {distance, Lerp(from.sunDirection, to.sunDirection, t), Lerp(from.sunColour, to.sunColour, t),
            Lerp(from.ambientColour, to.ambientColour, t), Lerp(from.fogColour, to.fogColour, t)};
}

void Daylight::OnLateFrame()
{
    Hour now = At(float(std::max(0, Ride::Distance())));
    Lighting::Values().sunDirection = now.sunDirection;
    Lighting::Values().sunColor = now.sunColour;
    if (Ref<SkyDome> dome = SkyDome::Instance()) {
        dome->ambientColour = now.ambientColour;
        dome->fogColour = now.fogColour;
    }
}

// The next world may have no hours of its own.
void Daylight::OnDisabled() { Lighting::Values() = {}; }

} // namespace vantrel
