#include "platform/WorkAside.h"

#include "engine/object/App.h"
#include "engine/system/Log.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

namespace platform {

using namespace engine;

struct WorkAside::Line {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<Outcome()>> pieces;
    std::vector<Outcome> outcomes;
    bool isWorking = false;
    bool isLeft = false;
};

static void Try(const std::function<void()>& act)
{
    try {
        if (act)
            act();
    } catch (...) {
        LogException("work beside the game", std::current_exception());
    }
}

void WorkAside::Run(const std::shared_ptr<Line>& line)
{
    std::unique_lock lock(line->mutex);
    while (true) {
        line->changed.wait(lock, [&] { return line->isLeft || !line->pieces.empty(); });
        if (line->pieces.empty() || line->isLeft)
            return;
        auto piece = std::move(line->pieces.front());
        line->pieces.pop_front();
        line->isWorking = true;
        lock.unlock();
        Outcome outcome;
        Try([&] { outcome = piece(); });
        lock.lock();
        line->outcomes.push_back(std::move(outcome));
        line->isWorking = false;
        line->changed.notify_all();
    }
}

void WorkAside::Do(std::function<Outcome()> piece)
{
    if (App::IsHeadless() && !isAlwaysAside)
        return Try([&] { Try(piece()); });
    if (!m_line) {
        m_line = std::make_shared<Line>();
        // Nobody waits for its end: it may hang in a disk that never answers again.
        std::thread([line = m_line] { Run(line); }).detach();
    }
    std::scoped_lock lock(m_line->mutex);
    m_line->pieces.push_back(std::move(piece));
    m_line->changed.notify_all();
}

void WorkAside::Deliver()
{
    if (!m_line)
        return;
    std::vector<Outcome> outcomes;
    {
        std::scoped_lock lock(m_line->mutex);
        outcomes.swap(m_line->outcomes);
    }
    for (const Outcome& outcome : outcomes)
        Try(outcome);
}

bool WorkAside::Wait(std::chrono::steady_clock::time_point end)
{
    if (!m_line)
        return false;
    std::unique_lock lock(m_line->mutex);
    m_line->changed.wait_until(lock, end, [&] { return m_line->pieces.empty() && !m_line->isWorking; });
    return !m_line->outcomes.empty();
}

void WorkAside::Leave()
{
    if (!m_line)
        return;
    std::scoped_lock lock(m_line->mutex);
    m_line->isLeft = true;
    m_line->changed.notify_all();
}

WorkAside& WorkAside::operator=(WorkAside&& other)
{
    Leave();
    m_line = std::exchange(other.m_line, nullptr);
    return *this;
}

WorkAside::~WorkAside() { Leave(); }

} // namespace platform
