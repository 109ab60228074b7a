// A bad network between one player and his host: it sends late, in pieces, and sometimes nothing at all for a while.
#pragma once

#include <atomic>
#include <chrono>
#include <deque>
#include <string>
#include <thread>
#include <vector>

class Relay {
public:
    // Listens at the first address, and passes on to the second.
    Relay(const std::string& address, const std::string& host);
    ~Relay();

    // Real seconds. What is lost comes again after some time, as lines do it.
    std::atomic<double> delay = 0;
    std::atomic<double> lossChance = 0;
    // Nothing goes through, and nobody is told.
    std::atomic<bool> isStalled = false;
    int BytesPassed() const { return m_bytesPassed; }

private:
    using Clock = std::chrono::steady_clock;
    struct Piece {
        Clock::time_point due;
        std::string bytes;
    };
    struct Way {
        int from;
        int to;
        std::deque<Piece> pieces;
    };

    void Run();
    bool Pass(Way& way);

    std::string m_host;
    int m_listener;
    std::vector<Way> m_ways;
    std::atomic<int> m_bytesPassed = 0;
    std::atomic<bool> m_isOver = false;
    std::thread m_thread;
};
