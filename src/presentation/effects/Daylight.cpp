#include "presentation/effects/Daylight.h"

#include "engine/content/Fields.h"
#include "engine/picture/Lighting.h"
#include "missions/Mission.h"

namespace vantrel {

FIELDS(Daylight::Hour, distance, sunDirection, sunColour, ambientColour, fogColour)
FIELDS(Daylight, roundLength, hours)

std::string Daylight::FindFault() const
{
    if (hours.empty() || hours.front().distance != 0)
        return "hours: the first one begins at distance 0";
    for (size_t i = 1; i < hours.size(); i++)
        if (hours[i].distance <= hours[i - 1].distance)
            return "hours: each begins further on than the one before";
    return hours.back().distance < roundLength ? "" : "roundLength: the last hour begins after the end of the round";
}

Daylight::Hour Daylight::At(float distance) const
{
    float place = distance - std::floor(distance / roundLength) * roundLength;
    size_t now = hours.size() - 1;
    while (now > 0 && hours[now].distance > place)
        now--;
    const Hour& from = hours[now];
    bool isLast = now + 1 == hours.size();
    const Hour& to = hours[isLast ? 0 : now + 1];
    float end = isLast ? roundLength : to.distance;
    float part = InverseLerp(std::max(from.distance, end - TransitionLength), end, place);
    return {.distance = place,
            .sunDirection = Lerp(from.sunDirection, to.sunDirection, part),
            .sunColour = Lerp(from.sunColour, to.sunColour, part),
            .ambientColour = Lerp(from.ambientColour, to.ambientColour, part),
            .fogColour = Lerp(from.fogColour, to.fogColour, part)};
}

void Daylight::OnEnabled() { OnFrame(); }

void Daylight::OnFrame()
{
    if (hours.empty())
        return;
    Hour hour = At(Mission::Instance() ? float(Mission::Instance()->CurrentDistance()) : 0);
    LightingValues& light = Lighting::Values();
    light.sunDirection = hour.sunDirection;
    light.sunColor = hour.sunColour;
    light.shadeColor = hour.ambientColour;
    light.fogColor = hour.fogColour;
}

} // namespace vantrel
