// How objects and components come to life and leave it. For the object room itself.
#pragma once

#include "engine/object/Object.h"

namespace engine {

class Life {
public:
    // Brings the activity of a tree in line with its switches and its parent, and runs the hooks that follow.
    static void Refresh(Object& object);
    static void RefreshComponent(Component& component);

    static void Add(Object& object, Component& component);
    static void DestroyLater(Thing& thing);
    static void DestroyNow(Object& object);
    static void DestroyNow(Component& component);

    // At the end of the frame: what was to be destroyed goes, and the memory of all that has gone is freed.
    static void DestroyDoomed();
    static void EndGame();

    static void Own(Object& root);
    static void Disown(Object& root);

private:
    static void Activate(Object& object);
    static void Deactivate(Object& object);
    static void Create(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void TellDestroyed(Object& object);
    static void EndIdentities(Object& object);
};

} // namespace engine
