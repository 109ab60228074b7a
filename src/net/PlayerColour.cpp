#include "net/PlayerColour.h"

#include "engine/system/Lists.h"
#include "net/Blackboard.h"

namespace vantrel {

// They also differ in lightness, for players who can't tell red from green.
static constexpr std::array<uint32_t, Blackboard::MAX_PLAYERS> Colours = {0x8fb0f2, 0xf7a3bd, 0xb4f2b0, 0x8f5fd6};

namespace {
struct Given {
    // Whose they are.
    std::array<int, Colours.size()> owners{};
    // Another start time is another match, in which colours are given anew.
    float matchStartTime = 0;
};
} // namespace

static PerGame<Given> s_given;

// The host lists a latecomer last, or in the place of one who has gone. So his device, too, gives the others the
// colours that they have on theirs.
static void GiveColours(const Blackboard& match)
{
    auto players = match.Players();
    std::stable_sort(players.begin(), players.end(), [](auto& a, auto& b) { return a->hostsPlace < b->hostsPlace; });
    auto& owners = s_given->owners;
    auto isFree = [&](int owner) { return !match.FindPlayerByUID(owner); };
    for (const auto& player : players) {
        auto free = std::find_if(owners.begin(), owners.end(), isFree);
        if (free != owners.end() && !Contains(owners, player->uid))
            *free = player->uid;
    }
}

Color PlayerColour(const Blackboard& match, int playerUID)
{
    if (match.ScreenState() == BlackboardScreenState::Loading || match.MissionStartTime() != s_given->matchStartTime)
        *s_given = {.matchStartTime = match.MissionStartTime()};
    GiveColours(match);
    const auto& owners = s_given->owners;
    auto owner = std::find(owners.begin(), owners.end(), playerUID);
    return Color::Hex(Colours[size_t(owner - owners.begin()) % Colours.size()]);
}

} // namespace vantrel
