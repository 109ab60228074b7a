#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/figures/Ribbon.h"
#include "engine/figures/Skin.h"
#include "engine/picture/DrawList.h"
#include "tests/TestGame.h"
#include "tests/engine/Probe.h"

namespace {

AnimationClip& MakeClip(float length, Wrap wrap, std::initializer_list<const char*> tracks)
{
    auto& clip = Content::MakeAsset<AnimationClip>();
    clip.length = length;
    clip.wrap = wrap;
    for (const char* track : tracks)
        EXPECT_TRUE(AnimationTrack::FromText(track, clip.tracks.emplace_back())) << track;
    return clip;
}

class Listener : public Component, public AnimationEventReceiver {
    COMPONENT(Listener, Component)
public:
    std::string heard;
    std::function<void()> reaction;

    void HandleEvent(const std::string& name) override
    {
        heard += name + " ";
        if (reaction)
            reaction();
    }
};

FIELDS(Listener)

class FiguresTest : public TestGame {
protected:
    // A body with a head.
    Object& MakeFigure()
    {
        Object& figure = Object::Create("figure");
        Object& head = Object::Create("Head", &figure);
        head.GetTransform().SetPosition({1, 1, 0});
        return figure;
    }
    static float HeadX(Object& figure) { return figure.GetTransform().Find("Head")->Position().x; }

    static AnimatorState State(const char* name, std::initializer_list<AnimationClip*> clips)
    {
        AnimatorState state;
        state.name = name;
        for (AnimationClip* clip : clips)
            state.clips.push_back(clip);
        return state;
    }
    static AnimatorTransition Way(const char* from, const char* to, const char* when, float blend = 0)
    {
        AnimatorTransition way{from, to, {}, false, blend};
        EXPECT_TRUE(AnimatorCondition::FromText(when, way.when));
        return way;
    }
};

TEST_F(FiguresTest, CurvesFlowThroughTheirKeysAndNeverPastThem)
{
    auto& clip = MakeClip(4, Wrap::Loop, {". position 0 5 0 @1 1 5 0 @2 4 5 0", ". rotation 0 0 0 @4 0 0 360"});
    auto x = [&](float time) { return clip.ValueAt(clip.tracks[0], time).x; };
    EXPECT_FLOAT_EQ(x(1), 1);
    EXPECT_FLOAT_EQ(x(2), 4);
    // A loop goes back to its first key in the time that is left.
    EXPECT_FLOAT_EQ(x(3), 2);
    EXPECT_NEAR(x(4), 0, 1e-5);
    auto speed = [&](float time) { return (x(time + 0.001f) - x(time - 0.001f)) / 0.002f; };
    EXPECT_GT(speed(1), 1);
    EXPECT_NEAR(speed(2), 0, 0.02);
    for (float time = 0; time <= 4; time += 0.01f) {
        EXPECT_GE(x(time), -1e-5f);
        EXPECT_LE(x(time), 4 + 1e-5f);
        EXPECT_FLOAT_EQ(clip.ValueAt(clip.tracks[0], time).y, 5);
        // A whole turn goes on evenly from one round into the next.
        EXPECT_NEAR(clip.ValueAt(clip.tracks[1], time).z, time * 90, 0.01f);
    }
    clip.wrap = Wrap::Once;
    EXPECT_FLOAT_EQ(x(3), 4);
    clip.ease = Ease::Linear;
    EXPECT_FLOAT_EQ(x(0.25f), 0.25f);
}

TEST_F(FiguresTest, EventsAreToldOnceEachRound)
{
    Object& figure = MakeFigure();
    auto& listener = figure.AddComponent<Listener>();
    auto& clip = MakeClip(1, Wrap::Loop, {});
    clip.events = {{0, "step"}, {0.5f, "swish"}, {1, "end"}};
    auto hear = [&](float from, float to) {
        listener.heard.clear();
        // In frames of 0.09 s, into which the events don't fit evenly.
        for (float time = from; time < to - 1e-4f; time += 0.09f)
            clip.TellEvents(figure, time, std::min(time + 0.09f, to));
        return listener.heard;
    };
    EXPECT_EQ(hear(0, 1.95f), "step swish step end swish ");
    clip.wrap = Wrap::Once;
    EXPECT_EQ(hear(0, 3), "step swish end ");
    clip.wrap = Wrap::BackAndForth;
    EXPECT_EQ(hear(0, 1.95f), "step swish end swish ");
}

TEST_F(FiguresTest, AnAnimatorFollowsItsParameters)
{
    Object& figure = MakeFigure();
    auto& states = Content::MakeAsset<AnimatorStates>();
    auto& still = MakeClip(1, Wrap::Once, {});
    auto& run = MakeClip(1, Wrap::Once, {"Head position 2 1 0"});
    auto& race = MakeClip(2, Wrap::Once, {"Head position 6 1 0"});
    auto& hop = MakeClip(0.5f, Wrap::Once, {"Head position -3 1 0"});
    states.states = {State("Run", {&run, &race}), State("Hop", {&hop}), State("Lean", {&run, &still})};
    states.states[0].blendParameter = "speed";
    states.states[2].blendParameter = "lean";
    states.parameters = {{"lean", 1}};
    states.transitions = {Way("", "Hop", "hop & speed < 0.9", 0.2f), Way("Hop", "Run", "")};
    states.transitions[1].afterEnd = true;
    states.overlays = {{"Lean", {}, 0}};
    auto& animator = figure.AddComponent<Animator>();
    // An animator looks at its states when it is enabled, and this one was created without any.
    animator.states = &states;
    animator.SetEnabled(false);
    animator.SetEnabled(true);
    RunFrames();
    EXPECT_EQ(animator.CurrentState(), "Run");
    EXPECT_FLOAT_EQ(HeadX(figure), 2);
    animator.SetFloat("speed", 0.5f);
    animator.SetBool("nobody_asks_for_this", true);
    RunFrames();
    EXPECT_FLOAT_EQ(HeadX(figure), 4);
    // An overlay at half its strength adds half of its clip's way from rest.
    animator.SetFloat("lean", 0.5f);
    RunFrames();
    EXPECT_FLOAT_EQ(HeadX(figure), 4.5f);
    animator.SetFloat("lean", 1);

    animator.SetTrigger("hop");
    RunFrames(6);
    EXPECT_EQ(animator.CurrentState(), "Hop");
    EXPECT_LT(HeadX(figure), 3.9f);
    EXPECT_GT(HeadX(figure), -2.9f);
    RunFrames(10);
    EXPECT_FLOAT_EQ(HeadX(figure), -3);
    // The trigger is used up: the figure doesn't hop again by itself.
    RunFrames(20);
    EXPECT_EQ(animator.CurrentState(), "Run");
    RunFrames(20);
    EXPECT_EQ(animator.CurrentState(), "Run");

    animator.SetTrigger("hop");
    animator.SetEnabled(false);
    animator.SetEnabled(true);
    EXPECT_FLOAT_EQ(HeadX(figure), 1);
    EXPECT_EQ(animator.GetFloat("speed"), 0);
    EXPECT_EQ(animator.GetFloat("lean"), 1);
    RunFrames(2);
    EXPECT_EQ(animator.CurrentState(), "Run");
}

TEST_F(FiguresTest, AClipPlayerMovesNodesAndFields)
{
    Object& figure = MakeFigure();
    auto& probe = figure.AddComponent<Probe>();
    auto& listener = figure.AddComponent<Listener>();
    auto& clip = MakeClip(1, Wrap::Once, {"Head position 0 1 0 @1 2 1 0", ". Probe.speed 10 @1 20", "Tail scale 2"});
    // A line with a mistake stops nothing else.
    EXPECT_FALSE(AnimationTrack::FromText("Head rotation @0.5 0 0 90", clip.tracks.emplace_back()));
    clip.ease = Ease::Linear;
    clip.events = {{0.5f, "half"}};
    auto& player = figure.AddComponent<ClipPlayer>();
    player.clips = {&clip};
    player.Play();
    player.SetNormalisedTime(0.25f);
    player.Sample();
    EXPECT_NE(TakeErrors().find("Tail scale"), std::string::npos);
    EXPECT_FLOAT_EQ(HeadX(figure), 0.5f);
    EXPECT_FLOAT_EQ(probe.speed, 12.5f);
    // A listener may end the clip that raises the event.
    listener.reaction = [&] { player.Stop(); };
    RunFrames(60);
    EXPECT_EQ(listener.heard, "half ");
    EXPECT_NEAR(player.NormalisedTime(), 0.5f, 0.03f);
    listener.reaction = nullptr;
    player.speed = -2;
    player.Play();
    EXPECT_FLOAT_EQ(player.NormalisedTime(), 1);
    RunFrames(40);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_FLOAT_EQ(HeadX(figure), 0);
}

TEST_F(FiguresTest, ASkinBendsWithItsBones)
{
    // An arm along x with its elbow at 2.
    Object& arm = Object::Create("arm");
    Object& lower = Object::Create("lower", &arm);
    lower.GetTransform().SetPosition({2, 0, 0});
    auto& mesh = Content::MakeAsset<Mesh>();
    mesh.positions = {{0, 0, 0}, {2, 0.5f, 0}, {4, 0, 0}};
    mesh.normals.assign(3, Vec3::Up);
    mesh.triangles = {0, 1, 2};
    auto& skin = Object::Create("skin", &arm).AddComponent<Skin>();
    skin.mesh = &mesh;
    skin.bones = {&arm.GetTransform(), &lower.GetTransform()};
    RunFrames();
    std::vector<Vertex> vertices;
    lower.GetTransform().SetRotation(Quat::Euler(0, 0, 90));
    skin.Bend(vertices);
    ASSERT_EQ(vertices.size(), 3u);
    EXPECT_LT(Distance(vertices[0].position, {0, 0, 0}), 0.01f);
    // The elbow hangs on both bones by half.
    EXPECT_LT(Distance(vertices[1].position, {1.75f, 0.25f, 0}), 0.01f);
    EXPECT_LT(Distance(vertices[2].position, {2, 2, 0}), 0.01f);
    EXPECT_LT(Distance(vertices[2].normal, {-1, 0, 0}), 0.01f);
    EXPECT_GE(skin.GetBounds().max.y, 2);
    // What a bone has held moves with the whole once the bone is gone.
    DestroyNow(&lower);
    skin.Bend(vertices);
    EXPECT_EQ(vertices.size(), 3u);
}

TEST_F(FiguresTest, TheHeroTellsWhatHeDoes)
{
    Object& hero = *Instantiate(Content::Load<Object>("figures/hero/Hero"));
    auto& animator = *hero.GetComponent<Animator>();
    auto find = [&](const char* path) { return hero.GetTransform().Find(path); };
    // Whatever he does, his boots stay on the board.
    auto state = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            RunFrames();
            for (auto [shin, foot] :
                 {std::pair{"Hips/ShinFront", "Board/FootFront"}, {"Hips/ShinBack", "Board/FootBack"}}) {
                Vec3 ankle = find(shin)->ToWorld({0, -0.48f, 0});
                EXPECT_LT(Distance(ankle, find(foot)->WorldPosition()), 0.12f) << animator.CurrentState();
            }
        }
        return animator.CurrentState();
    };
    EXPECT_EQ(state(5), "Ride");
    float standing = find("Hips")->Position().y;
    animator.SetFloat("speed", 1);
    state(20);
    EXPECT_LT(find("Hips")->Position().y, standing - 0.15f);
    animator.SetBool("on_ground", false);
    EXPECT_EQ(state(3), "Jump");
    EXPECT_EQ(state(30), "Air");
    animator.SetBool("is_rotating", true);
    EXPECT_EQ(state(10), "Flip");
    animator.SetBool("is_rotating", false);
    animator.SetBool("on_ground", true);
    EXPECT_EQ(state(5), "Land");
    EXPECT_EQ(state(60), "Ride");
    // From high up he comes down hard.
    animator.SetFloat("speed", 0.3f);
    animator.SetBool("on_ground", false);
    EXPECT_EQ(state(100), "Fall");
    animator.SetBool("on_ground", true);
    EXPECT_EQ(state(5), "LandHard");
    animator.SetBool("tumble", true);
    EXPECT_EQ(state(5), "Tumble");
}

TEST_F(FiguresTest, AScarfStreamsBehindAndComesAlongWhenTheWorldShifts)
{
    Object& figure = MakeFigure();
    auto& scarf = figure.AddComponent<Ribbon>();
    for (int i = 0; i < 60; i++) {
        figure.GetTransform().SetPosition({float(i) * 0.5f, 0, 0});
        RunFrames();
    }
    Bounds before = scarf.GetBounds();
    EXPECT_LT(before.Center().x, 29);
    EXPECT_NEAR(before.max.x, 29.5f, 0.4f);
    EXPECT_LT(before.Size().Length(), scarf.length + 1);
    figure.GetTransform().Move({-1000, 30, 0});
    EXPECT_NEAR(scarf.GetBounds().Center().x, before.Center().x - 1000, 0.01f);
    RunFrames();
    EXPECT_LT(scarf.GetBounds().Size().Length(), scarf.length + 1);
}

TEST_F(FiguresTest, FiguresOfEverySizeKeepLegsAndScarf)
{
    Object& hero = *Instantiate(Content::Load<Object>("figures/hero/Hero"));
    Transform& place = hero.GetTransform();
    auto reach = [&](const char* path, Vec3 local) {
        return Distance(place.Find(path)->ToWorld(local), place.Find("Board/FootFront")->WorldPosition());
    };
    RunFrames(5);
    Vec3 ankle{0, -0.48f, 0};
    float before = reach("Hips/ShinFront", ankle);
    place.SetScale(0.0f);
    RunFrames(5);
    // As large as the hero is in the interface, where he bobs up and down.
    auto& scarf = hero.AddComponent<Ribbon>();
    scarf.wind = {-4, 0, 0};
    float highest = -1e9f;
    for (int i = 0; i < 120; i++) {
        place.SetScale(std::min(float(i) * 20, 400.0f));
        place.SetPosition({0, 40 * Sin(float(i) * 12)});
        RunFrames();
        if (i > 60)
            highest = std::max(highest, scarf.GetBounds().Center().y - place.Position().y);
    }
    EXPECT_LT(reach("Hips/ShinFront", ankle) / 400, before + 0.1f);
    // The scarf hangs in the wind, and never stands on end.
    EXPECT_LT(highest / 400, 0.3f);
}

} // namespace
