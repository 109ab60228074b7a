#include "engine/object/Routines.h"

#include "engine/object/Object.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"

namespace engine {

struct Routines::Running : RunningRoutine {
    Running(uint64_t id, Component& component, Routine begun)
        : id(id), owner(&component), activePeriod(component.GetObject().m_activePeriod), routine(std::move(begun))
    {}

    bool IsOver() const { return isStopped || !current || !owner || owner->GetObject().m_activePeriod != activePeriod; }

    uint64_t id;
    Ref<Component> owner;
    uint32_t activePeriod;
    Routine routine;
    uint64_t lastFrame = 0;
    bool isStopped = false;
    // While it runs it may stop itself or destroy its owner, but isn't freed before that call returns.
    bool isInside = false;
};

namespace {
// By pointer: a routine that starts others must not move.
std::vector<std::unique_ptr<Routines::Running>> s_routines;
uint64_t s_lastRoutineId;
} // namespace

RoutineHandle Routines::Start(Component& owner, Routine routine)
{
    if (!owner.GetObject().IsActiveInHierarchy()) {
        Log::Warning("A routine of ", owner.GetObject().Path(), " can't start: the object is inactive");
        return {};
    }
    auto& running = *s_routines.emplace_back(std::make_unique<Running>(++s_lastRoutineId, owner, std::move(routine)));
    running.current = running.routine.m_coroutine;
    running.current.promise().running = &running;
    RoutineHandle handle(running.id);
    Resume(running);
    return handle;
}

void Routines::Resume(Running& running)
{
    running.wait = nullptr;
    running.untilEndOfFrame = false;
    running.lastFrame = Time::FrameCount();
    running.isInside = true;
    running.current.resume();
    running.isInside = false;
    if (!running.current) {
        if (auto exception = running.routine.m_coroutine.promise().exception)
            LogException("a routine", exception);
    }
}

void Routines::Stop(RoutineHandle handle)
{
    for (auto& running : s_routines)
        if (running->id == handle.m_id)
            running->isStopped = true;
}

void Routines::StopAll(const Component& owner)
{
    for (auto& running : s_routines)
        if (running->owner == &owner)
            running->isStopped = true;
}

bool Routines::IsRunning(RoutineHandle handle)
{
    for (auto& running : s_routines)
        if (running->id == handle.m_id)
            return !running->IsOver();
    return false;
}

bool RoutineHandle::IsRunning() const { return m_id != 0 && Routines::IsRunning(*this); }

void Routines::Sweep()
{
    // Taken out first: what a routine held may start and stop others when it goes.
    std::vector<std::unique_ptr<Running>> over;
    for (size_t i = 0; i < s_routines.size(); i++)
        if (s_routines[i]->IsOver() && !s_routines[i]->isInside)
            over.push_back(std::move(s_routines[i]));
    if (!over.empty())
        std::erase(s_routines, nullptr);
}

void Routines::Run()
{
    Sweep();
    for (size_t i = 0, count = s_routines.size(); i < count; i++) {
        Running& running = *s_routines[i];
        if (running.IsOver() || running.untilEndOfFrame || running.lastFrame == Time::FrameCount())
            continue;
        try {
            if (running.wait && !running.wait->IsOver())
                continue;
        } catch (...) {
            LogException("what a routine waits for", std::current_exception());
            running.isStopped = true;
            continue;
        }
        Resume(running);
    }
}

void Routines::RunEndOfFrame()
{
    for (size_t i = 0, count = s_routines.size(); i < count; i++)
        if (Running& running = *s_routines[i]; running.untilEndOfFrame && !running.IsOver())
            Resume(running);
    Sweep();
}

void Routines::EndGame()
{
    auto ending = std::move(s_routines);
    s_routines.clear();
}

WaitForSeconds::WaitForSeconds(float duration) : m_end(Time::Now() + duration), m_frame(Time::FrameCount()) {}

bool WaitForSeconds::IsOver() { return Time::Now() >= m_end && Time::FrameCount() > m_frame; }

double WaitForRealtimeSeconds::Current() const { return Time::RealSinceStart() - m_startTime; }

void WaitForRealtimeSeconds::Reset() { m_startTime = Time::RealSinceStart(); }

} // namespace engine
