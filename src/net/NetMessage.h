// A message between devices, as values and as bytes, and its way to the method that answers it.
//
//     m_netMsgRouter.Add<&NetClient::Msg_PingRequest>(*this, NetMessageType::PingRequest, "Msg_PingRequest");
#pragma once

#include "net/NetBytes.h"
#include "net/NetTypes.h"

#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <type_traits>
#include <variant>

namespace vantrel {

// An absent text is std::monostate.
using NetValue = std::variant<std::monostate, bool, uint8_t, int32_t, float, std::string, NetBytes>;
using NetArgs = std::vector<NetValue>;

// Enumerations travel as bytes.
template <class T>
NetValue ToNetValue(const T& value)
{
    if constexpr (std::is_enum_v<T>)
        return static_cast<uint8_t>(value);
    else if constexpr (std::is_convertible_v<T, std::string_view>)
        return std::string(value);
    else
        return value;
}
template <class... Values>
NetArgs MakeNetArgs(const Values&... values)
{
    return {ToNetValue(values)...};
}

struct NetMessage {
    NetMessageType type;
    NetArgs args;

    NetBytes Write() const;
    // Throws std::runtime_error for what no device of this game would send.
    static NetMessage Read(const NetBytes& body);
};

// One method that answers one type of message.
struct NetMsgHandler {
    const char* name;
    // False when an argument is of another kind than the method takes. Throws when there are too few or too many.
    std::function<bool(const NetArgs&)> call;
};

class NetMsgRouter {
public:
    template <auto Method, class Target>
    void Add(Target& target, NetMessageType messageType, const char* name)
    {
        Add(messageType, {name, [&target](const NetArgs& args) { return Call<Method>(target, args, Method); }});
    }
    // Null, with an error, when there is none.
    const NetMsgHandler* GetNetMsgHandler(NetMessageType messageType) const;
    // False when nobody could answer it.
    bool Route(NetMessageType messageType, const NetArgs& args) const;

private:
    void Add(NetMessageType messageType, NetMsgHandler handler);

    template <class T>
    static bool Take(const NetValue& value, std::optional<T>& taken)
    {
        if constexpr (std::is_enum_v<T>) {
            if (auto* byte = std::get_if<uint8_t>(&value))
                taken = static_cast<T>(*byte);
        } else if (auto* same = std::get_if<T>(&value)) {
            taken = *same;
        } else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, NetBytes>) {
            if (std::holds_alternative<std::monostate>(value))
                taken.emplace();
        }
        return taken.has_value();
    }
    template <auto Method, class Target, class... Args>
    static bool Call(Target& target, const NetArgs& args, void (Target::*)(Args...))
    {
        if (args.size() != sizeof...(Args))
            throw std::runtime_error("a wrong number of arguments");
        return [&]<size_t... I>(std::index_sequence<I...>)
        {
            std::tuple<std::optional<std::decay_t<Args>>...> taken;
            if (!(Take(args[I], std::get<I>(taken)) && ...))
                return false;
            (target.*Method)(*std::get<I>(taken)...);
            return true;
        }
        (std::index_sequence_for<Args...>());
    }

    std::map<NetMessageType, NetMsgHandler> m_netMsgHandlers;
};

struct NetUtils {
    // Asked before a message reaches its handler.
    using Guard = std::function<bool(const NetMessage&)>;

    // Nothing that stands in a body, and nothing that its handler throws, gets past this: it is logged, dropped, and
    // gives false.
    static bool RouteRawPacket(const NetMsgRouter& router, const NetBytes& body, const Guard& mayPass = {});
    // The same for a message that never was bytes.
    static bool RouteMessage(const NetMsgRouter& router, NetMessageType messageType, const NetArgs& args);

    // Fit to be shown to others, no matter who sent it.
    static std::string CleanName(const std::string& name);
    // Whether it is something that a hero can say.
    static bool IsSpeech(const std::string& text);

    // Where bodies wait until the main thread takes them.
    class PacketQueue {
    public:
        struct Packet {
            // Which connection it came by; 0 where there is only one.
            int sender;
            NetBytes body;
        };

        // What is left of the reader. Nothing adds nothing.
        void Add(ByteReader& reader, int sender = 0);
        void ForEach(const std::function<void(const Packet&)>& action);
        void Clear();
        // In the order in which they came. Leaves the queue empty.
        std::vector<Packet> TakeAll();

    private:
        std::vector<Packet> m_queue;
        std::mutex m_mutex;
    };
};

} // namespace vantrel
