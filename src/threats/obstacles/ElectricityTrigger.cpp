#include "threats/obstacles/ElectricityTrigger.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "player/Actor.h"
#include "player/Player.h"
#include "threats/obstacles/FXElectricityArc.h"

namespace vantrel {

FIELDS(ElectricityTrigger, parentNode, arcPrefab, arcRootDistanceOffset, maxArcCount, distance)
FIELDS(ElectricityListener, effects, disableDelay)

void ElectricityTrigger::OnCreated()
{
    if (arcPrefab && parentNode)
        m_arcs.emplace(arcPrefab, parentNode, maxArcCount);
}

void ElectricityTrigger::OnFixedStep()
{
    if (!m_arcs)
        return;
    // Those who are told of a zap may change who is there.
    const std::vector<Actor*>& all = Actor::AllActors();
    for (const Ref<Actor>& actor : std::vector<Ref<Actor>>(all.begin(), all.end()))
        if (actor)
            UpdateArc(*actor);

    for (int i = 0; i < m_arcs->Count();) {
        if ((*m_arcs)[i]->IsReadyToDespawn())
            m_arcs->Despawn((*m_arcs)[i]);
        else
            i++;
    }
}

void ElectricityTrigger::UpdateArc(Actor& actor)
{
    Vec3 position = actor.GetTransform().WorldPosition();
    float away = Distance(position, GetTransform().WorldPosition());
    int index = m_arcs->FindIndex([&](const FXElectricityArc* one) { return one->Target() == &actor; });
    if (index < 0 && away > distance.min)
        return;

    FXElectricityArc* arc = index < 0 ? nullptr : (*m_arcs)[index].Get();
    Ref<PhysicsManager> physics = PhysicsManager::Instance();
    bool isInCave = physics && physics->IsPointInCave(position.XY());
    if (arc && (away > distance.max || isInCave)) {
        arc->FadeOut();
    } else if (arc && away <= distance.min) {
        arc->Refresh();
    } else if (!arc && !isInCave) {
        arc = m_arcs->Spawn();
        arc->ElecTrigger = this;
        arc->SetTarget(&actor);
        arc->SetRootDistanceOffset(arcRootDistanceOffset);
    }
}

void ElectricityTrigger::OnDisabled()
{
    if (m_arcs) {
        // Those whom an arc holds are free before others hear that this is over. The arcs below may be switched off
        // only later.
        for (const Ref<FXElectricityArc>& arc : std::vector<Ref<FXElectricityArc>>(m_arcs->begin(), m_arcs->end()))
            if (arc)
                arc->SetTarget(nullptr);
        m_arcs->DespawnAll();
    }
    Disabled.Raise(*this);
}

void ElectricityListener::OnEnabled()
{
    Disable();
    Listen(FXElectricityArc::PlayerZapBegin, &ElectricityListener::OnPlayerZapBegin);
    Listen(FXElectricityArc::PlayerZapEnd, &ElectricityListener::OnPlayerZapEnd);
}

void ElectricityListener::OnDisabled()
{
    Disable();
    CancelInvokes();
}

void ElectricityListener::OnPlayerZapBegin(Player&, ElectricityTrigger*)
{
    CancelInvoke(&ElectricityListener::Disable);
    if (effects)
        effects->SetActive(true);
}

void ElectricityListener::OnPlayerZapEnd(Player&, ElectricityTrigger*)
{
    Invoke(&ElectricityListener::Disable, disableDelay);
}

void ElectricityListener::Disable()
{
    if (effects)
        effects->SetActive(false);
}

} // namespace vantrel
