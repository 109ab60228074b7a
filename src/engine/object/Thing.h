// The common base of objects, components and assets: whatever a Ref can point to.
#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

class Type;

// The part of a thing that can still be read when the thing is gone.
struct Identity {
    // Never reused. 0 once the thing is destroyed.
    uint64_t id = 0;
    // Grows whenever the thing is disabled: what was joined before that is over.
    uint32_t period = 1;
};

class Thing : private Identity {
public:
    Thing();
    virtual ~Thing();
    Thing(const Thing&) = delete;
    Thing& operator=(const Thing&) = delete;

    virtual const Type& GetType() const = 0;
    uint64_t Id() const { return id; }

    // Things live in memory of their own, in which the identity of a dead one reads as 0.
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

protected:
    // References read as null from here on.
    void EndIdentity() { id = 0; }
    void BeginPeriod() { period++; }

private:
    template <class T>
    friend class Ref;
    friend class Cloning;
    friend class Life;
    friend class AnyEvent;

    // While a tree is being copied: the copy of this thing.
    Thing* m_copy = nullptr;
};

} // namespace engine
