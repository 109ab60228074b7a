#include "engine/figures/AnimationClip.h"

#include "engine/content/Fields.h"

#include <span>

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

float AnimationClip::Wrapped(float time) const
{
    return wrap == Wrap::Loop           ? Repeat(time, length)
           : wrap == Wrap::BackAndForth ? PingPong(time, length)
                                        : Clamp(time, 0.0f, length);
}

Vec4 AnimationClip::ValueAt(const AnimationTrack& track, float time) const
{
    const auto& keys = track.keys;
    auto count = int(keys.size());
    auto next = int(std::upper_bound(keys.begin(), keys.end(), time, [](float t, auto& key) { return t < key.time; }) -
                    keys.begin());
    bool isLoop = wrap == Wrap::Loop && count > 1;
    if (!isLoop && (next == 0 || next == count))
        return keys[size_t(next == 0 ? 0 : count - 1)].value;
    // A last key at the very end stands for the first one of the next round, which may go on from there: whole turns.
    bool isClosed = keys.back().time >= length;
    int inRound = isClosed ? count - 1 : count;
    if (isLoop && inRound < 1)
        return keys.back().value;
    auto at = [&](int index, float Vec4::*part) -> std::pair<float, float> {
        if (!isLoop) {
            const auto& key = keys[size_t(Clamp(index, 0, count - 1))];
            return {key.time, key.value.*part};
        }
        int round = index < 0 ? -1 : index / inRound;
        const auto& key = keys[size_t(index - round * inRound)];
        float gained = isClosed ? keys.back().value.*part - keys.front().value.*part : 0;
        return {key.time + float(round) * length, key.value.*part + float(round) * gained};
    };
    auto value = [&](float Vec4::*part) {
        auto [t1, v1] = at(next - 1, part);
        auto [t2, v2] = at(next, part);
        float span = t2 - t1;
        if (ease || span <= 0)
            return v1 + (v2 - v1) * (span > 0 ? EaseRatio(ease.value_or(Ease::Linear), (time - t1) / span) : 1);
        // Slopes that never lead past a key: none where the way turns, else the harmonic mean of both sides.
        float slope = (v2 - v1) / span;
        auto through = [&](std::pair<float, float> a, std::pair<float, float> b) {
            float other = b.first > a.first ? (b.second - a.second) / (b.first - a.first) : 0;
            return other * slope > 0 ? 2 * other * slope / (other + slope) : 0;
        };
        float m1 = through(at(next - 2, part), {t1, v1}) * span;
        float m2 = through({t2, v2}, at(next + 1, part)) * span;
        float t = (time - t1) / span;
        float s = 1 - t;
        return v1 * s * s * (1 + 2 * t) + v2 * t * t * (3 - 2 * t) + m1 * t * s * s - m2 * t * t * s;
    };
    return {value(&Vec4::x), value(&Vec4::y), value(&Vec4::z), value(&Vec4::w)};
}

void AnimationClip::TellEvents(Object& object, float from, float to) const
{
    if (to < from)
        std::swap(from, to);
    float round = wrap == Wrap::Loop ? length : length * 2;
    for (const AnimationEvent& event : events) {
        // On the way back too, but not twice where it turns.
        float times[] = {event.time, length * 2 - event.time};
        bool isTwice = wrap == Wrap::BackAndForth && event.time > 0 && event.time < length;
        for (float time : std::span(times, isTwice ? 2 : 1)) {
            if (wrap != Wrap::Once)
                time += std::max(0.0f, std::ceil((from - time) / round)) * round;
            if (time >= from && time < to)
                object.Each<AnimationEventReceiver>([&](auto& receiver) { receiver.HandleEvent(event.name); });
        }
    }
}

std::string AnimationClip::FindFault() const
{
    if (length <= 0)
        return "length: a clip takes some time";
    for (const AnimationEvent& event : events)
        if (event.time < 0 || event.time > length)
            return Concat("events: \"", event.name, "\" is not within the clip");
    return {};
}

} // namespace engine
