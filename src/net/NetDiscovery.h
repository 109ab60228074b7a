// Finds the matches that are open nearby.
#pragma once

#include "core/SimpleStateMachine.h"
#include "core/Singleton.h"
#include "net/NetTypes.h"

#include <memory>

namespace vantrel {

struct NetDiscoveryServer {
    NetCommType CommType = NetCommType::WiFi;
    // Tells hosts apart.
    std::string Address;
    // The face of the host's player, an item in the set "avatar".
    std::string AvatarName;
    std::string ServerName;
    std::string GameCode;
    // Real seconds.
    double LastSeenTime = 0;
};
using NetDiscoveryServerRef = std::shared_ptr<NetDiscoveryServer>;

// A way to hear of hosts.
class NetDiscoveryImpl : public Component {
    COMPONENT(NetDiscoveryImpl, Component)
public:
    Event<const NetDiscoveryServerRef&> ServerAdded;
    Event<const NetDiscoveryServerRef&> ServerRemoved;

    virtual bool IsShutdownComplete() const { return true; }
    virtual bool Init() = 0;
    virtual void Shutdown() = 0;
};

class NetDiscovery : public Singleton<NetDiscovery> {
    COMPONENT(NetDiscovery, Singleton<NetDiscovery>)
public:
    enum class State { None, Running, ShuttingDown };

    Event<> OnServerListChanged;
    // In the order in which they were first heard. Kept after Shutdown, until the next Init.
    std::vector<NetDiscoveryServerRef> ServerList;

    // Also true when nothing can be heard: the list stays empty then.
    bool Init();
    void Shutdown();
    State GetState() const { return m_stateMachine.State(); }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnServerAdded(const NetDiscoveryServerRef& server);
    void OnServerRemoved(const NetDiscoveryServerRef& server);
    void OnStateUpdated(State state, float realTime, float gameTime);

    SimpleStateMachine<State> m_stateMachine;
    std::vector<Ref<NetDiscoveryImpl>> m_impl;
};

} // namespace vantrel
