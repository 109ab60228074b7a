#include "threats/ThreatDestroyable.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/Hazard.h"
#include "presentation/models/ModelRenderer.h"
#include "threats/Threat.h"
#include "world/life/AI.h"

namespace vantrel {

FIELDS(ThreatDestroyable, allowTornadoShake, allowTornadoLift, allowLavaBurn, target)
FIELDS(ThreatHittable, offset)

void ThreatDestroyable::OnCreated()
{
    m_ai = GetComponent<AI>();
    m_actor = GetComponent<Actor>();
    m_rigidBody = GetComponent<Body2D>();
    if (target) {
        m_initialPosition = target->Position();
        m_initialRotation = target->Rotation();
    }
}

void ThreatDestroyable::OnEnabled()
{
    if (m_ai)
        m_ai->SetEnabled(true);
    if (m_actor)
        m_actor->SetEnabled(true);
    if (m_rigidBody)
        m_rigidBody->SetSimulated(true);
    // Whatever carried it away had kept it from breaking.
    if (auto* breakable = GetComponent<AvalancheDestroyable>())
        breakable->SetEnabled(true);
    s_freeInstances->push_back(this);
    m_isContainedByThreat = false;
    if (target) {
        target->SetPosition(m_initialPosition);
        target->SetRotation(m_initialRotation);
        target->GetObject().SetActive(true);
    }
}

void ThreatDestroyable::OnDisabled() { std::erase(m_isContainedByThreat ? *s_boundInstances : *s_freeInstances, this); }

Vec3 ThreatDestroyable::TargetPos() const { return GetTransform().WorldPosition(); }

Actor* ThreatDestroyable::GetActor() const { return m_actor; }

void ThreatDestroyable::ContainByThreat(bool disablePhysics)
{
    if (std::exchange(m_isContainedByThreat, true))
        return;
    std::erase(*s_freeInstances, this);
    s_boundInstances->push_back(this);
    if (m_ai)
        m_ai->SetEnabled(false);
    if (m_actor) {
        m_actor->SetEnabled(false);
        if (m_actor->model)
            m_actor->model->SetBool("flail", true);
    }
    if (disablePhysics && m_rigidBody)
        m_rigidBody->SetSimulated(false);
}

void ThreatDestroyable::Despawn()
{
    if (target)
        target->GetObject().SetActive(false);
    else if (!GetComponent<Player>())
        Pool::Despawn(this);
}

void ThreatHittable::OnFixedStep()
{
    if (m_isHit || !Threat::Instance() || !Threat::Instance()->Contains(GetTransform().ToWorld(offset)))
        return;
    m_isHit = true;
    GetObject().EachInChildren<Hazard>([](Hazard& hazard) { hazard.OnHit(true); });
}

} // namespace vantrel
