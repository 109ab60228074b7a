// Somebody who joins a match without any of the game's code: he writes every byte by himself.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Bytes, in the order in which they travel.
struct Wire {
    std::string bytes;

    Wire& Byte(int value);
    Wire& Int(int64_t value);
    Wire& Text(const std::string& text);
    // Arguments of a message, each behind the byte that names its kind.
    Wire& ByteArg(int value) { return Byte(2).Byte(value); }
    Wire& BoolArg(bool value) { return Byte(1).Byte(value); }
    Wire& IntArg(int64_t value) { return Byte(4).Int(value); }
    Wire& FloatArg(float value);
    Wire& TextArg(const std::string& text) { return Byte(7).Text(text); }
};

class WirePeer {
public:
    struct Packet {
        int id;
        std::string body;
    };

    // From an address of this computer, where one is given.
    explicit WirePeer(const std::string& host, const std::string& from = "");
    ~WirePeer();

    // Packets 1 and 3, which the line wants to hear first.
    void Greet(const std::string& name);
    void Join(int uid, const std::string& name, int version = 10);
    void SendPacket(int id, const std::string& body);
    // A message to the host: its type, as NetMessageType numbers them, the number of arguments, the arguments.
    void Say(int type, int count, const Wire& arguments);
    void SendBytes(const std::string& bytes);

    // What has come since the last time.
    std::vector<Packet> Receive();
    // Whether a message of that type from the host was among all that came so far.
    bool HasHeard(int type, const std::string& arguments = "");
    // Whether the host has hung up.
    bool IsClosed();

private:
    void Read();

    int m_socket = -1;
    bool m_isClosed = false;
    std::string m_received;
    std::vector<std::string> m_heard;
};
