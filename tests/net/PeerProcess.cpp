#include "tests/net/PeerProcess.h"

#include "engine/system/EnumNames.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "net/NetUtilsTNet.h"
#include "tests/net/MatchGame.h"
#include "ui/missions/Mission_Multiplayer.h"

#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace vantrel;

namespace {

constexpr const char* Variable = "VANTREL_PEER";

std::string Describe(const Blackboard& match)
{
    std::vector<std::string> players;
    for (const auto& player : match.Players())
        players.push_back(Concat(player->displayName, " ", player->gamePoints,
                                 player->IsConnected() ? "" : Concat(" (", EnumName(player->connectionState), ")")));
    std::sort(players.begin(), players.end());
    std::string text;
    for (const std::string& player : players)
        text += (text.empty() ? "" : ", ") + player;
    return text;
}

class Peer : public MatchDevice {
public:
    Peer(const std::string& address, const std::string& name) : MatchDevice(address, name)
    {
        client->BlackboardUpdated.Add([](ClientBlackboard& match) { Say(Describe(match)); });
    }
    static void Say(const std::string& text)
    {
        std::string line = text + "\n";
        if (write(STDOUT_FILENO, line.data(), line.size()) < 0)
            std::exit(1);
    }

    void Obey(const std::string& command, const std::string& what)
    {
        if (command == "host") {
            server->Init();
            Host().PrepareForNewGame(mission->Name(), *mission);
        } else if (command == "find") {
            discovery->Init();
            m_wanted = what;
        } else if (command == "join") {
            m_address = what;
        } else if (command == "type") {
            m_address = NetUtilsTNet::LookupGameCode(what).value_or("");
        } else if (command == "code") {
            Say(server->GameCode().empty() ? "none" : server->GameCode());
        } else if (command == "points") {
            Mirror().AddPoints(std::atoi(what.c_str()));
        } else if (command == "lose") {
            client->DebugLoseConnection();
        } else if (command == "return") {
            m_returns = true;
        } else if (command == "leave") {
            client->Disconnect();
        }
    }
    void Update()
    {
        if (client->IsConnected()) {
            m_wanted.clear();
            m_address.clear();
        }
        if (!client->IsReadyToConnect())
            return;
        if (std::exchange(m_returns, false))
            client->Reconnect();
        for (const NetDiscoveryServerRef& one : discovery->ServerList)
            if (!m_wanted.empty() && one->ServerName == m_wanted)
                m_address = one->Address;
        // Again and again, as a patient player would.
        if (!m_address.empty())
            client->Connect(m_address, NetCommType::WiFi);
    }

private:
    // The match that this copy wants to join: its host's name, and the address once that is known.
    std::string m_wanted;
    std::string m_address;
    bool m_returns = false;
};

// False when the test that gives them is gone.
bool ReadCommands(Peer& peer, std::string& unread)
{
    char bytes[256];
    ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
    if (count == 0)
        return false;
    if (count > 0)
        unread.append(bytes, size_t(count));
    for (size_t end; (end = unread.find('\n')) != unread.npos; unread.erase(0, end + 1)) {
        std::string line = unread.substr(0, end);
        size_t space = std::min(line.find(' '), line.size());
        peer.Obey(line.substr(0, space), line.substr(std::min(space + 1, line.size())));
    }
    return true;
}

} // namespace

bool PlayAsPeer()
{
    const char* given = std::getenv(Variable);
    if (!given)
        return false;
    std::string address = given, name = address.substr(address.find(' ') + 1);
    address.resize(address.find(' '));
    std::string folder = (std::filesystem::temp_directory_path() / Concat("vantrel-peer-", getpid())).string();
    fcntl(STDIN_FILENO, F_SETFL, O_NONBLOCK);
    signal(SIGPIPE, SIG_IGN);
    Log::SetTerminal(false);
    Files::UseDataFolder(folder);
    App::SetHeadless();
    Game::Begin();
    {
        Peer peer(address, name);
        std::string unread;
        auto last = std::chrono::steady_clock::now();
        while (ReadCommands(peer, unread)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            auto now = std::chrono::steady_clock::now();
            Time::AdvanceManualClock(std::chrono::duration<double>(now - last).count() * PeerProcess::Speed);
            last = now;
            Frame::Run();
            peer.Update();
        }
    }
    Game::End();
    std::filesystem::remove_all(folder);
    return true;
}

PeerProcess::PeerProcess(const std::string& address, const std::string& playerName, const std::string& space)
{
    int in[2], out[2];
    if (pipe2(in, O_CLOEXEC) != 0 || pipe2(out, O_CLOEXEC) != 0)
        throw std::runtime_error("no pipes");
    std::string variable = Concat(Variable, "=", address, " ", playerName);
    std::vector<char*> environment{variable.data()};
    for (char** one = environ; *one; one++)
        environment.push_back(*one);
    environment.push_back(nullptr);
    std::string program = std::filesystem::read_symlink("/proc/self/exe");
    std::vector<std::string> words{program};
    if (!space.empty())
        words = {"ip", "netns", "exec", space, program};
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    m_process = fork();
    if (m_process == 0) {
        dup2(in[0], STDIN_FILENO);
        dup2(out[1], STDOUT_FILENO);
        execvpe(arguments[0], arguments.data(), environment.data());
        _exit(127);
    }
    close(in[0]);
    close(out[1]);
    m_toIt = in[1];
    m_fromIt = out[0];
}

PeerProcess::~PeerProcess()
{
    // The other copy ends by itself once nobody can speak to it.
    close(m_toIt);
    if (m_process > 0)
        waitpid(m_process, nullptr, 0);
    close(m_fromIt);
}

void PeerProcess::Kill()
{
    kill(m_process, SIGKILL);
    waitpid(std::exchange(m_process, 0), nullptr, 0);
}

void PeerProcess::Tell(const std::string& command)
{
    std::string line = command + "\n";
    if (write(m_toIt, line.data(), line.size()) < 0)
        throw std::runtime_error("the other copy of the game is gone");
}

const std::string& PeerProcess::Match()
{
    pollfd waiting{m_fromIt, POLLIN, 0};
    char bytes[4096];
    while (poll(&waiting, 1, 0) > 0) {
        ssize_t count = read(m_fromIt, bytes, sizeof bytes);
        if (count <= 0)
            break;
        m_unread.append(bytes, size_t(count));
    }
    for (size_t end; (end = m_unread.find('\n')) != m_unread.npos; m_unread.erase(0, end + 1))
        m_match = m_unread.substr(0, end);
    return m_match;
}

bool PeerProcess::Sees(const std::string& match, double mostSeconds)
{
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(mostSeconds);
    while (Match() != match && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(m_match, match);
    return m_match == match;
}
