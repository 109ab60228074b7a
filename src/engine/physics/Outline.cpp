#include "engine/physics/Outline.h"

#include <algorithm>

namespace engine {

static bool IsInside(b2Vec2 p, b2Vec2 a, b2Vec2 b, b2Vec2 c)
{
    return b2Cross(b - a, p - a) >= 0 && b2Cross(c - b, p - b) >= 0 && b2Cross(a - c, p - c) >= 0;
}

// Cuts off one corner after the other that has no other point within.
std::vector<b2PolygonShape> Triangles(std::vector<b2Vec2> outline)
{
    float area = 0;
    for (size_t i = 0; i < outline.size(); i++)
        area += b2Cross(outline[i], outline[(i + 1) % outline.size()]);
    if (area < 0)
        std::reverse(outline.begin(), outline.end());

    std::vector<b2PolygonShape> triangles;
    while (outline.size() >= 3) {
        size_t count = outline.size();
        size_t ear = count;
        for (size_t i = 0; i < count && ear == count; i++) {
            b2Vec2 a = outline[(i + count - 1) % count], b = outline[i], c = outline[(i + 1) % count];
            if (b2Cross(b - a, c - b) <= 0)
                continue;
            bool isFree = std::none_of(outline.begin(), outline.end(), [&](b2Vec2 p) {
                return !(p == a) && !(p == b) && !(p == c) && IsInside(p, a, b, c);
            });
            if (isFree)
                ear = i;
        }
        // Only what is flat or crosses itself has no such corner. Then any will do.
        if (ear == count)
            ear = 0;
        b2Vec2 corners[3] = {outline[(ear + count - 1) % count], outline[ear], outline[(ear + 1) % count]};
        if (b2Cross(corners[1] - corners[0], corners[2] - corners[0]) > 1e-5f) {
            b2PolygonShape triangle;
            triangle.Set(corners, 3);
            triangles.push_back(triangle);
        }
        outline.erase(outline.begin() + ptrdiff_t(ear));
    }
    return triangles;
}

} // namespace engine
