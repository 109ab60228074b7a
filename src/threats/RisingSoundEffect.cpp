#include "threats/RisingSoundEffect.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(RisingSoundEffect, sounds, rowTimeout, followsCombo, soundGroup)

namespace {
// Shared, as each collectable leaves an effect of its own.
struct Row {
    double lastTime = -Infinity;
    size_t count = 0;
    // When the next one may ring.
    double freeTime = -Infinity;
};
PerGame<Row> s_row;
} // namespace

size_t RisingSoundEffect::PlaceInRow() const
{
    if (followsCombo)
        return *FindPlaceInCombo ? (*FindPlaceInCombo)() : 0;
    if (Time::Now() - s_row->lastTime > rowTimeout)
        s_row->count = 0;
    s_row->lastTime = Time::Now();
    return s_row->count++;
}

void RisingSoundEffect::OnEnabled()
{
    if (sounds.empty())
        return;
    size_t place = PlaceInRow();
    if (size_t top = sounds.size() / 2; place >= sounds.size())
        place = top + (place - sounds.size()) % (sounds.size() - top);
    m_next = sounds[place];
    // Several at once would be a clash of notes that begins with a crack.
    constexpr double Distance = 0.05, LongestWait = 0.2;
    double now = Time::Now(), wait = followsCombo ? 0 : std::max(s_row->freeTime - now, 0.0);
    if (wait > LongestWait)
        return;
    if (!followsCombo)
        s_row->freeTime = now + wait + Distance;
    if (wait > 0)
        Invoke(&RisingSoundEffect::PlayNext, float(wait));
    else
        PlayNext();
}

void RisingSoundEffect::PlayNext() { SoundManager::PlaySound(m_next, soundGroup); }

} // namespace vantrel
