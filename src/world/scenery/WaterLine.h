// The line of a water surface: a row of evenly spaced heights that goes on at its right end and is forgotten at its
// left one. It turns by its index; nothing is moved.
#pragma once

#include "core/GeometryUtils.h"

#include <optional>
#include <vector>

namespace vantrel {

// A segment has at least `pos`, its height above where the line lies at rest.
template <class Segment>
class WaterLine {
public:
    float segmentWidth = 1;
    // Where the first segment is, and the level that heights are counted from.
    Vec2 start;

    void Reset(int count)
    {
        m_segments.assign(size_t(std::max(count, 0)), {});
        m_first = 0;
    }
    int Count() const { return int(m_segments.size()); }
    // From the left.
    Segment& operator[](int k) { return m_segments[Slot(k)]; }
    const Segment& operator[](int k) const { return m_segments[Slot(k)]; }
    float PosX(int k) const { return start.x + float(k) * segmentWidth; }
    float Height(int k) const { return start.y + (*this)[k].pos; }
    // The leftmost segment becomes the rightmost.
    void Turn()
    {
        m_first = m_first + 1 < Count() ? m_first + 1 : 0;
        start.x += segmentWidth;
    }

    // The segment left of a place, and how far it is to the next one, 0..1. False beyond either end.
    bool Find(float posX, int& k, float& t) const
    {
        float along = (posX - start.x) / segmentWidth;
        if (!(along >= 0 && along < float(Count() - 1)))
            return false;
        k = int(along);
        t = along - float(k);
        return true;
    }
    std::optional<float> HeightAt(float posX) const
    {
        int k = 0;
        float t = 0;
        if (!Find(posX, k, t))
            return {};
        return Lerp(Height(k), Height(k + 1), t);
    }
    bool HeightAndNormalAt(float posX, float& height, Vec2& normal) const
    {
        int k = 0;
        float t = 0;
        if (!Find(posX, k, t))
            return false;
        height = Lerp(Height(k), Height(k + 1), t);
        normal = Vec2{Height(k) - Height(k + 1), segmentWidth}.Normalized();
        return true;
    }
    // How far from `from` the way to `to` first meets the line, looking from left to right between these two places.
    std::optional<float> RayCast(Vec2 from, Vec2 to, float minX, float maxX) const
    {
        int first = std::max(int(std::floor((minX - start.x) / segmentWidth)), 0);
        int last = std::min(int(std::ceil((maxX - start.x) / segmentWidth)), Count() - 1);
        for (int k = first; k < last; k++) {
            Vec2 hit;
            if (GeometryUtils::LineLineIntersection2D({PosX(k), Height(k)}, {PosX(k + 1), Height(k + 1)}, from, to,
                                                      hit))
                return Distance(from, hit);
        }
        return {};
    }

private:
    size_t Slot(int k) const
    {
        int slot = m_first + k;
        return size_t(slot < Count() ? slot : slot - Count());
    }

    std::vector<Segment> m_segments;
    int m_first = 0;
};

} // namespace vantrel
