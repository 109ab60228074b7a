#include "threats/LiftedProp.h"

#include "engine/object/Object.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "threats/ThreatDestroyable.h"

namespace vantrel {

LiftedProp::LiftedProp(ThreatDestroyable& destroyable)
    : m_destroyable(&destroyable), m_target(destroyable.target ? destroyable.target.Get() : &destroyable.GetTransform())
{
    // The prop goes up whole. It can break again when the pool brings it back.
    if (auto* breakable = destroyable.GetComponent<AvalancheDestroyable>())
        breakable->SetEnabled(false);
}

bool LiftedProp::IsHeld() const
{
    return m_destroyable && m_target && m_destroyable->IsContainedByThreat() &&
           m_target->GetObject().IsActiveInHierarchy();
}

} // namespace vantrel
