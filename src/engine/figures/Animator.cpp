#include "engine/figures/Animator.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(AnimatorState, name, clips, blendParameter, blendRange, speed, speedParameter)
FIELDS(AnimatorTransition, from, to, when, afterEnd, blend)
FIELDS(AnimatorStates, states, transitions)
FIELDS(Animator, states, usesUnscaledTime)

bool AnimatorCondition::FromText(std::string_view text, AnimatorCondition& condition)
{
    condition.tests.clear();
    if (Trimmed(text).empty())
        return true;
    for (std::string_view part : Split(text, '&')) {
        part = Trimmed(part);
        size_t at = part.find_first_of("<>=");
        Test test{std::string(Trimmed(part.substr(0, at))), '?', 0};
        if (at != part.npos) {
            auto value = ParseNumber(Trimmed(part.substr(at + 1)));
            if (!value)
                return false;
            test.comparison = part[at];
            test.value = float(*value);
        } else if (test.parameter.starts_with('!')) {
            test.comparison = '!';
            test.parameter.erase(0, 1);
        }
        if (test.parameter.empty())
            return false;
        condition.tests.push_back(std::move(test));
    }
    return true;
}

int AnimatorStates::FindState(std::string_view name) const
{
    for (size_t i = 0; i < states.size(); i++)
        if (states[i].name == name)
            return int(i);
    return -1;
}

std::string AnimatorStates::FindFault() const
{
    if (states.empty())
        return "states: at least one is needed";
    for (const AnimatorTransition& one : transitions)
        for (const std::string& name : {one.from, one.to})
            if (!name.empty() && FindState(name) < 0)
                return Concat("transitions: there is no state \"", name, "\"");
    return {};
}

void Animator::SetFloat(std::string_view name, float value)
{
    auto found = m_parameters.find(name);
    if (found != m_parameters.end())
        found->second = value;
    else
        m_parameters.emplace(name, value);
}

float Animator::GetFloat(std::string_view name) const
{
    auto found = m_parameters.find(name);
    return found == m_parameters.end() ? 0 : found->second;
}

void Animator::OnCreated()
{
    m_puppet.emplace(GetObject());
    if (states)
        for (const AnimatorState& state : states->states)
            for (const Ref<AnimationClip>& clip : state.clips)
                if (clip)
                    m_puppet->Bind(*clip);
}

void Animator::OnEnabled()
{
    m_parameters.clear();
    m_playing.assign(1, {});
    if (states)
        m_puppet->Apply(m_puppet->Rest());
}

const std::string& Animator::CurrentState() const
{
    static const std::string none;
    return states && !m_playing.empty() ? states->states[size_t(m_playing.back().state)].name : none;
}

void Animator::Play(std::string_view name)
{
    int state = states ? states->FindState(name) : -1;
    if (state >= 0)
        m_playing.assign(1, {state});
}

bool Animator::Holds(const AnimatorCondition& condition) const
{
    for (const AnimatorCondition::Test& test : condition.tests) {
        float value = GetFloat(test.parameter);
        bool holds = test.comparison == '?'   ? value != 0
                     : test.comparison == '!' ? value == 0
                     : test.comparison == '>' ? value > test.value
                     : test.comparison == '<' ? value < test.value
                                              : value == test.value;
        if (!holds)
            return false;
    }
    return true;
}

float Animator::LengthOf(const AnimatorState& state) const
{
    return !state.clips.empty() && state.clips[0] ? state.clips[0]->length : 0;
}

void Animator::ChooseState()
{
    const Playing& current = m_playing.back();
    const AnimatorState& state = states->states[size_t(current.state)];
    for (const AnimatorTransition& one : states->transitions) {
        bool leavesHere = one.from.empty() ? one.to != state.name : one.from == state.name;
        if (!leavesHere || (one.afterEnd && current.time < LengthOf(state)) || !Holds(one.when))
            continue;
        m_playing.push_back({states->FindState(one.to), 0, one.blend > 0 ? 0.0f : 1.0f, one.blend});
        return;
    }
}

void Animator::SampleState(const Playing& playing, Puppet::Pose& pose) const
{
    const AnimatorState& state = states->states[size_t(playing.state)];
    if (state.clips.empty())
        return;
    float place = state.blendRange.GetNormalisedValue(GetFloat(state.blendParameter)) * float(state.clips.size() - 1);
    size_t low = size_t(place);
    auto sample = [&](size_t index, float weight) {
        const AnimationClip* clip = state.clips[index];
        if (clip && weight > 0)
            m_puppet->Sample(*clip, clip->Wrapped(playing.time), weight, pose);
    };
    sample(low, 1);
    if (low + 1 < state.clips.size())
        sample(low + 1, place - float(low));
}

void Animator::TellEvents(const AnimatorState& state, float before, float now)
{
    const AnimationClip* clip = state.clips.empty() ? nullptr : state.clips[0].Get();
    if (!clip)
        return;
    // Counted over all rounds, so that none is missed or told twice.
    for (const AnimationEvent& event : clip->events) {
        float round =
            clip->wrap == Wrap::Once ? 0 : std::floor((before - event.time) / clip->length + 1) * clip->length;
        float time = event.time + std::max(round, 0.0f);
        if (time >= before && time < now)
            GetObject().Each<AnimationEventReceiver>([&](auto& receiver) { receiver.HandleEvent(event.name); });
    }
}

void Animator::OnLateFrame()
{
    if (!states || states->states.empty())
        return;
    ChooseState();
    float seconds = usesUnscaledTime ? Time::UnscaledDelta() : Time::Delta();
    for (size_t i = 0; i < m_playing.size(); i++) {
        Playing& playing = m_playing[i];
        const AnimatorState& state = states->states[size_t(playing.state)];
        float speed = state.speed * (state.speedParameter.empty() ? 1 : GetFloat(state.speedParameter));
        float before = playing.time;
        playing.time += seconds * speed;
        if (playing.blend > 0)
            playing.weight = std::min(1.0f, playing.weight + seconds / playing.blend);
        if (i + 1 == m_playing.size())
            TellEvents(state, before, playing.time);
    }
    // What lies under a full one isn't seen any more.
    for (size_t i = m_playing.size(); i-- > 1;)
        if (m_playing[i].weight >= 1) {
            m_playing.erase(m_playing.begin(), m_playing.begin() + ptrdiff_t(i));
            break;
        }

    m_pose = m_puppet->Rest();
    static Puppet::Pose sampled;
    for (const Playing& playing : m_playing) {
        sampled = m_puppet->Rest();
        SampleState(playing, sampled);
        for (size_t i = 0; i < m_pose.size(); i++) {
            auto mix = [&](float from, float to) { return from + (to - from) * playing.weight; };
            m_pose[i] = {mix(m_pose[i].x, sampled[i].x), mix(m_pose[i].y, sampled[i].y), mix(m_pose[i].z, sampled[i].z),
                         mix(m_pose[i].w, sampled[i].w)};
        }
    }
    m_puppet->Apply(m_pose);
}

} // namespace engine
