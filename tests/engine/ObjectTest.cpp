#include "Probe.h"
#include "tests/TestGame.h"

class ObjectTest : public TestGame {
protected:
    ObjectTest() { Probe::TakeLog(); }

    static Probe& MakeProbe(std::string_view name, Object* parent = nullptr, bool active = true)
    {
        return Object::Create(name, parent, active).AddComponent<Probe>();
    }
};

TEST_F(ObjectTest, HooksComeInOrderAndOnlyOnce)
{
    Object& root = Object::Create("root", nullptr, false);
    Probe& a = MakeProbe("a", &root);
    Probe& b = MakeProbe("b", &a.GetObject());
    b.SetEnabled(false);
    EXPECT_EQ(Probe::TakeLog(), "");

    root.SetActive(true);
    EXPECT_EQ(Probe::TakeLog(), "a.created b.created a.enabled");
    RunFrames(2);
    EXPECT_EQ(Probe::TakeLog(), "a.started a.frame a.late a.step a.frame a.late");
    b.SetEnabled(true);
    RunFrames(1);
    EXPECT_EQ(Probe::TakeLog(), "b.enabled b.started a.frame b.frame a.late b.late");
    root.SetActive(false);
    root.SetActive(true);
    EXPECT_EQ(Probe::TakeLog(), "a.disabled b.disabled a.enabled b.enabled");
    Destroy(&root);
    EXPECT_EQ(Probe::TakeLog(), "");
    Ref<Probe> kept(&b);
    RunFrames(1);
    EXPECT_EQ(Probe::TakeLog(),
              "a.step b.step a.frame b.frame a.late b.late a.disabled b.disabled a.destroyed b.destroyed");
    EXPECT_EQ(kept.Get(), nullptr);
    EXPECT_TRUE(kept.WasSet());
}

TEST_F(ObjectTest, HooksMayChangeTheTreeThatTheyRunIn)
{
    Object& root = Object::Create("root", nullptr, false);
    Probe& a = MakeProbe("a", &root);
    Ref<Probe> b(&MakeProbe("b", &root));
    Probe& c = MakeProbe("c", &root);
    a.onHook = [&](std::string_view hook) {
        if (hook == "enabled") {
            DestroyNow(&b->GetObject());
            c.GetObject().SetActive(false);
            a.GetObject().SetActive(false);
        }
    };
    root.SetActive(true);
    EXPECT_EQ(Probe::TakeLog(), "a.created b.created c.created a.enabled b.destroyed a.disabled");
    EXPECT_EQ(b.Get(), nullptr);

    // An exception stays with its hook.
    c.onHook = [](std::string_view hook) {
        if (hook == "frame")
            throw std::runtime_error("the frame broke");
    };
    Probe& d = MakeProbe("d");
    c.GetObject().SetActive(true);
    Probe::TakeLog();
    RunFrames(1);
    EXPECT_EQ(Probe::TakeLog(), "d.started c.started d.frame c.frame d.late c.late");
    EXPECT_NE(TakeErrors().find("/root/c Probe: the frame broke"), std::string::npos);
    // The same complaint isn't made in each of the thousands of frames to come.
    RunFrames(8);
    EXPECT_EQ(TakeErrors(), "");
    RunFrames(1);
    EXPECT_NE(TakeErrors().find("/root/c Probe, for the 10th time: the frame broke"), std::string::npos);
    RunFrames(1);

    // A component that comes during a phase waits for the next one.
    d.onHook = [&](std::string_view hook) {
        if (hook == "frame")
            MakeProbe("late");
    };
    DestroyNow(&c.GetObject());
    Probe::TakeLog();
    RunFrames(1);
    EXPECT_EQ(Probe::TakeLog(), "d.step d.frame late.created late.enabled late.started d.late late.late");
}

TEST_F(ObjectTest, CopiesPointIntoThemselves)
{
    Object& original = Object::Create("original", nullptr, false);
    Object& outside = Object::Create("outside");
    Probe& top = original.AddComponent<Probe>();
    Probe& below = MakeProbe("below", &original);
    top.friendProbe = &below;
    top.target = &outside;
    top.pivot = &below.GetTransform();
    top.parts = {{2, &below.GetObject()}};
    top.speed = 7;
    below.friendProbe = &top;

    Probe* copy = Instantiate(&top, Vec3{1, 2, 3});
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(copy->Name(), "original");
    EXPECT_EQ(copy->speed, 7);
    EXPECT_EQ(copy->GetTransform().Position(), (Vec3{1, 2, 3}));
    Probe* copyBelow = copy->GetObject().Children()[0]->GetComponent<Probe>();
    EXPECT_EQ(copy->friendProbe, copyBelow);
    EXPECT_EQ(copyBelow->friendProbe, copy);
    EXPECT_EQ(copy->target, &outside);
    EXPECT_EQ(copy->pivot, &copyBelow->GetTransform());
    EXPECT_EQ(copy->parts[0].prefab, &copyBelow->GetObject());
}

TEST_F(ObjectTest, AnObjectDestroyedByItsOwnHookStaysReadableForTheFrame)
{
    Probe& original = MakeProbe("original", nullptr, false);
    struct Suicide {
        static void OnAnyHook(Probe& probe) { DestroyNow(&probe.GetObject()); }
    };
    Probe& parent = MakeProbe("parent", nullptr, false);
    Probe& child = MakeProbe("child", &parent.GetObject());
    child.onHook = [&](std::string_view) { DestroyNow(&child.GetObject()); };
    parent.GetObject().SetActive(true);
    EXPECT_EQ(child.Name(), "child");
    EXPECT_TRUE(parent.GetObject().Children().empty());
    EXPECT_EQ(Ref<Probe>(&child).Get(), nullptr);
    EXPECT_FALSE(original.IsActiveAndEnabled());
}

TEST_F(ObjectTest, ComponentsAreFoundByClassAndInterface)
{
    Object& root = Object::Create("root");
    root.AddComponent<Quiet>();
    Probe& below = MakeProbe("below", &root);
    below.count = 5;
    EXPECT_EQ(root.GetComponent<Greeter>(), nullptr);
    EXPECT_EQ(root.GetComponentInChildren<Greeter>()->Greet(), 5);
    EXPECT_EQ(below.GetComponentInParents<Quiet>(), root.GetComponent<Quiet>());
    Ref<Greeter> greeter(&below);
    EXPECT_EQ(greeter->Greet(), 5);
    EXPECT_EQ(Object::FindComponent<Probe>(), &below);
    below.GetObject().SetActive(false);
    EXPECT_EQ(root.GetComponentInChildren<Greeter>(), nullptr);
    EXPECT_EQ(root.GetComponentInChildren<Greeter>(true), &below);
    EXPECT_EQ(Object::Find("below"), nullptr);
    DestroyNow(&root);
    EXPECT_EQ(greeter.Get(), nullptr);
    EXPECT_THROW(greeter->Greet(), std::logic_error);
}

TEST_F(ObjectTest, EventsCallASnapshotInOrder)
{
    Event<int> event;
    Probe& a = MakeProbe("a");
    Probe& b = MakeProbe("b");
    Probe& c = MakeProbe("c");
    a.Listen(event, &Probe::Hear);
    b.ListenForLife(event, &Probe::Hear);
    b.Listen(event, &Probe::Hear);
    c.Listen(event, &Probe::Hear);
    Probe::TakeLog();
    event.Raise(1);
    EXPECT_EQ(Probe::TakeLog(), "a.hear1 b.hear1 c.hear1");

    // When a hears 2 it takes c off the list, puts d on it and raises 3 from inside: c hears nothing more, d only the
    // 3.
    Probe& d = MakeProbe("d");
    a.onHook = [&](std::string_view hook) {
        if (hook == "hear2") {
            c.Unlisten(event, &Probe::Hear);
            d.Listen(event, &Probe::Hear);
            event.Raise(3);
        }
    };
    Probe::TakeLog();
    event.Raise(2);
    EXPECT_EQ(Probe::TakeLog(), "a.hear2 a.hear3 b.hear3 d.hear3 b.hear2");

    a.SetEnabled(false);
    a.SetEnabled(true);
    b.SetEnabled(false);
    DestroyNow(&d.GetObject());
    Probe::TakeLog();
    event.Raise(4);
    EXPECT_EQ(Probe::TakeLog(), "b.hear4");
    EXPECT_TRUE(event.HasListeners());
    DestroyNow(&b.GetObject());
    EXPECT_FALSE(event.HasListeners());
}

TEST_F(ObjectTest, DelayedCallsRunInGameTime)
{
    Probe& a = MakeProbe("a");
    RunFrames(1);
    Probe::TakeLog();
    auto calls = [] {
        std::string log = Probe::TakeLog();
        int count = 0;
        for (size_t at = 0; (at = log.find("call", at)) != log.npos; at++)
            count++;
        return count;
    };
    // 0 s is the next frame, even while time stands still.
    Time::SetScale(0);
    a.Invoke(&Probe::Call, 0);
    EXPECT_EQ(calls(), 0);
    RunFrames(1);
    EXPECT_EQ(calls(), 1);
    a.Invoke(&Probe::Call, 0.1f);
    RunFrames(20);
    EXPECT_EQ(calls(), 0);
    Time::SetScale(1);
    a.GetObject().SetActive(false);
    RunFrames(7);
    EXPECT_EQ(calls(), 1);
    a.Invoke(&Probe::Call, 0.1f, 0.1f);
    RunFrames(19);
    EXPECT_EQ(calls(), 3);
    a.CancelInvoke(&Probe::Call);
    RunFrames(20);
    EXPECT_EQ(calls(), 0);
}

TEST_F(ObjectTest, TransformsFollowTheirParents)
{
    Object& parent = Object::Create("parent");
    Object& child = Object::Create("child", &parent);
    Transform& p = parent.GetTransform();
    Transform& c = child.GetTransform();
    p.SetWorldPose({10, 0, 0}, Quat::Euler(0, 0, 90));
    p.SetScale({2, 2, 2});
    c.SetPosition({1, 0, 0});
    auto near = [](Vec3 a, Vec3 b) { return Distance(a, b) < 1e-4f; };
    EXPECT_TRUE(near(c.WorldPosition(), {10, 2, 0}));
    c.SetParent(nullptr);
    EXPECT_TRUE(near(c.Position(), {10, 2, 0}) && near(c.Scale(), {2, 2, 2}) && near(c.EulerAngles(), {0, 0, 90}));
    c.SetParent(&p);
    EXPECT_TRUE(near(c.Position(), {1, 0, 0}) && near(c.Scale(), {1, 1, 1}));
    p.Move({0, 5, 0});
    EXPECT_TRUE(near(c.WorldPosition(), {10, 7, 0}));
    p.SetScale({-1, 1, 1});
    EXPECT_TRUE(near(c.WorldScale(), {-1, 1, 1}));
    parent.SetParent(&child);
    EXPECT_NE(TakeErrors(), "");
}
