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
    // False once the prop has gone, or the pool has used it again.
    bool IsHeld() const;

    Ref<ThreatDestroyable> m_destroyable;
    // What is seen of it.
    Ref<Transform> m_target;
};

} // namespace vantrel
