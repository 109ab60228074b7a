// A place in the world that is kept for later. When the world is shifted back towards its origin, the place shifts
// along by itself: nobody has to listen, and it costs nothing meanwhile.
//     WorldPoint m_lastPosition;
//     Vec3 way = GetTransform().WorldPosition() - m_lastPosition;
#pragma once

#include "engine/system/Maths.h"
#include "engine/system/PerGame.h"

namespace vantrel {
using namespace engine;

class WorldPoint {
public:
    WorldPoint() : WorldPoint(Vec3()) {}
    WorldPoint(Vec3 place) : m_place(place), m_shift(*s_shift) {}

    operator Vec3() const { return m_place + Vec3(float(s_shift->x - m_shift.x), float(s_shift->y - m_shift.y)); }
    Vec2 XY() const { return Vec3(*this).XY(); }

    // Called by the location, before it tells everybody else.
    static void ShiftAll(Vec2 offset)
    {
        s_shift->x += double(offset.x);
        s_shift->y += double(offset.y);
    }

private:
    // The sum of all shifts since the game began. In doubles, so that it stays exact however far the hero rides.
    struct Shift {
        double x, y;
    };
    static inline PerGame<Shift> s_shift;

    Vec3 m_place;
    Shift m_shift;
};

} // namespace vantrel
