#include "core/GeometryUtils.h"

namespace vantrel {

void GeometryUtils::ContactInfo::Invalidate()
{
    lane = 0;
    distance = std::numeric_limits<float>::max();
    colliderVelocity = {};
    isPoint = isOffScreen = false;
    surfaceType = SurfaceType::None;
    collider = {};
    ocean = {};
}

bool GeometryUtils::LineLineIntersection2D(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection)
{
    Vec2 d1 = p2 - p1, d2 = p4 - p3;
    float den = Cross(d1, d2);
    if (den == 0)
        return false;
    float ua = Cross(p3 - p1, d2) / den;
    float ub = Cross(p3 - p1, d1) / den;
    if (ua < 0 || ua > 1 || ub < 0 || ub > 1)
        return false;
    intersection = p1 + d1 * ua;
    return true;
}

float GeometryUtils::NormaliseAngle180(float angle)
{
    if (!std::isfinite(angle))
        return 0;
    if (std::fabs(angle) > 3600)
        angle = std::fmod(angle, 360.0f);
    while (angle > 180)
        angle -= 360;
    while (angle < -180)
        angle += 360;
    return angle;
}

float GeometryUtils::AngleAroundAxis(Vec3 dirA, Vec3 dirB, Vec3 axis)
{
    auto onPlane = [&](Vec3 v) { return axis == Vec3() ? v : v - axis * (Dot(v, axis) / axis.SqrLength()); };
    Vec3 a = onPlane(dirA), b = onPlane(dirB);
    return Angle(a, b) * (Dot(axis, Cross(a, b)) < 0 ? -1.0f : 1.0f);
}

} // namespace vantrel
