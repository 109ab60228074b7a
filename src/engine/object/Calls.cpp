#include "engine/object/Calls.h"

#include "engine/object/Event.h"
#include "engine/system/Time.h"

#include <algorithm>

namespace engine {

namespace {

struct Call {
    Delegate<void()> call;
    double time;
    // Calls made in this frame wait for the next one, however short their delay.
    uint64_t frame;
    float repeatEvery;
};

PerGame<std::vector<Call>> s_calls;

} // namespace

void Calls::Add(Delegate<void()> call, float delay, float repeatEvery)
{
    s_calls->push_back({std::move(call), Time::Now() + delay, Time::FrameCount(), repeatEvery});
}

void Calls::Cancel(const Delegate<void()>& call)
{
    for (Call& one : *s_calls)
        if (one.call == call)
            one.call = {};
}

void Calls::CancelAll(const Thing& owner)
{
    for (Call& one : *s_calls)
        if (one.call.Owner() == &owner)
            one.call = {};
}

void Calls::RunDue()
{
    auto& calls = *s_calls;
    std::erase_if(calls, [](const Call& one) { return !one.call; });
    auto isDue = [](const Call& one) { return one.time <= Time::Now() && one.frame < Time::FrameCount(); };
    while (true) {
        // The earliest first; calls for the same time in the order in which they were made.
        auto next = calls.end();
        for (auto one = calls.begin(); one != calls.end(); ++one)
            if (one->call && isDue(*one) && (next == calls.end() || one->time < next->time))
                next = one;
        if (next == calls.end())
            return;
        Delegate<void()> call = next->call;
        if (next->repeatEvery > 0) {
            next->time += next->repeatEvery;
            next->frame = Time::FrameCount();
        } else {
            calls.erase(next);
        }
        try {
            call();
        } catch (...) {
            LogException("a delayed call", std::current_exception());
        }
    }
}

} // namespace engine
