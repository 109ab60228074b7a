#include "net/NetMessage.h"

#include "core/PlayerName.h"
#include "engine/language/Language.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Log.h"
#include "missions/Item.h"

namespace vantrel {

namespace {

// What stands before each value.
enum Prefix : uint8_t {
    PrefixNull = 0,
    PrefixBool = 1,
    PrefixByte = 2,
    PrefixInt = 4,
    PrefixFloat = 6,
    PrefixText = 7,
    PrefixBytes = 102,
};

struct ValueWriter {
    ByteWriter& writer;

    void operator()(std::monostate) { writer.Byte(PrefixNull); }
    void operator()(bool value)
    {
        writer.Byte(PrefixBool);
        writer.Bool(value);
    }
    void operator()(uint8_t value)
    {
        writer.Byte(PrefixByte);
        writer.Byte(value);
    }
    void operator()(int32_t value)
    {
        writer.Byte(PrefixInt);
        writer.Int(value);
    }
    void operator()(float value)
    {
        writer.Byte(PrefixFloat);
        writer.Float(value);
    }
    void operator()(const std::string& value)
    {
        writer.Byte(PrefixText);
        writer.Text(value);
    }
    void operator()(const NetBytes& value)
    {
        writer.Byte(PrefixBytes);
        writer.CompactInt(int32_t(value.size()));
        writer.Raw(value);
    }
};

NetValue ReadValue(ByteReader& reader)
{
    switch (uint8_t prefix = reader.Byte()) {
    case PrefixNull: return {};
    case PrefixBool: return reader.Bool();
    case PrefixByte: return reader.Byte();
    case PrefixInt: return reader.Int();
    case PrefixFloat: return reader.Float();
    case PrefixText: return reader.Text();
    case PrefixBytes: return reader.Raw(reader.Count());
    default: throw std::runtime_error(Concat("an argument of the unknown kind ", prefix));
    }
}

// Messages may be forged or garbled: whatever one throws ends here, in the log.
template <class Action>
bool Guarded(Action action)
{
    try {
        return action();
    } catch (const std::exception& error) {
        Log::Error("Error routing packet: ", error.what());
        return false;
    }
}

} // namespace

std::string NameOf(NetMessageType type)
{
    std::string_view name = EnumName(type);
    if (!name.empty())
        return std::string(name);
    return Concat(int(type));
}

NetBytes NetMessage::Write() const
{
    ByteWriter writer;
    writer.Byte(uint8_t(type));
    writer.CompactInt(int32_t(args.size()));
    for (const NetValue& value : args)
        std::visit(ValueWriter{writer}, value);
    return writer.Take();
}

NetMessage NetMessage::Read(const NetBytes& body)
{
    ByteReader reader(body);
    NetMessage message{NetMessageType(reader.Byte()), {}};
    for (size_t left = reader.Count(); left > 0; left--)
        message.args.push_back(ReadValue(reader));
    return message;
}

void NetMsgRouter::Add(NetMessageType messageType, NetMsgHandler handler)
{
    if (!m_netMsgHandlers.emplace(messageType, std::move(handler)).second)
        throw std::logic_error(Concat("two handlers for ", NameOf(messageType)));
}

const NetMsgHandler* NetMsgRouter::GetNetMsgHandler(NetMessageType messageType) const
{
    auto found = m_netMsgHandlers.find(messageType);
    if (found != m_netMsgHandlers.end())
        return &found->second;
    Log::Error("[Net] No handler method for message type: ", NameOf(messageType));
    return nullptr;
}

bool NetMsgRouter::Route(NetMessageType messageType, const NetArgs& args) const
{
    const NetMsgHandler* handler = GetNetMsgHandler(messageType);
    if (handler && handler->call(args))
        return true;
    if (handler)
        Log::Warning("[Net] Received invalid msg; invalid arguments for handler ", handler->name);
    else
        Log::Warning("[Net] Received invalid msg; callback not found for message type ", NameOf(messageType));
    return false;
}

bool NetUtils::RouteRawPacket(const NetMsgRouter& router, const NetBytes& body, const Guard& mayPass)
{
    return Guarded([&] {
        NetMessage message = NetMessage::Read(body);
        return (!mayPass || mayPass(message)) && router.Route(message.type, message.args);
    });
}

bool NetUtils::RouteMessage(const NetMsgRouter& router, NetMessageType messageType, const NetArgs& args)
{
    return Guarded([&] { return router.Route(messageType, args); });
}

std::string NetUtils::CleanName(const std::string& name)
{
    std::string shown = PlayerName::Shown(name);
    // Letters have four bytes at most. A name with more isn't text, however few letters it seems to have.
    return shown.size() > 4 * PlayerName::MaxLength ? "" : shown;
}

bool NetUtils::IsSpeech(const std::string& text) { return Language::Find(text) != nullptr; }

void NetUtils::PacketQueue::Add(ByteReader& reader, int sender)
{
    if (reader.Left() == 0)
        return;
    NetBytes body = reader.Raw(reader.Left());
    std::lock_guard lock(m_mutex);
    m_queue.push_back({sender, std::move(body)});
}

void NetUtils::PacketQueue::ForEach(const std::function<void(const Packet&)>& action)
{
    std::lock_guard lock(m_mutex);
    for (const Packet& packet : m_queue)
        action(packet);
}

void NetUtils::PacketQueue::Clear()
{
    std::lock_guard lock(m_mutex);
    m_queue.clear();
}

std::vector<NetUtils::PacketQueue::Packet> NetUtils::PacketQueue::TakeAll()
{
    std::lock_guard lock(m_mutex);
    return std::exchange(m_queue, {});
}

} // namespace vantrel
