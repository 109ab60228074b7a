// The ride that a slope is laid for, as all know it who stand on that slope. The present mission answers.
#pragma once

#include "core/Common.h"
#include "player/HeroSource.h"

namespace vantrel {

class StartingMount;

class Ride : public HeroSource {
public:
    // There as long as a mission is, also while the hero still waits for his ride.
    static Ref<Ride> Now() { return *s_now; }
    // 0 without a ride.
    static int Distance()
    {
        const Ride* ride = Now();
        return ride ? ride->CurrentDistance() : 0;
    }

    static inline StaticEvent<> Started;
    // The hero stands on the slope.
    static inline StaticEvent<Player&> PlayerSpawned;
    // The threat has caught the hero, and he gets no second chance.
    static inline StaticEvent<> PlayerKilled;

    // Whole metres since the start.
    virtual int CurrentDistance() const = 0;
    // In all rides of this kind. 0 before the first one.
    virtual int BestDistance() const = 0;
    virtual bool IsStopped() const = 0;
    // Also while the world is still loading.
    virtual bool IsRunningOrStopped() const = 0;
    virtual bool IsMultiplayer() const = 0;
    virtual bool ShowDistanceSigns() const = 0;
    // What the player has chosen to begin on. Null for nothing, and until it is loaded.
    virtual StartingMount* GetCurrentStartingMount() const = 0;
    // Who waits at the start for the few moments until the hero arrives on his mount.
    virtual Ref<Object> CurrentStartingMountNPC() const = 0;

protected:
    ~Ride() = default;
    static inline PerGame<Ref<Ride>> s_now;
};

} // namespace vantrel
