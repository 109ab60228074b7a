#include "tools/riders/Relay.h"

#include <arpa/inet.h>
#include <cerrno>
#include <chrono>
#include <netinet/in.h>
#include <random>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

static sockaddr_in Endpoint(const std::string& address)
{
    sockaddr_in endpoint{};
    endpoint.sin_family = AF_INET;
    endpoint.sin_port = htons(5129);
    inet_pton(AF_INET, address.c_str(), &endpoint.sin_addr);
    return endpoint;
}

double Relay::RealTime()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

Relay::Relay(const std::string& address, const std::string& host, Clock clock) : m_host(host), m_clock(std::move(clock))
{
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    int on = 1;
    setsockopt(m_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in own = Endpoint(address);
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&own), sizeof own) != 0 || listen(m_listener, 4) != 0)
        throw std::runtime_error("no relay at " + address);
    m_thread = std::thread(&Relay::Run, this);
}

Relay::~Relay()
{
    m_isOver = true;
    m_thread.join();
    for (const Way& way : m_ways)
        close(way.from);
    close(m_listener);
}

void Relay::Run()
{
    while (!m_isOver) {
        int player = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (player >= 0) {
            int host = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            sockaddr_in endpoint = Endpoint(m_host);
            if (connect(host, reinterpret_cast<sockaddr*>(&endpoint), sizeof endpoint) == 0) {
                m_ways.push_back({player, host, {}});
                m_ways.push_back({host, player, {}});
            } else {
                close(host);
                close(player);
            }
        }
        for (Way& way : m_ways)
            if (!isStalled && !Pass(way))
                shutdown(way.to, SHUT_WR);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

bool Relay::Pass(Way& way)
{
    static std::minstd_rand chance(5);
    char bytes[700];
    ssize_t count;
    while ((count = recv(way.from, bytes, 1 + chance() % sizeof bytes, MSG_DONTWAIT)) > 0) {
        bool isLost = double(chance()) / double(chance.max()) < lossChance;
        way.pieces.push_back({m_clock() + delay * (isLost ? 4 : 1), std::string(bytes, size_t(count))});
    }
    // In order, so that one lost piece holds up all that follow.
    while (!way.pieces.empty() && way.pieces.front().due <= m_clock()) {
        const std::string& piece = way.pieces.front().bytes;
        if (send(way.to, piece.data(), piece.size(), MSG_NOSIGNAL) < 0)
            return false;
        m_bytesPassed += int(piece.size());
        way.pieces.pop_front();
    }
    return count != 0 || !way.pieces.empty();
}
