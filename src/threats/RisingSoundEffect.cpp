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
    double lastRing = -Infinity;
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
    m_volume = 1;
    if (followsCombo) {
        PlayNext();
        return;
    }
    // Notes that begin together would clash, and crack. Each waits a little for the one before it; whatever would have
    // to wait too long isn't heard.
    constexpr double Distance = 0.05, LongestWait = 0.2;
    double now = Time::Now(), wait = std::max(s_row->lastRing + Distance - now, 0.0);
    if (wait > LongestWait)
        return;
    // Those that come faster ring over each other: together they are no louder than a row at this pace.
    constexpr double FullVolumeDistance = 0.12;
    m_volume = float(std::sqrt(std::min((now + wait - s_row->lastRing) / FullVolumeDistance, 1.0)));
    s_row->lastRing = now + wait;
    if (wait > 0)
        Invoke(&RisingSoundEffect::PlayNext, float(wait));
    else
        PlayNext();
}

void RisingSoundEffect::PlayNext() { SoundManager::PlaySound(m_next, soundGroup, m_volume); }

} // namespace vantrel
