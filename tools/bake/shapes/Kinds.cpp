#include "tools/bake/shapes/Part.h"

namespace engine {

FIELDS(ShapePart, position, rotation, scale, size, round, radius, topRadius, height, sides, rings, depth, outline, path,
       radii, taper, twist, bend, jitter, seed, mirror, repeat, step, stepRotation, stepScale, color, topColor, shade,
       snow, snowColor, smooth, unlit)

namespace {

// Rings of the same number of corners, one above the other, closed at both ends where they don't come to a point.
Soup Skin(const std::vector<std::vector<Vec3>>& rings)
{
    if (rings.empty())
        throw ContentError("a Lathe needs its outline, and a Tube its path");
    Soup soup;
    for (size_t i = 0; i + 1 < rings.size(); i++) {
        const auto& low = rings[i];
        const auto& high = rings[i + 1];
        for (size_t j = 0; j < low.size(); j++) {
            size_t next = (j + 1) % low.size();
            soup.AddQuad(low[j], high[j], high[next], low[next]);
        }
    }
    auto close = [&](const std::vector<Vec3>& ring, bool top) {
        Vec3 middle;
        for (Vec3 corner : ring)
            middle += corner / float(ring.size());
        for (size_t j = 0; j < ring.size(); j++) {
            size_t next = (j + 1) % ring.size();
            top ? soup.Add(middle, ring[next], ring[j]) : soup.Add(middle, ring[j], ring[next]);
        }
    };
    close(rings.front(), false);
    close(rings.back(), true);
    return soup;
}

std::vector<Vec3> Ring(float radius, float y, int sides)
{
    std::vector<Vec3> ring;
    for (int i = 0; i < sides; i++) {
        float angle = 360.0f * (float(i) + 0.5f) / float(sides);
        ring.push_back({Cos(angle) * radius, y, Sin(angle) * radius});
    }
    return ring;
}

// Radius and height from the bottom to the top, turned around the axis.
Soup Lathe(const std::vector<Vec2>& profile, int sides)
{
    std::vector<std::vector<Vec3>> rings;
    for (Vec2 point : profile)
        rings.push_back(Ring(point.x, point.y, sides));
    return Skin(rings);
}

Soup Cone(const ShapePart& part) { return Lathe({{part.radius, 0}, {part.topRadius, part.height}}, part.sides); }

Soup Ball(const ShapePart& part)
{
    std::vector<Vec2> profile;
    for (int i = 0; i <= part.rings; i++) {
        float angle = 180.0f * float(i) / float(part.rings) - 90;
        profile.push_back({Cos(angle) * part.radius, Sin(angle) * part.radius});
    }
    return Lathe(profile, part.sides);
}

// `height` from end to end.
Soup Capsule(const ShapePart& part)
{
    std::vector<Vec2> profile;
    int half = std::max(part.rings / 2, 1);
    float middle = std::max(part.height / 2 - part.radius, 0.0f);
    float top = part.topRadius > 0 ? part.topRadius : part.radius;
    for (int i = 0; i <= half * 2 + 1; i++) {
        bool isTop = i > half;
        float angle = 90.0f * float(isTop ? i - half - 1 : i - half) / float(half);
        float radius = isTop ? top : part.radius;
        profile.push_back({Cos(angle) * radius, Sin(angle) * radius + (isTop ? middle : -middle)});
    }
    return Lathe(profile, part.sides);
}

// `round` cuts off the edges by this much.
Soup Box(const ShapePart& part)
{
    Vec3 h = part.size / 2;
    float r = std::min({part.round, h.x, h.y, h.z});
    auto ring = [&](float inset, float y) {
        float x = h.x - inset, z = h.z - inset;
        float c = r > 0 ? std::min(r, std::min(x, z)) : 0;
        // All rings have the same number of corners, even one that has shrunk to a line.
        if (r <= 0)
            return std::vector<Vec3>{{-x, y, -z}, {x, y, -z}, {x, y, z}, {-x, y, z}};
        return std::vector<Vec3>{{-x + c, y, -z}, {x - c, y, -z}, {x, y, -z + c}, {x, y, z - c},
                                 {x - c, y, z},   {-x + c, y, z}, {-x, y, z - c}, {-x, y, -z + c}};
    };
    if (r <= 0)
        return Skin({ring(0, -h.y), ring(0, h.y)});
    return Skin({ring(r, -h.y), ring(0, -h.y + r), ring(0, h.y - r), ring(r, h.y)});
}

// The outline lies flat before the viewer and is given thickness; it may be turned either way and have bays.
Soup Prism(const ShapePart& part)
{
    std::vector<Vec2> outline = part.outline;
    float area = 0;
    for (size_t i = 0; i < outline.size(); i++)
        area += Cross(outline[i], outline[(i + 1) % outline.size()]);
    if (area < 0)
        std::reverse(outline.begin(), outline.end());
    Soup soup;
    float z = part.depth / 2;
    float round = std::min(part.round, z);
    // The face is a little smaller than the middle where its edges are to be round.
    std::vector<Vec2> face = outline;
    if (round > 0)
        for (size_t i = 0; i < outline.size(); i++) {
            Vec2 before = (outline[i] - outline[(i + outline.size() - 1) % outline.size()]).Normalized();
            Vec2 after = (outline[(i + 1) % outline.size()] - outline[i]).Normalized();
            Vec2 inwards = Vec2{-(before.y + after.y), before.x + after.x}.Normalized();
            face[i] = outline[i] + inwards * round;
        }
    for (size_t i = 0; i < outline.size(); i++) {
        size_t next = (i + 1) % outline.size();
        auto at = [](Vec2 p, float depth) { return Vec3(p, depth); };
        soup.AddQuad(at(outline[i], round - z), at(outline[next], round - z), at(outline[next], z - round),
                     at(outline[i], z - round));
        if (round > 0) {
            soup.AddQuad(at(face[i], -z), at(face[next], -z), at(outline[next], round - z), at(outline[i], round - z));
            soup.AddQuad(at(outline[i], z - round), at(outline[next], z - round), at(face[next], z), at(face[i], z));
        }
    }
    // Cuts off one corner after the other.
    std::vector<size_t> left(face.size());
    for (size_t i = 0; i < left.size(); i++)
        left[i] = i;
    while (left.size() >= 3) {
        size_t ear = 0;
        for (size_t i = 0; i < left.size(); i++) {
            Vec2 a = face[left[(i + left.size() - 1) % left.size()]], b = face[left[i]],
                 c = face[left[(i + 1) % left.size()]];
            if (Cross(b - a, c - b) <= 0)
                continue;
            bool isFree = std::none_of(left.begin(), left.end(), [&](size_t index) {
                Vec2 p = face[index];
                return p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 &&
                       Cross(a - c, p - c) >= 0;
            });
            if (isFree) {
                ear = i;
                break;
            }
        }
        Vec2 a = face[left[(ear + left.size() - 1) % left.size()]], b = face[left[ear]],
             c = face[left[(ear + 1) % left.size()]];
        soup.Add(Vec3(a, -z), Vec3(c, -z), Vec3(b, -z));
        soup.Add(Vec3(a, z), Vec3(b, z), Vec3(c, z));
        left.erase(left.begin() + ptrdiff_t(ear));
    }
    return soup;
}

// Along the points of the path, as thick as the radii say, which are spread evenly.
Soup Tube(const ShapePart& part)
{
    std::vector<std::vector<Vec3>> rings;
    const std::vector<Vec3>& path = part.path;
    // Where it comes back to its start, both ends are cut alike and leave no notch.
    bool isClosed = path.size() > 2 && Distance(path.front(), path.back()) < 0.001f;
    for (size_t i = 0; i < path.size(); i++) {
        Vec3 before = i > 0 ? path[i - 1] : isClosed ? path[path.size() - 2] : path[i];
        Vec3 after = i + 1 < path.size() ? path[i + 1] : isClosed ? path[1] : path[i];
        Quat turn = Quat::FromTo(Vec3::Up, after - before);
        float share = path.size() > 1 ? float(i) / float(path.size() - 1) : 0;
        float radius = part.radius;
        if (!part.radii.empty()) {
            float place = share * float(part.radii.size() - 1);
            size_t low = std::min(size_t(place), part.radii.size() - 1);
            radius = Lerp(part.radii[low], part.radii[std::min(low + 1, part.radii.size() - 1)], place - float(low));
        }
        std::vector<Vec3> ring = Ring(radius, 0, part.sides);
        for (Vec3& corner : ring)
            corner = turn * corner + path[i];
        rings.push_back(ring);
    }
    return Skin(rings);
}

Soup Turned(const ShapePart& part) { return Lathe(part.outline, part.sides); }

} // namespace

MakeSoup FindKind(std::string_view kind)
{
    static const std::map<std::string_view, MakeSoup> kinds{{"Box", Box},   {"Ball", Ball},    {"Capsule", Capsule},
                                                            {"Cone", Cone}, {"Lathe", Turned}, {"Prism", Prism},
                                                            {"Tube", Tube}};
    auto found = kinds.find(kind);
    return found == kinds.end() ? nullptr : found->second;
}

} // namespace engine
