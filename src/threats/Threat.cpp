#include "threats/Threat.h"

#include "engine/content/Fields.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "presentation/effects/FXEffects.h"
#include "ui/run/GUIScreen_GameOver.h"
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

void Threat::UpdateAudio(AudioSource* source)
{
    auto* gameOver = GUIScreen::Get<GUIScreen_GameOver>();
    if (source)
        source->volume = Lerp(source->volume, gameOver && gameOver->IsOpen() ? 0 : 1, 5 * Time::Delta());
}

} // namespace vantrel
