#include "threats/obstacles/MountainLauncherTrigger.h"

#include "core/GeometryUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/Player_Mounted.h"

namespace vantrel {

FIELDS(MountainLauncherTrigger, pivot, ignitionEffects, launchEffects, projectile, triggerThresholdDistance,
       minLaunchAngle, maxLaunchAngle, launchSpeed, mountRadius, aimTime, playerPrefab, fizzleEffectPrefab)

static void Show(const Ref<Object>& object, bool isShown)
{
    if (object)
        object->SetActive(isShown);
}

std::string MountainLauncherTrigger::FindFault() const
{
    return launchSpeed <= 0 ? "launchSpeed: above 0" : aimTime <= 0 ? "aimTime: above 0" : "";
}

void MountainLauncherTrigger::OnCreated()
{
    m_initialProjectilePosition = projectile->GetTransform().Position();
    m_initialProjectileRotation = projectile->GetTransform().Rotation();
    m_startingAngle = pivot->WorldEulerAngles().z;
}

void MountainLauncherTrigger::OnEnabled()
{
    pivot->SetWorldRotation(Quat::AngleAxis(m_startingAngle, Vec3::Forward));
    projectile->GetTransform().SetPosition(m_initialProjectilePosition);
    projectile->GetTransform().SetRotation(m_initialProjectileRotation);
    projectile->SetActive(true);
    Show(ignitionEffects, false);
    Show(launchEffects, false);
    SetState(State::Idle);
}

void MountainLauncherTrigger::SetState(State state)
{
    m_state = state;
    m_stateTimer = 0;
}

Vec3 MountainLauncherTrigger::GetTargetPos() const
{
    Player* player = PlayerManager::LivingPlayer();
    if (!player)
        return projectile->WorldPosition();
    Vec3 position = player->GetTransform().WorldPosition();
    float seconds = Distance(position, projectile->WorldPosition()) / launchSpeed;
    return position + Vec3(player->GetActor().Velocity()) * seconds;
}

void MountainLauncherTrigger::OnFixedStep()
{
    m_stateTimer += Time::FixedStep;
    Player* player = PlayerManager::LivingPlayer();
    switch (m_state) {
    case State::Idle:
        if (player &&
            player->GetTransform().WorldPosition().x >= GetTransform().WorldPosition().x + triggerThresholdDistance) {
            Show(ignitionEffects, true);
            SetState(State::Aiming);
        }
        break;
    case State::Aiming:
        if (player)
            Aim();
        else
            SetState(State::Disabled);
        break;
    case State::Following:
        if (player)
            Follow();
        else
            Fizzle();
        break;
    case State::Disabled: break;
    }
}

void MountainLauncherTrigger::Aim()
{
    float left = 1 - std::min(1.0f, m_stateTimer / aimTime);
    float eased = 1 - left * left;
    float angle = Angle(Vec3::Right, GetTargetPos() - pivot->WorldPosition());
    angle = Clamp(angle, minLaunchAngle, maxLaunchAngle);
    pivot->SetWorldRotation(Quat::AngleAxis(Lerp(m_startingAngle, angle, eased), Vec3::Forward));
    if (eased >= 1) {
        Show(launchEffects, true);
        SetState(State::Following);
    }
}

void MountainLauncherTrigger::Follow()
{
    Transform& shot = projectile->GetTransform();
    Vec3 way = GetTargetPos() - shot.WorldPosition();
    shot.SetWorldPosition(MoveTowards(shot.WorldPosition(), shot.WorldPosition() + way, launchSpeed * Time::FixedStep));
    if (way.Length() <= mountRadius)
        Mount();
    else
        shot.SetWorldRotation(GeometryUtils::QuaternionFromUp(Vec2{-way.y, way.x}.Normalized()));
}

void MountainLauncherTrigger::Fizzle()
{
    TransformUtils::InstantiateAt(fizzleEffectPrefab.Get(), &projectile->GetTransform());
    projectile->SetActive(false);
    SetState(State::Disabled);
}

void MountainLauncherTrigger::Mount()
{
    Player* player = PlayerManager::LivingPlayer();
    const Transform& shot = projectile->GetTransform();
    Player* newPlayer = player ? player->Mount(playerPrefab, shot.WorldPosition(), shot.WorldRotation(), false,
                                               {launchSpeed, 0}, nullptr, true)
                               : nullptr;
    if (newPlayer == player) {
        Fizzle();
        return;
    }
    // The time that the shot took is taken off the ride, but never all of it: nothing left would mean no end. The
    // body's own setting stays for its next life.
    float delay = playerPrefab->autoDismountSettings.delay;
    if (auto* ride = newPlayer->As<Player_Mounted>(); ride && delay > 0)
        ride->SetDetachTimer(std::max(delay - m_stateTimer, Time::FixedStep));
    projectile->SetActive(false);
    SetState(State::Disabled);
}

} // namespace vantrel
