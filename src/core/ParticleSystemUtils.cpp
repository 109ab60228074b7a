#include "core/ParticleSystemUtils.h"

#include "core/Pool.h"
#include "engine/tween/Tween.h"

namespace vantrel {

void ParticleSystemUtils::LeaveParticles(const Object& object)
{
    Pool* pool = Pool::Instance();
    if (!pool)
        return;
    for (ParticleSystem* particles : object.GetComponentsInChildren<ParticleSystem>()) {
        Object& source = particles->GetObject();
        // A copy would start whatever else is on the object or below it.
        if (particles->Count() == 0 || source.Components().size() > 1 || !source.Children().empty())
            continue;
        // Below the pool it is shifted with the world, and goes with it.
        const Transform& place = source.GetTransform();
        ParticleSystem& left =
            *Instantiate(particles, place.WorldPosition(), place.WorldRotation(), &pool->GetObject());
        left.SetEmitting(false);
        left.Particles() = particles->Particles();
        Tween::Custom(left, left.lifetime.max, [&left](float ratio) {
            if (ratio >= 1)
                Destroy(&left.GetObject());
        }).UseGameTime();
    }
}

} // namespace vantrel
