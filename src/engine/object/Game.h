// The beginning and the end of a game. One process can play many, one after the other.
#pragma once

#include "engine/object/Event.h"

#include <string>

namespace engine {

// A room of the engine that must be set up with each game, in order, and put away in the opposite one:
//     static const GameService s_window{10, OpenWindow, CloseWindow};
// A service that can't begin throws, and the game ends with its message.
struct GameService {
    GameService(int order, void (*begin)(), void (*end)());
};

class Game {
public:
    // Comes after App::Quitting, when all is saved. What copies that to a place that may be slow, like a folder on the
    // network, finishes it now, within seconds. Everything still stands.
    static inline StaticEvent<> Leaving;

    static void Begin();
    static void End();

    // The whole of it, as main() does: reads the options, begins, plays until it is left. Returns the exit status.
    static int Play(int argumentCount, char** arguments);
    // The address that --show names.
    static std::string Shown();
};

} // namespace engine
