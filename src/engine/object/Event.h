// Something that others can listen to. Components join with Listen and ListenForLife and are forgotten by themselves.
#pragma once

#include "engine/object/Delegate.h"
#include "engine/system/PerGame.h"

#include <exception>
#include <vector>

namespace engine {

void LogException(const char* where, std::exception_ptr exception);

enum class ListenUntil { Disabled, Destroyed };

// The listeners of an event, whatever they are told. Only the call itself depends on the kind of event, and an event
// that nobody has joined is a null pointer: a header full of events costs those who see it next to nothing.
class AnyEvent {
public:
    AnyEvent(const AnyEvent&) = delete;
    AnyEvent& operator=(const AnyEvent&) = delete;

    void Clear();
    bool HasListeners() const;

private:
    struct Entry;
    struct Listeners;

protected:
    explicit constexpr AnyEvent(bool endsWithGame) : m_endsWithGame(endsWithGame) {}
    // For an Event. A static one keeps its listeners until the process ends.
    void Free();

    void Join(const AnyDelegate& callback, ListenUntil until);
    void Leave(const AnyDelegate& callback);

    // One raise: goes through those who had joined before it and have not left by then.
    class Round {
    public:
        explicit Round(AnyEvent& event);
        ~Round();

        // The next one, or null.
        const AnyDelegate* Next();
        // For a catch block: the others are told all the same.
        void LogFault();

    private:
        Listeners* m_listeners;
        size_t m_next = 0;
        size_t m_count;
    };

private:
    Listeners* m_listeners = nullptr;
    bool m_endsWithGame;
};

// What can be joined and raised: an Event or a StaticEvent.
template <class... Args>
class EventOf : public AnyEvent {
public:
    using Callback = Delegate<void(Args...)>;

    // A callback joins once: one that is in keeps its place.
    void Add(const Callback& callback, ListenUntil until = ListenUntil::Destroyed) { Join(callback, until); }
    template <class T, class Base>
    void Add(T* object, void (Base::*method)(Args...), ListenUntil until = ListenUntil::Destroyed)
    {
        Join(Callback(object, method), until);
    }

    void Remove(const Callback& callback) { Leave(callback); }
    template <class T, class Base>
    void Remove(T* object, void (Base::*method)(Args...))
    {
        Leave(Callback(object, method));
    }
    // In place of all others: for the button of a row that is used again for something else.
    void Set(const Callback& callback)
    {
        Clear();
        Add(callback);
    }

    // Calls those that had joined before this raise, in that order, unless they have left by then.
    void Raise(Args... args)
    {
        Round round(*this);
        while (const AnyDelegate* callback = round.Next())
            try {
                Callback::Invoke(*callback, args...);
            } catch (...) {
                round.LogFault();
            }
    }

protected:
    using AnyEvent::AnyEvent;
};

template <class... Args>
class Event : public EventOf<Args...> {
public:
    Event() : EventOf<Args...>(false) {}
    ~Event() { this->Free(); }
};

// An event of a class as a whole. Its listeners are forgotten with each game.
template <class... Args>
class StaticEvent : public EventOf<Args...> {
public:
    constexpr StaticEvent() : EventOf<Args...>(true) {}
};

} // namespace engine
