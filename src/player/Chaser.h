// What comes after the hero, as everything knows it that lies in its way. The threats are made of it.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Chaser : public Component {
    COMPONENT(Chaser, Component)
public:
    // The newest one. Null when nothing chases.
    static Ref<Chaser> Now() { return *s_now; }
    // Whether it has come this far.
    static bool HasReached(Vec3 position) { return Now() && Now()->Contains(position); }

    // A hero who is there is lost.
    virtual bool Contains(Vec3 position) const = 0;

protected:
    void OnCreated() override { s_now = this; }

private:
    static inline PerGame<Ref<Chaser>> s_now;
};

} // namespace vantrel
