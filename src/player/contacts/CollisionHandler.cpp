#include "player/contacts/CollisionHandler.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/Hazard.h"

namespace vantrel {

FIELDS(CollisionHandler, category, oneWay, normalSoftenSpeed)
FIELDS(CollisionHandlerTrigger, handler)
FIELDS(BreakableCollisionHandler, maxNormalSpeed, maxNormalAngle, airCollisionOnly, breakEffect, hazard,
       enableCollisionOnExit, destroyableOwner, alwaysDestroy)
FIELDS(PassableCollisionHandler, isRail, minTangentSpeed, maxNormalSpeed, maxNormalAngle, passEffect,
       rotatePassEffectToNormal, passOnHardLanding)
FIELDS(JumpPad, pushVelocity)

void CollisionHandler::OnCreated()
{
    m_collider = GetComponent<Collider2D>();
    if (!m_collider || m_collider->IsTrigger()) {
        Log::Error(m_collider ? "Collider should not be a trigger: " : "No collider found: ",
                   TransformUtils::GetPath(GetTransform()));
        return;
    }
    if (oneWay)
        MakeOneWay(GetObject());
    if (CreateTriggerWhenCreated())
        CreateTrigger();
}

void CollisionHandler::MakeOneWay(Object& object) const
{
    auto* effector = object.GetComponent<PlatformEffector2D>();
    if (!effector)
        effector = &object.AddComponent<PlatformEffector2D>();
    effector->oneWay = true;
    effector->surfaceArc = 90;
}

void CollisionHandler::CreateTrigger()
{
    auto* edge = m_collider ? m_collider->As<EdgeCollider2D>() : nullptr;
    auto* polygon = m_collider ? m_collider->As<PolygonCollider2D>() : nullptr;
    if (!edge && !polygon)
        return;
    if (m_trigger && &m_trigger->GetType() != &m_collider->GetType()) {
        Destroy(m_triggerObj);
        m_triggerObj = nullptr;
    }
    if (!m_triggerObj) {
        m_triggerObj = &TransformUtils::CreateChild("Trigger", &GetTransform()).GetObject();
        m_triggerObj->SetLayer(GetObject().Layer());
        m_triggerObj->AddComponent<CollisionHandlerTrigger>().handler = this;
        m_trigger = static_cast<Collider2D*>(&m_triggerObj->AddComponent(m_collider->GetType()));
        m_trigger->SetTrigger(true);
    }
    m_trigger->offset = m_collider->offset;
    if (edge)
        m_trigger->As<EdgeCollider2D>()->SetPoints(edge->Points());
    else if (!polygon->Paths().empty())
        m_trigger->As<PolygonCollider2D>()->SetPaths({polygon->Paths()[0]});
}

void CollisionHandler::CollisionIgnore(Actor& actor, const Actor::ContactInfo&)
{
    actor.IgnoreCollision(m_collider, true);
}

void CollisionHandler::TriggerExit(Actor& actor) { actor.IgnoreCollision(m_collider, false); }

// 0 for level ground, 180 for a ceiling, whichever way it leans. What is turned past a ceiling still is one.
static float Tilt(const Actor::ContactInfo& contact, float turnedBy)
{
    return std::min(180.0f, Angle({0, 1}, contact.normal) + GeometryUtils::NormaliseAngle180(turnedBy));
}

bool BreakableCollisionHandler::CollisionTest(Actor& actor, const Actor::ContactInfo& contact)
{
    if (airCollisionOnly && actor.OnGround())
        return true;
    if (contact.normalSpeed > maxNormalSpeed)
        return false;
    float angle = Tilt(contact, -GetTransform().WorldEulerAngles().z);
    if (maxNormalAngle < 180 && angle > maxNormalAngle)
        return false;
    const Actor::BasePhysics& physics = actor.basePhysics;
    if (Contains(physics.breakOnTouchCategories, category) && angle >= physics.breakOnTouchNormalAngleThreshold)
        return false;
    auto* player = actor.GetComponent<Player>();
    return !player || !player->ShouldBreak(*this, contact);
}

void BreakableCollisionHandler::CollisionIgnore(Actor& actor, const Actor::ContactInfo& contact)
{
    Super::CollisionIgnore(actor, contact);
    // The hazard may exchange the body, and the record with it.
    Vec2 position = contact.position;
    Vec2 normal = contact.normal;
    Pool::Spawn(breakEffect.Get(), Vec3(position), GeometryUtils::QuaternionFromUp(normal));
    Ref<Player> player = actor.GetComponent<Player>();
    if (hazard && player)
        player->Hit(*hazard);
    if (destroyableOwner && (alwaysDestroy || Contains(actor.basePhysics.destroyOnBreakCategories, category)))
        destroyableOwner->Destroy(player);
}

bool PassableCollisionHandler::CollisionTest(Actor& actor, const Actor::ContactInfo& contact)
{
    if (contact.normalSpeed > maxNormalSpeed || (isRail && !actor.basePhysics.collideWithRails))
        return false;
    if (maxNormalAngle < 180 && Tilt(contact, GetTransform().WorldEulerAngles().z) > maxNormalAngle)
        return false;
    float tangentSpeed = Dot(GeometryUtils::RotateRight(contact.normal), contact.relativeVelocity);
    if (minTangentSpeed > 0 && std::fabs(tangentSpeed) < minTangentSpeed)
        return false;
    auto* player = actor.GetComponent<Player>();
    return !player || !player->ShouldPass(*this, contact);
}

void PassableCollisionHandler::CollisionIgnore(Actor& actor, const Actor::ContactInfo& contact)
{
    Super::CollisionIgnore(actor, contact);
    Vec2 up = rotatePassEffectToNormal ? contact.normal : contact.relativeVelocity;
    Pool::Spawn(passEffect.Get(), Vec3(contact.position), GeometryUtils::QuaternionFromUp(up));
}

void JumpPad::OnTriggerEnter(Collider2D& other)
{
    if (auto* actor = other.GetComponent<Actor>())
        actor->SetVelocity(actor->Velocity() + GetTransform().DirectionToWorld(Vec3(pushVelocity)).XY());
    if (auto* destroyable = other.GetComponent<AvalancheDestroyable>())
        destroyable->Destroy(other.GetComponent<Player>());
}

} // namespace vantrel
