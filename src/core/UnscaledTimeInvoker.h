// Calls and switches that come after a while, most of them also while the game stands still.
#pragma once

#include "core/Common.h"

namespace vantrel {

class UnscaledTimeInvoker : public Component {
    COMPONENT(UnscaledTimeInvoker, Component)
public:
    using CallbackFunc = Delegate<void()>;

    // Once, after this many seconds of real time, at the earliest in the next frame. The context is a tag for
    // cancelling.
    static void Invoke(CallbackFunc func, float time, const Thing* context = nullptr, bool cancelExisting = false);
    // The first that is waiting for this function.
    static void Cancel(const CallbackFunc& func);
    static void Cancel(const Thing& context);

protected:
    void OnFrame() override;

private:
    struct Callback {
        CallbackFunc func;
        float timer;
        uint64_t context;
    };
    static UnscaledTimeInvoker& Instance();

    static inline PerGame<Ref<UnscaledTimeInvoker>> s_instance;
    std::vector<Callback> m_callbacks;
};

// Switches its objects off, and on again after a delay in game time. DelayedEnableRealTime counts real time.
class DelayedEnable : public Component {
    COMPONENT(DelayedEnable, Component)
public:
    std::vector<Ref<Object>> objects;
    float delay = 1;

protected:
    void OnEnabled() override;
    void OnDisabled() override { CancelInvokes(); }

private:
    void EnableObjects();
};

class DelayedEnableRealTime : public Component {
    COMPONENT(DelayedEnableRealTime, Component)
public:
    std::vector<Ref<Object>> objects;
    float delay = 1;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    double m_enabledTime = 0;
    bool m_hasEnabled = false;
};

} // namespace vantrel
