#include "missions/Boosters.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/MountPose.h"
#include "player/PlayerManager.h"
#include "save/SaveGameManager.h"
#include "threats/MagnetBackpack.h"
#include "world/StartingMount.h"

#include <limits>

namespace vantrel {

FIELDS(Item_Booster, buttonTextureName, maxCount)
FIELDS(Item_CoinMagnet, duration, magnetBackpackPrefab)
FIELDS(Item_SuperBlueBoost)
FIELDS(Item_InstantMount, playerAssetRef, minSpeed, startIgnited, minPitch, maxPitch)

void Item_Booster::OnCreated()
{
    s_instance = this;
    ListenForLife(Mission::Stopped, &Item_Booster::OnMissionStopped);
}

void Item_Booster::OnLateFrame()
{
    if (CurrentProgress() == 0)
        Destroy(&GetObject());
}

void Item_Booster::OnMissionStopped() { Destroy(&GetObject()); }

void Item_Booster::Use()
{
    if (!CanUse())
        return;
    Instantiate(this);
    SaveGameManager::ConsumeItem(Name(), 1);
    SetHasBeenUsed(true);
    Used.Raise(*this);
}

const Player* Item_Booster::StartingBody()
{
    Ref<Mission> mission = Mission::Instance();
    const StartingMount* mount = mission ? mission->GetCurrentStartingMount() : nullptr;
    return mount ? mount->playerPrefab.Get() : nullptr;
}

bool Item_Booster::IsAtStart() { return !Mission::Instance() || Mission::Instance()->CurrentDistance() <= 0; }

std::string Item_CoinMagnet::FindFault() const { return duration > 0 ? "" : "duration: expected more than 0 seconds"; }

void Item_CoinMagnet::OnCreated()
{
    Super::OnCreated();
    m_timer = duration;
}

void Item_CoinMagnet::OnEnabled()
{
    Ref<Player> player = Player::Instance();
    m_magnetBackpackInstance =
        Pool::Spawn(magnetBackpackPrefab.Get(), player ? player->GetTransform().WorldPosition() : Vec3());
}

void Item_CoinMagnet::OnFrame() { m_timer = std::max(0.0f, m_timer - Time::Delta()); }

void Item_CoinMagnet::OnDestroyed()
{
    Pool::Despawn(m_magnetBackpackInstance);
    Super::OnDestroyed();
}

float Item_SuperBlueBoost::CurrentProgress() const
{
    Ref<Player> player = Player::Instance();
    bool isBurning = player && player->IgnitionLevel() == Player::Level::SuperBlue;
    return isBurning ? player->GetFlamePowerup()->FlameRatio() : 0;
}

bool Item_SuperBlueBoost::CanUse() const
{
    const Player* mounted = StartingBody();
    const FlamePowerup* fire = mounted ? mounted->invulnerabilitySettings.flamePowerupPrefab.Get() : nullptr;
    return IsAtStart() && (!mounted || (fire && fire->GetFlame(FlamePowerup::Level::SuperBlue)));
}

void Item_SuperBlueBoost::OnCreated()
{
    Super::OnCreated();
    if (Ref<Player> player = Player::Instance())
        player->Ignite(Player::Level::SuperBlue);
}

float Item_InstantMount::CurrentProgress() const
{
    if (m_isLoading)
        return std::numeric_limits<float>::max();
    return m_player && m_player == Player::Instance() ? m_player->TimeToLiveRatio() : 0;
}

bool Item_InstantMount::CanUse() const
{
    const Player* mounted = StartingBody();
    Ref<Player> player = Player::Instance();
    // Once the hero is caught he has lost the mount that he began on.
    if (!mounted || (player && player->IsCaught()))
        return true;
    Ref<PlayerReference> brought = Content::Load<PlayerReference>(playerAssetRef.AssetGUID);
    return !brought || brought->playerPrefab.Get() != mounted;
}

void Item_InstantMount::OnCreated()
{
    Super::OnCreated();
    m_playerReferenceAsset = AssetManager::LoadAssetAsync<PlayerReference>(
        playerAssetRef, Asset::LoadedCallback(this, &Item_InstantMount::OnPlayerReferenceLoaded));
}

void Item_InstantMount::OnPlayerReferenceLoaded(Asset* asset)
{
    m_isLoading = false;
    if (!asset || !asset->IsLoaded()) {
        Log::Error("Could not load player reference asset: ", playerAssetRef.AssetGUID);
        return;
    }
    Ref<Player> player = Player::Instance();
    if (!player) {
        Log::Warning("Could not force mount on player: ", Name());
        return;
    }
    MountPose pose = MountPose::Of(*player, minPitch, maxPitch, minSpeed);
    Player* mounted = player->Mount(asset->Prefab->playerPrefab, player->GetTransform().WorldPosition(), pose.rotation,
                                    startIgnited, pose.velocityOverride, nullptr, true);
    // A hero who couldn't get on has his old body: the booster ends, instead of lasting as long as that body.
    m_player = mounted == player ? nullptr : mounted;
}

void Item_InstantMount::OnDestroyed()
{
    Super::OnDestroyed();
    AssetManager::ReleaseAsset(m_playerReferenceAsset,
                               Asset::LoadedCallback(this, &Item_InstantMount::OnPlayerReferenceLoaded));
}

} // namespace vantrel
