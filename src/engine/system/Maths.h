// Vectors, rotations, matrices and the small functions of every frame.
// Left-handed space: x to the right, y up, the camera looks along +z. Angles are in degrees.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace engine {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegToRad = Pi / 180;
inline constexpr float RadToDeg = 180 / Pi;
inline constexpr float Infinity = std::numeric_limits<float>::infinity();

// Unlike std::clamp this may be asked with the bounds upside down: the lower one then wins.
template <class T>
constexpr T Clamp(T value, T min, T max)
{
    return value < min ? min : value > max ? max : value;
}
constexpr float Clamp01(float value) { return Clamp(value, 0.0f, 1.0f); }

// A t beyond 0..1 goes past the ends: from 10 to 20, 1.5 gives 25.
constexpr float LerpUnclamped(float from, float to, float t) { return from + (to - from) * t; }
constexpr float Lerp(float from, float to, float t) { return LerpUnclamped(from, to, Clamp01(t)); }
// Where the value lies between the two, 0..1. Equal bounds give 0.
constexpr float InverseLerp(float from, float to, float value)
{
    // `from` may be the larger one: from 10 to 0, a value of 7.5 gives 0.25.
    return from == to ? 0 : Clamp01((value - from) / (to - from));
}
// 1 for zero and for positive numbers.
constexpr float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }
constexpr float Square(float value) { return value * value; }

inline float Sin(float degrees) { return std::sin(degrees * DegToRad); }
inline float Cos(float degrees) { return std::cos(degrees * DegToRad); }

// The value wrapped into 0..length.
inline float Repeat(float value, float length)
{
    // floor rounds downwards, so negative values wrap upwards: -30 with a length of 360 gives 330.
    // The clamp catches rounding at the edges, so `length` itself can come out.
    return length > 0 ? Clamp(value - std::floor(value / length) * length, 0.0f, length) : 0;
}
// Rises to `length` and falls back to 0, over and over: 4 with a length of 3 gives 2.
inline float PingPong(float value, float length) { return length - std::fabs(Repeat(value, length * 2) - length); }

// The short way round from one angle to the other, -180..180.
inline float DeltaAngle(float from, float to)
{
    // From 350 to 10 the difference of -340 wraps to 20; from 10 to 350 it is 340 and becomes -20.
    // Half a turn gives 180 in either direction, not -180.
    float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}
// The result isn't wrapped: halfway from 350 to 10 is 360.
inline float LerpAngle(float from, float to, float t) { return from + DeltaAngle(from, to) * Clamp01(t); }

inline float MoveTowards(float from, float to, float step)
{
    // Lands exactly on `to` when the step reaches that far, so it doesn't swing around it. A
    // negative step moves away.
    return std::fabs(to - from) <= step ? to : from + Sign(to - from) * step;
}

// A critically damped spring towards a target. `speed` is kept by the caller between the calls.
float SmoothDamp(float from, float to, float& speed, float smoothTime, float maxSpeed, float deltaTime);

inline bool Approximately(float a, float b)
{
    // The tolerance is a millionth of the larger number: 1000 and 1000.0005 pass, 0 and 1e-7
    // don't. The comparison is strict, so without the tiny floor 0 would not even equal 0.
    return std::fabs(a - b) < std::max(1e-6f * std::max(std::fabs(a), std::fabs(b)), 1e-38f * 8);
}

struct Vec2 {
    float x = 0;
    float y = 0;

    constexpr Vec2() = default;
    constexpr Vec2(float x, float y) : x(x), y(y) {}

    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator+(Vec2 v) const { return {x + v.x, y + v.y}; }
    constexpr Vec2 operator-(Vec2 v) const { return {x - v.x, y - v.y}; }
    // Component by component; for the scalar product there is Dot.
    constexpr Vec2 operator*(Vec2 v) const { return {x * v.x, y * v.y}; }
    constexpr Vec2 operator*(float f) const { return {x * f, y * f}; }
    constexpr Vec2 operator/(float f) const { return {x / f, y / f}; }
    constexpr Vec2& operator+=(Vec2 v) { return *this = *this + v; }
    constexpr Vec2& operator-=(Vec2 v) { return *this = *this - v; }
    constexpr Vec2& operator*=(float f) { return *this = *this * f; }
    constexpr Vec2& operator/=(float f) { return *this = *this / f; }
    constexpr bool operator==(const Vec2&) const = default;

    constexpr float SqrLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SqrLength()); }
    // A vector too short to have a direction gives zero.
    Vec2 Normalized() const
    {
        float length = Length();
        return length > 1e-5f ? *this / length : Vec2();
    }
};

struct Vec3 {
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // Explicit, so that mixing a Vec2 with a Vec3 in Dot or Distance is an error and doesn't
    // quietly assume z = 0.
    constexpr explicit Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}

    static const Vec3 Right;
    static const Vec3 Up;
    static const Vec3 Forward;
    static const Vec3 One;

    constexpr Vec2 XY() const { return {x, y}; }

    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3 operator+(Vec3 v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr Vec3 operator-(Vec3 v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr Vec3 operator*(Vec3 v) const { return {x * v.x, y * v.y, z * v.z}; }
    constexpr Vec3 operator*(float f) const { return {x * f, y * f, z * f}; }
    constexpr Vec3 operator/(float f) const { return {x / f, y / f, z / f}; }
    constexpr Vec3& operator+=(Vec3 v) { return *this = *this + v; }
    constexpr Vec3& operator-=(Vec3 v) { return *this = *this - v; }
    constexpr Vec3& operator*=(float f) { return *this = *this * f; }
    constexpr Vec3& operator/=(float f) { return *this = *this / f; }
    constexpr bool operator==(const Vec3&) const = default;

    constexpr float SqrLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SqrLength()); }
    Vec3 Normalized() const
    {
        float length = Length();
        // Exactly zero, so callers can compare with Vec3(), as LookRotation does.
        return length > 1e-5f ? *this / length : Vec3();
    }
};

// Defined out here because the struct has to be complete before it can have constants of its own
// type.
inline constexpr Vec3 Vec3::Right{1, 0, 0};
inline constexpr Vec3 Vec3::Up{0, 1, 0};
inline constexpr Vec3 Vec3::Forward{0, 0, 1};
inline constexpr Vec3 Vec3::One{1, 1, 1};

struct Vec4 {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 0;

    constexpr bool operator==(const Vec4&) const = default;
};

constexpr Vec2 operator*(float f, Vec2 v) { return v * f; }
constexpr Vec3 operator*(float f, Vec3 v) { return v * f; }

constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// Positive when b lies counterclockwise of a.
constexpr float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
// Up with Forward gives Right. Swapping the two turns the sign, and parallel vectors give zero.
constexpr Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
inline float Distance(Vec3 a, Vec3 b) { return (a - b).Length(); }
constexpr Vec2 LerpUnclamped(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
constexpr Vec3 LerpUnclamped(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }
constexpr Vec2 Lerp(Vec2 a, Vec2 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
constexpr Vec3 Lerp(Vec3 a, Vec3 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
// Each component by itself: (1, 5, 0) and (2, 3, 4) give (1, 3, 0), which is neither of the two.
constexpr Vec3 Min(Vec3 a, Vec3 b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }
constexpr Vec3 Max(Vec3 a, Vec3 b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }
Vec2 MoveTowards(Vec2 from, Vec2 to, float step);
Vec3 MoveTowards(Vec3 from, Vec3 to, float step);
Vec3 SmoothDamp(Vec3 from, Vec3 to, Vec3& speed, float smoothTime, float maxSpeed, float deltaTime);
// Unsigned, 0..180.
float Angle(Vec2 from, Vec2 to);
float Angle(Vec3 from, Vec3 to);
// Counterclockwise is positive.
Vec2 Rotate(Vec2 v, float degrees);

// A rotation as a quaternion, which turns nothing by default. Inverse and the product with a
// vector count on length 1; whoever fills in the four numbers directly has to see to that.
struct Quat {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    // Turned about z first, then x, then y.
    static Quat Euler(Vec3 degrees);
    static Quat Euler(float x, float y, float z) { return Euler(Vec3{x, y, z}); }
    // The axis is normalised, so its length doesn't matter. 90 degrees about Up turn Forward to
    // Right.
    static Quat AngleAxis(float degrees, Vec3 axis);
    // +z points along `forward` and +y as far towards `up` as it can. No direction gives no rotation.
    static Quat LookRotation(Vec3 forward, Vec3 up = Vec3::Up);
    // The shortest turn from one direction to the other, whatever their lengths. If either has no
    // direction, nothing is turned.
    static Quat FromTo(Vec3 from, Vec3 to);

    // Each angle in 0..360.
    Vec3 EulerAngles() const;
    // Turning the axis around undoes the rotation, but only at length 1.
    constexpr Quat Inverse() const { return {-x, -y, -z, w}; }
    Quat Normalized() const;

    // `q` acts first, then this one; swapped, they give another rotation in general.
    constexpr Quat operator*(const Quat& q) const
    {
        return {w * q.x + x * q.w + y * q.z - z * q.y, w * q.y + y * q.w + z * q.x - x * q.z,
                w * q.z + z * q.w + x * q.y - y * q.x, w * q.w - x * q.x - y * q.y - z * q.z};
    }
    constexpr Vec3 operator*(Vec3 v) const
    {
        Vec3 axis{x, y, z};
        // Equals q * v * q.Inverse() with fewer multiplications. For 90 degrees about Up and v =
        // (0, 0, 1), `twice` is (1.414, 0, 0), and the sum is (0, 0, 1) + (1, 0, 0) + (0, 0, -1) =
        // (1, 0, 0).
        Vec3 twice = Cross(axis, v) * 2;
        return v + twice * w + Cross(axis, twice);
    }
    constexpr bool operator==(const Quat&) const = default;
};

// At length 1 this is the cosine of half the angle between the two; -1 means the same rotation as
// 1.
constexpr float Dot(const Quat& a, const Quat& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
float Angle(const Quat& a, const Quat& b);
// Mixes the numbers and normalises them, so the turn is a little faster in the middle; Slerp keeps
// it even.
Quat Lerp(const Quat& a, const Quat& b, float t);
Quat Slerp(const Quat& a, const Quat& b, float t);

// Columns one after the other, as the graphics driver wants them: a point is multiplied from the right.
struct Mat4 {
    std::array<float, 16> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Mat4 Pose(Vec3 position, const Quat& rotation, Vec3 scale = Vec3::One);

    // The position is column 3, so its x is At(0, 3), which is m[12].
    constexpr float& At(int row, int column) { return m[column * 4 + row]; }
    constexpr float At(int row, int column) const { return m[column * 4 + row]; }
    constexpr Vec3 Column(int column) const { return {m[column * 4], m[column * 4 + 1], m[column * 4 + 2]}; }
    constexpr Vec3 Position() const { return Column(3); }

    // `other` acts on a point first, then this matrix.
    Mat4 operator*(const Mat4& other) const;
    Vec4 operator*(const Vec4& v) const;
    // For matrices without perspective.
    constexpr Vec3 Point(Vec3 p) const { return Column(0) * p.x + Column(1) * p.y + Column(2) * p.z + Column(3); }
    // Column 3 is left out, as moving doesn't change a direction; scale still changes its length.
    constexpr Vec3 Direction(Vec3 v) const { return Column(0) * v.x + Column(1) * v.y + Column(2) * v.z; }
    // With the division by w.
    Vec3 Project(Vec3 p) const;
    // A matrix that cannot be inverted gives zeros.
    Mat4 Inverse() const;
    bool operator==(const Mat4&) const = default;
};

// Opaque white by default. Nothing here keeps the components within 0..1, so sums can go beyond.
struct Color {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    // 0xrrggbb
    static constexpr Color Hex(unsigned rgb, float a = 1)
    {
        // Each byte is shifted down and cut out: 0xff8000 gives 1, 0.502 and 0. Bits above the
        // lower 24 are ignored.
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, a};
    }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color operator*(const Color& c) const { return {r * c.r, g * c.g, b * c.b, a * c.a}; }
    // Alpha is scaled too; Lerp below needs that to blend it along with the rest.
    constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    constexpr Color operator+(const Color& c) const { return {r + c.r, g + c.g, b + c.b, a + c.a}; }
    constexpr bool operator==(const Color&) const = default;
};
constexpr Color Lerp(const Color& a, const Color& b, float t) { return a * (1 - Clamp01(t)) + b * Clamp01(t); }

// Origin at the lower left in the world and on the screen.
struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    constexpr float Right() const { return x + width; }
    constexpr float Top() const { return y + height; }
    constexpr Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to it, the right and top ones don't, so a point on the
    // border between two neighbours lies in just one.
    constexpr bool Contains(Vec2 p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
    constexpr bool Overlaps(const Rect& r) const
    {
        // Sharing no more than an edge is not overlapping.
        return r.Right() > x && r.x < Right() && r.Top() > y && r.y < Top();
    }
    constexpr bool operator==(const Rect&) const = default;
};

// A box along the axes, given by two corners that both belong to it.
struct Bounds {
    Vec3 min;
    Vec3 max;

    // Takes up nothing yet: the first point that is added becomes the whole of it.
    static constexpr Bounds Nothing() { return {Vec3::One * Infinity, Vec3::One * -Infinity}; }
    static constexpr Bounds Around(Vec3 center, Vec3 size) { return {center - size / 2, center + size / 2}; }

    // NaN for a box that is nothing, so IsNothing has to be asked first.
    constexpr Vec3 Center() const { return (min + max) / 2; }
    constexpr Vec3 Size() const { return max - min; }
    // x alone is enough: Nothing turns all three axes around, and Add fills all three at once.
    constexpr bool IsNothing() const { return min.x > max.x; }
    constexpr void Add(Vec3 point)
    {
        // Every finite number is below Infinity and above -Infinity, so the first point becomes
        // both corners.
        min = Min(min, point);
        max = Max(max, point);
    }
    constexpr void Add(const Bounds& other)
    {
        // Adding a box that is nothing leaves this one as it was.
        min = Min(min, other.min);
        max = Max(max, other.max);
    }
    constexpr bool Contains(Vec3 p) const
    {
        return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y && p.z >= min.z && p.z <= max.z;
    }
    constexpr bool Overlaps(const Bounds& b) const
    {
        // Unlike with Rect, touching is enough: 0..1 and 1..2 overlap.
        return b.max.x >= min.x && b.min.x <= max.x && b.max.y >= min.y && b.min.y <= max.y && b.max.z >= min.z &&
               b.min.z <= max.z;
    }
    // The box around this box once it has been moved by the matrix.
    Bounds Transformed(const Mat4& matrix) const;
    constexpr bool operator==(const Bounds&) const = default;
};

} // namespace engine
