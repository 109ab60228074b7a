#include "engine/object/Event.h"

#include <algorithm>

namespace engine {

struct AnyEvent::Entry {
    AnyDelegate callback;
    // 0 for life.
    uint32_t period;

    // What was joined until its owner is disabled holds for one period of that owner's life.
    bool IsLive() const { return bool(callback) && (period == 0 || callback.Owner()->period == period); }
};

struct AnyEvent::Listeners {
    std::vector<Entry> entries;
    int depth = 0;
};

namespace {

// The events of classes that anybody has ever joined.
class JoinedEvents : ResetWithGame {
public:
    static void Add(AnyEvent& event)
    {
        static JoinedEvents all;
        all.m_events.push_back(&event);
    }

private:
    void Reset() override
    {
        for (AnyEvent* event : m_events)
            event->Clear();
    }

    std::vector<AnyEvent*> m_events;
};

} // namespace

void AnyEvent::Free() { delete m_listeners; }

void AnyEvent::Join(const AnyDelegate& callback, ListenUntil until)
{
    if (!m_listeners) {
        m_listeners = new Listeners;
        if (m_endsWithGame)
            JoinedEvents::Add(*this);
    }
    auto& entries = m_listeners->entries;
    Thing* owner = callback.Owner();
    uint32_t period = until == ListenUntil::Disabled && owner ? owner->period : 0;
    if (m_listeners->depth == 0)
        std::erase_if(entries, [](const Entry& entry) { return !entry.IsLive(); });
    for (Entry& entry : entries)
        if (entry.IsLive() && entry.callback == callback) {
            if (period == 0)
                entry.period = 0;
            return;
        }
    entries.push_back({callback, period});
}

void AnyEvent::Leave(const AnyDelegate& callback)
{
    if (m_listeners)
        for (Entry& entry : m_listeners->entries)
            if (entry.callback == callback)
                entry.callback = {};
}

void AnyEvent::Clear()
{
    if (m_listeners)
        for (Entry& entry : m_listeners->entries)
            entry.callback = {};
}

bool AnyEvent::HasListeners() const
{
    return m_listeners && std::any_of(m_listeners->entries.begin(), m_listeners->entries.end(),
                                      [](const Entry& entry) { return entry.IsLive(); });
}

AnyEvent::Round::Round(AnyEvent& event)
    : m_listeners(event.m_listeners), m_count(m_listeners ? m_listeners->entries.size() : 0)
{
    if (m_listeners)
        m_listeners->depth++;
}

AnyEvent::Round::~Round()
{
    if (m_listeners)
        m_listeners->depth--;
}

const AnyDelegate* AnyEvent::Round::Next()
{
    while (m_next < m_count) {
        const Entry& entry = m_listeners->entries[m_next++];
        if (!entry.IsLive())
            continue;
        m_current = entry.callback;
        return &m_current;
    }
    return nullptr;
}

void AnyEvent::Round::LogFault() { LogException("a listener", std::current_exception()); }

} // namespace engine
