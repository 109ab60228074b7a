// What a player can own, unlock or choose: missions, mounts, costumes, boosters.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Item : public Component {
    COMPONENT(Item, Component)
public:
    // A term.
    std::string displayName;
    std::string iconName;

    // Once, by whoever made the instance from its template.
    virtual void OnInstantiated() {}
};

} // namespace vantrel
