#include "threats/Threat.h"

#include "engine/content/Fields.h"
#include "presentation/FXEffects.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Threat, cameraShake, category)

void Threat::OnCreated()
{
    s_instance = this;
    ListenForLife(Location::Unloaded, &Threat::OnLocationUnloaded);
}

void Threat::OnLocationUnloaded() { Destroy(&GetObject()); }

Vec3 Threat::GetCameraTarget() const { return GetTransform().WorldPosition(); }

float Threat::GetDistanceToPoint(Vec3 point) const { return Distance(GetTransform().WorldPosition(), point); }

} // namespace vantrel
