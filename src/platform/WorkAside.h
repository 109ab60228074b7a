// Work that may last, as on a disk that lies in another computer: one piece after the other, beside the game. What a
// piece leaves to do is done by the game itself, between two pictures.
//
// Without a window nothing is beside the game: each piece is done at once, so that every game goes the same way.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <vector>

namespace platform {

class WorkAside {
public:
    using Outcome = std::function<void()>;

    WorkAside() = default;
    WorkAside(WorkAside&&) = default;
    // Pieces of the old work that haven't begun by now are given up.
    WorkAside& operator=(WorkAside&& other);
    ~WorkAside();

    void Do(std::function<Outcome()> piece);
    // Lets the game do what the finished pieces have left to do.
    void Deliver();
    // Waits until all pieces are done, but not longer than `end`. False when nothing is left to deliver.
    bool Wait(std::chrono::steady_clock::time_point end);

    // Lets tests work aside, though they have no window.
    static inline bool isAlwaysAside = false;

private:
    struct Line;
    static void Run(const std::shared_ptr<Line>& line);
    void Leave();

    std::shared_ptr<Line> m_line;
};

} // namespace platform
