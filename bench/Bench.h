// What must stay fast. Every measure compares two things in the same run, so that a busy machine doesn't matter:
//
//     static const Bench s_events{"raising an event", [] {
//         return BenchRatio{Fastest([&] { event.Raise(1); }), Fastest([&] { for (auto& f : functions) f(1); }), 3};
//     }};
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <limits>

struct BenchRatio {
    double measured;
    double against;
    // The ratio may not be higher.
    double bound;
};

struct Bench {
    Bench(const char* name, std::function<BenchRatio()> run);
};

// Seconds of the fastest of many runs.
template <class Function>
double Fastest(Function function, int runs = 60)
{
    using Clock = std::chrono::steady_clock;
    double fastest = std::numeric_limits<double>::max();
    for (int i = 0; i < runs; i++) {
        auto start = Clock::now();
        function();
        fastest = std::min(fastest, std::chrono::duration<double>(Clock::now() - start).count());
    }
    return fastest;
}

// Calls of operator new since the program began.
uint64_t AllocationCount();

// A game without a window to measure in. Frames run only when asked for.
void BeginBenchGame();
void EndBenchGame();
void RunBenchFrame();

// Keeps the compiler from leaving out what has no other use.
template <class T>
void Use(const T& value)
{
    asm volatile("" : : "g"(&value) : "memory");
}
