#include "net/powerups/PowerupKinds.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "net/powerups/PowerupOwner.h"
#include "player/MountPose.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "threats/MagnetBackpack.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(Powerup_Timed, duration)
FIELDS(Powerup_Confusion, soundOnEnable, soundOnDisable)
FIELDS(Powerup_Flip)
FIELDS(Powerup_ReverseControls)
FIELDS(Powerup_SuperBlueBoost)
FIELDS(Powerup_Magnet, magnetBackpackPrefab)
FIELDS(Powerup_Slap, effect)
FIELDS(Powerup_PocketMount, playerAssetRef, playerReferenceName, minSpeed, startIgnited, minPitch, maxPitch)
FIELDS(Powerup_Missile, prefab)
FIELDS(Powerup_Obelisk, spawnParams)

std::string Powerup_Timed::FindFault() const { return duration > 0 ? "" : "duration: expected more than 0 seconds"; }

void Powerup_Timed::OnEnabled()
{
    Invoke(&Powerup_Timed::Expire, duration);
    OnBegin(++(*s_refCount)[&GetType()] == 1);
}

void Powerup_Timed::OnDisabled()
{
    CancelInvokes();
    if (--(*s_refCount)[&GetType()] == 0)
        OnEnd();
}

void Powerup_Confusion::OnBegin(bool isFirst)
{
    SetConfused(true);
    // A frame later, so that the sound of its use comes first.
    if (isFirst)
        Invoke(&Powerup_Confusion::PlayEnableSound, 0);
}

void Powerup_Confusion::PlayEnableSound() { SoundManager::PlaySound(soundOnEnable, SoundGroup::UI); }

void Powerup_Confusion::OnEnd()
{
    SetConfused(false);
    SoundManager::PlaySound(soundOnDisable, SoundGroup::UI);
}

void Powerup_Flip::SetConfused(bool isConfused)
{
    if (MainCamera* camera = MainCamera::Instance())
        camera->SetFlipVertical(isConfused);
}

void Powerup_ReverseControls::SetConfused(bool isConfused) { *Player::ReverseControls = isConfused; }

void Powerup_SuperBlueBoost::OnBegin(bool)
{
    if (Player* player = PlayerManager::LivingPlayer())
        player->Ignite(Player::Level::SuperBlue);
}

void Powerup_SuperBlueBoost::OnEnd()
{
    if (Player* player = Player::Instance(); player && player->IgnitionLevel() == Player::Level::SuperBlue)
        player->Douse();
}

void Powerup_Magnet::OnBegin(bool) { Invoke(&Powerup_Magnet::PutOnBackpack, 0); }

void Powerup_Magnet::PutOnBackpack()
{
    if (s_magnetBackpackInstance->Get())
        return;
    const Player* player = Player::Instance();
    *s_magnetBackpackInstance =
        Pool::Spawn(&magnetBackpackPrefab->GetObject(), player ? player->GetTransform().WorldPosition() : Vec3());
}

void Powerup_Magnet::OnEnd() { s_magnetBackpackInstance->Despawn(); }

void Powerup_Slap::OnEnabled()
{
    if (Player* player = PlayerManager::LivingPlayer()) {
        player->TakeDamage(Player::IgnoreInvulnerability);
        // The damage may have given the hero another body.
        TransformUtils::InstantiateAt(effect.Get(), &Player::Instance()->GetTransform());
    }
    Pool::Despawn(this);
}

void Powerup_PocketMount::OnCreated()
{
    if (const Player* player = PlayerManager::LivingPlayer()) {
        MountPose pose = MountPose::Of(*player, minPitch, maxPitch, minSpeed);
        m_rotation = pose.rotation;
        m_velocityOverride = pose.velocityOverride;
    }
    m_playerReferenceAsset = AssetManager::LoadAssetAsync<PlayerReference>(
        playerAssetRef, Asset::LoadedCallback(this, &Powerup_PocketMount::OnPlayerReferenceLoaded));
}

void Powerup_PocketMount::OnPlayerReferenceLoaded(Asset* asset)
{
    Player* player = PlayerManager::LivingPlayer();
    if (!asset || !asset->IsLoaded())
        Log::Error("Could not find player reference: ", playerReferenceName);
    else if (player)
        player->Mount(asset->Prefab->playerPrefab, player->GetTransform().WorldPosition(), m_rotation, startIgnited,
                      m_velocityOverride, nullptr, true);
    Pool::Despawn(this);
}

void Powerup_PocketMount::OnDestroyed()
{
    AssetManager::ReleaseAsset(m_playerReferenceAsset,
                               Asset::LoadedCallback(this, &Powerup_PocketMount::OnPlayerReferenceLoaded));
}

// Notes on a missile or the like who has sent it: he is the one whom its victim answers.
static void NameOwner(Object& sent, int ownerPlayer, const char* what)
{
    if (auto* owner = sent.GetComponent<PowerupOwner>())
        owner->SetOwnerPlayerUID(ownerPlayer);
    else
        Log::Warning("Could not set owner player UID on ", what, "; return speech will not work");
}

void Powerup_Missile::OnPowerupApplied(int ownerPlayer)
{
    Super::OnPowerupApplied(ownerPlayer);
    Pool::Despawn(this);
    if (!PlayerManager::LivingPlayer())
        return Log::Warning("Not spawning missile because there is no player");
    if (Object* missile = Pool::Spawn(prefab))
        NameOwner(*missile, ownerPlayer, "missile");
    else
        Log::Warning("Failed to spawn missile");
}

void Powerup_Obelisk::OnPowerupApplied(int ownerPlayer)
{
    Super::OnPowerupApplied(ownerPlayer);
    if (SpawnManager* spawner = SpawnManager::GetInstance(SpawnLayer::Game))
        spawner->QueueSpawn(*spawnParams, SpawnManager::SpawnFlags::IgnoreSpawnLimit, 0,
                            SpawnManager::OnSpawnDelegate(this, &Powerup_Obelisk::OnObeliskSpawned));
}

void Powerup_Obelisk::OnObeliskSpawned(Object& obelisk)
{
    NameOwner(obelisk, OwnerPlayerUID(), "obelisk");
    Pool::Despawn(this);
}

} // namespace vantrel
