#include "engine/object/Event.h"

#include <algorithm>

namespace engine {

// What was joined until its owner is disabled holds for one period of that owner's life.
bool AnyEvent::Entry::IsLive() const { return bool(callback) && (period == 0 || callback.Owner()->period == period); }

void AnyEvent::Join(const AnyDelegate& callback, ListenUntil until)
{
    Thing* owner = callback.Owner();
    uint32_t period = until == ListenUntil::Disabled && owner ? owner->period : 0;
    if (m_depth == 0)
        std::erase_if(m_entries, [](const Entry& entry) { return !entry.IsLive(); });
    for (Entry& entry : m_entries)
        if (entry.IsLive() && entry.callback == callback) {
            if (period == 0)
                entry.period = 0;
            return;
        }
    m_entries.push_back({callback, period});
}

void AnyEvent::Leave(const AnyDelegate& callback)
{
    for (Entry& entry : m_entries)
        if (entry.callback == callback)
            entry.callback = {};
}

void AnyEvent::Clear()
{
    for (Entry& entry : m_entries)
        entry.callback = {};
}

bool AnyEvent::HasListeners() const
{
    return std::any_of(m_entries.begin(), m_entries.end(), [](const Entry& entry) { return entry.IsLive(); });
}

AnyEvent::Round::Round(AnyEvent& event) : m_event(event), m_count(event.m_entries.size()) { event.m_depth++; }

AnyEvent::Round::~Round() { m_event.m_depth--; }

const AnyDelegate* AnyEvent::Round::Next()
{
    while (m_next < m_count) {
        const Entry& entry = m_event.m_entries[m_next++];
        if (!entry.IsLive())
            continue;
        m_current = entry.callback;
        return &m_current;
    }
    return nullptr;
}

void AnyEvent::Round::LogFault() { LogException("a listener", std::current_exception()); }

} // namespace engine
