#include "net/PlayerColour.h"

#include "engine/system/Lists.h"
#include "net/Blackboard.h"

namespace vantrel {

static constexpr std::array<uint32_t, Blackboard::MAX_PLAYERS> Colours = {0x8fb0f2, 0xf7a3bd, 0x8fdc9f, 0xc9a4f7};
// Whose they are.
static PerGame<std::array<int, Colours.size()>> s_owners;

// Each device lists the players in an order of its own.
static void GiveColours(const Blackboard& match)
{
    std::vector<int> uids;
    for (const auto& player : match.Players())
        uids.push_back(player->uid);
    std::sort(uids.begin(), uids.end());
    auto isFree = [&](int owner) { return !match.FindPlayerByUID(owner); };
    for (int uid : uids) {
        auto free = std::find_if(s_owners->begin(), s_owners->end(), isFree);
        if (free != s_owners->end() && !Contains(*s_owners, uid))
            *free = uid;
    }
}

Color PlayerColour(const Blackboard& match, int playerUID)
{
    if (match.ScreenState() == BlackboardScreenState::Loading)
        *s_owners = {};
    GiveColours(match);
    auto owner = std::find(s_owners->begin(), s_owners->end(), playerUID);
    return Color::Hex(Colours[size_t(owner - s_owners->begin()) % Colours.size()]);
}

} // namespace vantrel
