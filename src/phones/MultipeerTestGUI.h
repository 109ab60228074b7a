// For developers: a button for everything that players nearby could do, and the log of what came of it.
#pragma once

#include "engine/gui/TextField.h"
#include "phones/Multipeer.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace Quenlow {

using namespace vantrel;

class GUIElement_MultipeerPeer : public GUIElement_Base {
    COMPONENT(GUIElement_MultipeerPeer, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Needed<Label> label;

    std::string peer;
};

class MultipeerTestGUI : public Component {
    COMPONENT(MultipeerTestGUI, Component)
public:
    static constexpr size_t MaxLogStringLength = 5000;

    Needed<TextField> nameField;
    Needed<TextField> factField;
    Needed<Label> stateLabel;
    Needed<GUIElementList> discoveredPeerList;
    Needed<GUIElementList> connectedPeerList;
    Needed<Label> logLabel;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    using PeerList = std::vector<std::string>;

    void ListenToDiscovery();
    void ListenToServer();
    void ListenToClient();
    void OnButtonClicked(GUIButton& button);
    void OnConnectClicked(GUIButton& button);
    void OnDropClicked(GUIButton& button);
    void FillList(GUIElementList& list, const char* action, const PeerList& peers);
    void ShowPeers();
    void SnapToBottom();

    PeerList m_discoveredPeers;
    PeerList m_connectedPeers;
    double m_lastLogDate = 0;
};

} // namespace Quenlow
