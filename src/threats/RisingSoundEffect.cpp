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
    SoundManager::PlaySound(sounds[place], soundGroup);
}

} // namespace vantrel
