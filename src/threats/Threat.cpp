#include "threats/Threat.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "presentation/effects/FXEffects.h"
#include "threats/ThreatDestroyable.h"
#include "threats/ThreatModifiers.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Threat::DistanceModifier, distance, farSpeedIncrease, closeSpeedIncrease)
FIELDS(Threat, cameraShake, category, face, closeSpeed, farSpeed, farDistance)

void Threat::OnCreated()
{
    Super::OnCreated();
    s_instance = this;
    ListenForLife(Location::Unloaded, &Threat::OnLocationUnloaded);
    ListenForLife(Location::OriginChanged, &Threat::OnLocationOriginChanged);
}

void Threat::OnLocationUnloaded() { Destroy(&GetObject()); }
void Threat::OnLocationOriginChanged(Vec3 offset) { GetTransform().Move(offset); }

Vec3 Threat::GetCameraTarget() const { return GetTransform().WorldPosition() + face; }

float Threat::GetDistanceToPoint(Vec3 point) const { return Distance(GetTransform().WorldPosition(), point); }

void Threat::SetSpeeds(float close, float far, bool hasBegun)
{
    if (hasBegun)
        Modifier_ThreatSpeed::Apply(close, far);
    closeSpeed.GrowTo(close);
    farSpeed.GrowTo(far);
    ShowGrowth(m_hunt.stages.Progress());
}

float Threat::PursuitSpeed(std::optional<float> lead)
{
    m_hunt.secondsAlone = lead ? 0 : m_hunt.secondsAlone + Time::Delta();
    return Lerp(closeSpeed, farSpeed, lead ? *lead / farDistance : m_hunt.secondsAlone / 5);
}

void Threat::ShowGrowth(float parts)
{
    // In steps too small to be seen: colliders that move along are built anew each time.
    if (std::fabs(parts - m_hunt.shownGrowth) < 0.02f)
        return;
    m_hunt.shownGrowth = parts;
    if (auto* clip = GetComponent<ClipPlayer>(); clip && clip->Length() > 0) {
        clip->SetNormalisedTime(parts / clip->Length());
        clip->Sample();
    }
}

void Threat::CatchProps(const std::function<void(ThreatDestroyable&)>& take) const
{
    const auto& props = ThreatDestroyable::FreeInstances();
    for (size_t i = 0; i < props.size();) {
        ThreatDestroyable& prop = *props[i];
        if (!Contains(prop.TargetPos())) {
            i++;
            continue;
        }
        // The next one takes its place in the list.
        prop.ContainByThreat(true);
        take(prop);
    }
}

void Threat::InSmallSteps(const std::function<void(float seconds)>& move)
{
    constexpr float longest = 1.0f / 60;
    int steps = std::max(1, int(std::ceil(Time::Delta() / longest - 0.01f)));
    for (int i = 0; i < steps; i++)
        move(Time::Delta() / float(steps));
}

void Threat::UpdateAudio(AudioSource* source)
{
    if (source)
        source->volume = Lerp(source->volume, *ScreenEvents::IsResultOpen ? 0 : 1, 5 * Time::Delta());
}

} // namespace vantrel
