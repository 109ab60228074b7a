// The kinds of fields that every class uses.
#include "engine/content/Fields.h"

namespace engine {

namespace {

std::string Write(bool value) { return value ? "true" : "false"; }
std::string Write(int value) { return Concat(value); }
std::string Write(float value) { return Concat(value); }
std::string Write(double value) { return Concat(value); }
std::string Write(const std::string& value) { return Concat("\"", value, "\""); }
std::string Write(Vec2 value) { return Concat(value.x, " ", value.y); }
std::string Write(Vec3 value) { return Concat(value.x, " ", value.y, " ", value.z); }
std::string Write(Vec4 value) { return Concat(value.x, " ", value.y, " ", value.z, " ", value.w); }
std::string Write(const Quat& value) { return Write(value.EulerAngles()); }
std::string Write(const Color& value) { return Concat(value.r, " ", value.g, " ", value.b, " ", value.a); }
std::string Write(const Rect& value) { return Concat(value.x, " ", value.y, " ", value.width, " ", value.height); }
template <class T>
std::string WriteRange(const T& range)
{
    return Concat(Write(range.min), "..", Write(range.max));
}
std::string Write(const FloatRange& value) { return WriteRange(value); }
std::string Write(const IntRange& value) { return WriteRange(value); }
std::string Write(const Vector2Range& value) { return WriteRange(value); }
std::string Write(const Vector3Range& value) { return WriteRange(value); }
std::string Write(LayerMask value)
{
    if (value == LayerMask::Everything())
        return "Everything";
    std::string names;
    for (int layer = 0; layer < 32; layer++)
        if (value.Contains(layer))
            names += Concat(names.empty() ? "" : " | ", Layers::Name(layer));
    return names.empty() ? "Nothing" : names;
}

template <class T>
constexpr FieldKind PlainKind(const char* expected)
{
    FieldKind kind = MakeKind<T, &FieldReader::Read>(expected);
    kind.write = [](const void* value) { return Write(*static_cast<const T*>(value)); };
    return kind;
}

} // namespace

#define ENGINE_PLAIN_KIND(T, expected)                                                                                 \
    template <>                                                                                                        \
    const FieldKind& KindOf<T>()                                                                                       \
    {                                                                                                                  \
        static constexpr FieldKind kind = PlainKind<T>(expected);                                                      \
        return kind;                                                                                                   \
    }
ENGINE_PLAIN_KIND(bool, "true or false")
ENGINE_PLAIN_KIND(int, "a whole number")
ENGINE_PLAIN_KIND(float, "a number")
ENGINE_PLAIN_KIND(double, "a number")
ENGINE_PLAIN_KIND(std::string, "a text")
ENGINE_PLAIN_KIND(Vec2, "two numbers")
ENGINE_PLAIN_KIND(Vec3, "three numbers")
ENGINE_PLAIN_KIND(Vec4, "four numbers")
ENGINE_PLAIN_KIND(Quat, "three angles in degrees")
ENGINE_PLAIN_KIND(Color, "a colour like #ff5d3a or #ff5d3a80, or three or four numbers")
ENGINE_PLAIN_KIND(Rect, "x, y, width and height")
ENGINE_PLAIN_KIND(FloatRange, "a range like 0.5..2 or a number")
ENGINE_PLAIN_KIND(IntRange, "a range like 1..4 or a whole number")
ENGINE_PLAIN_KIND(Vector2Range, "a range like 0 0..1 2")
ENGINE_PLAIN_KIND(Vector3Range, "a range like 0 0 0..1 2 3")
ENGINE_PLAIN_KIND(LayerMask, "layers like Ground | Water, Everything or Nothing")
#undef ENGINE_PLAIN_KIND

} // namespace engine
