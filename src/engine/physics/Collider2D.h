// The shapes with which bodies and places touch each other. A collider without a body above it rests where its
// transform is. Rays and circles find it as soon as it is switched on or moved.
#pragma once

#include "engine/content/Layers.h"
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Transform.h"

class b2Body;
class b2Fixture;
class b2Shape;

namespace engine {

class Body2D;
class PlatformEffector2D;

// Compared by identity: what a surface is made of.
class PhysicsMaterial2D : public Asset {
    ASSET(PhysicsMaterial2D, Asset)
public:
    float friction = 0.4f;
    float bounciness = 0;
};

class Collider2D : public Component, PoseFollower {
    COMPONENT(Collider2D, Component)
public:
    ~Collider2D() override;

    Vec2 offset;
    Ref<PhysicsMaterial2D> material;
    // Whatever is in these layers goes through it. Triggers feel each other all the same.
    LayerMask letsThrough;

    bool IsTrigger() const { return m_isTrigger; }
    void SetTrigger(bool isTrigger);
    // In the world, as the body stands now.
    virtual Bounds GetBounds() const = 0;
    // Null for a collider that rests by itself.
    Body2D* GetBody() const { return m_body; }

    // Keeps these two from touching, until it is taken back or one of them is switched off.
    void SetIgnoring(const Collider2D& other, bool ignore);
    bool IsIgnoring(const Collider2D& other) const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    // After any change of the shape.
    void Rebuild();
    // Points of the collider as they lie on its body, in physics units.
    Vec2 OnBody(Vec2 point) const;
    float ScaleOnBody() const;
    Bounds BoundsOf(std::span<const Vec2> points, float radius) const;
    void AddShape(const b2Shape& shape);
    virtual void AddShapes() = 0;

private:
    friend class Body2D;
    friend class PlatformEffector2D;
    friend class World2D;

    void OnPoseSet() override;
    void OnMoved(Vec3 offset) override;
    bool IsOnBodysObject() const;
    void Wait();
    // The nearest one above it that is switched on.
    Body2D* FindBody() const;
    void Attach();
    void Detach();
    // Follows its transform before anybody asks where it is.
    void Follow();

    bool m_isTrigger = false;
    bool m_isOn = false;
    Ref<Body2D> m_body;
    Ref<PlatformEffector2D> m_platform;
    // The library's body that holds it where it has no Body2D.
    b2Body* m_anchor = nullptr;
    std::vector<b2Fixture*> m_fixtures;
    Mat4 m_builtPose;
    bool m_isWaiting = false;
};

class CircleCollider2D : public Collider2D {
    COMPONENT(CircleCollider2D, Collider2D)
public:
    float Radius() const { return m_radius; }
    void SetRadius(float radius);
    Bounds GetBounds() const override;

protected:
    void AddShapes() override;

private:
    float m_radius = 0.5f;
};

class BoxCollider2D : public Collider2D {
    COMPONENT(BoxCollider2D, Collider2D)
public:
    Vec2 Size() const { return m_size; }
    void SetSize(Vec2 size);
    Bounds GetBounds() const override;

protected:
    void AddShapes() override;

private:
    std::array<Vec2, 4> Corners() const;

    Vec2 m_size{1, 1};
};

// A line that can be met from both sides.
class EdgeCollider2D : public Collider2D {
    COMPONENT(EdgeCollider2D, Collider2D)
public:
    const std::vector<Vec2>& Points() const { return m_points; }
    void SetPoints(std::vector<Vec2> points);
    Bounds GetBounds() const override;

protected:
    void AddShapes() override;

private:
    std::vector<Vec2> m_points{{-0.5f, 0}, {0.5f, 0}};
};

// An area within one or more closed outlines, each without holes and crossings.
class PolygonCollider2D : public Collider2D {
    COMPONENT(PolygonCollider2D, Collider2D)
public:
    struct Path {
        RECORD(Path)
        std::vector<Vec2> points;
    };

    const std::vector<Path>& Paths() const { return m_paths; }
    void SetPaths(std::vector<Path> paths);
    Bounds GetBounds() const override;

protected:
    void AddShapes() override;

private:
    std::vector<Path> m_paths;
};

// Makes the colliders of its object solid only for what comes against the top of them.
class PlatformEffector2D : public Component {
    COMPONENT(PlatformEffector2D, Component)
public:
    bool oneWay = true;
    // Degrees around the object's up within which a contact is against the top.
    float surfaceArc = 180;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace engine
