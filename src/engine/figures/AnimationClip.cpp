#include "engine/figures/AnimationClip.h"

#include "engine/content/Fields.h"

namespace engine {

FIELDS(AnimationEvent, time, name)
FIELDS(AnimationClip, length, wrap, ease, tracks, events)

bool AnimationTrack::FromText(std::string_view text, AnimationTrack& track)
{
    track = {};
    std::vector<std::string_view> words;
    for (std::string_view word : Split(text, ' '))
        if (!word.empty())
            words.push_back(word);
    if (words.size() < 3)
        return false;
    track.node = words[0];
    track.property = words[1];
    Key key{0, {}};
    size_t parts = 0;
    auto finish = [&] {
        // One number stands for all three of a scale.
        if (parts == 1 && track.property == "scale")
            key.value.y = key.value.z = key.value.x;
        track.keys.push_back(key);
        parts = 0;
    };
    for (size_t i = 2; i < words.size(); i++) {
        bool isTime = words[i][0] == '@';
        auto number = ParseNumber(isTime ? words[i].substr(1) : words[i]);
        if (!number || (isTime && parts == 0) || parts == 4)
            return false;
        if (isTime) {
            finish();
            if (float(*number) < key.time)
                return false;
            key = {float(*number), {}};
        } else {
            float* place[] = {&key.value.x, &key.value.y, &key.value.z, &key.value.w};
            *place[parts++] = float(*number);
        }
    }
    if (parts == 0)
        return false;
    finish();
    return true;
}

Vec4 AnimationTrack::ValueAt(float time, Ease ease) const
{
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time)
        next++;
    if (next == 0)
        return keys.front().value;
    if (next == keys.size())
        return keys.back().value;
    const Key& a = keys[next - 1];
    const Key& b = keys[next];
    float t = EaseRatio(ease, time - a.time, b.time - a.time);
    auto mix = [t](float from, float to) { return from + (to - from) * t; };
    return {mix(a.value.x, b.value.x), mix(a.value.y, b.value.y), mix(a.value.z, b.value.z), mix(a.value.w, b.value.w)};
}

float AnimationClip::Wrapped(float time) const
{
    return wrap == Wrap::Loop           ? Repeat(time, length)
           : wrap == Wrap::BackAndForth ? PingPong(time, length)
                                        : Clamp(time, 0.0f, length);
}

std::string AnimationClip::FindFault() const { return length > 0 ? "" : "length: a clip takes some time"; }

} // namespace engine
