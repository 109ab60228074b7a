#include "engine/figures/Animator.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"

namespace engine {

namespace {

Vec4 Mixed(const Vec4& a, const Vec4& b, float t)
{
    return {LerpUnclamped(a.x, b.x, t), LerpUnclamped(a.y, b.y, t), LerpUnclamped(a.z, b.z, t),
            LerpUnclamped(a.w, b.w, t)};
}

// The value, changed by a share of what leads from one pose to the other.
Vec4 Moved(const Vec4& v, const Vec4& from, const Vec4& to, float t)
{
    Vec4 there = Mixed(from, to, t);
    return {v.x + there.x - from.x, v.y + there.y - from.y, v.z + there.z - from.z, v.w + there.w - from.w};
}

} // namespace

FIELDS(AnimatorState, name, clips, blendParameter, blendRange, speed)
FIELDS(AnimatorTransition, from, to, when, afterEnd, blend)
FIELDS(AnimatorOverlay, state, when, blend)
FIELDS(AnimatorParameter, name, value)
FIELDS(AnimatorStates, parameters, states, overlays, transitions)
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
    for (const AnimatorState& state : states)
        if (state.clips.empty() || Contains(state.clips, nullptr))
            return Concat("states: \"", state.name, "\" has no clip");
    for (const AnimatorTransition& one : transitions)
        for (const std::string* name : {&one.from, &one.to})
            if ((!name->empty() || name == &one.to) && FindState(*name) < 0)
                return Concat("transitions: there is no state \"", *name, "\"");
    for (const AnimatorOverlay& overlay : overlays)
        if (FindState(overlay.state) < 0)
            return Concat("overlays: there is no state \"", overlay.state, "\"");
    return {};
}

void Animator::Set(std::string_view name, Parameter parameter)
{
    auto found = m_parameters.find(name);
    if (found != m_parameters.end())
        found->second = parameter;
    else
        m_parameters.emplace(name, parameter);
}

float Animator::GetFloat(std::string_view name) const
{
    auto found = m_parameters.find(name);
    return found == m_parameters.end() ? 0 : found->second.value;
}

void Animator::OnEnabled()
{
    if (!m_puppet)
        m_puppet.emplace(GetObject());
    // Content with a fault is complained about when it is read; then the figure stands still.
    m_states = states && states->FindFault().empty() ? states.Get() : nullptr;
    m_playing.assign(1, {});
    m_overlays.clear();
    if (!m_states)
        return;
    for (const AnimatorState& state : m_states->states)
        for (const Ref<AnimationClip>& clip : state.clips)
            m_puppet->Bind(*clip);
    // Parameters that are there already stay as they are: objects above are enabled first, and may have set some.
    for (const AnimatorParameter& parameter : m_states->parameters)
        m_parameters.emplace(parameter.name, Parameter{parameter.value, false});
    for (const AnimatorOverlay& overlay : m_states->overlays)
        m_overlays.push_back({m_states->FindState(overlay.state), 0, 0, overlay.blend});
    m_puppet->Apply(m_puppet->Rest());
}

void Animator::OnDisabled() { m_parameters.clear(); }

const std::string& Animator::CurrentState() const
{
    static const std::string none;
    return m_states && !m_playing.empty() ? m_states->states[size_t(m_playing.back().state)].name : none;
}

void Animator::Play(std::string_view name)
{
    int state = m_states ? m_states->FindState(name) : -1;
    if (state >= 0)
        m_playing.assign(1, {state});
}

void Animator::GoOnFrom(const Animator& other)
{
    if (m_states == other.m_states)
        m_playing = other.m_playing;
}

bool Animator::Holds(const AnimatorCondition& condition) const
{
    return std::all_of(condition.tests.begin(), condition.tests.end(), [&](const AnimatorCondition::Test& test) {
        float value = GetFloat(test.parameter);
        return test.comparison == '?'   ? value != 0
               : test.comparison == '!' ? value == 0
               : test.comparison == '>' ? value > test.value
               : test.comparison == '<' ? value < test.value
                                        : value == test.value;
    });
}

void Animator::UseTriggers(const AnimatorCondition& condition)
{
    for (const AnimatorCondition::Test& test : condition.tests) {
        auto found = m_parameters.find(test.parameter);
        if (found != m_parameters.end() && found->second.isTrigger)
            found->second.value = 0;
    }
}

void Animator::ChooseState()
{
    const Playing& current = m_playing.back();
    const AnimatorState& state = m_states->states[size_t(current.state)];
    for (const AnimatorTransition& one : m_states->transitions) {
        bool leavesHere = one.from.empty() ? one.to != state.name : one.from == state.name;
        if (!leavesHere || (one.afterEnd && current.time < state.clips[0]->length) || !Holds(one.when))
            continue;
        UseTriggers(one.when);
        m_playing.push_back({m_states->FindState(one.to), 0, 0, one.blend});
        return;
    }
}

void Animator::Advance(Playing& playing, float seconds) const
{
    const AnimatorState& state = m_states->states[size_t(playing.state)];
    playing.time += seconds * state.speed;
}

void Animator::AddState(const Playing& playing, float weight, bool isOverlay)
{
    if (weight <= 0)
        return;
    static Puppet::Pose sampled, next;
    const Puppet::Pose& rest = m_puppet->Rest();
    const AnimatorState& state = m_states->states[size_t(playing.state)];
    auto sample = [&](size_t index, Puppet::Pose& pose) {
        const AnimationClip& clip = *state.clips[index];
        pose = rest;
        m_puppet->Sample(clip, clip.Wrapped(playing.time * clip.length / state.clips[0]->length), pose);
    };
    float place = state.blendRange.GetNormalisedValue(GetFloat(state.blendParameter)) * float(state.clips.size() - 1);
    auto low = size_t(place);
    sample(low, sampled);
    if (float share = place - float(low); share > 0) {
        sample(low + 1, next);
        for (size_t i = 0; i < sampled.size(); i++)
            sampled[i] = Mixed(sampled[i], next[i], share);
    }
    for (size_t i = 0; i < m_pose.size(); i++)
        m_pose[i] = isOverlay ? Moved(m_pose[i], rest[i], sampled[i], weight) : Mixed(m_pose[i], sampled[i], weight);
}

void Animator::OnLateFrame()
{
    if (!m_states)
        return;
    ChooseState();
    float seconds = usesUnscaledTime ? Time::UnscaledDelta() : Time::Delta();
    float before = m_playing.back().time;
    for (Playing& playing : m_playing) {
        Advance(playing, seconds);
        playing.weight = playing.blend > 0 ? std::min(1.0f, playing.weight + seconds / playing.blend) : 1;
    }
    // What lies under a state that has faded in fully isn't seen any more.
    for (size_t i = m_playing.size(); i-- > 1;)
        if (m_playing[i].weight >= 1) {
            m_playing.erase(m_playing.begin(), m_playing.begin() + ptrdiff_t(i));
            break;
        }

    m_pose = m_puppet->Rest();
    for (const Playing& playing : m_playing)
        AddState(playing, EaseRatio(Ease::SineInOut, playing.weight), false);
    for (size_t i = 0; i < m_overlays.size(); i++) {
        Playing& playing = m_overlays[i];
        Advance(playing, seconds);
        float step = playing.blend > 0 ? seconds / playing.blend : 1;
        playing.weight = MoveTowards(playing.weight, Holds(m_states->overlays[i].when) ? 1.0f : 0.0f, step);
        AddState(playing, playing.weight, true);
    }
    m_puppet->Apply(m_pose);

    // Last, as a receiver may change the state or end it all.
    const Playing& newest = m_playing.back();
    m_states->states[size_t(newest.state)].clips[0]->TellEvents(GetObject(), before, newest.time);
}

} // namespace engine
