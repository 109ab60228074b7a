#include "net/BlackboardPlayer.h"

#include "engine/system/Lists.h"
#include "missions/ItemManager.h"
#include "net/NetMessage.h"

#include <algorithm>
#include <stdexcept>

namespace vantrel {

// Never begins again: a device that has handled a message doesn't look at its number twice.
static int s_nextId = 1;

// Points and places. A forged snapshot may claim any: the limits lie far above what matches count to, and low enough
// that sums fit an int.
static int ReadCount(ByteReader& reader) { return std::clamp(reader.Int(), -1'000'000, 1'000'000); }

BlackboardMessage::BlackboardMessage(BlackboardMessageType type, std::string dataString, int dataInt)
    : type(type), dataString(std::move(dataString)), dataInt(dataInt), m_id(s_nextId++)
{}

void BlackboardMessage::Serialise(ByteWriter& writer) const
{
    writer.Int(m_id);
    writer.Byte(uint8_t(type));
    writer.Text(dataString);
    writer.Text(extraDataString);
    writer.Int(dataInt);
}

void BlackboardMessage::Deserialise(ByteReader& reader)
{
    type = BlackboardMessageType(reader.Byte());
    dataString = reader.Text();
    extraDataString = reader.Text();
    dataInt = reader.Int();
    if (type == BlackboardMessageType::Speech)
        extraDataString = NetUtils::CleanName(extraDataString);
}

std::shared_ptr<BlackboardMessage> BlackboardPlayer::FindMessage(int id) const
{
    for (const auto& message : messages)
        if (message->Id() == id)
            return message;
    return nullptr;
}

void BlackboardPlayer::Receive(const std::shared_ptr<BlackboardMessage>& message)
{
    if (int(messages.size()) >= MostMessages) {
        auto speech = std::find_if(messages.begin(), messages.end(),
                                   [](auto& one) { return one->type == BlackboardMessageType::Speech; });
        messages.erase(speech == messages.end() ? messages.begin() : speech);
    }
    messages.push_back(message);
}

std::string BlackboardPlayer::GetAvatarIconName() const
{
    ItemSet* avatars = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("avatar") : nullptr;
    if (!avatars)
        return {};
    Item* item = ItemManager::Instance()->GetItem("avatar", avatar);
    if (!item)
        item = avatars->DefaultItem();
    return item ? item->iconName : "";
}

void BlackboardPlayer::PrepareForNewGame(int startingPoints)
{
    challengePlacement = challengePoints = 0;
    challengeStatus = ChallengeStatus::None;
    gamePoints = startingPoints;
    gamePlacement = 0;
    isDead = isWinner = false;
    powerupName.clear();
    votedMissionName.clear();
    messages.clear();
}

void BlackboardPlayer::PrepareForReconnection()
{
    powerupName.clear();
    messages.clear();
    pingState = PingState::Low;
    ping = lastPingResponse = 0;
}

void BlackboardPlayer::Serialise(ByteWriter& writer) const
{
    writer.Text(displayName);
    writer.Text(onlinePlayerId);
    writer.Text(avatar);
    writer.Byte(uint8_t(state));
    writer.Byte(uint8_t(connectionState));
    writer.Text(votedMissionName);
    writer.Int(challengePlacement);
    writer.Int(challengePoints);
    writer.Byte(uint8_t(challengeStatus));
    writer.Int(gamePoints);
    writer.Int(gamePlacement);
    writer.Text(powerupName);
    writer.Bool(isDead);
    writer.Bool(isWinner);
    writer.Byte(uint8_t(pingState));
    writer.Int(int32_t(messages.size()));
    for (const auto& message : messages)
        message->Serialise(writer);
}

void BlackboardPlayer::Deserialise(ByteReader& reader)
{
    // The host may be a forged one, so names are cleaned here as well.
    displayName = NetUtils::CleanName(reader.Text());
    onlinePlayerId = reader.Text();
    avatar = reader.Text();
    state = State(reader.Byte());
    connectionState = ConnectionState(reader.Byte());
    votedMissionName = reader.Text();
    challengePlacement = ReadCount(reader);
    challengePoints = ReadCount(reader);
    challengeStatus = ChallengeStatus(reader.Byte());
    gamePoints = ReadCount(reader);
    gamePlacement = ReadCount(reader);
    powerupName = reader.Text();
    isDead = reader.Bool();
    isWinner = reader.Bool();
    pingState = PingState(reader.Byte());

    MessageList stillThere;
    int32_t count = reader.Int();
    // A snapshot that broke off in the middle may have left too many behind.
    if (messages.size() > MostMessages)
        messages.clear();
    if (count < 0 || count > MostMessages)
        throw std::runtime_error("more messages than a mailbox holds");
    for (int32_t left = count; left > 0; left--) {
        int id = reader.Int();
        auto message = FindMessage(id);
        if (!message)
            message = messages.emplace_back(std::make_shared<BlackboardMessage>(id));
        message->Deserialise(reader);
        stillThere.push_back(message);
    }
    std::erase_if(messages, [&](auto& one) { return !Contains(stillThere, one); });
}

} // namespace vantrel
