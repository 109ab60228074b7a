// What the lobby lists: matches that were found, players, missions, and addresses of this device.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace engine {
class Label;
}

namespace vantrel {

class BlackboardPlayer;
class GUILabelTheme;
class GUISpeechBubble;
class GUITransition;
class Mission;
class TextureResourceLoader;
struct NetDiscoveryServer;

class GUIElement_HubNetLobbyServer : public GUIElement_Base {
    COMPONENT(GUIElement_HubNetLobbyServer, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Needed<Sprite> iconSprite;
    Needed<Label> nameLabel;
    Needed<Sprite> commTypeSprite;
    Needed<Label> gameCodeLabel;
    std::string wifiSpriteName = "gui_icon_bw_wifi";
    std::string multiPeerSpriteName = "gui_icon_bw_multipeer";

    const std::string& Address() const { return m_address; }
    void Setup(const NetDiscoveryServer& serverInfo);

private:
    std::string m_address;
};

// One of the places in the lobby. A free one has uid 0.
class GUIElement_HubNetLobbyPlayer : public GUIElement_Base {
    COMPONENT(GUIElement_HubNetLobbyPlayer, GUIElement_Base)
public:
    Needed<Object> emptyPanel, mainPanel;
    Needed<Label> nameLabel;
    Needed<GUILabelTheme> localNameLabelTheme, remoteNameLabelTheme, disconnectedNameLabelTheme;
    Needed<Sprite> avatarSprite;
    // Comes up from behind the snow when somebody takes the place.
    Needed<GUITransition> headTransition;
    Needed<GUIButton> button;
    // Seen until the player is ready.
    Needed<Object> waitingObject;
    Needed<Object> pingWarningRoot;

    int PlayerUID() const { return m_playerUID; }
    const std::string& PlayerName() const { return m_playerName; }
    bool IsLocalPlayer() const;
    const Ref<GUISpeechBubble>& SpeechBubble() const { return m_speechBubble; }
    // Null for a free place.
    void Setup(const BlackboardPlayer* player);
    // The player's head goes down. True when nothing is seen of it any more.
    bool Leave();

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    int m_playerUID = 0;
    std::string m_playerName;
    Ref<GUISpeechBubble> m_speechBubble;
};

class GUIElement_HubNetLobbyMission : public GUIElement_Base {
    COMPONENT(GUIElement_HubNetLobbyMission, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Needed<Label> nameLabel;
    Needed<TextureResourceLoader> textureLoader;
    // Seen until the mission has a picture of its own.
    Needed<Sprite> pictureSprite, iconSprite;
    Needed<Object> lockedObject;

    const Ref<Mission>& GetMission() const { return m_mission; }
    void SetMission(Mission& mission);
    // After another language was chosen.
    void UpdateName();
    void SetLocked(bool isLocked) { lockedObject->SetActive(isLocked); }

private:
    Ref<Mission> m_mission;
};

class GUIElement_NetAddress : public GUIElement_Base {
    COMPONENT(GUIElement_NetAddress, GUIElement_Base)
public:
    Needed<Label> addressLabel;

    void SetIP(const std::string& address);
};

} // namespace vantrel
