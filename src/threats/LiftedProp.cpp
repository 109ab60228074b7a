#include "threats/LiftedProp.h"

#include "engine/object/Object.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "threats/ThreatDestroyable.h"

namespace vantrel {

LiftedProp::LiftedProp(ThreatDestroyable& destroyable)
    : m_destroyable(&destroyable), m_target(destroyable.target ? destroyable.target.Get() : &destroyable.GetTransform())
{
    // Carried through the air it stays whole. On its own it would break where the threat is.
    if (auto* breakable = destroyable.GetComponent<AvalancheDestroyable>())
        breakable->SetEnabled(false);
}

bool LiftedProp::IsHeld() const
{
    return m_destroyable && m_target && m_destroyable->IsContainedByThreat() &&
           m_target->GetObject().IsActiveInHierarchy();
}

} // namespace vantrel
