#include "engine/tween/Tween.h"

#include "engine/object/Event.h"
#include "engine/object/Frame.h"
#include "engine/object/Transform.h"
#include "engine/system/Time.h"

#include <algorithm>

namespace engine {

struct TweenState {
    Ref<Thing> target;
    bool hasTarget = false;
    float duration = 0;
    std::function<void()> begin;
    std::function<void(float)> apply;
    // Called before it runs from the start again, for what `apply` remembers.
    std::function<void()> again;
    // The steps of a chain, which don't run by themselves.
    std::vector<std::shared_ptr<TweenState>> steps;

    Ease ease = Ease::Linear;
    float delay = 0;
    int loops = 1;
    Loop loop = Loop::Restart;
    bool gameTime = false;
    bool late = false;
    Delegate<void()> onDone;
    Delegate<void()> onLoop;

    bool isRunning = true;
    bool isPaused = false;
    bool hasBegun = false;
    float elapsed = 0;
    int run = 0;
    size_t step = 0;
    // Time begins to count in the frame after.
    uint64_t createdFrame = 0;

    bool IsLive() const { return isRunning && (!hasTarget || target); }

    void Reset(bool withDelay)
    {
        elapsed = withDelay ? -delay : 0;
        run = 0;
        step = 0;
        if (again)
            again();
        for (auto& one : steps)
            one->Reset(true);
    }

    // Moves on and gives back the time that was left over; none while there is more to do.
    std::optional<float> Advance(float seconds)
    {
        elapsed += seconds;
        if (elapsed < 0)
            return {};
        if (!hasBegun && begin)
            begin();
        hasBegun = true;
        while (true) {
            std::optional<float> left = steps.empty() ? AdvanceSelf() : AdvanceSteps();
            if (!left)
                return {};
            run++;
            if (run == loops)
                return left;
            elapsed = *left;
            step = 0;
            if (again && loop == Loop::Restart)
                again();
            for (auto& one : steps)
                one->Reset(true);
            if (onLoop)
                onLoop();
            // One that takes no time at all repeats once a frame.
            if (!isRunning || *left <= 0 || Length() <= 0)
                return {};
        }
    }

    float Length() const
    {
        float length = duration;
        for (auto& one : steps)
            length += one->delay + one->Length() * float(std::max(1, one->loops));
        return length;
    }

    std::optional<float> AdvanceSelf()
    {
        float progress = duration > 0 ? std::min(elapsed / duration, 1.0f) : 1;
        bool backwards = loop == Loop::BackAndForth && run % 2 == 1;
        if (apply)
            apply(EaseRatio(ease, backwards ? 1 - progress : progress));
        return progress < 1 ? std::nullopt : std::optional(std::max(0.0f, elapsed - duration));
    }

    std::optional<float> AdvanceSteps()
    {
        float seconds = elapsed;
        elapsed = 0;
        while (step < steps.size()) {
            auto current = steps[step];
            auto left = current->Advance(seconds);
            if (!left)
                return {};
            step++;
            seconds = *left;
            if (current->onDone)
                current->onDone();
            if (!IsLive())
                return {};
        }
        return seconds;
    }
};

namespace {

PerGame<std::vector<std::shared_ptr<TweenState>>> s_tweens;

void Update(bool late)
{
    auto& tweens = *s_tweens;
    std::erase_if(tweens, [](const auto& tween) { return !tween->IsLive(); });
    for (size_t i = 0, count = tweens.size(); i < count; i++) {
        auto tween = tweens[i];
        if (tween->late != late || tween->isPaused || !tween->IsLive() || tween->createdFrame == Time::FrameCount())
            continue;
        try {
            if (!tween->Advance(tween->gameTime ? Time::Delta() : Time::UnscaledDelta()))
                continue;
            tween->isRunning = false;
            if (tween->onDone)
                tween->onDone();
        } catch (...) {
            tween->isRunning = false;
            LogException("a tween", std::current_exception());
        }
    }
}

const FrameJoin s_frame{Stage::Frame, 0, [] { Update(false); }};
const FrameJoin s_late{Stage::LateFrame, 0, [] { Update(true); }};

} // namespace

Tween Tween::Make(Thing* target, float duration, std::function<void()> begin, std::function<void(float)> apply)
{
    auto state = std::make_shared<TweenState>();
    state->target = target;
    state->hasTarget = target != nullptr;
    state->duration = duration;
    state->begin = std::move(begin);
    state->apply = std::move(apply);
    state->createdFrame = Time::FrameCount();
    s_tweens->push_back(state);
    return Tween(state);
}

Tween Tween::Position(Transform& target, Vec3 to, float duration)
{
    return Value(target, &Transform::Position, &Transform::SetPosition, to, duration);
}

Tween Tween::WorldPosition(Transform& target, Vec3 to, float duration)
{
    return Value(target, &Transform::WorldPosition, &Transform::SetWorldPosition, to, duration);
}

Tween Tween::MoveBy(Transform& target, Vec3 offset, float duration)
{
    // Step by step, so that others may move the target too.
    auto moved = std::make_shared<float>(0.0f);
    Tween tween = Make(&target, duration, {}, [moved, &target, offset](float ratio) {
        target.SetPosition(target.Position() + offset * (ratio - std::exchange(*moved, ratio)));
    });
    tween.m_state->again = [moved] { *moved = 0; };
    return tween;
}

Tween Tween::Rotation(Transform& target, Vec3 to, float duration)
{
    auto from = std::make_shared<Vec3>();
    return Make(
        &target, duration,
        [from, &target, to] {
            // 350 degrees before a turn to 10 is meant as -10.
            Vec3 now = target.EulerAngles();
            auto nearest = [](float angle, float goal) {
                return std::fabs(goal) > 180 ? angle : goal - DeltaAngle(angle, goal);
            };
            *from = {nearest(now.x, to.x), nearest(now.y, to.y), nearest(now.z, to.z)};
        },
        [from, &target, to](float ratio) { target.SetEulerAngles(LerpUnclamped(*from, to, ratio)); });
}

Tween Tween::Scale(Transform& target, Vec3 to, float duration)
{
    using Set = void (Transform::*)(Vec3);
    return Value(target, &Transform::Scale, static_cast<Set>(&Transform::SetScale), to, duration);
}

Tween Tween::Custom(Thing& target, float duration, std::function<void(float)> apply)
{
    return Make(&target, duration, {}, std::move(apply));
}

Tween Tween::Chain(Thing& target, std::vector<Tween> steps)
{
    Tween chain = Make(&target, 0, {}, {});
    for (Tween& step : steps) {
        std::erase(*s_tweens, step.m_state);
        step.m_state->Reset(true);
        chain.m_state->steps.push_back(step.m_state);
    }
    return chain;
}

Tween Tween::Pause(float duration) { return Make(nullptr, duration, {}, {}); }

Tween& Tween::SetEase(Ease ease)
{
    m_state->ease = ease;
    return *this;
}

Tween& Tween::SetDelay(float seconds)
{
    m_state->delay = seconds;
    m_state->elapsed = -seconds;
    return *this;
}

Tween& Tween::SetLoops(int count, Loop loop)
{
    m_state->loops = count == 0 ? 1 : count;
    m_state->loop = loop;
    return *this;
}

Tween& Tween::UseGameTime(bool use)
{
    m_state->gameTime = use;
    return *this;
}

Tween& Tween::RunLate(bool late)
{
    m_state->late = late;
    return *this;
}

Tween& Tween::OnDone(Delegate<void()> done)
{
    m_state->onDone = std::move(done);
    return *this;
}

Tween& Tween::OnLoop(Delegate<void()> loop)
{
    m_state->onLoop = std::move(loop);
    return *this;
}

bool Tween::IsRunning() const { return m_state && m_state->IsLive(); }
bool Tween::IsPaused() const { return m_state && m_state->isPaused; }

void Tween::SetPaused(bool paused)
{
    if (m_state)
        m_state->isPaused = paused;
}

void Tween::Restart(bool withDelay)
{
    if (!m_state)
        return;
    m_state->Reset(withDelay);
    m_state->isPaused = false;
    m_state->isRunning = true;
    m_state->createdFrame = Time::FrameCount();
    if (std::find(s_tweens->begin(), s_tweens->end(), m_state) == s_tweens->end())
        s_tweens->push_back(m_state);
    if (m_state->hasBegun && m_state->apply && m_state->IsLive())
        m_state->apply(0);
}

void Tween::Rewind()
{
    Restart();
    SetPaused(true);
}

void Tween::Complete()
{
    if (!IsRunning())
        return;
    m_state->loops = m_state->run + 1;
    m_state->isRunning = m_state->Advance(1e9f) == std::nullopt;
    if (m_state->onDone)
        m_state->onDone();
}

void Tween::Kill()
{
    if (m_state)
        m_state->isRunning = false;
}

void Tween::KillAll(const Thing& target)
{
    for (auto& tween : *s_tweens)
        if (tween->target.Id() == target.Id())
            tween->isRunning = false;
}

} // namespace engine
