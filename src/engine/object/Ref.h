// A reference that reads as null once the thing it points to is destroyed.
#pragma once

#include "engine/object/Thing.h"

#include <cstddef>
#include <functional>
#include <type_traits>

namespace engine {

[[noreturn]] void ThrowNullReference(const char* where);

// T may be an object, a component, an asset or an interface that one of these implements. It may be incomplete where a
// Ref is only declared.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* thing)
    {
        if (thing)
            Point(ToThing(thing));
    }
    template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : m_identity(other.m_identity), m_id(other.m_id)
    {}

    T* Get() const { return IsAlive() ? ToPointer(m_identity) : nullptr; }
    operator T*() const { return Get(); }
    T& operator*() const { return *operator->(); }
    // The game goes on when a reference is null: the callback that followed it is logged and ends.
    T* operator->() const
    {
        if (!IsAlive()) [[unlikely]]
            ThrowNullReference(__PRETTY_FUNCTION__);
        return ToPointer(m_identity);
    }

    // Doesn't look whether the thing still exists.
    T* Unchecked() const { return ToPointer(m_identity); }

    // The id that the thing has or had: the key for maps.
    uint64_t Id() const { return m_id; }
    // Tells "never set" from "gone by now".
    bool WasSet() const { return m_id != 0; }

private:
    template <class U>
    friend class Ref;
    friend class Cloning;

    bool IsAlive() const { return m_identity && m_identity->id == m_id; }

    void Point(const Thing* thing)
    {
        m_identity = thing;
        m_id = thing->Id();
        if (m_id == 0)
            m_identity = nullptr;
    }

    static const Thing* ToThing(const T* thing)
    {
        if constexpr (std::is_base_of_v<Thing, T>)
            return thing;
        else
            return dynamic_cast<const Thing*>(thing);
    }
    static T* ToPointer(const Identity* identity)
    {
        Thing* thing = static_cast<Thing*>(const_cast<Identity*>(identity));
        if constexpr (std::is_base_of_v<Thing, T>)
            return static_cast<T*>(thing);
        else
            return dynamic_cast<T*>(thing);
    }

    const Identity* m_identity = nullptr;
    uint64_t m_id = 0;
};

// One that content must fill. The check names it when it is empty.
template <class T>
class Needed : public Ref<T> {
public:
    Needed() = default;
    Needed(const Ref<T>& other) : Ref<T>(other) {}
    using Ref<T>::Ref;
};

} // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const { return std::hash<uint64_t>()(ref.Id()); }
};
