// What an object does. A class of components begins with COMPONENT in its header and has its FIELDS in its source:
//
//     class Tumbleweed : public Component {
//         COMPONENT(Tumbleweed, Component)
//
// Only the hooks that a class overrides are called.
#pragma once

#include "engine/object/Event.h"
#include "engine/object/Routine.h"
#include "engine/object/Type.h"

#include <cstddef>
#include <string>
#include <vector>

namespace engine {

class Object;
class Transform;

#define COMPONENT(Class, BaseClass)                                                                                    \
public:                                                                                                                \
    using Super = BaseClass;                                                                                           \
    const ::engine::Type& GetType() const override { return StaticType(); }                                            \
    static const ::engine::Type& StaticType();                                                                         \
                                                                                                                       \
private:

class Component : public Thing {
public:
    using Super = void;
    static const Type& StaticType();

    // Types with a lower number run first in every phase of a frame; types with the same number by their names.
    static constexpr int FrameOrder = 0;

    Object& GetObject() const { return *m_object; }
    Transform& GetTransform() const { return *m_transform; }
    const std::string& Name() const;

    // The component's own switch. A disabled one gets no frames and steps, but still contacts, triggers and calls.
    bool IsEnabled() const { return m_isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return m_isRunning; }

    // The component as another class or as an interface that it implements, or null.
    template <class T>
    T* As() const;
    // On the same object. Their definitions come with engine/object/Object.h.
    template <class T>
    T* GetComponent() const;
    template <class T>
    T* GetComponentInChildren(bool withInactive = false) const;
    template <class T>
    T* GetComponentInParents(bool withInactive = false) const;

    // Game seconds from now, at the earliest in the next frame. Outlives a deactivation.
    template <class T>
    void Invoke(void (T::*method)(), float delay, float repeatEvery = 0)
    {
        AddCall(Delegate<void()>(static_cast<T*>(this), method), delay, repeatEvery);
    }
    template <class T>
    void CancelInvoke(void (T::*method)())
    {
        CancelCall(Delegate<void()>(static_cast<T*>(this), method));
    }
    void CancelInvokes();

    // Runs to its first wait before this returns. Ends with the component or when its object is deactivated.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(RoutineHandle handle);
    void StopRoutines();

    // What is wrong with the values that content gave it, or nothing.
    virtual std::string FindFault() const { return {}; }

protected:
    Component() = default;

    // Once, when the object is active for the first time, also on a disabled component.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    // Once, before the first step, frame or drawing.
    virtual void OnStarted() {}
    virtual void OnFixedStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnDisabled() {}
    // Only after OnCreated. Everything is still readable.
    virtual void OnDestroyed() {}

    // Until this component is disabled.
    template <class... Args, class Handler>
    void Listen(EventOf<Args...>& event, Handler handler)
    {
        event.Add(Callback<Args...>(handler), ListenUntil::Disabled);
    }
    // Until this component is destroyed.
    template <class... Args, class Handler>
    void ListenForLife(EventOf<Args...>& event, Handler handler)
    {
        event.Add(Callback<Args...>(handler), ListenUntil::Destroyed);
    }
    template <class... Args, class Handler>
    void Unlisten(EventOf<Args...>& event, Handler handler)
    {
        event.Remove(Callback<Args...>(handler));
    }

private:
    friend class Cloning;
    friend class Content;
    friend class Frame;
    friend class Life;
    friend class Object;

    template <class... Args, class T>
    Delegate<void(Args...)> Callback(void (T::*method)(Args...))
    {
        return {static_cast<T*>(this), method};
    }
    template <class... Args, class Function>
    requires std::is_invocable_v<Function, Args...> Delegate<void(Args...)> Callback(Function function)
    {
        return {this, std::move(function)};
    }

    void AddCall(Delegate<void()> call, float delay, float repeatEvery);
    void CancelCall(const Delegate<void()>& call);

    Object* m_object = nullptr;
    Transform* m_transform = nullptr;
    // Its place among the running components of its type.
    uint32_t m_runIndex = 0;
    bool m_isEnabled = true;
    bool m_isRunning = false;
    bool m_wasCreated = false;
    bool m_wasStarted = false;
    bool m_isDestroyed = false;
};

// How far into the components of each type an interface begins. To ask by a dynamic_cast each time is slow.
template <class T>
struct InterfaceOffsets {
    static constexpr ptrdiff_t Unknown = PTRDIFF_MIN;
    static constexpr ptrdiff_t None = PTRDIFF_MAX;
    static inline std::vector<ptrdiff_t> byType;
};

template <class T>
T* Component::As() const
{
    Component* self = const_cast<Component*>(this);
    const Type& type = GetType();
    if constexpr (std::is_base_of_v<Component, T>) {
        return type.IsA(T::StaticType()) ? static_cast<T*>(self) : nullptr;
    } else {
        using Offsets = InterfaceOffsets<T>;
        if (Offsets::byType.size() <= type.Index())
            Offsets::byType.resize(type.Index() + 1, Offsets::Unknown);
        ptrdiff_t& offset = Offsets::byType[type.Index()];
        if (offset == Offsets::Unknown) {
            T* found = dynamic_cast<T*>(self);
            offset = found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(self) : Offsets::None;
        }
        return offset == Offsets::None ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(self) + offset);
    }
}

} // namespace engine
