// The ride that a slope is laid for, as all know it who stand on that slope. The present mission answers.
#pragma once

#include "core/Common.h"
#include "player/HeroSource.h"

namespace vantrel {

class StartingMount;

class Ride : public HeroSource {
public:
    // From the moment when there is something to ride for until there is nothing any more: he may still wait.
    static Ref<Ride> Now() { return *s_now; }
    // 0 where there is none.
    static int Distance()
    {
        const Ride* ride = Now();
        return ride ? ride->CurrentDistance() : 0;
    }

    static inline StaticEvent<> Started;
    // He stands on the slope.
    static inline StaticEvent<Player&> PlayerSpawned;
    // The threat has him, and he gets no second chance.
    static inline StaticEvent<> PlayerKilled;

    // Whole metres since the start.
    virtual int CurrentDistance() const = 0;
    // Of all rides of this kind. 0 before the first one.
    virtual int BestDistance() const = 0;
    virtual bool IsStopped() const = 0;
    // Also while it loads.
    virtual bool IsRunningOrStopped() const = 0;
    virtual bool IsMultiplayer() const = 0;
    virtual bool ShowDistanceSigns() const = 0;
    // What he has chosen to begin on. Null for nothing, and until it is loaded.
    virtual StartingMount* GetCurrentStartingMount() const = 0;
    // Who waits at the start instead of him, for these few moments.
    virtual Ref<Object> CurrentStartingMountNPC() const = 0;

protected:
    ~Ride() = default;
    static inline PerGame<Ref<Ride>> s_now;
};

} // namespace vantrel
