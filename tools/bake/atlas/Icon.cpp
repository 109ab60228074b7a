#include "tools/bake/atlas/Icon.h"

namespace engine {

FIELDS(IconPart, position, rotation, radius, size, round, width, arc, points, repeat, repeatRotation, color, topColor,
       outline, outlineColor, cuts)

namespace {

float ToSegment(Vec2 p, Vec2 a, Vec2 b)
{
    Vec2 along = b - a;
    float t = Clamp01(Dot(p - a, along) / std::max(along.SqrLength(), 1e-6f));
    return Distance(p, a + along * t);
}

// How far the point is outside the shape; negative within.
float DistanceTo(std::string_view kind, const IconPart& part, Vec2 p)
{
    if (kind == "Disc")
        return p.Length() - part.radius;
    if (kind == "Ring") {
        float angle = Repeat(std::atan2(p.x, p.y) * RadToDeg / 360, 1);
        float ring = std::fabs(p.Length() - part.radius) - part.width / 2;
        if (part.arc.max - part.arc.min >= 1 || part.arc.IsInRange(angle) || part.arc.IsInRange(angle + 1))
            return ring;
        auto end = [&](float share) { return Distance(p, Vec2{Sin(share * 360), Cos(share * 360)} * part.radius); };
        return std::min(end(part.arc.min), end(part.arc.max)) - part.width / 2;
    }
    if (kind == "Box") {
        Vec2 q{std::fabs(p.x) - part.size.x / 2 + part.round, std::fabs(p.y) - part.size.y / 2 + part.round};
        return Vec2{std::max(q.x, 0.0f), std::max(q.y, 0.0f)}.Length() + std::min(std::max(q.x, q.y), 0.0f) -
               part.round;
    }
    float nearest = 1e9f;
    bool isInside = false;
    size_t count = part.points.size();
    for (size_t i = 0; i < count; i++) {
        Vec2 a = part.points[i], b = part.points[(i + 1) % count];
        if (kind == "Line" && i + 1 == count)
            break;
        nearest = std::min(nearest, ToSegment(p, a, b));
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
            isInside = !isInside;
    }
    if (kind == "Line")
        return nearest - part.width / 2;
    if (kind == "Polygon")
        return (isInside ? -nearest : nearest) - part.round;
    throw ContentError(Concat("there is no shape called \"", kind, "\""));
}

// Colours have their alpha multiplied in while shapes are blended.
void Lay(Vec4& pixel, const Color& color, float share)
{
    float a = color.a * Clamp01(share);
    pixel = {color.r * a + pixel.x * (1 - a), color.g * a + pixel.y * (1 - a), color.b * a + pixel.z * (1 - a),
             a + pixel.w * (1 - a)};
}

} // namespace

Icon DrawIcon(const Node& recipe)
{
    struct Settings {
        Vec2 size{128, 128};
        Vec4 border;
    } settings;
    ReadingContext context;
    std::vector<std::pair<std::string, IconPart>> parts;
    for (const Node& child : recipe.children) {
        FieldReader reader(child, child.value, context, child.key);
        if (child.key == "size") {
            reader.ReadValue(&settings.size, KindOf<Vec2>());
        } else if (child.key == "border") {
            reader.ReadValue(&settings.border, KindOf<Vec4>());
        } else {
            IconPart part;
            ReadFields(&part, IconPart::StaticType(), child, context);
            parts.emplace_back(child.key, part);
        }
    }
    if (context.problems > 0)
        throw ContentError("this picture can't be drawn");

    Icon icon{{int(settings.size.x), int(settings.size.y), {}}, settings.border};
    icon.image.pixels.resize(size_t(icon.image.width * icon.image.height) * 4);
    for (int y = 0; y < icon.image.height; y++)
        for (int x = 0; x < icon.image.width; x++) {
            Vec4 pixel;
            // Transparent pixels have the colour beside them, or edges get a dark seam when they are drawn smaller.
            Color beside;
            float nearest = 1e9f;
            Vec2 at = Vec2{float(x) + 0.5f, float(y) + 0.5f} - settings.size / 2;
            for (const auto& [kind, part] : parts)
                for (int i = 0; i < part.repeat; i++) {
                    Vec2 p = Rotate(Rotate(at, -part.repeatRotation * float(i)) - part.position, -part.rotation);
                    float distance = DistanceTo(kind, part, p);
                    if (part.cuts) {
                        float keep = Clamp01(distance + 0.5f);
                        pixel = {pixel.x * keep, pixel.y * keep, pixel.z * keep, pixel.w * keep};
                        continue;
                    }
                    if (distance - part.outline < nearest) {
                        nearest = distance - part.outline;
                        beside = part.outline > 0 ? part.outlineColor : part.color;
                    }
                    if (part.outline > 0)
                        Lay(pixel, part.outlineColor, 0.5f - (distance - part.outline));
                    float up = (at.y + settings.size.y / 2) / settings.size.y;
                    Lay(pixel, part.topColor ? Lerp(part.color, *part.topColor, up) : part.color, 0.5f - distance);
                }
            uint8_t* out = icon.image.At(x, y);
            Color32 color = pixel.w > 0 ? Color(pixel.x, pixel.y, pixel.z) * (1 / pixel.w) : beside;
            out[0] = color.r;
            out[1] = color.g;
            out[2] = color.b;
            out[3] = uint8_t(pixel.w * 255 + 0.5f);
        }
    return icon;
}

} // namespace engine
