// Where on a piece of slope things as wide as a fir can grow.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace vantrel {

class GroundLine;

class Clearings {
public:
    explicit Clearings(const GroundLine& ground);

    // The nearest place where such a thing stands wholly on dry ground, neither over an edge nor in a wall. If it can,
    // it also keeps out of houses and the like, and then out of what has made way before. Without any, x itself.
    float Take(float x);

private:
    void AddWater();
    void AddProps();
    bool IsGround(float x) const;
    float Nearest(float x) const;

    const GroundLine& m_ground;
    // From where to where along the piece nothing can grow, where houses stand, and where something has made way.
    std::vector<FloatRange> m_wet;
    std::vector<FloatRange> m_built;
    std::vector<FloatRange> m_grown;
};

} // namespace vantrel
