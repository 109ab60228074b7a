// Hands for runs without a player.
#include "engine/input/Input.h"
#include "engine/object/Frame.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <SDL2/SDL_keyboard.h>
#include <SDL2/SDL_scancode.h>

#include <sstream>

namespace engine {
namespace {

Option<std::string> s_do{"--do", "STEPS",
                         "what a player would do, by the second, with places as in a picture, from the upper left: "
                         "\"2 tap 640 200, 3 drag 640 500 640 200, 4 key Escape, 5 hold Space 1.5\""};

constexpr const char* Understood =
    "SECOND tap X Y, SECOND drag X Y TO_X TO_Y, SECOND key NAME or SECOND hold NAME SECONDS, with commas between. "
    "Keys are called Return, Escape, Space, Left, A";
constexpr double PressLength = 0.1;
constexpr double DragLength = 0.3;
constexpr int DragMoves = 10;

struct Move {
    enum class Kind { KeyDown, KeyUp, Touch, Drag, Release };

    double time;
    Kind kind;
    // From the upper left.
    Vec2 place;
    Key key{};
};
PerGame<std::optional<std::vector<Move>>> s_moves;

// False when it says nothing that hands can do.
bool ReadStep(const std::string& step, std::vector<Move>& moves)
{
    std::istringstream words(step);
    double time = 0;
    std::string what, name, rest;
    words >> time >> what;
    if (what == "tap" || what == "drag") {
        Vec2 from, to;
        words >> from.x >> from.y;
        if (what == "drag")
            words >> to.x >> to.y;
        if (!words || words >> rest)
            return false;
        moves.push_back({time, Move::Kind::Touch, from});
        if (what == "drag")
            for (int i = 1; i <= DragMoves; i++)
                moves.push_back(
                    {time + DragLength * i / DragMoves, Move::Kind::Drag, Lerp(from, to, float(i) / DragMoves)});
        moves.push_back({time + (what == "drag" ? DragLength + PressLength : PressLength), Move::Kind::Release, {}});
        return true;
    }
    if (what != "key" && what != "hold")
        return false;
    double length = PressLength;
    words >> name;
    if (what == "hold")
        words >> length;
    Key key = Key(SDL_GetScancodeFromName(name.c_str()));
    if (!words || int(key) == 0 || words >> rest)
        return false;
    moves.push_back({time, Move::Kind::KeyDown, {}, key});
    moves.push_back({time + length, Move::Kind::KeyUp, {}, key});
    return true;
}

std::vector<Move> ReadMoves(const std::string& text)
{
    std::vector<Move> moves;
    std::istringstream steps(text);
    std::string step;
    while (std::getline(steps, step, ','))
        if (!ReadStep(step, moves))
            Log::Error("--do: not understood: \"", Trimmed(step), "\". Each step is ", Understood);
    std::stable_sort(moves.begin(), moves.end(), [](const Move& a, const Move& b) { return a.time < b.time; });
    return moves;
}

void Make(const Move& move)
{
    Vec2 place{move.place.x, float(Screen::Height()) - move.place.y};
    switch (move.kind) {
    case Move::Kind::KeyDown:
    case Move::Kind::KeyUp: return Input::PressKey(move.key, move.kind == Move::Kind::KeyDown);
    case Move::Kind::Touch: return Input::BeginTouch(Touch::Mouse, place);
    case Move::Kind::Drag: return Input::MoveTouch(Touch::Mouse, place);
    case Move::Kind::Release: return Input::EndTouch(Touch::Mouse);
    }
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
                               Make(move);
                           }
                       }};

} // namespace
} // namespace engine
