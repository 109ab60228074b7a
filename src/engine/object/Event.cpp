#include "engine/object/Event.h"

#include <algorithm>
#include <utility>

namespace engine {

struct AnyEvent::Entry {
    static constexpr uint32_t ForLife = 0;
    static constexpr uint32_t Left = ~0u;

    AnyDelegate callback;
    // What was joined until its owner is disabled holds for one period of that owner's life.
    uint32_t period;

    bool IsLive() const
    {
        return period != Left && bool(callback) && (period == ForLife || callback.Owner()->period == period);
    }
};

// While the event is raised, the callbacks stay where they are, even those that have left: one of them is running.
struct AnyEvent::Listeners {
    std::vector<Entry> entries;
    // Where the entries lay before they needed more room. A callback that is running may still be there.
    std::vector<std::vector<Entry>> outgrown;
    int depth = 0;

    void Add(const Entry& entry)
    {
        if (depth > 0 && entries.size() == entries.capacity()) {
            std::vector<Entry> larger;
            larger.reserve(2 * entries.size() + 1);
            larger = entries;
            outgrown.push_back(std::exchange(entries, std::move(larger)));
        }
        entries.push_back(entry);
    }
    void End(Entry& entry)
    {
        entry.period = Entry::Left;
        if (depth == 0)
            entry.callback = {};
    }
};

namespace {

// All static events that were ever joined: their listeners go with each game.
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
    uint32_t period = until == ListenUntil::Disabled && owner ? owner->period : Entry::ForLife;
    if (m_listeners->depth == 0)
        std::erase_if(entries, [](const Entry& entry) { return !entry.IsLive(); });
    for (Entry& entry : entries)
        if (entry.IsLive() && entry.callback == callback) {
            if (period == Entry::ForLife)
                entry.period = Entry::ForLife;
            return;
        }
    m_listeners->Add({callback, period});
}

void AnyEvent::Leave(const AnyDelegate& callback)
{
    if (m_listeners)
        for (Entry& entry : m_listeners->entries)
            if (entry.callback == callback)
                m_listeners->End(entry);
}

void AnyEvent::Clear()
{
    if (m_listeners)
        for (Entry& entry : m_listeners->entries)
            m_listeners->End(entry);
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
    if (m_listeners && --m_listeners->depth == 0)
        m_listeners->outgrown.clear();
}

const AnyDelegate* AnyEvent::Round::Next()
{
    while (m_next < m_count) {
        const Entry& entry = m_listeners->entries[m_next++];
        if (entry.IsLive())
            return &entry.callback;
    }
    return nullptr;
}

void AnyEvent::Round::LogFault() { LogException("a listener", std::current_exception()); }

} // namespace engine
