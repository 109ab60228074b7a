// A bad network between one player and his host: it sends late, in pieces, and sometimes nothing at all for a while.
#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <string>
#include <thread>
#include <vector>

class Relay {
public:
    // Seconds, also those of somebody whose time runs faster.
    using Clock = std::function<double()>;
    static double RealTime();

    // Listens at the first address, and passes on to the second.
    Relay(const std::string& address, const std::string& host, Clock clock = RealTime);
    ~Relay();

    // By its clock. What is lost comes again after some time, as lines do it.
    std::atomic<double> delay = 0;
    std::atomic<double> lossChance = 0;
    // Nothing goes through, and nobody is told.
    std::atomic<bool> isStalled = false;
    int BytesPassed() const { return m_bytesPassed; }

private:
    struct Piece {
        double due;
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
    Clock m_clock;
    int m_listener;
    std::vector<Way> m_ways;
    std::atomic<int> m_bytesPassed = 0;
    std::atomic<bool> m_isOver = false;
    std::thread m_thread;
};
