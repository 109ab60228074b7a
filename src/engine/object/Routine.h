// Work that goes on over many frames:
//
//     Routine Door::Open()
//     {
//         PlaySound();
//         co_await WaitForSeconds(0.5f);
//         while (Turn())
//             co_await NextFrame();
//     }
//
//     StartRoutine(Open());
#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace engine {

class Component;

// Asked at once, then every frame, until it says that it is over. Derive from it for waits of your own.
class Wait {
public:
    virtual ~Wait() = default;
    virtual bool IsOver() = 0;
};

struct NextFrame {};
// After the drawing of this frame.
struct EndOfFrame {};

class WaitForFrames : public Wait {
public:
    explicit WaitForFrames(int frameCount) : m_frameCount(frameCount) {}
    bool IsOver() override { return m_currentFrame++ >= m_frameCount; }
    int Current() const { return m_currentFrame; }
    void Reset() { m_currentFrame = 0; }

private:
    int m_frameCount;
    int m_currentFrame = 0;
};

// Game time. Even 0 seconds end in the next frame.
class WaitForSeconds : public Wait {
public:
    explicit WaitForSeconds(float duration);
    bool IsOver() override;

private:
    double m_end;
    uint64_t m_frame;
};

class WaitForRealtimeSeconds : public Wait {
public:
    explicit WaitForRealtimeSeconds(float duration) : m_duration(duration) { Reset(); }
    bool IsOver() override { return Current() >= m_duration; }
    double Current() const;
    void Reset();

private:
    double m_startTime;
    float m_duration;
};

class WaitUntil : public Wait {
public:
    explicit WaitUntil(std::function<bool()> condition) : m_condition(std::move(condition)) {}
    bool IsOver() override { return m_condition(); }

private:
    std::function<bool()> m_condition;
};

class RoutineHandle {
public:
    RoutineHandle() = default;
    bool IsRunning() const;

private:
    friend class Component;
    friend class Routines;
    explicit RoutineHandle(uint64_t id) : m_id(id) {}

    uint64_t m_id = 0;
};

// What is running: one chain of routines that wait for each other.
struct RunningRoutine;

class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Coroutine = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : m_coroutine(std::exchange(other.m_coroutine, {})) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine()
    {
        if (m_coroutine)
            m_coroutine.destroy();
    }

private:
    friend class Routines;
    explicit Routine(Coroutine coroutine) : m_coroutine(coroutine) {}

    Coroutine m_coroutine;
};

struct RunningRoutine {
    // The innermost one, which goes on next.
    Routine::Coroutine current;
    // Null for "simply the next frame".
    Wait* wait = nullptr;
    bool untilEndOfFrame = false;
};

struct Routine::promise_type {
    RunningRoutine* running = nullptr;
    Coroutine caller;
    std::exception_ptr exception;

    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { exception = std::current_exception(); }

    // Goes on with the routine that waited for this one.
    struct Return {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Coroutine ended) noexcept
        {
            promise_type& promise = ended.promise();
            promise.running->current = promise.caller;
            if (promise.caller)
                return promise.caller;
            return std::noop_coroutine();
        }
        void await_resume() noexcept {}
    };
    Return final_suspend() noexcept { return {}; }

    struct Pause {
        bool await_ready() { return false; }
        void await_suspend(Coroutine) {}
        void await_resume() {}
    };
    Pause await_transform(NextFrame)
    {
        running->wait = nullptr;
        return {};
    }
    Pause await_transform(EndOfFrame)
    {
        running->wait = nullptr;
        running->untilEndOfFrame = true;
        return {};
    }

    template <class W>
    struct Waiting {
        W wait;
        bool await_ready() { return wait.IsOver(); }
        void await_suspend(Coroutine waiter) { waiter.promise().running->wait = &wait; }
        void await_resume() {}
    };
    template <class W>
    requires std::is_base_of_v<Wait, W> Waiting<W> await_transform(W wait) { return {std::move(wait)}; }
    // The end of a routine that was started by itself.
    Waiting<WaitUntil> await_transform(RoutineHandle handle)
    {
        return {WaitUntil([handle] { return !handle.IsRunning(); })};
    }
    // Anything that loads.
    template <class L>
    requires requires(L load) { load.IsDone(); }
    Waiting<WaitUntil> await_transform(L load)
    {
        return {WaitUntil([load] { return load.IsDone(); })};
    }

    struct Nested {
        Routine routine;
        bool await_ready() { return false; }
        Coroutine await_suspend(Coroutine waiter)
        {
            promise_type& inner = routine.m_coroutine.promise();
            inner.running = waiter.promise().running;
            inner.caller = waiter;
            return inner.running->current = routine.m_coroutine;
        }
        void await_resume()
        {
            if (routine.m_coroutine.promise().exception)
                std::rethrow_exception(routine.m_coroutine.promise().exception);
        }
    };
    Nested await_transform(Routine routine) { return {std::move(routine)}; }
};

} // namespace engine
