// What a threat carries through the air.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class ThreatDestroyable;

class LiftedProp {
public:
    explicit LiftedProp(ThreatDestroyable& destroyable);

    const ThreatDestroyable* Destroyable() const { return m_destroyable.Get(); }

protected:
    // Not when it has gone meanwhile, nor when the pool has made something else of it.
    bool IsHeld() const;

    Ref<ThreatDestroyable> m_destroyable;
    // What is seen of it.
    Ref<Transform> m_target;
};

} // namespace vantrel
