#include "threats/RisingSoundEffect.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(RisingSoundEffect, sounds, rowTimeout, soundGroup)

namespace {
// Shared, as each collectable leaves an effect of its own.
struct Row {
    double lastTime = -Infinity;
    size_t count = 0;
};
PerGame<Row> s_row;
} // namespace

void RisingSoundEffect::OnEnabled()
{
    if (sounds.empty())
        return;
    if (Time::Now() - s_row->lastTime > rowTimeout)
        s_row->count = 0;
    s_row->lastTime = Time::Now();
    size_t place = s_row->count++;
    if (size_t top = sounds.size() / 2; place >= sounds.size())
        place = top + (place - sounds.size()) % (sounds.size() - top);
    SoundManager::PlaySound(sounds[place], soundGroup);
}

} // namespace vantrel
