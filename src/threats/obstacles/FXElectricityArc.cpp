#include "threats/obstacles/FXElectricityArc.h"

#include "core/ParticleSystemUtils.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "threats/obstacles/ElectricityTrigger.h"

namespace vantrel {

FIELDS(FXElectricityArc, root, electricityRenderer, baseLength, targetRadiusOffset, otherParticles, gravityMultiplier,
       fadeOutDuration, fadeOutEffectPrefab)

// Null for a caught hero, too: lightning holds his body like any other, but nobody hears of it.
static Player* PlayerOf(const Actor& actor)
{
    auto* player = actor.GetComponent<Player>();
    return player && !player->IsCaught() ? player : nullptr;
}

Actor* FXElectricityArc::Target() const
{
    return m_target && Pool::SpawnSerial(&m_target->GetObject()) == m_targetSerial ? m_target.Get() : nullptr;
}

void FXElectricityArc::SetTarget(Actor* target)
{
    // Taken from a body that has gone, too: the pool may use it again, and it would stay heavier.
    if (Ref<Actor> old = std::exchange(m_target, nullptr)) {
        old->basePhysics.gravityScale.multiplyCallback.Remove(this, &FXElectricityArc::MultiplyGravity);
        if (Player* player = PlayerOf(*old))
            PlayerZapEnd.Raise(*player, ElecTrigger);
    }
    if (!target)
        return;
    m_target = target;
    m_targetSerial = Pool::SpawnSerial(&target->GetObject());
    target->basePhysics.gravityScale.multiplyCallback.Add(this, &FXElectricityArc::MultiplyGravity);
    Refresh();
    if (Player* player = PlayerOf(*target))
        PlayerZapBegin.Raise(*player, ElecTrigger);
}

void FXElectricityArc::SetRootDistanceOffset(float offset)
{
    m_rootDistanceOffset = offset;
    if (root)
        root->SetPosition({0, 0, offset});
}

void FXElectricityArc::MultiplyGravity(float& value)
{
    float faded = m_isFadingOut ? float(Time::Now() - m_fadeOutStartTime) / fadeOutDuration : 0;
    value *= Lerp(gravityMultiplier, 1.0f, faded);
}

void FXElectricityArc::Show(bool isShown)
{
    if (electricityRenderer)
        electricityRenderer->SetEnabled(isShown);
    for (const Ref<ParticleSystem>& system : otherParticles)
        if (system)
            ParticleSystemUtils::SetEmissionEnabled(*system, isShown);
}

void FXElectricityArc::Refresh()
{
    m_isFadingOut = false;
    Show(true);
}

void FXElectricityArc::FadeOut()
{
    if (std::exchange(m_isFadingOut, true))
        return;
    m_fadeOutStartTime = Time::Now();
    Show(false);
    if (Actor* target = Target())
        Pool::Spawn(fadeOutEffectPrefab.Get(), target->GetTransform().WorldPosition(),
                    target->GetTransform().WorldRotation());
}

bool FXElectricityArc::IsReadyToDespawn() const
{
    Actor* target = Target();
    return !target || !target->GetObject().IsActiveInHierarchy() ||
           (m_isFadingOut && Time::Now() - m_fadeOutStartTime >= fadeOutDuration);
}

void FXElectricityArc::OnLateFrame()
{
    Actor* target = Target();
    if (!target || !root)
        return;
    Vec3 end = target->GetTransform().WorldPosition();
    float away = Distance(end, GetTransform().WorldPosition());
    GetTransform().LookAt(end);
    // 0 for one who stands where it begins.
    float length = std::max(0.0f, away - m_rootDistanceOffset - targetRadiusOffset);
    root->SetScale(length / baseLength);
    // A long bolt has more bends, not longer ones.
    if (electricityRenderer && electricityRenderer->SharedMaterial())
        electricityRenderer->OwnMaterial().SetNumber("_LengthScale", length);
}

void FXElectricityArc::OnDisabled()
{
    SetTarget(nullptr);
    ElecTrigger = nullptr;
}

} // namespace vantrel
