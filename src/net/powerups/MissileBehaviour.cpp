#include "net/powerups/MissileBehaviour.h"

#include "core/PhysicsManager.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/Camera.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "net/SpeechBag.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"
#include "net/powerups/PowerupOwner.h"
#include "player/PlayerManager.h"
#include "player/contacts/Hazard.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/FXTrail.h"
#include "ui/core/GUIWorldSpaceLabel.h"

namespace vantrel {

FIELDS(MissileBehaviour, audioSourceSettings, iconName, spawnScreenPos, warningDuration, raycastToPlayerLayerMask,
       timeBetweenRaycasts, launchSound, launchVelocity, collisionLayerMask, collisionRadius, collisionKickNPC,
       powerupPrefabName, ownerLabelOffset, ownerLabelDuration, slowTimeIntroRange, slowTimeOutroRange, slowTimeAmount,
       slowTimeSounds, trail)

void MissileBehaviour::OnCreated()
{
    m_slowTimeRequestId = Concat(Name(), "_", Id());
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    ListenForLife(m_state.StateEntered, &MissileBehaviour::OnStateEntered);
}

void MissileBehaviour::OnEnabled()
{
    m_powerupOwner = GetComponent<PowerupOwner>();
    m_hazard = GetComponent<Hazard>();
    if (m_powerupOwner)
        Listen(m_powerupOwner->OwnerPlayerUIDChanged, &MissileBehaviour::OnOwnerChanged);
    else
        Log::Warning("Expected a PowerupOwner component on missile");
    if (!m_hazard)
        Log::Warning("Missile requires a Hazard component");
    Listen(PowerupManager::Ended, &MissileBehaviour::Leave);
    m_flight = {.spawnScreenPos = spawnScreenPos.GetRandomValue()};
    m_state.SetState(State::Warning, true);
    GetTransform().SetWorldRotation(Quat());
    WaitAtScreenEdge();
}

void MissileBehaviour::OnDisabled()
{
    HideOwnerLabel();
    SetTimeScale(1);
    m_audio->Stop();
}

void MissileBehaviour::OnStateEntered(State state)
{
    // The trail begins anew with each flight, and draws nothing while the missile waits.
    if (trail)
        trail->GetObject().SetActive(state == State::Launched);
}

void MissileBehaviour::OnOwnerChanged()
{
    HideOwnerLabel();
    m_ownerLabel = m_powerupOwner->AddLabel(iconName, GetObject(), ownerLabelOffset, "missile");
    m_flight.ownerLabelTimer = ownerLabelDuration;
}

void MissileBehaviour::HideOwnerLabel()
{
    if (m_ownerLabel)
        std::exchange(m_ownerLabel, nullptr)->HideLabel();
}

void MissileBehaviour::OnLateFrame()
{
    Player* player = PlayerManager::LivingPlayer();
    if (m_flight.isOver)
        return;
    if (!player)
        return Miss(false);
    if (m_state.State() == State::Launched)
        return FlyAt(*player);
    WaitAtScreenEdge();
    m_flight.ownerLabelTimer -= Time::Delta();
    if (m_flight.ownerLabelTimer <= 0)
        HideOwnerLabel();
    if (m_state.StateGameTime() < warningDuration || Time::Now() - m_flight.lastRaycastTime < timeBetweenRaycasts)
        return;
    m_flight.lastRaycastTime = Time::Now();
    if (!SeesPlayer(*player))
        return;
    m_state.SetState(State::Launched);
    HideOwnerLabel();
    SoundManager::PlaySound(launchSound, SoundGroup::World);
}

// The missile waits in the sky: in the lower half of the picture while a powerup has turned that upside down.
void MissileBehaviour::WaitAtScreenEdge()
{
    MainCamera* camera = MainCamera::Instance();
    if (!camera)
        return;
    Vec2 place = m_flight.spawnScreenPos - Vec2(0.5f, 0.5f);
    float depth = GetTransform().WorldPosition().z;
    Vec3 world = camera->GetCamera().ViewportToWorld({0.5f + place.x * camera->HPerspScale(),
                                                      0.5f + place.y * camera->VPerspScale(),
                                                      depth - camera->GetTransform().WorldPosition().z});
    GetTransform().SetWorldPosition({world.x, world.y, depth});
}

bool MissileBehaviour::SeesPlayer(const Player& player) const
{
    Vec2 from = GetTransform().WorldPosition().XY(), to = player.GetTransform().WorldPosition().XY();
    RayHit2D hit;
    PhysicsManager& physics = *PhysicsManager::Instance();
    return Physics2D::RayCast(from, to - from, (to - from).Length(), raycastToPlayerLayerMask, {&hit, 1}) == 0 &&
           !physics.IsPointInCave(to) && !physics.IsPointInCave(from);
}

Vec2 MissileBehaviour::InterceptionPoint(Vec2 from, float speed, Vec2 target, Vec2 targetVelocity)
{
    Vec2 way = target - from;
    float a = targetVelocity.SqrLength() - speed * speed, b = 2 * Dot(targetVelocity, way), c = way.SqrLength();
    float root = std::sqrt(b * b - 4 * a * c);
    float t1 = (-b + root) / (2 * a), t2 = (-b - root) / (2 * a);
    float time = t1 > 0 && t1 < t2 ? t1 : t2;
    return std::isfinite(time) && time > 0 ? target + targetVelocity * time : target;
}

void MissileBehaviour::FlyAt(const Player& player)
{
    Vec3 position = GetTransform().WorldPosition();
    Vec2 aim = InterceptionPoint(position.XY(), launchVelocity, player.GetTransform().WorldPosition().XY(),
                                 player.GetActor().Velocity());
    Vec2 direction = (aim - position.XY()).Normalized();
    GetTransform().SetWorldPosition(position + Vec3(direction * (launchVelocity * Time::Delta())));
}

void MissileBehaviour::OnFixedStep()
{
    if (m_state.State() != State::Launched || m_flight.isOver)
        return;
    Vec2 position = GetTransform().WorldPosition().XY();
    // The hero's magnet reaches farther than he does, and may be met first.
    std::array<Collider2D*, 8> met;
    int count = Physics2D::OverlapCircle(position, collisionRadius, collisionLayerMask, met);
    for (Collider2D* one : std::span(met).first(size_t(count))) {
        if (auto* player = one->GetComponent<Player>())
            return HitPlayer(*player);
        if (auto* other = one->GetComponent<Actor>()) {
            other->ApplyJumpImpulse(collisionKickNPC);
            other->SendVOEvent(VOEvent::Collide);
            return Miss(true);
        }
    }
    auto ground = PhysicsManager::Instance()->GetGroundHeight(position.x);
    if (ground && position.y <= *ground)
        return Miss(true);
    UpdateSlowTime(position);
}

void MissileBehaviour::HitPlayer(Player& player)
{
    // The hit gives the missile back to the pool, and its owner is forgotten.
    int owner = m_powerupOwner ? m_powerupOwner->OwnerPlayerUID() : 0;
    bool isHurt = m_hazard && m_hazard->CanHurt(player);
    m_flight.isOver = true;
    if (m_hazard)
        isHurt = player.Hit(*m_hazard) && isHurt;
    SetTimeScale(1);
    Answer(owner, isHurt);
}

void MissileBehaviour::Miss(bool isAnswered)
{
    int owner = m_powerupOwner ? m_powerupOwner->OwnerPlayerUID() : 0;
    m_flight.isOver = true;
    HideOwnerLabel();
    SetTimeScale(1);
    if (isAnswered)
        Answer(owner, false);
    if (m_hazard)
        m_hazard->OnHit(false);
}

void MissileBehaviour::Leave() { Pool::Despawn(this); }

// The player who was meant says something to the one who sent the missile.
void MissileBehaviour::Answer(int ownerPlayerUID, bool wasPlayerHit) const
{
    const Powerup* powerup = PowerupManager::FindPowerup(powerupPrefabName);
    SpeechBag* speech = !powerup ? nullptr : wasPlayerHit ? powerup->speechOnHit.Get() : powerup->speechOnDenied.Get();
    if (speech && ownerPlayerUID != 0)
        return speech->Speak(ownerPlayerUID);
    Log::Warning("Could not send return speech... powerup:", powerup ? "yes" : "null",
                 ", speech:", speech ? "yes" : "null", ", owner:", ownerPlayerUID, ", hitPlayer:", wasPlayerHit);
}

void MissileBehaviour::UpdateSlowTime(Vec2 position)
{
    const Player* player = PlayerManager::LivingPlayer();
    if (!player)
        return SetTimeScale(1);
    float distance = (player->GetTransform().WorldPosition().XY() - position).Length();
    float speed = 1;
    if (slowTimeIntroRange.IsInRange(distance))
        speed = slowTimeIntroRange.GetNormalisedValue(distance);
    else if (slowTimeOutroRange.IsInRange(distance))
        speed = 1 - slowTimeOutroRange.GetNormalisedValue(distance);
    else if (distance <= slowTimeIntroRange.min && distance >= slowTimeOutroRange.max)
        speed = 0;
    if (speed < 1 && !std::exchange(m_flight.hasStartedSlowTime, true) && !slowTimeSounds.empty()) {
        m_audio->Stop();
        if (const Ref<Sound>& sound = Random::Pick(slowTimeSounds); sound && sound->clip)
            m_audio->PlayOneShot(sound->clip);
    }
    SetTimeScale(Lerp(slowTimeAmount, 1, speed));
}

void MissileBehaviour::SetTimeScale(float scale) const { TimeScaleManager::SetTimeScale(m_slowTimeRequestId, scale); }

} // namespace vantrel
