#include "threats/obstacles/DoorTrigger.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/Player_Tumble.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "presentation/audio/SoundEffect.h"

namespace vantrel {

FIELDS(DoorTrigger, doorCategory, doorPivot, doorStartYaw, doorEndYaw, doorRotationAxis, doorOpeningDuration, openSound,
       reopenSound, randomSounds, randomSoundChance, openEffectPrefab, igniteOnTrigger, ownerDestroyable)

void DoorTrigger::OnCreated()
{
    m_soundEffect = GetComponent<SoundEffect>();
    m_randomSoundIndex = randomSounds.empty() ? 0 : Random::Range(0, int(randomSounds.size()));
}

void DoorTrigger::OnEnabled()
{
    m_state = State::Closed;
    m_stateTimer = 0;
    Turn(doorStartYaw);
}

void DoorTrigger::Turn(float yaw)
{
    if (doorPivot)
        doorPivot->SetRotation(Quat::AngleAxis(yaw, doorRotationAxis));
}

void DoorTrigger::PlaySound(const Ref<Sound>& sound)
{
    if (sound && m_soundEffect)
        m_soundEffect->PlaySound(sound);
}

void DoorTrigger::OnTriggerEnter(Collider2D& other)
{
    if (auto* player = other.GetComponent<Player>()) {
        OpenDoor();
        OnPlayerTrigger(*player);
    } else if (auto* actor = other.GetComponent<Actor>(); actor && !actor->IsOffScreen()) {
        OpenDoor();
    }
}

void DoorTrigger::OpenDoor()
{
    if (m_state == State::Closed)
        PlaySound(openSound);
    else if (m_state == State::Open)
        PlaySound(reopenSound);

    if (Random::Value() <= randomSoundChance && !randomSounds.empty()) {
        PlaySound(randomSounds[size_t(m_randomSoundIndex)]);
        m_randomSoundIndex = (m_randomSoundIndex + 1) % int(randomSounds.size());
    }
    if (m_state == State::Closed && openEffectPrefab)
        TransformUtils::SpawnAt(openEffectPrefab.Get(), &GetTransform());
    // Also one that is open already swings anew.
    m_state = State::Opening;
    m_stateTimer = 0;
}

void DoorTrigger::OnPlayerTrigger(Player& player)
{
    // The body of a caught hero rolls on through the door. That counts for nothing.
    if (player.IsCaught())
        return;
    if (igniteOnTrigger && !player.As<Player_Tumble>())
        player.Ignite(Player::Level::Red);
    OnPlayerOpenDoor.Raise(player, *this);
}

void DoorTrigger::OnFixedStep()
{
    if (m_state != State::Opening)
        return;
    m_stateTimer += Time::FixedStep;
    if (m_stateTimer > doorOpeningDuration)
        m_state = State::Open;
    Turn(m_state == State::Open ? doorEndYaw : Lerp(doorStartYaw, doorEndYaw, m_stateTimer / doorOpeningDuration));
}

} // namespace vantrel
