// Something that others can listen to. Components join with Listen and ListenForLife and are forgotten by themselves.
#pragma once

#include "engine/object/Delegate.h"
#include "engine/system/PerGame.h"

#include <exception>
#include <vector>

namespace engine {

void LogException(const char* where, std::exception_ptr exception);

enum class ListenUntil { Disabled, Destroyed };

// Whether what was joined in one period of a thing still holds.
struct Listener {
    static uint32_t PeriodOf(const Thing* thing) { return thing ? thing->period : 0; }
};

template <class... Args>
class Event {
public:
    using Callback = Delegate<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    // A callback joins once: whoever is in keeps its place.
    void Add(Callback callback, ListenUntil until = ListenUntil::Destroyed)
    {
        uint32_t period = until == ListenUntil::Disabled ? Listener::PeriodOf(callback.Owner()) : 0;
        if (m_depth == 0)
            std::erase_if(m_entries, [](const Entry& entry) { return !entry.IsLive(); });
        for (Entry& entry : m_entries)
            if (entry.IsLive() && entry.callback == callback) {
                if (period == 0)
                    entry.period = 0;
                return;
            }
        m_entries.push_back({std::move(callback), period});
    }
    template <class T, class Base>
    void Add(T* object, void (Base::*method)(Args...), ListenUntil until = ListenUntil::Destroyed)
    {
        Add(Callback(object, method), until);
    }

    void Remove(const Callback& callback)
    {
        for (Entry& entry : m_entries)
            if (entry.callback == callback)
                entry.callback = {};
    }
    template <class T, class Base>
    void Remove(T* object, void (Base::*method)(Args...))
    {
        Remove(Callback(object, method));
    }
    void Clear()
    {
        for (Entry& entry : m_entries)
            entry.callback = {};
    }
    // For rows that are used again for something else.
    void Set(Callback callback)
    {
        Clear();
        Add(std::move(callback));
    }

    bool HasListeners() const
    {
        for (const Entry& entry : m_entries)
            if (entry.IsLive())
                return true;
        return false;
    }

    // Calls whoever has joined before this raise, in that order, and has not left by then.
    void Raise(Args... args)
    {
        size_t count = m_entries.size();
        m_depth++;
        for (size_t i = 0; i < count; i++) {
            if (!m_entries[i].IsLive())
                continue;
            try {
                // A copy, as a listener that joins may move the others.
                Callback callback = m_entries[i].callback;
                callback(args...);
            } catch (...) {
                LogException("a listener", std::current_exception());
            }
        }
        m_depth--;
    }

private:
    struct Entry {
        Callback callback;
        // 0 for life.
        uint32_t period;

        bool IsLive() const
        {
            return bool(callback) && (period == 0 || Listener::PeriodOf(callback.Owner()) == period);
        }
    };

    std::vector<Entry> m_entries;
    int m_depth = 0;
};

// An event of a class as a whole: forgotten with each game.
template <class... Args>
class StaticEvent : public Event<Args...>, ResetWithGame {
    void Reset() override { this->Clear(); }
};

} // namespace engine
