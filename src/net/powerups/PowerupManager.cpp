#include "net/powerups/PowerupManager.h"

#include "core/DataUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "missions/Mission.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/powerups/Powerup.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(PowerupManager)

void PowerupManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Location::Loaded, &PowerupManager::OnLocationLoaded);
    ListenForLife(Location::Unloaded, &PowerupManager::OnLocationUnloaded);
    ListenForLife(Mission::Stopped, &PowerupManager::EndPowerups);
}

void PowerupManager::OnStarted()
{
    if (NetClient* client = NetClient::Instance())
        ListenForLife(client->BlackboardMessageReceived, &PowerupManager::OnMessageReceived);
}

void PowerupManager::OnLocationLoaded()
{
    m_powerupList.clear();
    for (const Ref<CrateContent>& content : Location::Instance()->spawnSettings.powerups)
        m_powerupList.push_back(dynamic_cast<Powerup*>(content.Get()));
}

void PowerupManager::OnLocationUnloaded()
{
    m_powerupList.clear();
    EndPowerups();
}

void PowerupManager::EndPowerups()
{
    for (Object* powerup : GetObject().Children())
        Pool::Despawn(powerup);
    Ended.Raise();
}

Powerup* PowerupManager::FindPowerup(const std::string& name)
{
    return Instance() ? ListUtils::FindByName(Instance()->m_powerupList, name).Get() : nullptr;
}

void PowerupManager::ClientPickUpPowerup(const Powerup& powerup)
{
    if (Mission::Instance() && Mission::Instance()->IsMultiplayer())
        NetClient::Instance()->GetClientBlackboard()->SetPowerupPickedUp(powerup);
}

void PowerupManager::ClientUsePowerup(Powerup& powerup)
{
    ClientBlackboard& match = *NetClient::Instance()->GetClientBlackboard();
    int self = NetManager::LocalPlayerUID(), target = BlackboardPlayer::INVALID_UID;
    if (powerup.target == PowerupTarget::Leader) {
        target = match.GetLeaderUID(self);
    } else if (powerup.target == PowerupTarget::SingleOther) {
        if (*TakeChosenTarget)
            target = (*TakeChosenTarget)();
        if (target == BlackboardPlayer::INVALID_UID)
            target = match.GetRandomPlayerUID(self);
    }
    match.SetPowerupUsed(target);
    powerup.OnPowerupUsed();
    ClientPowerupUsed.Raise(target, powerup);
}

void PowerupManager::OnMessageReceived(BlackboardMessage& message)
{
    if (message.type != BlackboardMessageType::ApplyPowerup)
        return;
    if (Powerup* powerup = FindPowerup(message.dataString))
        TransformUtils::Instantiate(powerup, &GetTransform())->OnPowerupApplied(message.dataInt);
    else
        Log::Warning("Unknown powerup type from server: ", message.dataString);
}

} // namespace vantrel
