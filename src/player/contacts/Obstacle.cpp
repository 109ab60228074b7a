#include "player/contacts/Obstacle.h"

#include "engine/object/Object.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"

namespace vantrel {

void Obstacle::SwitchParts(Object& object, const std::vector<Ref<Collider2D>>& colliders, bool on)
{
    for (const Ref<Collider2D>& collider : colliders)
        if (collider)
            collider->SetEnabled(on);
    for (Object* child : std::vector<Object*>(object.Children()))
        child->SetActive(on);
}

} // namespace vantrel
