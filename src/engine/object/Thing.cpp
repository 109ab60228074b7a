#include "engine/object/Thing.h"

#include <cassert>
#include <new>
#include <thread>

#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(memory, size) ((void)0)
#define ASAN_UNPOISON_MEMORY_REGION(memory, size) ((void)0)
#endif

namespace engine {

namespace {

// Sizes go up in steps of 32 bytes. Every size has its own list of free places, so that a place always begins with a
// thing, dead or alive, and a stale reference never reads anything else as an id.
constexpr size_t Step = 32;
constexpr size_t LargestSlot = 16384;
constexpr size_t SlabSize = 1 << 18;

// What stays readable of a dead thing: where the pointer to its operations was, and its identity.
struct FreeSlot {
    FreeSlot* next;
    Identity identity;
};

FreeSlot* s_free[LargestSlot / Step + 1];

void AddSlab(size_t slotSize)
{
    size_t count = slotSize * 8 > SlabSize ? 8 : SlabSize / slotSize;
    auto* slab = static_cast<char*>(::operator new(count* slotSize));
    for (size_t i = count; i-- > 0;) {
        auto* slot = new (slab + i * slotSize) FreeSlot{s_free[slotSize / Step], {}};
        ASAN_POISON_MEMORY_REGION(slot + 1, slotSize - sizeof(FreeSlot));
        s_free[slotSize / Step] = slot;
    }
}

size_t SlotSize(size_t size) { return (size + Step - 1) / Step * Step; }

uint64_t s_lastThingId;

} // namespace

Thing::Thing() { id = ++s_lastThingId; }

Thing::~Thing() { id = 0; }

void* Thing::operator new(size_t size)
{
#if defined(__SANITIZE_ADDRESS__)
    // Neither places nor ids are guarded: only the game's own thread makes things.
    static const std::thread::id own = std::this_thread::get_id();
    assert(std::this_thread::get_id() == own);
#endif
    size_t slotSize = SlotSize(size);
    if (slotSize > LargestSlot)
        throw std::bad_alloc();
    FreeSlot*& first = s_free[slotSize / Step];
    if (!first)
        AddSlab(slotSize);
    FreeSlot* slot = first;
    first = slot->next;
    ASAN_UNPOISON_MEMORY_REGION(slot, slotSize);
    return slot;
}

void Thing::operator delete(void* memory, size_t size)
{
    size_t slotSize = SlotSize(size);
    FreeSlot*& first = s_free[slotSize / Step];
    first = new (memory) FreeSlot{first, {}};
    ASAN_POISON_MEMORY_REGION(first + 1, slotSize - sizeof(FreeSlot));
}

} // namespace engine
