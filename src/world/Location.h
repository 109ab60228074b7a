// The world that is loaded, and what happens to it.
#pragma once

#include "core/Common.h"
#include "core/Pool.h"

namespace vantrel {

class Location : public Component {
    COMPONENT(Location, Component)
public:
    static Location* Instance() { return *s_instance; }

    static inline StaticEvent<> Loaded;
    static inline StaticEvent<> Unloaded;
    // The whole world has been shifted back towards its origin: positions that are kept shift along.
    static inline StaticEvent<Vec3> OriginChanged;
    static inline StaticEvent<> PreOriginChanged;
    static inline StaticEvent<> PostOriginChanged;

    std::vector<Pool::Preallocation> preallocations;
    // Where rides begin.
    Ref<Transform> startTransform;

    Vec3 StartPosition() const { return startTransform ? startTransform->WorldPosition() : Vec3(); }

protected:
    void OnCreated() override { s_instance = this; }

private:
    static inline PerGame<Ref<Location>> s_instance;
};

} // namespace vantrel
