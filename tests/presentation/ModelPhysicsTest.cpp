// What moves on a vehicle while it rides.
#include "presentation/models/ModelPhysics.h"
#include "engine/content/Content.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "player/Actor.h"
#include "presentation/models/ModelRenderer.h"
#include "tests/TestGame.h"

using namespace vantrel;

namespace {

// A model at (0, 1) over flat ground at 0, with its contact nodes looking down.
class ModelPhysicsTest : public TestGame {
protected:
    ModelPhysicsTest() : model(Object::Create("model", nullptr, false)), ground(Object::Create("ground"))
    {
        ground.SetLayer(Layers::Number("Ground"));
        ground.AddComponent<BoxCollider2D>().SetSize({1000, 2});
        ground.GetTransform().SetPosition({0, -1});
        model.GetTransform().SetPosition({0, 1});
        auto& mesh = model.AddComponent<ModelMesh>();
        for (const char* name :
             {"front_contact", "front_suspension", "front_ski", "rear_contact", "rear_swingarm", "front_wheel"}) {
            Transform& node = Object::Create(name, &model).GetTransform();
            mesh.nodes.push_back({name, &node});
            if (std::string_view(name).ends_with("contact"))
                node.SetRotation(Quat::LookRotation({0, -1, 0}, Vec3::Right));
        }
    }
    template <class T>
    T& Add()
    {
        T& made = model.AddComponent<T>();
        made.groundRaycastLayerMask = Layers::Mask("Ground");
        return made;
    }
    void Start()
    {
        model.SetActive(true);
        for (auto* receiver : model.GetComponents<ModelPhysics>())
            receiver->OnModelEvent({"engine_start"});
    }
    Transform& Node(const char* name) { return *model.GetComponent<ModelMesh>()->FindNode(name, true); }
    // Two frames make a fixed step.
    static void RunSteps(int count) { RunFrames(count * 2); }

    Object& model;
    Object& ground;
};

} // namespace

TEST_F(ModelPhysicsTest, ASuspensionGivesWayAtOnceAndComesBackSoftly)
{
    auto& suspension = Add<ModelPhysics_Suspension>();
    Node("front_contact").SetPosition({0, -1, 0});
    model.SetActive(true);
    RunSteps(3);
    EXPECT_EQ(Node("front_suspension").Position(), Vec3());
    suspension.OnModelEvent({"engine_start"});
    model.GetTransform().SetPosition({0, 5});
    RunSteps(30);
    EXPECT_FALSE(suspension.IsOnGround());
    EXPECT_NEAR(Node("front_suspension").Position().z, -0.15f, 0.001f);
    model.GetTransform().SetPosition({0, 1.05f});
    RunSteps(1);
    EXPECT_TRUE(suspension.IsOnGround());
    EXPECT_NEAR(Node("front_suspension").Position().z, -0.05f, 0.001f);
    model.GetTransform().SetPosition({0, 5});
    RunSteps(1);
    EXPECT_NEAR(Node("front_suspension").Position().z, -0.05f - 0.1f / 3, 0.001f);
}

TEST_F(ModelPhysicsTest, ASkiLiesOnTheSlope)
{
    Add<ModelPhysics_Ski>().suspensionRange = {-2, 2};
    ground.GetTransform().SetRotation(Quat::Euler(0, 0, 20));
    Start();
    RunSteps(5);
    EXPECT_NEAR(Angle(Node("front_ski").Rotation() * Vec3::Forward, Vec3::Forward), 20 * 0.87f, 0.5f);
}

TEST_F(ModelPhysicsTest, ASwingarmReachesForTheGround)
{
    Add<ModelPhysics_Swingarm>();
    Node("rear_contact").SetPosition({-1, 0, 0});
    model.GetTransform().SetPosition({0, 9});
    Start();
    RunSteps(40);
    EXPECT_NEAR(Angle(Node("rear_swingarm").Rotation() * Vec3::Right, Vec3::Right), 14.04f, 0.05f);
}

TEST_F(ModelPhysicsTest, AWheelRollsWithTheGround)
{
    auto& wheel = Add<ModelPhysics_Wheel>();
    wheel.rotationAxis = {0, 0, -1};
    model.GetTransform().SetPosition({0, 0.5f});
    Start();
    auto ride = [&](float height) {
        Quat before = Node("front_wheel").Rotation();
        for (int i = 0; i < 2; i++) {
            model.GetTransform().SetPosition(model.GetTransform().Position() + Vec3(5.0f / 60, 0));
            model.GetTransform().SetPosition({model.GetTransform().Position().x, height});
            RunFrames(1);
        }
        return Angle(before * Vec3::Right, Node("front_wheel").Rotation() * Vec3::Right);
    };
    for (int i = 0; i < 5; i++)
        ride(0.5f);
    EXPECT_NEAR(ride(0.5f), 10.0f / 30 * RadToDeg, 0.5f);
    for (int i = 0; i < 5; i++)
        ride(5);
    EXPECT_EQ(ride(5), 0);
}

TEST_F(ModelPhysicsTest, ThePloughRidesOnAllItsWheels)
{
    auto& plough = *Instantiate(Content::Load<Object>("player/vehicles/Plough"), Vec3{0, 1})->GetComponent<Actor>();
    RunSteps(60);
    ASSERT_TRUE(plough.OnGround());
    for (auto* wheel : plough.GetObject().GetComponentsInChildren<ModelPhysics_Wheel>())
        EXPECT_TRUE(wheel->IsOnGround()) << wheel->node;
}
