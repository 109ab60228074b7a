// Plane geometry of the slope, and the curves between two values. Angles in degrees.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"

namespace vantrel {

class CollisionHandler;
class Ocean;

enum class SurfaceType { None = -1, Snow, Wood, Cloud, Ice, Metal, Sand, Water, Dust };

struct GeometryUtils {
    struct ContactInfo {
        Vec2 position;
        Vec2 normal;
        Vec2 colliderVelocity;
        int lane = 0;
        float distance = 0;
        float normalSpeed = 0;
        float angle = 0;
        bool isPoint = false;
        bool isOffScreen = false;
        SurfaceType surfaceType = SurfaceType::None;
        Ref<CollisionHandler> collider;
        Ref<Ocean> ocean;

        void Invalidate();
    };

    // Both ends belong to a segment. Parallel ones never meet.
    static bool LineLineIntersection2D(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4, Vec2& intersection);
    // To the left of the way: up, for one that runs to the right.
    static Vec2 CalculateNormal(Vec2 p1, Vec2 p2) { return Vec2{p1.y - p2.y, p2.x - p1.x}.Normalized(); }
    static float NormaliseAngle180(float angle);
    // A quarter turn clockwise.
    static constexpr Vec2 RotateRight(Vec2 v) { return {v.y, -v.x}; }
    static Vec2 DirFromAngle(float angle) { return {Cos(angle), Sin(angle)}; }
    static float RotationFromRight(Vec2 v) { return std::atan2(v.y, v.x) * RadToDeg; }
    static float RotationFromUp(Vec2 v) { return RotationFromRight(v) - 90; }
    static Quat QuaternionFromUp(Vec2 v) { return Quat::LookRotation(Vec3::Forward, Vec3(v)); }
    // In spite of its name it turns the left side of a thing towards v.
    static Quat QuaternionFromRight(Vec2 v) { return QuaternionFromUp(RotateRight(v)); }
    static float AngleAroundAxis(Vec3 dirA, Vec3 dirB, Vec3 axis);
};

struct MathUtils {
    static float GetEaseRatio(Ease easeType, float elapsed, float total)
    {
        return EaseRatio(easeType, std::min(elapsed, total), total);
    }
    static float Ease(float from, float to, engine::Ease easeType, float elapsed, float total)
    {
        return Lerp(from, to, GetEaseRatio(easeType, elapsed, total));
    }
    static Vec3 Ease(Vec3 from, Vec3 to, engine::Ease easeType, float elapsed, float total)
    {
        return Lerp(from, to, GetEaseRatio(easeType, elapsed, total));
    }
};

} // namespace vantrel
