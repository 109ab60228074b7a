#include "net/powerups/PowerupOwner.h"

#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Log.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/PlayerColour.h"
#include "net/powerups/GUIPiece_GameNetPowerupLabels.h"
#include "ui/core/GUIWorldSpaceLabel.h"

namespace vantrel {

FIELDS(PowerupOwner)

void PowerupOwner::SetOwnerPlayerUID(int uid)
{
    if (std::exchange(m_ownerPlayerUID, uid) != uid)
        OwnerPlayerUIDChanged.Raise();
}

GUIWorldSpaceLabel* PowerupOwner::AddLabel(const std::string& iconName, Object& followed, Vec3 offset,
                                           const char* what) const
{
    NetClient* client = NetClient::Instance();
    auto* labels = GUIPiece::Get<GUIPiece_GameNetPowerupLabels>();
    if (m_ownerPlayerUID == 0 || !client || !labels)
        return nullptr;
    const BlackboardPlayer* owner = client->GetClientBlackboard()->FindPlayerByUID(m_ownerPlayerUID);
    if (!owner) {
        Log::Warning("Could not find owner player ", m_ownerPlayerUID, ", cannot create label for ", what);
        return nullptr;
    }
    GUIWorldSpaceLabel& label =
        labels->AddLabel(owner->GetAvatarIconName(), owner->displayName, iconName, followed, offset);
    label.costumeBack->SetColor(PlayerColour(*client->GetClientBlackboard(), m_ownerPlayerUID));
    return &label;
}

} // namespace vantrel
