// Work that may last, as on a disk that lies in another computer: one piece after the other, beside the game. What a
// piece leaves to do is done by the game itself, between two pictures.
//
// Without a window nothing is beside the game: each piece is done at once, so that every game goes the same way.
#pragma once

#include <functional>
#include <memory>
#include <vector>

namespace platform {

class WorkAside {
public:
    using Outcome = std::function<void()>;

    WorkAside() = default;
    WorkAside(WorkAside&&) = default;
    // What was asked for is still done, but only within seconds: no silent disk holds up the end.
    WorkAside& operator=(WorkAside&& other);
    ~WorkAside();

    void Do(std::function<Outcome()> piece);
    // Of all that is done by now.
    void Deliver();

    // For tests, which have no window.
    static inline bool isAlwaysAside = false;

private:
    struct Line;
    static void Run(const std::shared_ptr<Line>& line);
    void Finish();

    std::shared_ptr<Line> m_line;
};

} // namespace platform
