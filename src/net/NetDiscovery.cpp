#include "net/NetDiscovery.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "net/NetDiscoveryImpl_TNet.h"

namespace vantrel {

FIELDS(NetDiscoveryImpl)
FIELDS(NetDiscovery)

void NetDiscovery::OnCreated()
{
    Super::OnCreated();
    m_stateMachine.StateUpdated.Add(this, &NetDiscovery::OnStateUpdated);
    m_stateMachine.SetState(State::None);
}

void NetDiscovery::OnFrame() { m_stateMachine.UpdateState(); }

bool NetDiscovery::Init()
{
    if (GetState() == State::Running)
        return true;
    if (GetState() != State::None) {
        Log::Error("[NetDiscovery] Not in correct state for Init: ", EnumName(GetState()));
        return false;
    }
    ServerList.clear();
    Object& object = Object::Create("NetDiscoveryImpl_TNet", &GetObject());
    NetDiscoveryImpl& impl = object.AddComponent<NetDiscoveryImpl_TNet>();
    if (impl.Init()) {
        m_impl.push_back(&impl);
        ListenForLife(impl.ServerAdded, &NetDiscovery::OnServerAdded);
        ListenForLife(impl.ServerRemoved, &NetDiscovery::OnServerRemoved);
    } else {
        Destroy(&object);
    }
    m_stateMachine.SetState(State::Running);
    return true;
}

void NetDiscovery::Shutdown()
{
    if (GetState() != State::Running)
        return;
    for (const Ref<NetDiscoveryImpl>& impl : m_impl) {
        Unlisten(impl->ServerAdded, &NetDiscovery::OnServerAdded);
        Unlisten(impl->ServerRemoved, &NetDiscovery::OnServerRemoved);
        impl->Shutdown();
    }
    m_stateMachine.SetState(State::ShuttingDown);
}

void NetDiscovery::OnStateUpdated(State state, float, float)
{
    if (state != State::ShuttingDown ||
        !std::all_of(m_impl.begin(), m_impl.end(), [](auto& impl) { return impl->IsShutdownComplete(); }))
        return;
    for (const Ref<NetDiscoveryImpl>& impl : m_impl)
        Destroy(&impl->GetObject());
    m_impl.clear();
    m_stateMachine.SetState(State::None);
}

void NetDiscovery::OnServerAdded(const NetDiscoveryServerRef& server)
{
    ServerList.push_back(server);
    OnServerListChanged.Raise();
}

void NetDiscovery::OnServerRemoved(const NetDiscoveryServerRef& server)
{
    std::erase(ServerList, server);
    OnServerListChanged.Raise();
}

} // namespace vantrel
