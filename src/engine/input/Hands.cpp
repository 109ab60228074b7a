// Hands for runs without a player: --do "2 tap 640 200, 3 key Escape, 4 hold Space 1.5"
#include "engine/input/Input.h"
#include "engine/object/Frame.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Time.h"

#include <SDL2/SDL_keyboard.h>
#include <SDL2/SDL_scancode.h>

#include <sstream>

namespace engine {
namespace {

Option<std::string> s_do{"--do", "STEPS",
                         "what a player would do, by the second: \"2 tap 640 200, 3 key Escape, 4 hold Space 1.5\""};

struct Move {
    double time;
    Vec2 place;
    Key key;
    bool down;
};
PerGame<std::optional<std::vector<Move>>> s_moves;

std::vector<Move> ReadMoves(const std::string& text)
{
    std::vector<Move> moves;
    std::istringstream steps(text);
    std::string step;
    while (std::getline(steps, step, ',')) {
        std::istringstream words(step);
        double time = 0;
        std::string what, name;
        Move move{};
        words >> time >> what;
        double length = 0.1;
        if (what == "tap") {
            words >> move.place.x >> move.place.y;
        } else {
            words >> name;
            move.key = Key(SDL_GetScancodeFromName(name.c_str()));
            if (what == "hold")
                words >> length;
        }
        if (!words || (what != "tap" && int(move.key) == 0)) {
            Log::Error("--do: not understood: ", step);
            continue;
        }
        move.time = time;
        move.down = true;
        moves.push_back(move);
        move.time = time + length;
        move.down = false;
        moves.push_back(move);
    }
    std::stable_sort(moves.begin(), moves.end(), [](const Move& a, const Move& b) { return a.time < b.time; });
    return moves;
}

// Before the interface and the game look at what the hands do.
const FrameJoin s_join{Stage::Events, -1, [] {
                           if (!s_do.IsGiven())
                               return;
                           if (!*s_moves)
                               *s_moves = ReadMoves(s_do.Get());
                           auto& moves = **s_moves;
                           while (!moves.empty() && moves.front().time <= Time::RealSinceStart()) {
                               Move move = moves.front();
                               moves.erase(moves.begin());
                               if (int(move.key) != 0)
                                   Input::PressKey(move.key, move.down);
                               else if (move.down)
                                   Input::BeginTouch(Touch::Mouse, move.place);
                               else
                                   Input::EndTouch(Touch::Mouse);
                           }
                       }};

} // namespace
} // namespace engine
