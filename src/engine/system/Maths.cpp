/*
 * Does the longer calculations on vectors, quaternions, matrices and boxes. Nothing is remembered
 * between calls: SmoothDamp has its caller keep the speed. Angles come in and go out in degrees
 * and are radians only inside. Vectors that stand for directions are normalised here, and one too
 * short to have a direction mostly leads to a neutral result, such as no rotation, instead of NaN.
 */
#include "engine/system/Maths.h"

namespace engine {

float SmoothDamp(float from, float to, float& speed, float smoothTime, float maxSpeed, float deltaTime)
{
    // No time has passed, so `speed` is also left as it is.
    if (deltaTime <= 0)
        return from;
    smoothTime = std::max(0.0001f, smoothTime);
    float omega = 2 / smoothTime;
    float x = omega * deltaTime;
    // Close to e^-x for the steps of a frame, and never unstable for long ones.
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    // A wider gap is treated as just this wide, which limits the speed. With smoothTime 0.5 and
    // maxSpeed 10, anything further than 5 away pulls like 5.
    float furthest = maxSpeed * smoothTime;
    float change = Clamp(from - to, -furthest, furthest);
    float target = from - change;
    float pull = (speed + omega * change) * deltaTime;
    speed = (speed - omega * pull) * decay;
    float result = target + (change + pull) * decay;
    // Compares with `to`, the real goal, and not with the nearer `target`: on the way from 0 to 10
    // a result of 10.2 becomes 10, and the spring comes to rest.
    if ((to - from > 0) == (result > to)) {
        result = to;
        speed = 0;
    }
    return result;
}

Vec3 SmoothDamp(Vec3 from, Vec3 to, Vec3& speed, float smoothTime, float maxSpeed, float deltaTime)
{
    // The axes don't know of each other, so maxSpeed holds for each of them and not for the length
    // of the movement.
    return {SmoothDamp(from.x, to.x, speed.x, smoothTime, maxSpeed, deltaTime),
            SmoothDamp(from.y, to.y, speed.y, smoothTime, maxSpeed, deltaTime),
            SmoothDamp(from.z, to.z, speed.z, smoothTime, maxSpeed, deltaTime)};
}

template <class V>
static V MoveVectorTowards(V from, V to, float step)
{
    float distance = Distance(from, to);
    // The check for 0 matters with a negative step, which moves away from `to` and would divide by
    // zero when both points are the same.
    return distance <= step || distance == 0 ? to : from + (to - from) * (step / distance);
}
Vec2 MoveTowards(Vec2 from, Vec2 to, float step) { return MoveVectorTowards(from, to, step); }
Vec3 MoveTowards(Vec3 from, Vec3 to, float step) { return MoveVectorTowards(from, to, step); }

template <class V>
static float AngleBetween(V from, V to)
{
    float lengths = std::sqrt(from.SqrLength() * to.SqrLength());
    // Rounding can push the quotient a little past 1, where acos gives NaN.
    return lengths < 1e-15f ? 0 : std::acos(Clamp(Dot(from, to) / lengths, -1.0f, 1.0f)) * RadToDeg;
}
float Angle(Vec2 from, Vec2 to) { return AngleBetween(from, to); }
float Angle(Vec3 from, Vec3 to) { return AngleBetween(from, to); }

Vec2 Rotate(Vec2 v, float degrees)
{
    float sin = Sin(degrees);
    float cos = Cos(degrees);
    return {v.x * cos - v.y * sin, v.x * sin + v.y * cos};
}

Quat Quat::Euler(Vec3 degrees)
{
    return AngleAxis(degrees.y, Vec3::Up) * AngleAxis(degrees.x, Vec3::Right) * AngleAxis(degrees.z, Vec3::Forward);
}

Quat Quat::AngleAxis(float degrees, Vec3 axis)
{
    Vec3 v = axis.Normalized() * Sin(degrees / 2);
    // `v` is zero for an axis without a direction and for an angle of 0.
    return v == Vec3() ? Quat() : Quat{v.x, v.y, v.z, Cos(degrees / 2)};
}

Quat Quat::LookRotation(Vec3 forward, Vec3 up)
{
    Vec3 z = forward.Normalized();
    if (z == Vec3())
        return {};
    Vec3 x = Cross(up, z).Normalized();
    // `forward` runs along `up`, so the two give no sideways axis; the shortest turn that brings
    // +z there is taken.
    if (x == Vec3())
        return FromTo(Vec3::Forward, z);
    Vec3 y = Cross(z, x);

    // From the three axes, by whichever component is largest.
    float trace = x.x + y.y + z.z;
    if (trace > 0) {
        // In each of the four cases s is four times the component that comes out as s / 4, so
        // nothing is divided by a number near zero. For the identity the trace is 3, s is 4 and w
        // is 1.
        float s = std::sqrt(trace + 1) * 2;
        return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    }
    if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        return {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        return {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
    }
    float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    return {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
}

Quat Quat::FromTo(Vec3 from, Vec3 to)
{
    Vec3 a = from.Normalized();
    Vec3 b = to.Normalized();
    if (a == Vec3() || b == Vec3())
        return {};
    float cos = Dot(a, b);
    // Nearly opposite: the cross product and 1 + cos both vanish, and any axis square to `a` will
    // do for the half turn. Right helps to find one, unless `a` lies along it.
    if (cos < -0.99999f) {
        Vec3 axis = Cross(Vec3::Right, a);
        return AngleAxis(180, axis.SqrLength() < 1e-6f ? Cross(Vec3::Up, a) : axis);
    }
    Vec3 axis = Cross(a, b);
    // Normalising halves the angle. From +x to +y the axis is (0, 0, 1) and cos is 0, so (0, 0, 1,
    // 1) becomes (0, 0, 0.707, 0.707), 90 degrees about z.
    return Quat{axis.x, axis.y, axis.z, 1 + cos}.Normalized();
}

Vec3 Quat::EulerAngles() const
{
    // Wraps -90 to 270. A tiny negative angle would round to 360, so what lies that close counts
    // as 0.
    auto upwards = [](float radians) {
        float degrees = Repeat(radians * RadToDeg, 360);
        return degrees > 359.9999f ? 0 : degrees;
    };
    float sinX = 2 * (w * x - y * z);
    // Looking straight up or down, the turn about y alone tells the rest.
    if (std::fabs(sinX) > 0.99999f)
        return {upwards(std::copysign(Pi / 2, sinX)), upwards(std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z))),
                0};
    return {upwards(std::asin(sinX)), upwards(std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))),
            upwards(std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)))};
}

Quat Quat::Normalized() const
{
    float length = std::sqrt(Dot(*this, *this));
    return length > 1e-6f ? Quat{x / length, y / length, z / length, w / length} : Quat();
}

// q and -q are the same rotation, hence the absolute value; min keeps a dot product rounded above
// 1 away from acos.
float Angle(const Quat& a, const Quat& b) { return 2 * std::acos(std::min(std::fabs(Dot(a, b)), 1.0f)) * RadToDeg; }

Quat Lerp(const Quat& a, const Quat& b, float t)
{
    t = Clamp01(t);
    // The opposite sign leaves b the same rotation but takes the short way round.
    float s = Dot(a, b) < 0 ? -t : t;
    float r = 1 - t;
    return Quat{a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s}.Normalized();
}

Quat Slerp(const Quat& a, const Quat& b, float t)
{
    t = Clamp01(t);
    float cos = Dot(a, b);
    // Less than about 3.6 degrees of turn apart, sin(angle) gets close to zero and dividing by it
    // loses precision.
    if (std::fabs(cos) > 0.9995f)
        return Lerp(a, b, t);
    float angle = std::acos(std::fabs(cos));
    float r = std::sin((1 - t) * angle) / std::sin(angle);
    float s = std::sin(t * angle) / std::sin(angle) * Sign(cos);
    return {a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s};
}

Mat4 Mat4::Pose(Vec3 position, const Quat& rotation, Vec3 scale)
{
    Vec3 x = rotation * Vec3::Right * scale.x;
    Vec3 y = rotation * Vec3::Up * scale.y;
    Vec3 z = rotation * Vec3::Forward * scale.z;
    // Column by column: the turned and scaled axes, then the position. A point is thus scaled
    // first, then turned, then moved.
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Mat4 Mat4::operator*(const Mat4& other) const
{
    Mat4 result;
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 4; row++)
            result.At(row, column) = At(row, 0) * other.At(0, column) + At(row, 1) * other.At(1, column) +
                                     At(row, 2) * other.At(2, column) + At(row, 3) * other.At(3, column);
    return result;
}

Vec4 Mat4::operator*(const Vec4& v) const
{
    auto row = [&](int r) { return At(r, 0) * v.x + At(r, 1) * v.y + At(r, 2) * v.z + At(r, 3) * v.w; };
    return {row(0), row(1), row(2), row(3)};
}

Vec3 Mat4::Project(Vec3 p) const
{
    Vec4 v = *this * Vec4{p.x, p.y, p.z, 1};
    return v.w != 0 ? Vec3{v.x, v.y, v.z} / v.w : Vec3{v.x, v.y, v.z};
}

Mat4 Mat4::Inverse() const
{
    // By the determinants of its 2x2 parts: s from the upper two rows, c from the lower two.
    auto a = [this](int row, int column) { return At(row, column); };
    float s0 = a(0, 0) * a(1, 1) - a(1, 0) * a(0, 1), s1 = a(0, 0) * a(1, 2) - a(1, 0) * a(0, 2);
    float s2 = a(0, 0) * a(1, 3) - a(1, 0) * a(0, 3), s3 = a(0, 1) * a(1, 2) - a(1, 1) * a(0, 2);
    float s4 = a(0, 1) * a(1, 3) - a(1, 1) * a(0, 3), s5 = a(0, 2) * a(1, 3) - a(1, 2) * a(0, 3);
    float c0 = a(2, 0) * a(3, 1) - a(3, 0) * a(2, 1), c1 = a(2, 0) * a(3, 2) - a(3, 0) * a(2, 2);
    float c2 = a(2, 0) * a(3, 3) - a(3, 0) * a(2, 3), c3 = a(2, 1) * a(3, 2) - a(3, 1) * a(2, 2);
    float c4 = a(2, 1) * a(3, 3) - a(3, 1) * a(2, 3), c5 = a(2, 2) * a(3, 3) - a(3, 2) * a(2, 3);
    float determinant = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
    // The inner braces fill it with zeros; a plain Mat4 would be the identity.
    Mat4 result{{}};
    if (determinant == 0)
        return result;
    float d = 1 / determinant;
    result.At(0, 0) = (a(1, 1) * c5 - a(1, 2) * c4 + a(1, 3) * c3) * d;
    result.At(0, 1) = (-a(0, 1) * c5 + a(0, 2) * c4 - a(0, 3) * c3) * d;
    result.At(0, 2) = (a(3, 1) * s5 - a(3, 2) * s4 + a(3, 3) * s3) * d;
    result.At(0, 3) = (-a(2, 1) * s5 + a(2, 2) * s4 - a(2, 3) * s3) * d;
    result.At(1, 0) = (-a(1, 0) * c5 + a(1, 2) * c2 - a(1, 3) * c1) * d;
    result.At(1, 1) = (a(0, 0) * c5 - a(0, 2) * c2 + a(0, 3) * c1) * d;
    result.At(1, 2) = (-a(3, 0) * s5 + a(3, 2) * s2 - a(3, 3) * s1) * d;
    result.At(1, 3) = (a(2, 0) * s5 - a(2, 2) * s2 + a(2, 3) * s1) * d;
    result.At(2, 0) = (a(1, 0) * c4 - a(1, 1) * c2 + a(1, 3) * c0) * d;
    result.At(2, 1) = (-a(0, 0) * c4 + a(0, 1) * c2 - a(0, 3) * c0) * d;
    result.At(2, 2) = (a(3, 0) * s4 - a(3, 1) * s2 + a(3, 3) * s0) * d;
    result.At(2, 3) = (-a(2, 0) * s4 + a(2, 1) * s2 - a(2, 3) * s0) * d;
    result.At(3, 0) = (-a(1, 0) * c3 + a(1, 1) * c1 - a(1, 2) * c0) * d;
    result.At(3, 1) = (a(0, 0) * c3 - a(0, 1) * c1 + a(0, 2) * c0) * d;
    result.At(3, 2) = (-a(3, 0) * s3 + a(3, 1) * s1 - a(3, 2) * s0) * d;
    result.At(3, 3) = (a(2, 0) * s3 - a(2, 1) * s1 + a(2, 2) * s0) * d;
    return result;
}

Bounds Bounds::Transformed(const Mat4& matrix) const
{
    // The center of nothing would be Infinity minus Infinity, which is NaN.
    if (IsNothing())
        return *this;
    Vec3 center = matrix.Point(Center());
    Vec3 half = Size() / 2;
    // How far the box reaches along one axis of the result. Absolute values, because some corner
    // adds up all three shares: half sizes (2, 1, 1) turned 90 degrees about z give (1, 2, 1).
    auto reach = [&](int row) {
        return std::fabs(matrix.At(row, 0)) * half.x + std::fabs(matrix.At(row, 1)) * half.y +
               std::fabs(matrix.At(row, 2)) * half.z;
    };
    Vec3 reached{reach(0), reach(1), reach(2)};
    return {center - reached, center + reached};
}

} // namespace engine
