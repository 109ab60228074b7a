// What is seen and done on particular screens, for those below who needn't know any of them. The screens tell it.
#pragma once

#include "engine/object/Event.h"
#include "engine/system/PerGame.h"

namespace vantrel {
using namespace engine;

class Item_Booster;

struct ScreenEvents {
    // Each from the moment it begins to open until it begins to close.
    static inline PerGame<bool> IsTitleOpen;
    static inline PerGame<bool> IsPhotoOpen;
    static inline PerGame<bool> IsResultOpen;

    // What is between the title and the run is there.
    static inline StaticEvent<> LoadOpened;
    // He presses or touches anything during a run. What he holds is told in every frame.
    static inline StaticEvent<> PlayerInput;
    static inline StaticEvent<Item_Booster&> SecondChanceUsed;
    static inline StaticEvent<> BeforePhotoTaken;
    // With the photo's id.
    static inline StaticEvent<int> PhotoTaken;
    // Of the ride: with its id, and whether the game chose the moment.
    static inline StaticEvent<int, bool> RidePhotoTaken;
    // After a trick.
    static inline StaticEvent<> TrickShotTaken;
    static inline StaticEvent<> MapEasterEggCollected;
};

} // namespace vantrel
