#include "player/Player_Snowball.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "player/Actor_Snowball.h"
#include "player/PlayerManager.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/InteractionTrigger.h"
#include "player/effects/ActorEffects.h"
#include "presentation/audio/VOSource.h"
#include "presentation/effects/FXEffects.h"
#include "presentation/effects/FXTrail.h"

namespace vantrel {

FIELDS(Player_Snowball::BreakSettings, mounteeAttachment, mounteePrefab, lifeTime, minLifeTime, minSpeed,
       breakOnPassCategories, breakOnPassRadius, breakOnCollisionAbortCategories, effect)
FIELDS(Player_Snowball::SnowballEffectsSettings, ballTrail, cameraShake)
FIELDS(Player_Snowball, breakSettings, snowballEffectsSettings)

// Seconds. Hops over bumps throw up nothing.
static constexpr float MinAirTimeOfLandingEffect = 0.45f;

void Player_Snowball::OnCreated()
{
    Super::OnCreated();
    m_snowball = GetComponent<Actor_Snowball>();
    if (const FXTrail* trail = snowballEffectsSettings.ballTrail)
        m_ballTrailStartWidth = trail->startWidth;
    if (const FXCameraShake* shake = snowballEffectsSettings.cameraShake)
        m_cameraShakeDefaultMagnitude = shake->magnitude;
}

void Player_Snowball::OnEnabled()
{
    Super::OnEnabled();
    m_state = {};
    if (!breakSettings.breakOnPassCategories.empty())
        Listen(InteractionTrigger::Passed, &Player_Snowball::OnInteractionTriggerPassed);
    GetTransform().SetWorldRotation({});
}

float Player_Snowball::LiftInput() const { return GetActor().LiftInput(); }
void Player_Snowball::SetLiftInput(float liftInput) { GetActor().SetLiftInput(liftInput); }

float Player_Snowball::TimeToLiveRatio() const
{
    float lifeTime = breakSettings.lifeTime;
    return lifeTime > 0 ? 1 - m_state.lifeTimer / lifeTime : 0;
}

void Player_Snowball::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    UpdateGround();
    if (IsDisabling)
        return;
    UpdateEffects();
    m_state.lifeTimer += Time::FixedStep;
    bool isTooSlow =
        m_state.lifeTimer > breakSettings.minLifeTime && GetActor().Velocity().Length() <= breakSettings.minSpeed;
    if (m_state.lifeTimer >= breakSettings.lifeTime || isTooSlow)
        BreakSnowball(false);
}

void Player_Snowball::UpdateGround()
{
    if (GetActor().OnGround()) {
        bool hasLanded = m_state.airTimer > 0 && m_state.groundTimer <= 0;
        if (m_state.airTimer > MinAirTimeOfLandingEffect && GetActorEffects())
            GetActorEffects()->PlayLandingEffect(GetActor().LastGroundContactNormal());
        m_state.groundTimer += Time::FixedStep;
        m_state.airTimer = 0;
        if (hasLanded)
            Landed.Raise(*this);
    } else {
        bool hasLeft = m_state.groundTimer > 0 && m_state.airTimer <= 0;
        m_state.airTimer += Time::FixedStep;
        m_state.groundTimer = 0;
        if (hasLeft)
            LeftGround.Raise(*this);
    }
}

void Player_Snowball::UpdateEffects() const
{
    if (FXTrail* trail = snowballEffectsSettings.ballTrail) {
        if (GetActor().OnGround())
            trail->GetObject().SetActive(true);
        else
            trail->FadeAway();
        if (m_snowball)
            trail->SetStartWidth(m_ballTrailStartWidth * m_snowball->CurrentRadius());
    }
    float maxSpeed = GetActor().basePhysics.maxSpeed;
    if (snowballEffectsSettings.cameraShake && maxSpeed > 0)
        snowballEffectsSettings.cameraShake->magnitude =
            GetActor().Velocity().Length() / maxSpeed * m_cameraShakeDefaultMagnitude;
}

void Player_Snowball::OnAbortedCollision(const Actor::ContactInfo& contact)
{
    Super::OnAbortedCollision(contact);
    if (!IsDisabling && contact.collisionHandler &&
        Contains(breakSettings.breakOnCollisionAbortCategories, contact.collisionHandler->category))
        BreakSnowball(true);
}

void Player_Snowball::OnInteractionTriggerPassed(InteractionTrigger& trigger, Player&)
{
    if (m_snowball && m_snowball->CurrentRadius() >= breakSettings.breakOnPassRadius &&
        Contains(breakSettings.breakOnPassCategories, trigger.category))
        BreakSnowball(true);
}

Player* Player_Snowball::OnMount(Player& newPlayer)
{
    const Ref<Attachment>& rider = breakSettings.mounteeAttachment;
    if (!rider || !newPlayer.TryAttach(*rider, Arrival::ComesAlong))
        Pool::Spawn(breakSettings.mounteePrefab.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    return &newPlayer;
}

void Player_Snowball::BreakSnowball(bool collided)
{
    Player* prefab = PlayerManager::GetHeroPrefab();
    if (IsDisabling || !PlayerManager::CanReplace(*this, prefab))
        return;
    TransformUtils::SpawnAt(breakSettings.effect.Get(), &GetTransform());
    Vec3 position = collided || !m_snowball ? GetTransform().WorldPosition() : m_snowball->Centre();
    ChangeOfBody change(*this);
    auto riders = std::exchange(change.riders, {});
    Player* freed = change.To(prefab, position, {}, GetActor().Velocity(), IgnitionLevel());
    freed = freed->TryMount(riders, false);
    freed->PushAttachments(riders);
    SendVOEvent(VOEvent::AutoDismount, freed->VO());
    Pool::Spawn(breakSettings.mounteePrefab.Get(), position);
    if (collided)
        BreakOnCollision.Raise(*this);
}

} // namespace vantrel
