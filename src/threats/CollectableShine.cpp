#include "threats/CollectableShine.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/system/Time.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(CollectableShine, turned, glint, period, waveLength)

void CollectableShine::OnFrame()
{
    // Degrees by which it lags behind an even turn, and runs ahead of it: so the face is seen longer.
    static constexpr float Lingering = 22;
    static constexpr float GlintShare = 0.3f;
    float place = GetTransform().WorldPosition().x;
    if (Location::Instance())
        place -= Location::Instance()->AccumulatedOriginOffset().x;
    double turns = Time::Now() / period - place / waveLength;
    float phase = float(turns - std::floor(turns));
    if (turned)
        turned->SetEulerAngles({0, 180 * phase - Lingering * Sin(360 * phase), 0});
    if (glint)
        glint->SetScale(std::max(0.0f, Sin(180 * phase / GlintShare)) * float(phase < GlintShare));
}

} // namespace vantrel
