// Behind the faces of a match, the same on all devices: new games have two faces only, and names are seen now and then.
#pragma once

#include "net/Blackboard.h"

namespace vantrel {

inline Color PlayerColour(const Blackboard& match, int playerUID)
{
    static constexpr uint32_t Colours[Blackboard::MAX_PLAYERS] = {0x8fb0f2, 0xf7a3bd, 0x8fdc9f, 0xc9a4f7};
    const auto& players = match.Players();
    auto player = std::find_if(players.begin(), players.end(), [=](auto& one) { return one->uid == playerUID; });
    return Color::Hex(Colours[size_t(player - players.begin()) % Blackboard::MAX_PLAYERS]);
}

} // namespace vantrel
