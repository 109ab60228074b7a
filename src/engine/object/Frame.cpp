#include "engine/object/Frame.h"

#include "engine/object/Calls.h"
#include "engine/object/Life.h"
#include "engine/object/Routines.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <algorithm>

namespace engine {

// The running components of one type.
struct RunList {
    const Type* type;
    std::vector<Component*> components;
    // Those that take part in this phase. What comes during a phase waits for the next one.
    size_t count = 0;
    size_t next = 0;
    Component* current = nullptr;
    bool hasGaps = false;
};

namespace {

constexpr uint8_t PhaseHooks = HookFixedStep | HookFrame | HookLateFrame;

struct Running {
    Running() = default;
    Running(Running&&) = default;
    Running& operator=(Running&&) = default;

    std::vector<std::unique_ptr<RunList>> byType;
    // In the order in which they run.
    std::vector<RunList*> inOrder;
    std::vector<RunList*> fresh;
    std::vector<Ref<Component>> unstarted;
    // What has gone wrong how often.
    std::map<std::string, int> faults;
};

PerGame<Running> s_running;

struct Joined {
    Stage stage;
    int order;
    void (*run)();
};

std::vector<Joined>& AllJoined()
{
    static std::vector<Joined> joined;
    return joined;
}

void RunStage(Stage stage)
{
    for (const Joined& joined : AllJoined()) {
        if (joined.stage != stage)
            continue;
        try {
            joined.run();
        } catch (...) {
            LogException("the frame", std::current_exception());
        }
    }
}

bool RunsBefore(const RunList* a, const RunList* b)
{
    if (a->type->FrameOrder() != b->type->FrameOrder())
        return a->type->FrameOrder() < b->type->FrameOrder();
    return std::string_view(a->type->Name()) < b->type->Name();
}

} // namespace

void Frame::Settle()
{
    Running& running = *s_running;
    for (RunList* list : running.fresh)
        running.inOrder.insert(std::upper_bound(running.inOrder.begin(), running.inOrder.end(), list, RunsBefore),
                               list);
    running.fresh.clear();
    for (RunList* list : running.inOrder) {
        if (list->hasGaps) {
            size_t kept = 0;
            for (Component* component : list->components)
                if (component) {
                    component->m_runIndex = uint32_t(kept);
                    list->components[kept++] = component;
                }
            list->components.resize(kept);
            list->hasGaps = false;
        }
        list->count = list->components.size();
    }
}

FrameJoin::FrameJoin(Stage stage, int order, void (*run)())
{
    auto& joined = AllJoined();
    auto after = std::find_if(joined.begin(), joined.end(), [&](const Joined& one) { return one.order > order; });
    joined.insert(after, {stage, order, run});
}

void Frame::Add(Component& component)
{
    const Type& type = component.GetType();
    if (type.Overrides(HookStarted) && !component.m_wasStarted)
        s_running->unstarted.push_back(&component);
    if (!type.Overrides(PhaseHooks))
        return;
    Running& running = *s_running;
    if (running.byType.size() <= type.Index())
        running.byType.resize(type.Index() + 1);
    std::unique_ptr<RunList>& list = running.byType[type.Index()];
    if (!list) {
        list = std::make_unique<RunList>(RunList{&type, {}});
        running.fresh.push_back(list.get());
    }
    component.m_runIndex = uint32_t(list->components.size());
    list->components.push_back(&component);
}

void Frame::Remove(Component& component)
{
    if (!component.GetType().Overrides(PhaseHooks))
        return;
    RunList& list = *s_running->byType[component.GetType().Index()];
    list.components[component.m_runIndex] = nullptr;
    list.hasGaps = true;
}

void Frame::StartPending()
{
    auto& unstarted = s_running->unstarted;
    for (size_t i = 0; i < unstarted.size(); i++) {
        Component* component = unstarted[i];
        if (!component || !component->m_isRunning || component->m_wasStarted)
            continue;
        component->m_wasStarted = true;
        try {
            component->OnStarted();
        } catch (...) {
            LogException("OnStarted", std::current_exception());
        }
    }
    unstarted.clear();
}

template <auto Hook>
void Frame::CallAll(RunList& list)
{
    for (size_t i = list.next, count = list.count; i < count; i++) {
        list.next = i + 1;
        if (Component* component = list.components[i]) {
            list.current = component;
            (component->*Hook)();
        }
    }
}

template <uint8_t HookBit, auto Hook>
void Frame::RunHooks()
{
    StartPending();
    Settle();
    const auto& inOrder = s_running->inOrder;
    for (size_t at = 0; at < inOrder.size(); at++) {
        RunList& list = *inOrder[at];
        if (!list.type->Overrides(HookBit))
            continue;
        // A hook that throws ends CallAll, which then goes on with the component behind.
        for (list.next = 0; list.next < list.count;) {
            try {
                CallAll<Hook>(list);
            } catch (...) {
                // Most faults come again in every frame: they are told once, and then at every tenfold.
                std::string where = Concat(list.current->GetObject().Path(), " ", list.type->Name());
                int times = ++s_running->faults[where];
                int tenfold = 1;
                while (tenfold * 10 <= times)
                    tenfold *= 10;
                if (times > 1 && times == tenfold)
                    where += Concat(", for the ", times, "th time");
                if (times == tenfold)
                    LogException(where.c_str(), std::current_exception());
            }
        }
    }
}

void Frame::Run()
{
    Time::BeginFrame();
    RunStage(Stage::Events);
    while (Time::BeginStep()) {
        RunStage(Stage::BeforeStep);
        RunHooks<HookFixedStep, &Component::OnFixedStep>();
        RunStage(Stage::Step);
    }
    RunStage(Stage::AfterSteps);
    RunHooks<HookFrame, &Component::OnFrame>();
    RunStage(Stage::Frame);
    Calls::RunDue();
    Routines::Run();
    RunHooks<HookLateFrame, &Component::OnLateFrame>();
    RunStage(Stage::LateFrame);
    StartPending();
    RunStage(Stage::Draw);
    Routines::RunEndOfFrame();
    RunStage(Stage::End);
    Life::DestroyDoomed();
}

} // namespace engine
