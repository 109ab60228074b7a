#include "core/SimpleStateMachine.h"
#include "core/TimeScaleManager.h"
#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "tests/TestGame.h"

using namespace vantrel;

namespace {

enum class Phase { Ready, Riding, Over };

class Referee : public Component {
    COMPONENT(Referee, Component)
public:
    std::string log;

    void Whistle() { log += "whistle "; }
    void Wave() { log += "wave "; }
    void Stumble() { throw std::runtime_error("stumbled"); }
};
FIELDS(Referee)

using TimingTest = TestGame;

} // namespace

TEST_F(TimingTest, TheSlowestRequestWins)
{
    // Without a manager, as at the end of a game, nothing happens.
    TimeScaleManager::SetTimeScale("early", 0.1f);
    EXPECT_EQ(Time::Scale(), 1);
    Ref<Object> manager = &Object::Create("TimeScaleManager");
    manager->AddComponent<TimeScaleManager>();

    struct {
        const char* id;
        float asked;
        float scale;
    } steps[] = {{"game_dead", 0.2f, 0.2f}, {"game_pause", 0, 0}, {"game_dead", 0.5f, 0},
                 {"game_pause", 1, 0.5f},   {"game_dead", 2, 1},  {"game_dead", -1, 0}};
    for (auto& step : steps) {
        TimeScaleManager::SetTimeScale(step.id, step.asked);
        EXPECT_EQ(Time::Scale(), step.scale) << step.id << " " << step.asked;
    }
    TimeScaleManager::Reset();
    EXPECT_EQ(Time::Scale(), 1);
    TimeScaleManager::SetTimeScale("game_photo", 1);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(TimingTest, ANewManagerTakesThePlaceOfTheOldOne)
{
    Object& old = Object::Create("old");
    old.AddComponent<TimeScaleManager>();
    auto& fresh = Object::Create("fresh").AddComponent<TimeScaleManager>();
    EXPECT_EQ(TimeScaleManager::Instance(), &fresh);
    DestroyNow(&old);
    EXPECT_EQ(TimeScaleManager::Instance(), &fresh);
    DestroyNow(&fresh);
    EXPECT_EQ(TimeScaleManager::Instance(), nullptr);
}

TEST_F(TimingTest, CallbacksGoOnWhileTheGameStandsStill)
{
    Time::SetScale(0);
    auto& referee = Object::Create("referee").AddComponent<Referee>();
    auto& fallen = Object::Create("fallen").AddComponent<Referee>();
    Delegate<void()> whistle(&referee, &Referee::Whistle), wave(&referee, &Referee::Wave);

    UnscaledTimeInvoker::Invoke({&fallen, &Referee::Stumble}, 0);
    UnscaledTimeInvoker::Invoke({&fallen, &Referee::Wave}, 0.4f);
    UnscaledTimeInvoker::Invoke(whistle, 0);
    UnscaledTimeInvoker::Invoke(wave, 0.5f);
    EXPECT_EQ(referee.log, "");
    RunFrames();
    EXPECT_EQ(referee.log, "whistle ");
    EXPECT_NE(TakeErrors().find("stumbled"), std::string::npos);
    DestroyNow(&fallen.GetObject());
    RunFrames(28);
    EXPECT_EQ(referee.log, "whistle ");
    RunFrames(2);
    EXPECT_EQ(referee.log, "whistle wave ");

    // Cancel takes back only the first call that waits for its function. The last Invoke takes back all that wait for
    // its context.
    referee.log.clear();
    UnscaledTimeInvoker::Invoke(whistle, 0.1f);
    UnscaledTimeInvoker::Invoke(whistle, 0.2f);
    UnscaledTimeInvoker::Cancel(whistle);
    UnscaledTimeInvoker::Invoke(wave, 0.1f, &referee);
    UnscaledTimeInvoker::Invoke(wave, 0.1f, &referee);
    UnscaledTimeInvoker::Invoke(wave, 0.3f, &referee, true);
    RunFrames(30);
    EXPECT_EQ(referee.log, "whistle wave ");
}

TEST_F(TimingTest, ObjectsComeBackAfterAWhile)
{
    auto delayed = [](const Type& type, std::vector<Ref<Object>>& (*objects)(Component&)) {
        Object& target = Object::Create("target");
        Object& switching = Object::Create("switch", nullptr, false);
        Component& component = switching.AddComponent(type);
        objects(component).push_back(&target);
        switching.SetActive(true);
        EXPECT_FALSE(target.IsActive());
        return &target;
    };
    Object* inGameTime = delayed(DelayedEnable::StaticType(), [](Component& c) -> std::vector<Ref<Object>>& {
        return static_cast<DelayedEnable&>(c).objects;
    });
    Object* inRealTime = delayed(DelayedEnableRealTime::StaticType(), [](Component& c) -> std::vector<Ref<Object>>& {
        return static_cast<DelayedEnableRealTime&>(c).objects;
    });
    Time::SetScale(0.5f);
    RunFrames(62);
    EXPECT_FALSE(inGameTime->IsActive());
    EXPECT_TRUE(inRealTime->IsActive());
    RunFrames(62);
    EXPECT_TRUE(inGameTime->IsActive());
}

TEST_F(TimingTest, AStateMachineTellsOfItsStates)
{
    SimpleStateMachine<Phase> phases;
    std::string log;
    bool skips = false;
    phases.StateEntered.Add({[&](Phase phase) {
        log += Concat("+", int(phase), " ");
        if (skips && phase == Phase::Riding)
            phases.SetState(Phase::Over);
    }});
    phases.StateExited.Add({[&](Phase from, Phase to) { log += Concat("-", int(from), ">", int(to), " "); }});
    phases.StateUpdated.Add(
        {[&](Phase, float real, float game) { log += real > 0.09f && game < 0.06f ? "slow " : "? "; }});

    phases.UpdateState();
    phases.SetState(Phase::Ready);
    phases.SetState(Phase::Ready);
    EXPECT_EQ(log, "+0 ");
    phases.SetState(Phase::Ready, true);
    EXPECT_EQ(std::exchange(log, ""), "+0 -0>0 +0 ");

    Time::SetScale(0.5f);
    for (int i = 0; i < 6; i++) {
        RunFrames();
        if (i == 5)
            log.clear();
        phases.UpdateState();
    }
    EXPECT_EQ(std::exchange(log, ""), "slow ");

    skips = true;
    phases.SetState(Phase::Riding);
    EXPECT_EQ(log, "-0>1 +1 -1>2 +2 ");
    EXPECT_EQ(phases.State(), Phase::Over);
    EXPECT_EQ(phases.StateGameTime(), 0);
}
