// Moves values over time. A tween ends silently with its target, and by default it goes on while the game is paused:
//
//     Tween::Scale(icon, Vec3::One, 0.3f).SetEase(Ease::BackOut).SetDelay(0.1f).OnDone(this, &Badge::Settle);
//     Tween::Chain(icon, {Tween::Scale(icon, Vec3::One * 1.2f, 0.1f), Tween::Pause(0.5f), Tween::Alpha(...)});
#pragma once

#include "engine/object/Delegate.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine {

class Transform;
struct TweenState;

enum class Loop { Restart, BackAndForth };

class Tween {
public:
    static constexpr int Endless = -1;

    static Tween Position(Transform& target, Vec3 to, float duration);
    static Tween WorldPosition(Transform& target, Vec3 to, float duration);
    static Tween MoveBy(Transform& target, Vec3 offset, float duration);
    // Degrees, each axis by itself: 720 turns twice.
    static Tween Rotation(Transform& target, Vec3 to, float duration);
    static Tween Scale(Transform& target, Vec3 to, float duration);
    // Anything with a getter and a setter: Tween::Value(label, &Label::Alpha, &Label::SetAlpha, 0.5f, 0.2f)
    template <class T, class B1, class B2, class V, class W>
    static Tween Value(T& target, V (B1::*get)() const, void (B2::*set)(W), std::type_identity_t<std::decay_t<V>> to,
                       float duration)
    {
        auto from = std::make_shared<std::decay_t<V>>();
        return Make(
            &target, duration, [from, &target, get] { *from = (target.*get)(); },
            [from, &target, set, to](float ratio) { (target.*set)(Mix(*from, to, ratio)); });
    }
    // Calls the function with the eased ratio.
    static Tween Custom(Thing& target, float duration, std::function<void(float ratio)> apply);
    // One after the other. The whole can be repeated, delayed, paused and killed like a single one.
    static Tween Chain(Thing& target, std::vector<Tween> steps);
    static Tween Pause(float duration);

    Tween() = default;

    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    // The whole number of runs, or Endless.
    Tween& SetLoops(int count, Loop loop = Loop::Restart);
    // Moves in game time: slowed and paused with the game.
    Tween& UseGameTime(bool use = true);
    // Runs after the late frame hooks instead of after the frame hooks.
    Tween& RunLate(bool late = true);
    Tween& OnDone(Delegate<void()> done);
    template <class T, class Base>
    Tween& OnDone(T* object, void (Base::*method)())
    {
        return OnDone(Delegate<void()>(object, method));
    }
    // At the start of every run after the first.
    Tween& OnLoop(Delegate<void()> loop);

    bool IsRunning() const;
    bool IsPaused() const;
    void SetPaused(bool paused);
    // From where it once started; also one that is over or killed.
    void Restart(bool withDelay = true);
    // Back to the start, and held there.
    void Rewind();
    // To the end at once, with its callback.
    void Complete();
    // Without its callback.
    void Kill();

    // All of a target, without their callbacks.
    static void KillAll(const Thing& target);

private:
    explicit Tween(std::shared_ptr<TweenState> state) : m_state(std::move(state)) {}
    static Tween Make(Thing* target, float duration, std::function<void()> begin, std::function<void(float)> apply);

    template <class V>
    static V Mix(const V& from, const V& to, float ratio)
    {
        if constexpr (std::is_same_v<V, int>)
            return from + int(std::lround(float(to - from) * ratio));
        else
            return from * (1 - ratio) + to * ratio;
    }

    std::shared_ptr<TweenState> m_state;
};

} // namespace engine
