// Another copy of the game in a process of its own, five times as fast as life. It does what it is told, and tells
// what it sees of the match.
#pragma once

#include <string>
#include <sys/types.h>

class PeerProcess {
public:
    static constexpr double Speed = 5;

    // Copies with the same address share a network. With "-" a copy finds its networks by itself, in the kernel's
    // namespace `space` if one is named.
    PeerProcess(const std::string& address, const std::string& playerName, const std::string& space = "");
    ~PeerProcess();

    // "host", "find NAME", "join ADDRESS", "type CODE", "points N", "lose", "return", "leave"; after "code" Match gives
    // the code of the host
    void Tell(const std::string& command);
    // As each device sees it: "Mira 5, Otto 3 (Lost)", in the order of their names.
    const std::string& Match();
    // Waits up to this many real seconds.
    bool Sees(const std::string& match, double mostSeconds = 30);
    // As in a crash: no other player hears a goodbye.
    void Kill();

private:
    pid_t m_process = 0;
    int m_toIt = -1;
    int m_fromIt = -1;
    std::string m_unread;
    std::string m_match;
};

// What such a process does instead of testing. False, and nothing happens, in the process of the tests.
bool PlayAsPeer();
