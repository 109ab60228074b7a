// Does what --do says, in place of a player's hands.
#include "engine/input/Input.h"
#include "engine/object/Frame.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <SDL2/SDL_gamecontroller.h>
#include <SDL2/SDL_keyboard.h>
#include <SDL2/SDL_scancode.h>

#include <sstream>

namespace engine {
namespace {

Option<std::string> s_do{
    "--do", "STEPS",
    "press keys and tap at these seconds as a player would; places are pixels from the upper left: "
    "\"2 tap 640 200, 3 drag 640 500 640 200, 4 key Escape, 5 hold Space 1.5, 7 pad start, 8 type Mira\""};

constexpr const char* Understood =
    "SECOND tap X Y, SECOND drag X Y TO_X TO_Y, SECOND key NAME, SECOND hold NAME SECONDS, SECOND type TEXT or SECOND "
    "pad BUTTON, with commas between; a tap and a pad's button are held when SECONDS follow. Keys are called Return, "
    "Escape, Space, Left, A, a pad's buttons a, b, x, y, start, dpup, dpleft";
constexpr double PressLength = 0.1;
constexpr double DragLength = 0.3;
constexpr int DragMoves = 10;

struct Move {
    enum class Kind { KeyDown, KeyUp, PadDown, PadUp, Touch, Drag, Release, Type };

    double time;
    Kind kind;
    // From the upper left.
    Vec2 place;
    // A Key, or SDL's number of a pad's button.
    int button = 0;
    std::string text{};
};
PerGame<std::optional<std::vector<Move>>> s_moves;

// False when it says nothing that hands can do.
bool ReadStep(const std::string& step, std::vector<Move>& moves)
{
    std::istringstream words{std::string(Trimmed(step))};
    double time = 0, length = PressLength;
    std::string what, name;
    words >> time >> what;
    // Whether nothing of the step is left, or only how long the press lasts, where that may follow.
    auto isRead = [&](bool withLength) {
        if (words && withLength && !words.eof())
            words >> length;
        return words && words.eof();
    };
    if (what == "tap" || what == "drag") {
        Vec2 from, to;
        words >> from.x >> from.y;
        if (what == "drag")
            words >> to.x >> to.y;
        if (!isRead(what == "tap"))
            return false;
        moves.push_back({time, Move::Kind::Touch, from});
        if (what == "drag")
            for (int i = 1; i <= DragMoves; i++)
                moves.push_back(
                    {time + DragLength * i / DragMoves, Move::Kind::Drag, Lerp(from, to, float(i) / DragMoves)});
        moves.push_back({time + (what == "drag" ? DragLength : 0) + length, Move::Kind::Release, {}});
        return true;
    }
    if (what == "type") {
        std::getline(words >> std::ws, name);
        moves.push_back({time, Move::Kind::Type, {}, 0, name});
        return !name.empty();
    }
    bool isPad = what == "pad";
    if (!isPad && what != "key" && what != "hold")
        return false;
    words >> name;
    int button =
        isPad ? int(SDL_GameControllerGetButtonFromString(name.c_str())) : int(SDL_GetScancodeFromName(name.c_str()));
    if (!isRead(what != "key") || button == (isPad ? int(SDL_CONTROLLER_BUTTON_INVALID) : 0))
        return false;
    moves.push_back({time, isPad ? Move::Kind::PadDown : Move::Kind::KeyDown, {}, button});
    moves.push_back({time + length, isPad ? Move::Kind::PadUp : Move::Kind::KeyUp, {}, button});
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
    case Move::Kind::KeyUp: return Input::PressKey(Key(move.button), move.kind == Move::Kind::KeyDown);
    case Move::Kind::PadDown:
    case Move::Kind::PadUp: return Input::PressPadButton(move.button, move.kind == Move::Kind::PadDown);
    case Move::Kind::Touch: return Input::BeginTouch(Touch::Mouse, place);
    case Move::Kind::Drag: return Input::MoveTouch(Touch::Mouse, place);
    case Move::Kind::Release: return Input::EndTouch(Touch::Mouse);
    case Move::Kind::Type: return Input::TypeText(move.text);
    }
}

// Before the interface and the game look at what the hands do.
const FrameJoin s_joinHands{Stage::Events, -1, [] {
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
