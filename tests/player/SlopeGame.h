// A world of lines and bodies made in code, for tests of those who move on them.
#pragma once

#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "player/Actor.h"

#include "tests/TestGame.h"

class SlopeGame : public TestGame {
protected:
    using Vec2 = engine::Vec2;

    SlopeGame()
    {
        smooth = &engine::Content::MakeAsset<engine::PhysicsMaterial2D>();
        smooth->friction = 0;
        engine::Object::Create("Pool").AddComponent<vantrel::Pool>();
        auto& physics = engine::Object::Create("Physics").AddComponent<vantrel::PhysicsManager>();
        physics.groundLayerMask = Ground();
        physics.ceilingLayerMask = engine::Layers::Mask("Ceiling");
        physics.SetLateralDragMultiplier(1);
        engine::Physics2D::SetGravity({0, -50});
    }

    static engine::LayerMask Ground() { return engine::Layers::Mask("Ground"); }

    engine::EdgeCollider2D& Line(std::vector<Vec2> points, const char* layer = "Ground", float z = 0)
    {
        engine::Object& object = engine::Object::Create("line", nullptr, false);
        object.GetTransform().SetPosition({0, 0, z});
        object.SetLayer(engine::Layers::Number(layer));
        auto& edge = object.AddComponent<engine::EdgeCollider2D>();
        edge.material = smooth;
        edge.SetPoints(std::move(points));
        object.SetActive(true);
        return edge;
    }
    // Not yet in the world: it can serve as a template.
    template <class Kind>
    Kind& Body(const char* name, float radius = 1)
    {
        engine::Object& object = engine::Object::Create(name, nullptr, false);
        object.SetLayer(engine::Layers::Number("Player"));
        auto& circle = object.AddComponent<engine::CircleCollider2D>();
        circle.material = smooth;
        circle.SetRadius(radius);
        object.AddComponent<engine::Body2D>();
        Kind& actor = object.AddComponent<Kind>();
        actor.basePhysics.groundRaycastLayerMask = Ground();
        return actor;
    }
    template <class Kind>
    static Kind& Place(Kind& actor, Vec2 position)
    {
        actor.GetTransform().SetPosition(engine::Vec3(position));
        actor.GetObject().SetActive(true);
        return actor;
    }
    // As physics would tell it.
    static void Touch(vantrel::Actor& actor, engine::Collider2D& other, Vec2 normal)
    {
        engine::ContactPoint2D point{{}, normal, {}};
        engine::Contact2D contact{actor.GetCollider(), &other, true, {&point, 1}};
        static_cast<engine::ContactReceiver&>(actor).OnContactBegin(contact);
    }
    static void RunSteps(int count) { RunFrames(count, engine::Time::FixedStep); }

    engine::Ref<engine::PhysicsMaterial2D> smooth;
};
