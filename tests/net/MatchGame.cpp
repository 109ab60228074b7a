#include "tests/net/MatchGame.h"

#include "core/BundleManager.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/MissionManager.h"
#include "platform/Device.h"
#include "save/SaveGameManager.h"
#include "ui/missions/Mission_Multiplayer.h"

#include <thread>
#include <unistd.h>

namespace vantrel {

namespace {

class MatchWithoutRide : public Mission_Multiplayer {
    COMPONENT(MatchWithoutRide, Mission_Multiplayer)
protected:
    void OnStartMission() override {}
    void OnUpdateMission() override {}
    void OnPauseMission() override {}
    void OnResumeMission() override {}
    void OnGameLoaded() override {}
    void OnPlayerSpawned() override {}
    void OnPlayerKilled() override {}
    void OnUpdateServer() override {}
};
FIELDS(MatchWithoutRide)

std::string AddressOf(int last)
{
    int pid = int(getpid());
    return Concat("127.", 64 + (pid >> 14) % 128, ".", (pid >> 6) % 256, ".", (pid % 64) * 4 + last);
}

} // namespace

std::string MatchDevice::OwnAddress() { return AddressOf(1); }
std::string MatchDevice::OtherAddress() { return AddressOf(2); }

MatchDevice::MatchDevice(const std::string& address, const std::string& playerName)
{
    if (address != "-")
        platform::Device::UseNetworkAddress(address);
    Object::Create("Bundles").AddComponent<BundleManager>();
    Object::Create("Save").AddComponent<SaveGameManager>();
    SaveGameManager::Load();
    SaveGameManager::SetLocalPlayerName(playerName);

    auto& items = Object::Create("Items").AddComponent<ItemManager>();
    ItemSet& avatars = items.itemSets.emplace_back();
    avatars.name = "avatar";
    for (const char* name : {"Goat", "Fox"})
        avatars.items.push_back(&Object::Create(name, nullptr, false).AddComponent<Item>());
    mission = &Object::Create("Race", nullptr, false).AddComponent<MatchWithoutRide>();
    mission->maxPoints = 10;
    Object::Create("Missions").AddComponent<MissionManager>().multiplayerMissions = {mission};

    Object::Create("NetManager").AddComponent<NetManager>();
    server = &Object::Create("NetServer").AddComponent<NetServer>();
    client = &Object::Create("NetClient").AddComponent<NetClient>();
    discovery = &Object::Create("NetDiscovery").AddComponent<NetDiscovery>();
}

bool MatchTest::Until(const std::function<bool()>& condition, double mostSeconds)
{
    for (double end = Time::RealSinceStart() + mostSeconds; Time::RealSinceStart() < end;) {
        if (condition())
            return true;
        RunFrames();
        // Packets need a moment too, even within one computer.
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return condition();
}

void MatchTest::BeginHosting()
{
    ASSERT_TRUE(server->Init()) << server->ErrorMessage();
    ASSERT_TRUE(Until([&] { return client->IsConnected(); }));
}

} // namespace vantrel
