#include "player/Actor.h"

#include "core/GUIUtils.h"
#include "core/GeometryUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/contacts/CollisionHandler.h"
#include "player/effects/ActorEffects.h"
#include "player/effects/FXWaterEffects.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

using BasePhysics = Actor::BasePhysics;
using BurnSettings = Actor::BurnSettings;
using ActorVOSettings = Actor::ActorVOSettings;
using ModelEventSettings = Actor::ModelEventSettings;
FIELDS(BasePhysics, sweepTestLayerMask, groundRaycastLayerMask, initialVelocity, maxSpeed, gravityScale, suction,
       ceilingContactTimeThreshold, waterContactTimeThreshold, collideWithRails, breakOnTouchCategories,
       breakOnTouchNormalAngleThreshold, destroyOnBreakCategories)
FIELDS(BurnSettings, immuneToBurn, multiplyVelocityOnBurn, launchVelocity, extraMaxSpeed, burnDuration)
FIELDS(ActorVOSettings, enableInitialVO, initialVODelay, enableChatterVO, minTimeBetweenChatterVO,
       maxTimeBetweenChatterVO)
FIELDS(ModelEventSettings, jumpEvents)
FIELDS(Actor, GroundContactTimeThreshold, basePhysics, model, modelEventSettings, grindAnimationMaterials, burnSettings,
       waterEffectsPrefab, voSettings)

static PerGame<std::vector<Actor*>> s_allActors;

const std::vector<Actor*>& Actor::AllActors() { return *s_allActors; }

// Seconds after a jump in which the ground is not met again.
static constexpr double JumpIgnoresGroundFor = 0.1;

std::string Actor::FindFault() const
{
    if (GetComponent<Body2D>() && GetComponent<Collider2D>())
        return {};
    return "an actor needs a Body2D and a collider beside it";
}

void Actor::OnCreated()
{
    m_collider = GetComponent<Collider2D>();
    m_rigidbody = GetComponent<Body2D>();
    m_effects = GetComponent<ActorEffects>();
    m_startingLayer = GetObject().Layer();
    m_minHeightAboveGround = MinHeightAboveGround();
    m_waterEffects = TransformUtils::Instantiate(waterEffectsPrefab.Get(), &GetTransform());
    if (m_waterEffects)
        m_waterEffects->SetActor(*this);
}

void Actor::OnEnabled()
{
    // What the body met last can still be asked for in its next life.
    Life life;
    life.lastGround.collider = m_life.lastGround.collider;
    life.lastGround.normalSpeed = m_life.lastGround.normalSpeed;
    m_life = life;
    // Until the first frame finds the ground, or shadow and spray would begin at the world's origin.
    m_life.pointBelow = GetTransform().WorldPosition();

    m_life.initialVOTimer = voSettings.enableChatterVO ? voSettings.initialVODelay : 0;
    m_life.chatterVOTimer =
        Random::Range(voSettings.minTimeBetweenChatterVO, voSettings.maxTimeBetweenChatterVO) + m_life.initialVOTimer;
    m_life.currentGroundSuction = basePhysics.suction;
    SetVelocity(basePhysics.initialVelocity);
    GetObject().SetLayer(m_startingLayer);
    m_rigidbody->SetSimulated(true);
    m_rigidbody->SetGravityScale(0);

    s_allActors->push_back(this);
    ActorEnabled.Raise(*this);
}

void Actor::OnDisabled()
{
    std::erase(*s_allActors, this);
    // burnTimer stays, as goals still ask whether a body that was exchanged was burning.
    LowerMaxSpeed();
    ActorDisabled.Raise(*this);
}

Vec2 Actor::Velocity() const { return m_rigidbody->Velocity() + m_life.velocityDelta; }
void Actor::SetVelocity(Vec2 velocity) { m_life.velocityDelta = velocity - m_rigidbody->Velocity(); }
float Actor::Rotation() const { return m_rigidbody->Rotation() + m_life.rotationDelta; }
void Actor::SetRotation(float degrees) { m_life.rotationDelta = degrees - m_rigidbody->Rotation(); }
float Actor::CurrentDrag() const { return m_rigidbody->Drag(); }
void Actor::SetCurrentDrag(float drag) { m_rigidbody->SetDrag(drag); }

bool Actor::OnGround() const { return Time::Now() - m_life.lastGround.time <= GroundContactTimeThreshold; }
bool Actor::OnGroundNextStep() const
{
    double untilStep = Time::IsInFixedStep() ? 0 : double(1 - Time::StepFraction()) * Time::FixedStep;
    return Time::Now() + untilStep - m_life.lastGround.time <= GroundContactTimeThreshold;
}
bool Actor::OnGroundRightNow() const { return Time::Now() - m_life.lastGround.time <= 0; }
bool Actor::OnCeiling() const
{
    return Time::Now() - m_life.lastCeilingContactTime <= basePhysics.ceilingContactTimeThreshold;
}
bool Actor::InWater() const { return Time::Now() - m_life.lastWater.time <= basePhysics.waterContactTimeThreshold; }

float Actor::MinHeightAboveGround() const
{
    if (m_minHeightAboveGround)
        return *m_minHeightAboveGround;
    const auto* collider = GetComponent<Collider2D>();
    // The bounds of a template that never was in the world are its shape's.
    return collider ? GetTransform().WorldPosition().y - collider->GetBounds().min.y : 0;
}

// Whatever was below may be gone by now, and the world may have been shifted.
RayHit2D Actor::LastGroundRaycastResult() const
{
    RayHit2D hit = m_life.groundRaycastResult;
    hit.point = hit.centroid = m_life.pointBelow.XY();
    hit.collider = m_life.colliderBelow;
    hit.body = hit.collider ? hit.collider->GetBody() : nullptr;
    return hit;
}

ActorEffects* Actor::Effects() const { return m_effects; }
CollisionHandler* Actor::LastGroundContactCollisionHandler() const { return m_life.lastGround.collisionHandler; }

VOSource* Actor::VO() const { return model && model->Mesh() ? model->Mesh()->VO() : nullptr; }

void Actor::SendVOEvent(VOEvent ev, VOSource* target)
{
    if (VOSource* source = VO())
        source->HandleVOEvent(ev, target);
}

void Actor::IgnoreCollision(Collider2D* other, bool ignore)
{
    if (m_collider && other)
        m_collider->SetIgnoring(*other, ignore);
}

// The whole step of a body, in its order.
void Actor::TakeStep()
{
    float step = Time::FixedStep;
    m_life.settledVelocity = m_rigidbody->Velocity();
    LeaveLines();

    OnUpdateMovement();
    if (!IsActiveAndEnabled())
        return;
    UpdateBurning();
    if (OnGround() && m_life.currentGroundSuction > 0)
        SetVelocity(Velocity() - LastGroundContactNormal() * (m_life.currentGroundSuction * step));

    // Heavy bodies fall more slowly: this one impulse is not scaled by the mass.
    m_rigidbody->SetGravityScale(0);
    m_rigidbody->AddImpulse(Physics2D::Gravity() * (basePhysics.gravityScale.Value() * step));
    m_rigidbody->AddImpulse(std::exchange(m_life.velocityDelta, {}) * m_rigidbody->Mass());
    m_rigidbody->MoveRotation(m_rigidbody->Rotation() + std::exchange(m_life.rotationDelta, 0));
    LimitSpeed();

    SweepForCollisions();
    if (!IsActiveAndEnabled())
        return;
    m_life.lastVelocity = m_rigidbody->Velocity();
    m_life.isOffScreen = !CameraUtils::IsPointVisible(GetTransform().WorldPosition());
}

void Actor::BeginWith(Vec2 velocity)
{
    m_rigidbody->SetVelocity(velocity);
    SetVelocity(velocity);
    m_life.lastVelocity = velocity;
}

void Actor::LimitSpeed()
{
    Vec2 velocity = m_rigidbody->Velocity();
    float speed = velocity.Length();
    float maxSpeed = basePhysics.maxSpeed;
    if (speed > maxSpeed)
        m_rigidbody->AddImpulse(velocity * ((maxSpeed - speed) / speed * m_rigidbody->Mass()));
}

// Lets handlers refuse what lies on the way before it stops the body.
void Actor::SweepForCollisions()
{
    auto* circle = m_collider ? m_collider->As<CircleCollider2D>() : nullptr;
    Vec2 velocity = m_rigidbody->Velocity();
    float speed = velocity.Length();
    if (!circle || basePhysics.sweepTestLayerMask == LayerMask() || speed <= 0)
        return;
    std::array<RayHit2D, MaxCollisionSweepResultCount> hits;
    int count = Physics2D::CircleCast(m_rigidbody->Position(), circle->Radius(), velocity / speed,
                                      speed * Time::FixedStep, basePhysics.sweepTestLayerMask, hits);
    std::array<Ref<Collider2D>, MaxCollisionSweepResultCount> colliders;
    for (int i = 0; i < count; i++)
        colliders[size_t(i)] = hits[size_t(i)].collider;

    for (int i = 0; i < count && IsActiveAndEnabled(); i++) {
        const RayHit2D& hit = hits[size_t(i)];
        Collider2D* other = colliders[size_t(i)];
        if (!other || other == m_collider || other->IsTrigger() || m_collider->IsIgnoring(*other))
            continue;
        auto* handler = other->GetComponent<CollisionHandler>();
        if (!handler)
            continue;
        // isGroundContact and isCeilingContact stay as the last contact had them.
        m_contactInfo.collider = other;
        m_contactInfo.collisionHandler = handler;
        m_contactInfo.position = hit.point;
        m_contactInfo.normal = hit.normal;
        m_contactInfo.relativeVelocity = m_rigidbody->VelocityAt(hit.point);
        if (const Body2D* body = other->GetBody())
            m_contactInfo.relativeVelocity -= body->VelocityAt(hit.point);
        m_contactInfo.normalSpeed = -Dot(m_contactInfo.relativeVelocity, hit.normal);
        if (!handler->CollisionTest(*this, m_contactInfo)) {
            OnContactAbort(m_contactInfo);
            AbortedCollision.Raise(m_contactInfo);
        }
    }
}

void Actor::FillContact(Collider2D& other, const ContactPoint2D& point)
{
    m_contactInfo.isGroundContact = point.normal.y > 0;
    m_contactInfo.isCeilingContact = !m_contactInfo.isGroundContact;
    m_contactInfo.collider = &other;
    m_contactInfo.collisionHandler = other.GetComponent<CollisionHandler>();
    m_contactInfo.position = point.position;
    m_contactInfo.normal = point.normal;
    m_contactInfo.relativeVelocity = m_life.lastVelocity;
    m_contactInfo.normalSpeed = -Dot(m_life.lastVelocity, point.normal);
}

void Actor::OnContactBegin(const Contact2D& contact)
{
    if (!contact.isEnabled)
        return;
    Ref<Collider2D> other = contact.other;
    for (const ContactPoint2D& point : contact.points) {
        // A listener to the last contact may have exchanged the body.
        if (!IsActiveAndEnabled() || !other)
            return;
        FillContact(*other, point);
        CollisionHandler* handler = m_contactInfo.collisionHandler;
        if (!handler || handler->CollisionTest(*this, m_contactInfo)) {
            OnContactHit(m_contactInfo);
            Collided.Raise(m_contactInfo);
            if (m_contactInfo.collisionHandler && IsActiveAndEnabled())
                m_contactInfo.collisionHandler->CollisionEnter(*this, m_contactInfo);
        } else {
            // Physics has already slowed the body: it gets back what it had.
            SetVelocity(m_contactInfo.relativeVelocity);
            OnContactAbort(m_contactInfo);
            AbortedCollision.Raise(m_contactInfo);
        }
    }
}

void Actor::OnContactStay(const Contact2D& contact)
{
    if (!contact.isEnabled)
        return;
    Ref<Collider2D> other = contact.other;
    for (const ContactPoint2D& point : contact.points) {
        if (!IsActiveAndEnabled() || !other)
            return;
        FillContact(*other, point);
        RecordContact();
        if (m_contactInfo.collisionHandler)
            m_contactInfo.collisionHandler->CollisionStay(*this, m_contactInfo);
    }
}

void Actor::OnTriggerEnter(Collider2D& other)
{
    if (auto* trigger = other.GetComponent<CollisionHandlerTrigger>(); trigger && trigger->handler)
        trigger->handler->TriggerEnter(*this);
}

void Actor::OnTriggerExit(Collider2D& other)
{
    if (auto* trigger = other.GetComponent<CollisionHandlerTrigger>(); trigger && trigger->handler)
        trigger->handler->TriggerExit(*this);
}

void Actor::OnContactHit(ContactInfo& contact)
{
    RecordContact();
    if (contact.isGroundContact && m_effects)
        m_effects->CalculateSurfaceEffect();
}

void Actor::OnContactAbort(ContactInfo& contact)
{
    // The handler may make the body meet something else, which overwrites the record.
    Ref<CollisionHandler> handler = contact.collisionHandler;
    if (!handler)
        return;
    handler->CollisionIgnore(*this, contact);
    if (handler && handler->CreateTriggerWhenCreated() && IsActiveAndEnabled())
        m_life.passing.push_back({handler, Time::Now()});
}

// A line that let the body through is solid for it again once it leaves the line's trigger. A fast body is beyond a
// thin line before the trigger has felt it, and is found here.
void Actor::LeaveLines()
{
    std::erase_if(m_life.passing, [this](const Passing& passing) {
        CollisionHandler* handler = passing.handler;
        Collider2D* line = handler ? handler->GetCollider() : nullptr;
        if (!line || !m_collider->IsIgnoring(*line))
            return true;
        if (Time::Now() - passing.since < 2.5 * Time::FixedStep)
            return false;
        std::array<Collider2D*, 32> touched;
        int count = Physics2D::OverlapCircle(m_rigidbody->Position(), MinHeightAboveGround() + 0.1f,
                                             Physics2D::DefaultLayers(), touched);
        if (std::find(touched.begin(), touched.begin() + count, line) != touched.begin() + count)
            return false;
        handler->TriggerExit(*this);
        return true;
    });
}

void Actor::RecordContact()
{
    double now = Time::Now();
    ContactInfo& contact = m_contactInfo;
    if (m_effects)
        m_effects->Knock(contact.collider->material, contact.position, contact.normal, contact.normalSpeed);
    if (!contact.isGroundContact) {
        m_life.lastCeilingContactTime = now;
        return;
    }
    if (now - m_life.jumpStartTime <= JumpIgnoresGroundFor)
        return;
    // A normal that suddenly turns far clockwise is an edge that the body rolls over: the old one holds.
    float rotation = GeometryUtils::RotationFromUp(contact.normal);
    bool isFresh = now - m_life.lastGround.time <= Time::FixedStep + 0.0001;
    if (isFresh && DeltaAngle(rotation, m_life.lastGround.normalRotation) > 30) {
        contact.normal = m_life.lastGround.normal;
        rotation = m_life.lastGround.normalRotation;
    }
    m_life.lastGround = {now,      Vec3(contact.position),     contact.normal,   contact.normalSpeed,
                         rotation, contact.collider->material, contact.collider, contact.collisionHandler};
}

void Actor::ApplyJumpImpulse(Vec2 impulse)
{
    SetVelocity(Velocity() + impulse);
    m_life.lastGround.time = Never;
    m_life.lastWater.time = Never;
    m_life.currentGroundSuction = 0;
    m_life.jumpStartTime = Time::Now();
}

void Actor::TouchWater(Vec2 position, Vec2 normal, float depth, float submergeSpeed)
{
    bool wasInWater = InWater();
    m_life.lastWater = {Time::Now(), normal, depth, submergeSpeed};
    if (!wasInWater)
        OnEnterWater(position, normal);
}

void Actor::OnEnterWater(Vec2 waterPosition, Vec2 waterNormal)
{
    if (m_waterEffects)
        m_waterEffects->Splash(Vec3(waterPosition), Vec3(waterNormal), -Dot(Velocity(), waterNormal));
}

void Actor::ModifyMaxSpeedWhenBurning(float& maxSpeed)
{
    maxSpeed += Clamp01(m_life.burnTimer / burnSettings.burnDuration) * burnSettings.extraMaxSpeed;
}

void Actor::LowerMaxSpeed()
{
    if (std::exchange(m_isMaxSpeedRaised, false))
        basePhysics.maxSpeed.addCallback.Remove(this, &Actor::ModifyMaxSpeedWhenBurning);
}

void Actor::OnBurn()
{
    if (!burnSettings.immuneToBurn) {
        if (!std::exchange(m_isMaxSpeedRaised, true))
            basePhysics.maxSpeed.addCallback.Add(this, &Actor::ModifyMaxSpeedWhenBurning);
        m_life.burnTimer = burnSettings.burnDuration;
        Vec2 velocity = Velocity() * burnSettings.multiplyVelocityOnBurn;
        velocity = {std::max(velocity.x, burnSettings.launchVelocity.x),
                    std::max(velocity.y, burnSettings.launchVelocity.y)};
        SetVelocity(velocity);
        if (m_effects)
            m_effects->SetBurnAmount(1);
        SendVOEvent(VOEvent::Burn);
        SetLiftInput(0);
        SetRotation(GeometryUtils::RotationFromRight(velocity));
    }
    Burned.Raise();
}

// The time runs on although the body may have become immune meanwhile.
void Actor::UpdateBurning()
{
    if (m_life.burnTimer <= 0)
        return;
    m_life.burnTimer = std::max(m_life.burnTimer - Time::FixedStep, 0.0f);
    float share = Clamp01(m_life.burnTimer / burnSettings.burnDuration);
    if (m_life.burnTimer <= 0) {
        LowerMaxSpeed();
    } else if (IsBurning()) {
        SetLiftInput(0);
        SetRotation(GeometryUtils::RotationFromRight(Velocity()));
    }
    if (m_effects)
        m_effects->SetBurnAmount(share);
}

void Actor::OnFrame()
{
    UpdateAnimator();
    UpdateHeightAboveGround();
    UpdateVO();
    OnUpdateVisuals();
}

void Actor::SetModelBool(const char* parameter, bool value) const
{
    if (model)
        model->SetBool(parameter, value);
}

void Actor::UpdateAnimator() const
{
    if (!model)
        return;
    float maxSpeed = basePhysics.maxSpeed;
    bool isOnGround = OnGround();
    bool grinds = isOnGround && Contains(grindAnimationMaterials, m_life.lastGround.material);
    model->SetBool("in_water", InWater());
    model->SetBool("on_ground", isOnGround);
    model->SetFloat("rotation", GetTransform().WorldEulerAngles().z);
    model->SetFloat("speed", maxSpeed > 0 ? Velocity().Length() / maxSpeed : 0);
    model->SetBool("grind", grinds);
    model->SetBool("above_water", m_life.lastWater.depth + m_life.lastHeightAboveGround > 3);
}

void Actor::UpdateHeightAboveGround()
{
    RayHit2D below;
    bool isOverGround = Physics2D::RayCast(GetTransform().WorldPosition().XY(), {0, -1}, MaxGroundRaycastDistance,
                                           basePhysics.groundRaycastLayerMask, {&below, 1}, {0, 0}) > 0;
    m_life.groundRaycastResult = below;
    m_life.pointBelow = Vec3(below.point);
    m_life.colliderBelow = below.collider;
    if (isOverGround) {
        m_life.lastHeightAboveGround = std::max(0.0f, below.distance - MinHeightAboveGround());
    } else if (ReturnFromBelow()) {
        m_life.lastHeightAboveGround = 0;
    } else {
        m_life.lastHeightAboveGround = MaxGroundRaycastDistance - MinHeightAboveGround();
        GroundMissing.Raise();
    }
}

// With ground only above it, the body has fallen through. False when there is none.
bool Actor::ReturnFromBelow()
{
    RayHit2D above;
    if (Physics2D::RayCast(GetTransform().WorldPosition().XY(), {0, 1}, MaxGroundRaycastDistance,
                           basePhysics.groundRaycastLayerMask, {&above, 1}) == 0)
        return false;
    GetTransform().Move(Vec3(Vec2{0, above.distance} - above.normal * (MinHeightAboveGround() + 0.1f)));
    // Its speed into the ground goes, or it would fall through again at once.
    SetVelocity(Velocity() - above.normal * std::max(0.0f, Dot(Velocity(), above.normal)));
    return true;
}

void Actor::UpdateVO()
{
    float delta = Time::Delta();
    if (voSettings.enableInitialVO && m_life.initialVOTimer > 0) {
        m_life.initialVOTimer -= delta;
        if (m_life.initialVOTimer <= 0)
            SendVOEvent(VOEvent::Initial);
    }
    if (!voSettings.enableChatterVO)
        return;
    m_life.chatterVOTimer -= delta;
    if (m_life.chatterVOTimer <= 0) {
        SendVOEvent(VOEvent::Chatter);
        m_life.chatterVOTimer = Random::Range(voSettings.minTimeBetweenChatterVO, voSettings.maxTimeBetweenChatterVO);
    }
}

} // namespace vantrel
