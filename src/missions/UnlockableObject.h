// Looks different while the player has an item equipped, but only by chance.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Item;

class UnlockableObject : public Component {
    COMPONENT(UnlockableObject, Component)
public:
    Needed<Item> requiredItem;
    float chance = 0.5f;
    Needed<Object> unlockedObject;
    Ref<Object> lockedObject;

protected:
    void OnEnabled() override { Refresh(); }

private:
    void Refresh();
};

} // namespace vantrel
