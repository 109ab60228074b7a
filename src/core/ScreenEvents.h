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

    // The loading screen between the title and the run is open.
    static inline StaticEvent<> LoadOpened;
    // The player uses a control during a run: raised in every frame while he holds the jump, and once for each trick.
    static inline StaticEvent<> PlayerInput;
    static inline StaticEvent<Item_Booster&> SecondChanceUsed;
    static inline StaticEvent<> BeforePhotoTaken;
    // With the photo's id.
    static inline StaticEvent<int> PhotoTaken;
    // A photo of the ride was taken: its id, and true when the hero had caught a camera, false when it came from the
    // pause.
    static inline StaticEvent<int, bool> RidePhotoTaken;
    // The hero had caught a camera, and did a trick for the photo.
    static inline StaticEvent<> TrickShotTaken;
    static inline StaticEvent<> MapEasterEggCollected;
};

} // namespace vantrel
