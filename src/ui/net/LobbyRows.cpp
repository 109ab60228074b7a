#include "ui/net/LobbyRows.h"

#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "net/BlackboardPlayer.h"
#include "net/NetDiscovery.h"
#include "net/NetManager.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUILabelTheme.h"
#include "ui/core/GUITransition.h"
#include "ui/net/GUISpeechBubble.h"

namespace vantrel {

FIELDS(GUIElement_HubNetLobbyServer, button, iconSprite, nameLabel, commTypeSprite, gameCodeLabel, wifiSpriteName,
       multiPeerSpriteName)
FIELDS(GUIElement_HubNetLobbyPlayer, emptyPanel, mainPanel, nameLabel, localNameLabelTheme, remoteNameLabelTheme,
       disconnectedNameLabelTheme, avatarSprite, headTransition, button, waitingObject, pingWarningRoot)
FIELDS(GUIElement_HubNetLobbyMission, button, nameLabel, textureLoader, pictureSprite, iconSprite, lockedObject)
FIELDS(GUIElement_NetAddress, addressLabel)

void GUIElement_HubNetLobbyServer::Setup(const NetDiscoveryServer& serverInfo)
{
    m_address = serverInfo.Address;
    ItemManager& items = *ItemManager::Instance();
    const Item* avatar = items.GetItem("avatar", serverInfo.AvatarName);
    if (const ItemSet* avatars = items.GetItemSet("avatar"); !avatar && avatars)
        avatar = avatars->DefaultItem();
    if (avatar)
        iconSprite->SetSpriteName(avatar->iconName);
    nameLabel->SetText(serverInfo.ServerName.empty() ? SaveGameManager::DefaultPlayerName : serverInfo.ServerName);
    commTypeSprite->SetSpriteName(serverInfo.CommType == NetCommType::Multipeer ? multiPeerSpriteName : wifiSpriteName);
    gameCodeLabel->SetText(serverInfo.GameCode);
}

void GUIElement_HubNetLobbyPlayer::OnCreated()
{
    Super::OnCreated();
    m_speechBubble = GetComponent<GUISpeechBubble>();
}

// The row may have belonged to another player.
void GUIElement_HubNetLobbyPlayer::OnEnabled()
{
    Super::OnEnabled();
    Setup(nullptr);
    if (m_speechBubble)
        m_speechBubble->HideSpeech(false);
}

bool GUIElement_HubNetLobbyPlayer::IsLocalPlayer() const { return m_playerUID == NetManager::LocalPlayerUID(); }

void GUIElement_HubNetLobbyPlayer::Setup(const BlackboardPlayer* player)
{
    bool isNew = player && player->uid != m_playerUID;
    m_playerUID = player ? player->uid : BlackboardPlayer::INVALID_UID;
    m_playerName = player ? player->displayName : "";
    nameLabel->SetText(m_playerName);
    emptyPanel->SetActive(!player);
    mainPanel->SetActive(player);
    waitingObject->SetActive(player && player->IsConnected() && player->state == BlackboardPlayer::State::NotReady);
    pingWarningRoot->SetActive(player && player->pingState != BlackboardPlayer::PingState::Low);
    if (!player) {
        headTransition->SnapHide();
        return;
    }
    const GUILabelTheme& theme = IsLocalPlayer()         ? *localNameLabelTheme
                                 : player->IsConnected() ? *remoteNameLabelTheme
                                                         : *disconnectedNameLabelTheme;
    theme.ApplyToLabel(*nameLabel);
    avatarSprite->SetSpriteName(player->GetAvatarIconName());
    // Also the head of a player who comes back while it still goes down.
    headTransition->Show();
    // Each head bobs in its own time.
    if (auto* bobbing = avatarSprite->GetComponent<ClipPlayer>(); bobbing && isNew)
        bobbing->SetNormalisedTime(float(player->uid % 97) / 97);
}

bool GUIElement_HubNetLobbyPlayer::Leave()
{
    if (headTransition->IsShowing())
        headTransition->Hide();
    return headTransition->IsHidden();
}

void GUIElement_HubNetLobbyMission::SetMission(Mission& mission)
{
    m_mission = &mission;
    textureLoader->SetTextureName(mission.imageName);
    pictureSprite->SetSpriteName(mission.MissionId());
    iconSprite->SetSpriteName(mission.iconName);
    UpdateName();
}

void GUIElement_HubNetLobbyMission::UpdateName() { nameLabel->SetTerm(m_mission->displayName); }

void GUIElement_NetAddress::SetIP(const std::string& address) { addressLabel->SetText(address); }

} // namespace vantrel
