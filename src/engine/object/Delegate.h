// A callback that can be compared and that dies with its object.
#pragma once

#include "engine/object/Ref.h"

#include <cstring>
#include <memory>
#include <utility>

namespace engine {

// What all callbacks have in common, whatever they are called with. Kept apart so that code which only stores, compares
// and counts them is compiled once, not for each signature.
class AnyDelegate {
public:
    AnyDelegate() = default;

    // False when nothing was set or the object is gone.
    explicit operator bool() const { return m_call && (!m_isOwned || m_owner.Get()); }
    Thing* Owner() const { return m_owner.Get(); }

    bool operator==(const AnyDelegate& other) const
    {
        return m_call == other.m_call && m_owner.Id() == other.m_owner.Id() && m_function == other.m_function &&
               std::memcmp(m_memory, other.m_memory, sizeof m_memory) == 0;
    }

private:
    template <class Signature>
    friend class Delegate;

    using AnyCall = void (*)();

    AnyDelegate(Thing* owner, bool isOwned) : m_owner(owner), m_isOwned(isOwned) {}

    Ref<Thing> m_owner;
    // Leads to a function of the signature with which it was set.
    AnyCall m_call = nullptr;
    alignas(std::max_align_t) char m_memory[16]{};
    std::shared_ptr<void> m_function;
    bool m_isOwned = false;
};

template <class Signature>
class Delegate;

// Made from an object and its method, from a plain function, or from a lambda, which may name a thing that it lives
// with. Two are equal when they call the same method of the same object, or when one is a copy of the other.
template <class Result, class... Args>
class Delegate<Result(Args...)> : public AnyDelegate {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <class T, class Base>
    Delegate(T* object, Result (Base::*method)(Args...)) : Delegate(object, method, 0)
    {}
    template <class T, class Base>
    Delegate(T* object, Result (Base::*method)(Args...) const) : Delegate(object, method, 0)
    {}
    template <class Function>
    requires(std::is_invocable_r_v<Result, Function, Args...> && !std::is_same_v<Function, Delegate>)
        Delegate(Function function)
        : Delegate(nullptr, std::move(function))
    {}
    template <class Function>
    requires std::is_invocable_r_v<Result, Function, Args...> Delegate(Thing* owner, Function function)
        : AnyDelegate(owner, owner != nullptr)
    {
        if constexpr (sizeof(Function) <= sizeof(m_memory) && std::is_trivially_copyable_v<Function>) {
            new (m_memory) Function(std::move(function));
            SetCall([](const AnyDelegate& self, Args... args) -> Result {
                return (*std::launder(reinterpret_cast<Function*>(const_cast<char*>(self.m_memory))))(
                    std::forward<Args>(args)...);
            });
        } else {
            m_function = std::make_shared<Function>(std::move(function));
            SetCall([](const AnyDelegate& self, Args... args) -> Result {
                return (*static_cast<Function*>(self.m_function.get()))(std::forward<Args>(args)...);
            });
        }
    }

    Result operator()(Args... args) const { return Invoke(*this, std::forward<Args>(args)...); }
    // For one that was stored without its signature, which must have been this one.
    static Result Invoke(const AnyDelegate& callback, Args... args)
    {
        if (!callback) [[unlikely]]
            ThrowNullReference(__PRETTY_FUNCTION__);
        return reinterpret_cast<Call>(callback.m_call)(callback, std::forward<Args>(args)...);
    }

private:
    using Call = Result (*)(const AnyDelegate&, Args...);

    template <class T, class Method>
    Delegate(T* object, Method method, int) : AnyDelegate(object, true)
    {
        static_assert(sizeof method <= sizeof m_memory);
        std::memcpy(m_memory, &method, sizeof method);
        SetCall([](const AnyDelegate& self, Args... args) -> Result {
            Method stored;
            std::memcpy(&stored, self.m_memory, sizeof stored);
            return (static_cast<T*>(self.m_owner.Unchecked())->*stored)(std::forward<Args>(args)...);
        });
    }

    void SetCall(Call call) { m_call = reinterpret_cast<AnyCall>(call); }
};

} // namespace engine
