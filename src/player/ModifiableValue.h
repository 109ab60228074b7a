// Tunables that items, mounts, tricks and fire change while they last. Nobody writes the result back: every read works
// it out anew from the base value, so a change ends exactly when its callback leaves.
#pragma once

#include "engine/object/Delegate.h"

#include <string_view>
#include <vector>

namespace vantrel {

// Called in the order in which they were added, each with what the one before has left. One that is added twice is
// called twice. Callbacks of destroyed things are passed over.
template <class T>
class ModifierChain {
public:
    using Callback = engine::Delegate<void(T&)>;

    template <class Owner, class Base>
    void Add(Owner* owner, void (Base::*method)(T&))
    {
        std::erase_if(m_callbacks, [](const Callback& callback) { return !callback; });
        m_callbacks.push_back(Callback(owner, method));
    }
    // The last one that is the same.
    template <class Owner, class Base>
    void Remove(Owner* owner, void (Base::*method)(T&))
    {
        Callback callback(owner, method);
        for (size_t i = m_callbacks.size(); i-- > 0;)
            if (m_callbacks[i] == callback) {
                m_callbacks.erase(m_callbacks.begin() + std::ptrdiff_t(i));
                return;
            }
    }
    void Run(T& value) const
    {
        for (const Callback& callback : m_callbacks)
            if (callback)
                callback(value);
    }

private:
    std::vector<Callback> m_callbacks;
};

class ModifiableFloat {
public:
    static constexpr const char* Expected = "a number";
    static bool FromText(std::string_view text, ModifiableFloat& value);

    ModifiableFloat(float value = 0) : m_value(value) {}
    // Copies begin without callbacks.
    ModifiableFloat(const ModifiableFloat& other) : m_value(other.m_value) {}
    ModifiableFloat& operator=(const ModifiableFloat& other)
    {
        m_value = other.m_value;
        return *this;
    }

    // All that add come before all that multiply.
    ModifierChain<float> addCallback;
    ModifierChain<float> multiplyCallback;

    float Value() const
    {
        float value = m_value;
        addCallback.Run(value);
        multiplyCallback.Run(value);
        return value;
    }
    operator float() const { return Value(); }

private:
    float m_value;
};

class ModifiableBool {
public:
    static constexpr const char* Expected = "true or false";
    static bool FromText(std::string_view text, ModifiableBool& value);

    ModifiableBool(bool value = false) : m_value(value) {}
    ModifiableBool(const ModifiableBool& other) : m_value(other.m_value) {}
    ModifiableBool& operator=(const ModifiableBool& other)
    {
        m_value = other.m_value;
        return *this;
    }

    // The last one that writes wins.
    ModifierChain<bool> callback;

    bool Value() const
    {
        bool value = m_value;
        callback.Run(value);
        return value;
    }
    operator bool() const { return Value(); }

private:
    bool m_value;
};

} // namespace vantrel
