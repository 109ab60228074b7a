// What a projection shows of the world.
#pragma once

#include "engine/system/Maths.h"

namespace engine {

// Six planes around it; a box fully behind one of them isn't drawn.
struct Frustum {
    explicit Frustum(const Mat4& m)
    {
        auto plane = [&](int row, float sign) {
            return Vec4{m.At(3, 0) + sign * m.At(row, 0), m.At(3, 1) + sign * m.At(row, 1),
                        m.At(3, 2) + sign * m.At(row, 2), m.At(3, 3) + sign * m.At(row, 3)};
        };
        for (int i = 0; i < 3; i++) {
            planes[i * 2] = plane(i, 1);
            planes[i * 2 + 1] = plane(i, -1);
        }
    }

    bool Sees(const Bounds& box) const
    {
        for (const Vec4& p : planes) {
            float x = p.x > 0 ? box.max.x : box.min.x;
            float y = p.y > 0 ? box.max.y : box.min.y;
            float z = p.z > 0 ? box.max.z : box.min.z;
            if (p.x * x + p.y * y + p.z * z + p.w < 0)
                return false;
        }
        return true;
    }

    Vec4 planes[6];
};

} // namespace engine
